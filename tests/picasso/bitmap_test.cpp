// Bitmaps that come in the size of the screen.
#include "exec/core/log.h"
#include "picture_context.h"

namespace
{
// Every saved picture has a colour of its own, and Look() reports size and colour, so a test can
// tell from which file a bitmap was made. Variants for a screen lie beside the picture in
// "aspect_<ratio>/<size>"; the screen here is 640x480.
class Bitmaps : public cPictureTest
{
protected:
    // A picture of one colour under the given name, folders included.
    void Save(const char* name, uint32_t width, uint32_t height, uint32_t colour)
    {
        std::filesystem::create_directories((m_folder / name).parent_path());
        T_PICTURE picture(width, height, [=](uint32_t, uint32_t) { return colour; });
        T_BITMAP  bitmap = {};
        CopyRasterRecord(&picture, &bitmap.raster);
        EXPECT_TRUE(SaveTGA(PathOf(name).c_str(), &bitmap));
    }

    T_BITMAP* Open(const char* name, uint32_t options)
    {
        return OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, PathOf(name).c_str(), RES_FULL_PATH | RES_OWN_NAME, options);
    }

    // The first pixel stands for the whole picture, as Save() uses a single colour. A failed
    // Open() gives "none" and so shows up as a plain mismatch.
    static std::string Look(const T_BITMAP* bitmap)
    {
        return bitmap ? FormatText("%dx%d %08x", bitmap->raster.width, bitmap->raster.height, ColoursIn(bitmap->raster)[0]) : "none";
    }

    bool Exists(const char* name) const { return std::filesystem::exists(m_folder / name); }
};

TEST_F(Bitmaps, MadeForTheScreenOnceAndKept)
{
    Save("menu.tga", 64, 64, 0xFF000001);
    EXPECT_EQ(Look(Open("menu.tga", 0)), "64x64 ff000001");
    EXPECT_EQ(Look(Open("menu.tga", BITMAP_FIT_SCREEN)), "640x480 ff000001");
    EXPECT_TRUE(Exists("aspect_4.3/640x480/menu.tga"));

    // Replaces the stored variant by one of another colour. Getting that colour back proves that
    // the file was used and not made again from the picture.
    Save("aspect_4.3/640x480/menu.tga", 640, 480, 0xFF000002);
    EXPECT_EQ(Look(Open("menu.tga", BITMAP_FIT_SCREEN)), "640x480 ff000002");
    EXPECT_EQ(Look(Open("menu.tga", 0)), "64x64 ff000001");
}

// The ratio counts first, then the size.
TEST_F(Bitmaps, MadeFromTheBestOtherSize)
{
    // The screen is 4:3, so the 16:9 picture is out although it is the widest. Of the two 4:3
    // variants the larger one wins, although 800x600 is nearer to 640x480.
    Save("menu.tga", 64, 64, 0xFF000001);
    Save("aspect_16.9/1920x1080/menu.tga", 1920, 1080, 0xFF000002);
    Save("aspect_4.3/800x600/menu.tga", 800, 600, 0xFF000003);
    Save("aspect_4.3/1600x1200/menu.tga", 1600, 1200, 0xFF000004);
    EXPECT_EQ(Look(Open("menu.tga", BITMAP_FIT_SCREEN)), "640x480 ff000004");
}

// Neither what the picture was before, nor what was made of it for a smaller screen.
TEST_F(Bitmaps, AnOlderOrASmallerVariantDoesntCount)
{
    // The order of saving matters: the variant is written first and is therefore older than its
    // picture.
    Save("aspect_4.3/640x480/menu.tga", 640, 480, 0xFF000001);
    Save("menu.tga", 64, 64, 0xFF000002);
    EXPECT_EQ(Look(Open("menu.tga", BITMAP_FIT_SCREEN)), "640x480 ff000002");

    Save("large.tga", 1280, 960, 0xFF000003);
    // This variant is newer than its picture, but 320x240 would have to be enlarged, so the
    // 1280x960 original is used.
    Save("aspect_4.3/320x240/large.tga", 320, 240, 0xFF000004);
    EXPECT_EQ(Look(Open("large.tga", BITMAP_FIT_SCREEN)), "640x480 ff000003");
}

TEST_F(Bitmaps, FixedSizesLeaveNothingBehind)
{
    Save("photo.tga", 64, 32, 0xFF000001);
    BitmapSettings.fixedWidth = BitmapSettings.fixedHeight = 16;
    EXPECT_EQ(Look(Open("photo.tga", BITMAP_FIXED_SIZE)), "16x16 ff000001");
    EXPECT_FALSE(Exists("aspect_4.3"));
    // There is no large.tga in the folder itself, only this variant, and the fixed size is made
    // from it.
    Save("aspect_4.3/1600x1200/large.tga", 64, 32, 0xFF000002);
    EXPECT_EQ(Look(Open("large.tga", BITMAP_FIXED_SIZE)), "16x16 ff000002");

    // Only the width is doubled, from 64 to 128. Unlike a fixed size, the scaled picture is
    // stored, in the folder named after the screen and not after its own size.
    BitmapSettings.scaleX = 2.0f;
    EXPECT_EQ(Look(Open("photo.tga", BITMAP_SCALE)), "128x32 ff000001");
    EXPECT_TRUE(Exists("aspect_4.3/640x480/photo.tga"));
}

TEST_F(Bitmaps, ReloadedWithTheirOptions)
{
    Save("photo.tga", 64, 32, 0xFF000001);
    BitmapSettings.fixedWidth = BitmapSettings.fixedHeight = 16;
    T_BITMAP* bitmap = Open("photo.tga", BITMAP_FIXED_SIZE);
    Save("photo.tga", 32, 32, 0xFF000002);
    // The same pointer comes back, so those who hold the bitmap needn't fetch it again, and the
    // new file is brought to 16x16 like the first.
    EXPECT_EQ(ReOpen(bitmap), bitmap);
    EXPECT_EQ(Look(bitmap), "16x16 ff000002");
    std::filesystem::remove(m_folder / "photo.tga");
    // When the file is gone, reloading fails and the bitmap keeps its former contents.
    EXPECT_FALSE(ReOpen(bitmap));
    EXPECT_EQ(Look(bitmap), "16x16 ff000002");
}

TEST_F(Bitmaps, GeneratedSizesCanBeCleared)
{
    for (const char* folder : {"all/1024x768", "all/1600x1200", "all/1920X1080", "all/pictures", "all/2024", "one/1024x768"})
        Save((std::string(folder) + "/menu.tga").c_str(), 4, 4, 0);
    Save("one/1024x768/other.tga", 4, 4, 0);

    // Without a file name the whole size folder goes. A capital X, a plain word or a lone number
    // doesn't count as a size, and 1600x1200 stays too, although it is written like one.
    ScanAutosizedBitmapFolders(PathOf("all").c_str(), nullptr);
    EXPECT_FALSE(Exists("all/1024x768"));
    EXPECT_TRUE(Exists("all/1600x1200/menu.tga") && Exists("all/1920X1080/menu.tga") && Exists("all/pictures/menu.tga") &&
                Exists("all/2024/menu.tga"));

    // With a file name only that file is removed, and the folder stays with the others in it.
    ScanAutosizedBitmapFolders(PathOf("one").c_str(), "menu.tga");
    EXPECT_FALSE(Exists("one/1024x768/menu.tga"));
    EXPECT_TRUE(Exists("one/1024x768/other.tga"));
}
}
