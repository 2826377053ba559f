// The properties of a page's window: its flags and name, the messages that it handles, and its source file.
#include <algorithm>
#include <sstream>

#include "host/files/files.h"
#include "intuition/intuition.h"
#include "intuition/window/stored_place.h"
#include "plugins/loomby/page.h"

namespace
{
// Shared by the two dialogs with a combo, so their own items start at 2.
constexpr uint32_t ITEM_COMBO = 1;

// Closed by its button, it opens at the same place the next time.
class cPlacedWindow : public cDesignWindow
{
public:
    // The place belongs to the configuration and is written through this pointer, so it must
    // outlive the window.
    cPlacedWindow(cPage* page, T_RPOS* stored) : cDesignWindow(page), m_stored(stored) {}

protected:
    bool OpenPlaced(const char* title, int32_t width, int32_t height, uint32_t flags = 0, uint32_t mask = 0)
    {
        // A place without a size counts as not stored yet, and the window then opens at 32, 32.
        const bool isStored = m_stored->w > 0 && m_stored->h > 0;
        if (!OpenDialog(title, isStored ? Area(m_stored->x, m_stored->y, width, height) : Area(32, 32, width, height), flags, mask))
            return false;
        // The stored size is used only for windows that can be resized; the others take just the
        // position and keep the size asked for.
        if (isStored && (flags & WF_RESIZE))
            SizeWindow(Window(), m_stored->w, m_stored->h);
        // A stored place may lie outside the present screen.
        BringOntoScreen(Window());
        return true;
    }

    // The rectangle has to be read before RemoveWindow takes the window away.
    void OnTerminate() override
    {
        *m_stored = Window()->rect;
        RemoveWindow(Window());
    }

private:
    T_RPOS* m_stored;
};

// Shows the page's message mask as a list of check boxes. The order of MessageMaskNames gives both
// the row and the item number, and OnItem goes back from the number to the bit.
class cMessageControl : public cPlacedWindow
{
public:
    explicit cMessageControl(cPage* page) : cPlacedWindow(page, &page->Loomby()->config.messagesPlace) {}

    void Open()
    {
        if (!OpenPlaced("Window Message control", 340, 200, WF_RESIZE, IDCMP_WINDOW_RESIZE))
            return;
        m_combo = AddCombo(ITEM_COMBO, Room());
        for (uint32_t i = 0; i < MessageMaskNames.size(); ++i)
        {
            std::string label(MessageMaskNames[i].name);
            // Keeps the first letter: IDCMP_TERMINATE is shown as Idcmp_terminate.
            ToLower(label.data() + 1);
            AddCheck(label.c_str(), FIRST_MESSAGE + i, 8, 8 + int32_t(i) * DIALOG_LINE,
                     m_page->design.mask & MessageMaskNames[i].value);
        }
        EndCombo(m_combo);
    }

private:
    static constexpr uint32_t FIRST_MESSAGE = 2;

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // The combo follows the window's size, and the base class still gets the message.
        if (message == ACT_WINDOW_RESIZE)
            Place(m_combo, Room());
        return cDesignWindow::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void* data) override
    {
        // The subtraction is unsigned, so items 0 and 1 wrap to huge numbers and fail the same
        // test as those above the range. Item 1 is the combo itself.
        if (item - FIRST_MESSAGE >= MessageMaskNames.size())
            return 0;
        // Set or cleared by the state of the box and not toggled, so a repeated message does no
        // harm.
        SetBits(&m_page->design.mask, MessageMaskNames[item - FIRST_MESSAGE].value, static_cast<const t_gadget*>(data)->value != 0);
        m_page->Change();
        return 1;
    }

    t_gadget* m_combo = nullptr;
};

class cSourceInfo : public cDesignWindow
{
public:
    using cDesignWindow::cDesignWindow;

