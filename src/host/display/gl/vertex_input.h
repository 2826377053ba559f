// Where the shaders' attributes lie in a vertex.
#pragma once

#include <epoxy/gl.h>

#include <cstdint>
#include <map>
#include <tuple>
#include <vector>

#include "host/display/backend.h"

// Attribute locations of generated vertex shaders; vertex programs number theirs themselves.
enum T_FIXED_ATTRIBUTE : uint32_t
{
    ATTRIBUTE_POSITION,
    ATTRIBUTE_NORMAL,
    ATTRIBUTE_DIFFUSE,
    ATTRIBUTE_SPECULAR,
    ATTRIBUTE_POINT_SIZE,
    ATTRIBUTE_COORDINATES,          // eight sets
};

std::vector<T_VERTEX_ELEMENT> ElementsOfFormat(uint32_t fixedFormat);

class cGlVertexInput
{
public:
    cGlVertexInput();
    ~cGlVertexInput();

    // Binds the vertex array for the states' layout and program, reading from these buffers.
    void Bind(const T_DEVICE_STATES& states, GLuint vertices, uint32_t stride, GLuint indexes, uint32_t offset = 0);
    void Forget(const T_VERTEX_LAYOUT* layout);
    void Forget(const T_CARD_PROGRAM* program);
    void ForgetBuffer(GLuint buffer);

private:
    using T_KEY = std::tuple<uint32_t, const T_VERTEX_LAYOUT*, const T_CARD_PROGRAM*>;
    struct T_ARRAY
    {
        GLuint      name;
        GLuint      vertices, indexes;
        uint32_t    stride, offset;
    };
    T_ARRAY MakeArray(const T_DEVICE_STATES& states) const;
    template <class Condition> void Release(Condition condition);

    std::map<T_KEY, T_ARRAY>    m_arrays;
    GLuint                      m_defaults;     // what a vertex without the element has
};
