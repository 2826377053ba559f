// What is done to the marked gadgets of a page, and how it is undone.
#include <algorithm>

#include "exec/exec.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "plugins/loomby/page.h"

// --- Marks

std::vector<T_DESIGN*> cPage::Marked() const
{
    // The list is this function's own, so a caller can remove gadgets while it walks the result.
    std::vector<T_DESIGN*> gadgets = Gadgets();
    std::erase_if(gadgets, [](const T_DESIGN* gadget) { return !gadget->IsMarked(); });
    return gadgets;
}

// What a command works on: the marked gadgets, or the current one when nothing is marked. In that
// case the current gadget gets a mark and keeps it, so the caller decides whether to clear the
// marks afterwards. The list is empty when there is neither.
std::vector<T_DESIGN*> cPage::Operands()
{
    if (m_current && Marked().empty())
        m_current->Mark();
    return Marked();
}

void cPage::ClearMarks()
{
    ClearAllMarkedGadgets(static_cast<t_gadget*>(Window()->gadgets->gadgets.head));
}

// --- Undo. A step does nothing while its gadget is gone.

namespace
{
// What a step needs to go either way. The gadget is held by pointer and read again after its live
// gadget is gone, so a design must outlast its removal for as long as a step points to it.
struct T_STEP
{
    cPage*    page;
    T_DESIGN* gadget;
    T_RPOS    before, after;
};

const T_STEP& StepOf(const void* data)
{
    return *static_cast<const T_STEP*>(data);
}

// The history sets aside room for a T_STEP and the step is copied into it; undo and redo get that
// copy as their data. Both are plain function pointers, so the lambdas passed in can capture
// nothing. If no step comes back, nothing is recorded.
void AddStep(T_UNDO_HISTORY* history, const char* name, void (*undo)(void*), void (*redo)(void*), const T_STEP& step)
{
    if (T_UNDO_STEP* added = AddUndoStep(history, undo, redo, nullptr, sizeof(T_STEP), name))
        *static_cast<T_STEP*>(added->data) = step;
}

bool IsSameBox(const T_RPOS& a, const T_RPOS& b)
{
    return a.x == b.x && a.y == b.y && a.w == b.w && a.h == b.h;
}
}

// Call this before boxes change and RecordBoxes afterwards: what moved is found by comparing box
// with before.
void cPage::NoteBoxes()
{
    for (T_DESIGN* gadget : Gadgets())
        gadget->before = gadget->box;
}

// Adds one step for each gadget whose box differs from the noted one. If three gadgets are aligned
// and one of them was in place already, two steps are added.
void cPage::RecordBoxes()
{
    // Being static, setBox can be used by the two lambdas below without a capture, so they still
    // convert to function pointers.
    static constexpr auto setBox = [](const T_STEP& step, const T_RPOS& box)
    {
        if (!step.gadget->live)
            return;
        step.gadget->box = box;
        step.page->Show(step.gadget);
    };
    for (T_DESIGN* gadget : Gadgets())
    {
        if (IsSameBox(gadget->box, gadget->before))
            continue;
        AddStep(&m_history, "Move gadget", [](void* data) { setBox(StepOf(data), StepOf(data).before); },
                [](void* data) { setBox(StepOf(data), StepOf(data).after); }, {this, gadget, gadget->before, gadget->box});
        SetModified();
    }
}

void cPage::Create(uint16_t tool, const T_RPOS& box)
{
    // Undo takes the live gadget away but leaves the design, which redo makes live again through
    // the same pointer.
    const auto undo = [](void* data)
    {
        if (const T_STEP& step = StepOf(data); step.gadget->live)
            step.page->Remove(step.gadget);
    };
    const auto redo = [](void* data)
    {
        const T_STEP& step = StepOf(data);
        step.gadget->box   = step.after;
        if (step.page->MakeLive(step.gadget))
            PageRemapItemCodes(step.page->Designs());
    };

    T_DESIGN* gadget = NewDesign(tool, box);
    // On failure the history, the marks and the current gadget stay as they were.
    if (!MakeLive(gadget))
        return;
    // The box is read from the design after MakeLive, not from the argument, so redo brings back
    // the box that the design really had.
    AddStep(&m_history, "Create gadget", undo, redo, {this, gadget, {}, gadget->box});
    ClearMarks();
    gadget->Mark();
    m_current = gadget;
    SetModified();
}

