// The named values that the objects of a car's model and dashboard scene may follow.
#include <algorithm>

#include "dynamics/handler_line.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "intuition/application/application.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "vehicles/car.h"
#include "vision/scene/material.h"
#include "vision/scene/property_section.h"
#include "vision/scene/scene.h"

// Offers a car's readings under names that objects in its model and its dashboard scene can
// follow. Read builds a list of sources for each scene and binds the scene's objects to it. A
// source keeps a pointer, mostly into the member shown, so Display only has to overwrite shown in
// place before the values are refreshed. The model's list is refreshed by Display and
// RefreshModel, the dashboard scene's by ShowInstruments, which works on the readings that Display
// took last.
constexpr char  HUD_LINE[] = "HUD";
// Negative because a car driving forward has a negative speed: -10 m/s times -3.6 gives 36 km/h.
// The order must match T_SPEED_UNIT, which is the index.
constexpr float SPEED_SCALES[] = {-3.6f, -2.2369363f, -1.9438444f};     // by T_SPEED_UNIT, from m/s backwards

namespace
{
struct T_SOURCE
{
    const char*   name;
    T_FOLLOW_DATA type;
    // Untyped, so type must match the field it points to. The pointer is kept in the value, and
    // the field must outlive the list.
    const void*   data;
    // Low may be the greater number: the lamps run from 255, dark, to 0.
    float         low, high;            // of bits: high is their mask
    float         scale = 1.0f;
    float         outputMax = 1.0f;
};

// Stops at the first value that can't be made; those added before it stay on the list.
void AddSources(T_FOLLOW_VALUE_LIST* values, std::initializer_list<T_SOURCE> sources)
{
    for (const T_SOURCE& source : sources)
    {
        T_FOLLOW_VALUE* value = NewFollowValue(&values->sources, source.name);
        if (!value)
            return;
        value->dataType = source.type;
        value->data = source.data;
        value->naturalLow = source.low;
        value->naturalHigh = source.high;
        value->scale = source.scale;
        value->outputMax = source.outputMax;
    }
}

// The ends of some ranges are copied from the car here, so its engine data must be in place by
// now; a later change of maxRpm or refill doesn't reach the list. The readings must be the
// dashboard's own member, since their addresses are kept.
void AddMachineSources(T_FOLLOW_VALUE_LIST* values, const cCar* car, const T_CAR_READINGS& shown)
{
    // Braces don't allow an int32_t variable to narrow to a float, so the conversion has to be
    // explicit.
    const auto real = [](int32_t number) { return static_cast<float>(number); };
    // GLOBAL_DAMAGE_PERC turns a total of 0 to 4 into 0 to 100: a damage of 3, where the lamp
    // starts to blink, reads 75.
    AddSources(values, {
        {"RPM", FOLLOW_S32, &shown.rpm, 0, real(car->motor.maxRpm)},
        {"GEAR", FOLLOW_S16, &shown.gear, 0, 9},
        {"SPEED", FOLLOW_FLOAT, &shown.speed, 0, 999, SPEED_SCALES[SPEED_KMH]},
        {"WATER_TEMP", FOLLOW_FLOAT, &shown.waterTemp, 273, 403},
        {"WATER_TEMP_LIGHT", FOLLOW_S32, &shown.waterTempLight, 255, 0},
        {"FUEL", FOLLOW_S32, &shown.fuel, 0, real(car->motor.fuel.refill)},
        {"BOOST", FOLLOW_S32, &shown.jetRpm, 0, real(car->jet.maxRpm)},
        {"BOOST_LEFT", FOLLOW_S32, &shown.boostLeft, 0, real(car->motor.boostReserve.refill)},
        {"TURN", FOLLOW_S8, &shown.turn, -127, 127},
        {"ACCEL", FOLLOW_U8, &shown.accel, 0, 127},
        {"BRAKE", FOLLOW_U8, &shown.brake, 0, 127},
        {"CLUTCH", FOLLOW_U8, &shown.clutch, 0, 127},
        {"ABS", FOLLOW_U8, &shown.abs, 0, 1},
        {"ASR", FOLLOW_U8, &shown.asr, 0, 1},
        {"ESP", FOLLOW_U8, &shown.esp, 0, 1},
        {"HLS", FOLLOW_U8, &shown.asc, 0, 1},
        {"AGB", FOLLOW_BITS, &shown.gearboxMode, 0, GEARBOX_AUTOMATIC, 12.5f},
        {"CHASSIS_DAMAGE", FOLLOW_FLOAT, &shown.damage[DAMAGE_CHASSIS], 0, 1},
        {"MOTOR_DAMAGE", FOLLOW_FLOAT, &shown.damage[DAMAGE_MOTOR], 0, 1},
        {"GLOBAL_DAMAGE", FOLLOW_FLOAT, &shown.damage[DAMAGE_TOTAL], 0, 4},
        {"GLOBAL_DAMAGE_PERC", FOLLOW_FLOAT, &shown.damage[DAMAGE_TOTAL], 0, 100, 25},
        {"DAMAGE_LIGHT", FOLLOW_S32, &shown.damageLight, 255, 0},
        {"World", FOLLOW_U8, nullptr, 0, 0},        // for objects that only keep their bearing
    });
}

void AddWheelSources(T_FOLLOW_VALUE_LIST* values, const cCar* car, const T_CAR_READINGS& shown)
{
    // In the order of the chassis's wheel slots, which also index the tyre readings and the damage
    // slots.
    constexpr const char* corners[MAX_WHEELS] = {"FL", "FR", "BL", "BR"};
    // Covers every slot whatever the car's wheelCount, so the names exist for each car;
    // StorePosition leaves the tyre readings of a missing wheel at zero.
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        const cTire&      tyre = car->chassis.wheels[slot].tire;
        const std::string corner = corners[slot];
        // The joined names are temporaries that live until this call ends, so the sources must not
        // be kept beyond it. Wear runs from TD0 downwards, as tread depth shrinks.
        AddSources(values, {
            {(corner + "_TIRE_TEMP").c_str(), FOLLOW_FLOAT, &shown.tyreTemp[slot], tyre.ambient, 373},
            {(corner + "_TIRE_WEAR").c_str(), FOLLOW_FLOAT, &shown.tyreWear[slot], tyre.TD0, -100},
            {(corner + "_WHEEL_DAMAGE").c_str(), FOLLOW_FLOAT, &shown.damage[DAMAGE_WHEEL + slot], 0, 1},
            {(corner + "_SUSP_DAMAGE").c_str(), FOLLOW_FLOAT, &shown.damage[DAMAGE_SUSPENSION + slot], 0, 1},
        });
    }
}

