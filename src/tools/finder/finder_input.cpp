// A Finder's mouse and keys. A press becomes a click, a drag of the marked objects or a rubber band; EndGesture ends all three.
#include <set>
#include <utility>

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/finder/finder.h"

// Turns messages into marks, gestures and commands on the objects in m_view. Mouse stores where a
// press fell, Hold follows the pointer and decides what the press becomes, and Release finishes
// it, through DropOn for a drag. m_gesture holds the stage and m_view.current the object
// concerned. BringUpToDate may rebuild the list of objects, so it has to run before a pointer or
// index into that list is taken. Changed marks go on to FinderPreview, which fills in a file
// selector's names.
constexpr int32_t  DRAG_DISTANCE = 5;       // pixels
constexpr uint16_t EXTENDS       = QUALIFIER_SHIFT | QUALIFIER_CTRL;
constexpr uint16_t KEY_F5        = KEY_F1 + 4;

static T_POINT Pointer()
{
    T_POINT pointer;
    GetMouseXY(&pointer.x, &pointer.y);
    return pointer;
}

uint32_t cFinder::Input(t_Window* window, t_gadget*, T_MOUSE_MSG* message)
{
    cFinder* finder = ToolOf<cFinder>(window);
    finder->BringUpToDate();
    if (message->action == ACT_GAIN_CONTEXT)
        return 1;
    if (!IsKeyMessage(message))
        return finder->Mouse(message);
    // The release of a key and keys with Alt give 0, as does a key that Key has no use for.
    return (message->qualifiers & QUALIFIER_DOWN) && !(message->qualifiers & QUALIFIER_ALT) &&
           finder->Key(message->action, message->qualifiers);
}

// --- Mouse

T_FINDER_OBJECT* cFinder::ObjectAtPointer(bool markedToo)
{
    BringUpToDate();
    const T_RPOS  area    = ViewArea();
    const T_POINT pointer = Pointer();
    if (!PointBoxColl(&area, pointer.x, pointer.y))
        return nullptr;
    // The area's corner is taken off and the scroll added: pointer 130, area at 100 and scroll 50
    // give 80. The result points into m_view.objects and is void once that list is rebuilt.
    return m_view.ObjectAt(pointer.x - area.x + m_view.scrollX, pointer.y - area.y + m_view.scrollY, markedToo);
}

uint32_t cFinder::Mouse(T_MOUSE_MSG* message)
{
    constexpr int32_t WHEEL_STEP = 48;

    if (message->action & ACT_MOUSE_WHEEL)
    {
        (m_scrollsDown ? m_view.scrollY : m_view.scrollX) += message->action == ACT_WHEEL_UP ? -WHEEL_STEP : WHEEL_STEP;
        return 1;
    }
    // The bars are asked only outside a gesture, or a band or drag that passes over one could lose
    // its messages to it.
    if (m_gesture == Gesture::None && (GiveToScrollBar(Window(), &m_across, message) || GiveToScrollBar(Window(), &m_down, message)))
        return 1;
    if (message->action & (ACT_LMOUSE_UP | ACT_RMOUSE_UP))
    {
        Release(*message);
        return 1;
    }
    if (!(message->action & (ACT_LMOUSE_DOWN | ACT_RMOUSE_DOWN | ACT_LMOUSE_DBL | ACT_RMOUSE_DBL)))
        return 0;

    const T_RPOS area = ViewArea();
    // Stored with the scroll added, so that the press stays fixed to the content while a band
    // scrolls the view.
    m_pressX          = message->x - area.x + m_view.scrollX;
    m_pressY          = message->y - area.y + m_view.scrollY;
    if (T_FINDER_OBJECT* object = m_view.ObjectAt(m_pressX, m_pressY))
        PressObject(object, *message);
    else if (m_mode != FINDER_QUICK_LAUNCH)
        PressBackground(*message);
    // A double click that opened objects, or a right click on one, starts no gesture and so
    // doesn't hold the gadget.
    if (m_gesture != Gesture::None)
        HoldGadget(Window(), m_objects, [](t_Window* window, void*) { ToolOf<cFinder>(window)->Hold(); });
    return 1;
}

