// All modules above the engine's base, up and down.
#include <algorithm>
#include <climits>

#include "dynamics/device/device.h"
#include "dynamics/dynamics.h"
#include "editors/editors.h"
#include "editors/skin/skin_tool.h"
#include "editors/track/track_editor.h"
#include "exec/Platform/laptop.h"
#include "exec/exec.h"
#include "game/game_options.h"
#include "game/game_window.h"
#include "host/net/address.h"
#include "host/process/process.h"
#include "host/window/window.h"
#include "intuition/application/application.h"
#include "intuition/hooks.h"
#include "intuition/intuition.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"
#include "network/network.h"
#include "picasso/picasso.h"
#include "sound/sound.h"
#include "startup/engine.h"
#include "startup/launcher/launcher_settings.h"
#include "startup/modules.h"
#include "startup/program.h"
#include "startup/step_log.h"
#include "tools/tools.h"
#include "vehicles/input/device_mapper.h"
#include "vehicles/seat/motion_seat.h"
#include "vision/vision.h"

constexpr uint32_t PHYSICS_PAIR_ROOT = 50;
constexpr uint32_t PHYSICS_CONTACTS  = 1000;

// --- Up

static void StartPicasso()
{
    if (InitPicasso(GetHostWindowHandle()))
        return;
    myprintf(0, "Picasso init failed,exiting");
    EndProcess(-1);
}

// Hands back the first screen's shader mode, which InitModules keeps until InitVision needs it.
static void StartIntuition(int32_t* shaderMode)
{
    InitImageFormats();
    T_INTUITION_INIT init{};
    init.menuFont    = DEFAULT_FONT;
    init.titleFont   = DEFAULT_FONT;
    init.gadgetFont  = DEFAULT_FONT;
    init.hoverFont   = DEFAULT_FONT;
    init.iconBank    = "IntuitionIcons";
    init.screenCount = 1;
    init.multiTask   = static_cast<uint8_t>(StartOptions.multiTask);
    ReadScreens(&init);
    InitIntuition(&init);
    // Can only be tested after InitIntuition, which is given the font names above.
    if (!_IntBase.prefs.gadgetFont)         // no window could show a text, nor say that
    {
        myprintf(0, "The font %s is missing: this installation is damaged", DEFAULT_FONT);
        EndProcess(-1);
    }
    InitGadgetTypes();
    // Intuition reaches the input devices and the sound system through these pointers. Both
    // systems are up by now, and KillModules clears the pointers before it takes either of them
    // down.
    IntuitionHooks = {.acquireInputDevices = AcquireAllDevices,
                      .playSound           = PlayBankSound,
                      .mixingRate          = [] { return GetSoundDeviceInteger(SOUND_MIXING_RATE); }};
    *shaderMode = init.screens[0].shaderMode;
}

void InitApplications()
{
    struct T_BUILT_IN
    {
        const char*        name;
        const char*        iconBank;
        T_OPEN_APPLICATION open;
    };
    static const T_BUILT_IN APPLICATIONS[] = {
        {"Console", "AppConsoleIcons", OpenConsoleWindow}, {"Prefs", "AppPrefsIcons", OpenPrefrencesWindow},
        {"Finder", "AppFinderIcons", OpenFinderWindow}, {"Ferwick", "AppWalkerIcons", OpenTrackWalkerWindow},
        {"Magnify", "AppMagnifyIcons", OpenMagnifyWindow}, {"Kortal", "AppKortalIcons", OpenKortalWindow},
        {"HVN", "AppQDLIcons", OpenGameWindow},
    };
    // Available memory shrinks as the applications register, so this earlier figure minus the
    // later one is what they took.
    const uint64_t before = AvailableMem(MEM_MAIN);
    for (const T_BUILT_IN& application : APPLICATIONS)
        RegisterApplication(application.name, application.open, application.iconBank);
    // Must match a name in the table above, here the row that opens the game window.
    _SessionBase.mainApplication = "HVN";
    _SessionBase.mainSession     = "Game";
    RegisterPlugins();
    InitEditors();
    InstallSkinTool();

    char size[64];
    myprintf(3, "InitApplications Allocated %s", MemUnitExact(before - AvailableMem(MEM_MAIN), size));
}

static void StartNetworkSession()
{
    // The host from the options counts only when a server or client was asked for; otherwise the
    // network starts with 0.
    const bool asked = GameOptions.server > 0 || GameOptions.client > 0;
    StartNetwork(asked ? GameOptions.clientHost : 0);

    // A copy of the settings makes no second machine the same player. Without a network all have the same hardware address.
    const T_LOCAL_NETWORK network  = UDPSession.GetLocalNetwork();
    // The digest is made from the mail text, the machine's name and the hardware address, joined
    // in this order. Changing any part or the order gives the same player another identity.
    std::string           identity = GetOptionChoiceText(LauncherSettings.mail);
    char                  machine[HOST_NAME_MAX + 1];
    GetLocalHostName(machine, sizeof(machine));
    identity += machine;
    // Raw bytes, of which some may be zero: the length is given here, and the text's full size
    // below, so that nothing is cut off at a zero.
    identity.append(reinterpret_cast<const char*>(network.hardwareAddress), sizeof(network.hardwareAddress));
    UDPSession.SetUserDigest(identity.c_str(), static_cast<uint32_t>(identity.size()));
}

