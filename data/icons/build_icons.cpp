// Draws the installation's icons and mouse pointers, and the game's trophies, and writes their texture banks.
//
//     build_icons SYSTEM-FOLDER GAME-FOLDER
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <tuple>

#include "exec/exec_base.h"
#include "host/files/files.h"
#include "icons.h"
#include "icons_scene.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture.h"
#include "pointers.h"
#include "trophies.h"

namespace
{
constexpr uint32_t ICON_LEVEL = 5;      // 32 pixels
constexpr uint32_t SMALL_LEVEL = 4;     // 16 pixels: drawn by itself, so that small icons are as sharp

using T_ICON = cPicture (*)();

// Holds functions rather than pictures, so an icon is drawn when its bank is built, and one
// function can fill several places.
struct T_ICON_BANK
{
    const char*         name;
    std::vector<T_ICON> icons;
};

// Programs ask for icons by their place: new ones go to the end.
const T_ICON_BANK ICON_BANKS[] = {
    {"IntuitionIcons",
     {ErrorIcon, WarningIcon, ParentFolderIcon, InformationIcon, QuestionIcon, FolderIcon, OpenFolderIcon, NewWindowIcon,
      ExitIcon, WindowIcon, WindowIcon,
      WindowIcon, WindowIcon, WindowIcon, WindowIcon, WindowIcon, SaveIcon, WindowIcon, FileIcon, SetupFileIcon, WindowIcon, FontFileIcon,
      // Drives by their kind, from unknown to memory.
      HardDiskIcon, HardDiskIcon, RemovableDiskIcon, HardDiskIcon, NetworkDiskIcon, CompactDiskIcon, ChipIcon}},
    {"AppConsoleIcons", {ConsoleIcon}},
    {"AppPrefsIcons", {SettingsIcon, ColoursIcon, LettersIcon, MouseIcon, GlobeIcon, ScreenIcon, KeyboardIcon}},
    {"AppWalkerIcons", {TreeIcon, GearIcon, ListIcon, AnchorIcon, BoxesIcon, NodeIcon, FolderIcon}},
    {"AppFinderIcons",
     {ComputerIcon, ComputerIcon, DesktopIcon, FolderIcon, OpenFolderIcon, FileIcon, HardDiskIcon, RemovableDiskIcon, CompactDiskIcon,
      NetworkDiskIcon, FileIcon, FileIcon,
      FileIcon, FileIcon, UpIcon, ShortcutMark}},
    {"AppMagnifyIcons", {SearchIcon}},
    {"AppKortalIcons", {MeterIcon, ChipIcon, ScreenIcon, GraphIcon, WindowIcon, GearIcon, ClockIcon}},
    {"AppQDLIcons", {TruckIcon}},

    // System plug-ins
    {"AppNoteBookIcons", {FileIcon}},
    {"AppPalvorIcons", {GlobeIcon}},
    {"AppVennicIcons", {GraphIcon}},

    // Scene plug-ins
    {"AppWorldIcons", WorldIcons()},
    {"AppGlimmetIcons", {LensFlareIcon}},
    {"AppParticulesIcons", {ParticlesIcon}},

    // Media plug-ins
    {"AppHoardexIcons", {CrateIcon}},
    {"AppPaletteIcons", {SwatchesIcon}},
    {"AppPixoltIcons", {PictureIcon}},
};

// Banks whose icons are drawn as a set.
const std::pair<const char*, std::vector<cPicture> (*)()> ICON_SETS[] = {
    {"AppAubrelIcons", SoundIcons}, {"AppLoombyIcons", DesignerIcons}, {"AppTessaryIcons", TextGrabberIcons}};

// BuildBanks adds the pointers in this order, so a pointer's position here is its place in the
// bank. Repeated ones hold places of their own: the arrow stands at 0, 7, 14 and 16. Removing a
// repeat would shift all that follow.
std::vector<T_POINTER> Pointers()
{
    return {ArrowPointer(), ResizePointer(0), ResizePointer(-45), ResizePointer(90), ResizePointer(45), TextPointer(), BlockedPointer(),
            ArrowPointer(), PointMark(),
            MovePointer(), RefusedPointer(), PickPointer(), PickPointer(), MovePointer(), ArrowPointer(), ColumnPointer(), ArrowPointer(),
            HandPointer(), ColourMark()};
}

// --- The banks

T_TEXTURE* MakeTexture(const cPicture& picture, uint32_t smallest, uint32_t largest = ICON_LEVEL)
{
    // Levels are powers of two: level 5 is 32 pixels wide. The texture holds all levels from
    // largest to smallest one after the other, so levels 5 and 4 take 1024 + 256 texels. The flags
    // are not set here but given to the bank.
    T_TEXTURE_INIT init = {};
    init.mode = MODE_ARGB_8888;
    init.firstLevel = smallest;
    init.lastLevel = largest;
    init.scale = 1.0f;
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "icon", &init, RES_OWN_NAME));
    if (!texture || !texture->data)
        throw std::runtime_error("no memory for an icon");

    auto* texels = reinterpret_cast<uint32_t*>(texture->data);
    // The test comes before the decrement, so the body sees largest down to smallest, and the
    // unsigned counter would end properly even with a smallest level of 0.
    for (uint32_t level = largest + 1; level-- > smallest;)
    {
        // Each level is drawn afresh at its own size instead of being shrunk from the larger one.
        // The copy returns where the next level begins.
        const std::vector<uint32_t> pixels = picture.Draw(1u << level);
        texels = std::copy(pixels.begin(), pixels.end(), texels);
    }
    return texture;
}

