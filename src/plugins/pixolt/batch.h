// Jobs over the folders of the chosen application. Escape cancels them; a file is replaced whole or not at all.
#pragma once

class cPixolt;

void TextureToolCompress(cPixolt* tool);        // packs the textures of "Resources\Textures"
void TextureToolAddExtensions(cPixolt* tool);   // files of "Creation\Textures" without an extension get ".jpg"

// Textures in RGB_332, P_8 and ARGB_8888 are made again in RGB_565, from their pictures in "Creation\Textures".
void TextureToolReconvert(cPixolt* tool);
