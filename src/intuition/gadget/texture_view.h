// Views of a texture or of the pictures of a texture bank.
#pragma once

#include "intuition/gadget/gadget.h"

struct T_TEXTURE;

enum T_TEXTURE_VIEW_FLAGS : uint32_t
{
    VIEW_SAMPLING_1 = 0x1,              // sampling bit 1 of the texture while it is drawn
    VIEW_ALL_LEVELS = 0x2,              // every mip level side by side
    VIEW_SAMPLING_2 = 0x8,              // sampling bit 2
    VIEW_BORDER     = 0x200,            // a border when there is nothing to show
    VIEW_ALPHA      = 0x800,            // only these channels
    VIEW_RED        = 0x1000,
    VIEW_GREEN      = 0x2000,
    VIEW_BLUE       = 0x4000,
};

enum T_TEXTURE_VIEW_MODE : int32_t      // any other value: the texture with its options
{
    VIEW_BANK_GRID  = 32,
    VIEW_BANK_IMAGE = 64,
    VIEW_PLAIN      = 1024,
};

// The init record's type data points at one of these; it is copied.
struct T_TEXTURE_VIEW
{
    uint32_t        flags;              // T_TEXTURE_VIEW_FLAGS
    int16_t         width, height;      // of the bank's picture shown
    T_TEXTURE*      texture;
    T_TEXTURE_BANK* bank;
    int32_t         mode;               // T_TEXTURE_VIEW_MODE
    int32_t         level;              // mip level; 0 in the init data and -1: none
    int32_t         image;              // with VIEW_BANK_IMAGE
    t_GadgetDisplay after;
};

inline T_TEXTURE_VIEW* TextureViewOf(const t_gadget* gadget)
{
    return static_cast<T_TEXTURE_VIEW*>(gadget->data);
}

t_Node* InitTextureView(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
T_RPOS  GetBankGridCell(const t_gadget* gadget, uint32_t index);       // on the screen; of a view with VIEW_BANK_GRID and a bank
