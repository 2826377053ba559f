// Keyboard state, game controllers and their forces, as the machine has them.
//
// OpenHostInput, then ListControllers once. A controller keeps its place for good: unplugged it reads as lost, and Acquire
// finds the same unit again once it is back; the pad that was lost last also takes a new one. Tests hand in an input of their own.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

constexpr size_t HOST_KEYS = 256;
constexpr size_t CONTROLLER_AXES = 8;           // X, Y, Z, their three rotations, two sliders
constexpr size_t CONTROLLER_BUTTONS = 28;
constexpr int32_t CONTROLLER_AXIS_MAXIMUM = 65535;

enum class ControllerKind : uint8_t { Joystick = 20, Pad = 21, Wheel = 22, Flight = 23 };

// A pad of a known make has the left stick on X and Y, the right one on the first two rotations, and the triggers, which rest at 0,
// on Z and its rotation. Its buttons are A, B, X, Y, the shoulders, Back, Start, Home and the two sticks.
struct T_CONTROLLER_STATE
{
    std::array<int32_t, CONTROLLER_AXES> axes;  // 0 to CONTROLLER_AXIS_MAXIMUM; 0 for one that the controller lacks
    uint32_t    buttons;                        // bit n: button n is down
    int32_t     hat;                            // hundredths of a degree clockwise from up; below 0 when centred
};

// --- Forces on the first axis. Each kind is one running effect, which every SendForce changes.
enum class ForceKind : uint8_t { Friction, Damper, Spring, Sine, Constant, Custom, Count };

struct T_FORCE_EFFECT
{
    ForceKind   kind;
    int32_t     gain;           // 0 to 10000, applied to all that follows
    int32_t     coefficient;    // Friction, Damper, Spring: -10000 to 10000 on both sides
    int32_t     offset;         // the same: centre, -10000 to 10000
    int32_t     deadBand;       // the same: 0 to 10000 around the centre
    int32_t     magnitude;      // Sine: 0 to 10000; Constant: -10000 to 10000
    uint32_t    period;         // microseconds: of a Sine, of one Custom sample
    const int32_t* samples;     // Custom: sampleCount values of -10000 to 10000, which outlive the effect
    uint32_t    sampleCount;
};

class cHostController
{
public:
    virtual ~cHostController() = default;       // stops the forces

    virtual const std::string& Name() const = 0;        // of the product: equal units have equal names
    virtual ControllerKind     Kind() const = 0;
    virtual bool               HasForces() const = 0;

    virtual bool Acquire() = 0;
    virtual void Release() = 0;                         // stops the forces; Acquire starts again
    virtual bool Read(T_CONTROLLER_STATE* state) = 0;   // false while it is lost: Acquire may bring it back

    // False when the controller can't do this kind. Never blocks.
    virtual bool SendForce(const T_FORCE_EFFECT& effect, bool restart) = 0;
    virtual void SetForceGain(int32_t gain) = 0;        // 0 to 10000, over all effects
};

class cHostInput
{
public:
    virtual ~cHostInput() = default;

    // Those plugged in now, in the same order at every start.
    virtual std::vector<std::unique_ptr<cHostController>> ListControllers() = 0;

    // One byte a scan code of a PC keyboard, extended keys from 0x80 on; bit 7 is set while the key is down.
    virtual void ReadKeys(uint8_t* keys) = 0;
};

// Null when the system can't be asked for devices.
std::unique_ptr<cHostInput> OpenHostInput();

// What the key with this scan code types in the current layout: a capital, or what stands in the place of one. Empty: neither.
std::string GetKeyLetter(size_t key);
