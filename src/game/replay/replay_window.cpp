// How the replay controls look: a row of buttons and names at the foot of the screen, and below it the time and its bar.
#include <algorithm>
#include <cctype>
#include <utility>

#include "exec/core/log.h"
#include "game/replay/replay_controls.h"
#include "game/replay/replay_internal.h"
#include "intuition/application/application.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/window/window.h"
#include "picasso/card_options.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "vehicles/car.h"

// --- Texts

std::string GetCameraCaption(const char* camera)
{
    // An empty name matches none of these tests and comes back unchanged from the next return. The
    // pointer itself must not be null, since its first character is read.
    const auto is = [camera](const char* name) { return CompareNoCase(camera, name) == 0; };
    if (ToUpperChar(*camera) == 'C' || is("LoadingCamera") || is("TitleCamera") || is("ThumbCamera"))
        return "TV";
    if (*camera != 'R' && *camera != 'G')
        return camera;
    // The leading letter and all digits go, so "RHood2" becomes "Hood". "R12" would leave nothing
    // and is shown whole instead. Unlike the C above, only a capital R or G counts.
    std::string name = camera + 1;
    std::erase_if(name, [](unsigned char c) { return std::isdigit(c); });
    return name.empty() ? camera : name;
}

static std::string TimeText()
{
    // Both stay zero without a replay, so the text keeps its form. Each time has its own buffer
    // because one FormatText call reads both.
    uint32_t position = 0, length = 0;
    char     first[16], second[16];
    if (const t_Replay* replay = Game_GetWorldReplay())
        GetReplayTimes(replay, &position, &length);
    return FormatText("%s / %s", FormatRaceTime(first, sizeof first, static_cast<int32_t>(position)),
                      FormatRaceTime(second, sizeof second, static_cast<int32_t>(length)));
}

// Any item that is not the time, the speed or the driver is taken for the camera. A null view, or
// a car without a player, gives a fallback text.
std::string Game_ReplayGadgetText(uint32_t item, const T_XGAME_HANDLER* view)
{
    if (item == REPLAY_ITEM_TIME)
        return TimeText();
    if (item == REPLAY_ITEM_SPEED)
        return FormatText("%u×", GameLink.stepsPerFrame.load());
    if (item == REPLAY_ITEM_DRIVER)
        return view && view->car && view->car->player ? view->car->player->name : "";
    // Has to precede the camera's name, which would otherwise hide the mode whenever a camera is
    // set.
    if (view && view->cameraMode == CAMERA_AUTO)
        return "AUTO";
    return view && view->camera ? GetCameraCaption(view->camera->name) : "TV";
}

// Made anew for every picture: the automatic cameras change without anybody's doing.
static void DrawText(t_Window*, t_gadget* gadget)
{
    const std::string text = Game_ReplayGadgetText(gadget->itemCode, _GameBase.views.handlers[0]);
    Game_DrawText(gadget->screen, text.c_str(), {Game_Font(FONT_ROW), Game_Colour(INK_TEXT), TEXT_AT_CENTRE});
}

// --- The time bar

T_TICK_SPACING GetTickSpacing(uint32_t length)
{
    // A replay of 90 seconds gets a tick each second and a major one every ten. From two minutes
    // on the step is 30 seconds with majors at full minutes; from five minutes on step and major
    // are equal, so every tick is major.
    constexpr uint32_t second = 1000, minute = 60 * second;
    if (length < 2 * minute)
        return {second, 10 * second};
    return {length < 5 * minute ? minute / 2 : minute, minute};
}

// Between the places where the knob touches the gadget's ends.
static T_RPOS TrackOf(const t_gadget* bar)
{
    // The knob is a square as high as the gadget, so the track loses half that height at each end.
    // A box of 640 by 40 gives a track 600 wide and 10 high, starting 20 in and 15 down.
    const T_RPOS& box = bar->screen;
    return AreaAt(box.x + box.h / 2, box.y + box.h * 3 / 8, box.w - box.h, box.h / 4);
}

// Maps a time to a pixel column; a length of zero gives the left end instead of a division by
// zero. The product needs 64 bits: 1800 pixels times 1,200,000 ms (20 minutes) already exceeds a
// signed 32-bit value.
static int32_t PlaceOn(const T_RPOS& track, uint32_t time, uint32_t length)
{
    return track.x + (length ? static_cast<int32_t>(int64_t{track.w} * time / length) : 0);
}

