// Windows. A screen's display handler "Window" keeps its top-level windows, front to back; every window keeps its
// children the same way. Title bar, border, menu strip, gadgets, dividers and docks are handlers in the window's part
// list; each takes its share of the window rectangle through a rebuild node, and the rest is the user area.
//
//     T_WINDOWOBJINIT init = {.rect = {40, 40, 300, 200}, .flags = WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE,
//                             .message = MyWindowMessage};
//     t_Window* window = NewWindow("My window", init);
//
// Only the display task, or the main thread at start-up, may call what is declared here.
#pragma once

#include <cstdint>
#include <vector>

#include "exec/Platform/task.h"
#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/core/types.h"
#include "intuition/window/message.h"

struct T_BITMAP;
struct t_Gaget_Handler;
struct T_MENU_HANDLER;
struct T_TEXTURE;
struct T_TEXTURE_BANK;

constexpr uint16_t NODE_WINDOW = 32;        // a closed window has NODE_RELEASED

// Stored in sessions: the numbers are fixed.
enum T_WINDOW_FLAGS : uint32_t
{
    WF_BACKDROP         = 0x1,          // behind all other windows of its list
    WF_OPEN_FULLSCREEN  = 0x2,          // opens maximised
    WF_CLOSE            = 0x4,          // close button
    WF_RESIZE           = 0x8,          // the border can be dragged
    WF_TITLE            = 0x10,
    WF_MOVE             = 0x20,         // the title can be dragged; TileAllWindows takes the window
    WF_BORDER           = 0x40,
    WF_MAXIMISE         = 0x80,         // maximise button
    WF_MINIMISE         = 0x100,        // hide button
    WF_CHILD            = 0x200,        // lives in the parent's child list
    WF_DEPENDANT        = 0x400,        // auxiliary: torn-off menus, popups
    WF_CLIP_PARENT      = 0x800,        // with WF_CHILD: placed in the parent's user area and clipped to it
    WF_IN_FRONT_MODIFY  = 0x1000,       // button that toggles WF_IN_FRONT
    WF_NO_MOUSE         = 0x2000,       // stored only
    WF_NO_BACK          = 0x4000,       // no background is drawn
    WF_IN_FRONT         = 0x8000,       // in front of all windows without it
    WF_TASKBAR          = 0x10000,      // has an entry in the task bar
    WF_NO_MOUSE_LIMIT   = 0x20000,      // the pointer may leave the area while the border is dragged
    WF_ALTF4            = 0x40000,      // Alt+F4 asks it to close
    WF_CLEAR_ZBUFFER    = 0x80000,      // clear depth before it is drawn
    WF_SEETHROUGH       = 0x100000,     // hides nothing behind it
    WF_OPEN             = 0x200000,     // alive; only such windows can be activated
    WF_NO_HIT           = 0x400000,     // the mouse looks through it
    WF_THIN_BORDER      = 0x800000,     // one pixel thinner, and flat
};

enum T_WINDOW_STATE : uint32_t
{
    WINDOW_MAXIMISED      = 0x1,
    WINDOW_HIDDEN         = 0x2,
    WINDOW_BLOCKED        = 0x4,        // waits for its modal requester
    WINDOW_COVERED        = 0x8,        // nothing of it is visible
    WINDOW_MODIFIED       = 0x10,       // the title shows " *"
    WINDOW_DOCKED         = 0x20,
    WINDOW_STARTED        = 0x40,       // drawn once; ACT_FIRSTTIME_RUN is sent
    WINDOW_TITLE_ACTIVE   = 0x80,       // title drawn as active: a popup of the window has the focus
    WINDOW_REBUILT        = 0x100,      // the user area has changed
    WINDOW_CANCELLED      = 0x200,      // its last requester was cancelled
    WINDOW_KEEP_HIDDEN    = 0x400,      // activation does not show it
};

// Where the background picture lies in the user area.
enum T_IMAGE_ALIGNMENT : uint8_t
{
    ALIGN_TOP_LEFT, ALIGN_TOP, ALIGN_TOP_RIGHT,
    ALIGN_LEFT, ALIGN_CENTRE, ALIGN_RIGHT,
    ALIGN_BOTTOM_LEFT, ALIGN_BOTTOM, ALIGN_BOTTOM_RIGHT,
    ALIGN_OFFSET,                       // at imageX, imageY
};

