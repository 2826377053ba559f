// The control task steps a document's particles while the display task edits them: both hold the engine's "Particle" lock.
#include "plugins/particules/particle_document.h"

#include <cmath>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/controls/resource_folders.h"
#include "vision/scene/fog.h"
#include "vision/scene/scene.h"
#include "vision/sfx/sfx_base.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Keeps a list of particle systems, edits it and plays the selected ones in a preview. The first
// DrawPreview makes a small scene and a handler that steps the whole list on the control task;
// each later draw lets the selected systems emit, aims the camera and displays the list. Changes
// to systems in that list therefore take the engine's lock, and adding or removing the handler
// takes the control lock. Selection and emitters hold plain pointers to elements, so these must be
// dropped before an element is destroyed.
cParticleDocument::cParticleDocument(cScriptEditor* editor)
    : cScriptDocument(editor, DestroyParticuleBase, {.colour = 0xFF30363E, .sections = 31})
{
    SetDefault3DContext(&m_context);
}

void cParticleDocument::OnClosed()
{
    // Both are null if no preview was ever drawn. The handler works on m_elements, so it has to go
    // before the base class closes the document.
    if (m_stepper)
    {
        const cSemaphoreLock control(&_ExecBase.control);
        DelHandler(m_stepper);
    }
    if (m_stage)
        RemoveResource(m_stage);
    cScriptDocument::OnClosed();
}

void cParticleDocument::Read(const std::string& path)
{
    LoadParticules(m_editor->State(), path.c_str(), &m_elements);
}

bool cParticleDocument::WriteScript(const std::string& path)
{
    return SaveParticules(path.c_str(), &m_elements);
}

t_Node* cParticleDocument::NewElement(const char* name)
{
    return NewParticuleBase(&m_elements, name);
}

STRING* cParticleDocument::NameOfElement(t_Node* element)
{
    return &static_cast<t_Particule_base*>(element)->name;
}

bool cParticleDocument::TakeSlider(uint32_t item)
{
    // The base class handles the slider inside this lock, because the rows are bound to fields
    // that the stepping task reads.
    const cSemaphoreLock lock(&_SfxBase.lock);
    return cScriptDocument::TakeSlider(item);
}

bool cParticleDocument::TakeFile(uint32_t, const std::string& path, const std::string& name)
{
    auto* texture = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), OPEN_TO_DRAW | RES_FULL_PATH);
    // Nothing has been touched yet, so a texture that fails to open leaves the element with its
    // old one.
    if (!texture)
        return false;

    const cSemaphoreLock lock(&_SfxBase.lock);
    ClearParticuleSystem(&m_elements);      // living particles point at the cuts of the old one
    if (Current()->texture)
        RemoveResource(Current()->texture);
    // The reference from the opening passes to the system, which is why the old texture was
    // released above and the new one is not released here.
    Current()->texture = texture;
    AllocString(&Current()->textureName, name.c_str());
    return true;
}

// --- Commands

// With the attachments that lead to it.
static void DeleteSystem(const t_List& systems, t_Particule_base* deleted)
{
    // One lock spans the search and the destruction, so the control task cannot follow a slot to a
    // system that is already gone.
    const cSemaphoreLock lock(&_SfxBase.lock);
    for (t_Particule_base* system : NodesOf<t_Particule_base>(systems))
    {
        for (T_PARTICULE_ATTACH& slot : system->attach)
        {
            if (slot.system != deleted)
                continue;
            slot.system = nullptr;
            FreeString(&slot.name);
        }
    }
    DestroyParticuleBase(deleted);
}

void cParticleDocument::DeleteCurrent()
{
    // Kept first, since Current() gives null after the next line.
    t_Particule_base* deleted = Current();
    SetCurrent(nullptr);
    // DrawPreview walks m_selected and looks up m_emitters by address; an entry left in either
    // would reach freed memory.
    std::erase(m_selected, deleted);
    m_emitters.erase(deleted);
    DeleteSystem(m_elements, deleted);
    FillList();
    Changed();
}

void cParticleDocument::Paste()
{
    if (!ClipBoardAction(CLIP_PASTE, &m_elements, CLIP_PARTICULE))
        return;
    // The pasted system is taken to be the last of the list, so it becomes both the selection and
    // the current element.
    m_selected = {m_elements.tailPred};
    SetCurrent(m_elements.tailPred);
    FillList();
    SetModified();
}

