/*
 * Keeps one game controller usable across unplugging, on top of SDL's joystick, pad and haptic
 * handles. Acquire does the repair: if IsLost says so, it closes the old device, lets FindAgain
 * choose among the free ones and opens the result. Read gives the state, or false while the device
 * is lost, and never reopens anything itself. The public calls that touch the device hold m_lock.
 * The list of lost pads is common to all controllers and has its own lock, which is taken after
 * m_lock and never before it.
 */
#include "host/input/sdl_controller.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <numeric>

#include "host/input/axis_slots.h"

namespace {

// What the kernel says about the device behind an event file.
std::string DeviceText(int deviceIndex, const char* what)
{
    // For /dev/input/event5 and "phys" this reads the first line of
    // /sys/class/input/event5/device/phys. Without a path, or without such a file, the text stays
    // empty.
    const char* path = SDL_JoystickPathForIndex(deviceIndex);
    const char* name = path ? strrchr(path, '/') : nullptr;
    std::string text;
    if (name)
        std::getline(std::ifstream("/sys/class/input" + std::string(name) + "/device/" + what), text);
    return text;
}

bool IsSameProduct(const T_CONTROLLER_UNIT& a, const T_CONTROLLER_UNIT& b)
{
    return !memcmp(&a.product, &b.product, sizeof(a.product));
}

// Two units of one product whose places are both empty can't be told apart, and count as the same.
bool IsSameUnit(const T_CONTROLLER_UNIT& a, const T_CONTROLLER_UNIT& b)
{
    return IsSameProduct(a, b) && a.place == b.place;
}

// Of the controllers here, none has it.
bool IsFree(int deviceIndex)
{
    // SDL finds an instance only while somebody has it open, so a device that any controller holds
    // isn't free.
    return !SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(deviceIndex));
}

ControllerKind KindOf(int deviceIndex)
{
    switch (SDL_JoystickGetDeviceType(deviceIndex))
    {
    case SDL_JOYSTICK_TYPE_GAMECONTROLLER:  return ControllerKind::Pad;
    case SDL_JOYSTICK_TYPE_WHEEL:           return ControllerKind::Wheel;
    case SDL_JOYSTICK_TYPE_FLIGHT_STICK:
    case SDL_JOYSTICK_TYPE_THROTTLE:        return ControllerKind::Flight;
    default:                                return ControllerKind::Joystick;
    }
}

int32_t HatAngle(uint8_t hat)
{
    switch (hat)
    {
    case SDL_HAT_UP:            return 0;
    case SDL_HAT_RIGHTUP:       return 4500;
    case SDL_HAT_RIGHT:         return 9000;
    case SDL_HAT_RIGHTDOWN:     return 13500;
    case SDL_HAT_DOWN:          return 18000;
    case SDL_HAT_LEFTDOWN:      return 22500;
    case SDL_HAT_LEFT:          return 27000;
    case SDL_HAT_LEFTUP:        return 31500;
    // Centred, and also combinations that have no direction, such as up with down on a pad.
    default:                    return -1;
    }
}

