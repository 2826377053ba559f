// The 2D layer: display, drawing, text, textures and pictures.
//
// A frame (frame.h) is any number of scenes, then one swap. Within a scene, draw.h, draw_texture.h and text.h gather shapes,
// pictures and text, and FlushDrawBuffers draws them. A picture is a raster (raster.h) in memory, a texture (texture.h) on the
// card, or one of many in a bank (bank.h). Below all that lies one display device: host/display/device.h.
#pragma once

#include "picasso/bank.h"
#include "picasso/bitmap.h"
#include "picasso/card_texture.h"
#include "picasso/clip.h"
#include "picasso/colour.h"
#include "picasso/convert.h"
#include "picasso/display.h"
#include "picasso/draw.h"
#include "picasso/draw_texture.h"
#include "picasso/drawing_mode.h"
#include "picasso/dxt.h"
#include "picasso/font.h"
#include "picasso/frame.h"
#include "picasso/images/image_files.h"
#include "picasso/normal_map.h"
#include "picasso/palette.h"
#include "picasso/picasso_base.h"
#include "picasso/polygon_clip.h"
#include "picasso/primitive_list.h"
#include "picasso/program.h"
#include "picasso/raster.h"
#include "picasso/render_state.h"
#include "picasso/text.h"
#include "picasso/texture.h"
#include "picasso/texture_convert.h"
