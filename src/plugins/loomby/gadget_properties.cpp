// The properties of one gadget. Every change shows on the page at once.
#include <algorithm>
#include <bit>
#include <functional>
#include <utility>

#include "intuition/intuition.h"
#include "picasso/texture/bank.h"
#include "plugins/loomby/page.h"

namespace
{
// A flag's check box has the number of its bit plus 1.
enum T_PROPERTY_ITEM : uint32_t
{
    // A flag in bit 31 has a bit width of 32, so the check boxes can take items 1 to 32. The other
    // items start above that, which lets OnItem tell a flag by its range alone.
    LAST_FLAG_ITEM = 32,
    // The text and number fields have no case in OnItem. Their edits are found by comparing
    // buffers in TakeFields, so the text rows can share ITEM_TEXT.
    ITEM_CURSOR = 160, ITEM_CODE, ITEM_ICON_BANK, ITEM_ICON, ITEM_TEXT, ITEM_MIN, ITEM_MAX, ITEM_STEP,
    ITEM_TEXT_EDITED_COLOUR = 169, ITEM_BACK_COLOUR, ITEM_EDIT_ACTIONS,
    ITEM_COMBO = 192,
};

// The order here is the order of the rows. An entry must be a single bit, because AddFlag makes
// its item from the bit width and OnItem shifts a 1 to get the flag back.
constexpr std::pair<uint32_t, const char*> FLAG_LABELS[] = {
    {GADGET_FLAGS_DISABLED, "Disabled"}, {GADGET_FLAGS_NO_DISPLAY, "Hide gadget"}, {GADGET_FLAGS_REPORT_DRAG, "Report drag"},
    {GADGET_FLAGS_SOLID, "Solid background"}, {GADGET_FLAGS_CURSOR, "Modify cursor"}, {GADGET_FLAGS_AUTOSIZE, "Auto size"},
    {GADGET_FLAGS_HORIZONTAL, "Horizontal"}, {GADGET_FLAGS_VERTICAL, "Vertical"}, {GADGET_FLAGS_LEFT_JUSTIFY, "Left justify"},
    {GADGET_FLAGS_HILIGHT, "Hilight"}, {GADGET_FLAGS_BOLD, "Bold"}, {GADGET_FLAGS_ITALICS, "Italics"}, {GADGET_FLAGS_PUSH, "Push button"},
    {GADGET_FLAGS_NO_BORDER, "No border"}, {GADGET_FLAGS_PUSHED, "Depressed"}, {GADGET_FLAGS_ICON, "Icon"}, {GADGET_FLAGS_SECRET, "Secret"},
    {GADGET_FLAGS_FROM_RIGHT, "Display from right"}, {GADGET_FLAGS_FROM_BOTTOM, "Display from bottom"}};

// Gives the mask that Open tests each label against. A type without a case gets 0, and so a dialog
// without check boxes.
uint32_t OfferedFlags(uint32_t type)
{
    constexpr uint32_t COMMON = GADGET_FLAGS_DISABLED | GADGET_FLAGS_NO_DISPLAY | GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_CURSOR
                              | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM;
    constexpr uint32_t STYLE = GADGET_FLAGS_BOLD | GADGET_FLAGS_ITALICS;
    // The masks build on each other: a flag added to COMMON reaches each type in the switch, one
    // added to LABEL also reaches the types that return FACE.
    constexpr uint32_t LABEL = COMMON | STYLE | GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_LEFT_JUSTIFY;
    constexpr uint32_t FACE  = LABEL | GADGET_FLAGS_SOLID | GADGET_FLAGS_HILIGHT | GADGET_FLAGS_ICON;
    switch (type)
    {
    case GADGET_TYPE_BUTTON:      return FACE | GADGET_FLAGS_PUSH | GADGET_FLAGS_PUSHED;
    case GADGET_TYPE_SLIDER:      return COMMON | GADGET_FLAGS_SOLID | GADGET_FLAGS_XY | GADGET_FLAGS_PUSHED;
    case GADGET_TYPE_CHECK_BOX:   return LABEL;
    case GADGET_TYPE_DROP_BOX:    return FACE;
    case GADGET_TYPE_TEXT:        return LABEL | GADGET_FLAGS_ICON;
    case GADGET_TYPE_LIST_BOX:    return COMMON | STYLE | GADGET_FLAGS_SOLID | GADGET_FLAGS_XY | GADGET_FLAGS_ICON;
    case GADGET_TYPE_GROUP:       return COMMON | STYLE | GADGET_FLAGS_LEFT_JUSTIFY | GADGET_FLAGS_HILIGHT;
    case GADGET_TYPE_STRING:      return LABEL | GADGET_FLAGS_SOLID | GADGET_FLAGS_SECRET;
    case GADGET_TYPE_RADIOBUTTON: return LABEL | GADGET_FLAGS_PUSHED;
    case GADGET_TYPE_COLOUR_FLAT: return COMMON | GADGET_FLAGS_ICON;
    case GADGET_TYPE_TREE:        return COMMON | STYLE | GADGET_FLAGS_SOLID;
    case GADGET_TYPE_SCROLLBAR:   return COMMON | GADGET_FLAGS_XY;
    default:                      return 0;
    }
}

// Edits the design of one gadget in place. Open builds the rows, then changes arrive in two ways:
// check boxes and colours through OnItem and OnMessage, typed text by polling from Draw. Both
// store the value in the design first and then call the page's Change, which shows the gadget and
// marks the page as modified.
class cGadgetProperties : public cDesignWindow
{
public:
    using cDesignWindow::cDesignWindow;

