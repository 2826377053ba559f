// An open resource found again by its name among 10,000.
#include <benchmark/benchmark.h>

#include <string>

#include "exec/exec.h"

namespace
{
// Times finding one of 10,000 open resources by name and giving it back. The handler supplies bare
// records, so no files are involved in what it does.
constexpr int RESOURCES = 10000;

uintptr_t Handler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    if (command == HANDLER_CREATE)
        return reinterpret_cast<uintptr_t>(AllocRecord<T_RESOURCE>());
    return command == HANDLER_INIT ? args->object : 0;
}

void OpenAgain(benchmark::State& state)
{
    const T_RESOURCEH_INIT init{.type = RESOURCE_TEXTURE, .command = Handler, .name = "Textures", .folder = "", .extension = ".tex"};
    t_List                 textures;
    InitResources("");
    NewResourceHandler(&init);
    AddResourceList(&textures, "textures", nullptr, RESOURCE_TEXTURE);
    // 7919 shares no factor with 10,000, so each number comes once, in scattered order: 0, 7919,
    // 5838.
    for (int i = 0; i < RESOURCES; ++i)
        CreateResource(&textures, ("Texture_" + std::to_string(i * 7919 % RESOURCES)).c_str(), nullptr, RES_OWN_NAME);

    int next = 0;
    for (auto _ : state)
    {
        // The small t differs from the names created, so the search must ignore case. Steps of
        // 4111 reach every name before one repeats.
        const std::string name = "texture_" + std::to_string(next = (next + 4111) % RESOURCES);
        RemoveResource(OpenResource(&textures, name.c_str(), RES_SHARE));
    }
    SubResourceList(&textures, sizeof(T_RESOURCE));
    KillResources();
}
}

BENCHMARK(OpenAgain)->Unit(benchmark::kMicrosecond);
