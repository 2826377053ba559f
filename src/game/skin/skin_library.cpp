/*
 * Lists, names, copies, renames and deletes the skin files of a vehicle, and keeps in step with
 * them the entries of its skin set, the baked pictures, the textures open under those pictures'
 * names and what the local players wear. A skin goes by the name inside its file, not by the
 * file's own name, and names are compared without regard to case. Callers take a T_SKIN_FILE from
 * ListSkinFiles and hand it to a change, which writes or removes the file first and goes on to
 * pictures and players only when that has worked.
 */
#include "game/skin/skin_library.h"

#include <algorithm>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/skin/skin_internal.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"

namespace
{
constexpr uint32_t MOST_SKIN_FILES = 9999;      // of one vehicle

std::string SkinFolder(const char* vehicle)
{
    return Game_GetFolder(FormatText("Resources\\Skins\\%s", vehicle));
}

std::vector<std::string> FindFiles(const std::string& folder, const std::string& pattern)
{
    std::vector<std::string> paths;
    // It captures nothing, so that it can be passed as a plain function; the list travels as the
    // void pointer instead.
    const auto               add = [](const char* path, uint32_t kind, void* found)
    {
        if (kind == ENTRY_FILE)
            static_cast<std::vector<std::string>*>(found)->push_back(path);
    };
    ApplyFuncToDirectory(folder.c_str(), pattern.c_str(), add, DIRECTORY_FULL_PATH, &paths);
    return paths;
}

std::string PictureName(const char* vehicle, const char* skin)
{
    return std::string(vehicle) + "_" + skin + ".tex";
}

// All vehicles are searched because the joined name is ambiguous: vehicle "A" with skin "B_C" and
// vehicle "A_B" with skin "C" both get "A_B_C.tex".
bool AnyEntryHasPicture(const std::string& picture, bool onlyShipped)
{
    for (const T_VEHICLE_SKINS* set : NodesOf<T_VEHICLE_SKINS>(*GetVehicleSkinSets()))
        for (const T_SKIN_ENTRY* entry : set->entries)
            if ((entry->isShipped || !onlyShipped) && CompareNoCase(TextOf(entry->picture), picture.c_str()) == 0)
                return true;
    return false;
}

void ChangeWornSkin(const char* vehicle, const std::string& from, const char* to)
{
    for (const T_PLAYER* player : _GameBase.players.local)
        if (auto* config = static_cast<T_OBJCONFIG*>(FindNode(player->objConfigs.head, vehicle)))
            if (CompareNoCase(TextOf(config->skin), from.c_str()) == 0)
                AllocString(&config->skin, to);
}

// A file has given this name up. The entries of files follow those of the script.
void DropSkinName(const char* vehicle, const std::string& name)
{
    // The last entry that didn't come with the game is the one to go. It is freed after the loop,
    // since freeing it inside would pull the list from under the iteration. The vehicle must have
    // a set.
    T_SKIN_ENTRY* last = nullptr;
    for (T_SKIN_ENTRY* entry : FindVehicleSkinSet(vehicle)->entries)
        if (!entry->isShipped && CompareNoCase(entry->name, name.c_str()) == 0)
            last = entry;
    if (last)
        Game_FreeSkin(last);
    // Asked after the entry is gone, but before any picture is touched: a shipped skin of this
    // name still needs its own.
    if (IsShippedSkinName(vehicle, name.c_str()))
        return;

    // Also when another file has the name: the picture may show either of them.
    RemoveFile(BakedSkinPath(vehicle, name.c_str()).c_str());
    ForgetOpenSkinPicture(vehicle, name.c_str());
    for (const std::string& path : FindFiles(Game_GetFolder(FormatText("Resources\\Interface\\Vehicules\\%s", vehicle)),
                                             "IT_" + name + ".jpg"))
        RemoveFile(path.c_str());
}

// Enters it in the set only once it is written.
bool WriteUnderName(const char* vehicle, const T_SKIN_FILE& file, const std::string& path, const std::string& name)
{
    // Serves copies and renames alike: the path is a new file for the one and the old file for the
    // other, and only the name inside changes.
    T_SKIN* skin = OpenSkinFile(file.path.c_str());
    if (!skin)
        return false;
    AllocString(&skin->skin_name, name.c_str());
    const bool isWritten = SaveResourceAs(skin, path.c_str()) && UpdateVehicleSkin(vehicle, skin, false);
    RemoveResource(skin);
    return isWritten;
}

bool HasNameAlone(const char* vehicle, const T_SKIN_FILE& file)
{
    // The list includes the file itself, so one hit means that no other has the name. With two
    // files called "Red" the single baked picture could show either.
    const auto hasName = [&file](const T_SKIN_FILE& each) { return CompareNoCase(each.skin.c_str(), file.skin.c_str()) == 0; };
    return !IsShippedSkinName(vehicle, file.skin.c_str()) && std::ranges::count_if(ListSkinFiles(vehicle), hasName) == 1;
}

// Only one that shows its skin as it is: a missing one is baked later.
bool CanPassPictureOn(const char* vehicle, const T_SKIN_FILE& file)
{
    // Comparing two file dates comes first, as HasNameAlone opens every skin file of the vehicle.
    return IsSkinBaked(vehicle, file) && HasNameAlone(vehicle, file);
}

void PassPictureOn(const char* vehicle, const std::string& from, const std::string& to)
{
    // The skin file was written just before, so the copied picture needs a fresh date to pass the
    // comparison in IsSkinBaked. A texture still open under the new name would hide the copy, so
    // it is forgotten last.
    XCopyFile(BakedSkinPath(vehicle, from.c_str()).c_str(), BakedSkinPath(vehicle, to.c_str()).c_str(), false);
    ResetFileDate(BakedSkinPath(vehicle, to.c_str()).c_str());
    ForgetOpenSkinPicture(vehicle, to.c_str());
}

// The picture and the entry are found by the new name too.
bool RewriteNameInOtherCase(const char* vehicle, const T_SKIN_FILE& file, const std::string& name)
{
    // Asked before writing, which makes the skin file newer than its picture. If the picture was
    // good until then, only its date has to catch up, for the colours are the same.
    const bool isBaked = IsSkinBaked(vehicle, file);
    if (!WriteUnderName(vehicle, file, file.path, name))
        return false;
    if (isBaked)
        ResetFileDate(BakedSkinPath(vehicle, name.c_str()).c_str());
    T_SKIN_ENTRY* entry = FindVehicleSkin(vehicle, name.c_str());
    entry->name         = AllocString(&entry->skin_name, name.c_str());
    ChangeWornSkin(vehicle, file.skin, name.c_str());
    return true;
}
}

