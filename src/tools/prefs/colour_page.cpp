// The colour scheme.
#include "intuition/intuition.h"
#include "tools/prefs/pages.h"

// --- Windows and gadgets have copied their colours when they were made

static T_WINCOLOURS s_before;       // during ShowNewColours

// Gives a copied colour its new value if it equals the old value of one of the slots. The alpha
// bits are left out of the comparison. A colour that matches none is taken as the owner's own and
// stays.
static void Follow(uint32_t* colour, std::initializer_list<T_COLOUR_SLOT> slots)
{
    for (const T_COLOUR_SLOT slot : slots)
        if (((*colour ^ s_before.colour[slot]) & ~ALPHA_OPAQUE) == 0)
        {
            *colour = SchemeColour(slot);
            // Without this the new value could match the old one of a later slot and be replaced
            // again. If two slots had the same old colour, the first in the list wins.
            return;
        }
}

static void FollowInGadget(t_Window*, t_gadget* gadget)
{
    // It shows a colour that is being edited, as on the page below, and that mustn't change
    // because it happens to equal an old scheme colour.
    if (gadget->gadgetType == GADGET_TYPE_COLOUR_FLAT)
        return;
    Follow(&gadget->colour[0], {COLOUR_WORK_AREA, COLOUR_SYSTEM_AREA});
    Follow(&gadget->colour[1], {COLOUR_WORK_TEXT});
    Follow(&gadget->colour[2], {COLOUR_MENU_TEXTHI});
    Follow(&gadget->colour[3], {COLOUR_MENU_HI});
}

// The game has colours of its own.
static void FollowInWindows(const t_List& windows)
{
    for (t_Window* window : NodesOf<t_Window>(windows))
    {
        // Concerns top windows only, as a child has a parent. A window left out here takes its
        // children with it, since the recursion below is skipped.
        if (!window->parent && !cToolWindow::Of(window) && window != CurrentScreen()->windowHandler->taskBar)
            continue;
        // The second slot is for windows such as the control panel, which takes its background
        // from it.
        Follow(&window->background, {COLOUR_SYSTEM_AREA, COLOUR_MENU_TEXTAPPLICATIONBACK});
        if (T_TITLEBAR_HANDLER* title = FindTitleBar(window))
            Follow(&title->activeColour, {COLOUR_TITLE_ACTIVE});
        if (window->gadgets)
            ApplyToAllGadgets(window, FollowInGadget);
        FollowInWindows(window->children);
    }
}

// To be called after the scheme has changed, with a copy made before: the copy finds the colours
// to replace, and the present scheme gives the new ones.
void ShowNewColours(const T_WINCOLOURS& before)
{
    // Kept outside, because FollowInGadget is a callback and has no parameter for it.
    s_before = before;
    FollowInWindows(TopWindows());
}

namespace
{
// Numbers of texts. The slots' names begin at TEXT_FIRST_SLOT, so slot 3 has text 4, and the texts
// for the defaults go on at 21.
enum T_COLOUR_TEXT : uint32_t { TEXT_DEFAULTS, TEXT_FIRST_SLOT, TEXT_DEFAULTS_TITLE = 21, TEXT_DEFAULTS_QUESTION, TEXT_TITLE };
enum T_COLOUR_ITEM : uint32_t { ITEM_LIST = 1, ITEM_SWATCH, ITEM_DEFAULTS, ITEM_IMPORT };

constexpr int16_t ICON_COLOURS = 1;

// Lists the recent sessions; a double click takes over the colours of one.
class cImportColours : public cToolPage
{
public:
    explicit cImportColours(cToolWindow* page) : m_page(page) {}

    void Open()
    {
        const T_RPOS& beside = m_page->Window()->rect;
        // Not clipped to its parent, since it lies to the right of the page and would be cut off
        // there.
        if (!OpenPage(m_page, "Import Colours", 0, Area(beside.x + beside.w, beside.y, 172, 256), ICON_COLOURS, 0,
                      PAGE_FLAGS & ~WF_CLIP_PARENT))
            return;
        t_gadget* list = AddRow(GADGET_TYPE_LIST_BOX, "Sessions", ITEM_LIST, {.action = ACT_LMOUSE_DBL}, Window()->user.h - 2 * PAGE_GAP);
        RefreshListBoxEntries(&_SessionBase.recentSessions, list);
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        const T_LISTBOX_ENTRY* session = item == ITEM_LIST ? GetListBoxCurrentEntry(Gadget(ITEM_LIST)) : nullptr;
        if (!session)
            return 0;
        const T_WINCOLOURS before = _IntBase.prefs.colours;
        ReadColourScheme(session->name);
        ShowNewColours(before);
        return 1;
    }