// One of several marked objects keeps the others, so that all can be dragged.
void cFinder::PressObject(T_FINDER_OBJECT* object, const T_MOUSE_MSG& message)
{
    // The object must lie in m_view.objects, as its index comes from subtracting the start of the
    // list.
    m_view.current = static_cast<size_t>(object - m_view.objects.data());
    // With Shift or Ctrl the marks stay as they are for now. Release toggles the object for Ctrl,
    // once it is clear that no drag came of the press.
    if (!(message.qualifiers & EXTENDS) && !object->marked)
        Select(m_view.current, 0);
    if (!IsOpen())
        return;
    if (message.action == ACT_LMOUSE_DBL && !(message.qualifiers & EXTENDS))
        OpenMarked();
    else if (message.action & (ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL))
        m_gesture = Gesture::Pressed;
}

void cFinder::PressBackground(const T_MOUSE_MSG& message)
{
    if (!(message.qualifiers & EXTENDS))
        m_view.MarkAll(false);
    // MoveBand works from these states on every move, so an object that the band leaves again gets
    // back what it had.
    for (T_FINDER_OBJECT& object : m_view.objects)
        object.wasMarked = object.marked;
    m_gesture = Gesture::Banding;
}

void cFinder::Hold()
{
    BringUpToDate();        // a folder that is read anew ends the gesture
    const T_RPOS  area    = ViewArea();
    const T_POINT pointer = Pointer();
    // The press in screen coordinates, the reverse of what Mouse stored, with the scroll as it is
    // now.
    const T_POINT pressed = {static_cast<int16_t>(area.x - m_view.scrollX + m_pressX),
                             static_cast<int16_t>(area.y - m_view.scrollY + m_pressY)};
    // The larger distance counts: 4 across and 4 down is still a click, 5 across alone is a drag.
    const int32_t away    = std::max(std::abs(pointer.x - pressed.x), std::abs(pointer.y - pressed.y));
    if (m_gesture == Gesture::Pressed && away >= DRAG_DISTANCE && !m_selector)      // there one only chooses
    {
        SetMouseXY(pressed.x, pressed.y);       // a click that slips doesn't reach the next folder
        // A press with Ctrl hasn't marked its object, which would then be missing from the drop.
        m_view.objects[m_view.current].marked = true;
        m_gesture                             = Gesture::Dragging;
        m_dropAction                          = DROP_NOTHING;
        // The drawing function keeps a bare pointer to this Finder, so EndGesture must take it
        // away before the Finder goes.
        SetMouseDisplayExtra([](void* finder) { static_cast<cFinder*>(finder)->DrawDrag(); }, this);
    }
    if (m_gesture == Gesture::Dragging)
        MoveDrag();
    if (m_gesture == Gesture::Banding)
        MoveBand();
}

// --- The rubber band

T_VIEW_RECT cFinder::Band() const
{
    const T_RPOS  area = ViewArea();
    // The pointer is held to the visible area, while the press may have scrolled out of it. The
    // band may run either way: a press at 80 and a pointer at 30 give x 30 and width 50.
    const int32_t x    = std::clamp<int32_t>(Pointer().x - area.x, 0, area.w) + m_view.scrollX;
    const int32_t y    = std::clamp<int32_t>(Pointer().y - area.y, 0, area.h) + m_view.scrollY;
    return {std::min(x, m_pressX), std::min(y, m_pressY), std::abs(x - m_pressX), std::abs(y - m_pressY)};
}

// Beyond an edge the view scrolls, the faster the farther.
void cFinder::MoveBand()
{
    const T_RPOS  area    = ViewArea();
    const T_POINT pointer = Pointer();
    // A quarter of the distance past the edge on each call: 40 pixels scroll by 10, and up to 3 by
    // nothing, as the division drops the rest. Inside the area it is 0.
    m_view.scrollX += (pointer.x - std::clamp<int32_t>(pointer.x, area.x, area.x + area.w)) / 4;
    m_view.scrollY += (pointer.y - std::clamp<int32_t>(pointer.y, area.y, area.y + area.h)) / 4;
    BringUpToDate();

    const T_VIEW_RECT band    = Band();
    bool              changed = false;
    for (T_FINDER_OBJECT& object : m_view.objects)
    {
        // Touching turns round the mark from before the band: with Ctrl, a marked object loses it
        // and an unmarked one gains it.
        const bool marked = object.wasMarked != object.Touches(band);
        changed |= std::exchange(object.marked, marked) != marked;
    }
    if (changed)
        FinderPreview();
}

