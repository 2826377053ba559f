// Brings the picture into the window: scaled to its place, the top row up, through the gamma ramp.
#pragma once

#include <epoxy/gl.h>

#include "host/display/device.h"

class cGlPresenter
{
public:
    ~cGlPresenter();

    // Into the window's framebuffer. Leaves program, viewport, framebuffer and texture unit 0 changed.
    void Show(GLuint picture, GLuint pictureFramebuffer, uint32_t width, uint32_t height, const T_GAMMA_RAMP* ramp);

private:
    void ShowThroughRamp(GLuint picture, const T_GAMMA_RAMP& ramp);

    GLuint  m_program = 0, m_array = 0, m_ramp = 0, m_sampler = 0;
};
