// A truck's number plate: the empty one, with its driver's text in the game's letters.
#include <algorithm>

#include "exec/core/utf8.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/menu/interface_design.h"
#include "game/skin/skin_set.h"
#include "intuition/application/application.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/raster/convert.h"
#include "picasso/text/font.h"
#include "picasso/texture/texture_convert.h"
#include "vision/scene/material.h"

namespace
{
// The width of a space comes from the font itself, that of other characters from their glyph.
int32_t AdvanceOf(const T_FONT* font, uint16_t code)
{
    return code == ' ' ? font->spaceWidth : GetGlyph(font, code)->advance;
}

// Adds up the advances in pixels. The step of the loop runs after its body, so each code has been
// decoded by the time its advance is added. An empty text gives 0.
int32_t WidthOf(const T_FONT* font, const char* text)
{
    int32_t width = 0;
    for (uint16_t code; *text; width += AdvanceOf(font, code))
        text = Utf8Decode(text, &code);
    return width;
}

// Measures the text at the full letter height first, then shrinks the font in proportion if it is
// too wide; it never enlarges it. On a plate of 256 x 64 the height is 51.2 and the free width
// 225.28: a text 300 wide is scaled by 0.75, to letters about 38 high. The lower bound of 1 keeps
// an empty text from dividing by zero.
const T_FONT* FontThatFits(const char* text, const T_RASTER& plate)
{
    constexpr float LETTERS = 0.8f, FREE = 0.88f;       // of the plate's height and width
    const float     height  = LETTERS * plate.height;
    const auto      width   = static_cast<float>(std::max(WidthOf(Game_FontOfSize(FACE_BOLD, height), text), 1));
    return Game_FontOfSize(FACE_BOLD, height * std::min(FREE * plate.width / width, 1.0f));
}

// The sheet holds how far the letter covers each pixel.
void PrintLetter(const T_RASTER& plate, int32_t left, int32_t top, const T_GLYPH& glyph, const T_TEXTURE& sheet)
{
    // The glyph's place is a fraction of the sheet; adding a half rounds it to the nearest pixel
    // instead of cutting it off.
    const auto    sheetX = static_cast<uint32_t>(glyph.u * sheet.width + 0.5f), sheetY = static_cast<uint32_t>(glyph.v * sheet.height + 0.5f);
    auto*         pixels = reinterpret_cast<T_COLOUR*>(plate.data);
    const int32_t right = std::min<int32_t>(left + glyph.width, plate.width), bottom = std::min<int32_t>(top + glyph.height, plate.height);
    // A letter that reaches over the edge is clipped, and its place in the sheet still counts from
    // the unclipped corner, so the visible part isn't shifted.
    for (int32_t y = std::max(top, 0); y < bottom; ++y)
        for (int32_t x = std::max(left, 0); x < right; ++x)
        {
            // Full cover, 255, makes the pixel black and 0 leaves it as it is. A cover of 51
            // leaves 204 of 255, so a channel of 200 becomes 160. Alpha isn't touched.
            const uint32_t light = 255u - sheet.data[(sheetY + y - top) * sheet.width + sheetX + x - left];
            T_COLOUR&      pixel = pixels[y * plate.width + x];
            for (uint8_t* channel : {&pixel.r, &pixel.g, &pixel.b})
                *channel = static_cast<uint8_t>(*channel * light / 255);
        }
}

void Print(const char* text, const T_RASTER& plate)
{
    const T_FONT* font  = FontThatFits(text, plate);
    T_TEXTURE*    sheet = LoadTextureFile(TextOf(font->texture->file));     // the font's own lives on the card
    if (!sheet)
        return;
    // Centred on the plate. The start can be negative, which PrintLetter allows for.
    int32_t       x = (plate.width - WidthOf(font, text)) / 2;
    const int32_t y = (plate.height - font->lineHeight) / 2;
    // PrintLetter reads one byte per pixel, so with a sheet of another mode nothing is printed and
    // the plate stays empty.
    for (uint16_t code; *text && sheet->mode == MODE_A_8; x += AdvanceOf(font, code))
    {
        text                 = Utf8Decode(text, &code);
        const T_GLYPH* glyph = GetGlyph(font, code);
        PrintLetter(plate, x + glyph->xOffset, y + glyph->yOffset, *glyph, *sheet);
    }
    FreeTexture(sheet);
}

T_TEXTURE* MakePlate(const char* text)
{
    constexpr uint32_t ALL_LEVELS = 10;
    auto* empty = static_cast<T_TEXTURE*>(OpenAppResource(GameLink.application, &_PicassoBase->textures, "Trucks\\TruckPlate",
                                                          RES_OWN_NAME, 0));
    if (!empty)
        return nullptr;
    // This raster only borrows the pixels of the empty plate, which therefore has to stay until
    // ConvertRaster has made its own copy.
    T_RASTER picture = {.data = empty->data, .size = empty->dataSize, .width = empty->width, .height = empty->height,
                        .mode = static_cast<uint16_t>(empty->mode)};
    T_RASTER plate{};
    ConvertRaster(&picture, &plate, MODE_ARGB_8888);
    RemoveResource(empty);
    if (!plate.data)
        return nullptr;
    Print(text, plate);
    // The call that creates the texture takes neither format nor levels, so both are set just
    // before it.
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(ALL_LEVELS);
    T_TEXTURE* made = CreateTextureFromRaster(&plate, "Number plate", CREATE_TEXTURE_RESOURCE);
    FreeRaster(&plate);
    return made && ActivateResource(made) ? made : nullptr;
}
}

void Game_GiveNumberPlate(t_object* model, const char* text)
{
    T_MATERIAL* material = FindModelMaterial(model, "Plate");
    T_TEXTURE*  plate    = material ? MakePlate(text) : nullptr;
    if (!plate)
        return;
    // The old texture goes only once the new one exists: a model without the material, or a plate
    // that failed, keeps what it had.
    ReleaseMaterialTexture(material, SLOT_DIFFUSE);
    SetMaterialTextureAndMode(material, plate, SLOT_DIFFUSE);
}
