// What belongs to the system, the game, a level and a truck. A script brings along whatever its fields name.
#include <array>
#include <string_view>

#include "exec/exec.h"
#include "game/export/export_internal.h"
#include "game/export/starter.h"
#include "game/game_base.h"
#include "game/skin/skin_set.h"
#include "host/files/files.h"
#include "host/process/library.h"
#include "intuition/application/application.h"
#include "vision/file/scene_file.h"
#include "vision/vision_base.h"

static std::string TextOfFile(const std::string& path)
{
    uint8_t* bytes = LoadCryptFile(path.c_str());
    if (!bytes)
        return "";
    const std::string text(reinterpret_cast<const char*>(bytes), GetLoadFileSize());
    FreeMem(bytes);
    return text;
}

// The words and quoted texts of a script that could be names of files: no comments, and nothing that leads out of a folder.
static std::set<std::string> NamesIn(std::string_view text)
{
    std::set<std::string> names;
    while (!text.empty())
    {
        const bool isQuoted = text.starts_with('"');
        text.remove_prefix(isQuoted);
        const char*            ends  = isQuoted ? "\"\n" : text.starts_with("//") ? "\n" : " \t\r\n,=<>|\"";
        const std::string_view word  = text.substr(0, text.find_first_of(ends));
        const auto             first = static_cast<uint8_t>(word.empty() ? 0 : word[0]);
        const bool             staysIn = word.find("..") == std::string_view::npos && word.find_first_of(":/") == std::string_view::npos;
        if ((isalnum(first) || first >= 0x80) && staysIn && !IsNumber(std::string(word).c_str()))
            names.emplace(word);
        text.remove_prefix(word.size());
        if (!text.empty() && (isQuoted || text[0] != '"'))      // one that begins a quoted text stays for the next pass
            text.remove_prefix(1);
    }
    return names;
}

static std::string FolderOf(const std::string& name)
{
    return name.substr(0, name.find('\\'));
}

void cExportSession::ExportScript(const std::string& name)
{
    const std::string file    = "Scripts\\" + name + ".ini";
    const bool        isPlain = PlainFileExists((m_resources + file).c_str());      // an exported game has it encrypted already
    if (CopyResource(isPlain ? file : file + ".crf"))
        for (const std::string& word : NamesIn(TextOfFile(m_resources + file)))
            ExportNamed(word);
}

void cExportSession::ExportNamed(const std::string& name)
{
    for (const char* folder : {"Rims\\", "Tires\\", "Particules\\", "Levels\\"})
        ExportScript(folder + name);
    ExportScene(name);
    CopyResource("TextureBanks\\" + name + ".bnk");
    if (name.find('\\') != std::string::npos || DirectoryExists((m_resources + "Samples\\" + name).c_str()))
        CopyResource("Samples\\" + FolderOf(name));
    if (HasExportOption(EXPORT_TEXTURES))
        CopyResource("Textures\\" + name + ".tex");
}

// A scene's maps lie in the folder that is named like its own, and in those that it names with them. Its settings name its lens flare.
void cExportSession::ExportScene(const std::string& name)
{
    const std::string file = "Scenes\\" + name + ".vsf";
    if (!CopyResource(file))
        return;
    if (HasExportOption(EXPORT_CONVERT))
    {
        if (T_RESOURCE* scene = OpenAppResource(GameLink.application, &_VisionBase.scenes, name.c_str(), RES_OWN_NAME | RES_HIERARCHICAL,
                                                SCENE_LOAD_TEXTURES | SCENE_LOAD_CHECK_SOURCES))
            RemoveResource(scene);
        std::erase_if(m_copied, [](const std::string& key) { return key.starts_with("TEXTURES\\"); });       // another scene shares some
    }
    const std::string own = "Scenes\\" + FolderOf(name);
    CopyResource(own);
    for (const std::string& word : NamesIn(TextOfFile(m_resources + own + "\\World.ini")))
        ExportScript("Glimmets\\" + word);

    const std::string scene = TextOfFile(m_resources + file);
    for (const auto& [root, option] : {std::pair{"Textures\\", EXPORT_TEXTURES}, {"Bitmaps\\", EXPORT_MAPS}})
    {
        std::vector<T_FILE_INFO> folders;
        if (HasExportOption(option))
            ListFolder((m_resources + root).c_str(), &folders);
        for (const T_FILE_INFO& folder : folders)
            if (folder.name != "Skins" &&
                (CompareNoCase(folder.name.c_str(), FolderOf(name).c_str()) == 0 || scene.find(folder.name + "\\") != std::string::npos))
                CopyResource(root + folder.name);
    }
}

constexpr char USERS[] = "Users\\", FIRST_USER[] = "Users\\Default\\";

