// From the picture that a scene file names to the texture that shows it.
#pragma once

#include <cstdint>

struct T_SCENE_LOADER;
struct T_TEXTURE;

// Puts the texture of the slot's map into the material, if there is one.
void OpenMaterialMap(T_SCENE_LOADER& loader, uint32_t slot);

// Converts the picture again and stores the texture. Null only when neither of them opens any more.
T_TEXTURE* UpdateTexture(T_TEXTURE* texture, const char* sourcePath, const char* convertedPath);

T_TEXTURE* UseWhiteTexture();       // with one use more
