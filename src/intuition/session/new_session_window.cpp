// The dialog that creates a session.
#include <cstring>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/gadget/combo.h"
#include "intuition/gadget/string_gadget.h"
#include "intuition/intuition_base.h"
#include "intuition/session/dialog_form.h"
#include "intuition/session/session_internal.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"

namespace
{
enum T_NEW_ITEM : uint32_t
{
    ITEM_CREATE       = 1,
    ITEM_CANCEL       = 2,
    ITEM_NAME         = 3,
    ITEM_PASSWORD     = 4,
    ITEM_REPETITION   = 5,
    ITEM_SAVE         = 6,
    ITEM_APPLICATION  = 7,
    ITEM_APPLICATIONS = 192,
};

enum T_NEW_TEXT : uint32_t
{
    TITLE_DIFFERENT   = 0,
    TEXT_DIFFERENT    = 1,
    TITLE_EXISTS      = 2,
    TEXT_EXISTS       = 3,
    TITLE_NEW         = 4,
    TEXT_CREATE       = 5,
    TEXT_CANCEL       = 6,
    TEXT_NAME         = 7,
    TEXT_PASSWORD     = 8,
    TIP_PASSWORD      = 9,
    TEXT_REPETITION   = 10,
    TIP_REPETITION    = 11,
    TEXT_APPLICATIONS = 12,
    TEXT_SAVE         = 13,
    TIP_CREATE        = 14,
    TIP_CANCEL        = 15,
    TIP_NAME          = 16,
    TIP_APPLICATIONS  = 17,
    TIP_SAVE          = 18,
};

constexpr uint32_t QUESTION_EXISTS = 0;

struct T_NEW_SESSION_DIALOG
{
    t_Window* parent;           // may be null
    t_gadget* applications;     // a check box each
    t_gadget* create;
    t_gadget* save;
    char      password[4 * PASSWORD_CHARACTERS + 1];
    char      repetition[4 * PASSWORD_CHARACTERS + 1];
};

T_NEW_SESSION_DIALOG* DialogOf(const t_Window* window)
{
    return static_cast<T_NEW_SESSION_DIALOG*>(window->userData);
}

const char* Text(uint32_t number)
{
    return SessionText(&_SessionBase.newTexts, number);
}

// --- Creating

T_NEW_SESSION TakeInput(const T_NEW_SESSION_DIALOG* dialog, const char* name)
{
    T_NEW_SESSION session = {.name = name, .password = dialog->password, .save = dialog->save->value != 0};
    for (const t_gadget* box : NodesOf<t_gadget>(ComboOf(dialog->applications)->contents))
        if (box->value == 0)
            session.leftOut.push_back(box->name);
    return session;
}

void Create(t_Window* window)
{
    T_NEW_SESSION_DIALOG* dialog = DialogOf(window);
    char                  name[SESSION_NAME_SIZE];
    if (!MakeSessionName(name, sizeof(name), _SessionBase.newSessionName))
        return;
    if (strcmp(dialog->password, dialog->repetition) != 0)
        NewMsgBox(window, Text(TITLE_DIFFERENT), Text(TEXT_DIFFERENT), BOX_OK | BOX_ICON_WARNING, ITEM_PASSWORD);
    else if (SessionExists(name))
        NewMsgBox(window, Text(TITLE_EXISTS), Text(TEXT_EXISTS), BOX_YES_NO | BOX_ICON_QUESTION, QUESTION_EXISTS);
    else
        CreateSession(TakeInput(dialog, name));
}

void OpenExisting(t_Window* window)
{
    char name[SESSION_NAME_SIZE];
    if (MakeSessionName(name, sizeof(name), _SessionBase.newSessionName))
        SwitchSession(window, name, DialogOf(window)->save->value != 0);
}

// --- The window

void EnableCreate(t_Window* window)
{
    char       name[SESSION_NAME_SIZE];
    t_gadget*  button  = DialogOf(window)->create;
    const bool allowed = !_SessionBase.locked && MakeSessionName(name, sizeof(name), _SessionBase.newSessionName);
    button->flags      = allowed ? button->flags & ~GADGET_FLAGS_DISABLED : button->flags | GADGET_FLAGS_DISABLED;
}

void CloseDialog(t_Window* window)
{
    T_NEW_SESSION_DIALOG* dialog = DialogOf(window);
    if (IsWindowOpen(dialog->parent))
        dialog->parent->state &= ~uint32_t{WINDOW_BLOCKED};
    FillMem(dialog->password, sizeof(dialog->password), 0);
    FillMem(dialog->repetition, sizeof(dialog->repetition), 0);
    FreeLater(dialog);
    RemoveWindow(window);
}

void StartDialog(t_Window* window)
{
    T_NEW_SESSION_DIALOG* dialog = DialogOf(window);
    if (IsWindowOpen(dialog->parent))
        dialog->parent->state |= WINDOW_BLOCKED;
    EnableCreate(window);
    UpdateComboUserArea(dialog->applications);
}

uint32_t DialogItem(t_Window* window, uint32_t item, uint32_t message)
{
    switch (item)
    {
    case ITEM_NAME:
        EnableCreate(window);
        if (message == ACT_LMOUSE_DBL)
            Create(window);
        return 1;
    case ITEM_CREATE:
        Create(window);
        return 1;
    case ITEM_CANCEL:
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
        return 1;
    default:
        return 0;
    }
}

uint32_t DialogMessage(t_Window* window, uint32_t item, uint32_t message, void*)
{
    switch (message)
    {
    case ACT_TERMINATE:
        CloseDialog(window);
        return 1;
    case ACT_KEY:
        return item == KEY_ESCAPE ? SendWindowMessage(window, 0, ACT_TERMINATE, nullptr) : 0;
    case ACT_FIRSTTIME_RUN:
        StartDialog(window);
        return 1;
    case ACT_REQUESTER_OK:
        if (item != QUESTION_EXISTS)
            return AnswerSessionQuestion(window, item, message);
        OpenExisting(window);
        return 1;
    default:
        return DialogItem(window, item, message);
    }
}

void AddApplications(t_Window* window, T_NEW_SESSION_DIALOG* dialog, int32_t top)
{
    constexpr int16_t MARGIN = 8;
    constexpr int16_t LEFT   = 4;

    const int16_t buttons = static_cast<int16_t>(dialog->create->rect.h + dialog->save->rect.h + 2 * MARGIN);
    dialog->applications  = NewGadget(window->gadgets, "Applications",
                                      {.x = MARGIN, .y = static_cast<int16_t>(top), .type = GADGET_TYPE_COMBO,
                                       .base_height = static_cast<int16_t>(window->user.h - top - buttons),
                                       .base_width = static_cast<int16_t>(window->user.w - 2 * MARGIN), .item_code = ITEM_APPLICATIONS,
                                       .flags = GADGET_FLAGS_VERTICAL, .hover_text = Text(TIP_APPLICATIONS)});
    int32_t y = 2;
    SaveSetGadgetList(window->gadgets, &ComboOf(dialog->applications)->contents);
    for (const T_APPLICATION* application : _ApplicationBase.applications)
        if (const t_gadget* box = NewGadget(window->gadgets, application->name,
                                            {.x = LEFT, .y = static_cast<int16_t>(y), .type = GADGET_TYPE_CHECK_BOX,
                                             .item_code = ITEM_APPLICATION, .init_val = 1}))
            y += box->rect.h + 2;
    RestoreGadgetList(window->gadgets);
}

void AddGadgets(t_Window* window, T_NEW_SESSION_DIALOG* dialog, bool saveAllowed)
{
    constexpr int16_t BUTTON_GAP = 4;

    dialog->create = AddDialogButton(window, Text(TEXT_CREATE),
                                     {.item_code = ITEM_CREATE, .flags = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_DISABLED,
                                      .hover_text = Text(TIP_CREATE)});
    AddDialogButton(window, Text(TEXT_CANCEL),
                    {.x = static_cast<int16_t>(dialog->create->rect.w + BUTTON_GAP), .item_code = ITEM_CANCEL,
                     .flags = GADGET_FLAGS_FROM_RIGHT, .hover_text = Text(TIP_CANCEL)});

    cDialogForm form(window, {Text(TEXT_NAME), Text(TEXT_PASSWORD), Text(TEXT_REPETITION)});
    t_gadget*   name = form.Add(Text(TEXT_NAME), {.type = GADGET_TYPE_STRING, .item_code = ITEM_NAME, .max = SESSION_NAME_SIZE - 1,
                                                  .flags = GADGET_FLAGS_REPORT_DRAG, .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL,
                                                  .hover_text = Text(TIP_NAME),
                                                  .type_data = _SessionBase.newSessionName, .data_size = SESSION_NAME_SIZE});
    form.Add(Text(TEXT_PASSWORD), {.type = GADGET_TYPE_STRING, .item_code = ITEM_PASSWORD, .max = PASSWORD_CHARACTERS,
                                   .flags = GADGET_FLAGS_SECRET, .hover_text = Text(TIP_PASSWORD), .type_data = dialog->password,
                                   .data_size = sizeof(dialog->password)});
    form.Add(Text(TEXT_REPETITION), {.type = GADGET_TYPE_STRING, .item_code = ITEM_REPETITION, .max = PASSWORD_CHARACTERS,
                                     .flags = GADGET_FLAGS_SECRET, .hover_text = Text(TIP_REPETITION), .type_data = dialog->repetition,
                                     .data_size = sizeof(dialog->repetition)});
    form.AddCaption(Text(TEXT_APPLICATIONS));
    dialog->save = NewGadget(window->gadgets, Text(TEXT_SAVE),
                             {.x = 8, .y = static_cast<int16_t>(dialog->create->rect.h + 8), .type = GADGET_TYPE_CHECK_BOX,
                              .item_code = ITEM_SAVE, .init_val = saveAllowed,
                              .flags = GADGET_FLAGS_FROM_BOTTOM | (saveAllowed ? 0u : GADGET_FLAGS_DISABLED),
                              .hover_text = Text(TIP_SAVE)});
    AddApplications(window, dialog, form.NextRow());
    ActivateStringGadget(window, name);
}
}

t_Window* OpenNewSessionWindow(t_Window* parent, bool saveAllowed)
{
    constexpr int16_t  HEIGHT = 280;        // room for some of the applications
    constexpr uint32_t FLAGS  = WF_IN_FRONT | WF_BORDER | WF_MOVE | WF_TITLE | WF_CLOSE;

    T_NEW_SESSION_DIALOG* dialog = AllocRecord<T_NEW_SESSION_DIALOG>();
    if (!dialog)
        return nullptr;
    dialog->parent   = parent;
    t_Window* window = NewDialog(Text(TITLE_NEW), {.rect = {.h = HEIGHT}, .flags = FLAGS | (parent ? WF_CHILD : 0u),
                                                   .mask = IDCMP_TERMINATE | IDCMP_KEY | IDCMP_FIRSTTIME_RUN | IDCMP_REQUESTER_OK,
                                                   .message = DialogMessage, .parent = parent});
    if (!window)
    {
        FreeMem(dialog);
        return nullptr;
    }
    window->userData = dialog;
    AddGadgets(window, dialog, saveAllowed);
    return window;
}
