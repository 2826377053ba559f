// Scripts as resources: opening, sharing and closing them.
#include "exec/script/script.h"

#include "exec/file/crypt.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_path.h"
#include "exec/script/script_text.h"
#include "exec/script/script_writer.h"
#include "host/files/files.h"

namespace
{
constexpr uint16_t SCRIPT_VERSION = 2;
constexpr uint32_t SCRIPT_TAG     = 0x5b53435d;

// Takes over one use of the text.
void SetScript(t_Script* script, const char* path, T_SCRIPT_TEXT* text)
{
    // The path is turned into a host path and back, so the stored spelling may differ from the
    // argument.
    AllocString(&script->path, ToEnginePath(ToHostPath(path).c_str()).c_str());
    InitSList(&script->writeList);
    SetScriptText(script, text);
}

t_Script* NewScript(const char* path, T_SCRIPT_TEXT* text)
{
    // A failed load arrives here as null and leaves before a record is allocated, so nothing has
    // to be freed.
    if (!text)
        return nullptr;
    t_Script* script = AllocRecord<t_Script>();
    SetScript(script, path, text);
    return script;
}

// Gives back what the script holds, but not the record itself; RESOURCE_COMMAND_FREE does that
// afterwards. The text loses one use and stays for other scripts that share it.
void FreeScript(t_Node* node)
{
    auto* script = static_cast<t_Script*>(node);
    ReleaseScriptText(script->shared);
    EmptyWriteList(&script->writeList);
    FreeString(&script->path);
    FreeString(&script->field);
    FreeString(&script->sectionName);
}

// A new script begins with the given one's text, or as an empty file.
t_Script* InitNewScript(t_Script* script, const t_Script* source, const char* path)
{
    // On failure the record from HANDLER_CREATE is freed here, so the caller's pointer is dead
    // once null comes back. With a source no file is created.
    if (!source && !XR_CreateFile(path))
    {
        FreeMem(script);
        return nullptr;
    }
    SetScript(script, path, source ? NewScriptText(source->textStart, source->shared->size) : NewScriptText("", 0));
    return script;
}

uintptr_t ScriptsHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // The words in args change their meaning with the command: value is a source script or null
    // for HANDLER_INIT, the script for RESOURCE_COMMAND_FREE and the path for
    // RESOURCE_COMMAND_OPEN.
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<t_Script>());
    case HANDLER_KILL:
        SubResourceList(&_ResourceBase.scripts, sizeof(t_Script));
        return 0;
    case HANDLER_INIT:
        return reinterpret_cast<uintptr_t>(InitNewScript(reinterpret_cast<t_Script*>(args->object),
                                                         reinterpret_cast<const t_Script*>(args->value),
                                                         reinterpret_cast<const char*>(args->extra)));
    case RESOURCE_COMMAND_FREE:
        FreeScript(reinterpret_cast<t_Script*>(args->value));
        FreeMem(reinterpret_cast<t_Script*>(args->value));
        return 0;
    case RESOURCE_COMMAND_OPEN:
    {
        const char* path = reinterpret_cast<const char*>(args->value);
        // The command has no argument for the crypt mode, so it travels in ExecCryptMode, which
        // OpenScript sets just before.
        return reinterpret_cast<uintptr_t>(NewScript(path, UseScriptText(path, ExecCryptMode)));
    }
    default:
        return 0;
    }
}

t_Script* OpenBlock(const char* path, const void* block, uint32_t blockSize)
{
    // The block is copied, so the caller keeps its own. The copy has no name and is not shared
    // with scripts opened from a file of the same path.
    t_Script* script = NewScript(path, NewScriptText(block, blockSize));
    return script ? static_cast<t_Script*>(AddResourceToList(&_ResourceBase.scripts, path, script, RES_OWN_NAME)) : nullptr;
}
}

void InitScripts()
{
    // Comes first, because opening a script searches the list of texts.
    InitScriptTexts();
    const T_RESOURCEH_INIT init{
        .type      = RESOURCE_SCRIPT,
        .version   = SCRIPT_VERSION,
        .tag       = SCRIPT_TAG,
        .command   = ScriptsHandler,
        .name      = "Scripts",
        .folder    = "",
        .extension = ".ini",
    };
    NewResourceHandler(&init);
    AddResourceList(&_ResourceBase.scripts, "Scripts", FreeScript, RESOURCE_SCRIPT);
}

void SetScriptText(t_Script* script, T_SCRIPT_TEXT* text)
{
    // The pointers below lead into the bytes of this text and must change together with it. The
    // use of a former text is not given back here.
    script->shared    = text;
    script->textStart = text->bytes;
    script->textEnd   = text->bytes + text->size;
    script->position  = text->bytes;
}

t_Script* OpenScript(const char* path, uint32_t cryptMode, const void* block, uint32_t blockSize)
{
    if (block)
        return OpenBlock(path, block, blockSize);

    t_List* scripts = &_ResourceBase.scripts;
    // Mode 0 is tried first so that a plain file wins, even when the caller asks for an encrypted
    // one.
    ExecCryptMode   = 0;
    // Asking for existence first lets a missing plain file end as null, and the attempt with
    // cryptMode can follow.
    t_Script* plain = ResourceExists(scripts, path, RES_OWN_NAME) ? OpenResourceAs<t_Script>(scripts, path, RES_OWN_NAME) : nullptr;
    if (plain || cryptMode == 0)
        return plain;
    ExecCryptMode = cryptMode;
    return OpenResourceAs<t_Script>(scripts, path, RES_OWN_NAME);
}

t_Script* OpenScriptToWrite(const char* path)
{
    if (FileExists(path))       // null for one that can't be read now: it keeps what is in it
        return OpenScript(path, PlainFileExists(path) ? 0 : EXPORTED_SCRIPT);
    return XR_CreateFile(path) ? OpenScript(path) : nullptr;
}

bool GenericReadScript(const char* path, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                       uint32_t cryptMode, uintptr_t user1, uintptr_t user2)
{
    t_Script* script = OpenScript(path, cryptMode);
    if (!script)
        return false;
    // Set before reading, since RunCommand and AppendField copy these words from the script.
    script->user1 = user1;
    script->user2 = user2;
    // The result is dropped: true from this function means that the script could be opened, not
    // that the section was found.
    ReadScriptCommands(script, section, commands, callback);
    RemoveResource(script);
    return true;
}
