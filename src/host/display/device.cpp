/*
 * Runs the device's life: making it, opening a screen mode, losing and resetting it, and passing
 * frames and draws to the card. Calls that need the card at once hold a cCard::cUse, which first
 * does the work that was queued, and they do without drawing when the card can't be had. Making
 * the screen is itself queued work. States gather in one shared record that goes to the back end
 * with each clear and draw. Drawing needs an open device that isn't lost.
 */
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
    // Without a card, Card always fails, while Automatic fails only if PersonCanSee says yes;
    // otherwise the null back end takes over. Null never tries for a card.
    const bool mustDraw = backend == DisplayBackend::Card || (backend == DisplayBackend::Automatic && PersonCanSee());
    if (!card && mustDraw)
        return nullptr;
    if (!card)
        card = MakeNullBackend();
    return std::make_unique<cDisplayDevice>(std::move(card), DescribeAdapter(name, caps, multisampleMask));
}

cDisplayDevice::cDisplayDevice(std::unique_ptr<cCardBackend> backend, std::vector<T_DISPLAY_ADAPTER> adapters)
    : m_adapters(std::move(adapters)), m_states(std::make_unique<T_DEVICE_STATES>()), m_card(std::make_unique<cCard>(std::move(backend)))
{
    // Caps can be asked before Open, so the first type of the first adapter stands in until then.
    // The list must therefore hold at least one adapter with one type.
    m_caps = m_adapters.front().types.front().caps;
    SetDefaultStates(m_states.get(), 1, 1);
}

// Defined here because the header only declares T_DEVICE_STATES and cCard, and deleting them needs
// the whole types.
cDisplayDevice::~cDisplayDevice() = default;

void cDisplayDevice::ReplaceAdapters(std::vector<T_DISPLAY_ADAPTER> adapters)
{
    // The limits in m_caps stay as they were until the next Open picks from the new list.
    m_adapters = std::move(adapters);
}

void cDisplayDevice::Note(DeviceCall call, uint32_t stage, uint32_t which, uint32_t value)
{
    if (m_record)
        m_record->push_back({call, stage, which, value, {}});
}

// --- The screen

T_DEVICE_RESULT cDisplayDevice::Open(uint32_t adapter, uint32_t cardType, const T_DEVICE_PARAMETERS& parameters)
{
    // An open device has to be closed before it can be opened with another mode.
    if (m_isOpen || adapter >= m_adapters.size())
        return DEVICE_INVALID_CALL;
    const std::vector<T_CARD_TYPE_INFO>& types = m_adapters[adapter].types;
    const auto type = std::find_if(types.begin(), types.end(), [=](const T_CARD_TYPE_INFO& info) { return info.type == cardType; });
    if (type == types.end())
        return DEVICE_INVALID_CALL;
    const T_CARD_CAPS& caps = type->caps;
    if (parameters.width == 0 || parameters.width > caps.maxTextureWidth || parameters.height == 0 ||
        parameters.height > caps.maxTextureHeight)
        return DEVICE_INVALID_CALL;

    // Nothing is changed before all checks have passed, so a refused Open leaves the device as it
    // was.
    m_caps   = caps;
    m_isOpen = true;
    StartAnew(parameters);
    return DEVICE_OK;
}

void cDisplayDevice::Close()
{
    // The card and everything created on it stay. States keep their values too, until the next
    // Open sets the defaults.
    m_isOpen = false;
    m_loss   = Loss::None;
}

void cDisplayDevice::StartAnew(const T_DEVICE_PARAMETERS& parameters)
{
    m_parameters = parameters;
    m_loss       = Loss::None;
    SetDefaultStates(m_states.get(), parameters.width, parameters.height);
    // Queued, so Open and Reset needn't wait for the card. The next cUse makes the screen before
    // its own call goes through. The parameters are copied because the caller's may be gone by
    // then.
    m_card->Later([parameters](cCardBackend& card) { card.MakeScreen(parameters); });
    if (!parameters.windowed)
        PlaceHostWindow(static_cast<int32_t>(parameters.width), static_cast<int32_t>(parameters.height), true);
}

bool cDisplayDevice::IsOpen() const
{
    return m_isOpen;
}

const T_CARD_CAPS& cDisplayDevice::Caps() const
{
    return m_caps;
}

const T_DEVICE_PARAMETERS& cDisplayDevice::Parameters() const
{
    return m_parameters;
}

uint32_t cDisplayDevice::TextureMemory() const
{
    return m_caps.textureMemory;
}

// --- Loss

T_DEVICE_RESULT cDisplayDevice::Test()
{
    if (m_loss == Loss::None)
        return DEVICE_OK;
    if (m_loss == Loss::NotReset)
        return DEVICE_NOT_RESET;
    // After Lose(1) the first Test counts down to 0 and answers "lost"; the second moves on to
    // NotReset. After Lose(0) the first one already does. From NotReset only StartAnew or Close
    // leads back to None.
    if (m_testsUntilReady > 0)
    {
        --m_testsUntilReady;
        return DEVICE_LOST;
    }
    m_loss = Loss::NotReset;
    return DEVICE_NOT_RESET;
}

