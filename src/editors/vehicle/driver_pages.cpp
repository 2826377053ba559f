// The pages of what lies between a car and its driver: sound, the autopilot, forces and motion, the radio link.
#include "dynamics/forced_engine.h"
#include "editors/vehicle/characteristics.h"
#include "editors/vehicle/pages.h"
#include "editors/vehicle/value_texts.h"
#include "game/game_base.h"
#include "tools/frame/texts.h"
#include "vehicles/car.h"

// --- Sound

constexpr int32_t MOST_RPM = 20000;

// Evenly over the motor's range, each reaching into its neighbours.
static void SpreadBands(T_CAR_SOUND_SETTINGS& sound, const T_ENGINE& motor, int32_t overlap)
{
    // With one band or none the limits stay as set by hand; this also keeps a count of 0 out of
    // the division below.
    if (sound.sampleCount <= 1)
        return;
    // Whole rpm, the remainder is dropped. With idle 600, maximum 2600, four bands and an overlap
    // of 100 the step is 500: band 0 ends at 1200 and band 1 runs from 1000 to 1700, so neighbours
    // share twice the overlap.
    const int32_t step = (motor.maxRpm - motor.idleRpm) / sound.sampleCount;
    for (int32_t band = 0; band < sound.sampleCount; ++band)
    {
        // A wide overlap can reach below zero for the lower bands, so the limit is held at 0.
        sound.samples[band].lowRpm  = std::max(motor.idleRpm - overlap + band * step, 0);
        sound.samples[band].highRpm = motor.idleRpm + overlap + (band + 1) * step;
    }
    // The outer bands are opened after the loop, which has just written narrower limits to them: a
    // motor below idle or above its maximum still falls into a band.
    sound.samples[0].lowRpm = 0;
    sound.samples[sound.sampleCount - 1].highRpm = MOST_RPM;
}

// An rpm above 0 names this motor in the global and sets it running; 0 clears the pointer and
// leaves the motor's state as it is.
static void ForceMotor(T_ENGINE& motor, int32_t rpm)
{
    // There is one such global, so forcing a motor replaces whichever was forced before.
    ForcedEngine = {rpm > 0 ? &motor : nullptr, rpm};
    if (rpm > 0)
        motor.mState = ENGINE_RUNNING;
}

// One pass over the samples fills three lists, which are then appended one after the other, so
// that all gains stand together, then all pitches, then all limits.
T_EDITOR_ROWS SoundPage(const T_VEHICLE_PAGE& page)
{
    T_CAR_SOUND_SETTINGS& sound = page.car.sound.settings;
    T_ENGINE&             motor = page.car.motor;
    T_PAGE_STATE&         state = page.state;
    T_EDITOR_ROWS         gains, pitches, limits;
    // Runs over every sample the settings can hold, not just those in use.
    for (int32_t band = 0; T_ENGINE_SAMPLE& sample : sound.samples)
    {
        // The capture itself advances the band, so this line must stay ahead of the rows: labels
        // count from 1 and gain items from 701, which leaves 700 to the band count.
        const auto label = [number = ++band](const char* word) { return Formatted("%s %d", word, number); };
        // The gain's top position 4096 reads as 1.00, the pitch's 32768 as 8.00.
        gains.push_back(SliderRow(700 + band, label("Gain").c_str(), {0, 4096}, &sample.gain, 4096).Text(Fraction4096Text));
        pitches.push_back(SliderRow(710 + band, label("Pitch").c_str(), {0, 32768, 40}, &sample.pitch, 4096).Text(Fraction4096Text)
                              .EnabledIf(band <= sound.sampleCount));
        limits.push_back(SliderRow(720 + band, label("Min rpm").c_str(), {0, MOST_RPM}, &sample.lowRpm));
        limits.push_back(SliderRow(730 + band, label("Max rpm").c_str(), {0, MOST_RPM}, &sample.highRpm));
    }

    T_EDITOR_ROWS rows = {SliderRow(700, "N Band", {1, MOST_ENGINE_SAMPLES}, &sound.sampleCount)};
    AppendRows(rows, gains);
    AppendRows(rows, {GapRow(), SliderRow(738, "Pitch Factor", {0, 2048}, &sound.pitchScale)});
    AppendRows(rows, pitches);
    rows.push_back(GapRow());
    // Overwrites the limits set by hand below. The captured names are references to the car's and
    // the page state's own objects, so the action doesn't depend on this function's locals once it
    // has returned.
    rows.push_back(SliderRow(750, "AutoFade", {100, 1000}, &state.overlap).Then([&] { SpreadBands(sound, motor, state.overlap); }));
    AppendRows(rows, limits);
    // Position 0 of the forced rpm gives the motor back, since ForceMotor then clears the global.
    AppendRows(rows, {
        GapRow(),
        SliderRow(739, "Unload Filter", {0, 1000}, &sound.minMixGain, 1000),
        SliderRow(740, "Force rpm", {0, MOST_RPM}, &state.forcedRpm).Then([&] { ForceMotor(motor, state.forcedRpm); }),
    });
    return rows;
}

