// What the sources of a car's display share.
#pragma once

#include <span>
#include <vector>

class cGeom;
struct t_object;

// The children whose names contain the text, without regard to case, in their order.
std::vector<t_object*> FindModelParts(const t_object* parent, const char* text);
t_object*              FindModelPart(const t_object* parent, const char* text);     // the first; null when there is none
t_object*              FindModelChild(const t_object* parent, const char* name);    // of just that name

// From the model's "BoundingVolume", else from its "Hull" and its wheels, else a box. The caller's.
cGeom* MakeCarShape(t_object* model, std::span<t_object* const> wheels);

// Makes the model's child "Shadow" lie on whatever ground is under the model.
void LayShadowOnGround(t_object* model, t_object* shadow);

// The draw function of a model whose user data is its car: also shows what the world's debug flags ask for.
void RenderCarModel(t_object* model);
