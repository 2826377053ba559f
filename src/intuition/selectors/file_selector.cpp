// The file selector around its files: name, type, buttons, and what the owner is told.
#include "intuition/selectors/file_selector.h"

#include <algorithm>
#include <cstdio>

#include "exec/file/file.h"
#include "intuition/dialog/requester.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/selectors/file_selector_internal.h"
#include "intuition/selectors/selector_texts.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"
#include "picasso/text/text.h"

// Builds the selector window from a requester, hangs a record with its state on the window, and
// routes messages between gadgets, owner and the caller's callback. The record's buffers are
// shared: the name field edits fileName in place, and a view gets pointers to the same name,
// folder and pattern. Every way of accepting runs through AnswerFileSelector, which sends the
// requester's OK only once the typed text has proved to be a file name. Creation has a fixed
// order, because the bottom rows determine the space for the files, and the view or the list must
// exist before it can be laid out and scanned.
constexpr uint32_t FIRST_OWN_ITEM = 0x9000;     // the owner hears of the items below

// Declared ahead because FileSelectorOf uses its address to tell a file selector from other
// requesters.
static uint32_t FileSelectorCallback(t_Window* window, uint32_t item, uint32_t message, void* data);

T_FILE_SELECTOR* FileSelectorOf(const t_Window* window)
{
    const T_REQUESTER* requester = RequesterOf(window);
    // The data is cast only after the callback has matched, as other requesters keep something
    // else there. It is null until NewFileSelector has stored the record, so messages during
    // creation can get null here.
    return requester && requester->callback == FileSelectorCallback ? static_cast<T_FILE_SELECTOR*>(requester->data) : nullptr;
}

// The requester's id goes out as item code and the record as data. An owner that has been closed
// meanwhile is left out. The window must be a requester, since its record is read without a test.
static void TellOwner(const t_Window* window, uint32_t message)
{
    const T_REQUESTER* requester = RequesterOf(window);
    if (IsWindowOpen(requester->owner))
        SendWindowMessage(requester->owner, requester->id, message, requester->data);
}

void GenerateRequesterPreview(t_Window* window)
{
    // Does nothing for a window that isn't a file selector.
    if (FileSelectorOf(window))
        TellOwner(window, ACT_REQUESTER_PREVIEW);
}

// --- Place

int32_t SelectorRowHeight()
{
    // The extra 4 pixels leave room around the text: a font 16 high gives rows of 20.
    return GetFontHeight(_IntBase.prefs.gadgetFont) + 4;
}

// On the right half of the screen, larger with a larger font.
static T_RPOS SelectorPlace(int16_t width, int16_t height)
{
    constexpr int32_t X = 320;
    constexpr int16_t Y = 32;

    // Both sizes are changed in place, so this has to come before the position is worked out from
    // the width.
    AdjustSizeFromFont(&width, &height, _IntBase.prefs.gadgetFont);
    // On a screen from 0 to 800, a width of 400 stays at 320 and one of 600 moves left to 200. One
    // of 900 would give -100 and is held at 0: the left edge wins over the right.
    return {static_cast<int16_t>(std::max<int32_t>(std::min<int32_t>(X, ScreenMaxX - width), ScreenMinX)), Y, width, height};
}

// Makes the present size the smallest allowed, so it belongs after the window has got its intended
// size.
static void SetLeastSize(t_Window* window)
{
    window->minWidth  = window->rect.w;
    window->minHeight = window->rect.h;
}

// Makes room for a preview at the right of the files. The window must be a file selector, as the
// record is used without a test.
void ExtendFileSelector(t_Window* window, int16_t previewWidth, int16_t width, int16_t height)
{
    const T_RPOS place                   = SelectorPlace(width, height);
    // Set before the window is resized, because the layout that follows a resize subtracts this
    // width from the files.
    FileSelectorOf(window)->previewWidth = static_cast<int16_t>(previewWidth + SELECTOR_MARGIN);
    ResizeWindow(window, &place);
    SetLeastSize(window);
}

// The view is told even if its place is unchanged: the same command makes it take note of a new
// pattern, which it reads through its pointer to the record.
static void LayoutFileView(T_FILE_SELECTOR* selector, const T_RPOS& area)
{
    selector->view.x = area.x;
    selector->view.y = area.y;
    selector->view.w = area.w;
    selector->view.h = area.h;
    _IntBase.selectionHandler(&selector->view, FILE_VIEW_LAYOUT);
}

