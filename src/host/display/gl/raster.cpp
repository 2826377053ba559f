/*
 * Turns the device's render states into OpenGL calls. Nothing is remembered here: the backend
 * decides from its change flags when to call, and every call sets its whole group again.
 */
#include "host/display/gl/raster.h"

#include <epoxy/gl.h>

namespace
{
void Switch(GLenum what, bool on)
{
    on ? glEnable(what) : glDisable(what);
}

GLenum BlendOf(uint32_t factor)
{
    constexpr GLenum FACTORS[] = {
        GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA,
        GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_DST_COLOR, GL_ONE_MINUS_DST_COLOR,
    };
    // Factors beyond the table count as one.
    return factor < std::size(FACTORS) ? FACTORS[factor] : GL_ONE;
}

void ApplyBlending(const T_BY<RenderState, uint32_t>& render)
{
    Switch(GL_BLEND, render[RenderState::Blend]);
    const GLenum source = BlendOf(render[RenderState::BlendSource]), destination = BlendOf(render[RenderState::BlendDestination]);
    if (render[RenderState::SeparateAlphaBlend])
        glBlendFuncSeparate(source, destination, BlendOf(render[RenderState::AlphaBlendSource]),
                            BlendOf(render[RenderState::AlphaBlendDestination]));
    else
        glBlendFunc(source, destination);
}
}

void ApplyRaster(const T_DEVICE_STATES& states)
{
    const T_BY<RenderState, uint32_t>& render = states.render;
    Switch(GL_DEPTH_TEST, render[RenderState::DepthMode] != DEPTH_OFF);
    glDepthMask(render[RenderState::DepthWrite] != 0);
    // Both sides list the comparisons in the same order, so an offset is enough: one past
    // COMPARE_NEVER gives GL_LESS. The unsigned remainder keeps any value within OpenGL's eight.
    glDepthFunc(GL_NEVER + (render[RenderState::DepthCompare] - COMPARE_NEVER) % 8);
    ApplyBlending(render);

    // The picture lies upside down for OpenGL, which swaps the turn of every triangle.
    Switch(GL_CULL_FACE, render[RenderState::Cull] != CULL_NONE);
    glCullFace(render[RenderState::Cull] == CULL_CLOCKWISE ? GL_FRONT : GL_BACK);
    glPolygonMode(GL_FRONT_AND_BACK, render[RenderState::Wireframe] ? GL_LINE : GL_FILL);
    Switch(GL_DITHER, render[RenderState::Dither]);
    Switch(GL_MULTISAMPLE, render[RenderState::Multisample]);
}

void ApplyViewport(const T_DEVICE_STATES& states)
{
    // No turning over of y: the vertex shaders negate it, so row 0 of the picture is row 0 of the
    // framebuffer.
    const T_CARD_VIEWPORT& viewport = states.viewport;
    glViewport(viewport.x, viewport.y, viewport.w, viewport.h);
    glDepthRangef(viewport.nearDepth, viewport.farDepth);
}

void ApplyWriteMasks(const uint32_t* masks)
{
    // One bit a channel: a mask of 10 lets green and alpha through and holds back blue.
    for (uint32_t slot = 0; slot < RENDER_TARGETS; ++slot)
        glColorMaski(slot, masks[slot] & WRITE_RED, masks[slot] >> 1 & 1, masks[slot] >> 2 & 1, masks[slot] >> 3 & 1);
}
