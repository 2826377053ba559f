// A page: a live window with real gadgets. They are all passive, so that mouse and keys reach the designer, which marks, drags
// and resizes them. What is saved is the design beside each gadget.
#pragma once

#include <list>

#include "intuition/application/undo_history.h"
#include "intuition/gadget/gadget.h"
#include "picasso/raster/colour.h"
#include "plugins/loomby/loomby.h"
#include "plugins/loomby/page_file.h"

constexpr uint32_t DIALOG_FLAGS = WF_CHILD | WF_BORDER | WF_MOVE | WF_TITLE | WF_CLOSE;

// Stays with its page when the gadget goes: undo steps point at it.
struct T_DESIGN : T_PAGE_GADGET
{
    t_gadget* live = nullptr;       // null while the gadget is gone
    uint32_t  ownFlags = 0;         // that its type gave it
    T_RPOS    before = {};          // the box before the operation under way
    char      text[256] = "String Gadget";      // what a string gadget shows, as the next two a colour gadget
    T_RGBA    rgb = {};
    T_HSIA    hsi = {};

    bool IsMarked() const { return live->flags & GADGET_FLAGS_MARKED; }
    void Mark(bool marked = true);
};

class cPage final : public cDocumentWindow, cWindowPart
{
public:
    // At that place of the main window. Null for a page that is too small.
    static cPage* Open(cLoomby* loomby, const T_PAGE_FILE& file, const std::string& path, int32_t x, int32_t y);

    const t_Node* StepToUndo() const { return m_history.current; }
    const t_Node* StepToRedo() const;

    // --- For the properties windows, which change a design and then say so
    cLoomby* Loomby() const { return m_loomby; }
    void     Change();                      // in a way that can't be undone
    void     Change(T_DESIGN* gadget);
    void     ChangeWindow();
    void     SizeToText(T_DESIGN* gadget);

    const std::string& Name() const override { return design.name; }       // a page has one beside its file

    T_PAGE_WINDOW design;

private:
    cPage(cLoomby* loomby, const T_PAGE_WINDOW& window);

    // --- page.cpp: the document
    bool        Write(const std::string& path) override;
    std::string AskForPath() override;
    void        OnRenamed() override;
    void        OnClosed() override;
    uint32_t    OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t    OnItem(uint32_t item, uint32_t action, void* data) override;
    void        AddGadgets(const std::vector<T_PAGE_GADGET>& gadgets);
    void        ShowWindowDesign();
    void        OrderByType();
    void        Receive(uint32_t item, const void* data);

    // --- page_gadgets.cpp: designs and their live gadgets
    std::vector<T_DESIGN*> Gadgets() const;     // in list order
    T_PAGE_GADGETS         Designs() const;
    T_DESIGN*              NewDesign(uint16_t tool, const T_RPOS& box);
    T_DESIGN*              AdoptDesign(const T_PAGE_GADGET& read);      // null for a type without a tool
    bool                   MakeLive(T_DESIGN* gadget);
    void                   Show(T_DESIGN* gadget);
    void                   ShowFont(T_DESIGN* gadget, const std::string& font);
    void                   PlaceAt(T_DESIGN* gadget, const T_RPOS& area);       // in the user area, whichever edges it keeps to
    void                   Remove(T_DESIGN* gadget);

    // --- page_operations.cpp: on the marked gadgets, and undo
    std::vector<T_DESIGN*> Marked() const;
    std::vector<T_DESIGN*> Operands();          // without a mark the current gadget
    void                   ClearMarks();
    void                   NoteBoxes();
    void                   RecordBoxes();
    bool                   Arrange(uint32_t item);
    void                   Arrange(uint32_t item, T_DESIGN* gadget);
    void                   Create(uint16_t tool, const T_RPOS& box);
    void                   Delete();
    void                   ToggleFlags(uint32_t flags);
    void                   Renumber();
    void                   StartTabOrder();
    void                   FitWindow();
    void                   StepHistory(bool forward);
    void                   ChooseFont();
    void                   OnFontSelector(uint32_t message, void* data);

