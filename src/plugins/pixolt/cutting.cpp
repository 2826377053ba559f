// Cutting a texture: the cut window, and the cuts as they are drawn and picked on the texture's view.
#include <algorithm>

#include "exec/core/log.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/pixolt/texture_document.h"

namespace
{
// The four sizes must stay consecutive and in this order, because OnItem shifts 16 by the distance
// from ITEM_16: ITEM_64 is 2 away and gives 16 << 2 = 64.
enum T_CUT_ITEM : uint32_t
{
    ITEM_STEP_X = 1, ITEM_STEP_Y, ITEM_EMPTY, ITEM_GRID, ITEM_DONE, ITEM_GET, ITEM_PUT, ITEM_CENTRE, ITEM_16, ITEM_32, ITEM_64, ITEM_128,
};

struct T_BUTTON
{
    const char* text;
    const char* hover;
    uint32_t    item;
    T_RPOS      area;
};

const T_BUTTON BUTTONS[] = {
    {"Cut", "Cut The Texture", ITEM_GRID, {200, 9, 128, 18}},
    {"Done", "Finish cutting and optimise data", ITEM_DONE, {200, 33, 128, 18}},
    {"Get", "Save the current cut", ITEM_GET, {200, 55, 128, 18}},
    {"Put", "Merge the saved cuts with current cuts", ITEM_PUT, {200, 77, 128, 18}},
    {"Centre X Spots", "Centre the hotspot of all the cuts", ITEM_CENTRE, {200, 99, 128, 18}},
    {"Empty Cuts", "Clear Current Cuts", ITEM_EMPTY, {200, 121, 128, 18}},
    {"16x16", "Set cut size", ITEM_16, {3, 65, 80, 18}},
    {"32x32", "Set cut size", ITEM_32, {3, 87, 80, 18}},
    {"64x64", "Set cut size", ITEM_64, {91, 65, 80, 18}},
    {"128x128", "Set cut size", ITEM_128, {91, 87, 80, 18}},
};

// Beside the knob, on the side that has room.
void PrintPosition(t_Window*, t_gadget* gadget)
{
    const T_SCROLLBAR* bar   = ScrollBarOf(gadget);
    const char*        text  = FormatText("%d", bar->position);
    const T_RPOS&      area  = gadget->screen;
    // A square as wide as the bar is high is left out at both ends, here and in the test for room
    // below.
    const int32_t      knob  = area.x + area.h + bar->knobPosition;
    const int32_t      right = knob + bar->knobLength + 2, width = GetStringWidth(text);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    // Say the bar is 168 by 16 at x = 0, with a knob 10 long at position 120. The knob starts at
    // 136 and right is 148. A text 24 wide would end at 172, beyond the limit of 152, so it goes
    // to the left, at 136 - 24 - 2 = 110.
    SetConsoleXY(right + width <= area.x + area.w - area.h ? right : knob - width - 2, area.y + (area.h - GetActiveFontHeight()) / 2);
    Print("%s", text);
}

// The window edits a copy of the document's cuts and hands it back through SetCuts. The steps are
// kept in the document, so they are there again when the window is next opened. As a child of the
// document's window, it also serves as the sign that cutting is in progress.
class cCutWindow : public cToolWindow
{
public:
    void Open(cTextureDocument* document)
    {
        m_document            = document;
        const T_RPOS& beside  = document->Window()->rect;
        GrowWithFont();
        // Opens at the right edge of the document's window, but no further right than leaves room
        // for its own width of 340.
        if (!OpenWindow("Cut Texture", {.rect = Area(std::min(beside.x + beside.w, ScreenMaxX - 340), beside.y, 340, 176),
                                        .flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD, .parent = document->Window()}))
            return;
        AddStep(ITEM_STEP_X, 9, "Cut X Division", document->cutStepX);
        AddStep(ITEM_STEP_Y, 33, "Cut Y Division", document->cutStepY);
        for (const T_BUTTON& button : BUTTONS)
            Add(GADGET_TYPE_BUTTON, button.text, button.item, button.area, {.action = ACT_LMOUSE_UP, .hover_text = button.hover});
    }

private:
    // The minimum of 1 matters beyond the display: TextureToolCutGrid does nothing with a smaller
    // step.
    void AddStep(uint32_t item, int32_t y, const char* hover, int32_t value)
    {
        Add(GADGET_TYPE_SCROLLBAR, "My ScrollBar", item, Area(3, y, 168, 16),
            {.init_val = value, .min = 1, .max = 256, .step = 1, .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG,
             .hover_text = hover, .user_display = PrintPosition});
    }

