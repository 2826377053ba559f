/*
 * Shows the progress of an operation that does not return to the main loop meanwhile.
 * NewProgressBar hangs a T_PROGRESS on the window and hands the same record to a gadget, whose
 * DrawBars reads it. Each accepted update changes the record, draws and presents the window at
 * once, and then looks for Escape. The other functions get the record through ProgressOf, so calls
 * after the window has closed find nothing to work on.
 */
#include "intuition/dialog/progress_bar.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/input/host_event.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

constexpr T_RPOS   PLACE      = {192, 199, 270, 100};
constexpr int16_t  BAR_HEIGHT = 10;
constexpr uint32_t BAR_ITEM   = 2;

static uint32_t ProgressMessage(t_Window* window, uint32_t item, uint32_t message, void*);

// Null once the user or the operation has closed the window.
static T_PROGRESS* ProgressOf(const t_Window* window)
{
    // The window must be known to be open before its fields are read. Comparing the message
    // function then keeps the userData of other kinds of window from being taken for a T_PROGRESS.
    return IsWindowOpen(window) && window->message == ProgressMessage ? static_cast<T_PROGRESS*>(window->userData) : nullptr;
}

// Terminating closes the window at once, whereas Escape only sets a mark: the operation sees it as
// the result of its update and closes the window itself.
static uint32_t ProgressMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        KillProgressBar(window);
    else if (T_PROGRESS* progress = ProgressOf(window); progress && message == ACT_KEY && item == KEY_ESCAPE)
        progress->cancelled = 1;
    return 0;
}

