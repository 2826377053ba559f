// The five resource types of the sound system.
#include "sound/sound_resource.h"

#include "sound/sound_file.h"
#include "sound/sound_internal.h"
#include "sound/sound_manager.h"
#include "sound/sound_sample.h"

namespace
{
// W lies in the lowest byte: the value is 0x45564157, which reads WAVE in little-endian memory.
constexpr uint32_t WAVE_TAG = 'W' | 'A' << 8 | 'V' << 16 | uint32_t{'E'} << 24;

// The handlers' words carry the address of the resource's head, which is not that of an object with virtual functions.
uintptr_t WordOf(T_RESOURCE* resource)
{
    // The parameter's type has already turned a cSound* into the address of its T_RESOURCE part.
    // Null stays null and gives 0, which the handlers return for failure.
    return reinterpret_cast<uintptr_t>(resource);
}

template <class T>
T* FromWord(uintptr_t word)
{
    // The way back goes through T_RESOURCE, so that static_cast can correct the address. T has to
    // be the resource's real type, as nothing checks it.
    return static_cast<T*>(reinterpret_cast<T_RESOURCE*>(word));
}

// --- Samples, streams and banks

uintptr_t FreeSound(cSound* sound)
{
    // The destructor takes the sound out of the playing list, its group and its banks; under the
    // lock no update can meet it halfway.
    const cSoundLock lock;
    delete sound;
    return 0;
}

uintptr_t ActivateSound(cSound* sound)
{
    if (sound->Activate())
        return 1;
    // The sound is given back here, so after a 0 the caller must not use its pointer again.
    RemoveResource(sound);
    return 0;
}

uintptr_t DeactivateSound(cSound* sound)
{
    sound->Deactivate();
    return 1;
}

uintptr_t AnySoundCommand(uint32_t command, const T_HANDLER_ARGS* args)
{
    // Worked out before the command is known; HANDLER_INIT makes no use of it and returns
    // args->object.
    cSound* sound = FromWord<cSound>(args->value);
    switch (command)
    {
    case HANDLER_INIT:                return args->object;
    case RESOURCE_COMMAND_FREE:       return FreeSound(sound);
    case RESOURCE_COMMAND_SAVE:       return SaveSound(sound);
    case RESOURCE_COMMAND_ACTIVATE:   return ActivateSound(sound);
    case RESOURCE_COMMAND_DEACTIVATE: return DeactivateSound(sound);
    case RESOURCE_COMMAND_DUPLICATE:  return WordOf(sound->Duplicate());
    default:                          return 0;
    }
}

uintptr_t MakeSample(const void* data)
{
    const T_SOUND_DESC* description = static_cast<const T_SOUND_DESC*>(data);
    // The sample takes over the data pointer and frees it with FreeMem, while the description
    // itself is only read.
    return WordOf(new cSoundSample(description->format, description->data));
}

uintptr_t SoundCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:        return MakeSample(reinterpret_cast<const void*>(args->value));
    case RESOURCE_COMMAND_OPEN: return WordOf(LoadSound(reinterpret_cast<const char*>(args->value)));
    default:                    return AnySoundCommand(command, args);
    }
}

uintptr_t BankCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // A bank comes from no file, so RESOURCE_COMMAND_OPEN falls through to AnySoundCommand, which
    // answers 0.
    return command == HANDLER_CREATE ? WordOf(new cSoundBank) : AnySoundCommand(command, args);
}

// --- Listeners, presets and groups, which are plain records

template <class T>
uintptr_t MakeRecord(const void* data)
{
    const cSoundLock lock;
    T*               record = AllocRecord<T>();
    // A failed allocation leaves here too, with 0, so InitSoundRecord never gets null. A record
    // that it rejects is freed without KillSoundRecord.
    if (!record || InitSoundRecord(record, data))
        return WordOf(record);
    FreeMem(record);
    return 0;
}

template <class T>
uintptr_t FreeRecord(T* record)
{
    // One lock covers both steps, so nobody who holds it can come upon a record that is killed but
    // not yet freed.
    const cSoundLock lock;
    KillSoundRecord(record);
    FreeMem(record);
    return 0;
}