    void SetSteps(int32_t pixels)
    {
        ScrollBarOf(Gadget(ITEM_STEP_X))->position = ScrollBarOf(Gadget(ITEM_STEP_Y))->position = pixels;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // A working copy. Items that leave it alone, such as the sizes and Get, reach SetCuts with
        // an equal list and don't mark the document as modified.
        T_PIXEL_CUTS cuts = m_document->Cuts();
        // Must precede the two lines that read the scroll bars, so that a size button reaches the
        // document in the same call.
        if (item >= ITEM_16 && item <= ITEM_128)
            SetSteps(16 << (item - ITEM_16));
        m_document->cutStepX = ScrollBarOf(Gadget(ITEM_STEP_X))->position;
        m_document->cutStepY = ScrollBarOf(Gadget(ITEM_STEP_Y))->position;
        switch (item)
        {
        // Leaves before SetCuts, so the copy taken above can't be put back over the list that
        // EndCutting compacts.
        case ITEM_DONE:  AskToClose(); return 1;
        case ITEM_GET:   m_saved = cuts; break;
        // Appends without looking for overlaps or duplicates: Put straight after Get doubles the
        // cuts.
        case ITEM_PUT:   cuts.insert(cuts.end(), m_saved.begin(), m_saved.end()); break;
        case ITEM_EMPTY: cuts.clear(); break;
        case ITEM_GRID:
            TextureToolCutGrid(&cuts, m_document->Texture()->width, m_document->Texture()->height,
                               m_document->cutStepX, m_document->cutStepY);
            break;
        case ITEM_CENTRE:
            for (T_PIXEL_CUT& cut : cuts)
            {
                // Relative to the corner and rounded down: columns 64 to 127 give 63 / 2 = 31.
                cut.hotX = (cut.x1 - cut.x0) / 2;
                cut.hotY = (cut.y1 - cut.y0) / 2;
            }
        }
        m_document->SetCuts(cuts);
        return 1;
    }

    void OnClosed() override
    {
        // This window is a child of the document's window, so the document may no longer be open
        // by the time this one closes.
        if (m_document->IsOpen())
            m_document->EndCutting();
    }

    cTextureDocument* m_document = nullptr;
    // Filled by Get and lasts no longer than this window object.
    T_PIXEL_CUTS      m_saved;
};
}

void OpenCutWindow(cTextureDocument* document)
{
    // Looks among the children for a cut window, so a document has one at most; a second request
    // activates it.
    const std::vector<cCutWindow*> open = ToolsIn<cCutWindow>(document->Window()->children);
    if (open.empty())
        (new cCutWindow)->Open(document);
    else
        ISetActiveWindow(open.front()->Window());
}

// --- On the document

bool cTextureDocument::IsCutting() const
{
    // There is no separate flag to keep in step: the state is the presence of the child window.
    return !ToolsIn<cCutWindow>(Window()->children).empty();
}

// The one way to change the cuts here: it keeps m_cuts, the texture's table and the modified state
// together.
void cTextureDocument::SetCuts(const T_PIXEL_CUTS& cuts)
{
    if (cuts == m_cuts)
        return;
    // The selection is an index. A shorter list may end before it or have renumbered it, and
    // DrawOverView and OnKey use it without a check of their own.
    if (cuts.size() < m_cuts.size())
        m_selectedCut = std::nullopt;
    m_cuts = cuts;
    WriteCuts(m_texture.get(), m_cuts);
    SetModified();
}

// Merely looking at a texture whose file has empty cuts must not renumber the others.
void cTextureDocument::EndCutting()
{
    T_PIXEL_CUTS cuts = m_cuts;
    std::erase_if(cuts, [](const T_PIXEL_CUT& cut) { return cut.IsEmpty(); });
    // Compacting renumbers: of three cuts with the middle one empty, cut 2 becomes cut 1.
    if (IsModified())
        SetCuts(cuts);
    // Needed here as well, since SetCuts may not have run or may have found nothing to change.
    m_selectedCut = std::nullopt;
}

T_RPOS cTextureDocument::PlaceOfCut(const T_PIXEL_CUT& cut) const
{
    const T_RPOS& view   = m_view->screen;
    const int32_t width  = m_texture->width, height = m_texture->height;
    // With the levels shown, a texture pixel is one screen pixel; otherwise the texture is
    // stretched over the view.
    const int32_t shownW = m_state.shown & SHOW_LEVELS ? width : view.w, shownH = m_state.shown & SHOW_LEVELS ? height : view.h;
    const int32_t left   = cut.x0 * shownW / width, top = cut.y0 * shownH / height;
    // The size is the difference of two scaled edges, not a scaled size, so neighbours share an
    // edge despite the integer division. For 100 pixels shown as 250, a cut of columns 0 to 32
    // ends at 33 * 250 / 100 = 82, just where one from column 33 starts.
    return Area(view.x + left, view.y + top, (cut.x1 + 1) * shownW / width - left, (cut.y1 + 1) * shownH / height - top);
}