// --- Autopilot

T_EDITOR_ROWS AutoPilotPage(const T_VEHICLE_PAGE& page)
{
    // The rows get the addresses of the pilot's own fields, so the car must outlive them.
    cAutoPilot& pilot = page.car.autopilot;
    return {
        SliderRow(800, "Target Dist coef", {0, 200}, &pilot.lookAheadTime, 100),
        SliderRow(801, "Slow Dist coef", {0, 30}, &pilot.lookAheadSpeedGain, 100),
        SliderRow(802, "Accel coef", {0, 100}, &pilot.throttleGain, 10),
        SliderRow(803, "Speed Correction ", {20, 300, 10}, &pilot.speedFactor, 100),
        SliderRow(804, "Target Tire", {0, 1000, 10}, &pilot.wearWeight, 100),
        SliderRow(805, "Speed Tire", {0, 1000, 10}, &pilot.wearSlowdown, 100),
        SliderRow(806, "Speed Tire Temp", {0, 1000, 10}, &pilot.gripSlowdown, 100),
    };
}

// --- Feedback

static T_EDITOR_ROWS ForceRows(T_FEEDBACK_GAINS& gains)
{
    // The place in this table decides the item number, from 900 for the tyres to 906 for the
    // scrub; an entry put in the middle shifts the numbers after it.
    const std::pair<const char*, float*> forces[] = {
        {"Tire", &gains.ffWheelTorqueGain}, {"Friction", &gains.ffResistanceGain}, {"Vibration", &gains.ffVibrationGain},
        {"Caster", &gains.ffSpringGain},    {"Wings", &gains.ffAeroFeelGain},      {"Collisions", &gains.ffBumpGain},
        {"Scrub", &gains.ffTyreForceGain}};
    T_EDITOR_ROWS rows;
    for (uint32_t item = 900; const auto& [label, gain] : forces)
        rows.push_back(SliderRow(item++, label, {0, 2000}, gain, 100));
    return rows;
}

// A channel is off while its gain is 0.
static T_EDITOR_ROWS ChannelRows(const T_VEHICLE_PAGE& page)
{
    // Both ranges are indexed by the channel's enum value. They lie 16 apart, and the seat's
    // filter limits start another 16 on at 2608, so a channel value of 16 or more would collide.
    constexpr uint32_t buttons = 2576, checkBoxes = 2592;
    constexpr std::pair<T_MOTION_FILTER, const char*> channels[] = {
        {MOTION_LATERAL, "Lateral Acc"}, {MOTION_LONGITUDINAL, "Longitudinal Acc"}, {MOTION_VERTICAL, "Vertical Acc"},
        {MOTION_HEAVE, "Vertical Speed"}, {MOTION_YAW, "Yaw Speed"}, {MOTION_SUSPENSION, "Suspension"},
        {MOTION_ROAD_VIBRATION, "Road Vibration"}};

    T_EDITOR_ROWS rows = {GapRow()};
    for (const auto& channel : channels)
    {
        float&     gain   = page.car.feedback.motion.filters[channel.first].gain;
        float&     kept   = page.keptGains[channel.first];
        // The gain must be saved before it is overwritten. A gain of 1.5 switched off is kept as
        // 1.5 and becomes 0; switched on again, the 0 isn't saved over it and 1.5 returns.
        // Switching on twice changes nothing.
        const auto enable = [&gain, &kept](double isOn)
        {
            kept = gain != 0.0f ? gain : kept;
            gain = isOn != 0 ? kept : 0.0f;
        };
        // The function is copied into the action, because the page is only a reference and may be
        // gone when the button is pressed. The names are string literals and so last as long as
        // the filter tool needs them.
        rows.push_back(ButtonRow(buttons + channel.first, channel.second,
                                 [open = page.openFilterTool, channel] { open(channel.first, channel.second); }));
        rows.push_back(CheckRow(checkBoxes + channel.first, "Enable", {gain != 0.0f ? 1.0 : 0.0, enable}).Beside());
    }
    return rows;
}

