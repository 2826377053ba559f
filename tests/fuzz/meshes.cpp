// A mesh on a coarse grid, so that vertices meet: each has a byte for its place and one for its texture coordinate, each
// face three corners and a byte for material and smoothing. Everything may be out of range.
#include "scene_context.h"
#include "vision/file/scene_chunks.h"

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    StartScenes();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr float grid = 90, farAway = 40000;         // metres; texture coordinates
    cByteReader input(data, size);
    const uint32_t flags = input.Read<uint8_t>() & (SCENE_LOAD_WELD | SCENE_LOAD_BLOCKS | SCENE_LOAD_FROZEN);
    t_scene* scene = AllocRecord<t_scene>();
    InitScene(scene);
    scene->name = "Fuzz";
    T_SCENE_LOADER loader;
    loader.scene = scene;
    loader.flags = flags;
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    loader.object = CreateSubObject(&scene->root, "Mesh", &init);
    T_MATERIAL* turned = CreateColourMaterial(&scene->materials, "Turned", 0xFFFFFFFF);
    turned->angle = 30;

    T_FILE_MESH& mesh = loader.mesh;
    mesh.format = VT_TRIANGLE | VT_INDEXED;
    mesh.groups = {{GetDefaultMaterial(), {}}, {turned, {}}};
    for (int count = input.Read<uint8_t>(); count >= 0; --count)
    {
        const auto place = input.Read<uint8_t>(), uv = input.Read<uint8_t>();
        mesh.positions.push_back({(place & 7) * grid, (place >> 3 & 7) * grid, (place >> 6) * grid});
        if (uv < 250)
            mesh.uv.push_back({(uv & 15) / 4.0f, (uv >> 4) * farAway});
    }
    while (input.Left() > 0)
    {
        const uint16_t a = input.Read<uint8_t>(), b = input.Read<uint8_t>(), c = input.Read<uint8_t>();
        const auto     kind = input.Read<uint8_t>();
        mesh.groups[kind & 1].faces.push_back(static_cast<uint16_t>(mesh.faces.size() + (kind == 255)));
        mesh.smoothing.push_back(kind >> 1);
        mesh.faces.push_back({{a, b, c}, 0});
    }
    BuildMeshObject(loader);
    cExecScope::boxes.clear();
    KillScene(scene);
    return 0;
}