void cParticleDocument::RunCommand(uint32_t item)
{
    if (item == PARTICLE_SMALL_PANE || item == PARTICLE_PANE_ON_RIGHT)
    {
        // The exclusive or flips one bit of the pane's look and leaves the other as it is.
        look.pane ^= item == PARTICLE_SMALL_PANE ? PANE_SMALL : PANE_ON_RIGHT;
        return BuildPane();
    }
    if (item == PARTICLE_PASTE)
        return Paste();
    // The commands above work without a current element; those below all need one.
    if (!m_current)
        return;

    // Cut copies here and then shares the deletion below, so the copy is made while the element
    // still exists.
    if (item == PARTICLE_CUT || item == PARTICLE_COPY)
        ClipBoardAction(CLIP_COPY, m_current, CLIP_PARTICULE);
    switch (item)
    {
    case PARTICLE_CUT:
    case PARTICLE_DELETE:        return DeleteCurrent();
    case PARTICLE_MATERIAL:      return ChooseTexture(ID_TEXTURE, "Open texture bank");
    case PARTICLE_TEXTURE_GROUP: return OpenImageGroupWindow(this);
    case PARTICLE_ATTACH:        return OpenAttachWindow(this);
    }
}

// --- The preview

// How far from their source the particles of a system get, with their own size. Fast ones live shorter.
static float ReachOf(const t_Particule_base* system)
{
    const float speed = FVectorNorm(&system->emission);
    // With lifetime 2, random lifetime 1 and speed 6, life is 3 / 6 = 0.5. A spread of length 2,
    // weight 4 and size 0.5 then give (6 + 1) * 0.5 + 4 * 0.25 / 2 + 0.5 = 4.5. Speeds below 1 do
    // not lengthen the life.
    const float life = (system->lifetime + std::max(system->randomLifetime, 0.0f)) / std::max(speed, 1.0f);
    return (speed + FVectorNorm(&system->emissionSpread) / 2) * life + std::abs(system->weight) * life * life / 2
         + std::max(system->startSize, system->endSize);
}

// From the x axis, and in steps of a factor of two: a size that is being dragged must be seen to change.
void cParticleDocument::AimCamera(const T_RPOS& visible)
{
    constexpr float distanceByReach = 2.2f, nearest = 1.0f;
    float           reach = 0.0f;
    for (const t_Node* system : m_selected)
        reach = std::max(reach, ReachOf(static_cast<const t_Particule_base*>(system)));

    T_CAMERA&     camera = m_context.camera;
    const fvector origin = {};
    // A reach of 4.5 asks for 9.9 and is rounded up to 16. The lower bound keeps the logarithm
    // away from zero. With nothing selected the camera stays where it was, unless it has no
    // distance yet.
    if (!m_selected.empty() || PositionOf(camera.matrix).x == 0.0f)
        PositionOf(camera.matrix) = {std::exp2(std::ceil(std::log2(std::max(reach * distanceByReach, nearest)))), 0.0f, 0.0f};
    camera.nearZ = PositionOf(camera.matrix).x / 100.0f;
    camera.farZ = PositionOf(camera.matrix).x * 100.0f;
    AimFTarget(&camera.matrix, &origin);
    Set3DContextFromRpos(&visible, &m_context);
}

void cParticleDocument::StartPreview()
{
    m_stage = static_cast<t_scene*>(CreateResource(&_VisionBase.scenes, "Particule Display", nullptr, RES_OWN_NAME));
    if (m_stage)
        CreateResource(&m_stage->lights, "SkyLight", nullptr, RES_OWN_NAME);

    // Without captures the lambda converts to a plain function pointer; the list reaches it
    // through the handler's userData.
    const auto           step = [](t_Handler* handler) { ControlParticuleSystem(static_cast<t_List*>(handler->userData)); };
    const cSemaphoreLock control(&_ExecBase.control);
    m_stepper = NewHandler(&_IntBase.controlHandlers, nullptr, step, "particule base", CONTROL_WORLD, sizeof(t_Handler), &m_elements);
}

void cParticleDocument::DrawPreview(const T_RPOS& visible)
{
    constexpr uint32_t mostBursts = 500;
    constexpr fvector  origin = {};

    if (!m_stepper)
        StartPreview();
    for (t_Node* system : m_selected)
    {
        // The first lookup makes an empty emitter. It is kept from frame to frame, so that the
        // timed emission can carry on from its last state.
        T_PARTICULE_EMITTER& emitter = m_emitters[system];
        emitter.system = static_cast<t_Particule_base*>(system);
        EmitParticulesTimed(&emitter, &origin, nullptr, 0, mostBursts);
    }

    AimCamera(visible);
    SetActive3DContext(&m_context);
    ApplySceneFog(nullptr);
    // The whole list is drawn, not just the selection: attached systems and those just deselected
    // may still have living particles.
    DisplayParticuleSystem(&m_elements, m_stage);
    SetActive3DContext(nullptr);
}
