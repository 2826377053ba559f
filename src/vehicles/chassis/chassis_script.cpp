// The chassis as lines of a car's two scripts, and the scripts of its rims and tyres.
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "vehicles/car.h"
#include "vehicles/script_line.h"

// --- The main script

static void OptionFields(cChassis* chassis, cScriptLine& line)
{
    // The same function reads and writes the line, so the order of these calls is the line's
    // format. A line may end before the last two options, which then keep their values.
    line.Field(&chassis->wheelScaleOption, ANY_BYTE);
    line.Field(&chassis->wheelInertia, {0, 1e6});
    for (uint8_t* option : {&chassis->hullOptions, &chassis->contactOption})
        if (line.HasMore())
            line.Field(option, ANY_BYTE);
}

static void HelpFields(cChassis* chassis, cScriptLine& line)
{
    T_ESP_SETTINGS& esp = chassis->esp;
    for (float* value : {&esp.betaThreshold, &esp.turnGain, &esp.turnBrakeGain, &esp.yawRateGain})
        line.Field(value, ANY_FACTOR);
    for (float* value : {&esp.betaGain, &esp.betaChangeGain})
        if (line.HasMore())
            line.Field(value, ANY_FACTOR);
}

void cChassis::ReadOptions(t_Script* script)
{
    ReadScriptLine(script, "CHASSIS", std::bind_front(OptionFields, this));
    ReadScriptLine(script, "Helps", std::bind_front(HelpFields, this));
}

void cChassis::WriteOptions(t_Script* script)
{
    WriteScriptLine(script, "CHASSIS", std::bind_front(OptionFields, this));
    WriteScriptLine(script, "Helps", std::bind_front(HelpFields, this));
}

// --- Rims and tyres

template <class T_READ>
static void ReadPartScript(const char* folder, const std::string& name, const T_READ& read)
{
    const std::string path = MakeFilename(VehicleFolder(folder).c_str(), (name + ".ini").c_str())->text;
    // A missing part isn't fatal: it is logged, and the wheel keeps the values it had.
    t_Script*         script = FileExists(path.c_str()) ? OpenScript(path.c_str(), EXPORTED_SCRIPT) : nullptr;
    if (!script)
    {
        myprintf(0, "Could not open %s\n", path.c_str());
        return;
    }
    read(script);
    RemoveResource(script);
}

// A two-wheeler has the front tyre on both of its rims.
static void MountWheels(cChassis* chassis)
{
    for (uint32_t slot = 0; slot < chassis->wheelCount; ++slot)
    {
        cWheel&            wheel = chassis->wheels[slot];
        const std::string& rim = (chassis->IsFront(slot) ? chassis->front : chassis->rear).rim;
        // Slot 1 of a two-wheeler is its rear wheel: IsFront gives it the rear rim, while slot < 2
        // gives it the front tyre. With two front wheels both tests agree.
        const std::string& tyre = (slot < 2 ? chassis->front : chassis->rear).tyre;
        ReadPartScript("Resources\\Scripts\\Rims", rim, [&](t_Script* script) { wheel.InitHandlers(script); });
        ReadPartScript("Resources\\Scripts\\Tires", tyre, [&](t_Script* script) { wheel.tire.ReadSection(script); });
    }
}

// --- The set-up. A line holds the values of an axle's left wheel; the right one mirrors it.

static cSuspension& FirstRear(cChassis* chassis)
{
    // The limit keeps the index in the array when all four wheels count as front ones: it then
    // gives slot 3 and not 4.
    return chassis->suspensions[std::min<uint32_t>(chassis->frontWheelCount, MAX_WHEELS - 1)];
}

static void MirrorAxles(cChassis* chassis, float cSuspension::* value)
{
    const float front = chassis->suspensions[0].*value, rear = FirstRear(chassis).*value;
    for (uint32_t slot = 0; slot < chassis->wheelCount; ++slot)
    {
        const float left = chassis->IsFront(slot) ? front : rear;
        // Only a four-wheeler has pairs to mirror. A front camber of 0.02 becomes -0.02 in slot 1;
        // slot 1 of a two-wheeler takes the rear value with its sign.
        chassis->suspensions[slot].*value = chassis->wheelCount == MAX_WHEELS && slot % 2 != 0 ? -left : left;
    }
}