    // --- page_input.cpp: mouse, keys and what is drawn over the gadgets
    bool      OnMouse(const T_MOUSE_MSG& mouse) override;
    bool      OnKey(const T_KEY_MSG& key) override;
    void      OnLetGo() override;
    void      DrawPart() override;
    T_DESIGN* GadgetAt(int16_t x, int16_t y) const;
    T_DESIGN* HandleGadget() const;
    void      Press(T_DESIGN* gadget, const T_MOUSE_MSG& mouse);
    void      Release(const T_MOUSE_MSG& mouse);
    void      Number(T_DESIGN* gadget, uint16_t action);
    void      OpenMenu(T_DESIGN* gadget, const T_MOUSE_MSG& mouse);
    bool      Navigate(const T_KEY_MSG& key);
    void      FollowDrag();
    void      FollowHandle();
    void      FollowBand();
    void      DrawTabOrder();

    enum class Grip { None, Pressed, Dragged, Handle };

    cLoomby*            m_loomby;
    std::list<T_DESIGN> m_designs;
    T_DESIGN*           m_current = nullptr;        // clicked last
    T_UNDO_HISTORY      m_history = {};
    bool                m_historyIsWhole = true;    // with all of it undone, the page is as its file
    t_Menu              m_windowMenu = {};
    t_Menu              m_gadgetMenu = {};

    Grip        m_grip = Grip::None;
    uint16_t    m_handle = 0;                       // T_BORDER_ZONE
    int16_t     m_gripX = 0, m_gripY = 0;           // the pointer at the press
    cRubberBand m_band;
    bool        m_bandIsNew = false;
    uint16_t    m_otherTool = TOOL_SELECTOR;        // that "z" goes back to
    uint32_t    m_nextTabNumber = 0;                // 0: the tab order isn't being set
    uint32_t    m_dashPhase = 0;
};

// --- The windows of a page

// Closes with its gadget.
class cDesignWindow : public cToolWindow
{
public:
    cDesignWindow(cPage* page, T_DESIGN* gadget = nullptr) : m_page(page), m_gadget(gadget) {}

    const T_DESIGN* Design() const { return m_gadget; }

protected:
    bool     OpenDialog(const char* title, const T_RPOS& rect, uint32_t flags = 0, uint32_t mask = 0);      // kept on the screen
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;       // Escape closes it

    t_gadget* AddCombo(uint32_t item, const T_RPOS& area);      // what follows goes into it, up to EndCombo
    void      EndCombo(t_gadget* combo);
    t_gadget* AddCheck(const char* text, uint32_t item, int32_t x, int32_t y, bool checked);

    cPage*    m_page;
    T_DESIGN* m_gadget;
};

void PagePropertiesWindow(cPage* page, T_DESIGN* gadget);
void PageActionEditor(cPage* page, T_DESIGN* gadget);
void PageWindowProperties(cPage* page);

// --- Small things that they share

inline void SetBits(uint32_t* word, uint32_t bits, bool set)
{
    *word = set ? *word | bits : *word & ~bits;
}

// Dashes move on every eighth display pass.
inline uint32_t NextDashPhase(uint32_t* passes)
{
    *passes = (*passes + 1) % 32;
    return *passes / 8;
}

constexpr int32_t DIALOG_LINE = 18;     // from one row of a dialog to the next

template <class T>
bool ActivateChild(const t_Window* parent, const T_DESIGN* gadget = nullptr)
{
    for (const T* child : ToolsIn<T>(parent->children))
    {
        const auto* own = dynamic_cast<const cDesignWindow*>(child);
        if (own && own->Design() != gadget)
            continue;
        ISetActiveWindow(child->Window());
        return true;
    }
    return false;
}