    // Adds the rows from top to bottom, with m_y as the running position, so the order of the
    // calls is the layout. If the dialog can't be opened, no row is added.
    void Open()
    {
        constexpr uint32_t NAMED[] = {GADGET_TYPE_BUTTON, GADGET_TYPE_CHECK_BOX, GADGET_TYPE_TEXT, GADGET_TYPE_GROUP,
                                      GADGET_TYPE_RADIOBUTTON};

        // Puts the pointer 64 in from the dialog's left and top edge: with the mouse at 200, 150
        // the area starts at 136, 86.
        const t_Window* page = m_page->Window();
        if (!OpenDialog("Properties for", Area(page->mouseX - 64, page->mouseY - 64, 320, 300), 0,
                        IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW))
            return;
        t_gadget* combo = AddCombo(ITEM_COMBO, Area(8, 8, Room().w - 16, Room().h - 16));
        if (std::ranges::count(NAMED, m_gadget->type) > 0)
            AddText("Gadget name", &m_gadget->name);
        if (m_gadget->type == GADGET_TYPE_SLIDER)
        {
            AddNumber("Slider min", ITEM_MIN, &m_gadget->min);
            AddNumber("Slider max", ITEM_MAX, &m_gadget->max);
            AddNumber("Slider step", ITEM_STEP, &m_gadget->step);
        }
        AddNumber("Gadget item code", ITEM_CODE, &m_gadget->itemCode);
        AddText("Hover text", &m_gadget->hoverText);
        AddColour("Text colour", ITEM_TEXT_EDITED_COLOUR);
        AddColour("background colour", ITEM_BACK_COLOUR);
        for (const auto& [flag, label] : FLAG_LABELS)
            if (OfferedFlags(m_gadget->type) & flag)
                AddFlag(flag, label);
        Add(GADGET_TYPE_BUTTON, "Gadget actions...", ITEM_EDIT_ACTIONS, NextRow(4, 0), {.flags = GADGET_FLAGS_AUTOSIZE});
        EndCombo(combo);
    }

private:
    static constexpr int32_t FIELD_X = 136, FIELD_WIDTH = 128, NUMBER_WIDTH = 64;

    // One string gadget and the value behind it. The gadget edits text, taken is what the design
    // got last, and a difference between the two means an edit that take has still to store.
    struct T_FIELD
    {
        char                                  text[512];
        std::string                           taken;
        std::function<void(const char* text)> take;
    };

    // The working copy of a colour. The swatch and the colour selector get pointers to rgb and
    // hsi, while the design keeps the packed form.
    struct T_EDITED_COLOUR
    {
        T_RGBA   rgb;
        T_HSIA   hsi;
        // The packed colour from when the dialog was opened, put back when the selector is
        // cancelled.
        uint32_t atStart;
    };

    // --- The rows

