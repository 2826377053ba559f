// Pages of the gallery: each sets up a scene that the program then takes a picture of.
#pragma once

#include "support/interface.h"

struct T_GALLERY_PAGE
{
    const char* name;
    void (*open)();
};

extern const T_GALLERY_PAGE WindowPages[];      // a null name ends them
extern const T_GALLERY_PAGE GadgetPages[];
extern const T_GALLERY_PAGE DeskPages[];       // of an open session
extern const T_GALLERY_PAGE SelectorPages[];
