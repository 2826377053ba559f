/*
 * Builds a small scene in code, with two lights, a camera, a checkered ground and a row of balls
 * that show one kind of material each. The constructor makes the scene that the other methods add
 * to. Boxes and balls only compute corners, picture coordinates and faces; AddMesh turns these
 * into an object under the scene's root. Textures are computed pixel by pixel through callbacks.
 * Materials hold counted uses of their textures, so one that goes into several slots needs its
 * count raised for the additional ones.
 */
#include "support/sample_scene.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "picasso/picasso.h"
#include "vuzivov/matrix.h"

constexpr float PI = std::numbers::pi_v<float>;

cSampleScene::cSampleScene()
{
    scene = static_cast<t_scene*>(CreateResource(&_VisionBase.scenes, "Sample", nullptr, RES_OWN_NAME | RES_HIERARCHICAL));
    const T_LIGHT_INIT sky = {LIGHT_DIRECTIONAL, {0, 0, 50}, {0, 0, -1}, {0.3f, 0.33f, 0.4f, 1.0f}, 10.0f};
    // The direction is about the position turned round and brought to length one: (30, 40, -50) /
    // 70.7.
    const T_LIGHT_INIT sun = {LIGHT_DIRECTIONAL, {-30, -40, 50}, {0.43f, 0.57f, -0.7f}, {0.65f, 0.62f, 0.55f, 1.0f}, 10.0f};
    CreateResource(&scene->lights, "SkyLight", &sky, RES_OWN_NAME);
    CreateResource(&scene->lights, "SunLight", &sun, RES_OWN_NAME);
    for (T_LIGHT* light : scene->lights)
        light->ambient = {};        // as a scene file has them
    camera = static_cast<T_3D_CONTEXT*>(CreateResource(&scene->contexts, "Camera", nullptr, RES_OWN_NAME));
    // Needs the camera made just above.
    LookAt({0, -12, 4}, {0, 0, 1});
}

void cSampleScene::LookAt(const fvector& eye, const fvector& target)
{
    // The eye goes in first, because the aiming gets nothing but this matrix and the target.
    PositionOf(camera->camera.matrix) = eye;
    AimFTarget(&camera->camera.matrix, &target);
}

// Takes over one use of every texture passed in; a caller that puts a texture in a second place
// raises its count first.
T_MATERIAL* cSampleScene::AddMaterial(const char* name, uint32_t colour, std::initializer_list<std::pair<uint32_t, T_TEXTURE*>> textures)
{
    T_MATERIAL* material = CreateColourMaterial(&scene->materials, name, colour);
    IntToFColour(colour, &material->diffuse);
    if (textures.size() == 0)
    {
        // The white texture is shared by the whole program, so this material counts as one more
        // user.
        ++_VisionBase.whiteTexture->useCount;
        SetMaterialTextureAndMode(material, _VisionBase.whiteTexture, SLOT_DIFFUSE);
    }
    for (const auto& [slot, texture] : textures)
        SetMaterialTextureAndMode(material, texture, slot);
    AdaptBumpTextureFormat(material);
    SetMatMixFactor(material);
    CalcMaterialColours(material);
    UpdateMaterialStages(material);
    return material;
}

// Whatever format and groups the description has are replaced: the mesh becomes one group with a
// single material. Corners and faces are taken as they are.
t_object* cSampleScene::AddMesh(const char* name, T_MATERIAL* material, const fvector& position, const T_MESH_DESC& mesh, uint32_t flags)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    PositionOf(init.matrix) = position;
    init.flags = flags;
    t_object* object = CreateSubObject(&scene->root, name, &init);
    // The group lists its faces by number, here simply 0, 1, 2 and so on. The numbers have 16
    // bits, so a mesh may have at most 65536 faces.
    std::vector<uint16_t> faces(mesh.faces.size());
    for (size_t i = 0; i < faces.size(); ++i)
        faces[i] = static_cast<uint16_t>(i);
    const T_MESH_GROUP group = {material, faces};
    T_MESH_DESC whole = mesh;
    whole.format = VT_TRIANGLE | VT_INDEXED;
    whole.groups = {&group, 1};
    BuildMeshGroups(scene, object, whole);
    CreateBoundingBoxObject(object);
    // Made anew after every mesh, and after the object's own box, so that the root's box takes in
    // the new object.
    CreateBoundingBoxObject(&scene->root);
    return object;
}

