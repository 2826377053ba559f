// Copying, moving and deleting. A tree is written as "path=content", "path/" or "path>link target".
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "host/files/files.h"
#include "host/files/transfer.h"

namespace
{
namespace fs = std::filesystem;
using T_TREE = std::set<std::string>;

// Splits at white space into a set, so neither order nor repetition matters when two trees are
// compared.
T_TREE Words(const std::string& text)
{
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

// Builds a small tree on disk from the notation above and reads it back in the same notation, so a
// test states the tree before and after as two strings. Everything lives below two folders that
// are wiped before each planting and at the end.
class Transfer : public testing::Test
{
protected:
    // Where even a user without rights gets. "far" is a link to another file system, where the machine has one.
    Transfer()
    {
        // The process id keeps test programs that run at the same time out of each other's
        // folders.
        const std::string name = "hvn-transfer-" + std::to_string(getpid());
        root                   = fs::temp_directory_path() / name;
        far                    = fs::exists("/dev/shm") ? "/dev/shm/" + name : root.string() + "-far";
    }

    ~Transfer() override { Clear(); }

    void Clear() const
    {
        fs::remove_all(root);
        fs::remove_all(far);
    }

    void Plant(const std::string& tree) const
    {
        Clear();
        fs::create_directories(root / "to");
        fs::create_directories(far);
        // Through this link an entry such as "far/a/f" lands on the other file system, while its
        // name stays below the root.
        fs::create_directory_symlink(far, root / "far");
        for (const std::string& entry : Words(tree))
        {
            // "a/l>../x" splits into the link a/l and its target ../x. "a/e/" has no sign: its
            // parent path is a/e itself, so creating the parents already makes the empty folder.
            const size_t   sign = entry.find_first_of("=>");
            const fs::path path = root / entry.substr(0, sign);
            fs::create_directories(path.parent_path());
            if (sign != std::string::npos && entry[sign] == '>')
                fs::create_symlink(entry.substr(sign + 1), path);
            else if (sign != std::string::npos)
                std::ofstream(path) << entry.substr(sign + 1);
        }
    }

    T_TREE Tree() const
    {
        T_TREE tree;
        // The recursive iterator doesn't descend into links to folders, so the far side is walked
        // as a start of its own. Its entries keep the prefix "far/".
        for (const fs::path& top : {root, root / "far"})
            for (const fs::directory_entry& entry : fs::recursive_directory_iterator(top))
            {
                const std::string name = entry.path().lexically_relative(root);
                std::string       content;
                // Links are asked for first, because the other two questions follow them to their
                // target. A folder is listed only when empty, since otherwise its contents imply
                // it. A file without content isn't listed at all, so planted files need some.
                if (entry.is_symlink())
                    tree.insert(name + ">" + fs::read_symlink(entry).string());
                else if (entry.is_directory() && fs::is_empty(entry))
                    tree.insert(name + "/");
                else if (entry.is_regular_file() && std::getline(std::ifstream(entry.path()), content))
                    tree.insert(name + "=" + content);
            }
        // Takes out what Plant adds by itself, so that the expected trees needn't mention it.
        tree.erase("far>" + far.string());
        tree.erase("to/");
        return tree;
    }

    std::vector<std::string> Paths(const std::string& names) const
    {
        std::vector<std::string> paths;
        for (const std::string& name : Words(names))
            paths.push_back(ToEnginePath((root / name).c_str()));
        return paths;
    }

    fs::path root, far;
};
}

TEST_F(Transfer, NeverLosesAFile)
{
    // Bits that combine; COPY is merely the absence of MOVE.
    enum : uint32_t { COPY = 0, MOVE = 1, REPLACE = 2 };
    const struct
    {
        const char *before, *sources, *folder;
        uint32_t    how;
        const char* after;      // null: as before
        // A namesake that may not be replaced is no failure. With "a/f=1 a/g=2 to/a/f=old" moved
        // without REPLACE, a/g goes over, a/f stays at its source, the old file keeps its content,
        // and the row expects one namesake and no failures.
        size_t      namesakes, failures;
    } cases[] = {
        {"a/f=1 a/e/ a/l>../x x/g=2", "a", "to", COPY, "a/f=1 a/e/ a/l>../x x/g=2 to/a/f=1 to/a/e/ to/a/l>../x", 0, 0},
        {"a/f=1 a/e/ a/l>../x x/g=2", "a", "to", MOVE, "x/g=2 to/a/f=1 to/a/e/ to/a/l>../x", 0, 0},
        {"a/f=1 a/F=2 a/b\\c=3 a/l>../x x/g=2", "a", "far", MOVE, "x/g=2 far/a/f=1 far/a/F=2 far/a/b\\c=3 far/a/l>../x", 0, 0},
        {"a/f=1 a/g=2 to/a/f=old", "a", "to", MOVE, "a/f=1 to/a/f=old to/a/g=2", 1, 0},
        {"a/f=1 a/g=2 to/a/f=old", "a", "to", MOVE | REPLACE, "to/a/f=1 to/a/g=2", 1, 0},
        {"f=1 to/f>../x x=2", "f", "to", COPY | REPLACE, "f=1 to/f=1 x=2", 1, 0},
        {"f=1 to/F=2", "f", "to", MOVE | REPLACE, "to/f=1 to/F=2", 0, 0},

        // Onto itself, by whatever way
        {"a/f=1 same>a", "a/f", "same", MOVE | REPLACE, nullptr, 0, 0},
        {"f>to/f to/f=1", "f", "to", MOVE | REPLACE, nullptr, 0, 0},
        {"a/f=1", "a", "", MOVE | REPLACE, nullptr, 0, 0},
        {"a/f=1", "a", "a", MOVE, nullptr, 0, 1},
        {"a/b/f=1 way>a/b", "a", "way", COPY, nullptr, 0, 1},
        {"a/a/f=1 a/a/a/f=2", "a/a", "", MOVE | REPLACE, nullptr, 0, 1},

        // A folder and a file of one name, and a source that has gone
        {"a/f=1 to/a>../x x/f=2", "a", "to", MOVE | REPLACE, nullptr, 0, 1},
        {"f=1 g=2 to/f/k=3", "f g", "to", MOVE | REPLACE, "f=1 to/g=2 to/f/k=3", 0, 1},
        {"F=1", "f", "to", MOVE, nullptr, 0, 1},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(std::string(row.before) + " : " + row.sources + " into " + row.folder);
        Plant(row.before);
        // An empty folder name in a row means the root itself, so "a" is then moved to where it
        // already is.
        const T_TRANSFER transfer = {Paths(row.sources), ToEnginePath((root / row.folder).c_str()), (row.how & MOVE) != 0,
                                     (row.how & REPLACE) != 0};
        EXPECT_EQ(FindNamesakes(transfer).size(), row.namesakes);
        // Looking for namesakes must change nothing on disk, hence the check between the two
        // calls.
        EXPECT_EQ(Tree(), Words(row.before));
        EXPECT_EQ(TransferFiles(transfer).size(), row.failures);
        EXPECT_EQ(Tree(), Words(row.after ? row.after : row.before));
    }
}

TEST_F(Transfer, AFullDiskOrAPipeLeavesTheSourceAndTheOldFile)
{
    const std::string tree = "a/big=0123456789 far/a/big=old";
    Plant(tree + " a/small=1");
    // Reading a pipe that nobody writes to would block, so the transfer has to report it instead.
    // Tree doesn't list pipes, which is why the expected tree is silent about it.
    ASSERT_EQ(mkfifo((root / "a/pipe").c_str(), 0600), 0);

    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Four bytes per file let "small" through with its one byte and stop "big" with its ten. Only
    // the soft limit drops; a process without rights couldn't raise the hard one again.
    const rlimit tiny    = {4, before.rlim_max};
    // By default this signal ends the process. Ignored, it lets the write fail with an error that
    // the transfer can handle.
    const auto   handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tiny);
    const T_FAILED_PATHS failed = TransferFiles({Paths("a"), Paths("far")[0], false, true});
    // The limit holds for the whole process, so it is lifted before the checks, which may write
    // output of their own.
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, handler);

    EXPECT_EQ(failed, Paths("a/big a/pipe"));
    EXPECT_EQ(Tree(), Words(tree + " a/small=1 far/a/small=1"));
}