static void DrawTicks(const T_RPOS& track, uint32_t length)
{
    constexpr uint32_t   black = 0xFF000000, grey = 0xFFA0A0A0;
    const T_TICK_SPACING spacing = GetTickSpacing(length);
    // Starts at one step and stops short of the length, so neither end of the track gets a tick,
    // and an empty replay gets none at all.
    for (uint32_t time = spacing.step; time < length; time += spacing.step)
        Game_FillRect(AreaAt(PlaceOn(track, time, length), track.y, Game_Scaled(2.5f), track.h), time % spacing.major ? grey : black);
}

static void DrawTimeBar(t_Window*, t_gadget* bar)
{
    constexpr uint32_t silver = 0xFFCACACA, yellow = 0xFFFFE400;
    constexpr uint16_t knobPicture = 4;
    const T_RPOS       track = TrackOf(bar);
    uint32_t           position = 0, length = 0;
    if (const t_Replay* replay = Game_GetWorldReplay())
        GetReplayTimes(replay, &position, &length);
    // Painted from back to front: the track, its ticks, then the knob over both.
    Game_FillRect(track, silver);
    DrawTicks(track, length);

    const int32_t size = bar->screen.h;
    if (bar->iconBank)
        Game_DrawImageWithin(SetBankActiveTexture(bar->iconBank, knobPicture),
                             AreaAt(PlaceOn(track, position, length) - size / 2, bar->screen.y, size, size), yellow);
}

static void FollowPointer(t_Window* window, void* held)
{
    // ControlTimeBar passes this to HoldGadget and also calls it directly, so a press counts
    // before the pointer has moved.
    auto*        bar = static_cast<t_gadget*>(held);
    const T_RPOS track = TrackOf(bar);
    int16_t      x, y;
    GetMouseXY(&x, &y);
    // The value is a share of the track, not a time: halfway along gives half of TIME_BAR_RANGE. A
    // pointer beyond either end is clamped, and the minimum width of 1 prevents a division by
    // zero. It is set before the message goes out, so that the receiver finds the new value.
    bar->value = std::clamp((x - track.x) * TIME_BAR_RANGE / std::max<int32_t>(track.w, 1), 0, TIME_BAR_RANGE);
    SendGadgetMessage(window, bar, ACT_LMOUSE_DOWN);
}

// The release counts wherever the pointer is by then: it ends the pause.
static uint32_t ControlTimeBar(t_Window* window, t_gadget* bar, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return 0;
    // A double click must count as a press too, or the second of two quick clicks would not take
    // hold of the knob.
    if (message->action == ACT_LMOUSE_DOWN || message->action == ACT_LMOUSE_DBL)
    {
        HoldGadget(window, bar, FollowPointer);
        FollowPointer(window, bar);
    }
    else if (message->action == ACT_LMOUSE_UP)
    {
        LetGadgetGo(window, bar);
        SendGadgetMessage(window, bar, ACT_LMOUSE_UP);
    }
    return 1;
}

// --- The window

namespace
{

struct T_ROW_ENTRY
{
    T_REPLAY_ITEM item;
    uint16_t      picture;      // 0: a text
    uint8_t       width;        // in buttons
    bool          beginsGroup;
};

// Left to right on the screen. LayOutRow reads this table both to measure and to build, so a
// change here moves everything consistently. The widths add up to 24 buttons; an omitted
// beginsGroup is false.
constexpr T_ROW_ENTRY ROW[] = {
    {REPLAY_ITEM_CLOSE, 15, 1},
    {REPLAY_ITEM_PREVIOUS_VIEW, 9, 1, true}, {REPLAY_ITEM_CAMERA, 0, 3}, {REPLAY_ITEM_NEXT_VIEW, 1, 1}, {REPLAY_ITEM_CAMERA_MODE, 13, 1},
    {REPLAY_ITEM_PREVIOUS_CAR, 10, 1, true}, {REPLAY_ITEM_DRIVER, 0, 5}, {REPLAY_ITEM_NEXT_CAR, 2, 1},
    {REPLAY_ITEM_BACK, 11, 1, true}, {REPLAY_ITEM_PAUSE, 14, 1}, {REPLAY_ITEM_PLAY, 5, 1}, {REPLAY_ITEM_FORWARD, 3, 1},
    {REPLAY_ITEM_SLOWER, 7, 1, true}, {REPLAY_ITEM_SPEED, 0, 2}, {REPLAY_ITEM_FASTER, 8, 1},
    {REPLAY_ITEM_OPEN, 6, 1, true}, {REPLAY_ITEM_SAVE, 12, 1},
};

// In pixels.
struct T_MEASURES
{
    int32_t button;
    int32_t gap;        // between two gadgets
    int32_t margin;     // around them all, and between two groups
};

}

