// Bitmaps and films: a picture that is the background of its window.
#include <algorithm>
#include <numbers>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "picasso/raster/filter.h"
#include "plugins/pixolt/document.h"

namespace
{
// Holds the picture in m_bitmap and draws it into a second bitmap that belongs to the window. Show
// always starts from m_bitmap, so an effect can be switched off again without loss. Derived
// classes supply the caption and replace m_bitmap when another picture is to be seen.
class cPictureDocument : public cPixoltDocument
{
public:
    cPictureDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, T_HELD<T_BITMAP> bitmap)
        : cPixoltDocument(tool, state, {.extension = ExtensionOf(state.path), .recentType = 1}), m_bitmap(std::move(bitmap))
    {
    }

    cPixoltDocument* Open()
    {
        constexpr int32_t LEAST_WIDTH = 128, LEAST_HEIGHT = 80;

        const T_RPOS& room = m_pixolt->Window()->user;
        if (!OpenPixoltWindow(LEAST_WIDTH, LEAST_HEIGHT))
            return nullptr;
        t_Window*     window = Window();
        // The picture's size plus the frame: if the window is 210 wide with 200 inside, a picture
        // of 300 needs 310.
        const int32_t width  = m_bitmap->raster.width + window->rect.w - window->user.w;
        const int32_t height = m_bitmap->raster.height + window->rect.h - window->user.h;
        SizeWindow(window, int16_t(std::max(std::min<int32_t>(width, room.w), LEAST_WIDTH)),
                   int16_t(std::max(std::min<int32_t>(height, room.h), LEAST_HEIGHT)));
        // Done after the sizing, as it uses the new size. In a room of 800 a window 300 wide at
        // 600 moves to 500, and one wider than the room goes to 0.
        IMoveWindow(window, int16_t(std::max(std::min<int32_t>(window->relative.x, room.w - window->rect.w), 0)),
                    int16_t(std::max(std::min<int32_t>(window->relative.y, room.h - window->rect.h), 0)), true);
        // Show converts into this bitmap, so it is made first. If that fails, Show leaves the
        // drawing out.
        window->bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, "Edit", nullptr, RES_FULL_PATH | RES_OWN_NAME));
        Show();
        return this;
    }

    bool CanDo(uint32_t item) const override { return item == ITEM_ROTATE || item == ITEM_FILTER || item == ITEM_COPY; }

protected:
    virtual std::string Caption() const = 0;

    // Rotating and filtering are ways to look at the picture: they don't change it.
    void Show()
    {
        T_OWN_RASTER changed;
        T_RASTER*    source = &m_bitmap->raster;
        if (m_effect == ITEM_ROTATE)
            RotateRaster(source, &changed, std::numbers::pi_v<float> / 4, MODE_ARGB_8888, false);
        else if (m_effect == ITEM_FILTER)
            FilterRaster(source, &changed, MakeFilterMatrix(0));
        // Without an effect, or when the effect gave no data, the picture itself is drawn.
        if (Window()->bitmap)
            ConvertRaster(changed.data ? &changed : source, &Window()->bitmap->raster, MODE_SCREEN);
        SetWindowSubTitle(Window(), Caption().c_str());
        RecalcUserSize(Window());
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Copies the picture as it is held, without the rotation or filter on view.
        if (item == ITEM_COPY)
            CopyPicture(&m_bitmap->raster);
        if (item != ITEM_ROTATE && item != ITEM_FILTER)
            return 0;
        // Choosing the active effect again switches it off, and choosing the other one replaces
        // it, so the two are never combined.
        m_effect = m_effect == item ? 0 : item;
        Show();
        return 1;
    }

    void OnClosed() override { m_bitmap = nullptr; }

    T_HELD<T_BITMAP> m_bitmap;
    uint32_t         m_effect = 0;      // its item code
};

class cBitmapDocument final : public cPictureDocument
{
public:
    using cPictureDocument::cPictureDocument;

    bool CanDo(uint32_t item) const override
    {
        return item == ITEM_SAVE || item == MENU_MODE || IsModeItem(item) || cPictureDocument::CanDo(item);
    }

    void ReadAgain() override
    {
        // If the file can't be opened, the present picture stays.
        if (T_HELD<T_BITMAP> now = OpenOwnBitmap(Path()))
        {
            m_bitmap = std::move(now);
            SetFile(Path());
        }
        Show();
    }

private:
    // Relies on the item codes from ITEM_GREY to ITEM_32_BIT following one another. OnItem uses
    // the distance from ITEM_GREY as an index.
    static bool IsModeItem(uint32_t item) { return item >= ITEM_GREY && item <= ITEM_32_BIT; }

