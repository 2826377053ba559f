// Scenes made in code that show one effect each.
#pragma once

#include "support/sample_scene.h"

// With a sun that throws shadows.
class cSunnyScene : public cSampleScene
{
public:
    cSunnyScene();
};

// Makes the object "Shadow" under a truck, flat around its origin, the ground that its shadow falls on.
void SpreadGroundShadow(t_object* ground, const fvector& middle);

// A truck-sized box with a cab, wheels and the shade under it, on a striped road that lies in a shadow box. Two of its
// wheels have left marks behind it.
class cRoadScene : public cSunnyScene
{
public:
    cRoadScene();
    void Skid(float x, float bend);         // from y = -16 up to the truck
    t_object* truck;
    t_object* road;
};

// Smoke rises from a chimney, dark in the shade of a box.
class cSmokeScene : public cSunnyScene
{
public:
    cSmokeScene();
    void Wait(float seconds);           // as many control periods as that takes, with a puff in each fifth
    t_Particule_base* smoke;
    t_Particule_base* fire;
};

// The sun in the upper left, with a flare. A post can be pushed before it.
class cFlareScene : public cSunnyScene
{
public:
    cFlareScene();
    t_object* post;
};

// Six walls of different colours round a chrome ball and a mirroring plate.
class cMirrorScene : public cSunnyScene
{
public:
    cMirrorScene();
    t_object* ball;
    t_object* plate;
};