// --- Dragging

void cFinder::MoveDrag()
{
    t_Window* under = CurrentScreen()->windowHandler->underMouse;
    // The pointer may have left one Finder for another, so the old targets go first. QueryDrop
    // then sets the one under the pointer.
    for (cFinder* finder : All())
        finder->m_dropTarget = nullptr;

    const T_FINDER_OBJECT& dragged = m_view.objects[m_view.current];
    // Windows that take no objects, are blocked or have a requester open refuse. A Finder decides
    // through QueryDrop; another window is asked about the path, which only an object on disk has.
    if (!under || !(under->mask & IDCMP_RECEIVE_OBJECT) || (under->state & WINDOW_BLOCKED) || RequesterOf(under))
        m_dropAction = DROP_NOTHING;
    else if (cFinder* finder = ToolOf<cFinder>(under))
        m_dropAction = finder->QueryDrop(dragged, finder == this);
    else
        m_dropAction = dragged.IsOnDisk() && MayDropFile(under, PathOf(dragged)) ? DROP_OPEN : DROP_NOTHING;

    // Each move leaves the image locked, so it is unlocked to be changed. EndGesture undoes the
    // last lock.
    UnLockMouseImage();
    // Over its own window no refusal is shown, since a drop there can still give the objects new
    // places.
    SetMouseImage(m_dropAction == DROP_NOTHING && under != Window() ? POINTER_DROP_REFUSED : POINTER_NORMAL);
    LockMouseImage();
}

void cFinder::DrawDrag() const
{
    // Just short of opaque, as the signs' box is: what is opaque is drawn below it.
    constexpr uint32_t RED = 0xFEF00000, BLACK = 0xFE000000;
    constexpr int32_t  BADGE = 12;

    const T_POINT pointer = Pointer();
    SetClipFullScreen();
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);
    // The shift keeps the grabbed spot under the pointer: pressed at 80 and now at 300, the
    // objects move by 220.
    m_view.DrawDragged(pointer.x - m_pressX, pointer.y - m_pressY, Style());
    FlushDrawBuffers(nullptr, nullptr, true);
    if (m_dropAction == DROP_OPEN || m_dropAction == DROP_COPY)
        DrawPlus(pointer.x + 12, pointer.y + 14, BADGE, BADGE, RED, true);
    if (m_dropAction == DROP_MOVE)
        DrawMinus(pointer.x + 12, pointer.y + 14, BADGE, BADGE, BLACK, true);
    if (m_dropAction == DROP_SHORTCUT)
        DrawIconResize(Window()->iconBank, ICON_SHORTCUT_MARK, pointer.x + 10, pointer.y - 4, 32);
}

// The objects that are marked there get their places in this folder: moved by so much. A namesake keeps its own, as it
// may not be replaced.
void cFinder::PlaceMarked(const cFinder& source, int32_t dx, int32_t dy)
{
    T_FOLDER_LOOK& look = m_folder->look;
    if (look.view > VIEW_SMALL_ICONS || (look.display & SHOW_ARRANGED))
        return;
    // Places are 16 bits wide and not negative: an icon at 10 that moves by -30 goes to 0.
    const auto coordinate = [](int32_t value) { return static_cast<int16_t>(std::clamp<int32_t>(value, 0, INT16_MAX)); };
    std::set<std::string_view> taken;
    // Within one folder each dragged name is there already, so the test would hold back all of
    // them.
    if (&source != this)
        for (const T_FINDER_OBJECT& object : m_view.objects)
            taken.insert(object.name);
    // Places go by name and kind, so they can be noted before the files themselves arrive.
    for (const T_FINDER_OBJECT& object : source.m_view.objects)
        if (object.marked && !taken.contains(object.name))
            m_folder->positions[{object.name, object.kind}].inView[look.view] = {coordinate(object.iconRect.x + dx),
                                                                                 coordinate(object.iconRect.y + dy)};
    look.display &= static_cast<uint16_t>(~SHOW_ON_GRID);
    m_mustArrange = true;
}

