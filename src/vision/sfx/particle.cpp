// Particle systems, the store of their elements, and the start and stop of all.
#include "vision/sfx/particle.h"

#include <algorithm>

#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/display/program_resource.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/sfx/sfx_base.h"

// Keeps the particle systems and the store of elements that their bursts are made from. Elements
// are allocated in blocks and wait in one free list; a burst moves one into its system's list, and
// clearing, forgetting an owner or destroying a system moves it back. Every system is in its
// caller's list and also in a chain through nextSystem, by which owners are forgotten and the
// shutdown finds the systems of all lists. InitParticules has to come first, since it makes the
// semaphore and the lists that the rest uses.
T_SFX_BASE _SfxBase;

// --- The store

namespace
{
constexpr uint32_t BLOCK_ELEMENTS = 1000;

struct T_ELEMENT_BLOCK : t_Node
{
    t_Element* elements;
};

// The element lies inside its block's array, so it is only unlinked and its table freed; the
// memory goes with the block.
void FreeParticuleElement(t_Node* element)
{
    SubTable(&static_cast<t_Element*>(element)->particles);
    SubNode(element);
}

void FreeElementBlock(t_Node* block)
{
    if (t_Element* elements = static_cast<T_ELEMENT_BLOCK*>(block)->elements)
        FreeMem(elements);
    DelNode(block);
}
}

void AllocParticuleBlock(uint32_t count, uint32_t particles)
{
    // EmitParticules already holds this semaphore when it gets here through TakeParticuleElement,
    // so the same task must be able to take it twice.
    const cSemaphoreLock lock(&_SfxBase.lock);
    auto* block = NewTailOf<T_ELEMENT_BLOCK>(&_SfxBase.blocks, nullptr);
    if (!block)
        return;
    block->elements = static_cast<t_Element*>(AllocMemC(size_t{count} * sizeof(t_Element)));
    // If the array could not be allocated, the loop does nothing and the block stays listed with
    // null elements, which FreeElementBlock allows for.
    for (uint32_t i = 0; block->elements && i < count; ++i)
    {
        AddTable(&block->elements[i].particles, sizeof(T_PARTICULE), particles + 1);
        AddTail(&_SfxBase.freeElements, &block->elements[i]);
    }
}

t_Element* TakeParticuleElement(t_Particule_base* system)
{
    // The new block is sized for the system that found the store empty; others enlarge an
    // element's table when they take it.
    if (IsListEmpty(&_SfxBase.freeElements))
        AllocParticuleBlock(BLOCK_ELEMENTS, system->particles);
    auto* element = static_cast<t_Element*>(SubHead(&_SfxBase.freeElements));
    if (!element)
        return nullptr;
    // One entry above the burst, as AllocParticuleBlock makes them. A table of 21 taken for a
    // system of 50 needs 51 and is asked to grow by 30.
    const uint32_t needed = system->particles + 1u;
    if (element->particles.capacity < needed)
        ResizeTable(&element->particles, needed - element->particles.capacity);
    // The particles of the last burst are still in the table, because returning an element leaves
    // them there.
    EmptyTable(&element->particles);
    element->live = 0;
    AddTail(&system->elements, element);
    ++system->liveElements;
    return element;
}

void ReturnParticuleElement(t_Particule_base* system, t_Element* element)
{
    element->live = 0;
    SubNode(element);
    AddHead(&_SfxBase.freeElements, element);       // taken next: else all would grow to the largest system's size in turn
    --system->liveElements;
}

// Each pass moves the element to another list, so the loop relies on its successor having been
// read before the body runs.
static void ReturnElements(t_Particule_base* system)
{
    for (t_Element* element : system->elements)
        ReturnParticuleElement(system, element);
}

void ClearParticuleSystem(t_List* list)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    for (t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        ReturnElements(system);
}

void ForgetParticuleOwner(const t_object* object)
{
    if (!_SfxBase.systems)
        return;
    const cSemaphoreLock lock(&_SfxBase.lock);
    for (t_Particule_base* system = _SfxBase.systems; system; system = system->nextSystem)
    {
        if (system->owner != object)
            continue;
        // The particles' places are in the owner's space. Without an owner they would be drawn as
        // world positions, so the bursts end here too.
        system->owner = nullptr;
        ReturnElements(system);
    }
}

// --- Systems

