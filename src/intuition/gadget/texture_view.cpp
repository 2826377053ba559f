/*
 * Shows a texture, or the pictures of a bank, in a gadget that reacts to the mouse like a button.
 * InitTextureView copies the caller's settings and installs the display and input functions; on
 * each display the mode picks a bank grid, one bank picture, the plain texture or the texture with
 * options. LayOutBank computes the grid for drawing as well as for GetBankGridCell, so both agree
 * on where a cell lies. Drawing with options changes the texture's flags and the global channel
 * mask for a moment and puts both back afterwards.
 */
#include "intuition/gadget/texture_view.h"

#include <algorithm>
#include <cmath>

#include "intuition/gadget/button.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture.h"

static void FillView(const t_gadget* gadget, uint32_t colour)
{
    const T_RPOS& r = gadget->screen;
    DrawRectangle(r.x, r.y, r.w, r.h, colour);
}

static void DrawViewBorder(const t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

// --- Banks

static uint32_t CellsInRow(const t_gadget* gadget, float width)
{
    // A cell wider than the view would give 0, and perRow is used as a divisor, so a row has at
    // least one cell.
    return std::max(static_cast<uint32_t>(static_cast<float>(gadget->screen.w) / width), 1u);
}

static bool FitsInRows(const t_gadget* gadget, uint32_t count, float width, float height)
{
    const uint32_t perRow = CellsInRow(gadget, width);
    // The number of rows is rounded up: 10 pictures at 4 in a row need (10 + 3) / 4 = 3 rows.
    return static_cast<float>((count + perRow - 1) / perRow) * height <= static_cast<float>(gadget->screen.h);
}

namespace
{
// Equal cells, as large as the largest picture unless they must shrink to fit.
struct T_BANK_GRID
{
    float    x, y;              // of the first cell, on the screen
    float    width, height;     // of a cell
    float    scale;
    uint32_t perRow;

    // Cells run from left to right, then down: with 4 in a row, cell 6 is in column 2 of row 1,
    // both counted from 0.
    float Left(uint32_t cell) const { return x + width * static_cast<float>(cell % perRow); }
    float Top(uint32_t cell) const { return y + height * static_cast<float>(cell / perRow); }
};
}

static T_BANK_GRID LayOutBank(const t_gadget* gadget, const T_TEXTURE_BANK* bank)
{
    constexpr float SMALLER = 0.9f;
    constexpr float MARGIN  = 5.0f;

    const T_RPOS& r = gadget->screen;
    // Starting at 1 keeps the division below valid for an empty bank or pictures without a size.
    float         widest = 1.0f, tallest = 1.0f;
    for (const T_TEXTURE& image : bank->textures)
    {
        widest  = std::max(widest, static_cast<float>(image.width));
        tallest = std::max(tallest, static_cast<float>(image.height));
    }
    // Pictures are never enlarged. The scale starts where the widest one fits across: 400 pixels
    // in a view of 200 give 0.5.
    float scale = std::min(static_cast<float>(std::max<int16_t>(r.w, 1)) / widest, 1.0f);
    // Each round takes off a tenth, so 0.5 goes on to 0.45 and 0.405, until all rows fit in
    // height. The first condition ends the loop once a cell is at most one pixel wide, even if the
    // rows still do not fit.
    while (widest * scale > 1.0f && !FitsInRows(gadget, bank->textures.count, widest * scale, tallest * scale))
        scale *= SMALLER;
    return {r.x + MARGIN, r.y + MARGIN, widest * scale, tallest * scale, scale, CellsInRow(gadget, widest * scale)};
}

T_RPOS GetBankGridCell(const t_gadget* gadget, uint32_t index)
{
    // The layout is computed anew from the present size and bank, so the result is right only
    // until either changes.
    const T_BANK_GRID grid = LayOutBank(gadget, TextureViewOf(gadget)->bank);
    return AreaAt(static_cast<int32_t>(grid.Left(index)), static_cast<int32_t>(grid.Top(index)),
                  static_cast<int32_t>(std::ceil(grid.width)),
                  static_cast<int32_t>(std::ceil(grid.height)));
}

static void DrawBankGrid(const t_gadget* gadget, T_TEXTURE_BANK* bank)
{
    const T_BANK_GRID grid = LayOutBank(gadget, bank);
    for (uint32_t i = 0; i < bank->textures.count; ++i)
        DrawImageScaled(bank, i, grid.Left(i), grid.Top(i), grid.scale);
    DrawViewBorder(gadget);
}

// As large as fits, in its own proportions.
static void DrawBankImage(const t_gadget* gadget, T_TEXTURE_VIEW* view)
{
    const T_RPOS& r     = gadget->screen;
    // A negative picture number shows the first picture.
    T_TEXTURE*    image = SetBankActiveTexture(view->bank, static_cast<uint32_t>(std::max(view->image, 0)));
    // The view keeps the unscaled size, also when it is zero and nothing gets drawn.
    view->width         = static_cast<int16_t>(image->width);
    view->height        = static_cast<int16_t>(image->height);
    if (image->width == 0 || image->height == 0)
        return;
    // Unlike in the grid, small pictures are enlarged. One of 100 x 50 in a view of 300 x 300 gets
    // min(3, 6) = 3, becomes 300 x 150 and lies 75 pixels below the top.
    const float scale = std::min(static_cast<float>(r.w) / image->width, static_cast<float>(r.h) / image->height);
    const float w     = image->width * scale;
    const float h     = image->height * scale;
    const float x     = r.x + (r.w - w) / 2;
    const float y     = r.y + (r.h - h) / 2;
    DrawTextureRect(image, x + image->hotX * scale, y + image->hotY * scale, w, h);
}

// --- Textures

static uint32_t ChannelMaskOf(const T_TEXTURE_VIEW* view)
{
    uint32_t mask = 0;
    mask |= view->flags & VIEW_ALPHA ? 0xFF000000 : 0;
    mask |= view->flags & VIEW_RED ? 0x00FF0000 : 0;
    mask |= view->flags & VIEW_GREEN ? 0x0000FF00 : 0;
    mask |= view->flags & VIEW_BLUE ? 0x000000FF : 0;
    // No channel flag at all means every channel, not none. Alpha and red together give
    // 0xFFFF0000.
    return mask ? mask : CHANNELS_ALL;
}

static void DrawCubeFaces(const t_gadget* gadget, const T_TEXTURE_VIEW* view)
{
    constexpr int32_t FACES   = 6;
    constexpr int32_t MARGINS = 30;
    constexpr int32_t PER_ROW = 4;
    constexpr int32_t GAP     = 5;

    const T_RPOS& r    = gadget->screen;
    // With all levels wanted, faces keep the texture's own width. Otherwise four go in a row: a
    // view 430 wide gives (430 - 30) / 4 = 100, and the margins cover the gaps around them.
    const float   size = view->flags & VIEW_ALL_LEVELS ? view->texture->width : std::max((r.w - MARGINS) / PER_ROW, 1);
    float         x    = r.x + GAP;
    float         y    = r.y + GAP;
    for (uint32_t face = 0; face < FACES; ++face, x += size + GAP)
    {
        // The first condition keeps a face that is wider than the view from wrapping at the start
        // of a row, which would leave that row empty and repeat for every face.
        if (x > r.x + GAP && x + size > r.x + r.w)
        {
            x = r.x + GAP;
            y += size + GAP;
        }
        DrawTextureFrame(view->texture, face, x, y, size, size);
    }
}

static void DrawLevels(const t_gadget* gadget, const T_TEXTURE_VIEW* view)
{
    float x = gadget->screen.x;
    float w = view->texture->width;
    float h = view->texture->height;
    for (uint32_t level = view->texture->firstLevel; level <= view->texture->lastLevel; ++level)
    {
        DrawTextureRect(view->texture, x, gadget->screen.y, w, h);
        x += w;
        // Each level is half as large as the one before, but at least one pixel, so narrow
        // textures keep a visible strip down to the last level.
        w = std::max(w / 2, 1.0f);
        h = std::max(h / 2, 1.0f);
    }
}

static void DrawWithOptions(const t_gadget* gadget, const T_TEXTURE_VIEW* view)
{
    constexpr uint32_t SAMPLING = 3;        // the texture flags that the view decides on

    T_TEXTURE*     texture  = view->texture;
    const T_RPOS&  r        = gadget->screen;
    const uint32_t flags    = texture->textureFlags;
    // The view's flags are bits 0x1 and 0x8, the texture's are 1 and 2, so they are translated one
    // by one. The view's choice replaces the texture's: flags 0x13 with only VIEW_SAMPLING_2 set
    // become 0x12.
    const uint32_t sampling = (view->flags & VIEW_SAMPLING_1 ? 1u : 0u) | (view->flags & VIEW_SAMPLING_2 ? 2u : 0u);
    // Without a level the background is left as it is. The fill comes before the channel mask is
    // changed.
    if (view->level != -1)
        FillView(gadget, view->flags & VIEW_ALL_LEVELS ? gadget->colour[0] : COLOUR_BLACK);

    // Queued drawing takes both over as they are now.
    texture->textureFlags = (flags & ~SAMPLING) | sampling;
    TextureChannelMask    = ChannelMaskOf(view);
    // Cubes come first, so for them VIEW_ALL_LEVELS only changes the size of the faces.
    if (flags & TEXTURE_CUBE)
        DrawCubeFaces(gadget, view);
    else if (view->flags & VIEW_ALL_LEVELS)
        DrawLevels(gadget, view);
    else
        DrawTextureRect(texture, r.x + texture->hotX, r.y + texture->hotY, r.w, r.h);
    // The texture and the mask outlive this call; left changed, they would alter whatever is drawn
    // with them next.
    texture->textureFlags = flags;
    TextureChannelMask    = CHANNELS_ALL;
}

static void DrawTextureOfView(const t_gadget* gadget, const T_TEXTURE_VIEW* view)
{
    // A texture that is not on the card leaves just the background. The border is only for a view
    // that has no texture at all.
    if (!view->texture || !HasCardTexture(view->texture->card))
    {
        FillView(gadget, gadget->colour[0]);
        if (!view->texture && (view->flags & VIEW_BORDER))
            DrawViewBorder(gadget);
        return;
    }
    if (view->mode != VIEW_PLAIN)
    {
        DrawWithOptions(gadget, view);
        return;
    }
    FillView(gadget, gadget->colour[0]);
    DrawTexture(view->texture, gadget->screen.x, gadget->screen.y);
}

static void DisplayTextureView(t_Window* window, t_gadget* gadget)
{
    T_TEXTURE_VIEW* view      = TextureViewOf(gadget);
    const bool      hasImages = view->bank && view->bank->textures.count > 0;
    if (view->mode != VIEW_BANK_GRID && view->mode != VIEW_BANK_IMAGE)
        DrawTextureOfView(gadget, view);
    else
    {
        FillView(gadget, gadget->colour[0]);
        if (hasImages && view->mode == VIEW_BANK_GRID)
            DrawBankGrid(gadget, view->bank);
        else if (hasImages)
            DrawBankImage(gadget, view);
    }
    // Runs in every mode, also when there was nothing to show, and after the view's own drawing.
    if (view->after)
        view->after(window, gadget);
}

// --- Input: as a button

static uint32_t ControlTextureView(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return ClickByKey(window, gadget, message, HoldWhileOver) || ReportGadgetKey(window, gadget, message);
    const bool isOver = GadgetCollisionCheck(window, gadget, message->x, message->y, false);
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        // The gadget is held even if the pointer is not over it; only the report depends on that.
        HoldGadget(window, gadget, HoldAndReport<ACT_LMOUSE_DOWN>);
        if (isOver)
            ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_RMOUSE_UP:
    case ACT_LMOUSE_UP:
    case ACT_LMOUSE_DBL:
        // The hold ends before the message goes out, so whoever handles it finds the gadget
        // released. Letting go outside ends the hold without a message.
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
        LetGadgetGo(window, gadget);
        if (isOver)
            SendGadgetMessage(window, gadget, message->action);
        return 1;
    default:
        return (message->action & ACT_MOUSE_WHEEL) == 0;
    }
}

t_Node* InitTextureView(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    T_TEXTURE_VIEW* view = NewTypeData<T_TEXTURE_VIEW>(gadget);
    // The result is null here and on success alike, so it tells the caller nothing about a
    // failure.
    if (!view)
        return nullptr;
    // Only the record is copied: the texture and the bank are still the caller's and must live as
    // long as the view shows them.
    if (init->type_data)
        *view = *static_cast<const T_TEXTURE_VIEW*>(init->type_data);
    // A record that leaves the level out has 0 there, which counts as none. Level 0 itself can
    // therefore only be set after creation.
    if (view->level == 0)
        view->level = -1;
    gadget->display   = DisplayTextureView;
    gadget->input     = ControlTextureView;
    gadget->colour[0] = SchemeColour(COLOUR_SYSTEM_AREA);
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}