// --- Finding

std::vector<T_SKIN_FILE> ListSkinFiles(const char* vehicle)
{
    std::vector<T_SKIN_FILE> files;
    for (const std::string& path : FindFiles(SkinFolder(vehicle), "*.skin"))
    {
        T_SKIN* skin = OpenSkinFile(path.c_str());
        if (!skin)
            continue;
        // The layers are copied into the list, as those of the skin may go with it in the next
        // step.
        if (*TextOf(skin->skin_name))
            files.push_back({path, TextOf(skin->skin_name), {skin->layers, skin->layers + skin->layer_count}});
        RemoveResource(skin);
    }
    return files;
}

std::string ScanVehicleSkins(const char* vehicle, const char* skin)
{
    std::string path;
    // There is no early exit: among files of the same name the last one counts, as in
    // DropSkinName.
    for (const T_SKIN_FILE& file : ListSkinFiles(vehicle))
        if (CompareNoCase(file.skin.c_str(), skin) == 0)
            path = file.path;
    return path;
}

std::string FindFreeSkinFileName(const char* vehicle)
{
    const std::string folder = SkinFolder(vehicle);
    MakeEntireDirectory(folder.c_str());
    // Gaps are filled first: beside Skin01 and Skin03 the answer is Skin02. Nothing is reserved,
    // so a second call before the file is written gives the same path.
    for (uint32_t number = 1; number <= MOST_SKIN_FILES; ++number)
        if (const std::string path = folder + FormatText("Skin%02u.skin", number); !FileExists(path.c_str()))
            return path;
    return "";
}

std::string BakedSkinPath(const char* vehicle, const char* skin)
{
    return Game_GetFolder("Resources\\Textures\\Skins") + PictureName(vehicle, skin);
}

