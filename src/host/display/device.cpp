#include "host/display/device.h"

#include <algorithm>
#include <utility>

#include "host/display/card.h"
#include "host/display/device_locks.h"
#include "host/window/window.h"

std::unique_ptr<cDisplayDevice> MakeDisplayDevice(DisplayBackend backend)
{
    std::string name = "No display";
    T_CARD_CAPS caps = UsualCaps();
    uint32_t    multisampleMask = 0;

    std::unique_ptr<cCardBackend> card;
    if (backend != DisplayBackend::Null)
        card = MakeGlBackend(&name, &caps, &multisampleMask);
    const bool mustDraw = backend == DisplayBackend::Card || (backend == DisplayBackend::Automatic && PersonCanSee());
    if (!card && mustDraw)
        return nullptr;
    if (!card)
        card = MakeNullBackend();
    return std::make_unique<cDisplayDevice>(std::move(card), DescribeAdapter(name, caps, multisampleMask));
}

cDisplayDevice::cDisplayDevice(std::unique_ptr<cCardBackend> backend, std::vector<T_DISPLAY_ADAPTER> adapters)
    : adapters_(std::move(adapters)), states_(std::make_unique<T_DEVICE_STATES>()), card_(std::make_unique<cCard>(std::move(backend)))
{
    caps_ = adapters_.front().types.front().caps;
    SetDefaultStates(states_.get(), 1, 1);
}

cDisplayDevice::~cDisplayDevice() = default;

void cDisplayDevice::ReplaceAdapters(std::vector<T_DISPLAY_ADAPTER> adapters)
{
    adapters_ = std::move(adapters);
}

void cDisplayDevice::Note(DeviceCall call, uint32_t stage, uint32_t which, uint32_t value)
{
    if (record_)
        record_->push_back({call, stage, which, value, {}});
}

// --- The screen

T_DEVICE_RESULT cDisplayDevice::Open(uint32_t adapter, uint32_t cardType, const T_DEVICE_PARAMETERS& parameters)
{
    if (isOpen_ || adapter >= adapters_.size())
        return DEVICE_INVALID_CALL;
    const std::vector<T_CARD_TYPE_INFO>& types = adapters_[adapter].types;
    const auto type = std::find_if(types.begin(), types.end(), [=](const T_CARD_TYPE_INFO& info) { return info.type == cardType; });
    if (type == types.end())
        return DEVICE_INVALID_CALL;
    const T_CARD_CAPS& caps = type->caps;
    if (parameters.width == 0 || parameters.width > caps.maxTextureWidth || parameters.height == 0 ||
        parameters.height > caps.maxTextureHeight)
        return DEVICE_INVALID_CALL;

    caps_   = caps;
    isOpen_ = true;
    StartAnew(parameters);
    return DEVICE_OK;
}

void cDisplayDevice::Close()
{
    isOpen_ = false;
    loss_   = Loss::None;
}

void cDisplayDevice::StartAnew(const T_DEVICE_PARAMETERS& parameters)
{
    parameters_ = parameters;
    loss_       = Loss::None;
    SetDefaultStates(states_.get(), parameters.width, parameters.height);
    card_->Later([parameters](cCardBackend& card) { card.MakeScreen(parameters); });
    if (!parameters.windowed)
        PlaceHostWindow(static_cast<int32_t>(parameters.width), static_cast<int32_t>(parameters.height), true);
}

bool cDisplayDevice::IsOpen() const
{
    return isOpen_;
}

const T_CARD_CAPS& cDisplayDevice::Caps() const
{
    return caps_;
}

const T_DEVICE_PARAMETERS& cDisplayDevice::Parameters() const
{
    return parameters_;
}

uint32_t cDisplayDevice::TextureMemory() const
{
    return caps_.textureMemory;
}

// --- Loss

T_DEVICE_RESULT cDisplayDevice::Test()
{
    if (loss_ == Loss::None)
        return DEVICE_OK;
    if (loss_ == Loss::NotReset)
        return DEVICE_NOT_RESET;
    if (testsUntilReady_ > 0)
    {
        --testsUntilReady_;
        return DEVICE_LOST;
    }
    loss_ = Loss::NotReset;
    return DEVICE_NOT_RESET;
}

