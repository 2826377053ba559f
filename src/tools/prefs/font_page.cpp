// The four fonts of the interface, and the scale of all.
#include <cmath>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/frame/font_choice.h"
#include "tools/prefs/pages.h"

namespace
{
// Edits the scale and four font slots of _IntBase.prefs in place. A double click in the slot list
// opens a font chooser that carries the slot number, and the chooser's messages come back to
// OnMessage with that number. A new font and a new scale both end in SendFontChangedMessage, after
// which this page object must no longer be used. The slot number ties everything together: SLOTS,
// the list rows and the texts from TEXT_FIRST_SLOT on must keep one order.
enum T_FONT_TEXT : uint32_t { TEXT_NAME, TEXT_HEIGHT, TEXT_BASE, TEXT_TITLE, TEXT_DETAILS, TEXT_HOVER, TEXT_FIRST_SLOT };
enum T_FONT_ITEM : uint32_t { ITEM_SLOTS = 1, ITEM_SCALE };

constexpr T_FONT* T_INTUITION_PREFS::* SLOTS[] = {&T_INTUITION_PREFS::menuFont, &T_INTUITION_PREFS::titleFont,
                                                  &T_INTUITION_PREFS::gadgetFont,
                                                  &T_INTUITION_PREFS::hoverFont};
// Must stay ascending, because Open searches it with lower_bound.
constexpr float SCALES[] = {1.0f, 1.25f, 1.5f, 2.0f, 2.25f, 2.5f, 3.0f};

void SetFont(T_FONT*& font, const char* name)
{
    ChangeFont(font, name);
    // Set again whichever slot changed, so the active font is the gadget font even after, say,
    // only the menu font was replaced.
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
}

class cFontPage : public cToolPage
{
public:
    explicit cFontPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        constexpr int16_t ICON_FONTS = 2;

        if (!OpenPage(m_panel, m_texts[TEXT_TITLE], PAGE_FONT, {16, 16, 260, 200}, ICON_FONTS, IDCMP_REQUESTER_PREVIEW))
            return;

        // At the top, where it is still in reach when all has grown.
        t_gadget* scale = AddRow(GADGET_TYPE_DROP_BOX, "Scale", ITEM_SCALE);
        for (const float factor : SCALES)
            AddEntry(scale, Formatted("%d%%", static_cast<int>(factor * 100)).c_str());
        // Picks the first factor not below the current scale: 1.5 gives entry 2, and so does a
        // stored 1.3 that is not in the table.
        UpdateDropBox(scale, static_cast<int32_t>(std::ranges::lower_bound(SCALES, _IntBase.prefs.globalScale) - SCALES));

        t_gadget* list = AddRow(GADGET_TYPE_LIST_BOX, "Fonts", ITEM_SLOTS,
                                {.action = ACT_LMOUSE_DBL, .hover_text = m_texts[TEXT_HOVER]}, 6 * LineHeight());
        for (uint32_t slot = 0; slot < std::size(SLOTS); ++slot)
            AddEntry(list, m_texts[TEXT_FIRST_SLOT + slot]);
        m_details = AddRow(GADGET_TYPE_GROUP, m_texts[TEXT_DETAILS], 0, {.flags = GADGET_FLAGS_BOLD}, 5 * LineHeight());
        FitToRows();
    }

private:
    // Keeps the index within SLOTS: a current of -1, with nothing chosen, becomes slot 0, and
    // anything past the end becomes slot 3.
    uint32_t ChosenSlot() const { return std::min<uint32_t>(std::max(ListBoxOf(Gadget(ITEM_SLOTS))->current, 0), std::size(SLOTS) - 1); }

    void Draw() override
    {
        const T_FONT* font = _IntBase.prefs.*SLOTS[ChosenSlot()];
        StartPrinting(m_details->screen.x + PAGE_GAP, m_details->screen.y + LineHeight() + 4);
        Print("%s\n", m_texts.With(TEXT_NAME, font->name).c_str());
        Print("%s\n", m_texts.With(TEXT_HEIGHT, std::to_string(GetFontHeight(font))).c_str());
        // Rounded to the nearest whole: a base of 13 at a scale of 1.25 is 16.25 and shows as 16.
        const long base = std::lround(static_cast<float>(font->base) * _IntBase.prefs.globalScale);
        Print("%s\n", m_texts.With(TEXT_BASE, std::to_string(base)).c_str());
    }

    void ChooseFont(uint32_t slot, const char* name)
    {
        // Copied to a local because m_panel goes away with this page when the message below is
        // sent.
        cTool* panel = m_panel;
        SetFont(_IntBase.prefs.*SLOTS[slot], name);
        SendFontChangedMessage(_IntBase.displayHandlers);       // another page takes the place of this one
        // The new page starts with its own selection, so the slot just changed is chosen again
        // there, found through the panel's window.
        for (const cFontPage* page : ToolsIn<cFontPage>(panel->Window()->children))
            SetListBoxEntry(page->Gadget(ITEM_SLOTS), static_cast<int32_t>(slot));
    }

    uint32_t OnMessage(uint32_t slot, uint32_t message, void*) override
    {
        T_FONTSEL* selector = FontChoiceOf(Window());
        if (!selector || (message != ACT_REQUESTER_PREVIEW && message != ACT_REQUESTER_OK))
            return 0;
        // A preview loads the font too, but only OK puts it into the slot. If loading fails, the
        // slot keeps its font.
        if (const T_FONT* font = LoadFontFromSelector(selector, false); font && message == ACT_REQUESTER_OK)
            ChooseFont(slot, font->name);
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_SLOTS)
            OpenFontChoice(Window(), ChosenSlot(), FillIn("Choose %s", m_texts[TEXT_FIRST_SLOT + ChosenSlot()]).c_str());
        if (item != ITEM_SCALE)
            return 1;
        // A negative current turns into a huge size_t here, so the one comparison below also
        // catches it and falls back to 1.0.
        const auto chosen          = static_cast<size_t>(DropBoxOf(Gadget(ITEM_SCALE))->current);
        _IntBase.prefs.globalScale = chosen < std::size(SCALES) ? SCALES[chosen] : 1.0f;
        SetFontScale(_IntBase.prefs.globalScale);
        SendFontChangedMessage(_IntBase.displayHandlers);
        return 1;
    }

    cTool*       m_panel;
    const cTexts m_texts{"Prefs", "Font"};
    t_gadget*    m_details = nullptr;
};
}

void ResetFonts()
{
    // Unlike ChooseFont, this sends no font-changed message, and it leaves the scale as it is.
    for (const auto slot : SLOTS)
        SetFont(_IntBase.prefs.*slot, DEFAULT_FONT);
}

void ShowFontPage(cTool* panel)
{
    ShowPage<cFontPage>(panel, panel);
}
