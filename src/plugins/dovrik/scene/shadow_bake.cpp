// Two pictures of heights make a shadow: the highest receiver under each texel, and the highest caster along each ray of
// the sun. A texel lies in the shadow when the ray through its receiver meets something higher.
#include "plugins/dovrik/scene/shadow_bake.h"

#include <cmath>
#include <limits>

#include "exec/exec.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/scene/edited_scene.h"
#include "plugins/dovrik/scene/map_textures.h"
#include "vision/vision.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr int32_t  SMALLEST_PICTURE = 512, LARGEST_PICTURE = 2048;      // texels a side
constexpr uint32_t PICTURE_LEVELS = 9;
constexpr T_RGBA   SHADOW = {127, 138, 166, 255};                       // what the sky leaves of the light
// Lower than any height, so the first surface on a texel always replaces it, and as a caster it
// never shades anything.
constexpr float    NOTHING = std::numeric_limits<float>::lowest();

struct T_CORNER
{
    fvector place;      // x and y in texels, z the height in metres
    float   u, v;
};

class cHeights
{
public:
    explicit cHeights(int32_t size) : m_size(size), m_heights(static_cast<size_t>(size) * size, NOTHING) {}

    void AddTriangle(const T_CORNER& a, const T_CORNER& b, const T_CORNER& c, const T_PIXELS* cutOut);

    float At(float x, float y) const
    {
        // Outside the picture there is nothing, so a receiver whose ray misses the casters'
        // picture stays in the light.
        const bool isInside = x >= 0 && y >= 0 && x < m_size && y < m_size;
        return isInside ? m_heights[static_cast<size_t>(y) * m_size + static_cast<size_t>(x)] : NOTHING;
    }

private:
    int32_t            m_size;
    std::vector<float> m_heights;
};

void cHeights::AddTriangle(const T_CORNER& a, const T_CORNER& b, const T_CORNER& c, const T_PIXELS* cutOut)
{
    const fvector toB = b.place - a.place, toC = c.place - a.place;
    // Twice the area, with a sign for the direction of the corners. Dividing by it makes the
    // shares below come out the same for both directions.
    const float   area = toB.x * toC.y - toC.x * toB.y;
    // Drops triangles that are seen edge-on, such as upright walls from above. Written as a
    // negation, it also drops an area that is not a number.
    if (!(std::abs(area) > 1e-4f))
        return;

    // Rounding finds the first texel whose centre lies at or past an edge: 2.3 gives 2 with its
    // centre at 2.5, and 2.7 gives 3. The same number on the far side is the first one left out.
    // The clamp keeps all of it within the picture.
    const auto texel = [this](float place) { return static_cast<int32_t>(std::clamp<float>(std::round(place), 0, m_size)); };
    const auto [left, right] = std::minmax({a.place.x, b.place.x, c.place.x});
    const auto [top, bottom] = std::minmax({a.place.y, b.place.y, c.place.y});
    for (int32_t row = texel(top), lastRow = texel(bottom); row < lastRow; ++row)
    {
        for (int32_t column = texel(left), lastColumn = texel(right); column < lastColumn; ++column)
        {
            const float x = column + 0.5f - a.place.x, y = row + 0.5f - a.place.y;
            // With B at (4, 0) and C at (0, 4) from A, the area is 16, and the point (1, 2) gets
            // 0.25 of B and 0.5 of C. The remaining 0.25 is A's. A negative share, or a sum above
            // 1, lies outside the triangle.
            const float shareB = (x * toC.y - toC.x * y) / area, shareC = (toB.x * y - x * toB.y) / area;
            const auto  mix = [=](float atA, float atB, float atC) { return atA + (atB - atA) * shareB + (atC - atA) * shareC; };
            if (shareB < 0 || shareC < 0 || shareB + shareC > 1)
                continue;
            // Alpha is the top byte, so this means less than 128: the sun shines through here, and
            // the triangle leaves no height.
            if (cutOut && cutOut->At(mix(a.u, b.u, c.u), mix(a.v, b.v, c.v)) < 0x80000000)
                continue;
            float& height = m_heights[static_cast<size_t>(row) * m_size + column];
            height = std::max(height, mix(a.place.z, b.place.z, c.place.z));
        }
    }
}

