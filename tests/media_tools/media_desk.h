// The tools' desktop in an installation whose system resources may be written too.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/tool_desk.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Gives the test a resource folder of its own, filled from the built installation, so that tools
// can save into it.
class cMediaInstallation : public cToolInstallation
{
public:
    // Files are replaced by renaming, so the built ones stay as they are.
    cMediaInstallation() : cToolInstallation("media")
    {
        std::error_code onOtherDisk;
        const fs::path  built = fs::path(INSTALLATION_FOLDER) / "System/Resources", own = Path() + "/System/Resources";
        // Removes a link or an empty folder, and not what a link points to. A filled folder would
        // throw here.
        fs::remove(own);
        // Hard links save copying the data. With the error code as last argument a failure is
        // reported there and doesn't throw.
        fs::copy(built, own, fs::copy_options::recursive | fs::copy_options::create_hard_links, onOtherDisk);
        // Links can't reach across disks. The second call copies for real and skips what is
        // already there, and it throws if that fails too.
        if (onOtherDisk)
            fs::copy(built, own, fs::copy_options::recursive | fs::copy_options::skip_existing);
    }
};

// Files go by their place in the installation.
class cMediaTest : public testing::Test
{
protected:
    // Turns each queued answer into a check: one that no question used up fails the test, and so
    // does a message box that the test didn't expect.
    void TearDown() override
    {
        EXPECT_EQ(desk.AnswersLeft(), 0u);
        EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
    }

    // The place on disk, for reading and writing directly. Path gives the name under which the
    // engine and its tools know the same file.
    fs::path    Host(const std::string& file) const { return installation.Path() + "/" + file; }
    std::string Path(const std::string& file) const { return installation.EnginePath(file); }
    std::string Read(const std::string& file) const { return installation.Read(Host(file)); }

    // Makes missing folders and returns the engine's name of the file, ready for a drop on a tool.
    std::string Write(const std::string& file, const std::string& text) const
    {
        fs::create_directories(Host(file).parent_path());
        // The old file may be a hard link to a built one. Writing into it would change that one
        // too, so the name is freed first.
        fs::remove(Host(file));
        installation.Write(Host(file), text);
        return Path(file);
    }

    // In one colour, 0xAARRGGBB.
    std::string WritePicture(const std::string& file, uint32_t width, uint32_t height, uint32_t colour) const
    {
        auto* bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, "picture", nullptr, RES_OWN_NAME));
        AllocRaster(&bitmap->raster, MODE_ARGB_8888, width, height);
        // Fills the raster as one block, 4 bytes to a pixel and with no gap between rows.
        std::fill_n(reinterpret_cast<uint32_t*>(bitmap->raster.data), width * height, colour);
        fs::create_directories(Host(file).parent_path());
        EXPECT_TRUE(SaveResourceAs(bitmap, Path(file).c_str()));
        // Only the file is wanted, so the bitmap is removed before a tool loads it.
        RemoveResource(bitmap);
        return Path(file);
    }

    // Read from the source folder, not from the installation.
    static std::string Sample(const char* name) { return cOwnInstallation::Read(SOURCE_FOLDER + "/tests/media_tools/samples/" + name); }
    static bool        IsModified(const t_Window* window) { return window->state & WINDOW_MODIFIED; }

    // In a window's user area.
    void Click(const t_Window* window, int32_t x, int32_t y, uint16_t press = ACT_LMOUSE_DOWN, uint16_t release = ACT_LMOUSE_UP) const
    {
        // Copied before the press, because that may move or close the window, and the release
        // needs the same place.
        const T_RPOS user = window->user;
        desk.Mouse(press, user.x + x, user.y + y);
        desk.Mouse(release, user.x + x, user.y + y);
    }

    // A whole click first, then one whose press is the double click action.
    void DoubleClick(const t_Window* window, int32_t x, int32_t y) const
    {
        Click(window, x, y);
        Click(window, x, y, ACT_LMOUSE_DBL);
    }

    // Width and height are the way to go and may be negative: {132, 44, -200, 10} ends at (-68,
    // 54) of the user area.
    void Drag(const t_Window* window, const T_RPOS& area) const
    {
        const T_RPOS user = window->user;
        desk.Drag(user.x + area.x, user.y + area.y, user.x + area.x + area.w, user.y + area.y + area.h);
    }

    // Every line of a tree, as if all branches were open.
    static std::vector<std::string> Branches(const t_List& list, const std::string& above = "")
    {
        // A branch comes before its children, and their lines begin with its own: "kept", then
        // "kept/d.wav".
        std::vector<std::string> lines;
        for (const T_TREE_ENTRY* entry : NodesOf<T_TREE_ENTRY>(list))
        {
            lines.push_back(above + entry->name);
            std::ranges::copy(Branches(entry->children, lines.back() + "/"), std::back_inserter(lines));
        }
        return lines;
    }

    // Opens all branches and puts the cursor on that line.
    void ChooseBranch(t_Window* window, const std::string& line) const
    {
        t_Tree*                                  tree    = TreeOf(FindGadgetByItemCode(window, 1));
        const std::function<void(const t_List&)> openAll = [&openAll](const t_List& list)
        {
            for (T_TREE_ENTRY* entry : NodesOf<T_TREE_ENTRY>(list))
            {
                entry->flags |= TREE_OPEN;
                openAll(entry->children);
            }
        };
        // The cursor counts visible lines. With all branches open these are the lines of Branches,
        // so the index found there fits.
        openAll(tree->root);
        const std::vector<std::string> lines = Branches(tree->root);
        // A missing line fails the test but leaves only this helper. The calling test runs on.
        ASSERT_THAT(lines, testing::Contains(line));
        tree->current = int32_t(std::ranges::find(lines, line) - lines.begin());
        tree->flags |= TREE_RECOUNT;
        ISetActiveWindow(window);
        desk.Send(window, 1, ACT_LMOUSE_UP);
    }

    // Must stay above the desk, which is built from it and goes first at the end.
    const cMediaInstallation installation;
    const cToolDesk          desk{installation};
};