// The first two rows work on this car's filters, the limits on the game's configuration, which
// isn't tied to one car.
static T_EDITOR_ROWS SeatRows(cCar& car)
{
    cMotionFilters&    motion   = car.feedback.motion;
    T_MOTION_SETTINGS& settings = _GameBase.system.config.motion;
    // Makes the row of one limit: the value belongs to the configuration, but the filter designed
    // from it is the car's. The inner action copies both pointers, as this function's parameters
    // no longer exist when it runs.
    const auto         limitRow = [&motion](uint32_t item, const char* label, int32_t lowest, float* limit, T_MOTION_FILTER channel)
    {
        return SliderRow(item, label, {lowest, 12000, 50}, limit, 100).Text(HundredthsText)
            .Then([filter = &motion.filters[channel], limit] { DesignFilterLimited(filter, *limit); });
    };
    return {
        GapRow(),
        FloatRow(2571, "Engine Vibration", 0, 10, 0.01, &motion.engineVibrationGain),
        FloatRow(2572, "Accel Boost", 1, 10, 0.01, &motion.accelerationBoost),
        limitRow(2608, "Roll Filter", 50, &settings.rollLimit, MOTION_LATERAL),
        limitRow(2609, "Pitch Filter", 50, &settings.pitchLimit, MOTION_LONGITUDINAL),
        limitRow(2610, "Heave Filter", 50, &settings.heaveLimit, MOTION_VERTICAL),
        limitRow(2611, "Yaw Filter", 0, &settings.yawLimit, MOTION_YAW),
        SliderRow(2612, "Max Axis Speed", {0, 127}, &settings.maximumAxisSpeed).Then([&car]
        {
            // Without a seat the new speed just stays in the configuration.
            if (MotionSeat)
                MotionSeat->ApplySettings(&car, &settings);
        }),
    };
}

// The channel and seat groups each bring their own leading gap, so the lists are simply joined.
T_EDITOR_ROWS FeedbackPage(const T_VEHICLE_PAGE& page)
{
    T_EDITOR_ROWS rows = ForceRows(page.car.feedback);
    AppendRows(rows, ChannelRows(page));
    AppendRows(rows, SeatRows(page.car));
    return rows;
}

// --- Radio

T_EDITOR_ROWS RadioPage(const T_VEHICLE_PAGE& page)
{
    T_LINK_SETTINGS&   link   = page.car.device.link;
    // Both actions capture the car itself rather than the page, which may not last until a slider
    // moves. A new power is sent as a command over the link, while a new port needs the link
    // started again.
    const T_ROW_ACTION send   = [&car = page.car] { SendSerialDeviceCommand(&car); };
    const T_ROW_ACTION reopen = [&car = page.car] { StartModelLink(&car); };
    return {
        SliderRow(2816, "Com Port", {1, 31}, &link.comPort).Then(reopen),
        SliderRow(2817, "RF Power", {0, 7}, &link.rfPower).Then(send),
        GapRow(),
        PanelRow(406, 6, RadioStatisticsText()),
    };
}
