// Scenes with all that is in them, and the vertex handlers that draw them. An item's number is a level of detail.
#include <algorithm>
#include <bit>

#include "picasso/draw/draw.h"
#include "picasso/texture/texture.h"
#include "tools/frame/page.h"
#include "tools/walker/branches.h"
#include "vision/collision/collision_octree.h"
#include "vision/collision/collision_surface.h"
#include "vision/render/background.h"
#include "vision/render/vertex_handler.h"
#include "vision/render/vision_program.h"
#include "vision/scene/animation.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

namespace
{
constexpr T_NAMED_BITS TEXTURE_MODES[] = {{0x11, "Tex"},     {0x21, "Tex1"},     {0x41, "Mix"},     {0x31, "Mult"},
                                          {0x12, "SpecTex"}, {0x22, "SpecTex1"}, {0x42, "SpecMix"}, {0x32, "SpecMult"}};
// ModesOf looks the masked bits up as one value, so each additive mode needs an entry of its own
// beside the plain one.
constexpr T_NAMED_BITS ALPHA_MODES[] = {
    {VT_CONST_ALPHA, "ConstAlpha"}, {VT_ITER_ALPHA, "IterAlpha"}, {VT_TEX_ALPHA, "TexAlpha"}, {VT_ITER_TEX_ALPHA, "IterTexAlpha"},
    {VT_TEST_ALPHA, "TestAlpha"}, {VT_CONST_ALPHA | VT_ADD, "ConstAlphaAdd"}, {VT_TEX_ALPHA | VT_ADD, "TexAlphaAdd"},
    {VT_ITER_ALPHA | VT_ADD, "IterAlphaAdd"}, {VT_ITER_TEX_ALPHA | VT_ADD, "IterTexAlphaAdd"}};
// Unlike the two tables above, these are independent bits, and several names can apply to one
// mode.
constexpr T_NAMED_BITS MODE_FLAGS[] = {{VT_CHROMA, "Chroma"}, {VT_CULLED, "Culled"}, {VT_FOGGED, "Foged"}, {VT_WRAP_S, "WrapS"},
                                       {VT_WRAP_T, "WrapT"}, {VT_FALL_IN, "FallIn"}, {VT_AA, "AA"}, {VT_INDEXED, "Indexed"},
                                       {VT_COLLISION, "Collision"}};
constexpr T_NAMED_BITS PRIMITIVES[] = {{VT_POINT, "Point"}, {VT_LINE, "Line"}, {VT_TRIANGLE, "Triangle"}, {VT_WIRE_FRAME, "WireFrame"}};
constexpr T_NAMED_BITS SHADINGS[] = {{VT_FLAT, "Flat"}, {VT_GOURAUD, "Gouraud"}, {VT_SPECULAR, "Specular"}};
constexpr T_NAMED_BITS OBJECT_FLAGS[] = {{OBJ_INHERIT_V, "InheritV"}, {OBJ_LOD, "LOD"}, {OBJ_FROZEN, "Frozen"}, {OBJ_HIDDEN, "Hidden"},
                                         {OBJ_RENDER, "Render"}, {OBJ_COLLISION, "Collision"}, {OBJ_FILE_OBJECT, "FileObject"}};
// Looked up by value, which is why 0 can have a name here; as a bit it could never match.
constexpr T_NAMED_BITS SKY_MODES[] = {{0, "Disabled"}, {BACKGND_CLEAR, "Clear screen"}, {BACKGND_FLAT, "Flat"},
                                      {BACKGND_GOURAUD, "Gouraud"}, {BACKGND_SPHERICAL, "Textured Spherical"},
                                      {BACKGND_LAMBERT, "Textured Lambert"}};
constexpr T_NAMED_BITS LIGHT_TYPES[] = {{1, "Omni"}, {2, "Spot"}, {3, "Directionnal"}};
// Indexed by the material's slot number, so the order has to stay that of the slots.
constexpr const char*  MAP_NAMES[MATERIAL_SLOTS] = {"Diffuse", "Specular", "Opacity", "Shininess", "Bump", "Reflexion"};
// In the order of ModeFunc.apply: a handler's description finds a change's function there and uses
// its index here.
constexpr const char*  MODE_GROUP_NAMES[MODE_GROUPS] = {"ColourCombine", "TextureCombine", "ChromaKey", "Culling", "Fog", "AlphaCombine",
                                                        "AlphaBlend", "DepthMask", "AlphaTest"};

// --- Descriptions

std::string Counted(const char* thing, uint32_t count)
{
    // The plural starts above 1, so a count of 0 reads "Face" and 2 reads "Faces".
    return Line((std::string(thing) + (count > 1 ? "s" : "")).c_str(), count);
}

std::string Percent(uint32_t value)
{
    return Formatted("%u %%", value);
}

std::string Hexadecimal(uint32_t value)
{
    return Formatted("0x%x", value);
}

std::string ModesOf(uint32_t mode)
{
    std::string text = mode & VT_CONST_RGB ? "ConstRGB" : "IterRGB";
    // A value that is in neither table yields an empty name, and is left out together with its
    // space.
    for (const char* name : {NameOfValue(mode & VT_COMBINE_MASK, TEXTURE_MODES), NameOfValue(mode & VT_ALPHA_MASK, ALPHA_MODES)})
        text += *name ? std::string(" ") + name : "";
    return text + NamesOfBits(mode, MODE_FLAGS);
}

std::string ColourLine(const char* label, const T_FCOLOUR& colour)
{
    // From the range 0 to 1 to the usual 0 to 255: 0.5 is shown as 128. Nothing is clamped, so a
    // brighter colour shows more than 255.
    return Line(label, Formatted("%.0f %.0f %.0f", colour.r * 255, colour.g * 255, colour.b * 255));
}

// A material's first column is left to the swatches, as a light's.
T_COLUMNS Describe(const T_MATERIAL* m)
{
    std::string maps;
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
    {
        // A bump amount counts from BUMP_AMOUNT_NONE: 30 above that is shown as 30 %, and anything
        // below it as 0. The other slots are shown as they are, but for negative amounts.
        const int32_t amount = std::max(m->amounts[slot] - (slot == SLOT_BUMP ? BUMP_AMOUNT_NONE : 0), 0);
        maps += Line(MAP_NAMES[slot], NameOrNone(m->slots[slot]) + (m->slots[slot] ? "  " + Percent(amount) : ""));
    }
    // Opacity, self illumination and shininess go from 0 to 255 and are turned into percent in
    // whole numbers, rounded down: 128 gives 50, and only 255 gives 100. The specular level is
    // printed as it stands.
    return {"",
            ColourLine("Ambiant colour", m->ambient) + ColourLine("Diffuse colour", m->diffuse) + ColourLine("Specular colour", m->specular)
              + Line("Opacity", Percent(m->opacity * 100 / 255)) + Line("Col Id", GetSurfaceTypeName(m->surface))
              + Line("Z Bias", m->zBias) + Line("Flags", Hexadecimal(m->mode)) + Line("Modes", ModesOf(m->mode)),
            Line("Self illumination", Percent(m->selfIllumination * 100 / 255)) + Line("Shininess", Percent(m->glossiness * 100 / 255))
              + Line("Shininess strength", Percent(m->specularLevel))
              + Line("U V Offsets", Formatted("%3.2f %3.2f", m->uOffset, m->vOffset))
              + Line("U V Scales", Formatted("%3.2f %3.2f", m->uScale, m->vScale)) + Line("Map Rotation", m->angle, 0),
            maps};
}

T_COLUMNS Describe(const t_vt* mesh)
{
    T_DOBJECT_INFO info = {};
    GetObjectInfo(mesh, &info, true);
    // A mask with one bit gives that bit's index, so 0x10 is group 4. A mask with no bit or with
    // several has no single group and gives 32, one past the highest index.
    const int  group = std::has_single_bit(mesh->smoothingMask) ? std::countr_zero(mesh->smoothingMask) : 32;
    const auto primitive = PrimitiveOf(mesh->format), shading = mesh->format & VT_LIGHTING_MASK;
    // This has to come before the choice of programs, which depends on the scene set here. It
    // writes to the engine's own base, so the engine must be held. A mesh without an owner is
    // judged by the scene that was set before.
    if (mesh->owner)
        _VisionBase.scene = GetSceneFromDObject(mesh->owner);       // its shadows decide on the programs
    const T_PROGRAM_PAIR programs = ChooseNodeProgramPair(mesh);
    // Without triangles an empty line takes the place of the smoothing group, so that the lines
    // below it stay where they are.
    return {(HasTriangles(mesh->format) ? Line("Smooth Group", group) : "\n") + Line("Vertex", info.vertexCount)
                + Counted("Face", info.faceCount) + Line("Lighting", "None") + Line("Prim flags", Hexadecimal(primitive))
                + Line("Flags", Hexadecimal(mesh->format))
                + Line("Modes", ModesOf(mesh->format) + " " + NameOfValue(primitive, PRIMITIVES) + " " + NameOfValue(shading, SHADINGS)),
            Line("Ram size", ExactSize(info.memory)) + Line("Z bias", mesh->material->zBias)
                + Line("Vertex program", NameOrNone(programs.vertex)) + Line("Fragment program", NameOrNone(programs.fragment))};
}

// The background is that of the scene whose sky the object is; else null.
T_COLUMNS Describe(const t_object* object, const t_backgnd* background)
{
    T_DOBJECT_INFO info = {};
    GetObjectInfo(object, &info, true);
    std::string sizes = Line("Ram size", ExactSize(info.memory)) + Counted("Vertex Table", info.vertexTables) + "No OT\n";
    // The flag alone is not enough, as the table of levels may be null. The levels count from 0,
    // so with four of them the third is shown as "2 / 3".
    if (object->objectFlags & OBJ_LOD && object->lod)
        sizes += Line("LOD Bias", object->lod->bias) + Line("Display size", 0)
               + Line("Current LOD", Formatted("%u / %u", object->lod->current, object->lod->count - 1));
    // The two empty lines stand in for Sky and Ground, which keeps Flags on the same line for an
    // object and for a background. The distance is the length of the centre's view coordinates,
    // and Z is their depth alone.
    return {Line("Type", background ? "BackGround" : "Object") + Line("Vertices", object->vertexCount)
                + Line("Vertex", info.vertexCount) + Counted("Face", info.faceCount)
                + (background ? Line("Sky", NameOfValue(background->mode, SKY_MODES)) + Line("Ground", "Disabled") : "\n\n")
                + Line("Flags", NamesOfBits(object->objectFlags, OBJECT_FLAGS)),
            sizes,
            Line("Radius", Formatted("%3.1f m", object->radius)) + Line("Dist", Formatted("%3.1f m", FVectorNorm(&object->centre.view)))
                + Line("Z", Formatted("%3.1f m", object->centre.view.z))};
}

T_COLUMNS Describe(const T_3D_CONTEXT* context)
{
    const T_ANIM* anim = context->animation;
    // The data is untyped and may only be read as keyframes when the kind says so. An animation of
    // another kind is therefore shown as "None", like none at all.
    const auto*   keys = anim && anim->kind->kind == ANIM_KEYFRAMES ? static_cast<const T_KEYFRAMES*>(anim->kind->data) : nullptr;
    return {Line("Parent object", NameOrNone(context->attachedTo)) + Line("Target object", NameOrNone(context->target))
            + Line("Eye distance", Formatted("(%.2f)", context->camera.nearZ))
            + Line("Fov", Formatted("(%.0f)", context->camera.fieldOfView))
            + Line("Animation",
                   keys ? Formatted("Pos (%u keys), Rot (%u keys)", keys->position.keyCount, keys->rotation.keyCount) : "None")};
}

T_COLUMNS Describe(const T_LIGHT* light)
{
    // The cones are stored in radians: an angle of 0.5 becomes 28.6 degrees.
    constexpr float degrees = 57.29578f;
    // The two lowest bits of the type name the kind of light. The whole value is shown again as
    // Flags, since the higher bits would be lost otherwise.
    return {"", ColourLine("Colour", light->diffuse) + Line("Pos (X,Y,Z)", VectorText(light->position))
              + Line("Type", NameOfValue(light->type & 3, LIGHT_TYPES)) + Line("Hot spot", light->innerCone * degrees, 0)
              + Line("Fall off", light->outerCone * degrees, 0) + Line("Flags", light->type)
              + Line("Glimmet", NameOrNone(light->glimmet.current))};
}

T_COLUMNS Describe(const t_scene* scene)
{
    T_SCENE_INFO info = {};
    GetSceneInfo(scene, &info);
    // A scene may have no octree; its depth is then given as 0, and the root is not touched.
    return {Line("Vertices", info.objectVertices) + Line("Vertex", info.tableVertices) + Counted("Face", info.faces)
                + Counted("Object", info.objects) + Counted("Light", info.lights) + Counted("Camera", info.contexts)
                + Counted("Material", info.materials),
            Line("Ram size", ExactSize(info.memory)) + Counted("Vertex Table", info.vertexTables) + "No OT\n"
                + Line("Fog density", Formatted("%g", GetFogDensity(scene->fog)))
                + Line("Octree depth", scene->octree ? GetOctreeDepth(scene->octree->root) : 0)};
}

T_COLUMNS Describe(const T_VERTEX_HANDLER* handler)
{
    std::string text = Line("Modes", ModesOf(handler->mode)) + "\n" + Line("Flags", Hexadecimal(handler->mode))
                     + Line("N Open", handler->useCount) + "Mode changes :\n\n";
    for (const T_MODE_CHANGE& change : std::span(handler->changes, handler->changeCount))
    {
        // A function that isn't in the table gives the index past its end, which the test below
        // turns into an empty name instead of a read beyond MODE_GROUP_NAMES.
        const size_t    group = std::ranges::find(ModeFunc.apply, change.apply) - ModeFunc.apply;
        const uint32_t* value = change.state.value;
        text += Formatted(" %s\t%u %u %u\n", group < MODE_GROUPS ? MODE_GROUP_NAMES[group] : "", value[0], value[1], value[2]);
    }
    return {text};
}

void DrawSwatches(const T_RPOS& area, std::initializer_list<T_FCOLOUR> colours)
{
    // One swatch to a text line, with 2 pixels free above and below: a line height of 16 gives
    // squares of 12, at 2, 18 and 34 from the top. So they stand beside the colour lines of the
    // description's second column.
    int32_t y = area.y + 2;
    for (const T_FCOLOUR& colour : colours)
    {
        // The top byte is set in full, so that the alpha of the colour itself has no part in how
        // the swatch is drawn.
        DrawRectangle(area.x, y, LineHeight() - 4, LineHeight() - 4, FColourToInt(&colour) | 0xFF000000);
        y += LineHeight();
    }
}

// --- Entries

cBranch AddItem(cWalker& walker, const cBranch& parent, const t_List& list, t_Node* node, T_WALKER_ITEM item = {})
{
    // The default goes by the node's type alone. A caller that knows more, as for the sky with its
    // background, brings its own description. The bare pointer is good because a description is
    // only asked for after the item has been found again.
    if (!item.describe)
        item.describe = [node] { return DescribeSceneItem(node); };
    item.page = walker.visionPage;
    return parent.AddNode(list, node, ResourceIcon(parent, node->type), std::move(item));
}

void AddMeshes(cWalker& walker, const cBranch& parent, const t_object* object, int32_t level)
{
    // The test calls MeshesOf anew each time instead of keeping the list from the build, because
    // the object's tables may have been exchanged since. Reading the object there is allowed, as
    // its own item is tested before those below it.
    for (t_vt* mesh : NamedNodesOf<t_vt>(MeshesOf(object, level)))
        AddItem(walker, parent, MeshesOf(object, level), mesh,
                {.isThere = [=] { return GetNodePosition(&MeshesOf(object, level), mesh) >= 0; }, .number = level});
}

void AddObjects(cWalker& walker, const cBranch& parent, const t_List& objects)
{
    for (t_object* object : NamedNodesOf<t_object>(objects))
    {
        const cBranch branch = AddItem(walker, parent, objects, object);
        // Zero stands for an object without levels, which needs both the flag and the table to
        // have any.
        const int32_t levels = object->objectFlags & OBJ_LOD && object->lod ? static_cast<int32_t>(object->lod->count) : 0;
        // Objects inside this one come before its meshes in the branch, to any depth.
        AddObjects(walker, branch, object->subResources);
        if (levels == 0 || !walker.HasFlag(WALKER_LODS))
        {
            // Only the level in use at the time of the build is listed, and its number stays with
            // the items even if the object changes level later. The -1 makes MeshesOf take the
            // object's own tables.
            AddMeshes(walker, branch, object, levels ? static_cast<int32_t>(object->lod->current) : -1);
            continue;
        }
        // A level's entry has no test of its own and relies on the object's item above it. It
        // shows the object's description, from a copy of the function, and carries the level as
        // its number.
        for (int32_t level = 0; level < levels; ++level)
            AddMeshes(walker, branch.Add(Formatted("LOD %d", level), ResourceIcon(branch, RESOURCE_MODEL),
                                         {.describe = branch.item->describe, .page = walker.visionPage, .object = object, .number = level,
                                          .listName = "LODdisplay"}), object, level);
    }
}
}

