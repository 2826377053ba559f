// The editor's window and its samples.
#include "plugins/dovrik/material/material_editor.h"

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "tools/viewport/navigation.h"
#include "vision/vision.h"

namespace
{
constexpr int16_t SAMPLE_SIZE = 64, SAMPLE_FRAME = 2, PARTS_TOP = 148, BASIC_HEIGHT = 256, MAPS_HEIGHT = 152;

// All that happens in it is the editor's business.
class cEditorPart : public cToolWindow
{
public:
    // The editor is set before the window opens, so that a message sent during opening finds it.
    // The position is provisional: Fold places both parts afterwards. The title is itself the
    // button that folds the part.
    static cEditorPart* Open(cMaterialEditor* editor, const char* name, const char* title, uint32_t foldItem)
    {
        auto* part = new cEditorPart;
        part->m_editor = editor;
        part->GrowWithFont();
        part->OpenWindow(name, {.rect = {0, PARTS_TOP, cMaterialEditor::WIDTH, BASIC_HEIGHT}, .flags = WF_CHILD | WF_CLIP_PARENT,
                                .mask = IDCMP_KEY, .parent = editor->Window()});
        part->Window()->iconBank = editor->Window()->iconBank;
        AddButton(*part, title, foldItem, {4, 2, cMaterialEditor::WIDTH - 8, 19});
        return part;
    }

private:
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override { return m_editor->OnItem(item, action, data); }

    uint32_t OnMessage(uint32_t, uint32_t message, void* data) override
    {
        return message == ACT_KEY && m_editor->OnKey(*static_cast<const T_KEY_MSG*>(data));
    }

    cMaterialEditor* m_editor = nullptr;
};

void ReleaseMaps(T_MATERIAL* material)
{
    // Each slot is emptied before its texture is removed, so a second call finds nothing left to
    // release.
    for (T_TEXTURE*& texture : material->slots)
        if (texture)
            RemoveResource(std::exchange(texture, nullptr));
}

void DrawSpinner(t_Window* window, t_gadget* gadget)
{
    const T_RPOS& r = gadget->screen;
    const bool    isHeld = window->held == gadget;
    DrawUpArrow(r.x, r.y, r.w, r.h / 2, isHeld);
    DrawDownArrow(r.x, r.y + r.h / 2, r.w, r.h / 2, isHeld);
}
}

// --- The window

cMaterialEditor* cMaterialEditor::Show(WorldToolState& tool)
{
    return ShowPanel<cMaterialEditor>(tool, {"Material Editor", {20, 40, WIDTH, PARTS_TOP}, ICON_MATERIALS, PANEL_MATERIALS});
}

void cMaterialEditor::AddGadgets()
{
    // An outer frame is 64 + 2 * 2 = 68 wide and the step is 70, so slot 5 lies in column 1 of row
    // 1 at x = 74, y = 74. The gadgets beside the samples start at 4 + 4 * 70 + 4 = 288. The
    // second row ends at 142, above PARTS_TOP.
    constexpr int32_t inRow = 4, outer = SAMPLE_SIZE + 2 * SAMPLE_FRAME, right = 4 + inRow * (outer + 2) + 4;

    // Slots 6 and 7 can be chosen but have no stored name, so the editor opens with slot 5
    // instead.
    Config().slot = std::min<uint16_t>(Config().slot, NAMED_SAMPLES - 1);
    m_sampleScene = OpenSystemScene("ShowMaterial");
    for (int32_t slot = 0; slot < int32_t{MATERIAL_SAMPLES}; ++slot)
        Add(GADGET_TYPE_USER, "MatMap", ITEM_SAMPLE + slot,
            Area(4 + slot % inRow * (outer + 2), 4 + slot / inRow * (outer + 2), outer, outer),
            {.flags = GADGET_FLAGS_NO_BORDER, .action = ACT_LMOUSE_DOWN, .user_display = [](t_Window* window, t_gadget* gadget)
             { ToolOf<cMaterialEditor>(window)->DrawSample(gadget->itemCode - ITEM_SAMPLE, gadget->screen); }});
    AddIconButton(*this, "Get mat", ITEM_GET, Area(right, 4, 28, 28), ICON_GET_MATERIAL);
    AddIconButton(*this, "Reset map", ITEM_RESET_MATERIAL, Area(right + 32, 4, 28, 28), ICON_RESET);
    AddLabel(*this, "Name", 0, Area(right, 110));
    AddTextField(*this, "Name", ITEM_NAME, Area(right, 127, WIDTH - right - 4), m_name)->flags |= GADGET_FLAGS_PASSIVE;

    // Both parts must be open before Fold runs, as it sizes them and sets their buttons without
    // testing the pointers.
    m_basic = cEditorPart::Open(this, "Basic Params", "Basic Parameters", ITEM_FOLD_BASIC);
    m_maps = cEditorPart::Open(this, "Maps Params", "Maps", ITEM_FOLD_MAPS);
    AddValueGadgets();
    AddMapGadgets();
    Fold();
    ISetActiveWindow(Window());
}