static void LogMemoryUsed()
{
    char size[64];
    myprintf(3, "Total Memory used by all inits %s", MemUnitExact(TotalMemType(MEM_MAIN) - AvailableMem(MEM_MAIN), size));
}

// The session may have opened by itself, and then it belongs to the user it was opened for.
static void OpenUser()
{
    OpenLoginWindow(StartOptions.session);
    if (StartOptions.fileToOpen)
        OpenCommandLineFile(StartOptions.fileToOpen);
    // Without an open session no user has been set yet, so the name in the session base is taken:
    // the one from the start options if InitModules accepted it.
    if (!_SessionBase.current)
        SetCurrentUser(_SessionBase.userName);
}

// Brings the modules up from the lowest to the highest, since later ones use the earlier: Picasso
// and the devices need the host window, and Intuition's hooks need sound and devices. KillModules
// goes the other way, so a module added here needs its counterpart at the mirrored place there.
void InitModules()
{
    cStepLog steps(INIT_STEP);
    StartPicasso();
    steps.Done("Picasso");

    InitSoundSystem(StartOptions.soundMemory, StartOptions.soundDevice);
    InitDeviceSystem(GetHostWindowHandle());
    steps.Done("Device");

    InitDeviceMappers();
    NewDynamicsWorld(PHYSICS_PAIR_ROOT, PHYSICS_CONTACTS);
    steps.Done("Dynamics");

    int32_t shaderMode;
    StartIntuition(&shaderMode);
    steps.Done("Intuition");

    _InitSessionSystem();
    steps.Done("Sessions");

    _InitApplicationSystem();
    InitApplications();
    steps.Done("Applications");

    // KillModules empties both lists itself, after Vision is gone and while Intuition, which holds
    // them, still exists.
    AddIntuitionHandlers(_IntBase.displayHandlers);
    AddControlHandlers(&_IntBase.controlHandlers);
    // The cast turns -1 into 4294967295, so the minimum picks the device's highest mode. With a
    // highest mode of 3, a wish for 2 stays 2 and one for 5 becomes 3.
    InitVision(std::min(static_cast<uint32_t>(shaderMode), GetMaxShaderMode()));      // -1 asks for the highest
    steps.Done("Vision");

    InitParticules();
    StartNetworkSession();
    LogMemoryUsed();
    // A name that fails the test leaves both the session base's name and the mark for a given user
    // as they were.
    if (IsUserName(StartOptions.userName))
    {
        snprintf(_SessionBase.userName, sizeof(_SessionBase.userName), "%s", StartOptions.userName);
        _SessionBase.userGiven = 1;
    }
    // Set before OpenUser, so that the lock already holds when the first session opens.
    _SessionBase.lockAll = LauncherSettings.launcherFlags.value & LAUNCHER_LOCK_SESSIONS;
    ShowHostWindow();
    StartMotionSeat();
    InitLaptopStatus();
    OpenUser();
}

// --- Down

void KillModules()
{
    // A loading job still needs the modules that go now.
    KillLoadQueues();

    myprintf(3, "Removing all systems");
    // Mirrors the order of InitModules: what was started last goes first, so that no module loses
    // one that it still uses.
    cStepLog steps(KILL_STEP);
    KillLaptopStatus();
    StopNetwork();
    ReleaseMotionSeat();
    KillParticules();
    EmptyScreenSaverModules();
    KillVision();
    steps.Done("Vision");

    // The handlers go before the applications and Intuition, so neither list still holds one when
    // its owner is taken down.
    EmptyList(&_IntBase.controlHandlers, 0);
    EmptyList(_IntBase.displayHandlers, 0);
    KillApplicationSystem();
    steps.Done("Application");

    KillSessionSystem();
    steps.Done("Session");

    KillIntuition();
    // The hooks point into the device and sound systems, which end further below. Intuition is
    // already down, so nothing in it needs them now.
    IntuitionHooks = {};
    steps.Done("Intuition");

    KillDynamicsWorld();
    steps.Done("Dynamics");

    // The mappers were set up on top of the device system and so leave before it.
    KillDeviceMappers();
    KillDeviceSystem();
    steps.Done("Devices");

    KillSoundSystem();
    KillPicasso();
    steps.Done("Picasso");
}
