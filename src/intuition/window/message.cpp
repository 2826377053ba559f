/*
 * Carries messages to windows and commands to handlers by direct calls, so each receiver has
 * finished when the send returns. Window messages go through SendWindowMessageTo, which checks the
 * window's mask; handler commands go through SendHandlerCommand without such a check. The list
 * functions repeat these for the nodes of a list.
 */
#include "intuition/window/message.h"

#include "intuition/intuition_base.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"

static bool IsDelivered(uint32_t mask, uint32_t message)
{
    // The range is tested first because MaskOf keeps just the low five bits: mouse action 0x0001
    // would otherwise depend on the bit of ACT_GAIN_CONTEXT, 0x8001.
    const bool masked = message >= ACT_LOOSE_CONTEXT && message <= LAST_MASKED_MESSAGE;
    return !masked || (mask & MaskOf(message)) != 0;
}

uint32_t SendWindowMessageTo(t_WindowMessage function, t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // A missing function also gives 0, so the sender can't tell it from a message kept out or
    // answered with 0.
    return function && IsDelivered(window->mask, message) ? function(window, item, message, data) : 0;
}

uint32_t SendWindowMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    return SendWindowMessageTo(window->message, window, item, message, data);
}

void SendMessageToWindowList(t_List* windows, uint32_t item, uint32_t message, void* data)
{
    for (t_Window* window : LiveNodesOf<t_Window>(*windows))
        if (!(window->flags & WF_DEPENDANT))
            SendWindowMessage(window, item, message, data);
}

void SendMessageToAllWindowList(t_List* windows, uint32_t message)
{
    for (t_Window* window : LiveNodesOf<t_Window>(*windows))
    {
        SendWindowMessage(window, 0, message, nullptr);
        SendMessageToAllWindowList(&window->children, message);
    }
}

void TerminateWindowList(t_List* windows)
{
    for (t_Window* window : LiveNodesOf<t_Window>(*windows))
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
}

uintptr_t SendHandlerCommand(t_Handler* handler, uint32_t command, const void* argument)
{
    // The record lives until the command returns, so a handler must not keep the pointer to it.
    T_HANDLER_ARGS args{.value = reinterpret_cast<uintptr_t>(argument)};
    return handler->command(handler, command, &args);
}

uintptr_t OfferToHandlers(t_List* handlers, uint32_t command, const void* argument)
{
    // Any result but 0 ends the round, so the order of the list decides who gets the first chance.
    for (t_Handler* handler : LiveNodesOf<t_Handler>(*handlers))
        if (const uintptr_t taken = SendHandlerCommand(handler, command, argument))
            return taken;
    return 0;
}

void SendToHandlers(t_List* handlers, uint32_t command, const void* argument)
{
    for (t_Handler* handler : LiveNodesOf<t_Handler>(*handlers))
        SendHandlerCommand(handler, command, argument);
}

void LooseAllContext()
{
    SendToHandlers(_IntBase.displayHandlers, COMMAND_LOOSE_CONTEXT, nullptr);
}

void RebuildScreenLayout()
{
    SendToHandlers(_IntBase.displayHandlers, COMMAND_LAYOUT, nullptr);
}

void NotifyDisplayHandlers(t_List* handlers)
{
    SendToHandlers(handlers, COMMAND_SCREEN_CHANGED, handlers);
}

void SendFontChangedMessage(t_List* handlers)
{
    SendToHandlers(handlers, COMMAND_FONTS_CHANGED, handlers);
}