    void Open()
    {
        if (!OpenDialog("Source File information", {176, 239, 562, 293}, WF_MINIMISE | WF_MAXIMISE | WF_RESIZE, IDCMP_WINDOW_RESIZE))
            return;
        Add(GADGET_TYPE_TEXT, ("Filename: " + NameOf(m_page->Path())).c_str(), 0, Area(12, 8), {.flags = GADGET_FLAGS_FROM_BOTTOM});
        Add(GADGET_TYPE_BUTTON, "Ok", OK, Area(10, 5, 48),
            {.flags = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM});
        t_gadget* list = Add(GADGET_TYPE_LIST_BOX, "My Listbox", LIST, ListArea());

        // The file is read once, at opening, so later saves do not show in an open list. Carriage
        // returns are taken out first, since getline splits at line feeds alone and would leave
        // them at the line ends.
        std::vector<uint8_t> bytes;
        ReadWholeFile(m_page->Path().c_str(), &bytes);
        std::erase(bytes, '\r');
        std::istringstream lines(std::string(bytes.begin(), bytes.end()));
        for (std::string line; std::getline(lines, line);)
            AddEntry(list, line.c_str());
    }

private:
    enum : uint32_t { LIST = 1, OK };

    // Used for opening and for resizing, so the margins stay the same: a room of 300 by 200 gives
    // a list of 280 by 162.
    T_RPOS ListArea() const { return Area(10, 9, Room().w - 20, Room().h - 38); }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message == ACT_WINDOW_RESIZE)
            Place(Gadget(LIST), ListArea());
        return cDesignWindow::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Closing is asked for, not done on the spot, as this runs inside a message of the same
        // window.
        if (item == OK)
            AskToClose();
        return 1;
    }
};

struct T_FLAG_BOX
{
    const char* label;
    uint32_t    item;
    uint32_t    flag;
    // Boxes that need another flag are set further in.
    int32_t     x;
    uint32_t    needs = 0;      // the flag without which it is disabled
};

// The order is that of the rows, and m_boxes runs parallel to it. Item numbers must differ from
// each other, from the combo's 1 and from the buttons and the name, which start at 20.
constexpr T_FLAG_BOX FLAG_BOXES[] = {
    {"Window as Backdrop", 2, WF_BACKDROP, 4},
    {"Open FullScreen", 5, WF_OPEN_FULLSCREEN, 4},
    {"Title Bar", 12, WF_TITLE, 4},
    {"Minimise Gadget", 6, WF_MINIMISE, 12, WF_TITLE},
    {"Maximise Gadget", 7, WF_MAXIMISE, 12, WF_TITLE},
    {"Close Gadget", 8, WF_CLOSE, 12, WF_TITLE},
    {"Move Allowed", 13, WF_MOVE, 12, WF_TITLE},
    {"Always in front", 14, WF_IN_FRONT, 12, WF_TITLE},
    {"Let user modify", 15, WF_IN_FRONT_MODIFY, 20, WF_TITLE},
    {"Border", 10, WF_BORDER, 4},
    {"Resize allowed", 11, WF_RESIZE, 12, WF_BORDER},
    {"AltF4 Closes window", 16, WF_ALTF4, 4},
    {"Clear ZBuffer", 17, WF_CLEAR_ZBUFFER, 4},
    {"See through", 18, WF_SEETHROUGH, 4},
    {"No background", 19, WF_NO_BACK, 4},
};

// Changes go straight into the page's design, without a button to confirm them. Check boxes act
// through OnItem; the name is compared with m_taken at each draw and at closing.
class cWindowProperties : public cPlacedWindow
{
public:
    explicit cWindowProperties(cPage* page) : cPlacedWindow(page, &page->Loomby()->config.propertiesPlace) {}

