// From SDL's events to those of the main window.
#include <SDL2/SDL.h>

#include <array>
#include <deque>

#include "host/process/background.h"
#include "host/window/keys.h"
#include "host/window/window.h"
#include "host/window/window_state.h"

namespace
{
// One SDL event may give several of these or none; TakeWindowEvent hands them out one by one.
std::deque<T_WINDOW_EVENT>              pending;
// By scancode, so that a release can carry the same character as its press.
std::array<uint32_t, SDL_NUM_SCANCODES> typed;      // by each key's last press

// Stamps the event with the stored cursor, so mouse handlers call StoreCursor first.
void Add(WindowEventKind kind, bool active = false)
{
    pending.push_back({.kind = kind, .active = active, .x = WindowState.cursorX, .y = WindowState.cursorY});
}

// Reads one character of UTF-8 text and moves on; 0 at the end.
uint32_t TakeCharacter(const char** text)
{
    // Unsigned, or bytes from 0x80 would compare as negative.
    const auto*    next  = reinterpret_cast<const unsigned char*>(*text);
    const uint32_t first = *next;
    if (first == 0)
        return 0;
    // The first byte tells how many follow. For é, 0xC3 0xA9, one follows: 0xC3 & 0x1F is 3, and 3
    // << 6 | 0x29 gives 0xE9.
    const int follow    = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    uint32_t  character = follow ? first & (0x3F >> follow) : first;
    ++next;
    // Stops at a byte that doesn't continue the character, so a text that is cut short isn't read
    // beyond its final 0.
    for (int i = 0; i < follow && (*next & 0xC0) == 0x80; ++i)
        character = character << 6 | (*next++ & 0x3F);
    *text = reinterpret_cast<const char*>(next);
    return character;
}

void AddTyped(const char* text)
{
    while (const uint32_t character = TakeCharacter(&text))
        pending.push_back({.kind = WindowEventKind::Key, .down = true, .character = character});
}

// The text that a press types follows it at once in SDL's queue.
uint32_t TakeTypedText(const SDL_KeyboardEvent& press)
{
    // Moves waiting input into SDL's queue, or the peek could miss the text.
    SDL_PumpEvents();
    SDL_Event next;
    if (SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) != 1 || next.type != SDL_TEXTINPUT)
        return 0;
    // Taken out even if it is dropped below; left in the queue it would come through Translate as
    // composed text.
    SDL_PeepEvents(&next, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT);

    // With the left Alt key or Ctrl a key is a command, not text.
    const uint16_t qualifiers = press.keysym.mod;
    // The right Alt key may be reported together with Ctrl, yet it types characters, so it
    // overrules the others.
    if ((qualifiers & (KMOD_CTRL | KMOD_LALT)) && !(qualifiers & (KMOD_RALT | KMOD_MODE)))
        return 0;
    const char*    text      = next.text.text;
    const uint32_t character = TakeCharacter(&text);
    // A press carries one character; further ones follow as key events of their own.
    AddTyped(text);
    return character;
}

void AddKey(const SDL_KeyboardEvent& event)
{
    // A held key gives no new press, but its text must still leave the queue.
    if (event.repeat)
    {
        TakeTypedText(event);
        return;
    }
    WindowState.numLock    = (event.keysym.mod & KMOD_NUM) != 0;
    const T_KEY_NAME name  = NameKey(event.keysym);
    const bool       down  = event.state == SDL_PRESSED;
    const size_t     place = event.keysym.scancode;
    // TakeTypedText may append events behind this one, so it is found again by index, not as the
    // last.
    const size_t     index = pending.size();
    pending.push_back({.kind = WindowEventKind::Key, .down = down, .key = name.key, .scanCode = name.scanCode,
                       .extended = name.extended});
    if (down)
    {
        const uint32_t text = TakeTypedText(event);
        // Return, Tab, Backspace and Escape type no text in SDL.
        typed[place]        = text ? text : ControlCharacter(name.key);
    }
    pending[index].character = typed[place];
}

void StoreCursor(int32_t x, int32_t y)
{
    WindowToPicture(&x, &y);
    WindowState.cursorX = x;
    WindowState.cursorY = y;
}

// Only where the mouse rests counts, not its way there.
void AddMouseMove(SDL_Event event)
{
    SDL_Event next;
    // Only moves directly behind each other are merged, so a click between two moves keeps its
    // place.
    while (SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1 && next.type == SDL_MOUSEMOTION)
        SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_MOUSEMOTION, SDL_MOUSEMOTION);
    StoreCursor(event.motion.x, event.motion.y);
    Add(WindowEventKind::MouseMove);
}

void AddMouseButton(const SDL_MouseButtonEvent& event)
{
    if (event.button > SDL_BUTTON_RIGHT)
        return;
    StoreCursor(event.x, event.y);
    Add(WindowEventKind::MouseButton);
    // Left, middle and right become 0, 1 and 2; further buttons were turned away above.
    pending.back().button = static_cast<uint8_t>(event.button - SDL_BUTTON_LEFT);
    pending.back().down   = event.state == SDL_PRESSED;
}

void AddMouseWheel(const SDL_MouseWheelEvent& event)
{
    // A purely sideways turn.
    if (event.y == 0)
        return;
    Add(WindowEventKind::MouseWheel);
    pending.back().wheel = static_cast<int16_t>(event.y);
}

void AddWindowChange(const SDL_WindowEvent& event)
{
    if (event.event == SDL_WINDOWEVENT_CLOSE)
        return Add(WindowEventKind::Close);
    const bool gained = event.event == SDL_WINDOWEVENT_FOCUS_GAINED;
    if (!gained && event.event != SDL_WINDOWEVENT_FOCUS_LOST)
        return;
    // A change of focus gives two events, Activate always first.
    Add(WindowEventKind::Activate, gained);
    Add(gained ? WindowEventKind::FocusGained : WindowEventKind::FocusLost);
}

bool IsWindowInSight()
{
    return PersonCanSee() && WindowState.window && !(SDL_GetWindowFlags(WindowState.window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED));
}

void Translate(const SDL_Event& event)
{
    switch (event.type)
    {
    case SDL_KEYDOWN:
    case SDL_KEYUP:           return AddKey(event.key);
    case SDL_TEXTINPUT:       return AddTyped(event.text.text);     // composed: it belongs to no single press
    case SDL_MOUSEMOTION:     return AddMouseMove(event);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:   return AddMouseButton(event.button);
    case SDL_MOUSEWHEEL:      return AddMouseWheel(event.wheel);
    case SDL_WINDOWEVENT:     return AddWindowChange(event.window);
    }
}
}

bool TakeWindowEvent(T_WINDOW_EVENT* event)
{
    RunQueuedWindowCalls();
    SDL_Event next;
    // Goes on until something comes out, since many SDL events translate to nothing.
    while (pending.empty() && SDL_PollEvent(&next))
        Translate(next);
    // Asked only when no input is left, so earlier events are delivered before the end. The active
    // flag tells whether the window can be seen.
    if (pending.empty() && TakeTerminationRequest())
        Add(WindowEventKind::Terminate, IsWindowInSight());
    if (pending.empty())
        return false;
    *event = pending.front();
    pending.pop_front();
    return true;
}
