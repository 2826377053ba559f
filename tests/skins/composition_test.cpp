// What the card makes of a skin.
#include <gtest/gtest.h>

#include "editors/skin/sticker_edit.h"
#include "picasso/picasso.h"
#include "picasso/texture/texture.h"
#include "skins/paint_shop.h"

namespace
{
using T_PIXELS = std::vector<uint32_t>;

// Each value is laid out as 0xAARRGGBB with full alpha, matching the MODE_ARGB_8888 rasters that
// SaveSticker writes.
constexpr uint32_t GREEN = 0xFF20A040, RED = 0xFFFF0000, BLUE = 0xFF0000FF, YELLOW = 0xFFFFFF00;

// Each test starts with a new skin and one sticker picture on disk. Compose and Baked both return
// their own copy of the pixels, so the results of several builds can be held side by side.
class Composition : public testing::Test
{
protected:
    Composition() : m_skin(OpenSkinFile(cPaintShop::NewSkin("Mine").c_str()))
    {
        // 200 x 50: red on the left, on the right blue above yellow.
        T_PIXELS pixels;
        // The remainder is the column and the quotient the row: i = 5150 is column 150 in row 25,
        // so it is no longer BLUE but YELLOW. The three colours make every turn, flip and mirror
        // distinguishable.
        for (uint32_t i = 0; i < 200 * 50; ++i)
            pixels.push_back(i % 200 < 100 ? RED : i / 200 < 25 ? BLUE : YELLOW);
        SaveSticker("Flag.png", pixels, 200);
        m_skin->layers[0].firstColour = GREEN;
        LoadSkinPictures(m_skin);
    }

    ~Composition() override { RemoveResource(m_skin); }

    // The height follows from the number of pixels, which therefore has to be a multiple of the
    // width.
    void SaveSticker(const char* name, T_PIXELS& pixels, uint16_t width) const
    {
        const size_t height = pixels.size() / width;
        T_BITMAP     bitmap = {};
        // The raster only borrows the vector's memory, which is why the parameter is not const.
        // Its size counts bytes: 200 x 50 pixels give 40000.
        bitmap.raster = {reinterpret_cast<uint8_t*>(pixels.data()), nullptr, static_cast<uint32_t>(pixels.size() * sizeof(uint32_t)), width,
                         static_cast<uint16_t>(height), MODE_ARGB_8888};
        SavePNG((SkinPictureFolder(SkinPicture::Sticker, m_skin) + name).c_str(), &bitmap);
    }

    T_PIXELS Compose(cSkinComposer& composer, const T_SKIN_STICKER* selected = nullptr)
    {
        // Selecting a sticker adds its frame to the picture. The texture has to be read back
        // before its data can be used here. EXPECT is needed because ASSERT cannot stand in a
        // function that returns a value.
        EXPECT_TRUE(composer.BuildSkin(m_skin, selected) && ReadTextureToRaster(composer.Picture()));
        const auto* pixels = reinterpret_cast<const uint32_t*>(composer.Picture()->data);
        return {pixels, pixels + composer.Picture()->width * composer.Picture()->height};
    }

    // Works only after BakeSkinTexture has written the file for "Anvil" and "Mine", and takes for
    // granted that the stored picture is SKIN_SIDE pixels wide and high.
    T_PIXELS Baked() const
    {
        T_TEXTURE* texture = LoadTextureFile(BakedSkinPath("Anvil", "Mine").c_str());
        T_PIXELS   pixels(SKIN_SIDE * SKIN_SIDE);
        DecompressDXT(texture->data, reinterpret_cast<uint8_t*>(pixels.data()), texture->mode, SKIN_SIDE, SKIN_SIDE);
        FreeTexture(texture);
        return pixels;
    }

    // Gives the largest distance in one channel, not the sum: 0xFF20A040 and 0xFF24A038 differ by
    // 4 in red and 8 in blue, so the result is 8.
    static int32_t Difference(uint32_t a, uint32_t b)
    {
        const auto channel = [=](uint32_t shift)
        {
            // Both sides become signed before the subtraction, otherwise a smaller first value
            // would wrap around.
            return std::abs(static_cast<int32_t>(a >> shift & 0xFF) - static_cast<int32_t>(b >> shift & 0xFF));
        };
        return std::max({channel(0), channel(8), channel(16), channel(24)});
    }