void cMaterialEditor::AddSpinner(cToolWindow& part, const char* name, uint32_t item, int32_t x, int32_t y)
{
    part.Add(GADGET_TYPE_USER, name, item, Area(x, y - 1, 14, 18),
             {.flags = GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER, .action = ACT_LMOUSE_DOWN, .hover_text = "Drag up or down",
              .user_display = DrawSpinner});
}

int32_t cMaterialEditor::TakeSpin() const
{
    // Screen y grows downwards, so the sign is turned: a drag of 3 pixels upwards gives 3.
    return -TakeDragStep(Window()).dy;
}

// Derives the layout from the two fold flags, so it serves for opening as well as for each click
// on a title. The heights are in unscaled units and Grown adapts them to the font. With both parts
// open the editor is 148 + 256 + 152 = 556 high.
void cMaterialEditor::Fold()
{
    const bool    isBasicOpen = Config().flags & EDITOR_BASIC_OPEN, areMapsOpen = Config().flags & EDITOR_MAPS_OPEN;
    const int16_t basic = isBasicOpen ? BASIC_HEIGHT : FOLDED_HEIGHT, maps = areMapsOpen ? MAPS_HEIGHT : FOLDED_HEIGHT;
    SetUserSize(WIDTH, PARTS_TOP + basic + maps);
    GrowToAtLeast(*this, 0, 0);

    int32_t y = PARTS_TOP;
    for (const auto& [part, height] : {std::pair{m_basic, basic}, {m_maps, maps}})
    {
        // The exchange yields the top of this part and moves y on to the next: with the first part
        // open, the second one starts at 148 + 256 = 404.
        const T_RPOS area = Grown(Area(0, std::exchange(y, y + height), WIDTH, height));
        SizeWindow(part->Window(), area.w, area.h);
        IMoveWindow(part->Window(), area.x, area.y, true);
    }
    SetPressed(m_basic->Gadget(ITEM_FOLD_BASIC), isBasicOpen);
    SetPressed(m_maps->Gadget(ITEM_FOLD_MAPS), areMapsOpen);
    Rearrange();
}

// To keep: what they have shown stays in the material.
void cMaterialEditor::EndSelectors(bool keep)
{
    // A colour selector that is kept gets closed and the scene marked as changed; CancelRequester
    // serves the other case. The texture selector is cancelled only when nothing is to be kept, so
    // it survives a change of sample.
    for (uint32_t id = ITEM_COLOUR; id < ITEM_COLOUR + COLOURS; ++id)
    {
        if (t_Window* selector = FindRequester(Window(), id); selector && keep)
        {
            CloseRequesterWindow(selector);
            m_tool.SceneChanged();
        }
        CancelRequester(Window(), id);
    }
    if (!keep)
        CancelRequester(Window(), ID_TEXTURE);
}

void cMaterialEditor::OnTerminate()
{
    // The selectors are cancelled while the editor and its materials still exist, since they
    // belong to its window.
    EndSelectors(false);
    WorldToolMaterialLibraryClose(m_tool);
    RemoveWindow(Window());
}

void cMaterialEditor::OnClosed()
{
    // Releases what the editor itself holds: the texture set aside by an unfinished choice, the
    // maps switched off, the maps of the default materials and the sample scene. Materials of the
    // edited scene are left alone, although m_samples points to them.
    if (m_choice && m_choice->before)
        RemoveResource(m_choice->before);
    for (const auto& [map, texture] : m_unusedMaps)
        RemoveResource(texture);
    for (T_MATERIAL& material : m_defaults)
        ReleaseMaps(&material);
    if (m_sampleScene)
        RemoveResource(m_sampleScene);
}

// --- The samples

void cMaterialEditor::ResetMaterial(T_MATERIAL* material, uint32_t slot)
{
    constexpr float hueStep = 60.0f, saturation = 109.0f;

    // Maps set aside for this material would otherwise remain under its key after the reset.
    // extract takes the entry out and gives an empty handle where there is none.
    for (uint32_t map = 0; map < MATERIAL_SLOTS; ++map)
        if (const auto unused = UnusedMapsOf(material).extract({material, map}))
            RemoveResource(unused.mapped());
    if (material->bank)
    {
        // With a bank, the diffuse slot is emptied first, so that ReleaseMaps doesn't remove that
        // texture a second time after the bank.
        material->slots[SLOT_DIFFUSE] = nullptr;
        RemoveResource(material->bank);
    }
    ReleaseMaps(material);

    // The surface and the fog bit are saved around the call that sets the defaults, so a reset
    // changes the look but keeps these two.
    const uint8_t  surface = material->surface;
    const uint32_t fogged = material->mode & VT_FOGGED;
    SetDefaultMaterialParams(material);
    material->surface = surface;
    material->mode |= fogged;

    // The hue repeats after six slots: slot 7 gives 420 degrees, which becomes 60, the same as
    // slot 1.
    const T_HSIA hsi = {std::fmod(slot * hueStep, 360.0f), saturation, 255.0f, 255.0f};
    T_RGBA       colour;
    HSIToRGB(&hsi, &colour);
    ApplyColourToMaterial(material, colour.r, colour.g, colour.b);
}

