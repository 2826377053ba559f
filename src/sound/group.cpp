/*
 * Moves the sounds of a group with its body by multiplying the body's matrix with that of the
 * slot. SetGroupSlot puts a sound into a slot, PlayGroupSlot places and starts it and links the
 * group into SoundManager.activeGroups, and UpdateSoundGroup places the playing sounds anew.
 * StopGroupSlot takes the group off that list once no slot plays. The owner's callback runs before
 * the group's matrix is used, so it can set the matrix just in time.
 */
#include "sound/group.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "sound/listener.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/sound_object.h"
#include "sound/update_list.h"
#include "vuzivov/matrix.h"

// In a group of 4 slots, index 7 gives the default slot. defaultSlot itself isn't checked, so it
// must stay below slotCount.
static T_SOUND_SLOT* SlotAt(T_SOUND_GROUP* group, uint32_t slot)
{
    return &group->slots[slot < group->slotCount ? slot : group->defaultSlot];
}

// What a listener of the group's own has before him, the current one gets before himself. It moves with him, as a truck does with its
// driver: without the doppler effect.
static void PlaceSound(const T_SOUND_GROUP* group, const T_SOUND_SLOT* slot)
{
    const T_SOUND_LISTENER *own = group->listener, *current = SoundManager.listener;
    FMATRIX                 place, toOwn;
    MulFMatrix(&group->matrix, &slot->matrix, &place);
    // Without a listener of its own, or when that one is the current one, the sound stays where
    // the body is in the world.
    if (own && current && own != current)
    {
        // The place is first expressed relative to the own listener, then put before the current
        // one: 2 units ahead of the former becomes 2 units ahead of the latter.
        InverseRigidFMatrix(&own->matrix, &toOwn);
        MulFMatrix(&toOwn, &place, &place);
        MulFMatrix(&current->matrix, &place, &place);
        // The previous position lies back by what the current listener travels in a frame, so the
        // sound seems to move at his speed. At velocity 30 and frame rate 60 that is 0.5.
        slot->sound->SetPreviousPosition(PositionOf(place) - current->velocity * (1.0f / static_cast<float>(SoundManager.frameRate)));
    }
    slot->sound->SetMatrix(place);
}

static void RunCallback(T_SOUND_GROUP* group)
{
    if (group->update)
        group->update(group);
}

static void SetActive(T_SOUND_GROUP* group, bool active)
{
    // The node must not be linked twice, nor taken off a list that it isn't on.
    if (active == group->active)
        return;
    group->active = active;
    if (active)
        AddTail(&SoundManager.activeGroups, &group->activeNode);
    else
        LeaveUpdateList(&group->activeNode);
}

// --- Making and freeing

bool InitSoundRecord(T_SOUND_GROUP* group, const void* data)
{
    // There is always a default slot.
    const uint32_t slotCount = std::max(*static_cast<const uint32_t*>(data), 1u);
    group->slots             = static_cast<T_SOUND_SLOT*>(AllocMemC(slotCount * sizeof(T_SOUND_SLOT)));
    if (!group->slots)
        return false;
    group->slotCount        = slotCount;
    group->matrix           = *GetIdentityMatrix();
    // The list of active groups links this node, not the group, so the node needs the way back.
    group->activeNode.group = group;
    for (uint32_t i = 0; i < slotCount; ++i)
        group->slots[i].matrix = *GetIdentityMatrix();
    return true;
}

void KillSoundRecord(T_SOUND_GROUP* group)
{
    // The group leaves the active list and its sounds leave the group before the slots are freed;
    // otherwise an update or a sound could still reach them.
    SetActive(group, false);
    for (uint32_t i = 0; i < group->slotCount; ++i)
    {
        cSound* sound = group->slots[i].sound;
        if (!sound)
            continue;
        sound->Stop();
        sound->LeaveGroup();
    }
    FreeMem(group->slots);
}

// --- Slots

void SetGroupSlot(T_SOUND_GROUP* group, cSound* sound, uint32_t index, bool keepPlace, bool keepMode)
{
    const cSoundLock lock;
    // Here an index past the end is refused, not led to the default slot, whose sound would be
    // replaced by mistake.
    if (index >= group->slotCount)
        return;
    T_SOUND_SLOT* slot = &group->slots[index];
    // Putting the same sound in again doesn't interrupt it.
    if (cSound* old = slot->sound; old && old != sound)
    {
        if (old->IsLooping())
            old->Stop();
        old->LeaveGroup();
    }
    // A null sound just empties the slot.
    if (!sound)
        return;

    sound->JoinGroup(group, index);
    if (keepPlace)
        slot->matrix = sound->GetMatrix();
    if (!keepMode)
        sound->SetMode(SOUND_IN_WORLD);
}

void PlayGroupSlot(T_SOUND_GROUP* group, uint32_t index)
{
    const cSoundLock lock;
    T_SOUND_SLOT*    slot = SlotAt(group, index);
    if (!slot->sound)
        return;
    // The callback has to run before PlaceSound, or the sound would start where the body was at
    // the last update.
    SetActive(group, true);
    RunCallback(group);

    // From here on it moves: it didn't come from where it was last heard.
    PlaceSound(group, slot);
    slot->sound->SetPreviousPosition(slot->sound->GetPosition());
    slot->sound->Start();
}

void StopGroupSlot(T_SOUND_GROUP* group, uint32_t index)
{
    const cSoundLock lock;
    if (cSound* sound = SlotAt(group, index)->sound)
        sound->Stop();
    // Other slots may still be playing, and they need the group on the active list to keep moving.
    const bool plays = std::any_of(group->slots, group->slots + group->slotCount,
                                   [](const T_SOUND_SLOT& slot) { return slot.sound && slot.sound->IsPlaying(); });
    if (!plays)
        SetActive(group, false);
}

void UpdateSoundGroup(T_SOUND_GROUP* group)
{
    RunCallback(group);
    for (const T_SOUND_SLOT* slot = group->slots; slot < group->slots + group->slotCount; ++slot)
    {
        // Silent sounds are left where they are; PlayGroupSlot places them when they start.
        if (slot->sound && slot->sound->IsPlaying())
            PlaceSound(group, slot);
    }
}
