// A developer's tool: copies a playable part of the game into a tree of its own, with its scripts encrypted, and collects what
// differs from an earlier release. The three trees lie beside the installation and are named after it.
#pragma once

#include <cstdint>
#include <string>

// The low bits of the configuration's flags.
enum T_EXPORT_OPTIONS : uint32_t
{
    EXPORT_SYSTEM      = 0x1,       // "-SYS": with the program
    EXPORT_APPLICATION = 0x2,       // "-APP": the game's scripts, fonts, pictures and sounds
    EXPORT_SKINS       = 0x4,       // "-SKINS"
    EXPORT_MAPS        = 0x8,       // "-MAPS": the pictures that the scenes' textures are made from
    EXPORT_TEXTURES    = 0x10,      // "-TEX"
    EXPORT_CONVERT     = 0x20,      // "-CONVERT": textures that are older than their pictures are made anew first
};
constexpr uint32_t USUAL_EXPORT_OPTIONS = EXPORT_SYSTEM | EXPORT_APPLICATION | EXPORT_SKINS | EXPORT_TEXTURES;

enum T_EXPORT_TREE
{
    EXPORT_TREE,
    RELEASE_TREE,       // an earlier export, put there by hand
    DIFF_TREE,
};
std::string Export_Folder(T_EXPORT_TREE tree);          // ends in "\"
std::string Export_OptionWords(uint32_t options);       // each with a blank behind it

// Option words, then any of "-CATEGORY position", "-CATEGORY ALL", "-LEVEL name" and "-CAR name". "-SYS" and "-APP" empty the tree
// first. Both are false, and have logged why, when something asked for is unknown or could not be written.
bool Export_Run(const char* command);
bool Export_MakeDiffFolder();
