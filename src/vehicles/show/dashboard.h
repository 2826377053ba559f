// The values that a car's instruments follow, in its model and in its dashboard scene, and the message to its driver.
//
//     Refresh, StorePosition   every step, on the control task
//     Display                  every frame: takes the newest readings and moves the model's instruments
//     ShowInstruments          before the dashboard scene is drawn
#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <string>

#include "vehicles/show/hand_over.h"
#include "vision/follow/follow_value.h"

class cCar;
struct t_Script;
struct T_TEXTURE_BANK;
struct T_TRACK;
struct T_TRACK_INFO;

enum T_SPEED_UNIT : uint8_t
{
    SPEED_KMH,
    SPEED_MPH,
    SPEED_KNOTS,
};

// A higher one replaces a lower one.
enum T_DASHBOARD_MESSAGE : uint8_t
{
    MESSAGE_USE_BOOST,
    MESSAGE_LAST_LAP,
    MESSAGE_BEST_LAP,           // of the race
    MESSAGE_LAP_RECORD,
    MESSAGE_WRONG_WAY,
    MESSAGE_GREAT_JUMP = 6,
    MESSAGE_TIME_IS_UP,
};

enum T_DASHBOARD_FLAGS : uint32_t
{
    DASHBOARD_MIRROR     = 0x2,
    DASHBOARD_SHOW_WHEEL = 0x40000,
};

constexpr uint32_t DASHBOARD_DAMAGES = 11;      // the car's damage slots; the last is their total

struct T_DASHBOARD_NOTICE
{
    uint8_t  id;                // T_DASHBOARD_MESSAGE; counts while the counter runs
    uint8_t  resultId;
    fvector  offset;            // by which a scene moves its message into view
    uint32_t counter;           // steps left
    uint32_t blink;             // grows by 10 a step
};

// Where a car is on its driving line.
struct T_TRACK_PLACE
{
    const T_TRACK*      track;  // null on a level without one, as the next
    const T_TRACK_INFO* point;
    float               beyond; // m
};

// The car as of its last step.
struct T_CAR_READINGS
{
    float    speed;             // m/s along its y axis: negative forward
    int32_t  rpm, jetRpm;
    int16_t  gear;              // 0 reverse, 1 neutral
    int32_t  fuel, boostLeft;
    float    waterTemp;         // K, as the next
    float    tyreTemp[4];
    float    tyreWear[4];       // tread depth
    float    tyreCondition[4];  // what heat and wear have left of their grip
    float    damage[DASHBOARD_DAMAGES];
    int8_t   turn;
    uint8_t  accel, brake, clutch;
    uint8_t  abs, asr, esp, asc;
    uint32_t gearboxMode;

    int32_t  timeLeft;          // milliseconds, as the next four
    uint32_t lapTime, raceTime;
    uint32_t lastLap, bestLap;  // 0xFFFFFFFF before the first
    uint32_t lap;
    uint32_t carsAhead;
    uint32_t resultMessage;     // T_RACE_MESSAGE
    uint32_t raceOptions;       // T_RACE_OPTIONS
    uint16_t laps;
    uint8_t  cars;

    int32_t  waterTempLight;    // 255 dark; runs down while it blinks, as the next
    int32_t  damageLight;
    uint32_t flashing;          // bit n: damage slot n is drawn black now
    T_DASHBOARD_NOTICE message;

    // For the cameras
    uint16_t objectFlags;       // T_DYNAMICS_OBJECT_FLAGS
    uint32_t drivingMode;       // T_DRIVING_MODE
    bool     isLocal;           // a player of this machine drives it
    T_TRACK_PLACE track;
    int32_t  ghostSteps;        // left in which it touches no other car, after a respawn
};

class cDashboard
{
public:
    cDashboard();
    ~cDashboard();
    cDashboard(const cDashboard&) = delete;
    cDashboard& operator=(const cDashboard&) = delete;

    void Read(cCar* car, t_Script* script);         // after "DISPLAY", the engines and the tyres
    void Write(t_Script* script) const;
    void Reset();
    void Refresh(cCar* car);
    void StorePosition(const cCar* car);
    void Display();
    void ShowInstruments();
    void RefreshModel();                            // again, for a view with another camera

    void SetSpeedUnit(uint32_t unit);               // T_SPEED_UNIT
    void FlashDamage(uint32_t slot, float amount);

    // From any task. 0 seconds take that message away.
    void ShowMessage(uint32_t number, uint32_t seconds);
    void ShowResultMessage(uint32_t number, uint32_t seconds);

    bool ShowsValue(const char* name) const;        // in its dashboard scene: "MessageID", "ResultMessageID"
    std::array<const T_FOLLOW_VALUE_LIST*, 2> Values() const { return {&m_carValues, &m_dashboardValues}; }     // for the tools

    // The display task's
    T_CAR_READINGS  shown{};
    uint32_t        displayFlags = 0;               // T_DASHBOARD_FLAGS
    T_TEXTURE_BANK* hud = nullptr;                  // may be null

private:
    static constexpr uint32_t FLASHES = DASHBOARD_DAMAGES - 1;

    void BuildValues(const cCar* car, T_FOLLOW_VALUE_LIST* values);
    void BlinkLamps(cCar* car);
    void CountMessageDown();
    void AdviseDriver(const cCar* car);
    void RefreshValues(T_FOLLOW_VALUE_LIST* values, bool flashes) const;

    std::string         m_hudName;
    T_FOLLOW_VALUE_LIST m_carValues, m_dashboardValues;
    uint8_t             m_speedUnit = SPEED_KMH;
    cHandOver<T_CAR_READINGS> m_readings;

    // The control task's
    uint8_t  m_blinkPhase = 0;                      // flashes are dark in the first half of its round
    uint32_t m_damageFlash[FLASHES] = {};           // steps left
    int32_t  m_waterTempLight = 255, m_damageLight = 255;
    uint32_t m_boostTime = 0;                       // steps in which the boost would have helped

    std::mutex         m_messageLock;
    T_DASHBOARD_NOTICE m_message{};
};