// Zero bytes are a valid start.
struct T_WINDOWOBJINIT
{
    T_RPOS          rect;               // relative to the parent's user area with WF_CLIP_PARENT
    uint32_t        flags;              // T_WINDOW_FLAGS
    uint32_t        mask;               // T_IDCMP; 0: IDCMP_TERMINATE
    int16_t         icon;               // in the icon bank; -1: none
    uint32_t        identifier;         // the creator's own
    T_TEXTURE_BANK* iconBank;           // null: the interface's default window icon
    const char*     bitmap;             // background picture, or null
    t_WindowMessage message;            // null: every message is ignored
    t_Window*       parent;             // with WF_CHILD
};

// The part of rect that is the rebuild function's own is taken off.
using T_WINDOW_REBUILD = void (*)(t_Window* window, t_Handler* part, T_RPOS* rect);

struct T_REBUILD_NODE : t_Node          // "Rebuild", by falling priority
{
    t_Handler*       part;
    T_WINDOW_REBUILD function;
};

enum T_REBUILD_PRIORITY : int16_t
{
    REBUILD_BORDER  = 32,
    REBUILD_TITLE   = 16,
    REBUILD_MENU    = -32,
    REBUILD_DOCK    = -63,              // top and bottom; left and right one less
    REBUILD_DIVIDER = -64,
};

struct T_POINTER_ZONE
{
    T_RPOS   area;                      // screen pixels
    uint16_t image;                     // T_POINTER_IMAGE
};

// Called once a display pass while something of the window is held: dragging, resizing, auto-repeat.
using T_HELD_CALLBACK = void (*)(t_Window* window, void* held);

struct t_Window : t_Node
{
    T_RPOS            rect;             // on the screen
    T_RPOS            savedRect;        // before it was maximised; with WF_CLIP_PARENT in the parent's user area
    T_RPOS            user;             // user area, on the screen
    T_RPOS            relative;         // with WF_CLIP_PARENT: in the parent's user area

    t_List                    parts;        // "Window handlers"
    T_LIST_OF<t_Window>       children;     // "Child windows"
    T_LIST_OF<T_REBUILD_NODE> rebuild;      // "WorkAreaRebuildList"

    T_TABLE_OF<T_RPOS>         visible;         // what no other window covers
    T_TABLE_OF<T_RPOS>         fill;            // background to fill with the colour
    T_TABLE_OF<T_RPOS>         solid;           // areas that gadgets draw themselves
    T_TABLE_OF<T_POINTER_ZONE> pointerZones;
    T_TABLE_OF<T_RPOS>         imagePieces;     // background picture
    T_TABLE_OF<T_RPOS>         texturePieces;   // background texture

    t_Gaget_Handler*  gadgets;          // null until NewGadgetHandler
    T_MENU_HANDLER*   menu;             // null until NewMenuHandler
    void*             userData;         // the creator's own

    t_Window*         activeBefore;     // when this one was created
    t_Window*         parent;
    t_Window*         maximisedChild;

    T_TEXTURE_BANK*   iconBank;
    T_TEXTURE*        texture;          // stretched over the user area; released with the window
    T_BITMAP*         bitmap;
    t_WindowMessage   message;

    T_HELD_CALLBACK   heldCallback;     // one slot for title, border, menus, dividers and gadgets
    void*             held;             // its argument; the gadget when a gadget is held

    STRING            subTitle;
    T_TIMEUNIT        drawTime;
    uint32_t          flags;            // T_WINDOW_FLAGS
    uint32_t          state;            // T_WINDOW_STATE
    uint32_t          identifier;
    uint32_t          mask;             // T_IDCMP
    uint32_t          background;       // colour
    uint16_t          borderWidth;      // pixels; 0 without a border
    int16_t           childCount;
    int16_t           icon;             // -1: none
    int16_t           mouseX, mouseY;   // pointer at the last draw, on the screen
    uint8_t           imageAlignment;   // T_IMAGE_ALIGNMENT
    int16_t           minWidth;
    int16_t           minHeight;
    int16_t           imageX, imageY;   // with ALIGN_OFFSET
};