void cFinder::Release(const T_MOUSE_MSG& message)
{
    const Gesture gesture = m_gesture;
    t_Window*     under   = CurrentScreen()->windowHandler->underMouse;
    if (gesture == Gesture::Dragging && message.action == ACT_LMOUSE_UP)
    {
        // Asked once more, so that the action fits the pointer and the Ctrl key at the release and
        // not at the last move.
        MoveDrag();
        cFinder* finder = ToolOf<cFinder>(under);
        // Has to run before DropOn, which ends the gesture and may change the folder. The shift is
        // the drop point in the target's view less the press in this one: pressed at 80 and
        // dropped at 200, an icon at 70 goes to 190.
        if (finder && !finder->m_dropTarget && (finder == this || m_dropAction == DROP_COPY || m_dropAction == DROP_MOVE))
            finder->PlaceMarked(*this, message.x - finder->ViewArea().x + finder->m_view.scrollX - m_pressX,
                                message.y - finder->ViewArea().y + finder->m_view.scrollY - m_pressY);
        return DropOn(under, m_dropAction);
    }
    // Reached without a drop: the right button's release during a drag just ends it.
    EndGesture();
    if (gesture == Gesture::Banding && message.action == ACT_RMOUSE_UP)
        OpenContextMenuAt(message.x, message.y);
    if (gesture != Gesture::Pressed || (message.qualifiers & QUALIFIER_SHIFT))
        return;
    // What PressObject put off: Ctrl toggles the current object by way of Key, and a plain click
    // on one of several marked objects leaves only that one marked.
    if (message.qualifiers & QUALIFIER_CTRL)
        Key(KEY_SPACE, 0);
    else if (m_view.CountMarked() > 1)
        Select(m_view.current, 0);
}

void cFinder::EndGesture()
{
    // Only a drag has an image and a drawing function to give back. With no gesture running this
    // does no more than let the gadget go, so Escape can call it at any time.
    if (std::exchange(m_gesture, Gesture::None) == Gesture::Dragging)
    {
        UnLockMouseImage();
        SetMouseDisplayExtra(nullptr, nullptr);
        for (cFinder* finder : All())
            finder->m_dropTarget = nullptr;
    }
    LetGadgetGo(Window(), m_objects);
}

uint32_t cFinder::Hover(const T_MOUSE_MSG& position)
{
    constexpr uint32_t SHOWN_FOR = 2000;        // ms

    const T_FINDER_OBJECT* object = m_folder->look.view == VIEW_TINY_ICONS ? ObjectAtPointer(true) : nullptr;
    if (object)
        ShowHoverText({.text = object->label.c_str(), .time = SHOWN_FOR, .x = position.x, .y = static_cast<int16_t>(position.y - 24)});
    return object != nullptr;
}

// --- Keys

void cFinder::Select(size_t index, uint16_t qualifiers)
{
    // Catches a search without a match, and End in an empty folder, where size() - 1 wraps round
    // to the largest number.
    if (index >= m_view.objects.size())
        return;
    if (!(qualifiers & EXTENDS))
        m_view.MarkAll(false);
    m_view.current = index;
    // Ctrl moves to the object without marking it, so that Space can then toggle it. Shift adds it
    // to those already marked.
    m_view.objects[index].marked |= !(qualifiers & QUALIFIER_CTRL);
    if (m_gesture == Gesture::None && (m_objects->flags & GADGET_FLAGS_FROM_KEYBOARD))
        m_view.ScrollTo(m_view.objects[index], ViewArea().w, ViewArea().h);
    FinderPreview();
}