// Goes through fixed stages: all receivers first, then AimSun, which measures them, then the
// casters, whose picture depends on that, and Shadows at the end.
class cBoxPainter
{
public:
    cBoxPainter(const T_RENDER_NODE& box, const fvector& sun);

    void               AddReceiver(t_object* object);
    void               AimSun();        // once all receivers are there
    void               AddCaster(t_object* object);
    std::vector<float> Shadows() const;     // 0 or 1 a texel
    int32_t            Size() const { return m_size; }

private:
    void            AddTable(cHeights& heights, const t_vt* table, const FMATRIX& view, const T_PIXELS* cutOut) const;
    const T_PIXELS* CutOutOf(const T_MATERIAL* material);

    // Has to stay the first member: the size of a texel and both pictures are initialised from it,
    // in the order of declaration.
    int32_t  m_size;
    FMATRIX  m_fromAbove;       // the world to texels and height
    FMATRIX  m_alongSun;        // from there to the texels of the casters
    fvector  m_sun;             // its direction, in texels and metres
    float    m_texel;           // metres
    cHeights m_receivers, m_casters;

    std::map<const T_MATERIAL*, T_PIXELS> m_cutOuts;
};

cBoxPainter::cBoxPainter(const T_RENDER_NODE& box, const fvector& sun)
    : m_size(std::clamp<int32_t>(box.texture->width, SMALLEST_PICTURE, LARGEST_PICTURE)), m_alongSun(*GetIdentityMatrix()),
      m_texel(2 * std::max(box.object->halfExtents.x, box.object->halfExtents.y) / m_size), m_receivers(m_size), m_casters(m_size)
{
    FMATRIX toTexels = *GetIdentityMatrix();
    // The box's projection is applied first and is stretched here from a range of one to the
    // picture's width. The height is left in metres.
    toTexels.m[0] = toTexels.m[5] = static_cast<float>(m_size);
    MulFMatrix(&toTexels, &box.projection, &m_fromAbove);
    // Only turned and scaled, not shifted, as it is a direction and not a place.
    ApplyFMatrixRotFV(&m_fromAbove, &sun, &m_sun);
}

bool IsCutOut(const T_MATERIAL* material)
{
    return material->slots[SLOT_OPACITY] && material->slots[SLOT_DIFFUSE];
}

const T_PIXELS* cBoxPainter::CutOutOf(const T_MATERIAL* material)
{
    if (!IsCutOut(material))
        return nullptr;
    // An empty result is kept as well, so a texture that can't be read is tried only once, and its
    // triangles then count as solid. Later entries don't move the earlier ones in the map, so the
    // pointers stay good.
    if (!m_cutOuts.contains(material))
        m_cutOuts[material] = ReadPixels(material->slots[SLOT_DIFFUSE]);
    return m_cutOuts[material].colours.empty() ? nullptr : &m_cutOuts[material];
}

void cBoxPainter::AddTable(cHeights& heights, const t_vt* table, const FMATRIX& view, const T_PIXELS* cutOut) const
{
    if (!HasTriangles(table->format) || !table->vertices || !table->faces)
        return;
    FMATRIX matrix;
    CalcAbsoluteMatrix(table->owner, &matrix);
    // The table's place in the world is applied first, the view after it.
    MulFMatrix(&view, &matrix, &matrix);

    const auto corner = [&](uint32_t face, uint32_t number)
    {
        const T_STATIC_VERTEX* vertex = FaceCorner(table, face, number);
        T_CORNER               out = {{}, vertex->uv[0][0], vertex->uv[0][1]};
        ApplyFMatrixFV(&matrix, &vertex->point->position, &out.place);
        return out;
    };
    for (uint32_t face = 0; face < table->faceCount; ++face)
        heights.AddTriangle(corner(face, 0), corner(face, 1), corner(face, 2), cutOut);
}