T_DEVICE_RESULT cDisplayDevice::Reset(const T_DEVICE_PARAMETERS& parameters)
{
    if (!isOpen_ || defaultPoolObjects_ > 0)
        return DEVICE_INVALID_CALL;
    if (loss_ == Loss::Lost)
        return DEVICE_LOST;
    StartAnew(parameters);
    return DEVICE_OK;
}

void cDisplayDevice::Lose(uint32_t testsUntilReady)
{
    testsUntilReady_ = testsUntilReady;
    loss_            = Loss::Lost;
}

// --- Frames

bool cDisplayDevice::BeginScene()
{
    Note(DeviceCall::BeginScene);
    cCard::cUse card(*card_);
    if (!isOpen_ || !card)
        return false;
    card_->BeginScene();
    return true;
}

void cDisplayDevice::EndScene()
{
    Note(DeviceCall::EndScene);
    if (cCard::cUse card(*card_); card)
        card_->EndScene();
}

T_DEVICE_RESULT cDisplayDevice::Present()
{
    Note(DeviceCall::Present);
    if (loss_ != Loss::None)
        return DEVICE_LOST;
    if (!isOpen_)
        return DEVICE_INVALID_CALL;
    cCard::cUse card(*card_);
    if (!card)
        return DEVICE_INVALID_CALL;
    card->Present(gamma_.get());
    ++drawn_.pictures;
    return DEVICE_OK;
}

void cDisplayDevice::SetGammaRamp(const T_GAMMA_RAMP* ramp)
{
    Note(DeviceCall::Gamma);
    gamma_ = ramp ? std::make_unique<T_GAMMA_RAMP>(*ramp) : nullptr;
}

// --- Drawing

void cDisplayDevice::Clear(uint32_t what, uint32_t colour, float depth)
{
    Note(DeviceCall::Clear, 0, what, colour);
    if (!isOpen_ || loss_ != Loss::None)
        return;
    if (cCard::cUse card(*card_); card)
        card->Clear(*states_, what, colour, depth);
}

void cDisplayDevice::Draw(const T_DRAW_CALL& call)
{
    if (!isOpen_ || loss_ != Loss::None || call.primitives == 0)
        return;
    cCard::cUse card(*card_);
    if (!card)
        return;
    card->Draw(*states_, call);
    (call.primitive == PRIMITIVE_POINTS ? drawn_.points : call.primitive == PRIMITIVE_LINES ? drawn_.lines : drawn_.triangles) +=
        call.primitives;
}

void cDisplayDevice::Draw(uint32_t primitive, uint32_t firstVertex, uint32_t primitives)
{
    Note(DeviceCall::Draw, firstVertex, primitive, primitives);
    if (states_->vertexBuffer)
        Draw({.primitive = primitive, .primitives = primitives, .firstVertex = firstVertex});
}

void cDisplayDevice::DrawIndexed(uint32_t primitive, uint32_t baseVertex, uint32_t, uint32_t, uint32_t firstIndex, uint32_t primitives)
{
    Note(DeviceCall::DrawIndexed, baseVertex, primitive, primitives);
    if (states_->vertexBuffer && states_->indexBuffer)
        Draw({.primitive = primitive, .primitives = primitives, .firstVertex = baseVertex, .firstIndex = firstIndex, .indexed = true});
}

void cDisplayDevice::DrawMemory(uint32_t primitive, uint32_t primitives, const void* vertices, uint32_t stride)
{
    Note(DeviceCall::DrawMemory, 0, primitive, primitives);
    if (record_)
    {
        const uint8_t* bytes = static_cast<const uint8_t*>(vertices);
        record_->back().vertices.assign(bytes, bytes + size_t{VertexCount(primitive, primitives)} * stride);
    }
    Draw({.primitive = primitive, .primitives = primitives, .memory = vertices, .stride = stride});
}