// One letter again and again steps through the objects that begin with it.
void cFinder::TypeAhead(char letter)
{
    constexpr std::chrono::milliseconds PATIENCE{1000};

    const auto now = std::chrono::steady_clock::now();
    // The pause counts from the last letter, as m_typedAt is set each time: letters 900 ms apart
    // still make one word.
    if (now - std::exchange(m_typedAt, now) >= PATIENCE)
        m_typed.clear();
    m_typed += ToLowerChar(letter);

    size_t match = m_view.FindByPrefix(m_typed, 0);
    // "ss" is first looked for as it stands. Only if no object begins with it is it cut to "s",
    // which steps on; "sd" without a match stays, and Select then does nothing.
    if (match == m_view.objects.size() && m_typed.find_first_not_of(m_typed[0]) == std::string::npos)
        m_typed.resize(1);
    if (m_typed.size() == 1)
    {
        // If the current object begins with the letter and is marked, the search starts behind it,
        // otherwise at the first object.
        const bool isOnIt = m_view.FindByPrefix(m_typed, m_view.current) == m_view.current && m_view.objects[m_view.current].marked;
        match             = m_view.FindByPrefix(m_typed, isOnIt ? m_view.current + 1 : 0);
    }
    Select(match, 0);
}

uint32_t cFinder::Key(uint16_t key, uint16_t qualifiers)
{
    constexpr uint32_t TASK_BAR_QUIT = 3;

    BringUpToDate();
    // An empty folder has no current object, so Space and typed letters must not index the list.
    const bool any = !m_view.objects.empty();
    switch (key)
    {
    case KEY_LEFT:      Select(m_view.Neighbour(-1, 0), qualifiers); break;
    case KEY_RIGHT:     Select(m_view.Neighbour(1, 0), qualifiers); break;
    case KEY_UP:        Select(m_view.Neighbour(0, -1), qualifiers); break;
    case KEY_DOWN:      Select(m_view.Neighbour(0, 1), qualifiers); break;
    case KEY_HOME:      Select(0, qualifiers); break;
    case KEY_END:       Select(m_view.objects.size() - 1, qualifiers); break;
    case KEY_ENTER:     OpenMarked(); break;
    case KEY_DELETE:    DeleteMarked(); break;
    case KEY_BACKSPACE: OpenParent(); break;
    case KEY_CTRL_A:    OnItem(ITEM_SELECT_ALL, ACT_LMOUSE_UP, nullptr); break;
    case KEY_F5:        m_mustScan = true; break;
    case KEY_SPACE:
        if (any)
            m_view.objects[m_view.current].marked ^= true;
        FinderPreview();
        break;
    case KEY_F4:
        if (t_Window* taskBar = CurrentScreen()->windowHandler->taskBar)
        {
            ISetActiveWindow(taskBar);
            SendWindowMessage(taskBar, TASK_BAR_QUIT, ACT_LMOUSE_UP, nullptr);
        }
        break;
    case KEY_ESCAPE:
        EndGesture();
        if (m_selector)
            SendWindowMessage(Window()->parent, REQUESTER_ITEM_CANCEL, ACT_LMOUSE_UP, nullptr);
        break;
    default:
        if (key > KEY_SPACE && key < 128 && any)
            TypeAhead(static_cast<char>(key));
        else
            return 0;
    }
    return 1;
}

// --- In a file selector

// A name that the user has typed stays while only folders are marked.
void cFinder::FinderPreview()
{
    if (!m_selector)
        return;
    const bool  several = (FileSelectorOf(Window()->parent)->flags & FILE_SELECTOR_MULTIPLE) != 0;
    std::string names;
    uint32_t    count = 0;
    for (const T_FINDER_OBJECT& object : m_view.objects)
    {
        const bool wanted = several || count == 0;
        // The 1 is for the comma, and "less than" leaves room for the closing zero: two names of 5
        // characters need a namesSize of at least 12. A name that doesn't fit is skipped, and a
        // shorter one after it may still go in.
        if (object.marked && object.IsOnDisk() && object.kind != OBJECT_FOLDER && wanted &&
            names.size() + object.name.size() + 1 < m_selector->namesSize)
            names += (count++ > 0 ? "," : "") + object.name;
    }
    if (count > 0)
        snprintf(m_selector->names, m_selector->namesSize, "%s", names.c_str());
    if (count == 1)
        GenerateRequesterPreview(Window()->parent);
}
