// What can be set on a sound, and where it is.
#include <AL/al.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numbers>
#include <utility>

#include "host/audio/effects.h"
#include "sound/group.h"
#include "sound/listener.h"
#include "sound/sound_manager.h"
#include "sound/sound_object.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr float FULL_TURN = 2.0f * std::numbers::pi_v<float>;

// One row rules a value everywhere: its start in the constructor and SetDefaults, its limits in
// SetValue and its way to the source in ApplyValue.
struct T_VALUE_TYPE
{
    float  lowest, highest;
    float  initial;
    ALenum parameter;       // of the source; 0 for a value that takes effect in another way
};

// In the order of T_SOUND_VALUE.
constexpr std::array<T_VALUE_TYPE, SOUND_VALUES> VALUE_TYPES = {{
    {0.0f, FLT_MAX, 1.0f, AL_PITCH},
    {0.0f, 1.0f, 1.0f, 0},                          // gain
    {0.0f, 1.0f, 0.0f, AL_MIN_GAIN},
    {0.0f, 1.0f, 1.0f, AL_MAX_GAIN},
    {0.0f, FLT_MAX, 5.0f, AL_REFERENCE_DISTANCE},
    {0.0f, FLT_MAX, 300.0f, AL_MAX_DISTANCE},
    {0.0f, FLT_MAX, 1.0f, AL_ROLLOFF_FACTOR},
    {0.0f, FULL_TURN, FULL_TURN, 0},                // cone, inner angle
    {0.0f, FULL_TURN, FULL_TURN, 0},                // cone, outer angle
    {0.0f, 1.0f, 1.0f, 0},                          // cone, outer gain
    {0.0f, 1.0f, 1.0f, 0},                          // cone, outer gain of high frequencies
    {0.0f, 1.0f, 1.0f, 0},                          // direct gain
    {0.0f, 1.0f, 1.0f, 0},                          // direct gain of high frequencies
    {0.0f, 1.0f, 0.0f, 0},                          // send gain
    {0.0f, 1.0f, 1.0f, 0},                          // send gain of high frequencies
}};

// No number becomes the lowest value.
float Limit(const T_VALUE_TYPE& type, float value)
{
    // Any comparison with NaN is false, which is why the test asks for "greater" and leaves the
    // lowest value to the other branch. A gain of 1.7 becomes 1, one of -0.2 becomes 0.
    return value > type.lowest ? std::min(value, type.highest) : type.lowest;
}

// What part of the inner gain a listener gets whose direction has this cosine to the sound's own. The angles count from
// the middle of the cone.
float ConeShare(float cosine, float innerAngle, float outerAngle)
{
    // The share falls evenly with the cosine, not with the angle. For angles 0.5 and 1.0 the
    // cosines are 0.878 and 0.540; a listener at 0.709 gets (0.709 - 0.540) / (0.878 - 0.540) =
    // 0.5.
    const float inner = std::cos(innerAngle);
    const float outer = std::cos(outerAngle);
    // Equal cosines would divide by 0. Such a cone has a share of 0, which leaves the outer gains.
    return inner != outer ? std::clamp((cosine - outer) / (inner - outer), 0.0f, 1.0f) : 0.0f;
}
}

cSound::cSound() : T_RESOURCE{}, m_matrix(*GetIdentityMatrix())
{
    // Written straight into the array, since a new sound has neither voice nor members to tell.
    for (size_t i = 0; i < m_values.size(); ++i)
        m_values[i] = VALUE_TYPES[i].initial;
    // Leads from a node of the playing list back to its sound.
    m_playingNode.sound = this;
}

// Goes through the setters, so a voice and the members follow. The update callback is left as it
// is.
void cSound::SetDefaults()
{
    const cSoundLock lock;
    SetLooping(false);
    SetPriority(255);
    SetMode(SOUND_AT_LISTENER);
    for (uint32_t i = 0; i < SOUND_VALUES; ++i)
        SetValue(static_cast<T_SOUND_VALUE>(i), VALUE_TYPES[i].initial);
    SetMatrix(*GetIdentityMatrix());
    // A zero direction turns the cone off but doesn't touch the axes just set.
    SetDirection({});
    SetPreviousPosition({});
    SetVelocity({});
}

// Takes over settings, place and callback, but not velocity, previous position, group, or whether
// the sound plays.
void cSound::CopySoundParameters(const cSound* from)
{
    const cSoundLock lock;
    SetLooping(from->m_isLooping);
    SetPriority(from->m_priority);
    SetMode(from->m_mode);
    // Has to follow SetMode, which derives this flag from the mode and would undo a separate
    // choice.
    SetSourceRelative(from->m_isRelative);
    for (uint32_t i = 0; i < SOUND_VALUES; ++i)
        SetValue(static_cast<T_SOUND_VALUE>(i), from->m_values[i]);
    SetMatrix(from->m_matrix);
    if (from->m_isDirectional)
        SetDirection(from->GetForward());
    update = from->update;
}

