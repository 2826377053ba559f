// A truck of the installation as the game opens it.
#pragma once

#include <algorithm>
#include <memory>
#include <string>

#include "dynamics/geometry/collision_properties.h"
#include "dynamics/geometry/geometry.h"
#include "installation.h"
#include "support/engine.h"

class cTruckModel
{
public:
    // The resource folder is set while the scene opens. Shape and belly are then taken from its
    // objects, so a vehicle needs both "BoundingVolume" and "Hull".
    explicit cTruckModel(const std::string& name)
    {
        const std::string     half = ToEnginePath((INSTALLATION_FOLDER + "/HVN").c_str());
        const cResourceFolder folder(half.c_str());
        const std::string path = half + "\\Resources\\Scenes\\" + name + "\\" + name + ".vsf";
        scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, path.c_str(),
                                        RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL, SCENE_LOAD_VEHICLE);
        shape.reset(ReadCollisionProperties(Find("BoundingVolume")));
        const t_object* hull = Find("Hull");
        // Belly can only fall from its starting value of 10, which must lie above the hull's
        // lowest point.
        for (uint32_t i = 0; i < hull->vertexCount; ++i)
            belly = std::min(belly, hull->vertices[i].position.z);
    }

    ~cTruckModel() { RemoveResource(scene); }

    t_object* Find(const char* name) const { return static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, name)); }

    // Owned, and released in the destructor. The unique_ptr beside it rules out copies, which
    // would otherwise release the scene twice.
    t_scene*               scene;
    std::unique_ptr<cGeom> shape;               // hull, box and wheels
    float                  belly = 10;          // height of the hull's lowest points in the truck's space
};
