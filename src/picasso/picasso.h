// The 2D layer: display, drawing, text, textures and pictures.
//
// A frame (frame.h) is any number of scenes, then one swap. Within a scene, draw.h, draw_texture.h and text.h gather shapes,
// pictures and text, and FlushDrawBuffers draws them. A picture is a raster (raster.h) in memory, a texture (texture.h) on the
// card, or one of many in a bank (bank.h). Below all that lies one display device: host/display/device.h.
#pragma once

#include "picasso/display/clip.h"
#include "picasso/display/display.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/program_resource.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/draw/polygon_clip.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/hooks.h"
#include "picasso/images/bitmap.h"
#include "picasso/images/image_files.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/dxt.h"
#include "picasso/raster/normal_map.h"
#include "picasso/raster/palette.h"
#include "picasso/raster/raster.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "picasso/texture/texture_convert.h"
