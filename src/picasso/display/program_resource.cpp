/*
 * Gives vertex and fragment programs their resource type: creating, opening, saving, activating
 * and freeing them. The two types share their code, and a constant T_PROGRAM_TYPE record for each
 * holds what differs; thin callbacks pass that record on. Opening a file fills a resource's
 * source, activation builds it into the built code and, for resources marked RES_ON_CARD, makes
 * the card's program from that. The file also points both types at the folders of one shader
 * level, so that they change together.
 */
#include "picasso/display/program_resource.h"

#include <cstring>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/display/device.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"

namespace
{
constexpr uint16_t PROGRAM_ERROR = 2;           // left in ExecFileError when the card refuses a program

// What differs between the two types.
struct T_PROGRAM_TYPE
{
    uint16_t    type;
    uint32_t    tag;
    const char* name;
    const char* listName;
    const char* folder;
    // Starts with a point, which InitProgramSystem skips when it registers the format;
    // codeExtension is written without one.
    const char* extension;
    const char* codeExtension;
    // The kind that a new resource's built record carries until a program is built or copied into
    // it.
    uint32_t    builtKind;
    // The fragment range spans PROGRAM_PS_1_4 as well, which BuildProgram has to leave out itself.
    uint32_t    firstText, lastText;            // kinds of assembly
    bool (*create)(T_PROGRAM_RESOURCE* program);
};
// The folder is a starting value: SelectShaderModelFolders replaces it in the handler when it
// finds a level that the card takes.
constexpr T_PROGRAM_TYPE VERTEX = {
    RESOURCE_VERTEX_PROGRAM, 0x56545348, "VertexPrograms", "Vertex Programs", "Resources\\Programs\\vs_2_0\\", ".vsh", "vp",
    PROGRAM_BUILT + PROGRAM_VS_1_1, PROGRAM_VS_1_1, PROGRAM_VS_3_0, CreateVertexProgram};
constexpr T_PROGRAM_TYPE FRAGMENT = {
    RESOURCE_FRAGMENT_PROGRAM, 0x50585348, "FragmentPrograms", "Fragment Programs", "Resources\\Programs\\ps_2_0\\", ".psh", "fp",
    PROGRAM_BUILT + PROGRAM_PS_1_1, PROGRAM_PS_1_1, PROGRAM_PS_3_0, CreateFragmentProgram};

t_List* ListOf(const T_PROGRAM_TYPE& type)
{
    return type.type == RESOURCE_VERTEX_PROGRAM ? &_PicassoBase->vertexPrograms : &_PicassoBase->fragmentPrograms;
}

// --- Building

bool CopyCode(const T_GPU_PROGRAM& source, T_GPU_PROGRAM* built)
{
    // The built record gets a copy of its own, because FreeProgramResource frees source and built
    // separately and a shared buffer would be freed twice.
    FreeGpuProgram(built);
    built->text.text = static_cast<char*>(AllocMem(source.text.size));
    if (!built->text.text)
        return false;
    memcpy(built->text.text, source.text.text, source.text.size);
    built->text.size = source.text.size;
    built->kind = source.kind;
    return true;
}

bool BuildProgram(const T_PROGRAM_TYPE& type, T_PROGRAM_RESOURCE* program)
{
    const uint32_t kind = program->source.kind;
    const auto     isOfType = [&](uint32_t textKind)
    {
        return textKind >= type.firstText && textKind <= type.lastText && textKind != PROGRAM_PS_1_4;
    };
    // High-level source is passed on although it cannot be built, so that BuildGpuProgram writes
    // the reason into the report.
    if (kind == PROGRAM_CG || isOfType(kind))
        return BuildGpuProgram(&program->source, &program->built, &ProgramBuildReport) >= 0;
    // Ready code is copied when it belongs to this type: kind 192 less 128 is 64, a vertex kind,
    // so the fragment type turns it down. The first test keeps the subtraction from wrapping below
    // 0.
    return kind >= PROGRAM_BUILT && isOfType(kind - PROGRAM_BUILT) && CopyCode(program->source, &program->built);
}

bool ActivateProgram(const T_PROGRAM_TYPE& type, T_PROGRAM_RESOURCE* program)
{
    // The code is made from the source at every activation and replaces what was built before. A
    // failure here leaves the resource in place, unlike a refusal by the card below.
    if (!BuildProgram(type, program))
        return false;
    // A resource without RES_ON_CARD is active as soon as its code is built, and no card program
    // is made for it.
    if (!(program->flags & RES_ON_CARD) || type.create(program))
        return true;
    ExecFileError = PROGRAM_ERROR;
    RemoveResource(program);
    return false;
}

// --- Files

void* ProgramFormat(const T_PROGRAM_TYPE& type, const char* path, uint32_t command, void* data)
{
    if (command == RESOURCE_COMMAND_SAVE)
    {
        // What is saved is the built code and not the source text, so a program without built code
        // cannot be saved and the result is null.
        const STRING& code = static_cast<const T_PROGRAM_RESOURCE*>(data)->built.text;
        return reinterpret_cast<void*>(uintptr_t(code.text && SaveFile(path, code.text, code.size) == FILE_OK));
    }
    if (command != RESOURCE_COMMAND_OPEN)
        return nullptr;

    T_PROGRAM_RESOURCE* program = NewProgramResource(type.type, type.builtKind);
    // A failed allocation skips the load and returns null from the end. A failed load has to free
    // the new resource, as nobody else holds it yet.
    if (program && !LoadGpuProgram(&program->source, path))
    {
        FreeProgramResource(program);
        return nullptr;
    }
    return program;
}

void* VertexProgramFormatCallback(const char* path, uint32_t command, void* data)
{
    return ProgramFormat(VERTEX, path, command, data);
}

void* FragmentProgramFormatCallback(const char* path, uint32_t command, void* data)
{
    return ProgramFormat(FRAGMENT, path, command, data);
}

// --- The resource handlers

uintptr_t ProgramCommand(const T_PROGRAM_TYPE& type, uint32_t command, T_HANDLER_ARGS* args)
{
    // The value is a program for most resource commands, but a path for RESOURCE_COMMAND_OPEN. The
    // cast alone reads nothing, so it can stand before the switch.
    auto* program = reinterpret_cast<T_PROGRAM_RESOURCE*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(NewProgramResource(type.type, type.builtKind));
    case HANDLER_KILL:
        SubResourceList(ListOf(type), 0);
        return 0;
    case HANDLER_INIT:
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeProgramResource(program);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return reinterpret_cast<uintptr_t>(SaveResourceFormat(program->name, type.type, program));
    case RESOURCE_COMMAND_ACTIVATE:
        return ActivateProgram(type, program);
    case RESOURCE_COMMAND_DEACTIVATE:
        // Vertex programs keep their code for the next activation.
        if (type.type == RESOURCE_FRAGMENT_PROGRAM)
            FreeGpuProgram(&program->built);
        ReleaseProgramShader(program);
        return 1;
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(LoadResourceFormat(reinterpret_cast<const char*>(args->value), type.type));
    default:
        return 0;
    }
}

