// Finds, and at first use makes, the shader program for the device's states: a vertex half and a fragment half, each either
// generated or translated from a program's code.
#pragma once

#include <epoxy/gl.h>

#include <compare>
#include <map>
#include <string>
#include <utility>

#include "host/display/backend.h"
#include "host/display/gl/fixed_fragment.h"
#include "host/display/gl/fixed_vertex.h"

struct T_GL_PROGRAM
{
    GLuint      name;
    uint32_t    vertexConstants, fragmentConstants;     // registers that have to be there
    uint32_t    textureMatrices;                        // of stage 0 .. n - 1; generated vertex halves
    bool        fixedVertex, lighting, onScreen;        // kinds of generated vertex halves
    uint32_t    targets;                                // bit n: writes render target n
};

class cGlShaders
{
public:
    ~cGlShaders();

    const T_GL_PROGRAM& Find(const T_DEVICE_STATES& states);
    void                Forget(const T_CARD_PROGRAM* program);

private:
    struct T_VERTEX_KEY
    {
        const T_CARD_PROGRAM*   program;
        T_FIXED_VERTEX          fixed;          // for a program only what the fragment half reads
        auto operator<=>(const T_VERTEX_KEY&) const = default;
    };
    struct T_FRAGMENT_KEY
    {
        const T_CARD_PROGRAM*   program;
        T_FIXED_FRAGMENT        fixed;
        SamplerKind             bound[SAMPLERS];    // for programs that take any kind
        uint8_t                 projected;          // the same: bit n: coordinates of stage n are divided
        uint8_t                 alphaTest;          // T_COMPARE, 0 without test
        bool                    fog;
        uint8_t                 targets;            // bit n: writes render target n, which is there
        auto operator<=>(const T_FRAGMENT_KEY&) const = default;
    };

    static T_FRAGMENT_KEY   FragmentKey(const T_DEVICE_STATES& states);
    static T_VERTEX_KEY     VertexKey(const T_DEVICE_STATES& states, uint32_t varyings);
    static uint32_t         VaryingsOfHalf(const T_FRAGMENT_KEY& key);
    static std::string      WriteVertex(const T_VERTEX_KEY& key);
    static std::string      WriteFragment(const T_FRAGMENT_KEY& key);
    static T_GL_PROGRAM     Link(const T_VERTEX_KEY& vertexKey, GLuint vertex, const T_FRAGMENT_KEY& fragmentKey, GLuint fragment);

    std::map<T_VERTEX_KEY, GLuint>                      m_vertexHalves;
    std::map<T_FRAGMENT_KEY, GLuint>                    m_fragmentHalves;
    std::map<std::pair<GLuint, GLuint>, T_GL_PROGRAM>   m_programs;
};