// Throws when the bank can't be made, so the callers use the result without a test.
T_TEXTURE_BANK* MakeBank(const char* name, uint32_t bankFlags, uint32_t textureFlags)
{
    T_TEXTURE_BANK_INIT init = {};
    init.bankFlags = bankFlags;
    init.textureFlags = textureFlags;
    auto* bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, name, &init, RES_OWN_NAME));
    if (!bank)
        throw std::runtime_error("no memory for a bank");
    return bank;
}

// The file takes its name from the bank, as in MousePointers.bnk, so renaming a bank renames its
// file. Engine paths are joined with a backslash.
void SaveBank(T_TEXTURE_BANK* bank, const std::string& folder)
{
    if (!SaveResourceAs(bank, (folder + "\\" + bank->name + ".bnk").c_str()))
        throw std::runtime_error(std::string("can't write ") + bank->name);
}

// Writes one bank per entry of the two icon tables, with 32 and 16 pixels for each icon, and then
// the bank of pointers. The two tables differ in that one lists a function per icon and the other
// a function that returns the whole set.
void BuildBanks(const std::string& folder)
{
    for (const T_ICON_BANK& source : ICON_BANKS)
    {
        T_TEXTURE_BANK* bank = MakeBank(source.name, 0, TEXTURE_ALPHA | TEXTURE_LINEAR);
        for (const T_ICON icon : source.icons)
            AddTextureToBank(bank, MakeTexture(icon(), SMALL_LEVEL));
        SaveBank(bank, folder);
    }
    for (const auto& [name, icons] : ICON_SETS)
    {
        T_TEXTURE_BANK* bank = MakeBank(name, 0, TEXTURE_ALPHA | TEXTURE_LINEAR);
        for (const cPicture& icon : icons())
            AddTextureToBank(bank, MakeTexture(icon, SMALL_LEVEL));
        SaveBank(bank, folder);
    }

    // Pointers come in 32 pixels alone, as smallest and largest level are the same, and without
    // the linear flag that the icons have.
    T_TEXTURE_BANK* pointers = MakeBank("MousePointers", BANK_OWN_HOT_SPOTS, TEXTURE_ALPHA);
    for (const T_POINTER& pointer : Pointers())
    {
        T_TEXTURE* texture = MakeTexture(pointer.picture, ICON_LEVEL);
        // The hot spot comes with the pointer's picture but is no part of it, so MakeTexture can't
        // set it.
        texture->hotX = pointer.hotX;
        texture->hotY = pointer.hotY;
        AddTextureToBank(pointers, texture);
    }
    SaveBank(pointers, folder);
}