// Six sides with corners of their own, so that each has a whole picture and sharp edges.
t_object* cSampleScene::AddBox(const char* name, T_MATERIAL* material, const fvector& position, const fvector& half, uint32_t flags)
{
    std::vector<fvector>              corners;
    std::vector<std::array<float, 2>> uv;
    std::vector<T_MESH_FACE>          faces;
    for (int side = 0; side < 6; ++side)
    {
        // Sides come in pairs, lower then upper, along x, y and z. Side 3 is the upper one on y,
        // with z across and x up.
        const int  axis = side / 2, across = (axis + 1) % 3, up = (axis + 2) % 3;
        const bool isUpper = side % 2;
        const auto first = static_cast<uint16_t>(corners.size());
        for (int i = 0; i < 4; ++i)
        {
            // The corners run round the side: lower left, lower right, upper right, upper left.
            const bool right = i == 1 || i == 2, top = i >= 2;
            float place[3];
            place[axis] = isUpper ? 1.0f : -1.0f;
            // Mirrored on lower sides, so that the corners run counterclockwise seen from outside
            // on both. On side 5 "right" is +x, on side 4 it is -x.
            place[across] = right == isUpper ? 1.0f : -1.0f;
            place[up] = top ? 1.0f : -1.0f;
            corners.push_back({place[0] * half.x, place[1] * half.y, place[2] * half.z});
            uv.push_back({right ? 1.0f : 0.0f, top ? 0.0f : 1.0f});
        }
        // Two triangles share the diagonal from the first corner to the third. The box ends up
        // with 24 corners and 12 faces.
        faces.push_back({{first, uint16_t(first + 1), uint16_t(first + 2)}, 0});
        faces.push_back({{first, uint16_t(first + 2), uint16_t(first + 3)}, 0});
    }
    // The description only points into the vectors, which must live until AddMesh is done.
    const T_MESH_DESC mesh = {.positions = corners, .uv = {reinterpret_cast<const float(*)[2]>(uv.data()), uv.size()}, .faces = faces};
    return AddMesh(name, material, position, mesh, flags);
}

// A grid of 25 rings with 49 corners each, 1225 in all, which fits the 16-bit corner numbers.
t_object* cSampleScene::AddBall(const char* name, T_MATERIAL* material, const fvector& position, float radius, uint32_t flags)
{
    constexpr int rings = 24, slices = 48;
    std::vector<fvector>              corners;
    std::vector<std::array<float, 2>> uv;
    std::vector<T_MESH_FACE>          faces;
    for (int ring = 0; ring <= rings; ++ring)
    {
        for (int slice = 0; slice <= slices; ++slice)
        {
            // From the lower pole at ring 0 over the equator at ring 12 to the upper pole at ring
            // 24.
            const float latitude = PI * ring / rings - PI / 2, longitude = 2 * PI * slice / slices;
            corners.push_back(fvector{std::cos(latitude) * std::cos(longitude), std::cos(latitude) * std::sin(longitude),
                                      std::sin(latitude)} * radius);
            // The picture goes round twice. The last slice lies on the first one but has u = 2
            // instead of 0, which is why the seam needs corners of its own.
            uv.push_back({2.0f * slice / slices, 1.0f - float(ring) / rings});
            // The last ring and the last slice only close the grid; no square begins there.
            if (ring == rings || slice == slices)
                continue;
            // b lies one ring above a: for ring 1 and slice 0 they are 49 and 98. At the poles one
            // triangle of each square has no area, which does no harm.
            const auto a = static_cast<uint16_t>(ring * (slices + 1) + slice), b = static_cast<uint16_t>(a + slices + 1);
            faces.push_back({{a, uint16_t(a + 1), uint16_t(b + 1)}, 0});
            faces.push_back({{a, uint16_t(b + 1), b}, 0});
        }
    }
    const T_MESH_DESC mesh = {.positions = corners, .uv = {reinterpret_cast<const float(*)[2]>(uv.data()), uv.size()}, .faces = faces};
    return AddMesh(name, material, position, mesh, flags);
}