    std::string Caption() const override
    {
        // The empty last row ends the list for the lookup.
        static const T_VAL2STRING NAMES[] = {{MODE_P_8, "Indexed colour"}, {MODE_I_8, "Grey scale"}, {MODE_RGB_565, "16Bit RGB"},
                                             {MODE_ARGB_8888, "32Bit RGBA"}, {MODE_RGB_888, "24Bit RGB"}, {MODE_BGR_888, "24Bit RGB"},
                                             {MODE_ARGB_1555, "16Bit RGBA"}, {}};
        const char* name = FindV2SByCode(NAMES, m_bitmap->raster.mode);
        return Formatted("@100.0%% (%s)", name ? name : "Unknown");
    }

    // An unchanged picture isn't encoded again. A copy is written, in full colour when the format can't hold the mode.
    bool Write(const std::string& path) override
    {
        const T_HELD<T_BITMAP> copy(static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, "Edit", nullptr,
                                                                          RES_FULL_PATH | RES_OWN_NAME)));
        // Converts from m_bitmap into the copy each time, so the second attempt doesn't start from
        // the result of the first, and the document keeps its mode.
        const auto             writeAs = [&](uint32_t mode)
        {
            ConvertRaster(&m_bitmap->raster, &copy->raster, mode);
            return copy->raster.data && SaveResourceAs(copy.get(), path.c_str()) != 0;
        };
        // Nothing is written for an unchanged picture whose target exists. Otherwise ARGB_8888 is
        // tried only after the picture's own mode has failed.
        return (!IsModified() && FileExists(path.c_str())) || (copy && (writeAs(m_bitmap->raster.mode) || writeAs(MODE_ARGB_8888)));
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override
    {
        // In the order of the menu's item codes: ITEM_GREY + 2 gives MODE_RGB_565. A new mode
        // needs its place in both.
        constexpr uint32_t MODES[] = {MODE_I_8, MODE_P_8, MODE_RGB_565, MODE_ARGB_8888};
        if (!IsModeItem(item))
            return cPictureDocument::OnItem(item, action, data);
        // Without a target the picture itself is converted, unlike the effects, so this marks the
        // document as modified.
        if (ConvertRaster(&m_bitmap->raster, nullptr, MODES[item - ITEM_GREY]))
            SetModified();
        m_effect = 0;
        Show();
        return 1;
    }
};

// "walk0007.bmp" plays "walk0001.bmp", "walk0002.bmp" and so on, a frame a display pass. One missing number is passed over.
// The game's own films have numbers with more digits, and so have the frames that are looked for then.
class cFilmDocument final : public cPictureDocument
{
public:
    using cPictureDocument::cPictureDocument;

private:
    std::string Caption() const override { return Formatted("Frame : %04d", m_frame); }
    bool        Write(const std::string&) override { return true; }     // nothing of it can change

    T_HELD<T_BITMAP> OpenNextFrame()
    {
        constexpr size_t LEAST_DIGITS = 4;

        std::string  stem   = Name();
        // Counts the digits at the end: in "walk0007" the last other character is at 3, so 8 - 4
        // gives 4. For a name of digits alone the search gives npos, which wraps to 0 with the +
        // 1, and all of them count.
        const size_t digits = stem.size() - (stem.find_last_not_of("0123456789") + 1);
        std::erase_if(stem, [](char character) { return isdigit(uint8_t(character)); });
        // The number goes up even if the file turns out to be missing, which lets a second call
        // try the one after it. "walk00012" has five digits and leads to "walk00001".
        const std::string name = Formatted("%s%0*d.%s", stem.c_str(), int(std::max(digits, LEAST_DIGITS)), ++m_frame,
                                           m_kind.extension.c_str());
        const std::string path = JoinPath(FolderOf(Path()), name);
        return PlainFileExists(path.c_str()) ? OpenOwnBitmap(path) : nullptr;
    }

    void Draw() override
    {
        T_HELD<T_BITMAP> frame = OpenNextFrame();
        // After frame 12, a missing 13 leads to 14. If that is missing too, the last picture stays
        // for this pass and the next one starts again at 1.
        if (!frame && !(frame = OpenNextFrame()))
        {
            m_frame = 0;
            return;
        }
        m_bitmap = std::move(frame);
        Show();
    }

    // The number tried last, not always one that was found; 0 before the first frame.
    int32_t m_frame = 0;
};

// T decides how the picture is treated. The result is null when the file can't be opened as a
// bitmap or the window can't be made.
template <class T>
cPixoltDocument* OpenPicture(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    T_HELD<T_BITMAP> bitmap = OpenOwnBitmap(state.path);
    return bitmap ? (new T(tool, state, std::move(bitmap)))->Open() : nullptr;
}
}

cPixoltDocument* OpenBitmapDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    return OpenPicture<cBitmapDocument>(tool, state);
}

cPixoltDocument* OpenFilmDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    return OpenPicture<cFilmDocument>(tool, state);
}