void AddRaceSources(T_FOLLOW_VALUE_LIST* values, const T_CAR_READINGS& shown)
{
    constexpr float longest = 1e10f, messageSlide = 0.15f;
    // Sources in GameLink and the Current variables are read live, not from the car's snapshot.
    // Position is the number of cars ahead, so the leader has 0. TimeLeft goes from milliseconds
    // to seconds: 45000 becomes 45.
    AddSources(values, {
        {"Global_Frame", FOLLOW_FLOAT, &GameLink.shown.frame, 0, 0},
        {"GameMode", FOLLOW_U32, &CurrentGameMode, 0, 12},
        {"Game_SubMode", FOLLOW_U32, &CurrentGameSubMode, 0, 4},
        {"Damages", FOLLOW_BITS, &shown.raceOptions, 0, RACE_DAMAGE},
        {"PlayerCamera", FOLLOW_U32, &CurrentCameraIndex, 0, 100},
        {"WorldCamera", FOLLOW_U16, &GameLink.shown.worldCamera, 0, 100},
        {"TimeLeft", FOLLOW_S32, &shown.timeLeft, 0, 99, 0.001f},
        {"SessionTimeLeft", FOLLOW_U32, &GameLink.shown.sessionTimeLeft, 0, longest},
        {"Lap", FOLLOW_U32, &shown.lap, 1, 100},
        {"NbLaps", FOLLOW_U16, &shown.laps, 1, 100},
        {"Position", FOLLOW_U32, &shown.carsAhead, 0, 100},
        {"NbCars", FOLLOW_U8, &shown.cars, 1, 100},
        {"LapTime", FOLLOW_U32, &shown.lapTime, 0, longest},
        {"RaceTime", FOLLOW_U32, &shown.raceTime, 0, longest},
        {"MessageID", FOLLOW_U8, &shown.message.id, 0, 8},
        {"ResultMessageID", FOLLOW_U8, &shown.message.resultId, 0, 4},
        {"MessageOffsetX", FOLLOW_FLOAT, &shown.message.offset.x, 0, 1, 1, messageSlide},
        {"MessageOffsetY", FOLLOW_FLOAT, &shown.message.offset.y, 0, 1, 1, messageSlide},
        {"MessageOffsetZ", FOLLOW_FLOAT, &shown.message.offset.z, 0, 1, 1, messageSlide},
        {"MessageCounter", FOLLOW_U32, &shown.message.counter, 0, 65535},
        {"MessageBlinkCounter", FOLLOW_U32, &shown.message.blink, 0, 65535, 1, 10000.0f / FRAME_PERIOD},
        {"ResultCounter", FOLLOW_S32, &GameLink.shown.resultCounter, 0, 10000},
    });
}
}

// --- Life

cDashboard::cDashboard()
{
    InitFollowValueList(&m_carValues, nullptr, "Car");
    InitFollowValueList(&m_dashboardValues, nullptr, "Dashboard");
}

cDashboard::~cDashboard()
{
    EmptyList(&m_carValues.sources, 0);
    EmptyList(&m_dashboardValues.sources, 0);
    // Null when the script named no HUD or its bank wasn't found.
    if (hud)
        RemoveResource(hud);
}

