// The plain setters. Setting what already holds costs nothing at the next draw.
#include <algorithm>
#include <bit>
#include <cstring>

#include "host/display/backend.h"
#include "host/display/device.h"

namespace
{
// Stores and marks only when the bytes differ, so Value must be plain data that can be compared
// that way. For floats this means that 0.0 and -0.0 count as different, which costs no more than a
// needless look at the next draw.
template <class Value>
void Change(T_DEVICE_STATES* states, Value* kept, const Value& value, uint32_t changes)
{
    if (memcmp(kept, &value, sizeof value) == 0)
        return;
    *kept = value;
    states->changed |= changes;
}

// Copies whole registers of four floats and cuts off what passes the end: with 256 registers, 4 of
// them from 254 on copy just 2, or 32 bytes. The test on first guards the subtraction, which would
// otherwise wrap. The callers mark the change themselves.
void ChangeConstants(float (*kept)[4], uint32_t count, uint32_t first, const float* values, uint32_t registers)
{
    if (first < count)
        memcpy(kept[first], values, std::min(registers, count - first) * sizeof kept[0]);
}
}

void cDisplayDevice::SetRenderState(RenderState state, uint32_t value)
{
    Note(DeviceCall::RenderState, 0, static_cast<uint32_t>(state), value);
    Change(m_states.get(), &m_states->render[state], value, ChangesOf(state));
}

void cDisplayDevice::SetRenderValue(RenderValue state, float value)
{
    Note(DeviceCall::RenderValue, 0, static_cast<uint32_t>(state), std::bit_cast<uint32_t>(value));
    Change(m_states.get(), &m_states->values[state], value, state == RenderValue::DepthBias ? CHANGED_VIEWPORT : CHANGED_VERTEX_VALUES);
}

void cDisplayDevice::SetStageState(uint32_t stage, StageState state, uint32_t value)
{
    Note(DeviceCall::StageState, stage, static_cast<uint32_t>(state), value);
    // A stage's constant is just a number for the program to read, whereas the other stage states
    // bear on which program is needed. Stages beyond the last are noted but ignored.
    if (stage < TEXTURE_STAGES)
        Change(m_states.get(), &m_states->stages[stage][state], value,
               state == StageState::Constant ? CHANGED_FRAGMENT_VALUES : CHANGED_SHADERS);
}

void cDisplayDevice::SetBumpMatrix(uint32_t stage, float m00, float m01, float m10, float m11)
{
    Note(DeviceCall::BumpMatrix, stage, 0, std::bit_cast<uint32_t>(m00));
    if (stage >= TEXTURE_STAGES)
        return;
    const float values[4] = {m00, m01, m10, m11};
    // Nothing is compared here: a call with a valid stage marks the fragment values even if the
    // matrix is the same.
    memcpy(m_states->bumpMatrices[stage], values, sizeof values);
    m_states->changed |= CHANGED_FRAGMENT_VALUES;
}

void cDisplayDevice::SetSamplerState(uint32_t sampler, SamplerState state, uint32_t value)
{
    Note(DeviceCall::SamplerState, sampler, static_cast<uint32_t>(state), value);
    if (sampler < SAMPLERS)
        Change(m_states.get(), &m_states->samplers[sampler][state], value, CHANGED_SAMPLERS);
}

void cDisplayDevice::SetMipBias(uint32_t sampler, float levels)
{
    Note(DeviceCall::MipBias, sampler, 0, std::bit_cast<uint32_t>(levels));
    if (sampler < SAMPLERS)
        Change(m_states.get(), &m_states->mipBias[sampler], levels, CHANGED_SAMPLERS);
}

void cDisplayDevice::SetTransform(Transform which, const float* matrix)
{
    Note(DeviceCall::Transform, 0, static_cast<uint32_t>(which));
    // Reads 16 floats, so the caller's array must hold that many. A new View matrix has the lights
    // looked at again too, which the other matrices don't.
    memcpy(m_states->transforms[which].m, matrix, sizeof m_states->transforms[which].m);
    m_states->changed |= which == Transform::View ? CHANGED_VERTEX_VALUES | CHANGED_LIGHTS : CHANGED_VERTEX_VALUES;
}

void cDisplayDevice::SetMaterial(const T_CARD_MATERIAL& material)
{
    Note(DeviceCall::Material);
    Change(m_states.get(), &m_states->material, material, CHANGED_LIGHTS);
}

void cDisplayDevice::SetLight(uint32_t light, const T_CARD_LIGHT& values)
{
    Note(DeviceCall::Light, light);
    // Storing the values doesn't switch the light on; EnableLight does that through the light's
    // bit in lightsOn.
    if (light < CARD_LIGHTS)
        Change(m_states.get(), &m_states->lights[light], values, CHANGED_SHADERS | CHANGED_LIGHTS);
}

