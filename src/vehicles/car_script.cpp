// A car's two scripts. Each component is a line or a few of their section "Handlers".
#include <algorithm>
#include <array>

#include "dynamics/handler_line.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "intuition/application/application.h"
#include "vehicles/car.h"

// --- Names

std::string VehicleFolder(const char* folder)
{
    // Without an application the folder is taken from under the resource root.
    if (!GameLink.application)
        return MakePath(TextOf(_ResourceBase.rootPath), folder)->text;
    return GetAppResourceFolder(GameLink.application, folder);
}

std::string CarScriptFolder()
{
    return VehicleFolder("Resources\\Scripts\\Vehicules");
}

// The name is cut to 63 characters and loses its last underscore and what follows, so that
// numbered cars share a script: "Red_Truck_2" reads "Red_Truck.ini". A name without an underscore
// stays whole, and so does one whose only underscore comes first, as it would otherwise be empty.
std::string CarScriptName(const cCar* car)
{
    constexpr size_t  longest = 63;
    const std::string name = std::string(TextOf(car->name)).substr(0, longest);
    const size_t      number = name.rfind('_');
    return (number != 0 ? name.substr(0, number) : name) + ".ini";
}

// --- The lines that the physics reads itself. One that is no body's or engine's is taken back.

static bool IsWithin(float value, float lowest, float highest)
{
    // NaN fails both comparisons, so it counts as out of range.
    return value >= lowest && value <= highest;
}

static void ReadBody(cCar* car, t_Script* script)
{
    // The handlers write straight into the body, so a copy of all of it is needed to undo a bad
    // line.
    const T_RIGID_BODY before = *car->body;
    RegisterBodyHandlers(car->body, script);
    const T_RIGID_BODY& body = *car->body;
    // Each inertia must be above 0, not just finite: the lowest that passes is 1e-6.
    const bool turns = std::ranges::all_of(std::array{body.inertia.x, body.inertia.y, body.inertia.z},
                                           [](float inertia) { return IsWithin(inertia, 1e-6f, 1e12f); });
    if (!turns || !IsWithin(body.mass, 0.01f, 1e7f) || !IsWithin(body.centreOfMass.z, -100.0f, 100.0f))
    {
        myprintf(0, "%s: BODY is not usable\n", TextOf(script->path));
        *car->body = before;
    }
    // Done after the check, so that the chassis follows whichever body is in force, the new one or
    // the one put back.
    car->chassis.comHeight = body.centreOfMass.z;
}

// The top speed must lie above the idle speed, while the middle one is only held between 0 and
// 200000. Torques, frictions and the rest may be 0 but not negative.
static bool IsUsable(const T_ENGINE& engine)
{
    constexpr int32_t mostRpm = 200000;
    constexpr float   most = 1e5f;
    const auto isFair = [](float value) { return IsWithin(value, 0.0f, most); };
    return engine.idleRpm >= 0 && engine.middleRpm >= 0 && engine.middleRpm <= mostRpm && engine.maxRpm > engine.idleRpm &&
           engine.maxRpm <= mostRpm && IsWithin(engine.boostFactor, 0.0f, 100.0f) &&
           std::ranges::all_of(std::array{engine.idleTorque, engine.middleTorque, engine.maxTorque, engine.frictionConstant,
                                          engine.frictionQuadratic, engine.boostResponse, engine.inertia, engine.heatFactor}, isFair);
}

static void ReadEngine(T_ENGINE* engine, t_Script* script, const char* name)
{
    const T_ENGINE before = *engine;
    RegisterEngineHandlers(engine, script, name);
    if (IsUsable(*engine))
        return;
    // One bad value rejects the whole section: the engine gets back all that it had before, not
    // just the field that was wrong.
    myprintf(0, "%s: %s is not usable\n", TextOf(script->path), name);
    *engine = before;
    ResetEngine(engine);
}

