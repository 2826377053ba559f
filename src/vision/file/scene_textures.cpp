// Textures that lie below a scene's folder.
#include <string>

#include "exec/file/file.h"
#include "intuition/application/application.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

// Finds, opens and converts the textures of a scene. Opening and the test for existence build
// their path here, so both mean the same file: whatever extension the name has is replaced by that
// of the texture handler.
static std::string SceneTexturePath(const t_scene* scene, const char* name)
{
    char bareName[512];
    StripExt(bareName, name);
    const std::string below = std::string("Textures\\") + bareName + FindResourceHandler(RESOURCE_TEXTURE)->extension;
    return TextOf(*MakeFilename(TextOf(scene->path), below.c_str()));
}

T_TEXTURE* OpenSceneTexture(const t_scene* scene, const char* name)
{
    constexpr uint32_t flags = RES_OWN_NAME | RES_SHARE | RES_FULL_PATH | RES_ACTIVATE;
    return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, SceneTexturePath(scene, name).c_str(), flags);
}

bool SceneTextureExists(const t_scene* scene, const char* name)
{
    return FileExists(SceneTexturePath(scene, name).c_str());
}

// Converts the textures in the materials' slots again from the application's "Resources" folder,
// keeping mode and level count. A texture that several slots use is converted once for each of
// them.
void ReloadSceneTextures(t_scene* scene)
{
    char folder[512];
    AppFolderFromPath(folder, sizeof(folder), TextOf(scene->path));
    const std::string resources = TextOf(*MakePathFromRoot((std::string(folder) + "Resources\\").c_str()));
    for (const T_MATERIAL* material : scene->materials)
        for (T_TEXTURE* texture : material->slots)
            if (texture)
                ConvertTextureMap(texture, resources.c_str(), texture->mode, texture->levelCount);
}