// Without a current step nothing has been done, or everything has been undone, so the one to redo
// is the first.
const t_Node* cPage::StepToRedo() const
{
    return m_history.current ? NextOf(m_history.current) : FirstOf(m_history);
}

void cPage::StepHistory(bool forward)
{
    OnLetGo();
    if (!(forward ? Redo(&m_history) : Undo(&m_history)))
        return;
    // The step may have taken away the live gadget of the current design, and Arrange and
    // ChooseFont read m_current->live.
    m_current = nullptr;
    // With no step left to undo the page counts as unmodified again, but only if the history is
    // whole.
    SetModified(m_history.current || !m_historyIsWhole);
}

// --- Places and sizes

void cPage::SizeToText(T_DESIGN* gadget)
{
    // The measuring calls below use the active font, so this object must be made before them and
    // stay in scope. With a font height of 10 the box is 12 high. A text 40 wide then gives a
    // button of 46 and a check box of 40 + 3 + 12 = 55; an icon adds another 12.
    const cGadgetFont font(gadget->live);
    const int32_t     height  = GetActiveFontHeight() + 2;
    const bool        hasMark = gadget->type == GADGET_TYPE_CHECK_BOX || gadget->type == GADGET_TYPE_RADIOBUTTON;

    // A button keeps two pixels free on either side.
    gadget->box.w = int16_t(GetStringWidth(gadget->name.c_str()) + (gadget->type == GADGET_TYPE_BUTTON ? 6 : 3) + (hasMark ? height : 0)
                            + (gadget->flags & GADGET_FLAGS_ICON ? height : 0));
    gadget->box.h = int16_t(height);
    Show(gadget);
}

void cPage::Arrange(uint32_t item, T_DESIGN* gadget)
{
    constexpr uint32_t WITH_TEXT[] = {GADGET_TYPE_BUTTON, GADGET_TYPE_TEXT, GADGET_TYPE_CHECK_BOX, GADGET_TYPE_RADIOBUTTON};

    const T_RPOS& user  = Window()->user;
    const T_RPOS  own   = gadget->live->rect;
    // Places are taken from the live rectangles and copied, because PlaceAt may move the very
    // gadget that serves as the model. Without a current gadget each one is its own model, so
    // aligning leaves it where it is.
    const T_RPOS  model = m_current ? m_current->live->rect : own;
    switch (item)
    {
    // In a user area 200 wide, a gadget 51 wide goes to 100 - 25 = 75.
    case ITEM_CENTRE_X:   return PlaceAt(gadget, Area(user.w / 2 - own.w / 2, own.y, own.w, own.h));
    case ITEM_CENTRE_Y:   return PlaceAt(gadget, Area(own.x, user.h / 2 - own.h / 2, own.w, own.h));
    case ITEM_ALIGN_LEFT: return PlaceAt(gadget, {model.x, own.y, own.w, own.h});
    case ITEM_ALIGN_TOP:  return PlaceAt(gadget, {own.x, model.y, own.w, own.h});
    case ITEM_SAME_SIZE:  return PlaceAt(gadget, {own.x, own.y, model.w, model.h});
    default:
        // Both size items end here. Types that show no text of their own keep their size.
        if (std::ranges::count(WITH_TEXT, gadget->type) > 0)
            SizeToText(gadget);
    }
}

bool cPage::Arrange(uint32_t item)
{
    constexpr uint32_t ITEMS[] = {ITEM_CENTRE_X, ITEM_CENTRE_Y, ITEM_ALIGN_LEFT, ITEM_ALIGN_TOP, ITEM_SAME_SIZE,
                                  ITEM_SIZE_TO_TEXT, ITEM_SIZE_TO_CONTENT};
    // False tells the caller that the item is not one of these. A known item gives true even if
    // there was no gadget to arrange.
    if (std::ranges::count(ITEMS, item) == 0)
        return false;
    NoteBoxes();
    for (T_DESIGN* gadget : Operands())
        Arrange(item, gadget);
    RecordBoxes();
    ClearMarks();
    return true;
}

