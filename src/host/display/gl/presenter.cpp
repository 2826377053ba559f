/*
 * Copies the finished picture into the window's framebuffer: by a plain blit without a gamma ramp,
 * or by drawing a triangle whose fragments look up each channel in the ramp. The objects for the
 * triangle are made at the first ramp and kept until the destructor. Both ways turn the picture
 * over, since its row 0 is the top one and OpenGL counts rows from the bottom.
 */
#include "host/display/gl/presenter.h"

#include "host/window/window.h"

namespace
{
// One triangle covers the viewport without a vertex buffer: vertices 0, 1 and 2 lie at (-1,1),
// (3,1) and (-1,-3), with the places (0,0), (2,0) and (0,2). What shows has places from 0 to 1.
constexpr const char* VERTEX_GLSL = R"(#version 450 core
out vec2 place;
void main()
{
    place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0.0, 1.0);
}
)";

// Picks the nearest of the 256 entries: 0.5 becomes 127.5 + 0.5, entry 128.
constexpr const char* FRAGMENT_GLSL = R"(#version 450 core
layout(binding = 0) uniform sampler2D picture;
layout(binding = 1) uniform sampler1D ramp;
in vec2 place;
out vec4 shown;
float corrected(float value, int channel)
{
    return texelFetch(ramp, int(value * 255.0 + 0.5), 0)[channel];
}
void main()
{
    vec3 colour = texture(picture, place).rgb;
    shown = vec4(corrected(colour.r, 0), corrected(colour.g, 1), corrected(colour.b, 2), 1.0);
}
)";

GLuint MakeProgram()
{
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, VERTEX_GLSL}, std::pair{GL_FRAGMENT_SHADER, FRAGMENT_GLSL}})
    {
        const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}
}

cGlPresenter::~cGlPresenter()
{
    glDeleteProgram(m_program);
    glDeleteVertexArrays(1, &m_array);
    glDeleteTextures(1, &m_ramp);
    glDeleteSamplers(1, &m_sampler);
}

void cGlPresenter::Show(GLuint picture, GLuint pictureFramebuffer, uint32_t width, uint32_t height, const T_GAMMA_RAMP* ramp)
{
    const T_HOST_PLACE place = GetHostPicturePlace();
    const GLint        w = static_cast<GLint>(width), h = static_cast<GLint>(height);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    if (!ramp)
    {
        // At equal size each pixel lands on exactly one, so filtering has nothing to do.
        const GLenum filter = place.w == w && place.h == h ? GL_NEAREST : GL_LINEAR;
        glBlitNamedFramebuffer(pictureFramebuffer, 0, 0, 0, w, h, place.x, place.y + place.h, place.x + place.w, place.y,
                               GL_COLOR_BUFFER_BIT, filter);
        return;
    }
    glViewport(place.x, place.y, place.w, place.h);
    ShowThroughRamp(picture, *ramp);
}

void cGlPresenter::ShowThroughRamp(GLuint picture, const T_GAMMA_RAMP& ramp)
{
    if (!m_program)
    {
        m_program = MakeProgram();
        glCreateVertexArrays(1, &m_array);
        glCreateSamplers(1, &m_sampler);
        glSamplerParameteri(m_sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glSamplerParameteri(m_sampler, side, GL_CLAMP_TO_EDGE);
        glCreateTextures(GL_TEXTURE_1D, 1, &m_ramp);
        glTextureStorage1D(m_ramp, 1, GL_RGB16, 256);
    }
    // Filled and uploaded at every call, so that a changed ramp shows at once.
    uint16_t texels[256][3];
    for (int i = 0; i < 256; ++i)
    {
        texels[i][0] = ramp.red[i];
        texels[i][1] = ramp.green[i];
        texels[i][2] = ramp.blue[i];
    }
    glTextureSubImage1D(m_ramp, 0, 0, 256, GL_RGB, GL_UNSIGNED_SHORT, texels);

    // States left by the last draw would cut or blend the picture. They aren't put back here:
    // Present marks all states as lost, so the next draw sets them anew.
    for (GLenum state : {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST})
        glDisable(state);
    glColorMaski(0, GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    glUseProgram(m_program);
    glBindVertexArray(m_array);
    glBindTextureUnit(0, picture);
    glBindTextureUnit(1, m_ramp);
    glBindSampler(0, m_sampler);
    glBindSampler(1, m_sampler);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}