// A sample takes the material of its stored name, else the scene's next one.
void cMaterialEditor::BindSamples()
{
    const t_scene* scene = m_tool.Scene();
    T_MATERIAL*    next = scene ? FirstOf(scene->materials) : nullptr;
    for (uint32_t slot = 0; slot < MATERIAL_SAMPLES; ++slot)
    {
        T_MATERIAL* standard = &m_defaults[slot];
        // A missing name marks a default that hasn't been set up yet, so this runs once per slot.
        // The material points into m_defaultNames, so that string must not change or move while
        // the material is in use.
        if (!standard->name)
        {
            m_defaultNames[slot] = "MATERIAL #" + std::to_string(slot + 1);
            standard->name = m_defaultNames[slot].c_str();
            ResetMaterial(standard, slot);
        }

        t_Node* named = scene && slot < NAMED_SAMPLES ? FindNode(scene->materials.head, Config().names[slot].c_str()) : nullptr;
        m_samples[slot] = named ? static_cast<T_MATERIAL*>(named) : next ? next : standard;
        // Advances even when a stored name was found, so a slot falls back on the scene's material
        // of the same position. With A, B and C in the scene and C stored for slot 1, slots 1 and
        // 2 both show C, and slots from 3 on without a match get their defaults.
        next = next ? NextOf(next) : nullptr;
    }
}

void cMaterialEditor::ForgetScene()
{
    // Open selectors must be cancelled before the samples leave the scene's materials, as they may
    // still be changing one of them.
    EndSelectors(false);
    for (uint32_t slot = 0; slot < MATERIAL_SAMPLES; ++slot)
        m_samples[slot] = &m_defaults[slot];
}

void cMaterialEditor::Refresh()
{
    // Ended while m_samples still points to the materials being edited; BindSamples may replace
    // them.
    EndSelectors(true);
    BindSamples();
    ShowMaterial();
}

void cMaterialEditor::SetSamples(const T_SAMPLES& samples)
{
    EndSelectors(true);
    m_samples = samples;
    ShowMaterial();
}

void cMaterialEditor::ChooseSample(uint16_t slot)
{
    // A click on the current sample leaves an open selector alone.
    if (slot == Slot())
        return;
    EndSelectors(true);
    Config().slot = slot;
    ShowMaterial();
}

void cMaterialEditor::ShowMaterial()
{
    // Defaults are kept out of the stored names, since BindSamples looks these up in the scene.
    if (Slot() < NAMED_SAMPLES && Material() != &m_defaults[Slot()])
        Config().names[Slot()] = Material()->name;
    SetFieldText(m_name, Material()->name);
    ReadColours();
    ShowValues();
    ShowMaps();
    for (cCachedView& picture : m_pictures)
        picture.Invalidate();
}

// To be called after the parameters of a material have been changed. It brings the scene, the
// derived colours and the display up to date, and records the change unless the material is one of
// the editor's defaults.
void cMaterialEditor::Apply(T_MATERIAL* material)
{
    if (m_tool.Scene())
        UpdateMaterialInScene(m_tool.Scene(), material, UPDATE_PARAMETERS);
    CalcMaterialColours(material);
    UpdateMaterialStages(material);
    // The same material can stand in several slots, so the loop doesn't stop at the first match.
    for (uint32_t slot = 0; slot < MATERIAL_SAMPLES; ++slot)
        if (m_samples[slot] == material)
            m_pictures[slot].Invalidate();
    ShowValues();
    ShowMaps();
    if (IsDefault(material))
    {
        m_isSizedByFont = false;        // opened anew, it would lose this sample
        return m_tool.Redraw();
    }
    // A material that is not a default comes from the open scene, which is why Edited() is used
    // here without a test. ForgetScene keeps this true by putting the defaults back.
    m_tool.Edited()->changedMaterials.insert(material);
    m_tool.SceneChanged();
}

