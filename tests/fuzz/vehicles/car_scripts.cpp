// Changes numbers in Anvil's scripts and its tyre's, and drives the truck that results: its state must stay numbers.
// An input is a row of changes: a 16-bit count of the number, then the new one as a float.
#include <unistd.h>

#include <regex>

#include "exec/core/bytes.h"
#include "support/own_installation.h"
#include "support/proving_ground.h"

static const std::string SCRIPTS = INSTALLATION_FOLDER + "/HVN/Resources/Scripts/";

// In turn what stands before a number, and the number.
static std::vector<std::string> Split(const std::string& text)
{
    const std::regex number("-?\\b[0-9][0-9.]*(?=[,\n])");
    return {std::sregex_token_iterator(text.begin(), text.end(), number, {-1, 0}), {}};
}

static void Load(cCar* truck, const std::string& text, uint32_t mode)
{
    static const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("fuzz-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    cOwnInstallation::Write(folder / "Anvil.ini", text);
    truck->LoadScript(ToEnginePath(folder.c_str()).c_str(), mode);
}

// A truck outside the world keeps the model and its pictures loaded.
static cProvingGround* MakeGround()
{
    auto* ground = new cProvingGround;
    new cCar("Anvil", nullptr, 2, 2);
    SetPrintfPipe([](const char*) {});
    return ground;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static cProvingGround*   ground = MakeGround();
    static const std::string main = cOwnInstallation::Read(SCRIPTS + "Vehicules/Anvil.ini");
    static const std::vector<std::string> original =
        Split(main.substr(main.find("[Handlers]")) + "@" + cOwnInstallation::Read(SCRIPTS + "Vehicules/Default/Anvil.ini") + "@" +
              cOwnInstallation::Read(SCRIPTS + "Tires/TruckTyre.ini"));

    std::vector<std::string> pieces = original;
    for (cByteReader changes(data, size); changes.Left() >= 6;)
    {
        const size_t number = changes.Read<uint16_t>() % (pieces.size() / 2);
        pieces[2 * number + 1] = FormatText("%g", static_cast<double>(changes.Read<float>()));
    }
    std::string text;
    for (const std::string& piece : pieces)
        text += piece;

    cCar*        truck = ground->AddTruck();
    const size_t setup = text.find('@') + 1, tyre = text.rfind('@') + 1;
    Load(truck, text.substr(setup, tyre - setup - 1), CAR_SCRIPT_SETUP);
    t_Script* script = OpenScript("tyre", 0, text.data() + tyre, static_cast<uint32_t>(text.size() - tyre));
    for (cWheel& wheel : truck->chassis.wheels)
        wheel.tire.ReadSection(script);
    RemoveResource(script);
    Load(truck, text.substr(0, setup - 1), CAR_SCRIPT_MAIN);

    GameLink.raceOptions = size % 2 != 0 ? uint32_t{RACE_DAMAGE} : 0;
    truck->SetDrivingHelps({2, 2, 2, 2, true, true});
    SetCarSpeed(truck, 20);
    for (const T_DEVICE_RECORD controls : {T_DEVICE_RECORD{.mAccel = 255, .mTurn = 90}, T_DEVICE_RECORD{.mBrake = 255}})
    {
        truck->device.record = controls;
        ground->Run(0.4f);
    }
    if (!std::isfinite(FVectorNorm(&truck->body->mQ) + truck->body->mQuat.w))
        abort();
    delete truck;
    return 0;
}