void cSound::SetValue(T_SOUND_VALUE which, float value)
{
    const cSoundLock lock;
    const float      limited = Limit(VALUE_TYPES[which], value);
    const bool       isNews = limited != m_values[which] || which == SOUND_GAIN;        // the gain goes with the user's volumes too
    m_values[which] = limited;
    // Without a voice the value just waits in m_values until AcquireVoice calls ApplyAll.
    if (m_voice && isNews)
        ApplyValue(which);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetValue(which, value);
}

float cSound::GetValue(T_SOUND_VALUE which) const
{
    const cSoundLock lock;
    return m_values[which];
}

// Each of the three setters takes the lock for itself, so an update may run between them unless
// the caller already holds it.
void cSound::SetGainLimits(float minimum, float maximum, float gain)
{
    SetMinGain(minimum);
    SetMaxGain(maximum);
    SetGain(gain);
}

void cSound::SetDistanceAttenuation(float reference, float maximum, float rolloff)
{
    SetReferenceDistance(reference);
    SetMaxDistance(maximum);
    SetRolloffFactor(rolloff);
}

void cSound::SetLooping(bool looping)
{
    const cSoundLock lock;
    // Only noted here; a sample's own SetLooping also tells the source.
    m_isLooping = looping;
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetLooping(looping);
}

void cSound::SetPriority(uint8_t priority)
{
    const cSoundLock lock;
    m_priority = priority;
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetPriority(priority);
}

void cSound::SetMode(T_SOUND_MODE mode)
{
    const cSoundLock lock;
    m_mode = mode;
    // The mode sets the flag each time, so SetSourceRelative has to be called after it to differ.
    SetSourceRelative(mode == SOUND_AT_LISTENER);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetMode(mode);
}

void cSound::SetSourceRelative(bool relative)
{
    const cSoundLock lock;
    m_isRelative = relative;
    if (m_voice)
        alSourcei(Source(), AL_SOURCE_RELATIVE, relative);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetSourceRelative(relative);
}

// Trucks set it each frame, mostly to what it is.
void cSound::ApplyGain()
{
    // The user's volumes and the cone are multiplied in here and never stored in m_values: a gain
    // of 0.8, a cone gain of 0.5 and a share of 0.5 give the source 0.2.
    const float gain = m_values[SOUND_GAIN] * m_coneGain * GetOutputShare();
    // exchange notes the new gain and returns the old one, so an unchanged gain costs no OpenAL
    // call.
    if (gain != std::exchange(m_sourceGain, gain))
        alSourcef(Source(), AL_GAIN, gain);
}

void cSound::ApplyValue(T_SOUND_VALUE which)
{
    // Needs a voice, which the callers check. It sends what m_values holds, so the value must be
    // stored first.
    switch (which)
    {
    case SOUND_GAIN:
        ApplyGain();
        break;
    case SOUND_DIRECT_GAIN:
    case SOUND_DIRECT_GAIN_HF:
        // One filter takes both direct gains, so a change of either sends the pair. The cone's
        // loss of high frequencies enters here, its plain loss in ApplyGain.
        SetSourceDirectFilter(Source(), m_values[SOUND_DIRECT_GAIN], m_values[SOUND_DIRECT_GAIN_HF] * m_coneGainHF);
        break;
    case SOUND_SEND_GAIN:
    case SOUND_SEND_GAIN_HF:
        SetSourceReverbSend(Source(), m_values[SOUND_SEND_GAIN], m_values[SOUND_SEND_GAIN_HF]);
        break;
    default:
        // The cone's angles and outer gains have no parameter; they are heard once SetConeShare
        // works out the cone again.
        if (VALUE_TYPES[which].parameter != 0)
            alSourcef(Source(), VALUE_TYPES[which].parameter, m_values[which]);
        break;
    }
}

void cSound::ApplyAll()
{
    // No gain is negative, so ApplyGain finds a difference and surely writes to the new voice.
    m_sourceGain = -1.0f;       // another sound's, perhaps
    alSourcei(Source(), AL_SOURCE_RELATIVE, m_isRelative);
    for (uint32_t i = 0; i < SOUND_VALUES; ++i)
        ApplyValue(static_cast<T_SOUND_VALUE>(i));
    ApplyPlace();
}

// --- Place

