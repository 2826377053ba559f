/*
 * Links an object to a window's list of parts. The handler record carries a pointer back to the
 * object, and the two static callbacks use it to reach the virtual methods. Commands for mouse,
 * keys and letting go come in through one callback, drawing through the other.
 */
#include "tools/frame/window_part.h"

#include "intuition/window/clip.h"

namespace
{
struct T_OBJECT_PART : t_Handler
{
    cWindowPart* object;
};
}

t_Handler* cWindowPart::AttachPart(t_Window* window, const char* name, int16_t priority)
{
    // The size passed makes room for the derived record, which the cast relies on.
    auto* part = static_cast<T_OBJECT_PART*>(NewHandler(&window->parts, Command, Refresh, name, priority, sizeof(T_OBJECT_PART), window));
    if (part)
        part->object = this;
    return part;
}

uintptr_t cWindowPart::Command(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    cWindowPart* object = static_cast<T_OBJECT_PART*>(part)->object;
    switch (command)
    {
    case COMMAND_MOUSE:         return object->OnMouse(*reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    case COMMAND_KEY:           return object->OnKey(*reinterpret_cast<const T_KEY_MSG*>(args->value));
    case COMMAND_LOOSE_CONTEXT: object->OnLetGo(); return 0;
    default:                    return 0;
    }
}

void cWindowPart::Refresh(t_Handler* part)
{
    const T_RPOS& user = WindowOf(part)->user;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    static_cast<T_OBJECT_PART*>(part)->object->DrawPart();
}
