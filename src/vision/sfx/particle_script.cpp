// Particle systems from scripts, section "Particules". Every line sets something of the system that the last NAME began.
#include <algorithm>
#include <array>
#include <cstddef>

#include "exec/file/file.h"
#include "exec/core/log.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "intuition/application/application.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/sfx/sfx_base.h"

namespace
{
// Turns the "Particules" section into particle systems and back, with one table of value lines
// that serves both directions. Reading goes line by line through ParticulesScriptHandler, which
// keeps the current system in a T_PARTICULE_READER that LoadParticules holds on its stack.
// Attachments are first stored as names. Once the whole script is read, a second pass under the
// particle lock turns them into pointers and refuses those that would form a loop. SaveParticules
// writes each system so that the same handler can read it again.
constexpr char SECTION[] = "Particules";

// --- The lines

enum T_PARTICULE_LINE : uint16_t
{
    // LINE_VALUES is both the first value id and the number of lines with their own reader, here
    // 5. A new line of that sort must go before it and needs its entry in MakeCommands at the same
    // position.
    LINE_NAME, LINE_COLOURS, LINE_TEXTURE, LINE_BLEND, LINE_ATTACH, LINE_VALUES,       // and the row of VALUES from there on
};

// The kind must match the width of the field at the offset, since ReadValue and WriteValue cast to
// it and the compiler can't check the pair.
enum class Value : uint8_t { Float, Number16, Number32 };

struct T_VALUE_LINE
{
    const char* name;
    Value       kind;
    size_t      offset;         // in the system
};
// The row number gives the id: EMITX is row 1 and so has id 6. Values are also saved in this
// order.
constexpr T_VALUE_LINE VALUES[] = {
    {"FLAGS", Value::Number32, offsetof(t_Particule_base, flags)},
    {"EMITX", Value::Float, offsetof(t_Particule_base, emission.x)},
    {"EMITY", Value::Float, offsetof(t_Particule_base, emission.y)},
    {"EMITZ", Value::Float, offsetof(t_Particule_base, emission.z)},
    {"REMITX", Value::Float, offsetof(t_Particule_base, emissionSpread.x)},
    {"REMITY", Value::Float, offsetof(t_Particule_base, emissionSpread.y)},
    {"REMITZ", Value::Float, offsetof(t_Particule_base, emissionSpread.z)},
    {"STARTSIZE", Value::Float, offsetof(t_Particule_base, startSize)},
    {"ENDSIZE", Value::Float, offsetof(t_Particule_base, endSize)},
    {"WEIGHT", Value::Float, offsetof(t_Particule_base, weight)},
    {"RWEIGHT", Value::Float, offsetof(t_Particule_base, randomWeight)},
    {"NBPARTICULES", Value::Number16, offsetof(t_Particule_base, particles)},
    {"NUM_STATES", Value::Number16, offsetof(t_Particule_base, colourStates)},
    {"LIFETIME", Value::Float, offsetof(t_Particule_base, lifetime)},
    {"RLIFETIME", Value::Float, offsetof(t_Particule_base, randomLifetime)},
    {"START_ROT", Value::Float, offsetof(t_Particule_base, startRotation)},
    {"END_ROT", Value::Float, offsetof(t_Particule_base, endRotation)},
    {"RAND_ROT", Value::Float, offsetof(t_Particule_base, randomRotation)},
    {"AIR_FRICTION", Value::Float, offsetof(t_Particule_base, airFriction)},
    {"ANIM_FROM", Value::Number16, offsetof(t_Particule_base, animationFrom)},
    {"ANIM_TO", Value::Number16, offsetof(t_Particule_base, animationTo)},
    {"ANIM_MODE", Value::Number16, offsetof(t_Particule_base, animationMode)},
    {"ANIM_SPEED", Value::Number16, offsetof(t_Particule_base, animationSpeed)},
    {"CHUCK_TIME", Value::Number16, offsetof(t_Particule_base, chuckTime)},
    {"PLOPX", Value::Number16, offsetof(t_Particule_base, plopX)},
    {"PLOPY", Value::Number16, offsetof(t_Particule_base, plopY)},
    {"SELF_ILLUM", Value::Float, offsetof(t_Particule_base, selfIllumination)},
    {"HEAT_BLUR", Value::Float, offsetof(t_Particule_base, heatBlur)},
};

// Builds the command table so that the position of an entry equals its id. The array has one entry
// more than there are lines, 5 + 28 + 1 = 34, and the last stays empty. The table is handed on as
// a bare pointer without a length.
constexpr auto MakeCommands()
{
    std::array<T_SCRIPT_COMMAND, LINE_VALUES + std::size(VALUES) + 1> commands = {{
        {"NAME", LINE_NAME, 1}, {"COLOURS", LINE_COLOURS, PARTICULE_COLOURS}, {"TEXTURE", LINE_TEXTURE, 1}, {"BLEND", LINE_BLEND, 1}, {"ATTACH", LINE_ATTACH, 3}}};
    for (uint16_t i = 0; i < std::size(VALUES); ++i)
        commands[LINE_VALUES + i] = {VALUES[i].name, static_cast<uint16_t>(LINE_VALUES + i), 1};
    return commands;
}
constexpr auto COMMANDS = MakeCommands();

// --- Reading them

struct T_PARTICULE_READER
{
    APPLICATION_STATE* application;
    t_List*            list;
    t_Particule_base*  system;          // null before the first NAME
};

// Without programs, points can't show a part of a texture: there may be one without parts beside it.
T_TEXTURE* OpenParticuleTexture(APPLICATION_STATE* application, const char* name)
{
    constexpr uint32_t flags = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE;
    const auto open = [=](const char* file, uint32_t more)
    { return static_cast<T_TEXTURE*>(OpenAppResource(application, &_PicassoBase->textures, file, flags | more, 0)); };
    T_TEXTURE* texture = open(name, 0);
    // The first texture stays if programs are in use, if it didn't open (null is returned then),
    // or if it has no parts.
    if (_SfxBase.usesPrograms || !texture || !texture->cuts)
        return texture;
    // For "smoke" this tries "smoke_ns". It may well be missing, and then the texture with parts
    // is still used.
    T_TEXTURE* whole = open(FormatText("%s_ns", name), RES_QUIET);
    if (!whole)
        return texture;
    // The first texture is given up only once its replacement is open, so the caller gets one
    // texture to release, whichever it is.
    RemoveResource(texture);
    return whole;
}

void ReadTexture(const T_PARTICULE_READER& reader, const char* name)
{
    t_Particule_base* system = reader.system;
    AllocString(&system->textureName, name);
    // A second TEXTURE line for the same system replaces the first, whose texture has to be
    // released here. The stored name stays the one from the script even if the "_ns" texture was
    // opened or none was, so saving writes the original name.
    if (system->texture)
        RemoveResource(system->texture);
    system->texture = OpenParticuleTexture(reader.application, TextOf(system->textureName));
}

// Each colour is kept twice: unpacked in colours, and as the script's own word, which WriteSystem
// writes back without a conversion.
void ReadColours(t_Particule_base* system, T_FIELD_CURSOR* cursor)
{
    for (uint32_t i = 0; i < PARTICULE_COLOURS; ++i)
    {
        system->colourWords[i] = static_cast<uint32_t>(GetScriptNumber(cursor));
        IntToRGBA(system->colourWords[i], &system->colours[i]);
    }
}

void ReadAttachment(t_Particule_base* system, T_FIELD_CURSOR* cursor)
{
    // The cast turns a negative slot into a huge one, -1 into 4294967295, so the single comparison
    // below rejects both ends.
    const auto slot = static_cast<uint32_t>(GetScriptNumber(cursor));
    if (slot >= ATTACH_SLOTS)
        return;
    // Only the name is stored, as the system it means may come further down in the script.
    // ResolveAttachments sets the pointer later.
    AllocString(&system->attach[slot].name, GetScriptString(cursor));
    // Negative values become 0. In the trail slot this is the countdown that ChooseTrail reloads,
    // where 0 means a trail at every update.
    system->attach[slot].value = std::max(GetScriptNumber(cursor), 0);
}

void ReadValue(t_Particule_base* system, const T_VALUE_LINE& line, T_FIELD_CURSOR* cursor)
{
    uint8_t* value = reinterpret_cast<uint8_t*>(system) + line.offset;
    switch (line.kind)
    {
    case Value::Float:    *reinterpret_cast<float*>(value) = GetScriptFloat(cursor); break;
    // Only the low 16 bits are kept: 65537 becomes 1.
    case Value::Number16: *reinterpret_cast<uint16_t*>(value) = static_cast<uint16_t>(GetScriptNumber(cursor)); break;
    case Value::Number32: *reinterpret_cast<uint32_t*>(value) = static_cast<uint32_t>(GetScriptNumber(cursor)); break;
    }
}

void ParticulesScriptHandler(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto* reader = UserOf<T_PARTICULE_READER>(cursor);
    // NAME comes before the null check because it makes the system that the check asks for. Other
    // lines before the first NAME are skipped.
    if (id == LINE_NAME)
        reader->system = NewParticuleBase(reader->list, GetScriptString(&cursor));
    if (!reader->system)
        return;
    switch (id)
    {
    case LINE_NAME:    break;
    case LINE_COLOURS: return ReadColours(reader->system, &cursor);
    case LINE_TEXTURE: return ReadTexture(*reader, GetScriptString(&cursor));
    case LINE_BLEND:   return SetParticuleBlendMode(reader->system, static_cast<uint32_t>(GetScriptNumber(&cursor)));
    case LINE_ATTACH:  return ReadAttachment(reader->system, &cursor);
    // The cases above take all ids below LINE_VALUES, so the index can't go negative. Id 7 gives
    // row 2, EMITY.
    default:           return ReadValue(reader->system, VALUES[id - LINE_VALUES], &cursor);
    }
}

// --- Writing them

void WriteValue(t_sList* section, const t_Particule_base* system, uint16_t id)
{
    // The same row that ReadValue used gives the place and type, so a new row in VALUES is both
    // read and saved without further code.
    const T_VALUE_LINE&    line = VALUES[id - LINE_VALUES];
    const uint8_t*         value = reinterpret_cast<const uint8_t*>(system) + line.offset;
    T_SCRIPT_COMMAND_SAVE* command = WriteScriptCommand(section, COMMANDS.data(), id);
    switch (line.kind)
    {
    case Value::Float:    WriteScriptFloat(command, *reinterpret_cast<const float*>(value)); break;
    case Value::Number16: WriteScriptUWord(command, *reinterpret_cast<const uint16_t*>(value)); break;
    case Value::Number32: WriteScriptHex(command, *reinterpret_cast<const uint32_t*>(value)); break;
    }
}

// An attached system may have got another name since.
void WriteAttachment(t_sList* section, const t_Particule_base* system, uint32_t slot)
{
    const T_PARTICULE_ATTACH& attached = system->attach[slot];
    // Without a pointer, because the name wasn't found or the link would have made a loop, the
    // name from the script is written. The line therefore survives loading and saving.
    const char*               name = TextOf(attached.system ? attached.system->name : attached.name);
    if (!name[0])
        return;
    T_SCRIPT_COMMAND_SAVE* command = WriteScriptCommand(section, COMMANDS.data(), LINE_ATTACH);
    // Slot, name and value have to be in the order in which ReadAttachment takes them from the
    // cursor.
    WriteScriptULong(command, slot);
    WriteScriptString(command, name);
    WriteScriptLong(command, attached.value);
}

void WriteSystem(t_sList* section, const t_Particule_base* system)
{
    const auto start = [section](T_PARTICULE_LINE line) { return WriteScriptCommand(section, COMMANDS.data(), line); };
    // NAME has to be the first line, since the reader gives all others to the system that the last
    // NAME began.
    WriteScriptString(start(LINE_NAME), TextOf(system->name));
    if (TextOf(system->textureName)[0])
        WriteScriptString(start(LINE_TEXTURE), TextOf(system->textureName));
    T_SCRIPT_COMMAND_SAVE* colours = start(LINE_COLOURS);
    for (const uint32_t colour : system->colourWords)
        WriteScriptHex(colours, colour);
    WriteScriptUWord(start(LINE_BLEND), system->blend);
    for (uint16_t i = 0; i < std::size(VALUES); ++i)
        WriteValue(section, system, static_cast<uint16_t>(LINE_VALUES + i));
    for (uint32_t slot = 0; slot < ATTACH_SLOTS; ++slot)
        WriteAttachment(section, system, slot);
}

// --- Attached systems

// Trails and bursts that lead back to their own system would never end.
bool LeadsBack(const t_Particule_base* from, const t_Particule_base* system)
{
    // The end of a chain gives false, the system itself true. A system attached to itself is thus
    // caught at the first step.
    if (!from || from == system)
        return from != nullptr;
    // Say A and B name each other as trails. A is resolved first and gets B, whose own link is
    // still null. For B the walk goes from A to B and finds it, so B's link stays null. As links
    // are checked before they are set, the walk doesn't run into a loop made here.
    return LeadsBack(from->attach[ATTACH_TRAIL].system, system) || LeadsBack(from->attach[ATTACH_DEATH].system, system);
}

void ResolveAttachments(const t_List* list, t_Particule_base* system)
{
    for (T_PARTICULE_ATTACH& slot : system->attach)
    {
        // The search covers this list only, so a name from another list gives null.
        auto* target = slot.name.size > 1 ? static_cast<t_Particule_base*>(FindNode(list->head, slot.name.text)) : nullptr;
        slot.system = LeadsBack(target, system) ? nullptr : target;
    }
}
}

void LoadParticules(void* application, const char* script, t_List* list)
{
    T_PARTICULE_READER reader = {static_cast<APPLICATION_STATE*>(application), list};
    // The reader travels as an integer and comes back through UserOf in the handler. It lives on
    // this stack, so it is valid only during this call.
    GenericReadScript(script, SECTION, COMMANDS.data(), ParticulesScriptHandler, FileExists(script) ? EXPORTED_SCRIPT : 0,
                      reinterpret_cast<uintptr_t>(&reader));
    // Taken after the script has been read, and the same lock under which ControlParticuleSystem
    // follows these pointers.
    const cSemaphoreLock lock(&_SfxBase.lock);
    // All systems of the list are resolved again, including those from earlier scripts, which may
    // name one that has only now arrived.
    for (t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        ResolveAttachments(list, system);
}

bool SaveParticules(const char* path, const t_List* list)
{
    t_Script* script = OpenScriptToWrite(path);
    if (!script)
        return false;
    t_sList* section = StartWriteScript(script, SECTION);
    for (const t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        WriteSystem(section, system);
    // The result has to be fetched before the script is released.
    const bool isSaved = FinishWriteScript(script);
    RemoveResource(script);
    return isSaved;
}
