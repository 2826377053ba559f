// Keyboard and controllers through SDL.
#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>

#include "host/input/sdl_controller.h"
#include "host/window/keys.h"

namespace {

constexpr uint8_t  KEY_DOWN = 0x80;
constexpr uint16_t EXTENDED_KEYS = 0x80;

// The index into the key arrays: scan code 0x48 gives 0x48, and 0xC8 when extended. 0 stands for a
// key without a scan code, which WatchKeys skips.
size_t PlaceOf(const SDL_Keysym& key)
{
    const T_KEY_NAME name = NameKey(key);
    return name.scanCode | (name.extended ? EXTENDED_KEYS : 0);
}

class cSdlInput : public cHostInput
{
public:
    // SDL keeps the pointer to this object and calls WatchKeys for each event, until the
    // destructor takes it out again.
    cSdlInput() { SDL_AddEventWatch(WatchKeys, this); }
    ~cSdlInput() override;

    std::vector<std::unique_ptr<cHostController>> ListControllers() override;
    void ReadKeys(uint8_t* keys) override;

private:
    static int WatchKeys(void* self, SDL_Event* event);

    // Written while the main thread takes its events.
    std::atomic<uint8_t> m_keys[HOST_KEYS] = {};
    std::atomic<uint8_t> m_pressed[HOST_KEYS] = {};     // since the last reading, so that no short press is missed
};

cSdlInput::~cSdlInput()
{
    SDL_DelEventWatch(WatchKeys, this);
    // Gives back what OpenHostInput started. The controllers from ListControllers work through the
    // same subsystems.
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_HAPTIC);
}

int cSdlInput::WatchKeys(void* self, SDL_Event* event)
{
    auto* input = static_cast<cSdlInput*>(self);
    if (event->type == SDL_KEYDOWN || event->type == SDL_KEYUP)
    {
        const size_t key = PlaceOf(event->key.keysym);
        if (key)
            input->m_keys[key] = event->type == SDL_KEYDOWN ? KEY_DOWN : 0;
        // Repeats of a held key don't count as presses; otherwise a key released just after a
        // reading could still show as down in the next.
        if (key && event->type == SDL_KEYDOWN && !event->key.repeat)
            input->m_pressed[key] = KEY_DOWN;
    }
    else if (event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_FOCUS_LOST)
        std::fill(std::begin(input->m_pressed), std::end(input->m_pressed), uint8_t{0});
    return 0;
}

void cSdlInput::ReadKeys(uint8_t* keys)
{
    // A key pressed and released between two readings has 0 in m_keys but 0x80 in m_pressed, so it
    // shows as down once. exchange reads and clears in one step, so that no press gets lost in
    // between.
    for (size_t key = 0; key < HOST_KEYS; ++key)
        keys[key] = m_keys[key] | m_pressed[key].exchange(0);
}

std::vector<std::unique_ptr<cHostController>> cSdlInput::ListControllers()
{
    std::vector<std::pair<std::string, int>> order;
    auto units = std::make_shared<T_CONTROLLER_UNITS>();
    for (int i = 0; i < SDL_NumJoysticks(); ++i)
    {
        // The list has to be complete before the first controller is made, and stays unchanged
        // from then on: FindAgain reads it without the lock.
        units->atStart.push_back(UnitOf(i));
        order.emplace_back(units->atStart.back().place, i);
    }
    // By place, and by SDL's index where places are equal or empty. SDL's own order may depend on
    // which device was found first.
    std::sort(order.begin(), order.end());

    std::vector<std::unique_ptr<cHostController>> controllers;
    for (const auto& [place, deviceIndex] : order)
        controllers.push_back(std::make_unique<cSdlController>(deviceIndex, units));
    return controllers;
}

}

std::unique_ptr<cHostInput> OpenHostInput()
{
    // Event devices only: their axes have the kernel's codes, whatever the product. The engine itself stops reading without focus.
    SDL_SetHint(SDL_HINT_JOYSTICK_HIDAPI, "0");
    // Hints have to be set before the subsystem starts, as its drivers look at them then.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        return nullptr;
    // May fail: the controllers then work without forces.
    SDL_InitSubSystem(SDL_INIT_HAPTIC);
    // No events for sticks and pads. Their state is asked for instead, after the
    // SDL_JoystickUpdate in cSdlController::Read.
    SDL_JoystickEventState(SDL_IGNORE);
    SDL_GameControllerEventState(SDL_IGNORE);
    return std::make_unique<cSdlInput>();
}

std::string GetKeyLetter(size_t key)
{
    // Latin 1: from this letter, which has no capital, to the last one, with a sign among them.
    constexpr SDL_Keycode LAST_ASCII = '~', SHARP_S = 0xDF, DIVISION = 0xF7, LAST_ACCENT = 0xFF, TO_CAPITAL = 'a' - 'A';
    // Goes the other way round than PlaceOf: tries each place on the keyboard until one gives this
    // scan code. Only the first match counts.
    for (int place = SDL_SCANCODE_A; place <= SDL_SCANCODE_NONUSBACKSLASH; ++place)
    {
        const SDL_Keycode typed = SDL_GetKeyFromScancode(SDL_Scancode(place));
        if (PlaceOf({.scancode = SDL_Scancode(place), .sym = typed, .mod = 0, .unused = 0}) != key)
            continue;
        if (typed >= SDLK_a && typed <= SDLK_z)
            return {static_cast<char>(typed - TO_CAPITAL)};
        // On a French layout the place of the American M types a comma, and the comma is returned.
        const bool isOfLayout = place <= SDL_SCANCODE_Z || place == SDL_SCANCODE_NONUSBACKSLASH;      // the others have names
        if (isOfLayout && typed > SDLK_SPACE && typed <= LAST_ASCII)
            return {static_cast<char>(typed)};
        // The French 2 types an accented e without Shift, but it is still a digit key, so the
        // result is empty.
        const bool isDigit = place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_0;      // whatever it types without Shift
        // In Latin 1 a capital stands 32 below its small letter: 0xE9 becomes 0xC9. 0xFF is left
        // out because its capital lies outside Latin 1. SDL_GetKeyName turns the code into UTF-8.
        if (!isDigit && typed >= SHARP_S && typed < LAST_ACCENT && typed != DIVISION)
            return SDL_GetKeyName(typed == SHARP_S ? typed : typed - TO_CAPITAL);
        break;
    }
    return "";
}
