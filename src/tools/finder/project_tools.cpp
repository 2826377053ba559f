/*
 * Finds the project's files that differ from a recorded state and copies them into an update
 * folder; it also deletes files or resets their dates below a folder. All of this rests on
 * VisitFiles, which walks a folder and hands each matching file to a function.
 * FinderUpdateToDatabase records size and date of the files, and FinderMakeUpdate needs that
 * record to compare with. Making an update leaves the record as it is, so the same files count as
 * changed until it is written anew. Each public function returns the paths that failed, and an
 * empty list means success.
 */
#include "tools/finder/project_tools.h"

#include <algorithm>
#include <functional>
#include <map>

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/dialog/progress_bar.h"
#include "tools/frame/paths.h"
#include "tools/frame/record.h"

namespace
{
using T_VISITOR = std::function<void(const std::string& path, const T_FILE_INFO& file)>;

// A link is a file here, whatever it points at. False when the folder can't be read.
bool VisitFiles(const std::string& folder, const char* pattern, const T_VISITOR& visit, T_FAILED_PATHS* unread)
{
    std::vector<T_FILE_INFO> entries;
    if (!ListFolder(folder.c_str(), &entries))
        return false;
    // A folder below that can't be read is noted in unread and the walk goes on with its
    // neighbours; for the topmost one the caller gets false instead. Folders named ".svn" are
    // skipped with all they hold.
    for (const T_FILE_INFO& entry : entries)
    {
        const std::string path = ChildPath(folder, entry.name);
        // Links aren't followed, so one that points back up can't make the walk endless.
        if (!entry.isFolder || entry.isLink)
        {
            if (MatchesPattern(entry.name.c_str(), pattern))
                visit(path, entry);
        }
        else if (entry.name != ".svn" && !VisitFiles(path, pattern, visit, unread))
            unread->push_back(path);
    }
    return true;
}

std::string InRoot(const std::string& name)
{
    return ChildPath(FullPath(TextOf(_ResourceBase.rootPath)), name);
}

T_FAILED_PATHS DeleteBelow(const std::string& folder, const char* pattern, bool (*isWanted)(const T_FILE_INFO& file))
{
    T_FAILED_PATHS           unread;
    std::vector<std::string> paths;
    // The paths are gathered first and deleted after the walk, so no folder changes while it is
    // being walked.
    const T_VISITOR          collect = [&](const std::string& path, const T_FILE_INFO& file) { if (isWanted(file)) paths.push_back(path); };
    // Nothing has been deleted at this point, and the folder itself is the one failure.
    if (!VisitFiles(folder, pattern, collect, &unread))
        return {folder};
    T_FAILED_PATHS failed = DeleteFiles(paths);
    failed.insert(failed.end(), unread.begin(), unread.end());
    return failed;
}

// --- The project

struct T_FILE_STATE
{
    uint32_t size;          // the low half
    uint64_t modified;

    // A file counts as changed when either field differs, so an older date is a change too.
    bool operator==(const T_FILE_STATE&) const = default;
};
using T_SNAPSHOT = std::map<std::string, T_FILE_STATE>;     // by full path

constexpr const char* DATABASE     = "ProjectDataBase.database";
// Written as zeros and skipped on reading. Both sides must use the same number, or all later
// fields shift.
constexpr size_t      ENTRY_LINKS  = 20;        // bytes of pointers in front of an entry's own fields

// Shows so few of the steps that drawing them costs nothing.
class cProgress
{
public:
    explicit cProgress(const char* title) : m_window(NewProgressBar(title, 1)) { Show(1, 1, "Preparing update"); }
    ~cProgress() { KillProgressBar(m_window); }