void cTextureDocument::DrawOverView()
{
    // Not quite opaque, which puts them above the texture.
    constexpr uint32_t PLAIN = 0xFEFFFFFF, SELECTED = 0xFE0000FF;
    constexpr int32_t  ARM   = 3;

    cResourceDocument::DrawOverView();
    for (size_t i = 0; i < m_cuts.size(); ++i)
    {
        const T_PIXEL_CUT& cut = m_cuts[i];
        if (cut.IsEmpty())
            continue;
        // An optional without a value equals no index, so with no selection all are drawn plain.
        const uint32_t colour = i == m_selectedCut ? SELECTED : PLAIN;
        // The hot spot goes through the same scaling as a cut that has just a corner; its x and y
        // are used and its size is meaningless.
        const T_RPOS   box = PlaceOfCut(cut), hot = PlaceOfCut({cut.x0 + cut.hotX, cut.y0 + cut.hotY});
        DrawOutLineBox(box.x, box.y, box.w, box.h, colour);
        DrawLine(hot.x - ARM, hot.y, hot.x + ARM + 1, hot.y, colour);
        DrawLine(hot.x, hot.y - ARM, hot.x, hot.y + ARM + 1, colour);
    }
    if (!m_selectedCut)
        return;
    const std::string text = Formatted("%d,%d", m_cuts[*m_selectedCut].hotX, m_cuts[*m_selectedCut].hotY);
    FlushDrawBuffers(nullptr, nullptr, true);
    DrawRectangle(m_view->screen.x, m_view->screen.y, GetStringWidth(text.c_str()) + 8, GetActiveFontHeight() + 4, COLOUR_BLACK);
    SetConsoleColour(COLOUR_WHITE);
    SetConsoleXY(m_view->screen.x + 4, m_view->screen.y + 1);
    Print("%s", text.c_str());
}

// During cutting, a mouse message inside the view is reported as handled even where it hits no
// cut. Outside the view, or when not cutting, it is left to others.
bool cTextureDocument::OnMouse(const T_MOUSE_MSG& mouse)
{
    if (!IsCutting() || !PointBoxColl(&m_view->screen, mouse.x, mouse.y))
        return false;
    const auto isUnder = [&](const T_PIXEL_CUT& cut)
    {
        const T_RPOS box = PlaceOfCut(cut);
        return !cut.IsEmpty() && PointBoxColl(&box, mouse.x, mouse.y);
    };
    T_PIXEL_CUTS cuts = m_cuts;
    // Where cuts overlap, the first in the list is taken.
    const auto   cut  = std::ranges::find_if(cuts, isUnder);
    if (cut == cuts.end())
        return true;
    m_selectedCut = size_t(cut - cuts.begin());
    if (mouse.action == ACT_RMOUSE_DOWN || mouse.action == ACT_RMOUSE_DBL)
    {
        const T_RPOS box = PlaceOfCut(*cut);
        // Scales the distance on screen back to texture pixels: 20 into a cut that is 32 pixels
        // wide and shown 64 wide gives 20 * 32 / 64 = 10.
        cut->hotX        = (mouse.x - box.x) * (cut->x1 + 1 - cut->x0) / box.w;
        cut->hotY        = (mouse.y - box.y) * (cut->y1 + 1 - cut->y0) / box.h;
        SetCuts(cuts);
    }
    return true;
}

bool cTextureDocument::OnKey(const T_KEY_MSG& key)
{
    // Without a selection, keys go to the base class, but not while the cut window is open.
    if (!m_selectedCut)
        return !IsCutting() && cResourceDocument::OnKey(key);
    T_PIXEL_CUTS cuts = m_cuts;
    T_PIXEL_CUT& cut  = cuts[*m_selectedCut];
    switch (key.key)
    {
    // The arrows move the hot spot by one texture pixel with no limit, so it may lie outside its
    // cut or be negative.
    case KEY_LEFT:  --cut.hotX; break;
    case KEY_UP:    --cut.hotY; break;
    case KEY_RIGHT: ++cut.hotX; break;
    case KEY_DOWN:  ++cut.hotY; break;
    case KEY_DELETE:
        // Blanked instead of erased, so the later cuts keep their numbers until EndCutting. The
        // size stays the same, so SetCuts leaves the selection alone.
        cut = {};
        // Moves on to the next cut, so repeated presses clear one after another. With three cuts,
        // deleting number 2 makes the index 3, and the selection ends.
        if (++*m_selectedCut == cuts.size())
            m_selectedCut = std::nullopt;
        break;
    default:
        return false;
    }
    SetCuts(cuts);
    return true;
}