// Leaves and fences don't hide the ground below them.
void cBoxPainter::AddReceiver(t_object* object)
{
    for (const t_vt* table : *object->vertexTables)
        if (!(object->objectFlags & OBJ_DONT_RCV_SHADOW) && !IsCutOut(table->material))
            AddTable(m_receivers, table, m_fromAbove, nullptr);
}

// Shears the rays upright, and fits the casters' picture round those that meet a receiver.
void cBoxPainter::AimSun()
{
    constexpr float lowestSun = 0.05f;
    // Texels that a ray goes sideways for each metre it falls. A sun near the horizon would make
    // this endless, so the fall counts as 0.05 at least.
    const float     fall = std::max(-m_sun.z, lowestSun), slant[2] = {m_sun.x / fall, m_sun.y / fall};

    // Begins the wrong way round. Without any receiver it stays so, the loop below does nothing,
    // and the matrix remains the identity.
    float low[2] = {-NOTHING, -NOTHING}, high[2] = {NOTHING, NOTHING};
    for (int32_t texel = 0; texel < m_size * m_size; ++texel)
    {
        const float place[2] = {texel % m_size + 0.5f, texel / m_size + 0.5f}, height = m_receivers.At(place[0], place[1]);
        for (int axis = 0; axis < 2 && height != NOTHING; ++axis)
        {
            // Place plus slant times height is the same all along a ray. With a slant of 2, a ray
            // through x = 4 at height 3 passes x = 6 at height 2, and both give 10. One texel is
            // added on each side.
            low[axis] = std::min(low[axis], place[axis] + slant[axis] * height - 1);
            high[axis] = std::max(high[axis], place[axis] + slant[axis] * height + 1);
        }
    }

    for (int axis = 0; axis < 2 && low[axis] < high[axis]; ++axis)
    {
        // Spreads the range over the whole picture: from 100 to 612 at a size of 1024 the scale is
        // 2, and 100 comes to 0.
        const float scale = m_size / (high[axis] - low[axis]);
        m_alongSun.m[5 * axis] = scale;
        // The shear: height is added to x and y. The height itself is not touched, so receivers
        // and casters can still be compared in metres.
        m_alongSun.m[8 + axis] = slant[axis] * scale;
        m_alongSun.m[12 + axis] = -low[axis] * scale;
    }
}

void cBoxPainter::AddCaster(t_object* object)
{
    FMATRIX view;
    // The way of the receivers first, then the shear, so both pictures start from the same texels.
    MulFMatrix(&m_alongSun, &m_fromAbove, &view);
    for (const t_vt* table : *object->vertexTables)
        if (!(object->objectFlags & OBJ_DONT_CAST_SHADOW))
            AddTable(m_casters, table, view, CutOutOf(table->material));
}

std::vector<float> cBoxPainter::Shadows() const
{
    // Casters are sampled at other places than receivers, so a surface can seem higher than
    // itself. With texels of 0.25 m it takes 0.375 m to make a shadow.
    const float        margin = 1.5f * m_texel;     // a slope would shade itself
    std::vector<float> shadows(static_cast<size_t>(m_size) * m_size);
    for (int32_t texel = 0; texel < m_size * m_size; ++texel)
    {
        fvector place = {texel % m_size + 0.5f, texel / m_size + 0.5f};
        place.z = m_receivers.At(place.x, place.y);
        if (place.z == NOTHING)
            continue;
        // The texel's own ray leads to the place in the casters' picture where anything on that
        // ray was drawn.
        ApplyFMatrixFV(&m_alongSun, &place, &place);
        shadows[texel] = m_casters.At(place.x, place.y) > place.z + margin;
    }
    return shadows;
}

// --- From shadows to a picture

void Blur(std::vector<float>& values, int32_t size, uint32_t neighbours)
{
    // The four that share an edge come first, then the corners, so 4 or 8 neighbours make an even
    // blur. More than 8 would run past the array.
    const int32_t            steps[] = {-1, 1, -size, size, -size - 1, -size + 1, size - 1, size + 1};
    // The sums read this copy. Otherwise texels that are already blurred would run on into those
    // after them.
    const std::vector<float> sharp = values;
    // Begins one row and one texel in and ends as far from the end, so that even the corner steps
    // stay within the array.
    for (int32_t texel = size + 1; texel < size * (size - 1) - 1; ++texel)
    {
        for (const int32_t step : std::span(steps, neighbours))
            values[texel] += sharp[texel + step];
        // The texel itself counts too: a lone dark one with 4 neighbours keeps 1/5 of its shadow.
        values[texel] /= neighbours + 1;
    }
}

