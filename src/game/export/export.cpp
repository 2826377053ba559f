// The command of an export, and the tree of differences.
#include "game/export/export.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <sstream>

#include "exec/exec.h"
#include "game/export/export_internal.h"
#include "game/game_base.h"

// Carries out an export command and afterwards collects what differs from an earlier release.
// Option words become bits in the configuration's flags, where HasExportOption finds them, so they
// are taken before anything is exported. Names are looked up in the game script's categories, and
// a cExportSession then does the copying and keeps track of failures. The differences are worked
// out from the finished trees on disk, so an export has to exist first.
constexpr std::pair<const char*, T_EXPORT_OPTIONS> OPTION_WORDS[] = {{"-SYS", EXPORT_SYSTEM}, {"-APP", EXPORT_APPLICATION},
                                                                     {"-SKINS", EXPORT_SKINS},
                                                                     {"-MAPS", EXPORT_MAPS},  {"-TEX", EXPORT_TEXTURES},    {"-CONVERT", EXPORT_CONVERT}};

std::string Export_Folder(T_EXPORT_TREE tree)
{
    // In the order of T_EXPORT_TREE, whose value is the index.
    constexpr const char* ENDINGS[] = {"-export\\", "-release\\", "-diff\\"};
    const std::string     root      = TextOf(_ResourceBase.rootPath);
    // The root path ends in a backslash, which is cut off so that the ending joins the folder's
    // name: "C:\Game\" becomes "C:\Game-export\".
    return root.substr(0, root.size() - 1) + ENDINGS[tree];
}

std::string Export_OptionWords(uint32_t options)
{
    std::string words;
    for (const auto& [word, option] : OPTION_WORDS)
        if (options & option)
            words += std::string(word) + " ";
    return words;
}

bool HasExportOption(uint32_t options)
{
    // One of the given bits is enough, so several options may be asked for together.
    return (_GameBase.system.config.flags & options) != 0;
}

// --- The command

static void TakeOptions(const std::vector<std::string>& words)
{
    uint32_t& flags = _GameBase.system.config.flags;
    // Cleared first, so that options of an earlier command or of the configuration don't carry
    // over. What is set here stays in the flags after the run.
    flags &= ~uint32_t{CONFIG_EXPORT_OPTIONS};
    for (const auto& [word, option] : OPTION_WORDS)
        if (std::ranges::count(words, word) != 0)
            flags |= option;
}

static void ExportCategories(cExportSession& session, const std::string& which)
{
    const t_List& categories = _GameBase.system.script.categories;
    if (which == "ALL")
        for (const T_CATEGORY* category : NodesOf<T_CATEGORY>(categories))
            session.ExportCategory(category);
    else if (IsListEmpty(&categories) || !IsNumber(which.c_str()))
        session.Fail("export category", which);
    else
        session.ExportCategory(static_cast<T_CATEGORY*>(StepListEntries(&categories, ParseULong(which.c_str()))));
}

// As the game script spells it; only what it lists becomes part of a path.
static const char* FindListed(const std::string& name, std::initializer_list<t_List T_CATEGORY::*> lists)
{
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        for (const auto list : lists)
            if (const t_Node* node = FindNode((category->*list).head, name.c_str()))
                return node->name;
    return nullptr;
}

static void ExportItem(cExportSession& session, const std::string& kind, const std::string& name)
{
    // Words of other kinds pass without an effect, which lets Export_Run offer every word here,
    // options and names included.
    if (kind == "-CATEGORY")
        ExportCategories(session, name);
    else if (kind == "-LEVEL")
    {
        const char* level = FindListed(name, {&T_CATEGORY::levels, &T_CATEGORY::championships});
        level ? session.ExportLevel(level) : session.Fail("export level", name);
    }
    else if (kind == "-CAR")
    {
        const char* car = FindListed(name, {&T_CATEGORY::cars, &T_CATEGORY::traffic});
        car ? session.ExportVehicle(car) : session.Fail("export vehicle", name);
    }
}

bool Export_Run(const char* command)
{
    // A copy of its own, because the command is const and ToUpper is given writable text.
    std::string              capitals = command;
    std::istringstream       stream(ToUpper(capitals.data()));
    std::vector<std::string> words{std::istream_iterator<std::string>(stream), {}};
    // An empty command succeeds and leaves the options as they were.
    if (words.empty())
        return true;

    TakeOptions(words);
    cExportSession session;
    if (HasExportOption(EXPORT_SYSTEM | EXPORT_APPLICATION))
        session.ResetFolder();
    // Each word is offered together with the one behind it. "-SYS -LEVEL OVAL" gives the pairs
    // -SYS and -LEVEL, -LEVEL and OVAL, OVAL and nothing; only the second does something. A
    // "-LEVEL" at the very end gets an empty name.
    for (size_t i = 0; i < words.size(); ++i)
        ExportItem(session, words[i], i + 1 < words.size() ? words[i + 1] : "");
    return session.Succeeded();
}

// --- Differences

// Encrypting the same text twice gives other bytes: such files are compared by what they hold.
static std::string ContentOf(const std::string& path)
{
    constexpr std::string_view CRYPT = ".crf";
    const bool                 isEncrypted = path.ends_with(CRYPT);
    char                       digest[41];
    uint8_t* bytes = nullptr;
    if (isEncrypted && PlainFileExists(path.c_str()))
        bytes = LoadFile(path.substr(0, path.size() - CRYPT.size()).c_str(), COPY_ENCRYPTED);
    if (!bytes)
        return FileDigest(path.c_str(), digest) ? digest : "";
    const std::string text(reinterpret_cast<const char*>(bytes), GetLoadFileSize());
    FreeMem(bytes);
    return text;
}

bool Export_MakeDiffFolder()
{
    const std::string exported = Export_Folder(EXPORT_TREE), released = Export_Folder(RELEASE_TREE), diff = Export_Folder(DIFF_TREE);
    cExportSession    session;
    if (!DirectoryExists(exported.c_str()))
        session.Fail("find", exported);
    else if (DirectoryExists(diff.c_str()) && XRemoveDirectory(diff.c_str()) != 0)
        session.Fail("empty", diff);
    // The paths are relative, so the same one fits all three trees. Only exported files are walked
    // through: one that exists in the release alone leaves no trace in the result.
    for (const std::string& file : ListFilesBelow(exported))
        if (ContentOf(exported + file) != ContentOf(released + file))
            session.CopyFileChecked(exported + file, diff + file, COPY_PLAIN);
    return session.Succeeded();
}