    void Show(size_t step, size_t steps, const std::string& text)
    {
        constexpr size_t MOST_PICTURES = 25;

        // Shows multiples of a stride: 1000 steps give 1000 / 25 + 1 = 41 and 24 pictures, 10
        // steps give 1 and show each. The + 1 also keeps the divisor from being 0. The last step
        // may go unshown.
        if (!m_window || step % (steps / MOST_PICTURES + 1) != 0)
            return;
        SetProgressBarMax(m_window, 0, static_cast<uint32_t>(steps));
        UpdateProgressBar(m_window, static_cast<uint32_t>(step), text.c_str());
    }

private:
    t_Window* m_window;
};

// The scripts lie among the resources. A folder that is missing counts as empty. An update is given away, so the private keys
// are left out, and so are ghosts, painted skins and the paint shop's palettes: their files have the same names everywhere, and would
// replace another player's.
T_SNAPSHOT TakeSnapshot(cProgress* progress, T_FAILED_PATHS* unread)
{
    // A folder may stand here twice with different patterns; the map holds a path once in any
    // case.
    static constexpr std::pair<const char*, const char*> FOLDERS[] = {
        {"Projects", "*.cpp"}, {"Projects", "*.h"}, {"Include", "*.h"}, {"System\\Resources", "*.*"}, {"HVN", "*.*"}, {"Pellast", "*.*"},
        {"Zell", "*.*"}, {"Creation", "*.*"}, {"System\\Scripts", "*.*"}, {"Lib", "*.*"}};

    // The closing backslashes matter, as these are compared as beginnings of paths: without one, a
    // folder "Skins2" would be left out as well.
    const std::string resources  = InRoot("HVN\\Resources\\");
    const std::string personal[] = {InRoot("System\\Resources\\Auth\\"), resources + "Ghosts\\", resources + "Skins\\",
                                    resources + "Palettes\\"};
    T_SNAPSHOT        snapshot;
    size_t            step = 0;
    for (const auto& [folder, pattern] : FOLDERS)
    {
        progress->Show(++step, std::size(FOLDERS), folder);
        const auto remember = [&](const std::string& path, const T_FILE_INFO& file)
        {
            if (std::ranges::none_of(personal, [&](const std::string& own) { return path.starts_with(own); }))
                snapshot[path] = {static_cast<uint32_t>(file.size), file.modified};
        };
        VisitFiles(InRoot(folder), pattern, remember, unread);
    }
    return snapshot;
}

bool WriteDatabase(const T_SNAPSHOT& snapshot)
{
    // The count comes first, then for each file the links, three words, the date and the path with
    // its closing zero. A path of 6 characters is counted as 7 and its entry takes 20 + 12 + 8 + 7
    // = 47 bytes. ReadDatabase must follow the same order.
    cRecordWriter file;
    file.Write(static_cast<uint32_t>(snapshot.size()));
    for (const auto& [path, state] : snapshot)
    {
        file.Zeros(ENTRY_LINKS);
        for (const uint32_t word : {static_cast<uint32_t>(path.size() + 1), 0u, state.size})
            file.Write(word);
        file.Write(state.modified);
        file.Write(path.c_str(), path.size() + 1);
    }
    return SaveFile(InRoot(DATABASE).c_str(), file.Data(), file.Size()) == FILE_OK;
}

bool ReadDatabase(T_SNAPSHOT* snapshot)
{
    std::vector<uint8_t> bytes;
    // The result isn't looked at here; a failure has to show in file.Good() below.
    ReadWholeFile(InRoot(DATABASE).c_str(), &bytes);
    cByteReader file(bytes.data(), bytes.size());
    // Good() is tested on each round, so a wrong count in a damaged file doesn't keep the loop
    // running past the data.
    for (uint32_t count = file.Read<uint32_t>(); count > 0 && file.Good(); --count)
    {
        file.Skip(ENTRY_LINKS);
        const uint32_t pathSize = file.Read<uint32_t>();
        file.Skip(sizeof(uint32_t));
        // Values in braces are read from left to right, so the size comes before the date, as in
        // the file. The path follows them, which is why the state is read before the map is
        // touched.
        const T_FILE_STATE state                   = {file.Read<uint32_t>(), file.Read<uint64_t>()};
        (*snapshot)[ReadTextField(file, pathSize)] = state;
    }
    return file.Good();
}
}

T_FAILED_PATHS FinderUpdateToDatabase()
{
    cProgress      progress("Updating project to database");
    T_FAILED_PATHS failed;
    // Written even if some folders couldn't be read. Their files are then missing from it and
    // count as changed in the next update.
    if (!WriteDatabase(TakeSnapshot(&progress, &failed)))
        failed.push_back(InRoot(DATABASE));
    return failed;
}

T_FAILED_PATHS FinderMakeUpdate()
{
    cProgress  progress("Making project update");
    T_SNAPSHOT database;
    // Returns before the old update is deleted, so without a readable database nothing on the disk
    // changes.
    if (!ReadDatabase(&database))
        return {InRoot(DATABASE)};

    T_FAILED_PATHS failed;
    T_SNAPSHOT     changed = TakeSnapshot(&progress, &failed);
    // What stays is new or changed. Files that are gone since the database was written leave no
    // trace in the update. Testing contains() first keeps the [] from adding entries.
    std::erase_if(changed, [&](const auto& file) { return database.contains(file.first) && database[file.first] == file.second; });

    DeleteFiles({InRoot("Update")});        // an earlier one's files would replace what a friend has made of them since
    size_t step = 0;
    for (const auto& [path, state] : changed)
    {
        progress.Show(++step, changed.size(), "Copying updated files...");
        // Swaps the root for the update folder and keeps the rest: with the root "C:\Game\",
        // "C:\Game\Include\a.h" goes to "C:\Game\Update\Include".
        const std::string folder = FolderOf(InRoot("Update\\" + path.substr(InRoot("").size())));
        MakeEntireDirectory(folder.c_str());
        // Copied one at a time, so that a failure can be put down to its own path and the others
        // still go through.
        if (!TransferFiles({.sources = {path}, .folder = folder, .replace = true}).empty())
            failed.push_back(path);
    }
    return failed;
}

// --- Any folder

T_FAILED_PATHS ResetFileDates(const std::string& folder)
{
    T_FAILED_PATHS  failed;
    // Files that fail and folders that can't be read end up in the same list.
    const T_VISITOR reset = [&](const std::string& path, const T_FILE_INFO& file)
    {
        if (!file.isLink && !ResetFileDate(path.c_str()))
            failed.push_back(path);
    };
    return VisitFiles(folder, "*.*", reset, &failed) ? failed : T_FAILED_PATHS{folder};
}

T_FAILED_PATHS DeleteOddFiles(const std::string& folder)
{
    return DeleteBelow(folder, "*.*", [](const T_FILE_INFO& file)
    {
        const std::string name  = BareNameOf(file.name);
        // The last digit of the name decides: "Shot12b7" ends in 7 and goes, "Take10" ends in 0
        // and stays, as does a name without digits.
        const size_t      digit = name.find_last_of("0123456789");
        // isFolder is asked because a link to a folder is visited like a file.
        return !file.isFolder && digit != std::string::npos && (name[digit] - '0') % 2 == 1;
    });
}

T_FAILED_PATHS DeleteAllShortcuts()
{
    // Walks the whole root, not just the folders that a snapshot covers.
    return DeleteBelow(InRoot(""), "*.short", [](const T_FILE_INFO& file) { return !file.isFolder; });
}
