// Pictures of the screen, taken with F11.
#include "intuition/session/screenshot.h"

#include <cstdio>
#include <string>

#include "exec/exec.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/raster.h"

// --- Names

bool NextScreenShotName(char* buffer, size_t size, const char* extension)
{
    // The numbers run from 0000 to 0511.
    constexpr int MOST_A_DAY = 512;

    T_DATE_TIME today;
    GetLocalDate(&today);
    for (int number = 0; number < MOST_A_DAY; ++number)
    {
        // The name has no folder, so the test looks in the current directory, which the caller
        // must have set. With 0000 and 0001 taken, the third pass returns 0002; a gap left by a
        // deleted picture is filled first.
        snprintf(buffer, size, "%4d.%02d.%02d.%04d%s", today.year, today.month, today.day, number, extension);
        if (!PlainFileExists(buffer))
            return true;
    }
    return false;
}

static const char* ExtensionOfScreenshots()
{
    switch (_IntBase.prefs.screenshotFormat)
    {
    case SCREENSHOT_BMP: return ".bmp";
    case SCREENSHOT_TGA: return ".tga";
    case SCREENSHOT_PNG: return ".png";
    // A preference value outside the three above also ends here, so there is always an extension.
    default:             return ".jpg";
    }
}

// --- Pictures on the picture

static void StampBitmap(const char* name, bool atBottom)
{
    // The stamps are optional: without the bitmap the picture is simply taken unstamped.
    T_BITMAP* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, name, RES_SHARE | RES_QUIET);
    if (!bitmap)
        return;
    const int32_t w    = bitmap->raster.width;
    const int32_t h    = bitmap->raster.height;
    const int32_t x    = ScreenMaxX - w;
    // Both stamps sit at the right edge. With ScreenMaxX at 1920, a bitmap 200 wide starts at
    // 1720.
    const int32_t y    = atBottom ? ScreenMaxY - h : ScreenMinY;
    const T_RPOS  area = {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(w), static_cast<int16_t>(h)};
    if (BeginScene())
    {
        WriteRasterClip(&bitmap->raster, x, y, &area);
        FlushDrawBuffers(nullptr, nullptr, true);
        EndScene();
    }
    // Reached even when no scene could begin, so the opened bitmap is given back either way.
    RemoveResource(bitmap);
}

// --- Taking one

static void SaveThumbnail(const std::string& folder, const char* name)
{
    const T_SCREEN_DESC& screen = CurrentScreen()->desc;
    const uint32_t       width  = _IntBase.prefs.thumbnailWidth;
    // A width of 0 in the preferences turns thumbnails off. The screen width is tested because it
    // is the divisor below.
    if (width == 0 || screen.width == 0)
        return;
    const std::string thumbs = folder + "thumbs\\";
    MakeEntireDirectory(thumbs.c_str());
    // Not put back here: SaveScreenshot, the caller, restores the old quality after both pictures.
    BitmapSettings.jpegQuality = _IntBase.prefs.thumbnailQuality;
    // The multiplication comes first to keep the proportions in whole numbers: 160 * 1080 / 1920
    // gives 90, while 1080 / 1920 alone would be 0.
    SaveScreenShot((thumbs + name).c_str(), width, width * screen.height / screen.width);
}

// Without the pointer, which returns only where it was seen. The last frame stays in the back buffer.
static void DrawForScreenshot()
{
    const T_MOUSE_DISPLAY* pointer   = CurrentScreen()->mouseDisplay;
    const bool             wasHidden = pointer && pointer->flags & MOUSE_HIDDEN;
    t_Window*              active    = _IntBase.activeWindow;
    HideMouse(active);
    // Sent before the display is refreshed, so that what the window changes in answer can still
    // get into the picture.
    if (IsWindowOpen(active))
        SendWindowMessage(active, 0, ACT_SCREENSHOT, nullptr);
    RefreshDisplay();
    RefreshDisplay();
    // Stamped after the last refresh, so that they lie on top of the finished frame.
    StampBitmap("CopyRight", true);
    StampBitmap("Logo", false);
    if (!wasHidden)
        UnHideMouse();
}

static void SaveScreenshot(const std::string& folder, const char* name)
{
    constexpr uint32_t BEST_QUALITY = 100;

    const uint32_t quality     = BitmapSettings.jpegQuality;
    BitmapSettings.jpegQuality = BEST_QUALITY;
    // The thumbnail is made only once the full picture is on disk, so none is left without its
    // picture.
    if (SaveScreenShot((folder + name).c_str(), CurrentScreen()->desc.width, CurrentScreen()->desc.height))
        SaveThumbnail(folder, name);
    else
        myprintf(1, "Screenshot %s could not be saved", name);
    BitmapSettings.jpegQuality = quality;
}

uint32_t ScreenShotKeyHook(const T_KEY_MSG* message)
{
    if (message->key != KEY_F11 || (message->qualifiers & QUALIFIER_UP))
        return 0;
    // A key held down gives one picture; its repeats are taken without effect.
    if (message->qualifiers & QUALIFIER_REPEATED)
        return 1;

    // Before the name is chosen: these passes may meet the key again and save a picture of their own.
    DrawForScreenshot();
    const std::string folder = MakePathFromRoot("ScreenShots")->text;
    char              before[512];
    char              name[64];
    const bool        known = GetCurrentPath(before);
    MakeEntireDirectory(folder.c_str());
    // The current directory changes only for the search for a name. Saving uses the full path, so
    // the old directory can be back by then.
    SetCurrentPath(folder.c_str());
    const bool free = NextScreenShotName(name, sizeof(name), ExtensionOfScreenshots());
    if (known)
        SetCurrentPath(before);
    if (free)
        SaveScreenshot(folder, name);
    else
        myprintf(1, "There are too many screenshots of today");
    return 1;
}
