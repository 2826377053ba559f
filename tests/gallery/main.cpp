// Shows what a user sees: opens windows, menus, message boxes and gadgets with the installation's data and writes a
// picture of each page.
//
//     gallery FOLDER [PAGE ...]
#include <cstring>
#include <filesystem>
#include <string>

#include "gallery.h"
#include "intuition/desk.h"
#include "support/folders.h"

// Takes the size from the current screen, so it must be called while the page's interface still
// exists. A picture that can't be written is reported, and the run goes on with the next page.
static void SavePicture(const std::string& path)
{
    const T_SCREEN_DESC& screen = CurrentScreen()->desc;
    if (!SaveScreenShot(ToEnginePath(path.c_str()).c_str(), screen.width, screen.height))
        fprintf(stderr, "can't write %s\n", path.c_str());
}

// Without any words the range is empty and first equals last, so each page is wanted. With words,
// a page must match one exactly.
static bool IsWanted(const char* name, char** first, char** last)
{
    for (char** word = first; word != last; ++word)
        if (strcmp(*word, name) == 0)
            return true;
    return first == last;
}

static uint32_t IgnoreDesktop(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

static void ShowPage(const T_GALLERY_PAGE& page, const std::string& folder)
{
    // Lives until the function ends, so each page starts with a new interface, and the picture has
    // to be saved before the return.
    cInterface interface(INSTALLATION_FOLDER, DisplayBackend::Card);
    t_Window*  desktop  = NewWindow("Desktop", {.rect = {0, 0, 1024, 768}, .flags = WF_BACKDROP, .message = IgnoreDesktop});
    desktop->background = SchemeColour(COLOUR_DESKTOP);
    page.open();
    cInterface::Pass(3);
    SavePicture(folder + "/" + page.name + ".png");
}

static void ShowDeskPage(const T_GALLERY_PAGE& page, const std::string& folder)
{
    // Declared before the desk that is built on it, and so destroyed after it.
    const cOwnInstallation installation((folder + "/installation").c_str());
    const cDesk            desk(installation, DisplayBackend::Card);
    page.open();
    cInterface::Pass(3);
    SavePicture(folder + "/" + page.name + ".png");
}

int main(int count, char** words)
{
    if (count < 2)
    {
        fprintf(stderr, "gallery FOLDER [PAGE ...]\n");
        return 1;
    }
    for (const T_GALLERY_PAGE* pages : {WindowPages, GadgetPages, SelectorPages})
        for (const T_GALLERY_PAGE* page = pages; page->name; ++page)
            if (IsWanted(page->name, words + 2, words + count))
                ShowPage(*page, std::filesystem::absolute(words[1]));
    // These pages need a session, so they go through ShowDeskPage. With a folder alone, words + 2
    // equals words + count and they are shown too.
    for (const T_GALLERY_PAGE* page = DeskPages; page->name; ++page)
        if (IsWanted(page->name, words + 2, words + count))
            ShowDeskPage(*page, std::filesystem::absolute(words[1]));
    return 0;
}
