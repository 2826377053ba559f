// The collision data of a track. The game never builds it while it loads a level.
#pragma once

#include <filesystem>

// The scene is loaded from the installation as the game does. Throws std::runtime_error when that fails.
void WriteCollisionFile(const std::filesystem::path& scene);