// The jet holds its inertia already multiplied by its factor. The old factor is divided out first,
// so that a section which is rejected, or leaves the inertia as it was, isn't scaled twice. An
// inertia of 2 with factor 3 is held as 6; read again with factor 1, it goes back to 2 and stays
// 2.
static void ReadJet(T_JET* jet, t_Script* script, float inertiaFactor)
{
    jet->inertia /= jet->inertiaFactor;
    ReadEngine(jet, script, "JET");
    // The next read or write divides by this factor, so 0, a negative number or NaN becomes 1.
    jet->inertiaFactor = inertiaFactor > 0.0f ? inertiaFactor : 1.0f;
    jet->inertia *= jet->inertiaFactor;
}

static void WriteJet(const T_JET& jet, t_Script* script)
{
    // A copy is scaled back and written, so the file gets the plain inertia, 2 for a held 6 with
    // factor 3, and the running jet keeps its own. Writing the held value would multiply it again
    // at each save and load.
    T_ENGINE plain = jet;
    plain.inertia /= jet.inertiaFactor;
    WriteEngineSection(&plain, script, "JET");
}

// --- Who has which lines

enum T_SCRIPT_USE : uint32_t
{
    IN_MAIN       = 0x1,
    IN_SETUP      = 0x2,
    // Reading and writing are separate bits because the editor reads the motor and the jet but
    // doesn't write them.
    EDITOR_READS  = 0x4,
    EDITOR_WRITES = 0x8,
    IN_EDITOR     = EDITOR_READS | EDITOR_WRITES,
};

struct T_CAR_LINES
{
    uint32_t uses;      // T_SCRIPT_USE
    void (*read)(cCar* car, t_Script* script);
    // May be null in an entry with EDITOR_READS alone, since WriteLines is called with the other
    // uses only.
    void (*write)(cCar* car, t_Script* script);
};

// In the order in which they are read: the model needs the mass, the sound the motor, and the dashboard all of them.
static constexpr T_CAR_LINES LINES[] = {
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->device.InitHandlers(car, script); },
                          [](cCar* car, t_Script* script) { car->device.WriteHandlers(script); }},
    {IN_MAIN, ReadBody, [](cCar* car, t_Script* script) { WriteBodySection(car->body, script); }},
    {IN_MAIN | EDITOR_READS, [](cCar* car, t_Script* script) { ReadEngine(&car->motor, script, "MOTOR"); },
                             [](cCar* car, t_Script* script) { WriteEngineSection(&car->motor, script, "MOTOR"); }},
    {IN_MAIN, [](cCar* car, t_Script* script) { ReadJet(&car->jet, script, GameLink.jetInertiaFactor); },
              [](cCar* car, t_Script* script) { WriteJet(car->jet, script); }},
    {EDITOR_READS, [](cCar* car, t_Script* script) { ReadJet(&car->jet, script, 1.0f); }, nullptr},
    {IN_MAIN, [](cCar* car, t_Script* script) { car->drivetrain.gearbox.ReadSettings(script); },
              [](cCar* car, t_Script* script) { car->drivetrain.gearbox.WriteSettings(script); }},
    {IN_MAIN, [](cCar* car, t_Script* script) { car->drivetrain.transmission.Read(script); },
              [](cCar* car, t_Script* script) { car->drivetrain.transmission.Write(script); }},
    {IN_MAIN, [](cCar* car, t_Script* script) { car->chassis.ReadOptions(script); },
              [](cCar* car, t_Script* script) { car->chassis.WriteOptions(script); }},
    {IN_SETUP, [](cCar* car, t_Script* script) { ReadAutoPilotLine(&car->autopilot, script); },
               [](cCar* car, t_Script* script) { WriteAutoPilotLine(&car->autopilot, script); }},
    {IN_SETUP | IN_EDITOR, [](cCar* car, t_Script* script) { car->drivetrain.gearbox.ReadRatios(script); },
                           [](cCar* car, t_Script* script) { car->drivetrain.gearbox.WriteRatios(script); }},
    {IN_SETUP | IN_EDITOR, [](cCar* car, t_Script* script) { car->chassis.ReadSetup(script); },
                           [](cCar* car, t_Script* script) { car->chassis.WriteSetup(script); }},
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->display.Read(car, script); },
                          [](cCar* car, t_Script* script) { car->display.Write(script); }},
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->sound.ReadCarSound(car, script); },
                          [](cCar* car, t_Script* script) { car->sound.WriteCarSound(script); }},
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->effects.Read(script); },
                          [](cCar* car, t_Script* script) { car->effects.Write(script); }},
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->dashboard.Read(car, script); },
                          [](cCar* car, t_Script* script) { car->dashboard.Write(script); }},
    {IN_MAIN | IN_EDITOR, [](cCar* car, t_Script* script) { car->feedback.InitHandlers(script); },
                          [](cCar* car, t_Script* script) { car->feedback.WriteHandlers(script); }},
};