static T_RPOS AreaOfFiles(const t_Window* window, const T_FILE_SELECTOR* selector)
{
    const int32_t y = selector->topSpace + SELECTOR_MARGIN;
    // With a user area of 400 by 300, a margin of 4, no top space, no preview and a bottom space
    // of 50, the files get 392 by 246 at (4, 4). Sizes stop at 0 when the window leaves nothing
    // over.
    return {SELECTOR_MARGIN, static_cast<int16_t>(y),
            static_cast<int16_t>(std::max(window->user.w - 2 * SELECTOR_MARGIN - selector->previewWidth, 0)),
            static_cast<int16_t>(std::max(window->user.h - selector->bottomSpace - y, 0))};
}

static void LayoutFileSelector(t_Window* window, T_FILE_SELECTOR* selector)
{
    // The two fields keep their left edge and height and stretch to the buttons. This needs
    // buttonsWidth, which AddChoiceRows sets.
    for (t_gadget* field : {selector->nameField, selector->typeBox})
        ResizeGadget(field, window->user.w - selector->buttonsWidth - SELECTOR_MARGIN - field->base.x, field->base.h);
    const T_RPOS area = AreaOfFiles(window, selector);
    if (selector->hasView)
        LayoutFileView(selector, area);
    else
        LayoutFileBrowser(selector, area);
}

// --- Types of files

static const char* DefaultPattern(const T_FILE_REQUESTER_INIT* init)
{
    return init->defaultPattern ? init->defaultPattern : "*.*";
}

static void SetPattern(T_FILE_SELECTOR* selector, const char* pattern)
{
    snprintf(selector->pattern, sizeof(selector->pattern), "%s", pattern);
}

// Chooses the pattern in force at the start; FillTypeBox later looks it up to select the matching
// entry.
static void SetFirstPattern(T_FILE_SELECTOR* selector, const T_FILE_REQUESTER_INIT* init)
{
    const uint32_t count  = init->filterList ? CountListEntries(init->filterList) : 0;
    // The index counts from 1, so 0 and numbers past the end mean the default pattern. Index 2
    // takes one step from the first entry and gets the second.
    const bool     listed = init->filterIndex > 0 && init->filterIndex <= count;
    SetPattern(selector, listed ? StepListEntries(init->filterList, init->filterIndex - 1)->name : DefaultPattern(init));
    selector->filterIndex = init->filterIndex;
}

// The filter list's entries come first, so that a choice is their number; then the default pattern if it isn't one of them.
static void FillTypeBox(t_Gaget_Handler* gadgets, t_gadget* box, const T_FILE_SELECTOR* selector, const T_FILE_REQUESTER_INIT* init)
{
    t_List*    entries = &DropBoxOf(box)->entries;
    const auto add     = [gadgets, entries](const char* pattern)
    {
        NewListEntry(gadgets, pattern, {.type = GADGET_TYPE_DROP_BOX, .entry_list = entries});
    };
    if (init->filterList)
        for (const t_Node* filter : NodesOf<t_Node>(*init->filterList))
            add(filter->name);
    // Added only when missing, so that the box doesn't show the default twice.
    if (!FindNode(entries->head, DefaultPattern(init)))
        add(DefaultPattern(init));
    // Must come after all entries are in: the pattern is either one of the filters or the default,
    // and both are listed by now.
    UpdateDropBox(box, GetNodePosition(entries, FindNode(entries->head, selector->pattern)));
}

static void ChooseType(t_Window* window, T_FILE_SELECTOR* selector)
{
    const T_DROP_BOX_ENTRY* type = GetDropBoxEntry(selector->typeBox);
    SetPattern(selector, type->name);
    // Back to counting from 1. With three filters and the default added behind them, choosing the
    // default gives 4, which lies past the filter list and so means the default again if it is
    // passed to a new selector.
    selector->filterIndex = static_cast<uint32_t>(DropBoxOf(selector->typeBox)->current) + 1;
    // A view learns of the new pattern through the layout command, while the selector's own list
    // has to be read again.
    if (selector->hasView)
        LayoutFileView(selector, AreaOfFiles(window, selector));
    else
        ScanFileSelectorFolder(selector);
}

// --- What the user does