struct T_WINDOW_HANDLER : t_Handler
{
    T_LIST_OF<t_Window> windows;        // "Window"; head is the front
    t_List*             displayHandlers;
    t_Semaphore         semaphore;      // around creation, removal, re-parenting and the display pass
    t_Window*           previous;       // created last, or active before the last activation
    t_Window*           taskBar;        // its user data is the T_TASKBAR
    t_Window*           underMouse;     // found once a display pass
    t_Window*           capture;        // gets every mouse event
    uint32_t  (*dropHook)(t_List* gadgets, void* message);
    bool        layoutNeeded;
    bool        listChanged;
};

T_WINDOW_HANDLER* NewWindowHandler(t_List* displayHandlers);

// --- Opening and closing. The window keeps the pointer to its name.
t_Window* NewWindow(const char* name, const T_WINDOWOBJINIT& init);
void      RemoveWindow(t_Window* window);
bool      IsWindowOpen(const t_Window* window);         // false for null and for a closed one until the display pass ends
void      NoteWindowListChanged();                      // ACT_EXTERNAL_REBUILD in the next display pass
void      CloseWindow(t_Node* window);                  // a window list's destructor

// --- Order and activation
void      WindowToFront(t_Window* window);
void      WindowToBack(t_Window* window);
bool      SetActiveWindow1(t_Window* window);           // null: none is active
bool      ISetActiveWindow(t_Window* window);           // and raises it
t_Window* IGetActiveWindow();
void      ToggleWindowHidden(t_Window* window);

// Links a window into a list: windows in front, ordinary ones, backdrops; inside each of the three by falling priority.
void      QueueWindow(t_List* windows, t_Window* window);

// --- Finding
std::vector<t_Window*> WindowsIn(const t_List& windows);                // as they lie now: a message or question may change that
t_Window* IFindWindow(const char* name);                                // top-level windows
t_Window* FindWindowInList(t_List* windows, const char* name);          // children first
t_Window* FindWindowAtPoint(t_List* windows, int16_t x, int16_t y);
void      MakeWindowHierarchyName(const t_Window* window, char* text, uint32_t size);
t_Window* FindWindowByHierarchy(const char* text);

// --- Place and size
void IMoveWindow(t_Window* window, int16_t x, int16_t y, bool absolute);
void SizeWindow(t_Window* window, int16_t width, int16_t height);
void ResizeWindow(t_Window* window, const T_RPOS* rect);
void RecalcUserSize(t_Window* window);
void MaxiFFWindow(t_Window* window, bool keep);         // toggles; with keep a maximised window stays so
void GetMaximiseArea(T_RPOS* area);                     // the screen less the task bar
void RefitMaximisedWindows();                           // after the task bar has changed
void FitWindowsToScreen();                              // after the screen has: the user can still reach each one

enum T_TILE_MODE : uint32_t
{
    TILE_COLUMNS = 0,
    TILE_ROWS    = 1,
    TILE_CASCADE = 2,
};
void TileAllWindows(t_List* windows, const T_RPOS* area, uint32_t mode);

// --- Appearance
void SetWindowBitmap(t_Window* window, const char* name);
void SetWindowSubTitle(t_Window* window, const char* text);
void AddWindowPointerZone(t_Window* window, const T_POINTER_ZONE* zone);    // for one layout

// What no other window covers of a part of the window. Replaces the pieces.
void GetVisiblePieces(const t_Window* window, const T_RPOS* area, T_TABLE* pieces);

// --- Parts
inline t_Window* WindowOf(const t_Handler* part)
{
    return static_cast<t_Window*>(part->userData);
}
T_REBUILD_NODE* NewWindowRebuild(t_Window* window, t_Handler* part, int16_t priority, T_WINDOW_REBUILD function);
void            RemoveWindowRebuild(T_REBUILD_NODE* node);
void            SetHeldCallback(t_Window* window, T_HELD_CALLBACK callback, void* held);
void            ClearHeldCallback(t_Window* window);

// --- Parents
void SetWindowParent(t_Window* window, t_Window* parent);      // null: a top-level window
