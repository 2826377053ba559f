/*
 * Carries keys from whoever posts them to the handler that has the keyboard. Messages wait in a
 * ring until RefreshKeyboard takes them out, shows each to the hook and then sends it to the
 * keyboard target. The held qualifiers are kept apart from the ring, so they can be read at any
 * time without taking a key.
 */
#include "intuition/input/keyboard.h"

#include "host/window/window.h"
#include "intuition/hooks.h"
#include "intuition/intuition_base.h"
#include "intuition/window/window.h"

// --- Posting

void PostKeyMessage(uint16_t key, uint16_t qualifiers, uint16_t letter)
{
    // While input is blocked, keys are dropped and not kept for later.
    if (_IntBase.inputBlocked)
        return;
    const T_KEY_MSG message{key, qualifiers, letter};
    WriteToRBuffer(&_IntBase.keys, &message);
}

void SetKeyboardFlags(uint16_t qualifiers)
{
    _IntBase.keyQualifiers = qualifiers;
}

void ReleaseKeyboardFlags()
{
    _IntBase.keyQualifiers &= static_cast<uint16_t>(~QUALIFIER_MODIFIERS);
    if (T_MOUSE_READ* mouse = CurrentScreen()->mouseRead)
        mouse->buttons = 0;
}

// --- Reading

uint16_t GetKeyboardFlags()
{
    return _IntBase.keyQualifiers;
}

bool KeyMessagePending()
{
    return !IsRBufferEmpty(&_IntBase.keys);
}

void GetKeyMessage(uint16_t* key, uint16_t* qualifiers)
{
    T_KEY_MSG message;
    if (!TakeFromRBuffer(&_IntBase.keys, &message))
        return;
    *key        = message.key;
    *qualifiers = message.qualifiers;
}

void FlushKeyBuffer()
{
    ClearRBuffer(&_IntBase.keys);
    _IntBase.keyPending = 0;
}

void SetKeyboardHook(T_KEY_HOOK hook)
{
    _IntBase.keyHook = hook;
}

void SetKeyboardTarget(t_Handler* handler)
{
    // Without an active window the target stays null, and RefreshKeyboard then takes keys out
    // without sending them.
    if (!handler && _IntBase.activeWindow)
        handler = CurrentScreen()->windowHandler;
    _IntBase.keyboardTarget = handler;
}

// --- Held keys

void InitKeyRepeat(T_KEY_REPEAT* repeat, uint16_t delay, uint16_t interval)
{
    repeat->delay    = delay;
    repeat->interval = interval;
    repeat->phase    = 0;
    StartTimeUnit(&repeat->watch);
}

bool TestKeyRepeat(T_KEY_REPEAT* repeat)
{
    const uint32_t elapsed = StopTimeUnit(&repeat->watch) / 1000;
    if (elapsed < (repeat->phase == 0 ? repeat->delay : repeat->interval))
        return false;
    repeat->phase = 1;
    // Time counts from this firing, so a late call fires once and does not catch up: with delay
    // 500 and interval 50, a first test at 700 ms makes the next one due at 750.
    StartTimeUnit(&repeat->watch);
    return true;
}

// --- The display handler

static void RefreshKeyboard(t_Handler*)
{
    if (_IntBase.inputBlocked)
        return;
    if (IntuitionHooks.controllerKeys)
        IntuitionHooks.controllerKeys();

    _IntBase.keyPending = 0;
    T_KEY_MSG message;
    while (TakeFromRBuffer(&_IntBase.keys, &message))
    {
        // Stays 0 when the pass brings nothing but releases.
        _IntBase.keyPending |= !(message.qualifiers & QUALIFIER_UP);
        // The key that the hook stopped at is already out of the ring and does not reach the
        // target.
        if (_IntBase.keyHook && _IntBase.keyHook(&message))
            return;
        if (_IntBase.keyboardTarget)
            SendHandlerCommand(_IntBase.keyboardTarget, message.qualifiers & QUALIFIER_UP ? COMMAND_KEY_UP : COMMAND_KEY, &message);
    }
}

t_Handler* NewKeyboardHandler(t_List* displayHandlers)
{
    // Later changes come with num lock key events, so the state at the start has to be read here.
    _IntBase.numLock = IsNumLockOn() ? 0xFF : 0;
    return NewHandler(displayHandlers, nullptr, RefreshKeyboard, "Keyboard", DISPLAY_KEYBOARD);
}