T_DEVICE_RESULT cDisplayDevice::Reset(const T_DEVICE_PARAMETERS& parameters)
{
    if (!m_isOpen || m_defaultPoolObjects > 0)
        return DEVICE_INVALID_CALL;
    // A lost device can be reset only after Test has moved it to NotReset. One that was never lost
    // may be reset at any time.
    if (m_loss == Loss::Lost)
        return DEVICE_LOST;
    StartAnew(parameters);
    return DEVICE_OK;
}

void cDisplayDevice::Lose(uint32_t testsUntilReady)
{
    // The count is set before the state, so a Test on another thread that sees this loss also
    // finds its count.
    m_testsUntilReady = testsUntilReady;
    m_loss            = Loss::Lost;
}

// --- Frames

bool cDisplayDevice::BeginScene()
{
    // Noted ahead of the checks, so the record also holds calls that then do nothing.
    Note(DeviceCall::BeginScene);
    cCard::cUse card(*m_card);
    if (!m_isOpen || !card)
        return false;
    // From here on the end of a cUse no longer hands the card to a thread that asks, until
    // EndScene.
    m_card->BeginScene();
    return true;
}

void cDisplayDevice::EndScene()
{
    Note(DeviceCall::EndScene);
    // The scene's mark is cleared while the card is still held, so the end of this very cUse can
    // hand it to a waiting thread.
    if (cCard::cUse card(*m_card); card)
        m_card->EndScene();
}

T_DEVICE_RESULT cDisplayDevice::Present()
{
    Note(DeviceCall::Present);
    if (m_loss != Loss::None)
        return DEVICE_LOST;
    if (!m_isOpen)
        return DEVICE_INVALID_CALL;
    cCard::cUse card(*m_card);
    if (!card)
        return DEVICE_INVALID_CALL;
    card->Present(m_gamma.get());
    ++m_drawn.pictures;
    return DEVICE_OK;
}

void cDisplayDevice::SetGammaRamp(const T_GAMMA_RAMP* ramp)
{
    Note(DeviceCall::Gamma);
    // The ramp is copied, so the caller needn't keep it.
    m_gamma = ramp ? std::make_unique<T_GAMMA_RAMP>(*ramp) : nullptr;
}

// --- Drawing

void cDisplayDevice::Clear(uint32_t what, uint32_t colour, float depth)
{
    Note(DeviceCall::Clear, 0, what, colour);
    if (!m_isOpen || m_loss != Loss::None)
        return;
    if (cCard::cUse card(*m_card); card)
        card->Clear(*m_states, what, colour, depth);
}

void cDisplayDevice::Draw(const T_DRAW_CALL& call)
{
    if (!m_isOpen || m_loss != Loss::None || call.primitives == 0)
        return;
    cCard::cUse card(*m_card);
    if (!card)
        return;
    // Only draws that got as far as the back end are counted, by primitives and not by calls.
    // Whatever is neither points nor lines counts as triangles.
    card->Draw(*m_states, call);
    (call.primitive == PRIMITIVE_POINTS ? m_drawn.points : call.primitive == PRIMITIVE_LINES ? m_drawn.lines : m_drawn.triangles) +=
        call.primitives;
}

void cDisplayDevice::Draw(uint32_t primitive, uint32_t firstVertex, uint32_t primitives)
{
    Note(DeviceCall::Draw, firstVertex, primitive, primitives);
    if (m_states->vertexBuffer)
        Draw({.primitive = primitive, .primitives = primitives, .firstVertex = firstVertex});
}

// The two unnamed parameters, the lowest index and the number of vertices, aren't passed on.
void cDisplayDevice::DrawIndexed(uint32_t primitive, uint32_t baseVertex, uint32_t, uint32_t, uint32_t firstIndex, uint32_t primitives)
{
    Note(DeviceCall::DrawIndexed, baseVertex, primitive, primitives);
    if (m_states->vertexBuffer && m_states->indexBuffer)
        Draw({.primitive = primitive, .primitives = primitives, .firstVertex = baseVertex, .firstIndex = firstIndex, .indexed = true});
}

void cDisplayDevice::DrawMemory(uint32_t primitive, uint32_t primitives, const void* vertices, uint32_t stride)
{
    Note(DeviceCall::DrawMemory, 0, primitive, primitives);
    if (m_record)
    {
        // Note has just added this call's entry, so back() is the right one. The vertices are
        // copied because the record outlives the call, and counting in size_t keeps a large
        // product from wrapping at 32 bits.
        const uint8_t* bytes = static_cast<const uint8_t*>(vertices);
        m_record->back().vertices.assign(bytes, bytes + size_t{VertexCount(primitive, primitives)} * stride);
    }
    Draw({.primitive = primitive, .primitives = primitives, .memory = vertices, .stride = stride});
}