// Gives both lists the same names and addresses, so a name means the same in the model as in the
// dashboard scene. The addresses lie inside this object, which therefore can't be copied.
void cDashboard::BuildValues(const cCar* car, T_FOLLOW_VALUE_LIST* values)
{
    AddMachineSources(values, car, shown);
    AddWheelSources(values, car, shown);
    AddRaceSources(values, shown);
    AddSources(values, {
        {"KMH_MPH", FOLLOW_U8, &m_speedUnit, 0, 2},
        {"LANGUAGE", FOLLOW_U8, &_ExecBase.language, 0, UINT8_MAX},
        {"HIDE_WHEEL", FOLLOW_BITS, &displayFlags, 0, DASHBOARD_SHOW_WHEEL, DASHBOARD_SHOW_WHEEL},
        {"MIRROR", FOLLOW_BITS, &displayFlags, 0, DASHBOARD_MIRROR, DASHBOARD_MIRROR},
    });
}

void cDashboard::Read(cCar* car, t_Script* script)
{
    // A scene already set means that the values are built; a second call would add them all again.
    if (m_carValues.scene || !car->model)
        return;
    // Either scene may be missing and is then skipped below. The parent is where the search for
    // followers starts, and the root's address is taken only when there is a dashboard scene.
    const struct { T_FOLLOW_VALUE_LIST* values; t_scene* scene; t_object* parent; } users[] = {
        {&m_carValues, car->displayScene, car->model},
        {&m_dashboardValues, car->dashboardScene, car->dashboardScene ? &car->dashboardScene->root : nullptr},
    };
    for (const auto& [values, scene, parent] : users)
    {
        if (!scene)
            continue;
        values->scene = scene;
        BuildValues(car, values);
        // Binding needs the complete list, so it follows BuildValues. RemoveFollowValues comes
        // last, and ShowsValue finds only what it leaves.
        BindFollowValues(&parent->subResources, values);
        RemoveFollowValues(values);
    }

    // The function captures nothing, so m_hudName reaches it as the user pointer.
    ReadHandlerLine(script, HUD_LINE, 1, [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        std::string*   name = UserOf<std::string>(cursor);
        *name = GetScriptString(&cursor);
    }, &m_hudName);
    if (m_hudName.empty())
        return;
    constexpr uint32_t flags = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE | RES_QUIET;
    // A missing bank is only logged. The name is kept, and Write still puts it into the script.
    hud = static_cast<T_TEXTURE_BANK*>(OpenAppResource(GameLink.application, &_PicassoBase->textureBanks, m_hudName.c_str(), flags, 0));
    if (!hud)
        myprintf(1, "Car HUD %s not found\n", m_hudName.c_str());
}

void cDashboard::Write(t_Script* script) const
{
    WriteScriptString(AddScriptCommandName(script, HUD_LINE), m_hudName.c_str());
}

// --- Showing

bool cDashboard::ShowsValue(const char* name) const
{
    return FindNode(m_dashboardValues.sources.head, name) != nullptr;
}

void cDashboard::SetSpeedUnit(uint32_t unit)
{
    // A unit beyond SPEED_KNOTS falls back to km/h, which keeps the index into SPEED_SCALES in
    // range.
    m_speedUnit = unit <= SPEED_KNOTS ? static_cast<uint8_t>(unit) : uint8_t{SPEED_KMH};
    // Speed values are recognised by the address they read, not by name, so each one in either
    // list changes its scale.
    for (const T_FOLLOW_VALUE_LIST* values : {&m_carValues, &m_dashboardValues})
        for (T_FOLLOW_VALUE* value : values->sources)
            if (value->data == &shown.speed)
                value->scale = SPEED_SCALES[m_speedUnit];
}

// A zone that has just been hit flashes black; its colour comes back with the next refresh.
void cDashboard::RefreshValues(T_FOLLOW_VALUE_LIST* values, bool flashes) const
{
    for (T_FOLLOW_VALUE* value : values->sources)
    {
        // Must come before the black below, which it would otherwise paint over with the value's
        // own colour.
        RefreshFollowValue(value);
        if (!flashes || value->kind != FOLLOW_COLOR || !value->material)
            continue;
        for (uint32_t slot = 0; slot < FLASHES; ++slot)
        {
            // The address tells which damage slot a colour follows. With bit 3 of flashing set,
            // only colours that read damage[3] turn black.
            if (value->data != &shown.damage[slot] || !(shown.flashing >> slot & 1))
                continue;
            // Alpha is kept, so a translucent zone stays translucent while it flashes.
            value->material->ambient = {0.0f, 0.0f, 0.0f, value->material->ambient.a};
            CalcMaterialColours(value->material);
        }
    }
}

void cDashboard::Display()
{
    // Overwritten in place, so every bound pointer now sees the new step.
    shown = m_readings.Get();
    // Set again each frame: whoever clears it for a view must do so after Display and then call
    // RefreshModel.
    displayFlags |= DASHBOARD_SHOW_WHEEL;
    RefreshModel();
}

// Takes no new readings, so a second view in the same frame shows the same step as the first.
void cDashboard::RefreshModel()
{
    RefreshValues(&m_carValues, true);
}

void cDashboard::ShowInstruments()
{
    // Here zones flash only for a local player's car; in the model they flash for any car.
    RefreshValues(&m_dashboardValues, shown.isLocal);
}