t_Particule_base* NewParticuleBase(t_List* list, const char* name)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    auto* system = NewTailOf<t_Particule_base>(list, nullptr);
    if (!system)
        return nullptr;
    AllocString(&system->name, name);
    // The node borrows the text of the system's own string, so that string has to live as long as
    // the node. The cast is needed because the system's name hides the node's.
    static_cast<t_Node*>(system)->name = system->name.text;
    // No destructor: the elements belong to the blocks, not to the system.
    InitList(&system->elements, "Elements", nullptr, 0);
    std::fill_n(system->colours, PARTICULE_COLOURS, T_RGBA{255.0f, 255.0f, 255.0f, 255.0f});
    std::fill_n(system->colourWords, PARTICULE_COLOURS, COLOUR_WHITE);
    system->startSize = system->endSize = 8.0f;
    system->lifetime = 4.0f;
    system->colourStates = 1;
    system->animationSpeed = 1;
    system->chuckTime = 1000;
    SetParticuleBlendMode(system, 0);
    system->nextSystem = _SfxBase.systems;
    _SfxBase.systems = system;
    return system;
}

// Walks the links instead of the systems, so the first in the chain needs no case of its own.
static void UnchainSystem(const t_Particule_base* system)
{
    for (t_Particule_base** link = &_SfxBase.systems; *link; link = &(*link)->nextSystem)
    {
        if (*link != system)
            continue;
        *link = system->nextSystem;
        return;
    }
}

void DestroyParticuleBase(t_Node* node)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    auto* system = static_cast<t_Particule_base*>(node);
    // The elements go back to the store before the node that holds their list is deleted.
    ReturnElements(system);
    UnchainSystem(system);
    if (system->texture)
        RemoveResource(system->texture);
    for (STRING* text : {&system->name, &system->textureName, &system->attach[ATTACH_TRAIL].name, &system->attach[ATTACH_DEATH].name})
        FreeString(text);
    DelNode(system);
}

void SetParticuleBlendMode(t_Particule_base* system, uint32_t mode)
{
    constexpr uint32_t blended = 0x15811, added = 0x19811;      // both by the alpha of texture and colour
    system->blend = static_cast<uint16_t>(mode);
    // A mode above 1 is stored in blend but leaves the drawing mode as it was.
    if (mode <= 1)
        system->drawingMode = mode ? added : blended;
}

// --- Start and stop

static void OpenPrograms()
{
    constexpr uint32_t flags = RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD;
    // The order is the one SetQuadPrograms counts by: shaded and additive gives 2 * 1 + 1 = 3,
    // VP_particle_sm_add.
    constexpr const char* names[PARTICULE_PROGRAMS] = {
        "VP_particle_blend", "VP_particle_add", "VP_particle_sm_blend", "VP_particle_sm_add", "FP_particle", "FP_particle_sm"};
    for (uint32_t i = 0; i < PARTICULE_PROGRAMS; ++i)
    {
        t_List* list = i < PARTICULE_FRAGMENT ? &_PicassoBase->vertexPrograms : &_PicassoBase->fragmentPrograms;
        if (ResourceExists(list, names[i], flags))
            _SfxBase.programs[i] = OpenResourceAs<T_PROGRAM_RESOURCE>(list, names[i], flags);
    }
}

void InitParticules()
{
    _SfxBase.usesPrograms = _PicassoBase->shaderLevel > 0;
    InitSemaphore(&_SfxBase.lock, "Particle");
    InitList(&_SfxBase.freeElements, "FreeElements", FreeParticuleElement, 0);
    InitList(&_SfxBase.blocks, "ElementBlocks", FreeElementBlock, 0);
    if (_SfxBase.usesPrograms)
        OpenPrograms();
    AddUserValueCallback(&_SfxBase.shown, "N particles", 0, 10000);
    // Must be set before the next call, as CreateParticuleRings does nothing while this is false.
    _SfxBase.isRunning = true;
    CreateParticuleRings();
}

void KillParticules()
{
    for (t_Particule_base* system = _SfxBase.systems; system; system = system->nextSystem)
        ReturnElements(system);
    ReleaseParticuleRings();
    for (T_PROGRAM_RESOURCE*& program : _SfxBase.programs)
    {
        if (program)
            RemoveResource(program);
        program = nullptr;
    }
    // The free list goes before the blocks, because its nodes and their tables lie in the blocks'
    // memory. Elements still in a system's list would keep their tables, hence the loop at the
    // top.
    EmptyList(&_SfxBase.freeElements, 0);
    EmptyList(&_SfxBase.blocks, 0);
    FreeSemaphore(&_SfxBase.lock);
    _SfxBase.isRunning = false;
}