static void RenderSample(t_scene* scene, T_MATERIAL* material, const T_RPOS& area)
{
    // Each step needs the one before, so a missing scene, object or vertex table leaves the camera
    // null too. The sample is then drawn as a plain rectangle in the diffuse colour.
    const t_object* sphere = scene ? FirstOf<t_object>(scene->root.subResources) : nullptr;
    t_vt*           table = sphere ? FirstOf(*sphere->vertexTables) : nullptr;
    T_3D_CONTEXT*   camera = table ? FirstOf(scene->contexts) : nullptr;
    if (!camera)
        return DrawRectangle(area.x, area.y, area.w, area.h, material->packedDiffuse | COLOUR_BLACK);

    // The one sample scene serves all the slots. It borrows the material for this picture and gets
    // its own back after rendering, so it keeps no link to a material that may be removed later.
    T_MATERIAL* const own = table->material;
    ApplyMaterialToVT(material, table, UPDATE_ALL);
    Set3DContextFromRpos(&area, camera);
    SetDepthBufferMode(DEPTH_W);
    SetActive3DContext(camera);
    ClearScreen(COLOUR_BLACK);
    RenderScene(scene, camera, 0, nullptr);
    ApplyMaterialToVT(own, table, UPDATE_ALL);
}

void cMaterialEditor::DrawSample(uint32_t slot, const T_RPOS& area)
{
    // The frame is drawn over the whole area first and the picture inside it, so choosing another
    // slot shows in the edge colour.
    const T_RPOS inside = Area(area.x + SAMPLE_FRAME, area.y + SAMPLE_FRAME, area.w - 2 * SAMPLE_FRAME, area.h - 2 * SAMPLE_FRAME);
    DrawRectangle(area.x, area.y, area.w, area.h, SchemeColour(slot == Slot() ? COLOUR_EDGE_HI : COLOUR_EDGE_LO));
    m_pictures[slot].Show(Window(), inside, [&] { RenderSample(m_sampleScene, m_samples[slot], inside); });
}

// --- Messages

bool cMaterialEditor::OnKey(const T_KEY_MSG& key)
{
    // Keys go to the tool's own commands, so its shortcuts work while the editor or one of its
    // parts has the keyboard.
    return ExecuteAppCommand(m_tool.State(), nullptr, &key);
}

void cMaterialEditor::OnSelector(uint32_t id, uint32_t message)
{
    const cEditedScene* edited      = m_tool.Edited();
    // Must be read before the handlers run, as they can mark the scene as modified. An id below
    // ITEM_COLOUR wraps round to a large unsigned number, so the one comparison tests both ends of
    // the range.
    const bool          wasModified = edited && edited->isModified, isColour = id - ITEM_COLOUR < COLOURS;
    if (id == ID_TEXTURE && m_choice)
        OnTextureSelector(message);
    else if (isColour)
        TakeColour(id - ITEM_COLOUR, true);

    // What is only tried, or taken back, is no change. Closed by its button, a colour selector leaves the colour that it showed.
    const bool isTaken = message == ACT_REQUESTER_OK || (isColour && message == ACT_REQUESTER_TERMINATE);
    // A scene that already had changes keeps its mark, even when this choice is taken back.
    if (!wasModified && !isTaken)
        m_tool.SceneUnchanged();
}

uint32_t cMaterialEditor::OnItem(uint32_t item, uint32_t action, void* data)
{
    const auto* gadget = static_cast<const t_gadget*>(data);
    // Relies on unsigned wrap-around, like the colour test in OnSelector: items below ITEM_SAMPLE
    // become large and fail.
    if (item - ITEM_SAMPLE < MATERIAL_SAMPLES)
    {
        ChooseSample(static_cast<uint16_t>(item - ITEM_SAMPLE));
    }
    else if (item == ITEM_FOLD_BASIC || item == ITEM_FOLD_MAPS)
    {
        // The fold state lives in the stored settings, so it lasts into the next session.
        Config().flags ^= item == ITEM_FOLD_BASIC ? EDITOR_BASIC_OPEN : EDITOR_MAPS_OPEN;
        Fold();
    }
    else if (item == ITEM_GET)
    {
        WorldToolMaterialLibrary(m_tool);
    }
    else if (item == ITEM_RESET_MATERIAL)
    {
        // Cancelled first, because taking back a choice after the reset would put old values into
        // the fresh material.
        EndSelectors(false);
        ResetMaterial(Material(), Slot());
        ReadColours();
        SetMap(Material(), SLOT_DIFFUSE, nullptr);
    }
    else
    {
        // The map handler is asked only if the value handler returned 0.
        return OnValueItem(item, action, gadget) || OnMapItem(item, gadget);
    }
    return 1;
}

void WorldToolMaterialOpen(WorldToolState& tool)
{
    cMaterialEditor::Show(tool);
}

void WorldToolColourSelector(WorldToolState& tool, uint32_t colour)
{
    // Show can return null, so the colour is chosen only when there is an editor.
    if (cMaterialEditor* editor = cMaterialEditor::Show(tool))
        editor->ChooseColour(colour);
}