uint32_t AnswerFileSelector(t_Window* window, T_FILE_SELECTOR* selector)
{
    // The OK message goes out only when a file name is left in the field. Otherwise a folder was
    // opened, the field was empty or an error was shown, and the user goes on in the name field.
    if (TakeTypedPath(window, selector))
        return SendWindowMessage(window, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
    ActivateStringGadget(window, selector->nameField);
    return 1;
}

static void GoToParent(T_FILE_SELECTOR* selector)
{
    if (selector->hasView)
        _IntBase.selectionHandler(&selector->view, FILE_VIEW_PARENT);
    else
        OpenSelectorFolder(selector, "..");
}

// Returns nonzero if the key was used; with 0 the callback goes on to treat it like any other
// message.
static uint32_t KeyOnSelector(t_Window* window, T_FILE_SELECTOR* selector, const T_KEY_MSG* message)
{
    switch (message->key)
    {
    case KEY_ESCAPE:
        // The "| 1" counts the key as used whatever the message returns, so the callback stops
        // there and doesn't touch the selector again after a cancel.
        return SendWindowMessage(window, REQUESTER_ITEM_CANCEL, ACT_LMOUSE_UP, nullptr) | 1;
    case KEY_BACKSPACE:
        GoToParent(selector);
        return 1;
    default:
        // Codes from FIRST_KEY_CODE up aren't characters and are left alone, so the cast sees only
        // typed ones.
        return message->key < FIRST_KEY_CODE ? TypeInFileList(window, selector, static_cast<char>(message->key)) : 0;
    }
}

// Without a callback the answer is 0, the same as for a message nobody used.
static uint32_t TellCallback(t_Window* window, const T_FILE_SELECTOR* selector, uint32_t item, uint32_t message, void* data)
{
    return selector->callback ? selector->callback(window, item, message, data) : 0;
}

static uint32_t GadgetMessage(t_Window* window, T_FILE_SELECTOR* selector, uint32_t item, uint32_t message, void* data)
{
    switch (item)
    {
    case FILE_ITEM_OK:
        // OK has a code of its own here instead of the requester's, so that the typed text is
        // examined before the requester hears of it.
        return AnswerFileSelector(window, selector);
    case FILE_ITEM_NAME:
        return message == ACT_LMOUSE_DBL ? AnswerFileSelector(window, selector) : 0;
    case FILE_ITEM_TYPE:
        ChooseType(window, selector);
        return 1;
    case FILE_ITEM_PARENT:
        GoToParent(selector);
        return 1;
    case FILE_ITEM_FILES:
    case FILE_ITEM_DRIVE:
        return FileBrowserMessage(window, selector, item, message);
    case FILE_ITEM_THIRD:
        TellCallback(window, selector, item, message, data);
        // The callback may have closed the window, and TellOwner reads the requester from it.
        if (IsWindowOpen(window))
            TellOwner(window, ACT_REQUESTER_SELECT);
        return 1;
    default:
        // Gadgets that the caller added with codes in the selector's range end up here.
        return TellCallback(window, selector, item, message, data);
    }
}

static uint32_t FileSelectorCallback(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    T_FILE_SELECTOR* selector = FileSelectorOf(window);
    // Messages already arrive while the window is being built. Until the record and its name field
    // exist there is nothing to handle them with.
    if (!selector || !selector->nameField)
        return 0;
    if (message == ACT_KEY && KeyOnSelector(window, selector, static_cast<T_KEY_MSG*>(data)))
        return 1;
    // No return here: after the new layout the resize is passed on like other messages, so that
    // the caller can move its own gadgets.
    if (message == ACT_WINDOW_RESIZE)
        LayoutFileSelector(window, selector);
    if (message >= ACT_LOOSE_CONTEXT)
        return TellCallback(window, selector, item, message, data);
    // The code decides who hears of a gadget: from 0x9000 up, and for the third button, it is the
    // selector; lower codes belong to gadgets of the owner and go to its window.
    if (item >= FIRST_OWN_ITEM || item == FILE_ITEM_THIRD)
        return GadgetMessage(window, selector, item, message, data);

    // Item 0 is the window's background.
    t_Window* owner = RequesterOf(window)->owner;
    return item != 0 && IsWindowOpen(owner) ? SendWindowMessage(owner, item, message, data) : 0;
}

// --- Creation

// Returns how far the button reaches from the right edge.
static int16_t AddButton(t_Window* window, const char* text, uint32_t item, uint32_t secondItem, int16_t x, int16_t y)
{
    constexpr int16_t WIDTH = 75;

    t_gadget* button = text ? NewGadget(FindGadgetHandler(window), text,
                                        {.x = x, .y = y, .type = GADGET_TYPE_BUTTON, .base_width = WIDTH, .item_code = item,
                                         .flags = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM})
                            : nullptr;
    if (!button)
        return x;
    button->secondItemCode = secondItem;
    // Uses the gadget's real width, because autosizing may have made it differ from WIDTH.
    return static_cast<int16_t>(x + button->rect.w + SELECTOR_MARGIN);
}

// Returns the label's width, or 0 if it couldn't be made, so that both fields can start to the
// right of the wider label.
static int16_t AddLabel(t_Window* window, const char* text, int16_t y)
{
    constexpr int16_t TEXT_OFFSET = 2;      // to stand level with the text in the field

    const t_gadget* label = NewGadget(FindGadgetHandler(window), text,
                                      {.x = SELECTOR_MARGIN, .y = static_cast<int16_t>(y + TEXT_OFFSET), .type = GADGET_TYPE_TEXT,
                                       .flags = GADGET_FLAGS_FROM_BOTTOM});
    return label ? label->rect.w : int16_t{0};
}

// Two rows at the bottom: the type with OK and the third button, below it the name with Cancel.
static bool AddChoiceRows(t_Window* window, T_FILE_SELECTOR* selector, const T_FILE_REQUESTER_INIT* init)
{
    constexpr int16_t FIELD_X = 50;         // at least

    t_Gaget_Handler* gadgets = FindGadgetHandler(window);
    const int16_t    nameY   = SELECTOR_MARGIN;
    // Measured from the bottom, so the larger value is the upper row.
    const int16_t    typeY   = static_cast<int16_t>(nameY + SelectorRowHeight() + SELECTOR_MARGIN);
    const int32_t    labels  = std::max(AddLabel(window, SelectorText(SELECTOR_FILE, 0), nameY),
                                        AddLabel(window, SelectorText(SELECTOR_FILE, 1), typeY));
    // With a margin of 4, labels 30 wide would give 42 and the fields start at 50; labels 60 wide
    // move them to 72.
    const int16_t    fieldX  = static_cast<int16_t>(std::max<int32_t>(FIELD_X, labels + 3 * SELECTOR_MARGIN));
    // The field works on the record's fileName itself, so the code that answers reads the typed
    // text there. The limit leaves a byte for the terminator.
    selector->nameField      = NewGadget(gadgets, "Name String",
                                         {.x = fieldX, .y = static_cast<int16_t>(nameY + 1), .type = GADGET_TYPE_STRING,
                                          .item_code = FILE_ITEM_NAME,
                                          .max = sizeof(selector->fileName) - 1, .flags = GADGET_FLAGS_FROM_BOTTOM,
                                          .type_data = selector->fileName,
                                          .data_size = sizeof(selector->fileName)});
    selector->typeBox        = NewGadget(gadgets, "Dropbox",
                                         {.x = fieldX, .y = typeY, .type = GADGET_TYPE_DROP_BOX, .item_code = FILE_ITEM_TYPE,
                                          .flags = GADGET_FLAGS_FROM_BOTTOM});
    if (!selector->nameField || !selector->typeBox)
        return false;
    FillTypeBox(gadgets, selector->typeBox, selector, init);

    // OK and the third button share the upper row, so the third starts where OK ends; without an
    // OK text it moves to the edge. Cancel carries the requester's own code, as nothing needs
    // examining first.
    const int16_t ok     = AddButton(window, init->okText, FILE_ITEM_OK, REQUESTER_ITEM_OK, SELECTOR_MARGIN, typeY);
    const int16_t third  = AddButton(window, init->thirdText, FILE_ITEM_THIRD, 0, ok, typeY);
    const int16_t cancel = AddButton(window, init->cancelText, REQUESTER_ITEM_CANCEL, 0, SELECTOR_MARGIN, nameY);
    // The wider of the two rows counts, which keeps both fields clear of the buttons.
    selector->buttonsWidth = std::max(third, cancel);
    // Added to the space the caller asked for. With rows of 20 and a margin of 4, typeY is 28 and
    // the rows take 56 pixels. AreaOfFiles depends on this, so it has to be done before a view is
    // created.
    selector->bottomSpace += static_cast<int16_t>(typeY + SelectorRowHeight() + 2 * SELECTOR_MARGIN);
    return true;
}

// Offers the place of the files to another part of the program. False means that there is no
// handler or that it declined, and the selector then builds its own list.
static bool CreateFileView(t_Window* window, T_FILE_SELECTOR* selector)
{
    if (!_IntBase.selectionHandler)
        return false;
    const T_RPOS area = AreaOfFiles(window, selector);
    // Folder and path point to the same buffer: the view starts in the selector's folder and
    // writes the one it moves to back there. As the pointers lead into the record, the view must
    // not use them after the record is gone.
    selector->view    = {.folder = selector->folder, .window = window, .x = area.x, .y = area.y, .w = area.w, .h = area.h,
                         .pattern = selector->pattern, .names = selector->fileName, .namesSize = sizeof(selector->fileName),
                         .path = selector->folder, .pathSize = sizeof(selector->folder)};
    // Until now the field held the selector's window, for the view to be created in. The answer
    // replaces it, and 0 stands for no view.
    selector->view.window = reinterpret_cast<t_Window*>(_IntBase.selectionHandler(&selector->view, FILE_VIEW_CREATE));
    if (selector->view.window)
        JoinTabOrder(window, selector->view.window);
    return selector->view.window != nullptr;
}

static T_FILE_SELECTOR* AddSelectorRecord(t_Window* window, const T_FILE_REQUESTER_INIT* init)
{
    // The record is made as one of the window's parts, so it belongs to the window and isn't freed
    // here.
    T_FILE_SELECTOR* selector = static_cast<T_FILE_SELECTOR*>(
        NewHandler(&window->parts, nullptr, nullptr, "FileSel", 0, sizeof(T_FILE_SELECTOR), init->userData));
    if (!selector)
        return nullptr;
    selector->flags       = init->flags;
    selector->id          = init->id;
    selector->callback    = init->callback;
    selector->topSpace    = init->topSpace;
    selector->bottomSpace = init->bottomSpace;
    SetFirstPattern(selector, init);
    if (!init->folder || !OpenSelectorFolder(selector, init->folder))
        OpenSelectorFolder(selector, ".");      // one that was remembered may be gone
    snprintf(selector->fileName, sizeof(selector->fileName), "%s", init->fileName ? init->fileName : "");
    // Works in place: "C:\Work\Green.tex" becomes "Green.tex". The path of the given name is not
    // used to choose the folder.
    StripPath(selector->fileName, selector->fileName);
    return selector;
}

// Returns the window, or null if the requester, the record or one of the two fields couldn't be
// made; what was built until then is closed again.
t_Window* NewFileSelector(const T_FILE_REQUESTER_INIT* init)
{
    constexpr uint32_t LISTENS = IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW
                               | IDCMP_REQUESTER_TERMINATE;
    constexpr int16_t  WIDTH   = 400;
    constexpr int16_t  HEIGHT  = 300;

    const T_REQUESTER_INIT requesterInit = {.owner = init->owner, .rect = SelectorPlace(WIDTH, HEIGHT),
                                            .windowFlags = WF_CLOSE | WF_RESIZE | WF_TITLE | WF_MOVE,
                                            .id = init->id, .name = init->title, .callback = FileSelectorCallback, .callbackMask = LISTENS,
                                            .options = init->options};
    T_REQUESTER*           requester     = NewRequesterWindow(&requesterInit);
    if (!requester)
        return nullptr;

    t_Window*        window   = requester->window;
    T_FILE_SELECTOR* selector = AddSelectorRecord(window, init);
    // Stored before any gadget is added, since FileSelectorOf finds the record only through this
    // pointer.
    requester->data           = selector;
    if (!selector || !AddChoiceRows(window, selector, init))
    {
        CloseRequesterWindow(window);
        return nullptr;
    }
    // Needs the bottom space that AddChoiceRows has just added up, as the view is created in its
    // final place.
    selector->hasView = CreateFileView(window, selector);
    if (!selector->hasView)
        AddFileBrowser(window, selector);
    LayoutFileSelector(window, selector);
    // The first real scan: when the record opened its folder there was neither list nor view to
    // fill.
    ScanFileSelectorFolder(selector);
    SetLeastSize(window);
    ActivateStringGadget(window, selector->nameField);
    return window;
}
