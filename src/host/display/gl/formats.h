// How the card's formats lie in OpenGL.
#pragma once

#include <epoxy/gl.h>

#include <cstdint>

struct T_GL_FORMAT
{
    uint32_t    format;             // T_CARD_FORMAT
    GLenum      storage;
    GLenum      layout, type;       // of the pixels in memory; layout 0 for compressed formats
    GLint       channels[4];        // what a shader reads as r, g, b, a

    // For formats that OpenGL hasn't: from the pixels in memory to layout and type, and back. Null for the others.
    void        (*unpack)(const uint8_t* pixels, uint32_t count, uint8_t* unpacked);
    void        (*pack)(const uint8_t* unpacked, uint32_t count, uint8_t* pixels);
    uint32_t    unpackedBytes;      // a pixel
};

// Null for a format that IsTextureFormat refuses.
const T_GL_FORMAT* FindGlFormat(uint32_t format);