uintptr_t VertexProgramHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    return ProgramCommand(VERTEX, command, args);
}

uintptr_t FragmentProgramHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    return ProgramCommand(FRAGMENT, command, args);
}

void FreeProgramNode(t_Node* node)
{
    // The node is part of the resource's own memory, so it must leave its list before that memory
    // is freed.
    SubNode(node);
    FreeProgramResource(static_cast<T_PROGRAM_RESOURCE*>(node));
}

void InitProgramSystem(const T_PROGRAM_TYPE& type, t_HandlerCommand command, T_FORMAT_FUNCTION format)
{
    const T_RESOURCEH_INIT init = {.type = type.type, .version = 1, .tag = type.tag, .command = command, .name = type.name,
                                   .folder = type.folder, .extension = type.extension, .priority = 7};
    NewResourceHandler(&init);
    AddResourceList(ListOf(type), type.listName, FreeProgramNode, type.type);
    // The vertex type registers vsh, vp and cg, the fragment type psh, fp and cg, each with the
    // type's one format function.
    for (const char* extension : {type.extension + 1, type.codeExtension, "cg"})
        AddResourceFormat(type.type, extension, format);
}

void SetProgramFolder(uint16_t type, const char* folder)
{
    // Without a registered handler there is no folder to set and the call does nothing, so the
    // handlers must exist before a level is selected.
    if (T_RESOURCE_HANDLER* handler = GetResourceHandler(type))
        AllocString(&handler->folder, folder);
}
}

