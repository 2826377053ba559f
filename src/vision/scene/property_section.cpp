/*
 * Walks a tree of scene items and opens the property text of each as a script. Where the wanted
 * section is found, the callback hears of its begin, its commands and its end, in this order. The
 * item and the caller's word travel in the script's two user words.
 */
#include "vision/scene/property_section.h"

#include "vision/scene/object.h"

// The begin and end calls get a list of one empty field, which carries the two words.
static void CallWithoutFields(t_Script* script, uint16_t id, T_SCRIPT_CALLBACK callback)
{
    // Field and list live on the stack, so the callback must not keep pointers to them.
    T_SCRIPT_FIELD field = {};
    field.user1 = script->user1;
    field.user2 = script->user2;
    t_sList fields;
    InitSList(&fields);
    AddSTail(&fields, &field);
    callback(id, &fields);
}

void ReadListPropertySection(t_List* items, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                             uintptr_t user)
{
    for (T_SCENE_ITEM* item : NodesOf<T_SCENE_ITEM>(*items))
        ReadObjectPropertySection(item, section, commands, callback, user);
}

void ReadObjectPropertySection(T_SCENE_ITEM* item, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                               uintptr_t user)
{
    // This comes before the test for empty text, since children may have properties where their
    // parent has none.
    if (item->flags & RES_HIERARCHICAL)
        ReadListPropertySection(&item->subResources, section, commands, callback, user);
    if (item->properties.size == 0)
        return;

    t_Script* script = OpenScript(item->name, 0, item->properties.text, item->properties.size);
    if (!script)
        return;
    script->user1 = reinterpret_cast<uintptr_t>(item);
    script->user2 = user;
    if (FindMarker(script, section))
    {
        CallWithoutFields(script, PROPERTIES_BEGIN, callback);
        // Items of other types still get the begin and end calls.
        if (item->type == RESOURCE_MODEL || item->type == RESOURCE_VIEW_CONTEXT || item->type == RESOURCE_LIGHT)
            ReadScriptCommands(script, section, commands, callback);
        CallWithoutFields(script, PROPERTIES_END, callback);
    }
    RemoveResource(script);
}