    void Open()
    {
        constexpr int32_t WIDTH = 200, FLAGS_HEIGHT = 150;

        if (!OpenPlaced("Properties for ", WIDTH, 300))
            return;
        constexpr int32_t line = DIALOG_LINE;
        Add(GADGET_TYPE_TEXT, "Window Flags", 0, Area(8, 8), {.flags = GADGET_FLAGS_BOLD});
        t_gadget* combo = AddCombo(ITEM_COMBO, Area(8, line + 8, WIDTH, FLAGS_HEIGHT));
        // The row is the number of boxes made so far, read before push_back adds this one: the
        // first stands at 4, the second one line below.
        for (const T_FLAG_BOX& box : FLAG_BOXES)
            m_boxes.push_back(AddCheck(box.label, box.item, box.x, 4 + int32_t(m_boxes.size()) * line, m_page->design.flags & box.flag));
        EndCombo(combo);
        Enable();

        const int32_t y = line + FLAGS_HEIGHT + 14;
        snprintf(m_name, sizeof(m_name), "%s", m_page->design.name.c_str());
        // Taken from the buffer, not from the design: a name too long for the buffer is cut, and
        // comparing with the full one would look like an edit.
        m_taken = m_name;
        Add(GADGET_TYPE_TEXT, "Window Name", 0, Area(8, y), {.flags = GADGET_FLAGS_BOLD});
        // The gadget gets m_name itself as its text, so the buffer has to live as long as the
        // window.
        Add(GADGET_TYPE_STRING, "Window name string", NAME, Area(8, y + line, WIDTH),
            {.max = 127, .type_data = m_name, .data_size = sizeof(m_name)});
        Add(GADGET_TYPE_BUTTON, "Set Idcmp", MESSAGES, Area(8, y + 2 * line + 4, 96, line));
        Add(GADGET_TYPE_BUTTON, "Source file...", SOURCE, Area(WIDTH - 88, y + 2 * line + 4, 96, line));
        // The height depends on the rows above, so the 300 given at opening is replaced here.
        SetUserSize(WIDTH + 16, y + 3 * line + 12);
    }

private:
    enum : uint32_t { SOURCE = 20, MESSAGES, NAME };

    void Enable()
    {
        // A box that needs nothing compares 0 with 0 and stays enabled. Without WF_TITLE the six
        // boxes that need it are disabled, but their bits in the design stay and count again once
        // the title is back.
        for (size_t i = 0; i < m_boxes.size(); ++i)
            SetBits(&m_boxes[i]->flags, GADGET_FLAGS_DISABLED, (m_page->design.flags & FLAG_BOXES[i].needs) != FLAG_BOXES[i].needs);
    }

    void TakeName()
    {
        // Unchanged text ends here, so drawing does not mark the page as changed. After the page
        // has closed there is no design to update.
        if (m_taken == m_name || !m_page->IsOpen())
            return;
        m_page->design.name = m_name;
        // Noted before ChangeWindow, so that a draw caused by it finds nothing new to take.
        m_taken             = m_name;
        m_page->ChangeWindow();
    }

    void Draw() override
    {
        // Typing sends nothing that OnItem handles for the name, so each draw looks for new text.
        TakeName();
        SetBits(&Gadget(SOURCE)->flags, GADGET_FLAGS_DISABLED, !m_page->HasFile());
    }

    // Picks up what was typed since the last draw.
    void OnClosed() override { TakeName(); }

    uint32_t OnItem(uint32_t item, uint32_t, void* data) override
    {
        // Items found in the table are flags; the rest are the buttons. For those a new window is
        // made only if the page has none of that kind to activate.
        if (const T_FLAG_BOX* box = std::ranges::find(FLAG_BOXES, item, &T_FLAG_BOX::item); box != std::end(FLAG_BOXES))
        {
            SetBits(&m_page->design.flags, box->flag, static_cast<const t_gadget*>(data)->value != 0);
            m_page->ChangeWindow();
            // Must follow the change of the flags, as Enable reads them from the design.
            Enable();
        }
        else if (item == MESSAGES && !ActivateChild<cMessageControl>(m_page->Window()))
            (new cMessageControl(m_page))->Open();
        else if (item == SOURCE && !ActivateChild<cSourceInfo>(m_page->Window()))
            (new cSourceInfo(m_page))->Open();
        return 1;
    }

    std::vector<t_gadget*> m_boxes;     // by FLAG_BOXES
    char                   m_name[512] = {};
    // The text last handed to the design.
    std::string            m_taken;
};
}

void PageWindowProperties(cPage* page)
{
    // A page has one such window at a time: an open one is activated and no second one is made.
    if (!ActivateChild<cWindowProperties>(page->Window()))
        (new cWindowProperties(page))->Open();
}