bool IsSkinBaked(const char* vehicle, const T_SKIN_FILE& file)
{
    T_FILETIME baked, written;
    // Equal dates count as baked. Without a picture the answer is no; without a skin file there is
    // nothing newer, and the picture counts.
    return GetFileModifiedData(BakedSkinPath(vehicle, file.skin.c_str()).c_str(), &baked)
        && (!GetFileModifiedData(file.path.c_str(), &written) || CompareFileDate(&baked, &written) >= 0);
}

// --- Names

bool IsSkinNameTaken(const char* vehicle, const char* skin)
{
    return AnyEntryHasPicture(PictureName(vehicle, skin), false);
}

bool IsShippedSkinName(const char* vehicle, const char* skin)
{
    return AnyEntryHasPicture(PictureName(vehicle, skin), true);
}

std::string FreeSkinName(const char* vehicle, const std::string& wanted)
{
    std::string name = wanted;
    // "Red" is followed by "Red 2", then "Red 3". Each number goes on the wanted name, not on the
    // last attempt.
    for (uint32_t number = 2; IsSkinNameTaken(vehicle, name.c_str()); ++number)
        name = wanted + " " + std::to_string(number);
    return name;
}

// --- Changing

std::string DuplicateSkinFile(const char* vehicle, const T_SKIN_FILE& file)
{
    const std::string path = FindFreeSkinFileName(vehicle), name = FreeSkinName(vehicle, "Copy_of_" + file.skin);
    if (path.empty() || !WriteUnderName(vehicle, file, path, name))
        return "";
    // This can wait until after the writing, unlike in RenameSkinFile: the source file is
    // unchanged and the copy has another name.
    if (CanPassPictureOn(vehicle, file))
        PassPictureOn(vehicle, file.skin, name);
    return path;
}

bool RenameSkinFile(const char* vehicle, const T_SKIN_FILE& file, const std::string& name)
{
    // A change from "red" to "Red" would find its own entry below and be refused as taken, so it
    // goes its own way.
    if (CompareNoCase(name.c_str(), file.skin.c_str()) == 0 && HasNameAlone(vehicle, file))
        return RewriteNameInOtherCase(vehicle, file, name);
    // Must be known before the file is rewritten. Afterwards the file is newer than the picture
    // and no longer has the old name, so both tests would fail.
    const bool hasPicture = CanPassPictureOn(vehicle, file);
    if (name.empty() || !IsSafeSkinName(name.c_str()) || IsSkinNameTaken(vehicle, name.c_str()) ||
        !WriteUnderName(vehicle, file, file.path, name))
        return false;
    // The copy comes before DropSkinName, which deletes the picture of the old name.
    if (hasPicture)
        PassPictureOn(vehicle, file.skin, name);
    DropSkinName(vehicle, file.skin);
    // If a shipped skin or another file still has the old name, the players go on wearing that.
    if (!FindVehicleSkin(vehicle, file.skin.c_str()))
        ChangeWornSkin(vehicle, file.skin, name.c_str());
    return true;
}

bool DeleteSkinFiles(const char* vehicle, const T_SKIN_FILE& file)
{
    const T_VEHICLE_SKINS* set = FindVehicleSkinSet(vehicle);
    if (!set || !RemoveFile(file.path.c_str()))
        return false;
    DropSkinName(vehicle, file.skin);
    // The first entry is looked up after DropSkinName, so it can't be the one just freed. An empty
    // set leaves the players with an empty skin name.
    if (const t_Node* first = FirstOf(set->entries); !FindVehicleSkin(vehicle, file.skin.c_str()))
        ChangeWornSkin(vehicle, file.skin, first ? first->name : "");
    return true;
}

// Textures are shared by their bare name. The open one gets another name: trucks that wear it keep it, and the next truck loads the new
// file.
void ForgetOpenSkinPicture(const char* vehicle, const char* skin)
{
    // Open textures may be named with or without the ending, so both forms are compared. Cutting
    // at the last dot keeps dots in the skin's name: "Anvil_v1.5.tex" gives "Anvil_v1.5".
    const std::string picture = PictureName(vehicle, skin), bareName = picture.substr(0, picture.rfind('.'));
    for (T_RESOURCE* texture : _PicassoBase->textures)
        if (const char* name = FileNameIn(texture->name);
            CompareNoCase(name, picture.c_str()) == 0 || CompareNoCase(name, bareName.c_str()) == 0)
            SetResourceName(texture, "Outdated skin");
}
