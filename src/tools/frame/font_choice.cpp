#include "tools/frame/font_choice.h"

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/font.h"

T_FONTSEL* FontChoiceOf(const t_Window* owner)
{
    for (const t_Window* child : owner->children)
        if (t_Node* part = FindNode(child->parts.head, "FontSel"))
            return static_cast<T_FONTSEL*>(part);
    return nullptr;
}

void OpenFontChoice(t_Window* owner, uint32_t id, const char* title)
{
    if (T_FONTSEL* open = FontChoiceOf(owner))
        CloseRequesterWindow(open->window);
    t_List patterns;
    t_Node fonts{.name = "*.fnt"};
    InitList(&patterns, "Patterns", nullptr, 0);
    AddTail(&patterns, &fonts);
    const std::string    folder = MakePathFromResources("Fonts")->text;
    const T_FONTSEL_INIT init   = {.files = {.owner = owner, .id = id, .filterIndex = 1, .filterList = &patterns, .title = title,
                                             .okText = "Open", .folder = folder.c_str()}};
    NewFontSelector(&init);
}

// The new one first: often they are the same.
void ChangeFont(T_FONT*& font, const char* name)
{
    T_FONT* old = font;
    font        = OpenInterfaceFont(name);
    CallLater([](void* unused) { RemoveResource(static_cast<T_FONT*>(unused)); }, old);
}