// The outermost texels stay white: they reach over all that lies outside the box.
T_PIXELS PictureOf(const std::vector<float>& shadows, uint32_t size)
{
    T_PIXELS picture = {size, size, std::vector<uint32_t>(shadows.size(), COLOUR_WHITE)};
    for (uint32_t row = 1; row + 1 < size; ++row)
    {
        for (uint32_t texel = row * size + 1; texel < (row + 1) * size - 1; ++texel)
        {
            // Goes from white at 0 to the shadow's colour at 1: half a shadow makes 191 of a red
            // of 127.
            const auto part = [&](float dark) { return static_cast<uint8_t>(255 + (dark - 255) * shadows[texel]); };
            picture.colours[texel] = GetConstantRGBA(part(SHADOW.r), part(SHADOW.g), part(SHADOW.b), 255);
        }
    }
    return picture;
}

// --- The boxes

T_MATERIAL* MaterialOf(const t_object* box)
{
    const t_vt* table = FirstOf(*box->vertexTables);
    return table ? table->material : nullptr;
}

void AddShadowBox(t_scene* scene)
{
    constexpr float margin = 1.02f;
    fvector         centre, half;
    CalcSceneBoundingVolume(scene, &centre, &half);
    // Two per cent larger than the scene, so that the outermost surfaces don't lie on the sides of
    // the box.
    half *= margin;

    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    t_object* box = CreateSubObject(&scene->root, "ShadowBox0", &init);
    CreateBoxMesh(scene, box, CreateColourMaterial(&scene->materials, "ShadowBox0", COLOUR_WHITE), &centre, &half);
    CreateBoundingBoxObject(box);
}

void CollectShown(t_object* parent, std::vector<t_object*>& objects)
{
    for (t_object* object : ChildrenOf(parent))
    {
        // Leaves out all that lies below a hidden object as well.
        if (object->objectFlags & OBJ_HIDDEN)
            continue;
        // Set before the tables are read, so that the shadows don't depend on the level that a
        // view has chosen last.
        SetLOD(object, 0);
        objects.push_back(object);
        CollectShown(object, objects);
    }
}

// Empty after a stop.
T_PIXELS PaintBox(t_scene* scene, const T_RENDER_NODE& box, T_SHADOW_BLUR blur, const T_SHADOW_PROGRESS& progress)
{
    std::vector<t_object*> objects;
    CollectShown(&scene->root, objects);
    // Each object is gone through twice, as receiver and as caster: 100 objects and 4 passes make
    // 204 steps. With no steps at all the division is never reached.
    const size_t steps = 2 * objects.size() + blur.passes;
    size_t       done = 0;
    const auto   isStopped = [&](const char* name) { return progress(name, static_cast<uint32_t>(100 * done++ / steps)); };

    // A background without a sun falls back on the first light of the scene.
    const T_LIGHT* sun = scene->background->sunLight ? scene->background->sunLight : FirstOf(scene->lights);
    cBoxPainter    painter(box, sun->direction);
    for (t_object* object : objects)
    {
        if (isStopped(object->name))
            return {};
        painter.AddReceiver(object);
    }
    painter.AimSun();
    for (t_object* object : objects)
    {
        if (isStopped(object->name))
            return {};
        painter.AddCaster(object);
    }

    std::vector<float> shadows = painter.Shadows();
    for (uint32_t pass = 0; pass < blur.passes; ++pass)
    {
        if (isStopped(box.name))
            return {};
        Blur(shadows, painter.Size(), blur.neighbours);
    }
    return PictureOf(shadows, painter.Size());
}