static t_gadget* NewPanel(t_Window* window, const T_RPOS& rect, uint32_t item, t_GadgetDisplay display, uint32_t flags)
{
    return NewGadget(NewGadgetHandler(window), "", {.x = rect.x, .y = rect.y, .type = GADGET_TYPE_USER, .base_height = rect.h,
                                                    .base_width = rect.w, .item_code = item, .flags = flags | GADGET_FLAGS_NO_BORDER,
                                                    .icon_bank = _GameBase.replay.icons, .user_display = display});
}

// Lit under the pointer, and while the replay does what it says. A frame shows which has the keys.
static void DrawButton(t_Window* window, t_gadget* button)
{
    constexpr uint32_t LATER = 0xFEFFFFFF;      // an opaque frame would lie below what is filled
    const T_RPOS&      box   = button->screen;
    // Exactly one of the pause and play buttons is lit at any time. That colour takes precedence
    // over the one for the pointer.
    const bool         isOn  = button->itemCode == (Game_IsPaused() ? REPLAY_ITEM_PAUSE : REPLAY_ITEM_PLAY);
    Game_FillRect(box, Game_Colour(isOn ? INK_ACCENT : IsPointerOver(window, button) ? INK_DISABLED : INK_LINE));
    // The frame is made of one-pixel outlines, each one pixel further in than the last.
    if (GetCurrentGadget(window) == button)
        for (int32_t inset = 0; inset < Game_Scaled(4); ++inset)
            DrawOutLineBox(box.x + inset, box.y + inset, box.w - 2 * inset, box.h - 2 * inset, Game_Colour(INK_TEXT) & LATER);
    if (button->iconBank)
        Game_DrawImageWithin(SetBankActiveTexture(button->iconBank, button->icon), button->screen, Game_Colour(INK_TEXT));
}

static t_GadgetInput PressButton;      // what every icon button does

// Page Up and Page Down, a pad's shoulders, change the truck; for a button they would be two arrows more.
static uint32_t ControlButton(t_Window* window, t_gadget* button, T_MOUSE_MSG* message)
{
    // The action number alone is not enough: IsKeyMessage must confirm that it is a key. The
    // window's own handler then gets it directly, bypassing the button.
    const bool isPageKey = message->action == KEY_PAGE_UP || message->action == KEY_PAGE_DOWN;
    return isPageKey && IsKeyMessage(message) ? Game_ReplayControlsHandler(window, message->action, ACT_KEY, nullptr)
                                              : PressButton(window, button, message);
}

static void NewButton(t_Window* window, const T_RPOS& rect, const T_ROW_ENTRY& entry)
{
    t_gadget* button = NewIconGadget(window, _GameBase.replay.icons, rect.x, rect.y, rect.w, rect.h, entry.item, entry.picture);
    if (!button)
        return;
    button->display = DrawButton;
    // Keeps the input function that the new gadget came with, for ControlButton to call. One
    // variable serves the whole row, which relies on NewIconGadget giving each button the same
    // function.
    PressButton = std::exchange(button->input, ControlButton);
}

// Returns where the row ends; without a window it only measures.
static int32_t LayOutRow(t_Window* window, const T_MEASURES& measures, int32_t x)
{
    // At a scale of 1 the row is 24 buttons of 58, five group margins of 16 and 16 gaps of 4, thus
    // 1536 pixels. A group's margin comes on top of the usual gap.
    for (const T_ROW_ENTRY& entry : ROW)
    {
        x += entry.beginsGroup ? measures.margin : 0;
        const T_RPOS rect = AreaAt(x, measures.margin, entry.width * measures.button, measures.button);
        if (window && entry.picture)
            NewButton(window, rect, entry);
        else if (window)
            NewPanel(window, rect, entry.item, DrawText, GADGET_FLAGS_PASSIVE);
        x += rect.w + measures.gap;
    }
    // The last gadget has no neighbour, so its gap is taken off again; otherwise the row would sit
    // off centre.
    return x - measures.gap;
}