void cSound::SetPosition(const fvector& position)
{
    const cSoundLock lock;
    PositionOf(m_matrix) = position;
    // The slot gets the whole matrix, so the axes set earlier stay with the new position.
    KeepPlaceInGroup();
    // OpenAL reads three floats from this address, so x, y and z must lie next to each other in
    // fvector.
    if (m_voice)
        alSourcefv(Source(), AL_POSITION, &position.x);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetPosition(position);
}

void cSound::AimAlong(const fvector& direction)
{
    constexpr float SHORTEST = 0.000001f;

    // Builds the two other axes around the direction, with the third axis as a first idea of up.
    // For (1, 0, 0) the result is an up of (0, 0, 1).
    fvector across = FCrossProduct(direction, {0.0f, 0.0f, 1.0f});
    // A direction along the third axis leaves a cross product without length, which can't be
    // normalized; the second axis then stands in.
    if (FVectorNorm(&across) < SHORTEST)
        across = FCrossProduct(direction, {0.0f, 1.0f, 0.0f});
    FVectorNormal(&across, &across);
    fvector up = FCrossProduct(across, direction);
    FVectorNormal(&up, &up);

    AxisOf(m_matrix, 0) = up;
    AxisOf(m_matrix, 1) = across;
    AxisOf(m_matrix, 2) = direction;
    KeepPlaceInGroup();
}

void cSound::SetDirection(const fvector& direction)
{
    const cSoundLock lock;
    m_isDirectional = FVectorNorm(&direction) > 0.0f;
    // With a direction the cone gains wait for the next UpdateCone. Without one they return to 1
    // at once, or the last loss would stay on the voice.
    if (m_isDirectional)
        AimAlong(direction);
    else
        SetConeShare(1.0f);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetDirection(direction);
}

void cSound::SetMatrix(const FMATRIX& matrix)
{
    const cSoundLock lock;
    // Unlike SetPosition this tells neither the voice nor the group's slot; a sound in the world
    // sends its position with the next update.
    m_matrix = matrix;
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetMatrix(matrix);
}

void cSound::SetPreviousPosition(const fvector& position)
{
    const cSoundLock lock;
    // After a jump, set it to the new position, so that the jump isn't taken for speed.
    m_previousPosition = position;
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetPreviousPosition(position);
}

void cSound::SetVelocity(const fvector& velocity)
{
    const cSoundLock lock;
    // In the world the next MeasureVelocity overwrites it; a sound at the listener isn't measured
    // and keeps it.
    m_velocity = velocity;
    if (m_voice)
        alSourcefv(Source(), AL_VELOCITY, &velocity.x);
    for (const T_SOUND_MEMBER& member : Members())
        member.sound->SetVelocity(velocity);
}

FMATRIX cSound::GetMatrix() const
{
    const cSoundLock lock;
    // A copy, so the caller has one consistent matrix even if an update changes the sound right
    // after.
    return m_matrix;
}

fvector cSound::GetPosition() const
{
    return PositionOf(GetMatrix());
}

fvector cSound::GetForward() const
{
    return AxisOf(GetMatrix(), 2);
}

void cSound::ApplyPlace() const
{
    alSourcefv(Source(), AL_POSITION, &PositionOf(m_matrix).x);
    alSourcefv(Source(), AL_VELOCITY, &m_velocity.x);
}

// --- Cone

void cSound::SetConeShare(float share)
{
    // A share of 0 leaves the outer gain, 1 leaves all: with an outer gain of 0.2, a share of 0.5
    // gives 0.6.
    m_coneGain   = std::lerp(m_values[SOUND_CONE_OUTER_GAIN], 1.0f, share);
    m_coneGainHF = std::lerp(m_values[SOUND_CONE_OUTER_GAIN_HF], 1.0f, share);
    // The cone gains are kept all the same, and ApplyAll uses them once there is a voice.
    if (!m_voice)
        return;
    ApplyValue(SOUND_GAIN);
    // Stands for the high frequencies as well, as both go out in one filter.
    ApplyValue(SOUND_DIRECT_GAIN);
}

void cSound::UpdateCone()
{
    // With nobody to hear it, the cone keeps its last gains.
    if (!SoundManager.listener)
        return;
    // Points from the sound to the listener, so with a direction of length 1 the cosine is 1 for a
    // listener straight ahead and -1 for one behind.
    fvector way = SoundManager.listener->position - PositionOf(m_matrix);
    FVectorNormal(&way, &way);
    const float cosine = FDotProduct(way, AxisOf(m_matrix, 2));
    SetConeShare(ConeShare(cosine, m_values[SOUND_CONE_INNER_ANGLE], m_values[SOUND_CONE_OUTER_ANGLE]));
}
