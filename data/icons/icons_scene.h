// The icons of the scene tool and of the editors of particles and lens flares.
#pragma once

#include <vector>

#include "picture.h"

std::vector<cPicture (*)()> WorldIcons();       // by the numbers that the scene tool asks for

cPicture ParticlesIcon();
cPicture LensFlareIcon();