// A gadget that keeps to the right or lower edge needs as much room as one that keeps to the other.
void cPage::FitWindow()
{
    constexpr int32_t MARGIN = 4, LEAST_WIDTH = 64, LEAST_HEIGHT = 16;

    int32_t width = LEAST_WIDTH, height = LEAST_HEIGHT;
    for (const T_DESIGN* gadget : Gadgets())
    {
        // A gadget at x 100 that is 80 wide asks for a width of 184. A page without gadgets gets
        // the least size, 64 by 16.
        width  = std::max(width, gadget->box.x + gadget->box.w + MARGIN);
        height = std::max(height, gadget->box.y + gadget->box.h + MARGIN);
    }
    SetUserSize(width, height);
}

// --- Other changes

void cPage::Delete()
{
    for (T_DESIGN* gadget : Operands())
    {
        Remove(gadget);
        Change();
    }
}

// The first one decides whether they are set or cleared.
void cPage::ToggleFlags(uint32_t flags)
{
    const std::vector<T_DESIGN*> gadgets = Operands();
    // Set unless the first gadget has all the given bits: with two bits asked for and one present,
    // both are set everywhere.
    const bool                   set     = !gadgets.empty() && (gadgets.front()->flags & flags) != flags;
    for (T_DESIGN* gadget : gadgets)
    {
        SetBits(&gadget->flags, flags, set);
        Change(gadget);
    }
}

void cPage::Renumber()
{
    // Codes run from 1 in the order of the gadgets, and a code of 0 stays 0: 5, 0, 9 become 1, 0,
    // 2.
    uint32_t code = 0;
    for (T_DESIGN* gadget : Gadgets())
        if (gadget->itemCode != 0)
            gadget->itemCode = ++code;
    Change();
}

void cPage::StartTabOrder()
{
    // Fills the gaps and keeps the numbers that are there: 0, 5, 0 become 1, 5, 6. Gadgets without
    // an item code take no part.
    uint32_t number = 1;
    for (T_DESIGN* gadget : Gadgets())
    {
        if (gadget->itemCode == 0)
            continue;
        if (gadget->tabNumber == 0)
        {
            gadget->tabNumber = number;
            Change();
        }
        number = gadget->tabNumber + 1;
    }
    m_nextTabNumber = 1;
    ISetActiveWindow(Window());
}

void cPage::ChooseFont()
{
    if (!m_current)
        return;
    t_List patterns;
    t_Node all{.name = "*.*"};
    InitList(&patterns, "Patterns", nullptr, 0);
    AddTail(&patterns, &all);
    const std::string    folder = MakePathFromResources("Fonts")->text, file = std::string(m_current->live->font->name) + ".fnt";
    const T_FONTSEL_INIT init   = {.files = {.owner = Window(), .id = ITEM_FONT, .filterList = &patterns, .title = "Choose font",
                                             .okText = "Open", .folder = folder.c_str(), .fileName = file.c_str(),
                                             .defaultPattern = "*.fnt"}};
    NewFontSelector(&init);
}

// A preview changes the live gadget alone, so any end of the selector shows the designs again.
void cPage::OnFontSelector(uint32_t message, void* data)
{
    auto*         selector = static_cast<T_FONTSEL*>(static_cast<T_FILE_SELECTOR*>(data)->userData);
    const bool    isChoice = message == ACT_REQUESTER_PREVIEW || message == ACT_REQUESTER_OK;
    // Stays null for a cancel as well as for a font that did not load, and then no design changes.
    const T_FONT* font     = isChoice ? LoadFontFromSelector(selector, true) : nullptr;
    if (message == ACT_REQUESTER_PREVIEW)
    {
        if (font && m_current)
            ShowFont(m_current, font->name);
        // Leaving here skips the loop at the end, which would put the design's own font back over
        // the preview.
        return;
    }
    if (font)
    {
        for (T_DESIGN* gadget : Operands())
            gadget->font = font->name;
        ClearMarks();
        Change();
    }
    for (T_DESIGN* gadget : Gadgets())
        Show(gadget);
}
