// The desktop with all tools, the plug-ins loaded from their real libraries, and a user whom the test plays.
//
//     cToolInstallation installation;
//     cToolDesk         desk(installation);
//     t_Window* window = desk.Start("NoteBook", "C:\\notes.txt");
//     desk.Picture("notebook");
//
// With GALLERY=folder in the environment the screen is really drawn, and each Picture is written there.
#pragma once

#include <deque>
#include <functional>

#include "startup/modules.h"
#include "support/clashes.h"
#include "support/game_scope.h"
#include "tools/frame/finder_drop.h"
#include "tools/frame/paths.h"

// An installation whose session starts no game.
class cToolInstallation : public cGameInstallation
{
public:
    explicit cToolInstallation(const char* name = "tools") : cGameInstallation(name)
    {
        namespace fs = std::filesystem;
        const fs::path    session = User("Default", "Sessions/Game/session.ini");
        const std::string text    = Read(session);
        Write(session, text.substr(0, text.find("RUN=HVN")));

        fs::create_directory(User("Default", "Desktop"));
        fs::copy(fs::path(INSTALLATION_FOLDER) / "System/Users/Default/QuickLaunch", User("Default", "QuickLaunch"));

        std::error_code withoutPlugins;
        fs::create_directory(Path() + "/Plugins");
        for (const fs::directory_entry& library : fs::directory_iterator(fs::path(INSTALLATION_FOLDER) / "Plugins", withoutPlugins))
            fs::create_symlink(library.path(), Path() + "/Plugins/" + library.path().filename().string());
    }

    std::string EnginePath(const std::string& file) const { return ToEnginePath((Path() + "/" + file).c_str()); }
};

inline void InitApplicationsWithoutGame()
{
    InitApplications();
    _SessionBase.mainSession = nullptr;
}

class cToolDesk : public cGameScope
{
public:
    explicit cToolDesk(const cToolInstallation& installation, DisplayBackend backend = DisplayBackend::Null)
        : cGameScope(installation, "", getenv("GALLERY") ? DisplayBackend::Card : backend, "1024x768x32", {}, InitApplicationsWithoutGame)
    {
        s_answers.clear();
        NewHandler(_IntBase.displayHandlers, nullptr, AnswerQuestion, "User", 0);
    }

    // As a stopping engine, which waits for no answer.
    ~cToolDesk() { MainLoop.running = 0; }

    // A window that may have closed since is found again by its name.
    static t_Window* Find(const char* name) { return FindWindowInList(&CurrentScreen()->windowHandler->windows, name); }

    static t_Window* Start(const char* application, const std::string& file = {}, const T_RPOS& place = {0, 0, 640, 400})
    {
        T_CREATE_APPLICATION create{.file = file.empty() ? nullptr : file.c_str(), .x = place.x, .y = place.y, .w = place.w, .h = place.h};
        t_Window*            window = nullptr;
        InPass([&] { window = RunApplication(application, &create); });
        if (window)
            ISetActiveWindow(window);
        Pass(2);
        return window;
    }

    // --- The user

    static void Send(t_Window* window, uint32_t item, uint32_t message, void* data = nullptr)
    {
        InPass([&] { SendWindowMessage(window, item, message, data); });
        Pass();
    }

    static void Close(t_Window* window) { Send(window, 0, ACT_TERMINATE); }

    // A menu's item or a command.
    static void Choose(t_Window* window, uint32_t item)
    {
        Send(window, item, ACT_LMOUSE_UP, window->menu ? FindMenuInHandler(window->menu, item) : nullptr);
    }

    static void ClickOn(const t_gadget* gadget) { Click(gadget->screen.x + gadget->screen.w / 2, gadget->screen.y + gadget->screen.h / 2); }
    static void ClickOn(t_Window* window, uint32_t item) { ClickOn(FindGadgetByItemCode(window, item)); }

    static void Drop(t_Window* window, const std::string& path)
    {
        InPass([&] { SendDroppedFiles(window, {path}); });
        Pass();
    }

    // --- Questions don't return until they are answered, so the answers are given before, in their order.

    static void WillAnswer(std::function<void(t_Window* requester)> answer) { s_answers.push_back(std::move(answer)); }

    // REQUESTER_ITEM_OK (yes), _ABORT (no) or _CANCEL.
    static void WillAnswer(uint32_t button)
    {
        WillAnswer([button](t_Window* box) { SendWindowMessage(box, button, ACT_LMOUSE_UP, nullptr); });
    }

    static void WillChooseFile(const std::string& path)
    {
        WillAnswer([path](t_Window* window)
        {
            T_FILE_SELECTOR* selector = FileSelectorOf(window);
            snprintf(selector->folder, sizeof(selector->folder), "%s", FolderOf(path).c_str());
            snprintf(selector->fileName, sizeof(selector->fileName), "%s", NameOf(path).c_str());
            SendWindowMessage(window, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
        });
    }

    static size_t AnswersLeft() { return s_answers.size(); }

    static void Picture(const std::string& name)
    {
        const char* folder = getenv("GALLERY");
        if (!folder)
            return;
        Pass(2);
        std::filesystem::create_directories(folder);
        ReportClashes(name);
        const T_SCREEN_DESC& screen = CurrentScreen()->desc;
        SaveScreenShot(ToEnginePath((std::string(folder) + "/" + name + ".png").c_str()).c_str(), screen.width, screen.height);
    }

    // As everything that a user causes: what closes stays readable until it is over.
    static void InPass(const std::function<void()>& action)
    {
        EnterDisplayPass();
        action();
        LeaveDisplayPass();
    }

private:
    static void AnswerQuestion(t_Handler*)
    {
        t_Window* window = IGetActiveWindow();
        while (window && !RequesterOf(window))
            window = window->parent;
        if (s_answers.empty() || !window)
            return;
        const std::function<void(t_Window*)> answer = std::move(s_answers.front());
        s_answers.pop_front();
        answer(window);
    }

    inline static std::deque<std::function<void(t_Window*)>> s_answers;
};
