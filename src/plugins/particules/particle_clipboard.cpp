// Particle systems on the clipboard, as a list of copies.
#include <string>

#include "intuition/input/clipboard.h"
#include "picasso/text/text.h"
#include "picasso/texture/texture.h"
#include "plugins/particules/particle_document.h"
#include "vision/sfx/sfx_base.h"

// Scripts link systems by name: two of one name in a list could not be told apart.
static std::string FreeName(const t_List* list, const std::string& wanted)
{
    std::string name = wanted;
    for (uint32_t number = 2; FindNode(list->head, name.c_str()); ++number)
        name = wanted + " " + std::to_string(number);
    return name;
}

// All of it but its living particles. Its attachments are found again by their names, if the list has them.
static void CopySystem(const t_Particule_base* source, t_List* list)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    t_Particule_base*    copy = NewParticuleBase(list, FreeName(list, TextOf(source->name)).c_str());
    if (!copy)
        return;

    const t_Particule_base own = *copy;
    *copy = *source;
    static_cast<t_Node&>(*copy) = own;
    copy->name = own.name;
    copy->elements = own.elements;
    copy->liveElements = 0;
    copy->nextSystem = own.nextSystem;

    copy->textureName = {};
    AllocString(&copy->textureName, TextOf(source->textureName));
    if (copy->texture)
        ++copy->texture->useCount;

    for (T_PARTICULE_ATTACH& slot : copy->attach)
    {
        const char* name = TextOf(slot.system ? slot.system->name : slot.name);
        t_Node*     target = *name ? FindNode(list->head, name) : nullptr;
        slot.name = {};
        AllocString(&slot.name, name);
        slot.system = target != copy ? static_cast<t_Particule_base*>(target) : nullptr;
    }
}

static uint32_t ParticleAction(uint32_t action, void* storage, void* data)
{
    auto* stored = static_cast<t_List*>(storage);
    if (action == CLIP_INIT)
        InitList(stored, "Particules", DestroyParticuleBase, 0);
    if (action == CLIP_COPY || action == CLIP_FREE)
        EmptyList(stored, 0);
    if (action == CLIP_COPY)
        CopySystem(static_cast<t_Particule_base*>(data), stored);

    const auto* system = FirstOf<t_Particule_base>(*stored);
    if (system && action == CLIP_PASTE)
        CopySystem(system, static_cast<t_List*>(data));
    if (system && action == CLIP_PRINT)
        Print("%s", TextOf(system->name));
    return system != nullptr;
}

void RegisterParticleClipboard()
{
    RegisterClipType("Particule", CLIP_PARTICULE, ParticleAction, sizeof(t_List));
}