// A box's first picture belongs in a folder of the scene's name among the textures beside it.
void PlaceNewPicture(const cEditedScene& edited, T_TEXTURE* picture)
{
    const std::string name = std::string(edited.scene->name) + "\\" + picture->name;
    std::string       folder = ScenePathOf(edited.file);
    // The path is cut inside the string's own buffer, from a copy of it. The string doesn't learn
    // of its new length, so it is read through c_str() below.
    const bool        hasResources = CutPathAtComponent(folder.data(), std::string(folder).c_str(), "Resources") >= 0;
    const std::string textures = MakePath(hasResources ? folder.c_str() : GetResourceFolder(), "Resources", "Textures")->text;
    NameSourcePicture(picture, name);
    AllocString(&picture->file, (textures + name + ".tex").c_str());
    // The picture must not repeat, or the shadows would come again outside the box. With this its
    // white rim goes on instead.
    picture->addressU = picture->addressV = ADDRESS_CLAMP;
}

void ShowPicture(cEditedScene& edited, t_object* box, const T_PIXELS& pixels)
{
    const T_TEXTURE*  before = MapOf(MaterialOf(box), SLOT_DIFFUSE);
    // A map without a file hasn't got a place to be saved to, so it is treated like none at all.
    const bool        isFirst = !before || !before->file.text;
    const std::string name = isFirst ? std::string(edited.scene->name) + box->name : before->name;
    T_TEXTURE*        picture = MakeTexture(pixels, name.c_str(), MODE_ARGB_8888, PICTURE_LEVELS);
    if (!picture)
        return;

    if (isFirst)
    {
        PlaceNewPicture(edited, picture);
        // Only a first picture changes what the scene file says. Later ones keep the name and the
        // file of the one before.
        edited.changedMaterials.insert(MaterialOf(box));
        edited.isModified = true;
    }
    else
    {
        MakeLike(picture, before);
    }
    // Gives back the use of the picture before, so its name, file and modes have to be read by
    // now.
    SetMaterialMap(edited.scene, MaterialOf(box), SLOT_DIFFUSE, picture);
    edited.paintedBoxes.insert(box);
}
}

void WorldToolCalcShadows(cEditedScene& edited, T_SHADOW_BLUR blur, const T_SHADOW_PROGRESS& progress)
{
    t_List* boxes = &edited.scene->staticShadows;
    // The list of boxes is filled by this, so it has to run before the list is looked at, and once
    // more for a new box.
    edited.ShowStoredShadows();
    if (IsListEmpty(boxes))
    {
        AddShadowBox(edited.scene);
        edited.isModified = edited.hasNewObjects = true;
        edited.ShowStoredShadows();
    }

    // By number: each new picture makes the list anew.
    for (uint32_t number = 0; number < CountListEntries(boxes); ++number)
    {
        // Valid only until ShowPicture, which has the nodes made anew. It is fetched again by its
        // number in each round.
        const auto* box = static_cast<T_RENDER_NODE*>(StepListEntries(boxes, number));
        if (!MaterialOf(box->object) || !CanChangeMap(MaterialOf(box->object), SLOT_DIFFUSE))
            continue;
        const T_PIXELS pixels = PaintBox(edited.scene, *box, blur, progress);
        // A stop ends the whole run. Boxes that were finished before it keep their new pictures.
        if (pixels.colours.empty())
            return;
        ShowPicture(edited, box->object, pixels);
    }
}

bool WorldToolSaveShadowMaps(const cEditedScene& edited)
{
    bool areSaved = true;
    for (const t_object* box : edited.paintedBoxes)
    {
        T_TEXTURE* picture = MaterialOf(box)->slots[SLOT_DIFFUSE];
        if (!picture || !picture->data || !picture->file.text)
            continue;       // the material editor has put another one there
        const std::string path = picture->file.text;
        // The former result stands last, so one failure doesn't keep the remaining pictures from
        // being written but still makes the whole result false. The folder is what comes before
        // the last backslash, and it has to exist before the picture is saved.
        areSaved = MakeEntireDirectory(path.substr(0, path.rfind('\\')).c_str()) && SaveResourceAs(picture, path.c_str()) && areSaved;
    }
    return areSaved;
}
