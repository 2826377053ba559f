/*
 * Derives position, orientation and velocity of a listener from its matrix and hands those of the
 * current one to OpenAL, which has a single listener. SoundManager.listener says which one that
 * is. The others are kept up to date in their own fields, so SetCurrentListener can apply them at
 * once.
 */
#include "sound/listener.h"

#include <AL/al.h>

#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "vuzivov/matrix.h"

static void ApplyListener(const T_SOUND_LISTENER* listener)
{
    // OpenAL reads six floats in a row: the direction of view, then the way up.
    const fvector orientation[] = {listener->at, listener->up};
    alListenerfv(AL_POSITION, &listener->position.x);
    alListenerfv(AL_ORIENTATION, &orientation[0].x);
    alListenerfv(AL_VELOCITY, &listener->velocity.x);
    alListenerf(AL_GAIN, listener->gain);
}

bool InitSoundRecord(T_SOUND_LISTENER* listener, const void*)
{
    listener->matrix   = *GetIdentityMatrix();
    listener->at       = {0.0f, 0.0f, 1.0f};
    // The y axis points down, so up is its negative, as in UpdateListener.
    listener->up       = {0.0f, -1.0f, 0.0f};
    listener->gain     = SoundManager.master.target;
    listener->zoneMode = ZONE_BOX;
    return true;
}

// The listener before the freed one takes over, or the next one when it was the first.
void KillSoundRecord(T_SOUND_LISTENER* listener)
{
    // With null, PlaceSound leaves the sounds of these groups at their places in the world.
    for (T_SOUND_GROUP* group : NodesOf<T_SOUND_GROUP>(SoundManager.groups))
        if (group->listener == listener)
            group->listener = nullptr;
    if (listener != SoundManager.listener)
        return;
    t_Node* before            = listener->pred;
    // A node without a predecessor is the head of the list, not a listener. FirstOf must not find
    // the freed listener again, so it has to be off the list by now, with its pred still intact.
    T_SOUND_LISTENER* current = before->pred ? static_cast<T_SOUND_LISTENER*>(before) : FirstOf<T_SOUND_LISTENER>(SoundManager.listeners);
    SetCurrentListener(current);
    // The successor may hold an older gain; it takes over the present master gain.
    if (current)
        SetListenerGain(current, SoundManager.master.current);
}

void SetCurrentListener(T_SOUND_LISTENER* listener)
{
    const cSoundLock lock;
    SoundManager.listener = listener;
    // With null, OpenAL keeps the last listener's values.
    if (listener)
        ApplyListener(listener);
}

void SetListenerGain(T_SOUND_LISTENER* listener, float gain)
{
    const cSoundLock lock;
    listener->gain = gain;
    // Another listener's gain is sent when it becomes the current one.
    if (listener == SoundManager.listener)
        alListenerf(AL_GAIN, gain);
}

void UpdateListener(T_SOUND_LISTENER* listener)
{
    // The callback may move the matrix, so it comes before the values taken from it.
    if (listener->update)
        listener->update(listener);
    listener->position         = PositionOf(listener->matrix);
    listener->at               = AxisOf(listener->matrix, 2);
    listener->up               = -AxisOf(listener->matrix, 1);
    listener->velocity         = MeasureSoundVelocity(listener->previousPosition, listener->position);
    // Stored after the measurement: earlier, both positions would be equal and the velocity 0.
    listener->previousPosition = listener->position;
    if (listener == SoundManager.listener)
        ApplyListener(listener);
}