// The loop over the pressures works on copies, so reading steps over these two fields without
// changing a tyre. Writing puts out the tyres' present values.
static void GeometryFields(cChassis* chassis, cScriptLine& line)
{
    // The pressures are only a note: the tyres' own scripts hold.
    for (float pressure : {chassis->wheels[0].tire.pressure, chassis->wheels[MAX_WHEELS - 2].tire.pressure})
        line.Field(&pressure, {0, 1e10});
    line.Field(&chassis->brakeBalance, ANY_SHARE);
    line.Field(&chassis->comFraction, ANY_SHARE);
    for (float* angle : {&chassis->suspensions[0].mCamber, &FirstRear(chassis).mCamber, &chassis->front.toe, &chassis->rear.toe,
                         &chassis->suspensions[0].mCaster})
        line.Field(angle, ANY_ANGLE);
    line.Field(&chassis->brakeFactor, {0, 1000});
    for (std::string* name : {&chassis->front.rim, &chassis->front.tyre, &chassis->rear.rim, &chassis->rear.tyre})
        line.Field(name);
    // Writing ends here. What follows loads files and overwrites wheels, which only freshly read
    // values call for.
    if (!line.IsReading())
        return;

    MountWheels(chassis);
    MirrorAxles(chassis, &cSuspension::mCamber);
    // Unlike camber, caster isn't mirrored: the front wheels share the sign of slot 0, and the
    // rear ones have none.
    for (uint32_t slot = 1; slot < MAX_WHEELS; ++slot)
        chassis->suspensions[slot].mCaster = chassis->IsFront(slot) ? chassis->suspensions[0].mCaster : 0.0f;
}

static void SteeringFields(cChassis* chassis, cScriptLine& line)
{
    // One value for each slot, with its own sign; nothing is mirrored.
    for (float& gain : chassis->steeringGain)
        line.Field(&gain, ANY_ANGLE);
}

static void SuspensionFields(cChassis* chassis, cScriptLine& line)
{
    // A spring factor of -90 still leaves 9.81 - 9 = 0.81 m/s^2 in SetSuspensionRates, so the
    // stiffness doesn't turn negative. The travel's lower limit of 0.001 keeps the division there
    // from meeting 0.
    constexpr T_FIELD_RANGE spring = {-90, 1e4}, antiRoll = {0, 1e8}, height = {-100, 100};
    cSuspension& first = chassis->suspensions[0];
    // Copies, because SetTravel sets both ends together, on all suspensions, after the line is
    // read.
    float        low = first.lowTravel, high = first.highTravel;
    line.Field(&chassis->front.springFactor, spring);
    line.Field(&chassis->rear.springFactor, spring);
    line.Field(&chassis->front.antiRoll, antiRoll);
    line.Field(&chassis->rear.antiRoll, antiRoll);
    line.Field(&first.bumpSteerGain, ANY_FACTOR);
    line.Field(&FirstRear(chassis).bumpSteerGain, ANY_FACTOR);
    line.Field(&chassis->travelLength, {0.001, 10});
    line.Field(&low, height);
    line.Field(&high, height);
    line.Field(&first.spring.progression, {0, 1e4});
    line.Field(&chassis->dampingRatio, {-4, 4});
    for (float* ratio : {&first.ratioExtended, &first.ratioCompressed})
        if (line.HasMore())
            line.Field(ratio, ANY_FACTOR);
    if (!line.IsReading())
        return;

    // Just the bump steer changes sign from left to right; travel, progression and ratios are the
    // same on both sides.
    MirrorAxles(chassis, &cSuspension::bumpSteerGain);
    for (cSuspension& suspension : chassis->suspensions)
    {
        suspension.SetTravel(low, high);
        suspension.spring.progression = suspension.damper.progression = first.spring.progression;
        suspension.ratioExtended = first.ratioExtended;
        suspension.ratioCompressed = first.ratioCompressed;
    }
}

// One table for both directions, so a line added here is read and written alike.
static constexpr struct
{
    const char* name;
    void (*fields)(cChassis* chassis, cScriptLine& line);
} SETUP_LINES[] = {{"CHASSIS", GeometryFields}, {"Steering", SteeringFields}, {"SUSPENSION", SuspensionFields}};

void cChassis::ReadSetup(t_Script* script)
{
    // Doesn't call SetSuspensionRates, SetWheelToe or SetCentreOfMass: the spring rates, the toe
    // and the centre of mass follow the new settings when those are run afterwards.
    for (const auto& line : SETUP_LINES)
        ReadScriptLine(script, line.name, std::bind_front(line.fields, this));
    aero.Read(script);
}

void cChassis::WriteSetup(t_Script* script)
{
    for (const auto& line : SETUP_LINES)
        WriteScriptLine(script, line.name, std::bind_front(line.fields, this));
    aero.Write(script);
}
