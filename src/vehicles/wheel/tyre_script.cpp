// A tyre as the section "Tire" of its script.
#include "dynamics/world.h"
#include "vehicles/script_line.h"
#include "vehicles/units.h"
#include "vehicles/wheel/tyre.h"

constexpr char SECTION[] = "Tire";

constexpr T_FIELD_RANGE LENGTH = {0.001, 100};      // m
constexpr T_FIELD_RANGE POSITIVE = {0.001, 1e10};
constexpr T_FIELD_RANGE GAIN = {-100, 100};
constexpr T_FIELD_RANGE AMOUNT = {0, 100};
constexpr T_FIELD_RANGE EXPONENT = {-4, 4};

// Ties a script key to one float of the settings through a pointer to member, so a single loop can
// read them all. A new plain float setting needs just another row in KEYS, while a value that must
// be converted, such as an angle, can't go through the table.
struct T_TYRE_KEY
{
    const char*              name;
    float T_TYRE_SETTINGS::* value;
    T_FIELD_RANGE            range;
};

// Scripts may also hold HS, TCP0, PTUC and KCSG, which this model has no use for.
static constexpr T_TYRE_KEY KEYS[] = {
    {"W", &T_TYRE_SETTINGS::W, LENGTH},
    {"H", &T_TYRE_SETTINGS::H, AMOUNT},
    {"RU", &T_TYRE_SETTINGS::RU, LENGTH},
    {"P0", &T_TYRE_SETTINGS::P0, POSITIVE},
    {"L0", &T_TYRE_SETTINGS::L0, LENGTH},
    {"TD0", &T_TYRE_SETTINGS::TD0, {0.001, 1000}},
    {"KT0", &T_TYRE_SETTINGS::KT0, {0, 1e10}},
    {"KKTV", &T_TYRE_SETTINGS::KKTV, GAIN},
    {"KKTCY", &T_TYRE_SETTINGS::KKTCY, GAIN},
    {"UR", &T_TYRE_SETTINGS::UR, AMOUNT},
    {"UC0", &T_TYRE_SETTINGS::UC0, AMOUNT},
    {"PUC", &T_TYRE_SETTINGS::PUC, {-4, 1}},
    {"V0", &T_TYRE_SETTINGS::V0, POSITIVE},
    {"FV0", &T_TYRE_SETTINGS::FV0, POSITIVE},
    {"FV1", &T_TYRE_SETTINGS::FV1, POSITIVE},
    {"C0", &T_TYRE_SETTINGS::C0, POSITIVE},
    {"ROLL_OFF", &T_TYRE_SETTINGS::ROLL_OFF, AMOUNT},
    {"KCCCS", &T_TYRE_SETTINGS::KCCCS, GAIN},
    {"KCSP", &T_TYRE_SETTINGS::KCSP, GAIN},
    {"KCSV", &T_TYRE_SETTINGS::KCSV, GAIN},
    {"KCSFV", &T_TYRE_SETTINGS::KCSFV, EXPONENT},
    {"KCSTD", &T_TYRE_SETTINGS::KCSTD, GAIN},
    {"KUSTD", &T_TYRE_SETTINGS::KUSTD, GAIN},
    {"WearSpeed", &T_TYRE_SETTINGS::WearSpeed, AMOUNT},
    {"CoolingFactor", &T_TYRE_SETTINGS::CoolingFactor, AMOUNT},
    {"KCSXALPHA", &T_TYRE_SETTINGS::KCSXALPHA, ANY_FACTOR},
    {"KCSSRACC", &T_TYRE_SETTINGS::KCSSRACC, AMOUNT},
    {"KCSSRBRAKE", &T_TYRE_SETTINGS::KCSSRBRAKE, AMOUNT},
    {"KCSSRPOWER", &T_TYRE_SETTINGS::KCSSRPOWER, AMOUNT},
};

// The curve's reference is given in degrees Celsius, and is kept above the air's temperature.
static void ReadCurve(t_Script* script, const char* name, T_TEMPERATURE_CURVE* curve, float ambient)
{
    ReadScriptLine(script, SECTION, name, [curve](cScriptLine& line)
    {
        // Field works on a copy in Celsius that starts from the present reference, and the result
        // is turned back to the absolute scale afterwards. The range 1 to 99 is thus in Celsius
        // too.
        float celsius = curve->reference - T_TEMPERATURE_CURVE::COLD;
        line.Field(&celsius, {1, 99});
        curve->reference = celsius + T_TEMPERATURE_CURVE::COLD;
        // The order of this list is the order of the fields behind the reference in the script
        // line: cold, warm, hot.
        for (float* factor : {&curve->cold, &curve->warm, &curve->hot})
            line.Field(factor, AMOUNT);
    });
    // Stands outside the callback, so a default reference is checked as well. An equal temperature
    // is raised too: with the air at 300, a reference of 300 becomes 301, which keeps the
    // difference between them above zero.
    if (curve->reference <= ambient)
        curve->reference = ambient + 1.0f;
}

void cTire::ReadSection(t_Script* script)
{
    // Assigning through the base replaces the settings alone and puts those not named back to
    // their defaults, so nothing of an earlier script remains. DynamicsWorld must exist by now,
    // because the air's temperature is taken from it.
    static_cast<T_TYRE_SETTINGS&>(*this) = {.ambient = DynamicsWorld->air.temperature};
    for (const T_TYRE_KEY& key : KEYS)
        ReadScriptLine(script, SECTION, key.name, [&](cScriptLine& line) { line.Field(&(this->*key.value), key.range); });

    // Starts at zero, so MAX_CAMBER ends up zero when the script gives no angle. A value of 90
    // becomes about 1.571 rad.
    float degrees = 0.0f;
    ReadScriptLine(script, SECTION, "MAX_CAMBER", [&](cScriptLine& line) { line.Field(&degrees, {0, 90}); });
    MAX_CAMBER = degrees * RAD_PER_DEGREE;
    // The curves need ambient, which was set with the defaults above.
    ReadCurve(script, "KCSTT", &KCSTT, ambient);
    ReadCurve(script, "KUSTT", &KUSTT, ambient);
    // Comes last, so that the running state restarts from the finished settings.
    Reset();
}
