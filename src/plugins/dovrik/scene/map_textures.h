// The textures of a scene's materials: their pixels, and other textures in their place.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct t_scene;
struct T_MATERIAL;
struct T_TEXTURE;

struct T_PIXELS
{
    uint32_t              width = 0, height = 0;
    std::vector<uint32_t> colours;      // 0xAARRGGBB; empty when they can't be had

    uint32_t At(float u, float v) const;        // the picture repeats
};

// Scene textures mostly live on the card alone and are compressed: then their file is read again.
T_PIXELS ReadPixels(const T_TEXTURE* texture);

// New textures, the caller's; null on failure. One that is made "like" another takes its names and its way to repeat.
T_TEXTURE* MakeTexture(const T_PIXELS& pixels, const char* name, uint32_t mode, uint32_t levels);
T_TEXTURE* ConvertTexture(const T_TEXTURE* texture, uint32_t mode, uint32_t levels);
void       MakeLike(T_TEXTURE* texture, const T_TEXTURE* other);

// A scene file finds a texture by the name of the picture that it was made from. The name lies below "Textures".
void NameSourcePicture(T_TEXTURE* texture, const std::string& name);

// Writes what a file of the scene would name and not find: the textures of pictures that were chosen here. They go below the
// resource folder in use.
bool SaveNewMaps(const t_scene* scene);

// The artist's picture in a slot. Null for none, and for what the engine keeps there: plain white, lookup textures.
T_TEXTURE* MapOf(const T_MATERIAL* material, uint32_t slot);

// Takes over a use of the texture, which may be null, and gives back that of the one before. The scene may be null.
void SetMaterialMap(t_scene* scene, T_MATERIAL* material, uint32_t slot, T_TEXTURE* texture);
bool CanChangeMap(const T_MATERIAL* material, uint32_t slot);       // not the engine's lookup textures, nor a bank's picture

void WorldToolTexelColour(t_scene* scene, T_MATERIAL* material, float u, float v, uint32_t colour);     // of its diffuse map
