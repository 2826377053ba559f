// The texture selector: a file selector that shows the chosen picture, and with it the pixel mode and the mip levels
// that pictures are converted to when they become textures.
#pragma once

#include "intuition/selectors/file_selector.h"

struct T_TEXTURE;

// Zero bytes are a valid start. The owner hears what it hears of a file selector, and ACT_REQUESTER_PREVIEW after each
// change of the conversion too.
struct T_TEXSEL_INIT
{
    T_FILE_REQUESTER_INIT files;            // without callback and free space, which are the selector's own
    uint32_t              mipLevels;        // 1 to 9
    uint32_t              pixelMode;        // T_RASTER_MODE
    float                 scale;            // of normal maps
    bool                  opensBitmaps;     // the picture stays as it is: the conversion is not offered
};

struct T_TEXSEL : t_Handler         // "TexSel" among the window's parts; the user data is the caller's own
{
    T_TEXTURE*       texture;       // shown; may be null
    t_Window*        window;
    T_FILE_SELECTOR* selector;
    uint32_t         mipLevels;
    uint32_t         pixelMode;
    float            scale;
    t_gadget*        preview;
};

T_TEXSEL*  NewTextureSelector(const T_TEXSEL_INIT* init);
void       RemoveTextureSelector(T_TEXSEL* selector);       // closes it without an answer

// The chosen picture as a new texture, the caller's; null when it can't be opened.
T_TEXTURE* LoadTextureFromSelector(const T_TEXSEL* selector);
void       SetSelectorPreviewTexture(T_TEXSEL* selector, T_TEXTURE* texture);       // held with a use of its own; null: none