// Every make numbers its axes and buttons in its own way. SDL knows them, so all pads can be given one layout.
T_CONTROLLER_STATE ReadPad(SDL_GameController* pad)
{
    constexpr SDL_GameControllerButton BUTTONS[] = {
        SDL_CONTROLLER_BUTTON_A,            SDL_CONTROLLER_BUTTON_B,             SDL_CONTROLLER_BUTTON_X,    SDL_CONTROLLER_BUTTON_Y,
        SDL_CONTROLLER_BUTTON_LEFTSHOULDER, SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, SDL_CONTROLLER_BUTTON_BACK, SDL_CONTROLLER_BUTTON_START,
        SDL_CONTROLLER_BUTTON_GUIDE,        SDL_CONTROLLER_BUTTON_LEFTSTICK,     SDL_CONTROLLER_BUTTON_RIGHTSTICK,
    };
    // SDL's -32768 to 32767 becomes 0 to 65535.
    const auto stick   = [=](SDL_GameControllerAxis axis) { return SDL_GameControllerGetAxis(pad, axis) + 32768; };
    // A trigger goes from 0 to 32767 and is stretched to the full range: 16384 gives 32768, and
    // 32767 gives 65535. The largest product, 32767 * 65535, just fits into 32 bits.
    const auto trigger = [=](SDL_GameControllerAxis axis) {
        return SDL_GameControllerGetAxis(pad, axis) * CONTROLLER_AXIS_MAXIMUM / SDL_JOYSTICK_AXIS_MAX;
    };
    const auto down    = [=](SDL_GameControllerButton button, uint32_t bit) { return SDL_GameControllerGetButton(pad, button) ? bit : 0; };

    T_CONTROLLER_STATE state{};
    // The order is that of the slots: X, Y, Z, then the three rotations. The two sliders stay 0.
    state.axes = {stick(SDL_CONTROLLER_AXIS_LEFTX),  stick(SDL_CONTROLLER_AXIS_LEFTY),  trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT),
                  stick(SDL_CONTROLLER_AXIS_RIGHTX), stick(SDL_CONTROLLER_AXIS_RIGHTY), trigger(SDL_CONTROLLER_AXIS_TRIGGERRIGHT)};
    for (uint32_t i = 0; i < std::size(BUTTONS); ++i)
        state.buttons |= down(BUTTONS[i], 1u << i);
    // Built from SDL's hat bits, so that HatAngle serves both kinds of device: up and right
    // together give 4500.
    const uint32_t hat = down(SDL_CONTROLLER_BUTTON_DPAD_UP, SDL_HAT_UP) | down(SDL_CONTROLLER_BUTTON_DPAD_RIGHT, SDL_HAT_RIGHT) |
                         down(SDL_CONTROLLER_BUTTON_DPAD_DOWN, SDL_HAT_DOWN) | down(SDL_CONTROLLER_BUTTON_DPAD_LEFT, SDL_HAT_LEFT);
    state.hat = HatAngle(uint8_t(hat));
    return state;
}

}

T_CONTROLLER_UNIT UnitOf(int deviceIndex)
{
    return {SDL_JoystickGetDeviceGUID(deviceIndex), DeviceText(deviceIndex, "phys") + DeviceText(deviceIndex, "uniq")};
}

cSdlController::cSdlController(int deviceIndex, std::shared_ptr<T_CONTROLLER_UNITS> units)
    : m_units(std::move(units)), m_unit(UnitOf(deviceIndex)), m_kind(KindOf(deviceIndex))
{
    const char* name = SDL_JoystickNameForIndex(deviceIndex);
    m_name = name && *name ? name : "Controller";
    Open(deviceIndex);
    // Settled once, from the device found at the start. It doesn't change when the controller
    // later holds another pad.
    m_hasForces = m_joystick && SDL_JoystickIsHaptic(m_joystick) == 1;
}

cSdlController::~cSdlController()
{
    Close();
}

void cSdlController::Open(int deviceIndex)
{
    m_joystick = SDL_JoystickOpen(deviceIndex);
    if (!m_joystick)
        return;
    // m_unit stays that of the start, whatever is opened here. IsLost uses this flag to look out
    // for the controller's own unit.
    m_holdsOther = !IsSameProduct(UnitOf(deviceIndex), m_unit);
    {
        std::lock_guard lock(m_units->lock);
        std::erase(m_units->lostPads, this);
    }
    if (m_kind == ControllerKind::Pad && SDL_IsGameController(deviceIndex))
        m_pad = SDL_GameControllerOpen(deviceIndex);
    // The kernel's codes tell which axis is which, while SDL only counts them. With codes 0, 1 and
    // 6, the third axis goes to slot 6, the first slider.
    m_slots = AxisSlotsOf(ParseAxisCodes(DeviceText(deviceIndex, "capabilities/abs")));
    if (m_slots.size() != size_t(SDL_JoystickNumAxes(m_joystick)))
    {
        // Not an event device: its axes are taken in their order.
        m_slots.resize(size_t(SDL_JoystickNumAxes(m_joystick)));
        std::iota(m_slots.begin(), m_slots.end(), uint8_t(0));
    }
    if (SDL_JoystickIsHaptic(m_joystick) == 1)
        m_forces.emplace(m_joystick);
}

void cSdlController::Close()
{
    // The forces were opened from the joystick, so they have to go before it.
    m_forces.reset();
    if (m_pad)
        SDL_GameControllerClose(m_pad);
    m_pad = nullptr;
    // A controller that is closed already isn't entered as lost a second time, which would change
    // who was lost last.
    if (!m_joystick)
        return;
    SDL_JoystickClose(m_joystick);
    m_joystick = nullptr;
    std::lock_guard lock(m_units->lock);
    if (m_kind == ControllerKind::Pad)
        m_units->lostPads.push_back(this);
}