const t_List& MeshesOf(const t_object* object, int32_t level)
{
    // As an unsigned number -1 becomes 4294967295, which is never below the count. So one
    // comparison sends both a negative level and one that is too high to the object's own tables.
    const bool hasLevel = object->lod && static_cast<uint32_t>(level) < object->lod->count;
    return hasLevel ? object->lod->entries[level].vertexTables : *object->vertexTables;
}

T_COLUMNS DescribeSceneItem(const t_Node* item)
{
    // The node's type is what makes each cast below valid, so a new case must pair the type with
    // the struct that really has it. A type without a case gives empty columns.
    switch (item->type)
    {
    // Without a background even a sky is described as a plain object; its own item passes the
    // background directly.
    case RESOURCE_MODEL:        return Describe(static_cast<const t_object*>(item), nullptr);
    case RESOURCE_VERTEX_TABLE: return Describe(static_cast<const t_vt*>(item));
    case RESOURCE_VIEW_CONTEXT: return Describe(static_cast<const T_3D_CONTEXT*>(item));
    case RESOURCE_MATERIAL:     return Describe(static_cast<const T_MATERIAL*>(item));
    case RESOURCE_LIGHT:        return Describe(static_cast<const T_LIGHT*>(item));
    case RESOURCE_SCENE:        return Describe(static_cast<const t_scene*>(item));
    default:                    return {};
    }
}