    // Both pictures must have the same size, as only the length of the first is checked. A
    // difference equal to the tolerance still passes.
    static size_t CountDifferent(const T_PIXELS& a, const T_PIXELS& b, int32_t tolerance)
    {
        size_t count = 0;
        for (size_t i = 0; i < a.size(); ++i)
            count += a[i] != b[i] && Difference(a[i], b[i]) > tolerance;
        return count;
    }

    // Members are initialised in this order, so the shop exists before m_skin opens a file in it,
    // and it still exists when the destructor removes the skin.
    cPaintShop m_shop{DisplayBackend::Card, "640x480x32"};
    T_SKIN*    m_skin;
};
}

TEST_F(Composition, StickersAndTheirCopiesStandAsTheirFlagsSayAlsoAfterBaking)
{
    constexpr float QUARTER = 1.5707964f;
    // The positions are the middles of the stickers. A horizontal mirror copy stands at 2048 - x,
    // so 800 gives 1248, and a vertical one at 2048 - y, so 1700 gives 348.
    const struct { int16_t x, y; float angle; uint8_t flags; } stickers[] = {
        {800, 100, 0, STICKER_MIRROR_H},
        {200, 1200, QUARTER, STICKER_MIRROR_H},
        {200, 1700, 0, STICKER_FLIP_H | STICKER_MIRROR_V | STICKER_FLIP_MIRROR_V},
    };
    // The flag reaches 100 to each side and 25 up and down from its middle. So x = 904 is just
    // past the right edge at 900, and y = 128 just past the lower one at 125. The last row checks
    // a flipped flag with red on the right, whose copy has red on the left and blue below.
    const struct { int32_t x, y; uint32_t colour; } expected[] = {
        {750, 100, RED},   {850, 88, BLUE},    {850, 112, YELLOW}, {904, 100, GREEN}, {800, 128, GREEN},        // upright, at its own size
        {1198, 100, RED},  {1298, 88, BLUE},                                        // the copy reads the same way
        {200, 1150, RED},  {212, 1250, BLUE},  {1848, 1250, RED},  {1836, 1150, BLUE},      // clockwise, and its copy the other way
        {250, 1700, RED},  {150, 1688, BLUE},  {150, 348, RED},    {250, 360, BLUE},
    };
    _PicassoBase->textureMemory = 1u << 30;         // a pixel for each coordinate
    AllocString(&m_skin->bitmap_folder, "Without light map");
    LoadSkinPictures(m_skin);
    T_SKIN_STICKER* last = nullptr;
    // The picture is asked for as .tga although only a .png was saved, so the name has to change
    // to that of the file that exists.
    for (const auto& each : stickers)
        last = AddSticker(m_skin, "Flag.tga", {each.x, each.y, each.angle, STICKER_OWN_SIZE, COLOUR_WHITE, 0, 0, each.flags});
    EXPECT_STREQ(last->name, "Flag.png");

    cSkinComposer  composer;
    const T_PIXELS shown = Compose(composer, last);
    ASSERT_TRUE(BakeSkinTexture(&composer, "Anvil", m_skin));
    const T_PIXELS baked = Baked();
    // Baked pixels come out of DXT compression, which loses a little colour, hence the tolerance
    // of 8.
    for (const auto& [x, y, colour] : expected)
        for (const T_PIXELS* pixels : {&shown, &baked})
            EXPECT_LE(Difference((*pixels)[static_cast<size_t>(y * SKIN_SIDE + x)], colour), 8) << x << ", " << y;

    // The last sticker ends at 1700 + 25 = 1725, so row 1727 lies just outside it, where the frame
    // of the selection runs. The frame may be shown but must never get into the baked file,
    // although the same composer makes both.
    constexpr size_t ON_THE_FRAME = 1727 * SKIN_SIDE + 200;
    EXPECT_EQ(shown[ON_THE_FRAME], COLOUR_WHITE);
    EXPECT_LE(Difference(baked[ON_THE_FRAME], GREEN), 8);
}

