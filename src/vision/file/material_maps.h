// From the picture that a scene file names to the texture that shows it.
#pragma once

#include <cstdint>
#include <string>

struct T_SCENE_LOADER;
struct T_TEXTURE;

// Puts the texture of the slot's map into the material, if there is one.
void OpenMaterialMap(T_SCENE_LOADER& loader, uint32_t slot);

// Converts the picture again and stores the texture. Null only when neither of them opens any more.
T_TEXTURE* UpdateTexture(T_TEXTURE* texture, const char* sourcePath, const char* convertedPath);

// A scene file names pictures on the artist's drive, and shows the textures that were made from them.
bool IsOnArtDrive(const std::string& path);

// Where the texture of that picture must be stored to be found, below the resource folder in use. Empty when one is found.
std::string PathOfMissingMap(const std::string& source);

T_TEXTURE* UseWhiteTexture();       // with one use more