    cToolWindow* m_page;
};

// Edits the scheme one slot at a time. The preferences hold a packed value for each slot, while
// the selector and the swatch work on the RGB and HSI in m_colours. Store carries an edit to the
// preferences, and Load brings a value back.
class cColourPage : public cToolPage
{
public:
    explicit cColourPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        if (!OpenPage(m_panel, m_texts[TEXT_TITLE], PAGE_COLOUR, {8, 8, 220, 256}, ICON_COLOURS,
                      IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW | IDCMP_REQUESTER_TERMINATE))
            return;
        m_list = AddRow(GADGET_TYPE_LIST_BOX, "List Box", ITEM_LIST,
                        {.flags = GADGET_FLAGS_ICON, .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL},
                        14 * LineHeight());
        // Added in the order of the slots: Choose and Draw take an entry's position as its slot.
        for (uint32_t slot = 0; slot < COLOUR_SLOTS; ++slot)
            AddEntry(m_list, m_texts[TEXT_FIRST_SLOT + slot], nullptr, NO_ICON);
        T_COLOUR_GADGET colour = {&m_colours[0].rgb, &m_colours[0].hsi};
        m_swatch               = AddRow(GADGET_TYPE_COLOUR_FLAT, "Colour", ITEM_SWATCH, {.type_data = &colour}, 16);
        AddRow(GADGET_TYPE_BUTTON, m_texts[TEXT_DEFAULTS], ITEM_DEFAULTS, {.flags = GADGET_FLAGS_AUTOSIZE});
        AddRow(GADGET_TYPE_BUTTON, "Import...", ITEM_IMPORT, {.flags = GADGET_FLAGS_AUTOSIZE});
        FitToRows();
        // Comes last, as it needs the swatch's data.
        Choose(0);
    }

private:
    struct T_EDITED
    {
        T_RGBA   rgb;
        T_HSIA   hsi;
        uint32_t shown;     // the slot's value that these two were made from
        uint32_t chosen;    // what a cancel brings back
    };

    void Load(uint32_t slot)
    {
        T_EDITED& edited = m_colours[slot];
        edited.shown     = _IntBase.prefs.colours.colour[slot];
        IntToRGBA(edited.shown, &edited.rgb);
        RGBToHSI(&edited.rgb, &edited.hsi);
    }

    void Choose(uint32_t slot)
    {
        m_slot = std::min(slot, COLOUR_SLOTS - 1u);
        Load(m_slot);
        auto* swatch = static_cast<T_COLOUR_GADGET*>(m_swatch->data);
        // The swatch points straight into m_colours, so whatever is written through it is already
        // in the edited slot.
        swatch->rgb  = &m_colours[m_slot].rgb;
        swatch->hsi  = &m_colours[m_slot].hsi;
    }

    void Store(uint32_t slot, uint32_t colour)
    {
        const T_WINCOLOURS before           = _IntBase.prefs.colours;
        // Setting shown as well keeps Draw from loading the slot again. That would rebuild the HSI
        // from the packed value, and a grey has no hue to get back.
        _IntBase.prefs.colours.colour[slot] = m_colours[slot].shown = colour;
        ShowNewColours(before);
    }

    void PrefsOpenColourSelector()
    {
        T_EDITED&              edited = m_colours[m_slot];
        // The slot is the selector's id, so its answers reach the right colour even if another
        // slot is chosen in the meantime.
        const T_COLOURSEL_INIT init   = {Window(), &edited.rgb, &edited.hsi, CHANNEL_HUE, m_slot,
                                         m_texts[TEXT_FIRST_SLOT + m_slot], nullptr};
        if (AddColourSelector(&init))
            edited.chosen = edited.shown;
    }

    // Others change the scheme too: the import, the panel's reset, a colour dropped on the desktop.
    void Draw() override
    {
        uint32_t slot = 0;
        for (T_LISTBOX_ENTRY* entry : ListBoxOf(m_list)->entries)
            entry->colour = _IntBase.prefs.colours.colour[slot++] | ALPHA_OPAQUE;
        // A difference means that the change didn't come through Store. Only the chosen slot is
        // checked; the others are loaded when they are chosen.
        if (m_colours[m_slot].shown != _IntBase.prefs.colours.colour[m_slot])
            Load(m_slot);
    }

    uint32_t OnMessage(uint32_t slot, uint32_t message, void*) override
    {
        if (slot >= COLOUR_SLOTS)
            return 0;
        if (message == ACT_REQUESTER_OK || message == ACT_REQUESTER_PREVIEW)
            Store(slot, GetConstantTRGBA(&m_colours[slot].rgb));
        if (message == ACT_REQUESTER_CANCEL || message == ACT_REQUESTER_TERMINATE)
        {
            Store(slot, m_colours[slot].chosen);
            // Store brings back only the packed value and shown. RGB and HSI would keep the
            // cancelled colour, and Draw would see no difference.
            Load(slot);
        }
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        // Comes first, so that a double click opens the selector for the entry just clicked. A
        // negative current entry counts as the first.
        if (item == ITEM_LIST)
            Choose(static_cast<uint32_t>(std::max(ListBoxOf(m_list)->current, 0)));
        // The dropped colour is already in m_colours and only has to be stored.
        if (item == ITEM_SWATCH && action == ACT_LMOUSE_DROP)
            Store(m_slot, GetConstantTRGBA(&m_colours[m_slot].rgb));
        else if (item == ITEM_SWATCH || (item == ITEM_LIST && action == ACT_LMOUSE_DBL))
            PrefsOpenColourSelector();
        if (item == ITEM_IMPORT)
            ShowPage<cImportColours>(this, this);
        if (item == ITEM_DEFAULTS &&
            Ask(m_texts[TEXT_DEFAULTS_TITLE], m_texts[TEXT_DEFAULTS_QUESTION], BOX_YES_NO | BOX_ICON_QUESTION) == ACT_REQUESTER_OK)
        {
            // m_colours isn't touched here: Draw notices the new value of the chosen slot.
            const T_WINCOLOURS before = _IntBase.prefs.colours;
            InitDefaultColourScheme(&_IntBase.prefs.colours);
            ShowNewColours(before);
        }
        return 1;
    }

    cTool*       m_panel;
    const cTexts m_texts{"Prefs", "Colour"};
    t_gadget*    m_list   = nullptr;
    t_gadget*    m_swatch = nullptr;
    uint32_t     m_slot   = 0;
    T_EDITED     m_colours[COLOUR_SLOTS] = {};
};
}

void ShowColourPage(cTool* panel)
{
    ShowPage<cColourPage>(panel, panel);
}