TEST_F(Transfer, AReadOnlyFolderTakesNothingAndGivesNothingUp)
{
    constexpr uid_t   nobody = 65534;
    const bool        isRoot = geteuid() == 0;      // whom no right stops
    const std::string tree   = "f=1 locked/g=2";
    Plant(tree);
    // The root is opened to everyone, so that after the change of user only "locked" can be what
    // refuses.
    fs::permissions(root, fs::perms::all);
    // Readable and passable but not writable: no name can be added to the folder or taken out of
    // it.
    fs::permissions(root / "locked", fs::perms{0555});
    // Only the effective user changes. The real one stays root, which allows the way back below.
    ASSERT_TRUE(!isRoot || seteuid(nobody) == 0);
    EXPECT_EQ(TransferFiles({Paths("f"), Paths("locked")[0], true, true}), Paths("f"));
    EXPECT_EQ(DeleteFiles(Paths("locked")), Paths("locked/g"));
    // Rights come back first, because the other user doesn't own the folder and couldn't change
    // its permissions.
    ASSERT_TRUE(!isRoot || seteuid(0) == 0);
    fs::permissions(root / "locked", fs::perms::owner_all);
    EXPECT_EQ(Tree(), Words(tree));
}

TEST_F(Transfer, APrivateFolderStaysPrivate)
{
    Plant("a/f=1");
    fs::permissions(root / "a", fs::perms::owner_all);
    // The two flags left out are false, so this copies without replacing. The copy must take over
    // the owner-only permissions and not the process's defaults.
    EXPECT_TRUE(TransferFiles({Paths("a"), Paths("to")[0]}).empty());
    EXPECT_EQ(fs::status(root / "to/a").permissions(), fs::perms::owner_all);
}

TEST_F(Transfer, DeletesALinkAsALinkAndOnlyTheNameThatIsGiven)
{
    Plant("a/f=1 a/l>../x l>x x/g=2 n=3 N=4 M=5");
    // "n" must not take "N" with it, and "m" must fail although "M" exists. Both links go while
    // the g=2 behind them stays.
    EXPECT_EQ(DeleteFiles(Paths("a l n m")), Paths("m"));
    EXPECT_EQ(Tree(), Words("x/g=2 N=4 M=5"));
}