void cDisplayDevice::EnableLight(uint32_t light, bool on)
{
    Note(DeviceCall::LightEnable, light, 0, on);
    if (light >= CARD_LIGHTS)
        return;
    // With lights 0 and 2 on the mask is 5; switching 1 on gives 7, and switching 2 off after that
    // gives 3. The range test has to come first, as a shift by 32 or more is undefined.
    const uint32_t lights = on ? m_states->lightsOn | 1u << light : m_states->lightsOn & ~(1u << light);
    Change(m_states.get(), &m_states->lightsOn, lights, CHANGED_SHADERS | CHANGED_LIGHTS);
}

void cDisplayDevice::SetViewport(const T_CARD_VIEWPORT& viewport)
{
    Note(DeviceCall::Viewport, 0, static_cast<uint32_t>(viewport.w), static_cast<uint32_t>(viewport.h));
    Change(m_states.get(), &m_states->viewport, viewport, CHANGED_VIEWPORT);
}

void cDisplayDevice::SetTexture(uint32_t sampler, T_CARD_TEXTURE* texture)
{
    Note(DeviceCall::Texture, sampler, 0, texture != nullptr);
    // The slot keeps a bare pointer and doesn't own the texture; null empties it. ReleaseTexture
    // takes the texture out of the slots before deleting it.
    if (sampler < SAMPLERS)
        Change(m_states.get(), &m_states->textures[sampler], texture, CHANGED_TEXTURES);
}

void cDisplayDevice::SetVertexBuffer(T_CARD_BUFFER* buffer, uint32_t stride)
{
    Note(DeviceCall::VertexBuffer, 0, 0, stride);
    Change(m_states.get(), &m_states->vertexBuffer, buffer, CHANGED_INPUT);
    Change(m_states.get(), &m_states->vertexStride, stride, CHANGED_INPUT);
}

void cDisplayDevice::SetIndexBuffer(T_CARD_BUFFER* buffer)
{
    Note(DeviceCall::IndexBuffer);
    Change(m_states.get(), &m_states->indexBuffer, buffer, CHANGED_INPUT);
}

void cDisplayDevice::SetVertexFormat(uint32_t fixedFormat)
{
    Note(DeviceCall::VertexFormat, 0, 0, fixedFormat);
    Change(m_states.get(), &m_states->vertexFormat, fixedFormat, CHANGED_SHADERS | CHANGED_INPUT);
    // The fixed format holds only while no layout is set, so the layout is cleared as well. The
    // cast gives the template the same type for slot and value, which a bare nullptr wouldn't.
    Change(m_states.get(), &m_states->vertexLayout, static_cast<T_VERTEX_LAYOUT*>(nullptr), CHANGED_SHADERS | CHANGED_INPUT);
}

void cDisplayDevice::SetVertexLayout(T_VERTEX_LAYOUT* layout)
{
    Note(DeviceCall::VertexLayout);
    // Null brings back the format last given to SetVertexFormat, which was kept meanwhile.
    Change(m_states.get(), &m_states->vertexLayout, layout, CHANGED_SHADERS | CHANGED_INPUT);
}

void cDisplayDevice::SetVertexProgram(T_CARD_PROGRAM* program)
{
    Note(DeviceCall::VertexProgram, 0, 0, program != nullptr);
    Change(m_states.get(), &m_states->vertexProgram, program, CHANGED_SHADERS | CHANGED_INPUT);
}

void cDisplayDevice::SetFragmentProgram(T_CARD_PROGRAM* program)
{
    Note(DeviceCall::FragmentProgram, 0, 0, program != nullptr);
    Change(m_states.get(), &m_states->fragmentProgram, program, CHANGED_SHADERS);
}

void cDisplayDevice::SetVertexConstants(uint32_t first, const float* values, uint32_t registers)
{
    Note(DeviceCall::VertexConstants, first, 0, registers);
    ChangeConstants(m_states->vertexConstants, VERTEX_CONSTANTS, first, values, registers);
    // Marked even if the values are the same or lie wholly beyond the last register.
    m_states->changed |= CHANGED_VERTEX_CONSTANTS;
}

void cDisplayDevice::SetFragmentConstants(uint32_t first, const float* values, uint32_t registers)
{
    Note(DeviceCall::FragmentConstants, first, 0, registers);
    ChangeConstants(m_states->fragmentConstants, FRAGMENT_CONSTANTS, first, values, registers);
    m_states->changed |= CHANGED_FRAGMENT_CONSTANTS;
}
