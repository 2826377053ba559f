// Two jet engines, which lie on the fairings behind the cab and push the truck when its driver boosts.
#pragma once

#include "body_mesh.h"
#include "description.h"
#include "materials.h"

struct T_MODEL_SCENE;

void    AddJets(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
void    AddJetGlow(T_MODEL_SCENE* scene, const T_TRUCK& truck);      // deep in the nozzles, while they burn
fvector GetJetMouth(const T_TRUCK& truck);                            // of the left one
