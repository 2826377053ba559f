// The items of the window "Replay controls", and what its gadgets show.
#pragma once

#include <cstdint>
#include <string>

struct t_gadget;
struct t_Window;
struct T_XGAME_HANDLER;

enum T_REPLAY_ITEM : uint32_t
{
    REPLAY_ITEM_OPEN          = 1,
    REPLAY_ITEM_SAVE          = 2,
    REPLAY_ITEM_PREVIOUS_VIEW = 3,
    REPLAY_ITEM_NEXT_VIEW     = 4,
    REPLAY_ITEM_PREVIOUS_CAR  = 5,
    REPLAY_ITEM_NEXT_CAR      = 6,
    REPLAY_ITEM_SLOWER        = 7,
    REPLAY_ITEM_FASTER        = 8,
    REPLAY_ITEM_BACK          = 9,
    REPLAY_ITEM_FORWARD       = 10,
    REPLAY_ITEM_PLAY          = 12,     // in a pause: one frame
    REPLAY_ITEM_PAUSE         = 15,
    REPLAY_ITEM_CLOSE         = 16,
    REPLAY_ITEM_TERMINATE     = 128,
    REPLAY_ITEM_TIME_BAR      = 137,
    REPLAY_ITEM_DRIVER        = 180,    // this and the next three are texts
    REPLAY_ITEM_TIME          = 226,
    REPLAY_ITEM_SPEED         = 227,
    REPLAY_ITEM_CAMERA        = 365,
    REPLAY_ITEM_CAMERA_MODE   = 4096,
};

constexpr int32_t TIME_BAR_RANGE = 1000;        // the bar reports with its gadget, whose value runs to this

// The window's message function.
uint32_t Game_ReplayControlsHandler(t_Window* window, uint32_t item, uint32_t message, void* data);

t_Window*   NewReplayControlsWindow();                          // with its gadgets; null when there is no game window
std::string Game_ReplayGadgetText(uint32_t item, const T_XGAME_HANDLER* view);
std::string GetCameraCaption(const char* camera);               // "TV", or the name without its kind's letter and its number

// Milliseconds between two ticks of the time bar, and between two strong ones.
struct T_TICK_SPACING
{
    uint32_t step, major;
};
T_TICK_SPACING GetTickSpacing(uint32_t length);
