/*
 * Finds the sticker under a point of the skin and changes its values, without knowing of windows
 * or of the tool's state. The sticker list runs from the bottom to the top, so a later node covers
 * an earlier one, and both the search and the replacing of a sticker depend on that order.
 * Positions and most sizes pass through one clamp each, which lets callers hand in raw results.
 * Nothing here marks the skin as changed or has it drawn again: the caller does that afterwards.
 */
#include "editors/skin/sticker_edit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/skin/skin_pictures.h"
#include "intuition/input/keyboard.h"
#include "picasso/texture/texture.h"

constexpr float PI = std::numbers::pi_v<float>;

// Callers rely on this clamp: making a sticker of size 1 smaller asks for 0 and gets 1.
static void SetSize(T_STICKER_VALUES* sticker, int32_t size)
{
    sticker->size = std::clamp(size, 1, LARGEST_STICKER);
}

// One pass from bottom to top, in which topmost holds the last hit so far. With A, B and C
// overlapping in that order, C as "above" gives B, B gives A, and A has nothing below it, so the
// search falls back to C. With null the comparison never matches and the top one is returned.
T_STICKER_HIT FindStickerAt(const T_SKIN* skin, const fvector2& point, const T_SKIN_STICKER* above)
{
    T_STICKER_HIT topmost, below;
    for (T_SKIN_STICKER* sticker : skin->stickers)
    {
        // Compared before the sticker's own hit test, so that it can't be found as the one below
        // itself.
        if (sticker == above)
            below = topmost;
        const std::vector<T_STICKER_SHAPE> shapes = ShapesOf(sticker);
        const auto hit = std::ranges::find_if(shapes, [&point](const T_STICKER_SHAPE& shape) { return shape.Covers(point); });
        if (hit != shapes.end())
            topmost = {sticker, hit->mirror};
    }
    return below.sticker ? below : topmost;
}

T_SKIN_STICKER* DropSticker(T_SKIN* skin, const char* picture, const fvector2& point, T_SKIN_STICKER* replaced)
{
    constexpr int32_t FIRST_LENGTH = 100;       // of its longer side
    constexpr uint8_t STRENGTH     = 75;

    T_SKIN_STICKER* sticker = AddSticker(skin, picture,
                                         replaced ? *replaced : T_STICKER_VALUES{.colour = 0xFFFFFFFF, .strength = STRENGTH});
    if (!sticker)
        return nullptr;
    const T_TEXTURE* texture = sticker->texture;
    if (!replaced)
    {
        MoveStickerTo(sticker, point);
        // Twice the larger hot spot counts as the longer side. With hotX 100 and hotY 50 the size
        // becomes half of STICKER_OWN_SIZE, and the side of 200 shows as 100.
        SetSize(sticker, FIRST_LENGTH * STICKER_OWN_SIZE / (2 * std::max(texture->hotX, texture->hotY)));
        return sticker;
    }
    // Keeps hotX times size equal, and so the width: hotX 64 at size 200 replaced by hotX 128
    // gives size 100. The height follows the new picture.
    SetSize(sticker, replaced->texture->hotX * replaced->size / texture->hotX);
    // The new sticker is already in the list, so it is taken out before it is linked beside the
    // old one. The old one goes last, since its values and its place are needed until then.
    SubNode(sticker);
    InsertNode(replaced, sticker);
    DeleteSticker(replaced);
    return sticker;
}

void MoveStickerTo(T_STICKER_VALUES* sticker, const fvector2& point)
{
    // Clamping before rounding keeps the result from 0 to SKIN_SIDE - 1, however far outside the
    // pointer was.
    const auto onSkin = [](float at) { return static_cast<int16_t>(std::lround(std::clamp<float>(at, 0, SKIN_SIDE - 1))); };
    sticker->x        = onSkin(point.x);
    sticker->y        = onSkin(point.y);
}

void ToggleStickerFlag(T_STICKER_VALUES* sticker, uint8_t flag)
{
    constexpr uint8_t MIRRORS = STICKER_MIRROR_H | STICKER_MIRROR_V;
    sticker->stickerFlags ^= flag;
    // Only a mirror that has just been switched on clears the other. With V on, toggling H first
    // leaves both set, then the mask removes V; toggling H again just switches it off. Flips pass
    // through unchanged.
    if (sticker->stickerFlags & flag & MIRRORS)
        sticker->stickerFlags &= static_cast<uint8_t>(~(MIRRORS ^ flag));
}

// --- Keys

static void Turn(T_STICKER_VALUES* sticker, float direction, bool shift, bool ctrl)
{
    // An angle that was set to a quarter turn may lie a rounding error above it.
    constexpr float QUARTER = PI / 2, DEGREE = PI / 180, ROUNDING = 1e-4f;
    // Without Ctrl a press turns by one degree, or by ten with Shift. Ctrl is tested first, so
    // Shift makes no difference beside it.
    sticker->angle = WithinHalfTurn(ctrl ? (std::ceil(sticker->angle / QUARTER - ROUNDING) + direction) * QUARTER
                                         : sticker->angle + direction * (shift ? 10 : 1) * DEGREE);
}

// True means that the key belongs to stickers, even if a clamp left the value as it was.
bool ApplyStickerKey(T_STICKER_VALUES* sticker, uint16_t key, bool shift, bool ctrl)
{
    constexpr std::pair<char, uint8_t> FLAG_KEYS[] = {{'h', STICKER_FLIP_H},   {'v', STICKER_FLIP_V},        {'m', STICKER_MIRROR_H},
                                                      {'M', STICKER_MIRROR_V}, {'H', STICKER_FLIP_MIRROR_H}, {'V', STICKER_FLIP_MIRROR_V}};
    const float step = shift ? 16 : 1, x = sticker->x, y = sticker->y;
    switch (key)
    {
    // The two Shift steps undo each other: 100 grows to 202, and (202 - 1) / 2 is 100 again.
    case '+':           SetSize(sticker, shift ? sticker->size * 2 + 2 : sticker->size + 1); return true;
    case '-':           SetSize(sticker, (sticker->size - 1) / (shift ? 2 : 1)); return true;
    case 'i':           sticker->option ^= 1; return true;
    case KEY_PAGE_UP:   Turn(sticker, 1, shift, ctrl); return true;
    case KEY_PAGE_DOWN: Turn(sticker, -1, shift, ctrl); return true;
    case KEY_END:       sticker->size = 256; return true;
    case KEY_HOME:      sticker->angle = 0; return true;
    case KEY_LEFT:      MoveStickerTo(sticker, {x - step, y}); return true;
    case KEY_RIGHT:     MoveStickerTo(sticker, {x + step, y}); return true;
    case KEY_UP:        MoveStickerTo(sticker, {x, y - step}); return true;
    case KEY_DOWN:      MoveStickerTo(sticker, {x, y + step}); return true;
    }
    // Upper and lower case are different keys here: h flips the sticker, H flips its mirrored
    // copy.
    for (const auto& [letter, flag] : FLAG_KEYS)
        if (key == letter)
        {
            sticker->stickerFlags ^= flag;
            return true;
        }
    return false;
}
