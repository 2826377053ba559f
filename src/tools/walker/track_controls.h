// The controls of a page for driving lines: blocks side by side, each as wide as its texts.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "tools/frame/tool_window.h"

struct T_TRACK_CHOICE;

enum T_BLOCK_START : uint8_t
{
    IN_BLOCK,       // with the control before it
    BESIDE_ALL,     // a new block at the top
    BELOW_BLOCK,
    BELOW_ALL,
};

struct T_TRACK_CONTROL
{
    // The copy begins a block with so many controls in a row.
    T_TRACK_CONTROL Starts(T_BLOCK_START place, int32_t controlsInRow = 1) const;

    uint16_t    type;       // T_GADGET_TYPE_NUMBER: button, check box, slider, or a group that frames the block that it begins
    const char* text;
    uint32_t    item;

    // With the engine held, but for a button's. A group has neither.
    std::function<int32_t(const T_TRACK_CHOICE&)>       get = {};
    std::function<void(const T_TRACK_CHOICE&, int32_t)> set = {};
    int32_t                                             max = 0, min = 0, step = 1;
    std::function<std::string(int32_t)>                 shown = {};     // beside a slider; empty: the number

    T_BLOCK_START start = IN_BLOCK;
    int32_t       inRow = 1;
};

void AddTrackControls(cToolWindow& page, std::span<const T_TRACK_CONTROL> controls, int32_t left);