    T_RPOS NextRow(int32_t x, int32_t width) { return Area(x, std::exchange(m_y, m_y + DIALOG_LINE), width); }
    // Uses m_y without moving it on, so it has to come before the field, whose NextRow then takes
    // the same line and steps to the next.
    void   AddLabel(const char* label) { Add(GADGET_TYPE_TEXT, label, 0, Area(4, m_y + 1), {.flags = GADGET_FLAGS_BOLD}); }

    t_gadget* AddField(uint32_t item, int32_t width, const std::string& text, std::function<void(const char*)> take)
    {
        constexpr int32_t MOST_CHARACTERS = 120;

        T_FIELD& field = m_fields.emplace_back();
        snprintf(field.text, sizeof(field.text), "%s", text.c_str());
        // Copied from the buffer and not from the parameter: a text cut to 511 characters would
        // otherwise count as an edit at the first Draw.
        field.taken = field.text;
        field.take  = std::move(take);
        return Add(GADGET_TYPE_STRING, "String Gad", item, NextRow(FIELD_X, width),
                   {.max = MOST_CHARACTERS, .type_data = field.text, .data_size = sizeof(field.text)});
    }

    // Shows the value escaped and unescapes what comes back, so the design holds the plain text.
    // The pointer is kept in the field, so the string must outlive the dialog.
    void AddText(const char* label, std::string* value)
    {
        AddLabel(label);
        AddField(ITEM_TEXT, FIELD_WIDTH, PageEscape(*value), [value](const char* text) { *value = PageUnescape(text); });
    }

    // Reads the digits at the start of the text: "12ab" gives 12, and an empty field gives 0.
    template <class T>
    t_gadget* AddNumber(const char* label, uint32_t item, T* value)
    {
        AddLabel(label);
        return AddField(item, NUMBER_WIDTH, std::to_string(*value), [value](const char* text) { *value = T(strtoll(text, nullptr, 10)); });
    }

    // The comparison serves as the index: 0 is the background, 1 the text. PackedOf uses the same
    // rule on the design's array, so the two must stay alike.
    T_EDITED_COLOUR& ColourOf(uint32_t item) { return m_colours[item == ITEM_TEXT_EDITED_COLOUR]; }
    uint32_t& PackedOf(uint32_t item) { return m_gadget->colour[item == ITEM_TEXT_EDITED_COLOUR]; }

    // Changes only the working copy. The design follows when TakeColour is called.
    void SetColour(uint32_t item, uint32_t packed)
    {
        IntToRGBA(packed, &ColourOf(item).rgb);
        RGBToHSI(&ColourOf(item).rgb, &ColourOf(item).hsi);
    }

    void AddColour(const char* label, uint32_t item)
    {
        // The inner assignment keeps the design's colour for a cancel before it is unpacked into
        // the working copy.
        SetColour(item, ColourOf(item).atStart = PackedOf(item));
        T_COLOUR_GADGET colour = {.rgb = &ColourOf(item).rgb, .hsi = &ColourOf(item).hsi};
        AddLabel(label);
        T_RPOS area = NextRow(FIELD_X, 32);
        // Four less than a line leaves a gap between the swatches of neighbouring rows.
        area.h      = int16_t(DIALOG_LINE - 4);
        Add(GADGET_TYPE_COLOUR_FLAT, "Colour", item, area, {.action = ACT_LMOUSE_UP | ACT_LMOUSE_DROP, .type_data = &colour});
    }

    // A page file names no icon bank, so the two gadgets for the icon only show what the designer uses.
    void AddFlag(uint32_t flag, const char* label)
    {
        // The bit width numbers the item: flag 8 has width 4 and becomes item 4, and OnItem gets 8
        // back from 1 << 3.
        AddCheck(label, uint32_t(std::bit_width(flag)), 4, m_y, m_gadget->flags & flag);
        if (flag == GADGET_FLAGS_CURSOR)
        {
            // The number field shares the line of the check box, hence the empty label. AddNumber
            // has already moved m_y on, so the branch returns before the step at the end.
            m_cursor = AddNumber("", ITEM_CURSOR, &m_gadget->cursor);
            SetBits(&m_cursor->flags, GADGET_FLAGS_DISABLED, !(m_gadget->flags & flag));
            return;
        }
        // Without a bank only the check box is made.
        if (const T_TEXTURE_BANK* bank = m_gadget->live->iconBank; flag == GADGET_FLAGS_ICON && bank)
        {
            Add(GADGET_TYPE_BUTTON, bank->name, ITEM_ICON_BANK, Area(72, m_y), {.flags = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_DISABLED});
            Add(GADGET_TYPE_SCROLLBAR, "icon index scroll bar", ITEM_ICON, Area(184, m_y, 80),
                {.max = int32_t(bank->textures.count), .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_DISABLED});
        }
        m_y += DIALOG_LINE;
    }

