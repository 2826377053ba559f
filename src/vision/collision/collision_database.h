// A scene's static collision on disk: the octree is stored beside the scene file as ".cdb" and built anew when that
// file is missing, damaged, older than the scene or made under other load flags.
#pragma once

#include <cstdint>

struct t_scene;

// The load flags are the open argument of the scene resource. Ends the program instead of building when
// exitOnFailure is set. The cell size is that of the scene's block grid.
void     LoadCollisionDataBase(t_scene* scene, bool exitOnFailure, float cellSize);
bool     ReadCollisionDataBase(t_scene* scene);
uint32_t WriteCollisionDataBase(const t_scene* scene);          // collision meshes in the scene; 0: nothing written
bool     CollisionDataBaseIsOlder(const t_scene* scene);        // than the scene file
