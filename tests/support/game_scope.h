// The real game, without a display and on the test's own thread: nothing happens until the test lets frames pass.
//
//     cGameInstallation installation;
//     cGameScope        game(installation, "-TRACK 1 -LAPS 1");       // without options it stands at its home page
//     game.Hold(SCAN_UP);
//     game.Drive(600);
#pragma once

#include <sstream>

#include "dynamics/dynamics.h"
#include "dynamics_device/fake_input.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/game_window.h"
#include "intuition/application/application.h"
#include "intuition/session/screen_saver.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"
#include "network/network.h"
#include "support/engine.h"
#include "support/game_installation.h"
#include "support/interface.h"
#include "support/sound_scope.h"
#include "vehicles/car.h"
#include "vehicles/input/device_mapper.h"

// Places on the keyboard, as a truck's controls read it.
enum T_SCAN_CODE : uint8_t { SCAN_UP = 0xC8, SCAN_LEFT = 0xCB, SCAN_RIGHT = 0xCD, SCAN_DOWN = 0xD0 };

// One run of the program.
class cGameScope : public cInterface
{
public:
    // The machine has the keyboard and these controllers.
    explicit cGameScope(const cGameInstallation& installation, const std::string& commandLine = "",
                        DisplayBackend backend = DisplayBackend::Null, const char* mode = "1024x768x32", std::deque<T_FAKE_UNIT> controllers = {},
                        void (*registerApplications)() = RegisterGame)
        : cInterface(installation.Path(), backend, mode), machine{std::move(controllers)}
    {
        ReadCommandLine(commandLine);
        InitDeviceSystem(nullptr, std::make_unique<cFakeInput>(&machine));
        InitList(&DeviceMapperList, "DeviceMappers", nullptr, 0);
        NewDynamicsWorld(PAIR_ROOT, CONTACTS);
        _InitSessionSystem();
        _InitApplicationSystem();
        registerApplications();
        NewHandler(&_IntBase.controlHandlers, nullptr, RefreshDevices, "DeviceRefresh", CONTROL_DEVICES);
        NewHandler(&_IntBase.controlHandlers, nullptr, UpdateSoundSystem, "OpenAL Sound system", CONTROL_SOUND);
        NewHandler(_IntBase.displayHandlers, nullptr, PumpNetwork, "NetworkRefresh", DISPLAY_NETWORK);
        OpenDesktop(nullptr);
        InitVision(GetMaxShaderMode());
        InitParticules();
        StartNetwork(0);

        MainLoop.controlSwitch    = 1;
        MainLoop.displayFrameTime = FRAME_MICROSECONDS;
        MainLoop.starting         = 0;
        OpenLoginWindow("");
        Pass(2);
    }

    ~cGameScope()
    {
        CloseSession(true);
        KillLoadQueues();
        StopNetwork();
        ReleaseMotionSeat();
        KillParticules();
        KillVision();
        EmptyList(&_IntBase.controlHandlers, 0);
        EmptyList(_IntBase.displayHandlers, 0);
        KillApplicationSystem();
        KillSessionSystem();
        KillDynamicsWorld();
        EmptyList(&DeviceMapperList, 0);
        KillDeviceSystem();
        GameOptions = {};
    }

    // --- Time. Pass(count) runs whole frames: the control handlers, then the display.

    // The race's own frames, 60 a second, and one display pass after the last: far quicker than whole frames.
    static void Drive(uint32_t frames)
    {
        ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
        for (; frames > 1; --frames)
            Game_RunControlFrame();
        Pass();
    }

    // False when it hasn't come true within so many seconds of the race.
    template <class Condition>
    static bool DriveUntil(const Condition& condition, uint32_t seconds)
    {
        constexpr uint32_t framesBetweenLooks = 20;
        for (uint32_t frames = 0; frames < seconds * 60 && !condition(); frames += framesBetweenLooks)
            Drive(framesBetweenLooks);
        return condition();
    }

    // The autopilot drives, as a player who can would: the run counts as his own.
    static void TakeTheWheel()
    {
        Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
        Game_LocalPlayer()->car->flags &= ~DYNOBJ_AUTOPILOT2;
    }

    // --- The player. Key, Click and Type are for pages; a truck reads what is held.
    void Hold(uint8_t scanCode, bool down = true) { machine.keys[scanCode] = down ? 0x80 : 0; }

    // --- The game in the running program
    static t_Window* OpenGame()
    {
        T_CREATE_APPLICATION create{.w = 640, .h = 400};
        return RunApplication("HVN", &create);
    }

    static void CloseGame() { SendWindowMessage(_GameBase.system.window, 0, ACT_TERMINATE, nullptr); }

    T_FAKE_MACHINE machine;

private:
    static constexpr uint32_t PAIR_ROOT = 50, CONTACTS = 1000;
    static constexpr uint32_t FRAME_MICROSECONDS = 16'667;

    static void RegisterGame() { RegisterApplication("HVN", OpenGameWindow, "AppQDLIcons"); }
    static void RefreshDevices(t_Handler*) { ApplyFuncToList(&_DeviceBase.devices, RefreshDevice); }
    static void PumpNetwork(t_Handler*) { UDPSession.Manage(FRAME_PERIOD); }

    static void ReadCommandLine(const std::string& line)
    {
        std::istringstream       stream(line);
        std::vector<std::string> texts(std::istream_iterator<std::string>(stream), {});
        std::vector<char*>       words;
        for (std::string& text : texts)
            words.push_back(text.data());
        GameOptions = {};
        for (uint32_t i = 0; i < words.size();)
            i += std::max(Game_ParseOption(static_cast<uint32_t>(words.size()), words.data(), i), 1u);
    }

    cSoundScope m_sound;
};