// Levels 4 to 7 give each icon 16, 32, 64 and 128 pixels.
void BuildGameBanks(const std::string& folder)
{
    constexpr uint32_t largest = 7;     // 128 pixels: they grow with the screen
    // The first entry names std::pair so that the type of the list can be deduced; the second can
    // then do without.
    for (const auto& [name, icons] : {std::pair{"ReplayIcons", ReplayIcons()}, {"SkinTool", SkinToolIcons()}})
    {
        T_TEXTURE_BANK* bank = MakeBank(name, 0, TEXTURE_ALPHA | TEXTURE_LINEAR);
        for (const cPicture& icon : icons)
            AddTextureToBank(bank, MakeTexture(icon, SMALL_LEVEL, largest));
        SaveBank(bank, folder);
    }
}

// The same icons three times, each drawn for the size that its bank is used at.
void BuildZellBanks(const std::string& folder)
{
    constexpr uint32_t largeLevel = 6, largest = 7;     // 64 and 128 pixels
    // The last two numbers are the smallest and the largest level. The banks for 16 and 32 hold a
    // single level, the one for 64 also has 128, and the flags go from 32 to 128. The three
    // interface banks draw from the same function, so an icon has the same place in each; programs
    // can change the bank without changing the number.
    const std::tuple<const char*, std::vector<cPicture>, uint32_t, uint32_t> banks[] = {
        {"NewInterface16", ZellIcons(), SMALL_LEVEL, SMALL_LEVEL}, {"NewInterface32", ZellIcons(), ICON_LEVEL, ICON_LEVEL},
        {"NewInterface64", ZellIcons(), largeLevel, largest},      {"Flags", LanguageFlags(), ICON_LEVEL, largest}};
    for (const auto& [name, icons, smallestLevel, largestLevel] : banks)
    {
        T_TEXTURE_BANK* bank = MakeBank(name, 0, TEXTURE_ALPHA | TEXTURE_LINEAR);
        for (const cPicture& icon : icons)
            AddTextureToBank(bank, MakeTexture(icon, smallestLevel, largestLevel));
        SaveBank(bank, folder);
    }
}

// A bank per kind of trophy, with one texture per metal in the order of METALS, so that order
// decides the places in all four banks. Levels 5 to 8 give 32 to 256 pixels.
void BuildTrophies(const std::string& folder)
{
    constexpr uint32_t TROPHY_LEVEL = 8;        // 256 pixels
    const std::pair<const char*, cPicture (*)(const T_METAL&)> kinds[] = {
        {"Medals", MedalPicture}, {"Timers", TimerPicture}, {"Cup_Duel", DuelCupPicture}, {"Cup_Championship", ChampionshipCupPicture}};
    for (const auto& [name, picture] : kinds)
    {
        T_TEXTURE_BANK* bank = MakeBank(name, 0, TEXTURE_ALPHA | TEXTURE_LINEAR);
        for (const T_METAL& metal : METALS)
            AddTextureToBank(bank, MakeTexture(picture(metal), ICON_LEVEL, TROPHY_LEVEL));
        SaveBank(bank, folder);
    }
}
}

int main(int count, char** arguments)
{
    T_EXEC_INIT options = {};
    options.mainMemory = 16 << 20;
    options.debugMemory = 1 << 20;
    // The number of arguments is tested first, so a wrong call doesn't start the engine at all.
    // Either failure prints the usage.
    if (count != 3 || !InitExec(&options))
    {
        fprintf(stderr, "build_icons SYSTEM-FOLDER GAME-FOLDER\n");
        return EXIT_FAILURE;
    }
    InitTextureSystem();
    InitTextureBankSystem();

    int result = EXIT_SUCCESS;
    try
    {
        // The first folder gets the system's banks, the second the game's and two folders inside
        // it. An exception skips the steps after it, while banks saved before it stay on disk.
        BuildBanks(ToEnginePath(std::filesystem::absolute(arguments[1]).c_str()));
        BuildGameBanks(ToEnginePath(std::filesystem::absolute(arguments[2]).c_str()));
        BuildZellBanks(ToEnginePath((std::filesystem::absolute(arguments[2]) / "Zell").c_str()));
        BuildTrophies(ToEnginePath((std::filesystem::absolute(arguments[2]) / "Trophies").c_str()));
    }
    catch (const std::exception& failure)
    {
        fprintf(stderr, "build_icons: %s\n", failure.what());
        result = EXIT_FAILURE;
    }
    // Shuts down in the reverse order of the start: the banks go before the textures that they
    // hold.
    KillTextureBankSystem();
    KillTextureSystem();
    KillExec();
    return result;
}