void AddSceneContents(cWalker& walker, const cBranch& branch)
{
    // The branch must be that of a scene's item: its object is cast without a look at the type,
    // and the top level has no item at all.
    const auto* scene = static_cast<const t_scene*>(branch.item->object);
    // A heading has no test and no object. It counts as there as long as the scene above it does.
    const auto  heading = [&](const char* name, uint16_t type) { return branch.Add(name, ResourceIcon(branch, type)); };

    // The sky hangs in no list.
    if (t_backgnd* background = scene->background; background && background->sky && background->sky->name)
        AddItem(walker, branch, scene->subResources, background->sky,
                {.isThere = [scene, sky = background->sky] { return scene->background && scene->background->sky == sky; },
                 .describe = [scene] { return Describe(scene->background->sky, scene->background); }});
    // The root object gets no entry; the list starts with what hangs below it.
    AddObjects(walker, heading("Objects", RESOURCE_MODEL), scene->root.subResources);
    // This heading appears only when there is something to put under it, while Objects, Materials,
    // Lights and Contexts are there even when empty.
    if (!IsListEmpty(&scene->occluders))
        AddObjects(walker, heading("Occluders", RESOURCE_MODEL), scene->occluders);
    const cBranch materials = heading("Materials", RESOURCE_MATERIAL), lights = heading("Lights", RESOURCE_LIGHT),
                  contexts = heading("Contexts", RESOURCE_VIEW_CONTEXT);
    // The swatches follow the order of the first three lines of the material's description,
    // ambient, diffuse and specular, and have to change with it.
    for (T_MATERIAL* m : NamedNodesOf<T_MATERIAL>(scene->materials))
        AddItem(walker, materials, scene->materials, m,
                {.draw = [m](const T_RPOS& area) { DrawSwatches(area, {m->ambient, m->diffuse, m->specular}); }});
    for (T_LIGHT* light : NamedNodesOf<T_LIGHT>(scene->lights))
        AddItem(walker, lights, scene->lights, light, {.draw = [light](const T_RPOS& area) { DrawSwatches(area, {light->diffuse}); }});
    // Plain nodes will do, since AddItem only needs the name and the type, and the description
    // casts by that type.
    for (t_Node* context : NamedNodesOf<t_Node>(scene->contexts))
        AddItem(walker, contexts, scene->contexts, context);
}

void AddVertexHandlerBranch(const cBranch& top)
{
    const cBranch handlers = top.Add("Vertex Handlers", {WALKER_ICON_LIST});
    for (t_scene* scene : NamedNodesOf<t_scene>(_VisionBase.scenes))
    {
        // A scene gets its branch even when it has no handlers. Its item is what is tested before
        // the handlers' own list, which lies inside the scene, is read.
        const cBranch branch = handlers.AddNode(_VisionBase.scenes, scene, {WALKER_ICON_LIST});
        // These items name no page, so they are shown in the Ferwick's own window, and only their
        // description is set.
        for (T_VERTEX_HANDLER* handler : NamedNodesOf<T_VERTEX_HANDLER>(scene->vertexHandlers))
            branch.AddNode(scene->vertexHandlers, handler, {}, {.describe = [handler] { return Describe(handler); }});
    }
    // Sorts the scenes only, after the last has been added; the handlers below each keep the order
    // of their list.
    handlers.Sort();
}