TEST_F(Composition, DrawingOnlyTheChangesOrWithoutProgramsGivesTheSamePicture)
{
    _PicassoBase->textureMemory = 1u << 28;         // half as many pixels
    SetSkinMotif(m_skin, "Stripes.png");
    SetSkinGrain(m_skin, "Carbon.png");
    m_skin->alpha_gain = 0;
    T_SKIN_STICKER* flames = DropSticker(m_skin, "Flames.png", {300, 400});
    T_SKIN_STICKER* star   = DropSticker(m_skin, "Star.png", {330, 410});
    T_SKIN_STICKER* disc   = DropSticker(m_skin, "Disc.png", {2040, 5});

    cSkinComposer  stepwise;
    const T_PIXELS first = Compose(stepwise, star);
    *static_cast<T_STICKER_VALUES*>(flames) = {500, 420, 0.7f, 400, 0x80FF80FF, 0, 0, STICKER_MIRROR_H};
    // The assignment above replaces only the T_STICKER_VALUES part, so the sticker keeps its
    // picture and its place in the list. This build is not looked at, but the next one continues
    // from it, with the selection moved in between.
    stepwise.BuildSkin(m_skin, flames);
    // Passing star as the last argument replaces it, and the empty position is not used. Together
    // with the deleted disc at the picture's edge, the next build has to handle a changed, a
    // replaced and a removed sticker.
    DropSticker(m_skin, "Bolt.png", {}, star);
    DeleteSticker(disc);
    const T_PIXELS last = Compose(stepwise);
    // Without a visible change, the comparison below would also pass for a composer that never
    // redraws anything.
    EXPECT_GT(CountDifferent(first, last, 8), 5'000u);

    // A new composer has nothing to continue from and draws everything, once with programs and
    // once without.
    for (const bool withPrograms : {true, false})
    {
        cSkinComposer whole(withPrograms);
        EXPECT_EQ(CountDifferent(last, Compose(whole), 4), 0u) << withPrograms;
    }
}

TEST_F(Composition, PicturesOfAnySizeKeepTheirProportions)
{
    // The hot spot is the middle of the loaded picture. 8192 x 200 is halved to 4096 x 100, which
    // puts it at 2048, 50: both sides shrink by the same factor.
    const struct { const char* name; uint16_t width, height; int16_t hotX, hotY; } cases[] = {
        {"Photo.png", 8192, 200, SKIN_SIDE, 50},        // reduced
        {"Banner.png", 600, 100, 300, 50},              // as wide as six faces of a cube
    };
    for (const auto& [name, width, height, hotX, hotY] : cases)
    {
        T_PIXELS pixels(size_t{width} * height, RED);
        SaveSticker(name, pixels, width);
        const T_TEXTURE* picture = DropSticker(m_skin, name, {300, 400})->texture;
        EXPECT_EQ(std::pair(picture->hotX, picture->hotY), std::pair(hotX, hotY)) << name;
    }
}

TEST_F(Composition, NoDarkEdgesRunAroundPicturesThatAreDrawnSmaller)
{
    // Zero is transparent black. If its colour were blended into the white band when the logo is
    // reduced, a grey line would show on the white ground. The photo does the same test with its
    // outer border.
    T_PIXELS logo(600 * 400, 0), photo(600 * 400, COLOUR_WHITE);
    std::fill(logo.begin() + 600 * 100, logo.begin() + 600 * 300, COLOUR_WHITE);
    SaveSticker("Logo.png", logo, 600);
    SaveSticker("Photo.png", photo, 600);
    m_skin->layers[0].firstColour = COLOUR_WHITE;
    AllocString(&m_skin->bitmap_folder, "Without light map");
    LoadSkinPictures(m_skin);

    cSkinComposer  composer;
    const T_PIXELS before = Compose(composer);
    DropSticker(m_skin, "Logo.png", {300, 400});
    DropSticker(m_skin, "Photo.png", {600, 400});
    EXPECT_EQ(CountDifferent(before, Compose(composer), 4), 0u);
}

TEST_F(Composition, ClicksGoThroughOverlappingStickersAndFindMirrorCopies)
{
    T_SKIN_STICKER* lower = DropSticker(m_skin, "Flag.png", {300, 400});
    T_SKIN_STICKER* upper = DropSticker(m_skin, "Flag.png", {300, 400});
    EXPECT_EQ(lower->size, 127);
    // An eighth of a turn separates the two flags everywhere but around their common middle.
    upper->angle        = 0.7854f;
    upper->stickerFlags = STICKER_MIRROR_H;
    EXPECT_EQ(FindStickerAt(m_skin, {300, 400}).sticker, upper);
    // With a selected sticker under the pointer the search goes on below it, and from the lowest
    // it starts again at the top.
    EXPECT_EQ(FindStickerAt(m_skin, {300, 400}, upper).sticker, lower);
    EXPECT_EQ(FindStickerAt(m_skin, {300, 400}, lower).sticker, upper);
    // 30 right and 30 down lies along the turned flag but below the level one, so the selected
    // sticker is the only candidate and stays. 30 up instead of down misses both.
    EXPECT_EQ(FindStickerAt(m_skin, {330, 430}, upper).sticker, upper);
    EXPECT_EQ(FindStickerAt(m_skin, {330, 370}).sticker, nullptr);
    EXPECT_EQ(FindStickerAt(m_skin, {2048 - 330, 430}).mirror, STICKER_MIRROR_H);

    // In its place, and as wide.
    lower->size                       = 256;
    const T_SKIN_STICKER* replacement = DropSticker(m_skin, "Star.png", {}, lower);
    EXPECT_EQ(std::tuple(FirstOf(m_skin->stickers), replacement->x, replacement->size), std::tuple(replacement, 300, 200));
    // The pointer to a replaced sticker is not used again; the returned one takes over.
    upper = DropSticker(m_skin, "Halvorn.png", {}, upper);
    upper->size = LARGEST_STICKER;
    EXPECT_EQ(DropSticker(m_skin, "Flag.png", {}, upper)->size, LARGEST_STICKER);
}

TEST(StickerKeys, KeepSizeAngleAndPlaceWithinTheirRanges)
{
    constexpr float DEGREE = 0.017453293f;
    // Turning past 180 degrees continues at -180, so 180 + 10 becomes -170. With ctrl the angle
    // goes to the next quarter, so 100 falls to 90 and not to 10.
    const struct { uint16_t key; bool shift, ctrl; int32_t size; float degrees; int32_t sizeAfter; float degreesAfter; } cases[] = {
        {'+', true, false, 10, 0, 22, 0},           {'+', true, false, 2000, 0, 2048, 0},        {'-', true, false, 2, 0, 1, 0},
        {'-', false, false, 1, 0, 1, 0},            {KEY_PAGE_UP, true, false, 1, 180, 1, -170}, {KEY_PAGE_UP, false, true, 1, 0, 1, 90},
        {KEY_PAGE_DOWN, false, true, 1, 90, 1, 0},  {KEY_PAGE_DOWN, false, true, 1, 100, 1, 90}, {KEY_LEFT, true, false, 1, 0, 1, 0},
    };
    for (const auto& each : cases)
    {
        T_STICKER_VALUES sticker = {.angle = each.degrees * DEGREE, .size = each.size};
        // A key that belongs to stickers counts as handled even when the value is already at its
        // limit, as with '-' at size 1.
        ASSERT_TRUE(ApplyStickerKey(&sticker, each.key, each.shift, each.ctrl));
        // The plus promotes x to int, so that both pairs have the same type. The index of the case
        // is printed on failure.
        EXPECT_EQ(std::pair(sticker.size, +sticker.x), std::pair(each.sizeAfter, 0)) << &each - cases;
        EXPECT_NEAR(sticker.angle / DEGREE, each.degreesAfter, 0.01f) << &each - cases;
    }
}