    // --- Changes

    void TakeFields()
    {
        for (T_FIELD& field : m_fields)
        {
            // Compares the contents, so polling costs little and an untouched field never marks
            // the page as modified.
            if (field.taken == field.text)
                continue;
            field.take(field.text);
            field.taken = field.text;
            m_page->Change(m_gadget);
            // Done after any field, since the one just taken may have been the name.
            SetWindowSubTitle(Window(), m_gadget->name.c_str());
        }
    }

    // Polling at each draw is what makes typed text show on the page at once.
    void Draw() override { TakeFields(); }

    void OnClosed() override
    {
        // Takes an edit that no Draw has seen yet. When the page itself has closed, there is no
        // window left for Change to show the gadget in.
        if (m_page->IsOpen())
            TakeFields();
    }

    void TakeColour(uint32_t item)
    {
        const uint32_t packed = GetConstantTRGBA(&ColourOf(item).rgb);
        // The exchange stores the colour and compares it with the old one, so an equal colour
        // leaves the page unmodified.
        if (std::exchange(PackedOf(item), packed) != packed)
            m_page->Change(m_gadget);
    }

    void EditColour(uint32_t item)
    {
        // The item goes along as the id, by which OnMessage knows the colour that the selector's
        // messages are about.
        const T_COLOURSEL_INIT init = {.owner = Window(), .colour = &ColourOf(item).rgb, .hsi = &ColourOf(item).hsi, .channel = CHANNEL_HUE,
                                       .id = item, .title = item == ITEM_TEXT_EDITED_COLOUR ? "Set text colour" : "Set back colour"};
        if (t_Window* selector = AddColourSelector(&init))
            SetWindowSubTitle(selector, m_gadget->name.c_str());
    }

    void SetFlag(uint32_t flag, bool on)
    {
        SetBits(&m_gadget->flags, flag, on);
        m_page->Change(m_gadget);
        // m_cursor is set here, because the check box that leads to this flag is made together
        // with the field.
        if (flag == GADGET_FLAGS_CURSOR)
            SetBits(&m_cursor->flags, GADGET_FLAGS_DISABLED, !on);
        // Only switching it on fits the gadget to its text. Switching it off leaves the size as it
        // is.
        if (flag == GADGET_FLAGS_AUTOSIZE && on)
            m_page->SizeToText(m_gadget);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // A key message goes to the base class even if its item number equals that of a colour.
        if (message == ACT_KEY || (item != ITEM_TEXT_EDITED_COLOUR && item != ITEM_BACK_COLOUR))
            return cDesignWindow::OnMessage(item, message, data);
        // The old colour is put back first, so that TakeColour below writes it into the design
        // like any other change.
        if (message == ACT_REQUESTER_CANCEL)
            SetColour(item, ColourOf(item).atStart);
        TakeColour(item);
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override
    {
        if (item >= 1 && item <= LAST_FLAG_ITEM)
            SetFlag(1u << (item - 1), static_cast<const t_gadget*>(data)->value != 0);
        else if (item == ITEM_TEXT_EDITED_COLOUR || item == ITEM_BACK_COLOUR)
            action == ACT_LMOUSE_DROP ? TakeColour(item) : EditColour(item);
        else if (item == ITEM_EDIT_ACTIONS)
            PageActionEditor(m_page, m_gadget);
        return 1;
    }

    // A list, because its elements stay where they are when more are added: the gadgets hold
    // pointers to the text buffers.
    std::list<T_FIELD> m_fields;
    T_EDITED_COLOUR           m_colours[2] = {};       // as the design has them: background, text
    t_gadget*          m_cursor = nullptr;
    int32_t            m_y = 4;
};
}

void PagePropertiesWindow(cPage* page, T_DESIGN* gadget)
{
    // A gadget has one dialog at most. Asking again brings the open one forward.
    if (!ActivateChild<cGadgetProperties>(page->Window(), gadget))
        (new cGadgetProperties(page, gadget))->Open();
}
