// The truck on the paint shop's pages. It stands still, and all pages see it from where it was last turned to.
#pragma once

#include <optional>

#include "editors/skin/tool_state.h"
#include "intuition/gadget/gadget.h"

struct T_MATERIAL;

constexpr uint32_t ITEM_PREVIEW = 61;

struct T_SKIN_PICK
{
    const T_MATERIAL*       material = nullptr;     // under the pointer
    std::optional<fvector2> point;                  // skin coordinates, when that material shows the skin
};

t_gadget*   CreateSkinPreviewGadget(t_Window* window, t_GadgetDisplay overlay);
void        PlaceSkinPreview(t_Window* window, t_gadget* preview, const T_RPOS& place);     // before each frame; on the screen
void        StorePreviewView(const t_gadget* preview);                                      // after it
void        ResetPreviewView();
T_SKIN_PICK PickSkinPoint(const t_gadget* preview, int16_t x, int16_t y);