static void AddGadgets(t_Window* window, const T_MEASURES& measures)
{
    constexpr int32_t timeButtons = 7;          // the time's width
    // The first pass, without a window, yields the width that centres the second one.
    const int32_t     width = LayOutRow(nullptr, measures, 0), left = (window->user.w - width) / 2;
    const int32_t     y = measures.margin + measures.button + measures.gap, height = measures.button * 3 / 4;
    const int32_t     timeWidth = timeButtons * measures.button;
    LayOutRow(window, measures, left);
    NewPanel(window, AreaAt(left, y, timeWidth, height), REPLAY_ITEM_TIME, DrawText, GADGET_FLAGS_PASSIVE);
    // The bar takes what the time leaves of the row's width, so both lines end at the same column:
    // 1536 - 406 = 1130 pixels at a scale of 1.
    const T_RPOS       barRect     = AreaAt(left + timeWidth, y, width - timeWidth, height);
    constexpr uint32_t onlyByMouse = GADGET_FLAGS_DISABLED | GADGET_FLAGS_ALWAYS_HIT;
    if (t_gadget* bar = NewPanel(window, barRect, REPLAY_ITEM_TIME_BAR, DrawTimeBar, onlyByMouse))
        bar->input = ControlTimeBar;
    // Only possible once the row exists. As each fit builds new gadgets, the keys return to the
    // pause button every time.
    SetCurrentGadget(window, FindGadgetByItemCode(window, REPLAY_ITEM_PAUSE));
}

// NewHandler allocates this from its size alone, so it should hold only plain members that need no
// constructor.
struct T_POINTER_PART : t_Handler
{
    T_POINT last;
};

// At rest it would stand in the middle of the picture.
static void AddPointerPart(t_Window* window)
{
    const auto refresh = [](t_Handler* part)
    { Game_FollowPointer(static_cast<t_Window*>(part->userData), &static_cast<T_POINTER_PART*>(part)->last); };
    // Starts from the pointer's present place, so that the first refresh doesn't take a resting
    // pointer for one that moved.
    if (t_Handler* part = NewHandler(&window->parts, nullptr, refresh, "Pointer", 0, sizeof(T_POINTER_PART), window))
        GetMouseXY(&static_cast<T_POINTER_PART*>(part)->last.x, &static_cast<T_POINTER_PART*>(part)->last.y);
}

static T_TEXTURE_BANK* OpenIcons()
{
    constexpr uint32_t ontoCard = RES_ACTIVATE | RES_ON_CARD;
    return static_cast<T_TEXTURE_BANK*>(OpenAppResource(GameLink.application, &_PicassoBase->textureBanks, "ReplayIcons", ontoCard, 0));
}

// Along the foot of the game's window, with new gadgets in its scale.
static void FitToGameWindow(t_Window* window)
{
    const T_MEASURES measures = {.button = Game_Scaled(58), .gap = Game_Scaled(4), .margin = Game_Scaled(16)};
    // Room for the buttons and the lower line at three quarters of their height: 133 pixels at a
    // scale of 1.
    const int32_t    height = 2 * measures.margin + measures.button * 7 / 4;
    const T_RPOS&    area = _GameBase.system.window->user;
    const T_RPOS     place = AreaAt(area.x, area.y + area.h - height, area.w, height);
    ResizeWindow(window, &place);
    // Takes the first gadget until none is left, as removing one while walking the list would lose
    // the way to the next.
    while (t_gadget* gadget = FirstOf<t_gadget>(NewGadgetHandler(window)->gadgets))
        RemoveGadget(window, gadget);
    // Comes after the resize, because the row is centred in the window's new width.
    AddGadgets(window, measures);
}

t_Window* NewReplayControlsWindow()
{
    constexpr uint32_t    background = 0xFF1C1C1C;
    const T_WINDOWOBJINIT init = {
        .flags = WF_CHILD | WF_CLIP_PARENT | WF_IN_FRONT,
        .mask = IDCMP_TERMINATE | IDCMP_KEY | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_ABORT | IDCMP_REQUESTER_CANCEL,
        .icon = -1,
        .message = Game_ReplayControlsHandler,
        .parent = _GameBase.system.window,
    };
    t_Window* window = NewWindow("Replay controls", init);
    if (!window)
        return nullptr;
    window->background = background;
    // Must precede the fit: gadgets receive the bank when they are made, and those without one
    // draw no picture.
    _GameBase.replay.icons = OpenIcons();
    FitToGameWindow(window);
    AddPointerPart(window);
    return window;
}

void Game_FitReplayControls()
{
    if (_GameBase.replay.controls)
        FitToGameWindow(_GameBase.replay.controls);
}

T_RPOS Game_AreaAboveReplayControls(const T_RPOS& area)
{
    const t_Window* controls = _GameBase.replay.controls;
    // With the controls' top at 947, an area from 0 to 1080 shrinks to a height of 947. At least
    // one pixel remains even if the controls cover it all; area.h must be 1 or more for the clamp
    // to be valid.
    return controls ? AreaAt(area.x, area.y, area.w, std::clamp<int32_t>(controls->rect.y - area.y, 1, area.h)) : area;
}
