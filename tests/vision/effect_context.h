// For tests of what the effects change in the picture.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "support/effect_scenes.h"
#include "support/engine.h"
#include "picasso/display/display.h"

struct T_PIXEL
{
    int r, g, b;
    int Sum() const { return r + g + b; }
};

class cEffectTest : public testing::Test
{
protected:
    ~cEffectTest() override { EXPECT_TRUE(cExecScope::boxes.empty()) << cExecScope::boxes.front(); }

    static T_PIXEL PixelAt(int32_t x, int32_t y)
    {
        uint32_t pixel = 0;
        EXPECT_TRUE(ReadRegion(&pixel, x, y, 1, 1, BUFFER_BACK));
        return {static_cast<int>(pixel >> 16 & 0xFF), static_cast<int>(pixel >> 8 & 0xFF), static_cast<int>(pixel & 0xFF)};
    }

    // Where a point of the world stands in the picture.
    static T_PIXEL PixelOf(const T_3D_CONTEXT* camera, const fvector& point)
    {
        T_VERTICE place = {.position = point};
        SetActive3DContext(const_cast<T_3D_CONTEXT*>(camera));
        VRotTransPers(&place);
        return PixelAt(static_cast<int32_t>(place.screenX), static_cast<int32_t>(place.screenY));
    }

    // The device goes and comes back, as after a change of the screen mode.
    static void LoseDevice()
    {
        Device().Lose(1);
        ValidateDisplayDevice(0, false);
        while (!ValidateDisplayDevice(0, true))
            continue;
    }

    cEngine engine{T_ENGINE_OPTIONS{}};
};