// Of the users only what a first start needs: their players, records and passwords stay here, as do the keys that these are
// encrypted with.
static bool IsPersonal(const std::string& systemFile)
{
    const auto ends = [&systemFile](const char* ending) { return systemFile.ends_with(ending); };
    if (systemFile.starts_with(USERS))
        return !systemFile.starts_with(FIRST_USER) ||
               std::ranges::none_of(std::array{"\\session.ini", "\\TaskBar.icfg", ".lnk", ".short"}, ends);
    return std::ranges::any_of(OWN_KEY_FILES, ends);
}

// The copy starts with the game, whatever user and session were open here last.
void cExportSession::WriteFirstStart(const std::string& user)
{
    constexpr std::string_view START = "[Session]\nRECENT_SESSIONS=Game\nAUTOLAUNCH=1\n";
    const std::string          file  = user + "user.ini";
    if (!MakeEntireDirectory((user + "Desktop").c_str()) || !WriteWholeFile(file.c_str(), START.data(), START.size()))
        Fail("write", file);
}

void cExportSession::ExportSystem()
{
    const std::string root = Export_Folder(EXPORT_TREE), system = TextOf(_ResourceBase.systemPath), starter = root + STARTER + "\\";
    for (const std::string& file : ListFilesBelow(system))
        if (!IsPersonal(file))
            CopyFileChecked(system + file, (file.starts_with(USERS) ? starter : root) + "System\\" + file, COPY_PLAIN);
    WriteFirstStart(starter + "System\\" + FIRST_USER);
    CopyTree(MakePathFromRoot("Plugins")->text, root + "Plugins\\");

    // In a folder of its own: paths don't tell "hvn" from the game's folder "HVN".
    const std::string programs = MakePath(GetProgramFolder().c_str())->text;
    for (const char* file : {"hvn", "hvn-box", "hvn-config", "libskelda.so"})
        CopyFileChecked(programs + file, root + "Program\\" + file, COPY_PLAIN);
}

void cExportSession::ExportApplication()
{
    for (const char* resource : {"Scripts\\Games", "Scripts\\Controllers", "Scripts\\Interface.ini", "Fonts",
                                 "Interface\\Common", "TextureBanks", "Samples"})
        CopyResource(resource);
    std::vector<T_FILE_INFO> scripts;
    ListFolder((m_resources + "Scripts").c_str(), &scripts);
    for (const T_FILE_INFO& script : scripts)
        if (!script.isFolder)
            CopyResource("Scripts\\" + script.name);
    ExportScene("Titles\\Vehicule_title");
}

void cExportSession::ExportLevel(const char* name)
{
    ExportScript(std::string("Levels\\") + name);
    for (const std::string& setup : ListFilesBelow(m_resources + "Scripts\\Vehicules\\" + name + "\\"))
        ExportScript(std::string("Vehicules\\") + name + "\\" + setup.substr(0, setup.find(".ini")));
}

// Those that somebody has painted are for a player who has none of his own. Where he may add pictures, his go before namesakes; what
// else lies beside them may be private.
void cExportSession::ExportSkins(const T_VEHICLE_SKINS* set)
{
    const std::string pictures = "Bitmaps\\Skins\\", ofTruck = pictures + TextOf(set->bitmap_folder);
    for (const std::string& folder : {pictures + "Stickers\\", pictures + "Textures\\", ofTruck + "\\Motifs\\"})
        for (const char* part : {"", "Thumbs\\"})
            CopyPictures(folder + part, m_starterResources);
    CopyPictures(ofTruck + "\\", m_exportedResources);
    for (const T_SKIN_ENTRY* skin : set->entries)
    {
        const std::string picture = std::string("Textures\\Skins\\") + TextOf(skin->picture);
        if (skin->isShipped)
            CopyResource(picture);
        else
            CopyFileChecked(m_resources + picture, m_starterResources + picture, COPY_PLAIN);
    }
    const std::string painted = std::string("Skins\\") + set->name + "\\";
    CopyTree(m_resources + painted, m_starterResources + painted);
}

void cExportSession::ExportVehicle(const char* name)
{
    const std::string truck = name;
    ExportScript("Vehicules\\" + truck);
    ExportScript("Vehicules\\Default\\" + truck);
    if (const T_VEHICLE_SKINS* set = FindVehicleSkinSet(name); set && HasExportOption(EXPORT_SKINS))
        ExportSkins(set);
}

void cExportSession::ExportCategory(const T_CATEGORY* category)
{
    for (const t_List* levels : {&category->levels, &category->championships})
        for (const t_Node* level : NodesOf<t_Node>(*levels))
            ExportLevel(level->name);
    for (const t_List* cars : {&category->cars, &category->traffic})
        for (const t_Node* car : NodesOf<t_Node>(*cars))
            ExportVehicle(car->name);
}
