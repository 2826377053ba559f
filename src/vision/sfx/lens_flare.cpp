// Lens flares as scripts describe them, section "Flares".
#include "vision/sfx/lens_flare.h"

#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "intuition/application/application.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"

namespace
{
// Reads flare definitions from script lines into a list of nodes, and writes such a list back in
// the same form. A NAME line starts a flare, which the reader keeps as the current one; the HALO,
// FLARE and IMAGE lines that follow fill it in. The halo texture and the picture bank are opened
// as soon as their line is read, and let go when the flare is destroyed or the same kind of line
// comes again.
constexpr char SECTION[] = "Flares";

enum T_FLARE_LINE : uint16_t { LINE_NAME, LINE_HALO, LINE_FLARE, LINE_IMAGE };

// The last number of an entry agrees with the fields that its reader takes and its writer puts
// out, four for HALO and six for IMAGE, so a new field means a change in all three places.
constexpr T_SCRIPT_COMMAND COMMANDS[] = {{"NAME", LINE_NAME, 1}, {"HALO", LINE_HALO, 4}, {"FLARE", LINE_FLARE, 1},
                                         {"IMAGE", LINE_IMAGE, 6}, {}};

struct T_FLARE_READER
{
    APPLICATION_STATE* application;
    t_List*            list;
    T_GLIMMET*         flare;           // null before the first NAME
};

// An empty name gives null, so a flare without a halo or bank can be saved with an empty name and
// read again. The cast is unchecked: the list must hold resources of type T.
template <class T>
T* Open(APPLICATION_STATE* application, t_List* list, const STRING& name)
{
    if (!TextOf(name)[0])
        return nullptr;
    constexpr uint32_t flags = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE;
    return static_cast<T*>(OpenAppResource(application, list, TextOf(name), flags, 0));
}

// Clears the pointer as well, so the field can be filled again or released twice.
template <class T>
void Release(T** resource)
{
    if (*resource)
        RemoveResource(*resource);
    *resource = nullptr;
}

// Each call takes the next field from the cursor, so the order of these statements is the order of
// the fields in the line, which WriteFlare repeats.
void ReadHalo(const T_FLARE_READER& reader, T_FIELD_CURSOR* cursor)
{
    T_GLIMMET* flare = reader.flare;
    AllocString(&flare->haloName, GetScriptString(cursor));
    flare->haloSize = GetScriptFloat(cursor);
    flare->haloColour = static_cast<uint32_t>(GetScriptNumber(cursor));
    flare->haloRotation = GetScriptFloat(cursor);
    Release(&flare->halo);
    flare->halo = Open<T_TEXTURE>(reader.application, &_PicassoBase->textures, flare->haloName);
}

void ReadBank(const T_FLARE_READER& reader, T_FIELD_CURSOR* cursor)
{
    T_GLIMMET* flare = reader.flare;
    AllocString(&flare->bankName, GetScriptString(cursor));
    Release(&flare->bank);
    flare->bank = Open<T_TEXTURE_BANK>(reader.application, &_PicassoBase->textureBanks, flare->bankName);
}

void ReadImage(T_GLIMMET* flare, T_FIELD_CURSOR* cursor)
{
    // The array is fixed: the 33rd IMAGE line of a flare and those after it are dropped, and the
    // rest of the script is read on.
    if (flare->imageCount == MAX_GLIMMET_IMAGES)
        return;
    T_GLIMMET_IMAGE& image = flare->images[flare->imageCount++];
    image.colour = static_cast<uint32_t>(GetScriptNumber(cursor));
    image.alpha = GetScriptNumber(cursor);
    image.size = GetScriptFloat(cursor);
    image.position = GetScriptFloat(cursor);
    image.frame = static_cast<uint16_t>(GetScriptNumber(cursor));
    image.number = static_cast<uint16_t>(GetScriptNumber(cursor));
}

void GlimmetScriptHandler(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto* reader = UserOf<T_FLARE_READER>(cursor);
    if (id == LINE_NAME)
        reader->flare = NewGlimmet(reader->list, GetScriptString(&cursor));
    // Lines before the first NAME have no flare to go to and are skipped, as are those after a
    // NAME whose flare could not be made.
    if (!reader->flare)
        return;
    if (id == LINE_HALO)
        ReadHalo(*reader, &cursor);
    else if (id == LINE_FLARE)
        ReadBank(*reader, &cursor);
    else if (id == LINE_IMAGE)
        ReadImage(reader->flare, &cursor);
}

// --- Writing

void WriteImage(t_sList* section, const T_GLIMMET_IMAGE& image)
{
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(section, COMMANDS, LINE_IMAGE);
    WriteScriptHex(line, image.colour);
    WriteScriptLong(line, image.alpha);
    WriteScriptFloat(line, image.size);
    WriteScriptFloat(line, image.position);
    WriteScriptUWord(line, image.frame);
    WriteScriptUWord(line, image.number);
}

// NAME has to come first, because the handler gives the other lines to the flare named last. HALO
// and FLARE are written even when their names are empty.
void WriteFlare(t_sList* section, const T_GLIMMET* flare)
{
    WriteScriptString(WriteScriptCommand(section, COMMANDS, LINE_NAME), TextOf(flare->name));
    T_SCRIPT_COMMAND_SAVE* halo = WriteScriptCommand(section, COMMANDS, LINE_HALO);
    WriteScriptString(halo, TextOf(flare->haloName));
    WriteScriptFloat(halo, flare->haloSize);
    WriteScriptHex(halo, flare->haloColour);
    WriteScriptFloat(halo, flare->haloRotation);
    WriteScriptString(WriteScriptCommand(section, COMMANDS, LINE_FLARE), TextOf(flare->bankName));
    for (uint32_t i = 0; i < flare->imageCount; ++i)
        WriteImage(section, flare->images[i]);
}
}

void LoadGlimmets(void* application, const char* script, t_List* list)
{
    // The flare is left out and so starts as null. The reader lives on the stack and travels as a
    // number, so its address is good only during this call.
    T_FLARE_READER reader = {static_cast<APPLICATION_STATE*>(application), list};
    GenericReadScript(script, SECTION, COMMANDS, GlimmetScriptHandler, EXPORTED_SCRIPT, reinterpret_cast<uintptr_t>(&reader));
}

bool SaveGlimmets(const char* path, const t_List* list)
{
    t_Script* script = OpenScriptToWrite(path);
    if (!script)
        return false;
    t_sList* section = StartWriteScript(script, SECTION);
    for (const T_GLIMMET* flare : NodesOf<T_GLIMMET>(*list))
        WriteFlare(section, flare);
    // The result is taken before the script is removed.
    const bool isSaved = FinishWriteScript(script);
    RemoveResource(script);
    return isSaved;
}

T_GLIMMET* NewGlimmet(t_List* list, const char* name)
{
    auto* flare = NewTailOf<T_GLIMMET>(list, nullptr);
    if (!flare)
        return nullptr;
    AllocString(&flare->name, name);
    // The node borrows the text of the flare's own string, so whoever changes that string must set
    // this pointer again.
    static_cast<t_Node*>(flare)->name = flare->name.text;
    flare->haloSize = 4096.0f;
    flare->haloColour = 0xFF000000;
    return flare;
}

void DestroyGlimmet(t_Node* node)
{
    auto* flare = static_cast<T_GLIMMET*>(node);
    Release(&flare->bank);
    Release(&flare->halo);
    for (STRING* text : {&flare->name, &flare->haloName, &flare->bankName})
        FreeString(text);
    DelNode(flare);
}