static void DrawBars(t_Window* window, t_gadget* gadget)
{
    const T_PROGRESS* progress = reinterpret_cast<const T_PROGRESS*>(gadget->data);
    const T_RPOS&     user     = window->user;
    ClipInsideWindow(user.x, user.y, user.x + user.w, user.y + user.h);

    int32_t y = gadget->screen.y;
    // Bars lie 11 apart, so the third starts 22 below the first.
    for (uint32_t i = 0; i < progress->bars; ++i, y += BAR_HEIGHT + 1)
    {
        // Avoids a division by zero. The bar is not drawn, but its place stays empty because y
        // still moves on.
        if (progress->maximum[i] == 0)
            continue;
        // Multiplied in 64 bits, since a width of 262 would overflow 32 bits from a value of about
        // 16 million. At 50 of 200 it fills 262 * 50 / 200 = 65, rounded down.
        const uint64_t filled = uint64_t{static_cast<uint16_t>(gadget->screen.w)} * progress->value[i] / progress->maximum[i];
        DrawRectangle(gadget->screen.x, y, static_cast<int32_t>(filled), BAR_HEIGHT, SchemeColour(COLOUR_TITLE_ACTIVE));
        DrawWorkBorder(gadget->screen.x, y, gadget->screen.w, BAR_HEIGHT, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    }
    constexpr int32_t margin = 4;
    // Half the spare height, but at most 4: a user area of 20 and a font of 16 give 2. A font
    // higher than the area gives a negative number, which becomes 0.
    const int32_t     spare  = user.h - GetFontHeight(_IntBase.prefs.gadgetFont);       // none in a session's narrow strip
    _FontBase.activeFont     = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    SetConsoleXY(user.x + margin, user.y + std::clamp(spare / 2, 0, margin));
    // Through "%s", so that a percent sign in the text is printed and not read as a format.
    Print("%s", TextOf(progress->text));
}

// The caller owns the window until KillProgressBar. Null when memory or window fails; updates
// accept that null and report no cancelling, so the operation can run without a bar.
t_Window* NewProgressBar(const char* title, uint32_t maximum)
{
    T_PROGRESS* progress = AllocRecord<T_PROGRESS>();
    if (!progress)
        return nullptr;
    progress->maximum[0] = maximum;
    progress->bars       = 1;

    T_WINDOWOBJINIT init = {.rect = PLACE, .flags = WF_IN_FRONT | WF_BORDER | WF_TITLE, .mask = IDCMP_TERMINATE | IDCMP_KEY,
                            .message = ProgressMessage};
    t_Window* window = NewWindow(title, init);
    if (!window)
    {
        FreeMem(progress);
        return nullptr;
    }
    window->icon     = -1;
    window->userData = progress;
    NewGadget(NewGadgetHandler(window), "ProgressBar",
              {.x = 0, .y = 4, .type = GADGET_TYPE_USER, .base_height = 30, .base_width = static_cast<int16_t>(PLACE.w - 8),
               .item_code = BAR_ITEM, .flags = GADGET_FLAGS_FROM_BOTTOM | GADGET_FLAGS_NO_BORDER, .type_data = progress,
               .user_display = DrawBars});
    WindowToFront(window);
    RebuildScreenLayout();
    return window;
}

// A second call finds no record and does nothing, so the operation may call this even if the user
// was faster.
void KillProgressBar(t_Window* window)
{
    T_PROGRESS* progress = ProgressOf(window);
    if (!progress)
        return;
    // Taken off first, so that messages during the removal find no record. The memory is freed
    // later because the gadget, or an update that is still running, may hold the pointer.
    window->userData = nullptr;
    RemoveWindow(window);
    FreeLater(progress->text.text);
    FreeLater(progress);
}

// Draws this one window outside the normal display pass. What was collected before is flushed
// first, and the background is filled again because the old text and bars would show through. If
// no scene can begin, this picture is left out and the operation goes on.
static void DrawNow(const t_Window* window)
{
    if (!BeginScene())
        return;
    FlushDrawBuffers(nullptr, nullptr, true);
    const T_RPOS& user = window->user;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    DrawRectangle(user.x, user.y, user.w, user.h, window->background);
    RefreshHandlers(window->parts.head);
    FlushDrawBuffers(nullptr, nullptr, true);
    EndScene();
    SwapScreenBuffers();
}

// The operation keeps the main loop from running, so the host's messages are pumped here. The key
// starts as 0, which stands when none is waiting.
static void LookForEscape(T_PROGRESS* progress)
{
    PumpWindowsMessage();
    uint16_t key = 0;
    uint16_t qualifiers;
    GetKeyMessage(&key, &qualifiers);
    if (key == KEY_ESCAPE)
        progress->cancelled = 1;
}

// A null text keeps the former one. The bar counts from 0, and one that does not exist changes and
// draws nothing. A bar beyond those shown keeps its value without being drawn.
bool UpdateExtendProgressBar(t_Window* window, uint32_t value, const char* text, uint32_t bar)
{
    T_PROGRESS* progress = ProgressOf(window);
    // A window that has closed counts as cancelled; a null window, which never opened, does not.
    if (!progress)
        return window != nullptr;       // closed
    if (bar >= MAX_PROGRESS_BARS)
        return progress->cancelled != 0;
    if (text)
        AllocString(&progress->text, text);
    uint32_t& counter = progress->value[bar];
    counter           = value == PROGRESS_STEP ? counter + 1 : value;
    // With a maximum of 10 the value 10 is a full bar, and a further step starts again at 0.
    if (counter > progress->maximum[bar])
        counter = 0;

    DrawNow(window);
    LookForEscape(progress);
    return progress->cancelled != 0;
}

bool UpdateProgressBar(t_Window* window, uint32_t value, const char* text)
{
    return UpdateExtendProgressBar(window, value, text, 0);
}

// The number includes the first bar, whose maximum stays. With bars 3, maxima[0] and maxima[1] go
// to the second and third bar, so the array needs one entry less than there are bars. More than
// four are cut to four.
void ExtendProgressBar(t_Window* window, uint8_t bars, const uint32_t* maxima)
{
    T_PROGRESS* progress = ProgressOf(window);
    if (!progress)
        return;
    progress->bars = std::min<uint8_t>(bars, MAX_PROGRESS_BARS);
    for (uint32_t i = 1; i < progress->bars; ++i)
        progress->maximum[i] = maxima[i - 1];
}

// Starts the bar again at 0, which shows with the next update. A maximum of 0 hides it.
void SetProgressBarMax(t_Window* window, uint8_t bar, uint32_t maximum)
{
    T_PROGRESS* progress = ProgressOf(window);
    if (!progress || bar >= MAX_PROGRESS_BARS)
        return;
    progress->maximum[bar] = maximum;
    progress->value[bar]   = 0;
}
