// How keys repeat and how the cursor blinks.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/prefs/pages.h"

namespace
{
// Offers three time sliders in two groups, all driven by the SLIDERS table. A dragged knob is
// written to _IntBase.prefs at once, so OK has nothing left to store and merely closes. Cancel
// copies the three settings back from m_before, which is taken when the page is constructed. Draw
// prints each caption and its current time into the space AddGroup leaves above the slider.
enum T_KEYBOARD_TEXT : uint32_t
{
    TEXT_TITLE, TEXT_OK, TEXT_CANCEL, TEXT_DEFAULTS, TEXT_DELAY, TEXT_SHORT, TEXT_LONG, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW,
    TEXT_REPEAT, TEXT_CURSOR,
};
enum T_KEYBOARD_ITEM : uint32_t { ITEM_OK = 1, ITEM_CANCEL, ITEM_DELAY, ITEM_PERIOD, ITEM_DEFAULTS, ITEM_BLINK };

// The order of rows matters: Open takes the first two as the repeat group and the third as the
// cursor group, by index.
constexpr struct
{
    uint16_t T_INTUITION_PREFS::* setting;
    uint32_t                      item, caption, lowEnd, highEnd;
    int32_t                       least;
    uint16_t                      usual;
} SLIDERS[] = {{&T_INTUITION_PREFS::keyDelay, ITEM_DELAY, TEXT_DELAY, TEXT_SHORT, TEXT_LONG, 200, 250},
               {&T_INTUITION_PREFS::keyRepeat, ITEM_PERIOD, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW, 200, 50},
               {&T_INTUITION_PREFS::blinkRate, ITEM_BLINK, TEXT_PERIOD, TEXT_FAST, TEXT_SLOW, 50, 500}};

class cKeyboardPage : public cToolPage
{
public:
    explicit cKeyboardPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        constexpr int16_t ICON_KEYBOARD = 6;

        if (!OpenPage(m_panel, m_texts[TEXT_TITLE], PAGE_KEYBOARD, {24, 24, 340, 256}, ICON_KEYBOARD))
            return;
        AddGroup(TEXT_REPEAT, 0, 2);
        AddGroup(TEXT_CURSOR, 2, 1);
        // Three buttons and the two gaps between them fill the row: an inner width of 320 with
        // gaps of 8 gives (320 - 16) / 3 = 101 each.
        const int32_t width = (InnerWidth() - 2 * PAGE_GAP) / 3;
        int32_t       x = PAGE_GAP, height = 0;
        for (const auto& [item, text] : {std::pair{ITEM_OK, TEXT_OK}, {ITEM_CANCEL, TEXT_CANCEL}, {ITEM_DEFAULTS, TEXT_DEFAULTS}})
        {
            // Asked for with height 0 and autosize, so the real height is read back from the
            // gadget to move the next row down.
            height = Add(GADGET_TYPE_BUTTON, m_texts[text], item, Area(x, m_nextRow, width, 0), {.flags = GADGET_FLAGS_AUTOSIZE})->base.h;
            x += width + PAGE_GAP;
        }
        m_nextRow += height + PAGE_GAP;
        FitToRows();
    }

private:
    void AddGroup(uint32_t title, size_t first, size_t count)
    {
        const int32_t top = m_nextRow, line = LineHeight() + 4, side = InnerWidth() / 4;
        for (const auto& slider : std::span(SLIDERS).subspan(first, count))
        {
            // Two lines stay free above the slider, for the group's title and the caption. With a
            // LineHeight of 12, line is 16, the slider starts 32 down and Draw puts the caption 14
            // above it, at 18.
            const int32_t y = m_nextRow + 2 * line;
            Add(GADGET_TYPE_TEXT, m_texts[slider.lowEnd], 0, Area(2 * PAGE_GAP, y));
            Add(GADGET_TYPE_TEXT, m_texts[slider.highEnd], 0, Area(3 * side + 2 * PAGE_GAP, y));
            Add(GADGET_TYPE_SLIDER, "", slider.item, Area(side, y, 2 * side + PAGE_GAP, LineHeight()),
                {.mark_height = 9, .mark_width = 14, .init_val = _IntBase.prefs.*slider.setting,
                 .min = slider.least, .max = 2000, .step = 50,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
            m_nextRow += 2 * line + 2;
        }
        m_nextRow += line + 4;
        // Added last, since the frame's height is known only once all of its rows are placed.
        Add(GADGET_TYPE_GROUP, m_texts[title], 0, Area(PAGE_GAP, top, InnerWidth(), m_nextRow - top));
        m_nextRow += PAGE_GAP;
    }

    void Draw() override
    {
        for (const auto& slider : SLIDERS)
        {
            char          time[64];
            const T_RPOS& place = Gadget(slider.item)->screen;
            StartPrinting(place.x, place.y - LineHeight() - 2);
            Print("%s: %s", m_texts[slider.caption], TimeUnit(_IntBase.prefs.*slider.setting * 1000u, time));
        }
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        for (const auto& slider : SLIDERS)
        {
            T_SLIDER* knob    = SliderOf(Gadget(slider.item));
            uint16_t& setting = _IntBase.prefs.*slider.setting;
            // The slider ends at 2000, so its value fits into 16 bits.
            if (item == slider.item)
                setting = static_cast<uint16_t>(knob->value);
            // Restores only the settings of this page, so other preferences changed in the
            // meantime are kept.
            if (item == ITEM_CANCEL)
                setting = m_before.*slider.setting;
            // The setting takes the usual value as it is, while the knob is held within its
            // slider: for keyRepeat the setting becomes 50 and the knob stands at 200.
            if (item == ITEM_DEFAULTS)
                knob->value = std::max<int32_t>(setting = slider.usual, slider.least);
        }
        if (item == ITEM_OK || item == ITEM_CANCEL)
            AskToClose();
        return 1;
    }

    cTool*                  m_panel;
    const cTexts            m_texts{"Prefs", "Keyboard"};
    const T_INTUITION_PREFS m_before = _IntBase.prefs;
};
}

void ShowKeyboardPage(cTool* panel)
{
    ShowPage<cKeyboardPage>(panel, panel);
}