void InitVertexProgramSystem()
{
    InitProgramSystem(VERTEX, VertexProgramHandler, VertexProgramFormatCallback);
}

void KillVertexProgramSystem()
{
    DelResourceHandler(RESOURCE_VERTEX_PROGRAM);
}

void InitFragmentProgramSystem()
{
    InitProgramSystem(FRAGMENT, FragmentProgramHandler, FragmentProgramFormatCallback);
}

void KillFragmentProgramSystem()
{
    DelResourceHandler(RESOURCE_FRAGMENT_PROGRAM);
    // Both types write this one report, so freeing it here takes away the text of a vertex
    // program's build too.
    FreeString(&ProgramBuildReport);
}

T_PROGRAM_RESOURCE* NewProgramResource(uint16_t type, uint32_t builtKind)
{
    // FreeProgramResource reads the card pointer and both texts even when the load has failed, so
    // it relies on the record starting out zeroed.
    auto* program = AllocRecord<T_PROGRAM_RESOURCE>();
    if (!program)
        return nullptr;
    program->type = type;
    program->useCount = 1;
    program->built.kind = builtKind;
    return program;
}

void FreeProgramResource(T_PROGRAM_RESOURCE* program)
{
    // The card's program goes first, while the record still holds its pointer. Source and built
    // lie within the record, so their contents are freed before the record itself.
    ReleaseProgramShader(program);
    FreeGpuProgram(&program->source);
    FreeGpuProgram(&program->built);
    FreeMem(program);
}

bool CreateVertexProgram(T_PROGRAM_RESOURCE* program)
{
    const STRING& code = program->built.text;
    // Needs the built code in place, so BuildProgram must have succeeded before this is called.
    return Device().CreateVertexProgram(code.text, code.size, &program->card) == DEVICE_OK;
}

bool CreateFragmentProgram(T_PROGRAM_RESOURCE* program)
{
    const STRING& code = program->built.text;
    return Device().CreateFragmentProgram(code.text, code.size, &program->card) == DEVICE_OK;
}

void ReleaseProgramShader(T_PROGRAM_RESOURCE* program)
{
    if (program->card)
        Device().ReleaseProgram(program->card);
    // With the pointer cleared, a second release does nothing, as when a deactivated program is
    // freed later.
    program->card = nullptr;
}

void SelectShaderModelFolders(uint32_t, uint32_t level)
{
    struct T_MODEL
    {
        uint32_t    level;
        uint32_t    vertexVersion, fragmentVersion;     // that it takes
        const char* vertexFolder;
        const char* fragmentFolder;
    };
    // The order matters: the highest level comes first and the first one that fits is taken.
    constexpr T_MODEL MODELS[] = {
        {3, 0x300, 0x300, "Resources\\Programs\\vs_3_0\\", "Resources\\Programs\\ps_3_0\\"},
        {2, 0x200, 0x200, "Resources\\Programs\\vs_2_0\\", "Resources\\Programs\\ps_2_0\\"},
        {1, 0x100, 0x103, "Resources\\Programs\\vs_1_1\\", "Resources\\Programs\\ps_1_3\\"},
    };

    // Stays 0 when no model fits, and the handlers then keep the folders they had.
    _PicassoBase->shaderLevel = 0;
    for (const T_MODEL& model : MODELS)
    {
        // Both versions must suffice, because the two folders are switched as a pair. With level 3
        // asked for, vertex version 0x300 and fragment version 0x200, the first model fails and
        // the second is taken, so both folders and shaderLevel are those of level 2.
        if (level < model.level || GetVertexProgramVersion() < model.vertexVersion || GetFragmentProgramVersion() < model.fragmentVersion)
            continue;
        SetProgramFolder(RESOURCE_VERTEX_PROGRAM, model.vertexFolder);
        SetProgramFolder(RESOURCE_FRAGMENT_PROGRAM, model.fragmentFolder);
        _PicassoBase->shaderLevel = static_cast<uint16_t>(model.level);
        return;
    }
}