bool cSdlController::IsLastLostPad() const
{
    std::lock_guard lock(m_units->lock);
    return !m_units->lostPads.empty() && m_units->lostPads.back() == this;
}

// The same unit, or one that nobody knew at the start. That is a controller of the same product which now sits in another socket, or any
// other pad for the one lost last: with its charging cable in, a wireless one is another product, and those lost before may just sleep. Of
// several that have moved together, the first takes the first, as at the start.
int cSdlController::FindAgain() const
{
    // foundPlace is the best candidate so far. Its first part is false for the same product, and
    // false sorts before true, so that a moved unit wins over a foreign pad whatever their places
    // are.
    int                          found = -1;
    std::pair<bool, std::string> foundPlace;
    for (int i = 0; i < SDL_NumJoysticks(); ++i)
    {
        if (!IsFree(i))
            continue;
        const T_CONTROLLER_UNIT unit = UnitOf(i);
        if (IsSameUnit(unit, m_unit))
            return i;
        const bool isOther = !IsSameProduct(unit, m_unit);
        // A unit from the start belongs to another controller, even if that one hasn't taken it
        // back yet.
        const bool isKnown = std::ranges::any_of(m_units->atStart, [&](const T_CONTROLLER_UNIT& old) { return IsSameUnit(unit, old); });
        if (isKnown || (isOther && (!IsLastLostPad() || KindOf(i) != ControllerKind::Pad)))
            continue;
        const std::pair place(isOther, unit.place);
        if (found < 0 || place < foundPlace)
        {
            found      = i;
            foundPlace = place;
        }
    }
    return found;
}

// Also when it has another pad, and its own is back. The other one may be that of somebody who waits for it.
bool cSdlController::IsLost() const
{
    if (!m_joystick || !SDL_JoystickGetAttached(m_joystick))
        return true;
    // Costs a look at every device, so it is done only while a foreign pad is held.
    for (int i = 0; m_holdsOther && i < SDL_NumJoysticks(); ++i)
        if (IsFree(i) && IsSameUnit(UnitOf(i), m_unit))
            return true;
    return false;
}

bool cSdlController::Acquire()
{
    std::lock_guard lock(m_lock);
    if (IsLost())
    {
        // Must come before FindAgain: it enters this pad as the one lost last, and frees the
        // foreign pad it may have held.
        Close();
        SDL_JoystickUpdate();
        const int deviceIndex = FindAgain();
        if (deviceIndex >= 0)
            Open(deviceIndex);
    }
    // Newly opened forces know nothing of the gain that was set before, so it is handed over at
    // every Acquire.
    if (m_forces)
        m_forces->TakeOver(m_forceGain);
    return m_joystick;
}

// The device stays open, so Read goes on working.
void cSdlController::Release()
{
    std::lock_guard lock(m_lock);
    if (m_forces)
        m_forces->Stop();
}

bool cSdlController::Read(T_CONTROLLER_STATE* state)
{
    std::lock_guard lock(m_lock);
    SDL_JoystickUpdate();
    if (IsLost())
        return false;
    if (m_pad)
    {
        *state = ReadPad(m_pad);
        return true;
    }

    *state = {};
    for (size_t axis = 0; axis < m_slots.size(); ++axis)
        if (m_slots[axis] < CONTROLLER_AXES)
            state->axes[m_slots[axis]] = SDL_JoystickGetAxis(m_joystick, int(axis)) + 32768;
    // SDL gives 0 for a button that the device lacks, so its bit stays clear.
    for (int button = 0; button < int(CONTROLLER_BUTTONS); ++button)
        state->buttons |= uint32_t(SDL_JoystickGetButton(m_joystick, button) != 0) << button;
    state->hat = HatAngle(SDL_JoystickNumHats(m_joystick) > 0 ? SDL_JoystickGetHat(m_joystick, 0) : uint8_t(SDL_HAT_CENTERED));
    return true;
}

bool cSdlController::SendForce(const T_FORCE_EFFECT& effect, bool restart)
{
    std::lock_guard lock(m_lock);
    return m_forces && m_forces->Send(effect, restart);
}

void cSdlController::SetForceGain(int32_t gain)
{
    std::lock_guard lock(m_lock);
    // Kept even without forces, for the next Acquire.
    m_forceGain = gain;
    if (m_forces)
        m_forces->SetGain(gain);
}