template <class T>
uintptr_t RecordCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // Records have no data to save, activate or duplicate, so those commands end in the default
    // and yield 0.
    switch (command)
    {
    case HANDLER_CREATE:        return MakeRecord<T>(reinterpret_cast<const void*>(args->value));
    case HANDLER_INIT:          return args->object;
    case RESOURCE_COMMAND_FREE: return FreeRecord(FromWord<T>(args->value));
    default:                    return 0;
    }
}

// --- The types

struct T_SOUND_TYPE
{
    uint16_t              type;
    // Signed here for the table's sake; the handler gets it as 16 bits without a sign, so -31
    // becomes 65505.
    int16_t               version;
    const char*           name;
    const char*           listName;
    // Names a member and not an address, so the table needs no SoundManager until the list is
    // looked up.
    t_List cSoundManager::*list;
    t_HandlerCommand      command;
};

// Both AddSoundResources and KillSoundResources walk this table, so a new type needs a row here,
// and its list a place in the order in which KillSoundResources empties them.
constexpr T_SOUND_TYPE TYPES[] = {
    {RESOURCE_SOUND, -31, "Snd", "Snds", &cSoundManager::sounds, SoundCommand},
    {RESOURCE_SOUND_BANK, -30, "SndsBank", "SndBanks", &cSoundManager::banks, BankCommand},
    {RESOURCE_SOUND_LISTENER, -29, "SndListeners", "SndListeners", &cSoundManager::listeners, RecordCommand<T_SOUND_LISTENER>},
    {RESOURCE_SOUND_ACOUSTIC, -21, "SndAcoustics", "SndAcoustics", &cSoundManager::acoustics, RecordCommand<T_SOUND_ACOUSTICS>},
    {RESOURCE_SOUND_GROUP, -21, "SndGroups", "SndGroups", &cSoundManager::groups, RecordCommand<T_SOUND_GROUP>},
};

void RemoveNode(t_Node* resource)
{
    // Fits the callback of a resource list. The cast holds because these lists contain nothing but
    // resources.
    RemoveResource(static_cast<T_RESOURCE*>(resource));
}

template <class T>
T* NewSoundResource(t_List* list, const char* name, const void* data = nullptr)
{
    // T must be what the list's handler makes, as the cast isn't checked. Null stays null when the
    // handler fails.
    return static_cast<T*>(CreateResource(list, name, data, 0));
}
}

void AddSoundResources()
{
    for (const T_SOUND_TYPE& type : TYPES)
    {
        const T_RESOURCEH_INIT init = {
            .type      = type.type,
            .version   = static_cast<uint16_t>(type.version),
            .tag       = WAVE_TAG,
            .command   = type.command,
            .name      = type.name,
            .folder    = "Resources\\Samples\\",
            .extension = ".wav",
        };
        NewResourceHandler(&init);
        AddResourceList(&(SoundManager.*type.list), type.listName, RemoveNode, type.type);
    }
}

void KillSoundResources()
{
    // Groups and banks hold sounds. A resource with several users takes as many rounds.
    for (t_List cSoundManager::*list : {&cSoundManager::listeners, &cSoundManager::acoustics, &cSoundManager::groups,
                                        &cSoundManager::banks, &cSoundManager::sounds})
        SubResourceList(&(SoundManager.*list), 0);
    // The handlers go last: the resources above are freed through their RESOURCE_COMMAND_FREE.
    for (const T_SOUND_TYPE& type : TYPES)
        DelResourceHandler(type.type);
}

cSound* OpenSound(const char* name, uint32_t flags)
{
    return static_cast<cSound*>(OpenResource(&SoundManager.sounds, name, flags));
}

cSoundBank* NewSoundBank(const char* name)
{
    return NewSoundResource<cSoundBank>(&SoundManager.banks, name);
}

T_SOUND_LISTENER* NewSoundListener(const char* name)
{
    return NewSoundResource<T_SOUND_LISTENER>(&SoundManager.listeners, name);
}

T_SOUND_ACOUSTICS* NewSoundAcoustics(const char* name)
{
    return NewSoundResource<T_SOUND_ACOUSTICS>(&SoundManager.acoustics, name);
}

T_SOUND_GROUP* NewSoundGroup(const char* name, uint32_t slotCount)
{
    // The count is passed by address and that address is good only during this call, so
    // InitSoundRecord has to read it before it returns.
    return NewSoundResource<T_SOUND_GROUP>(&SoundManager.groups, name, &slotCount);
}
