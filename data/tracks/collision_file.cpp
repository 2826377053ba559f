/*
 * Has the engine write a scene's collision data by loading the finished scene, with a display that
 * draws nothing. The old .cdb beside it is deleted first, so finding one afterwards shows that
 * this load made it. The engine runs only as long as the loader object lives.
 */
#include "collision_file.h"

#include <stdexcept>

#include "exec/exec_base.h"
#include "host/files/files.h"
#include "picasso/display/device.h"
#include "picasso/picasso.h"
#include "vision/vision.h"

namespace
{
// The 3D layer on a display that draws nothing.
class cSceneLoader
{
public:
    cSceneLoader()
    {
        T_EXEC_INIT options = {};
        options.mainMemory = 256 << 20;
        options.debugMemory = 1 << 20;
        if (!InitExec(&options))
            throw std::runtime_error("the engine does not start");
        // Has to be set before the display is opened.
        DeviceBackend = DisplayBackend::Null;
        InitPicasso(nullptr);
        OpenDisplay(0, true, 0, 0, 0, 0);
        InitVision(0);
    }

    ~cSceneLoader()
    {
        KillVision();
        KillPicasso();
        KillExec();
    }
};
}

void WriteCollisionFile(const std::filesystem::path& path)
{
    const auto file = std::filesystem::path(path).replace_extension(".cdb");
    std::filesystem::remove(file);

    const cSceneLoader loader;
    T_RESOURCE*        scene = OpenResource(&_VisionBase.scenes, ToEnginePath(path.c_str()).c_str(), RES_FULL_PATH | RES_HIERARCHICAL,
                                            SCENE_LOAD_LEVEL & ~uint32_t{SCENE_LOAD_COLLISION_REQUIRED | SCENE_LOAD_TEXTURES});
    if (!scene || !std::filesystem::exists(file))
        throw std::runtime_error("no collision data for " + path.string());
    // Released while the loader still lives; its destructor stops the engine at the end of the
    // function.
    RemoveResource(scene);
}