void cSampleScene::AddGround()
{
    T_TEXTURE* squares = MakeCheckerTexture("SampleGround", 512, 16, 0xFF606860, 0xFF889088);
    // The box is 1 high and centred half a unit down, so its upper side lies at z = 0.
    AddBox("Ground", AddMaterial("Ground", 0xFFC0C0C0, {{SLOT_DIFFUSE, squares}}), {0, 0, -0.5f}, {20, 20, 0.5f});
}

void cSampleScene::AddMaterialRow()
{
    T_TEXTURE* checker = MakeCheckerTexture("SampleChecker", 256, 8, 0xFFD08040, 0xFFF0E0C0);
    // For every use beyond the first. The checker goes into four materials and is raised three
    // times; the plain pass to "Texture" takes the use it was made with.
    const auto use = [](T_TEXTURE* texture) { ++texture->useCount; return texture; };
    T_TEXTURE* sky = MakeSkyTexture("SampleSky");

    T_MATERIAL* shiny = AddMaterial("Shiny", 0xFFFFFFFF, {{SLOT_DIFFUSE, use(checker)}});
    T_MATERIAL* bumpy = AddMaterial("Bumpy", 0xFFFFFFFF,
                                    {{SLOT_DIFFUSE, use(checker)}, {SLOT_BUMP, MakeBumpTexture("SampleBumps", 256, 8)}});
    T_MATERIAL* chrome = AddMaterial("Chrome", 0xFFFFFFFF, {{SLOT_DIFFUSE, use(checker)}, {SLOT_REFLEXION, sky}});
    T_TEXTURE*  discs = MakeDiscTexture("SampleDisc");
    T_MATERIAL* holes = AddMaterial("Holes", 0xFFFFFFFF, {{SLOT_DIFFUSE, discs}, {SLOT_OPACITY, use(discs)}});
    T_MATERIAL* glass = AddMaterial("Glass", 0xFF6090D0);
    T_MATERIAL* lamp = AddMaterial("Lamp", 0xFFFFE060);
    for (T_MATERIAL* material : {shiny, bumpy, chrome})
    {
        material->specularLevel = 80;
        material->glossiness = 60;
    }
    SetMaterialOpacity(glass, 110);
    SetMaterialSelfIllum(lamp, 255);

    // The order here is the order in the row. Eight balls, 2 apart, stand from x = -7 to 7; a
    // radius of 0.9 leaves gaps of 0.2.
    T_MATERIAL* materials[] = {AddMaterial("Plain", 0xFFC03030), AddMaterial("Texture", 0xFFFFFFFF, {{SLOT_DIFFUSE, checker}}),
                               shiny, bumpy, chrome, holes, glass, lamp};
    float x = -7.0f;
    for (T_MATERIAL* material : materials)
    {
        // AddMaterial did this before gloss, opacity and glow were changed above, so its results
        // are out of date for those materials.
        CalcMaterialColours(material);
        UpdateMaterialStages(material);
        AddBall(material->name, material, {x, 0, 1}, 0.9f);
        x += 2.0f;
    }
}

// --- Textures

static T_TEXTURE* Repeat(T_TEXTURE* texture)
{
    // The balls' u runs to 2, so the picture has to start over beyond 1.
    texture->addressU = texture->addressV = ADDRESS_WRAP;
    return texture;
}