// Any other mode gives 0, which matches no entry: a read then changes nothing, and a save is
// refused before it touches the disk.
static uint32_t UseOf(uint32_t mode)
{
    return mode == CAR_SCRIPT_MAIN ? IN_MAIN : mode == CAR_SCRIPT_SETUP ? IN_SETUP : 0u;
}

// One shared bit is enough to pick an entry. The jet has two, one for the main script and one for
// the editor, and no single use picks both, so its inertia factor is set once in a pass.
static void ReadLines(cCar* car, t_Script* script, uint32_t use)
{
    for (const T_CAR_LINES& lines : LINES)
        if (lines.uses & use)
            lines.read(car, script);
}

static void WriteLines(cCar* car, t_Script* script, uint32_t use)
{
    for (const T_CAR_LINES& lines : LINES)
        if (lines.uses & use)
            lines.write(car, script);
}

// --- Files

void cCar::ReadScript(const char* folder, uint32_t mode)
{
    const std::string file = CarScriptName(this);
    std::string       path = MakeFilename(folder, file.c_str())->text;
    // A car without a script of its own in the folder falls back on the one of the same name under
    // "Default".
    if (!FileExists(path.c_str()))
        path = CarScriptFolder() + "Default\\" + file;
    // The path may have changed since the last check, so it is checked again before it is opened.
    t_Script* script = FileExists(path.c_str()) ? OpenScript(path.c_str(), EXPORTED_SCRIPT) : nullptr;
    if (!script)
    {
        myprintf(1, "Could not open the truck's script %s", path.c_str());
        // The car keeps the settings that it had; the caller isn't told.
        return;
    }
    ReadLines(this, script, UseOf(mode));
    RemoveResource(script);
}

// The wheels are set up after the whole script, because they build on what its lines set, and also
// when no script could be opened.
void cCar::LoadScript(const char* folder, uint32_t mode)
{
    ReadScript(folder, mode);
    SetupWheels();
}

bool cCar::SaveScript(const char* folder, uint32_t mode)
{
    // The mode is checked first, so that an unknown one doesn't leave an empty folder behind. The
    // folder is made only if it isn't there yet.
    if (UseOf(mode) == 0 || !(DirectoryExists(folder) || MakeEntireDirectory(folder)))
        return false;
    t_Script* script = OpenScriptToWrite(MakeFilename(folder, CarScriptName(this).c_str())->text);
    if (!script)
        return false;
    StartWriteScript(script, HANDLERS_SECTION);
    WriteLines(this, script, UseOf(mode));
    // The result is kept in a variable because the script must be finished before it is removed.
    const bool isSaved = FinishWriteScript(script);
    RemoveResource(script);
    return isSaved;
}

// The editor's counterpart of LoadScript: it reads from a script that the caller has opened and
// still owns. The message and the ground counters start again from 0, so that nothing from before
// the edit carries on.
void cCar::InitHandlers(t_Script* script)
{
    ReadLines(this, script, EDITOR_READS);
    SetupWheels();
    resultMessage = deadlyGroundCount = roughGroundTime = 0;
}

void cCar::WriteHandlers(t_Script* script)
{
    WriteLines(this, script, EDITOR_WRITES);
}