T_TEXTURE* MakeCheckerTexture(const char* name, uint32_t size, uint32_t squares, uint32_t first, uint32_t second)
{
    // Lives on this stack, so it serves only as long as the callback runs within the call below.
    struct T_CHECKER { float squares; uint32_t colours[2]; } checker = {float(squares), {first, second}};
    return Repeat(CreateProceduralTexture(name, MODE_ARGB_8888, size, size, [](T_FCOLOUR* out, void* user, float u, float v)
    {
        const auto* from = static_cast<const T_CHECKER*>(user);
        // The factor keeps u = 1 in the last square: with 8 squares 7.9992 becomes 7, not 8. An
        // even sum of column and row takes the first colour: u = 0.3, v = 0.1 gives 2 + 0.
        const int   square = int(u * from->squares * 0.9999f) + int(v * from->squares * 0.9999f);
        IntToFColour(from->colours[square % 2], out);
    }, &checker));
}

// Half balls as unit vectors, each axis 0 to 1; y points to the upper edge.
T_TEXTURE* MakeBumpTexture(const char* name, uint32_t size, uint32_t bumps)
{
    float count = float(bumps);
    T_TEXTURE* texture = CreateProceduralTexture(name, MODE_ARGB_8888, size, size, [](T_FCOLOUR* out, void* user, float u, float v)
    {
        const float bumps = *static_cast<const float*>(user);
        // Position within one bump, from -1 to 1. With 8 bumps u = 0.15625 gives 1.25, its
        // fraction 0.25, and so x = -0.5.
        const float x = std::fmod(u * bumps, 1.0f) * 2 - 1, y = std::fmod(v * bumps, 1.0f) * 2 - 1;
        // The ball is cut off at a radius of about 0.84, before its slope gets vertical. Outside,
        // length is 0 and the vector points straight up.
        const float inside = 0.7f - x * x - y * y;
        const float length = inside > 0 ? 1.0f : 0.0f;
        // Completes the unit vector: x = -0.5 and y = 0 give 0.866, which is stored as 0.933.
        const float z = std::sqrt(std::max(1.0f - length * (x * x + y * y), 0.0f));
        *out = {0.5f + 0.5f * x * length, 0.5f - 0.5f * y * length, 0.5f + 0.5f * z, 1.0f};
    }, &count);
    // The pixels are filled as plain colours; only this marks them as vectors.
    texture->mode = MODE_AXYZ_8888;
    return Repeat(texture);
}

T_TEXTURE* MakeSkyTexture(const char* name)
{
    return CreateProceduralTexture(name, MODE_ARGB_8888, 256, 256, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // Distance from the middle in square rings, 0 in the centre and 1 at the border. The blue
        // gets paler outwards up to 0.8, where a green rim begins.
        const float edge = std::max(std::fabs(u - 0.5f), std::fabs(v - 0.5f)) * 2;
        *out = edge > 0.8f ? T_FCOLOUR{0.3f, 0.4f, 0.2f, 1.0f} : T_FCOLOUR{0.4f + 0.5f * edge, 0.6f + 0.35f * edge, 0.95f, 1.0f};
    }, nullptr);
}

T_TEXTURE* MakeDiscTexture(const char* name)
{
    T_TEXTURE* texture = CreateProceduralTexture(name, MODE_ARGB_8888, 256, 256, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // Six by six discs with a radius of 0.4 of their tile, since 0.4 squared is 0.16. The
        // colour is the same outside, so filtered edges pick up no foreign tint.
        const float x = std::fmod(u * 6, 1.0f) - 0.5f, y = std::fmod(v * 6, 1.0f) - 0.5f;
        *out = {0.2f, 0.6f, 0.25f, x * x + y * y < 0.16f ? 1.0f : 0.0f};
    }, nullptr);
    // Marks the alpha channel as in use, with its values of just 0 or 1 as a mask.
    texture->textureFlags |= TEXTURE_ALPHA | TEXTURE_ALPHA_MASK;
    return Repeat(texture);
}
