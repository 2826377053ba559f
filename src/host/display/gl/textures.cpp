/*
 * Gives the device's textures and samplers their OpenGL counterparts. Storage makes a texture at
 * first need, Write fills it, and Use also brings outdated mip levels up to date before something
 * reads it. A software renderer gets compressed textures as plain colours, which is why Read
 * refuses them. Bind goes through the sampler units, picks a texture and a cached sampler for
 * each, and calls OpenGL just for what differs from m_units.
 */
#include "host/display/gl/textures.h"

#include <algorithm>
#include <array>
#include <vector>

#include "host/display/formats.h"
#include "host/display/gl/context.h"
#include "host/display/gl/formats.h"

namespace
{
constexpr uint32_t WHITE = 0xFFFFFFFF;

// The colours of compressed blocks, as OpenGL itself unpacks them.
std::vector<uint32_t> UnpackBlocks(uint32_t format, const T_CARD_RECT& part, const uint8_t* blocks)
{
    // Goes through a scratch texture as large as the part, so the driver does the decoding. The
    // result is one word a pixel with alpha in the top byte and blue in the lowest, which is what
    // CARD_A8R8G8B8 holds.
    std::vector<uint32_t> colours(size_t{part.w} * part.h);
    GLuint                texture;
    glCreateTextures(GL_TEXTURE_2D, 1, &texture);
    glTextureStorage2D(texture, 1, FindGlFormat(format)->storage, static_cast<GLsizei>(part.w), static_cast<GLsizei>(part.h));
    WriteGlPixels(texture, format, false, 0, 0, {0, 0, part.w, part.h}, blocks);
    glGetTextureImage(texture, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
                      static_cast<GLsizei>(colours.size() * sizeof colours[0]), colours.data());
    glDeleteTextures(1, &texture);
    return colours;
}

GLenum AddressOf(uint32_t address)
{
    switch (address)
    {
    case ADDRESS_MIRROR: return GL_MIRRORED_REPEAT;
    case ADDRESS_CLAMP:  return GL_CLAMP_TO_EDGE;
    case ADDRESS_BORDER: return GL_CLAMP_TO_BORDER;
    default:             return GL_REPEAT;
    }
}

GLenum MinFilterOf(uint32_t within, uint32_t between)
{
    // Filters above linear count as linear too; the anisotropy is set apart, in MakeSampler.
    const bool linear = within >= FILTER_LINEAR;
    switch (between)
    {
    case FILTER_NONE:  return linear ? GL_LINEAR : GL_NEAREST;
    case FILTER_POINT: return linear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    default:           return linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
    }
}

GLuint MakeSampler(const std::array<uint32_t, static_cast<size_t>(SamplerState::Count)>& values, float mipBias, bool isSoftware)
{
    T_BY<SamplerState, uint32_t> states;
    std::copy(values.begin(), values.end(), states.values);
    GLuint sampler;
    glCreateSamplers(1, &sampler);
    const auto set = [sampler](GLenum name, GLenum value) { glSamplerParameteri(sampler, name, static_cast<GLint>(value)); };
    set(GL_TEXTURE_WRAP_S, AddressOf(states[SamplerState::AddressU]));
    set(GL_TEXTURE_WRAP_T, AddressOf(states[SamplerState::AddressV]));
    set(GL_TEXTURE_WRAP_R, AddressOf(states[SamplerState::AddressW]));
    set(GL_TEXTURE_MIN_FILTER, MinFilterOf(states[SamplerState::MinFilter], states[SamplerState::MipFilter]));
    set(GL_TEXTURE_MAG_FILTER, states[SamplerState::MagFilter] >= FILTER_LINEAR ? GL_LINEAR : GL_NEAREST);
    glSamplerParameterf(sampler, GL_TEXTURE_LOD_BIAS, mipBias);

    // Without a card, a texture that is seen edge-on would hold up the picture for minutes.
    if (states[SamplerState::MinFilter] == FILTER_ANISOTROPIC && !isSoftware)
        glSamplerParameterf(sampler, GL_TEXTURE_MAX_ANISOTROPY_EXT, static_cast<float>(std::max(states[SamplerState::MaxAnisotropy], 1u)));

    // The word is alpha, red, green, blue from the top: 0x80FF0000 becomes {1, 0, 0, about 0.5}.
    const uint32_t border    = states[SamplerState::BorderColour];
    const float    colour[4] = {(border >> 16 & 255) / 255.0f, (border >> 8 & 255) / 255.0f, (border & 255) / 255.0f,
                                (border >> 24) / 255.0f};
    glSamplerParameterfv(sampler, GL_TEXTURE_BORDER_COLOR, colour);
    return sampler;
}
}

// The caller's buffer has to hold all rows of the part without gaps, in the card's format. Layout
// 0 marks a compressed format, which is copied as blocks; a format with a pack function is read in
// OpenGL's layout first and then converted.
void ReadGlPixels(GLuint texture, uint32_t format, uint32_t face, uint32_t level, const T_CARD_RECT& part, uint8_t* pixels)
{
    const T_GL_FORMAT& gl    = *FindGlFormat(format);
    // The face is a z offset: these calls see a cube as six layers. For a flat texture it has to
    // be 0.
    const GLint        x     = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y), z = static_cast<GLint>(face),
                       l = static_cast<GLint>(level);
    const GLsizei      w     = static_cast<GLsizei>(part.w), h = static_cast<GLsizei>(part.h);
    const GLsizei      bytes = static_cast<GLsizei>(CardRowBytes(format, part.w) * CardRowCount(format, part.h));
    if (gl.layout == 0)
        return glGetCompressedTextureSubImage(texture, l, x, y, z, w, h, 1, bytes, pixels);
    if (gl.pack)
    {
        std::vector<uint8_t> unpacked(size_t{part.w} * part.h * gl.unpackedBytes);
        glGetTextureSubImage(texture, l, x, y, z, w, h, 1, gl.layout, gl.type, static_cast<GLsizei>(unpacked.size()), unpacked.data());
        return gl.pack(unpacked.data(), part.w * part.h, pixels);
    }
    glGetTextureSubImage(texture, l, x, y, z, w, h, 1, gl.layout, gl.type, bytes, pixels);
    if (format == CARD_X8R8G8B8)
        for (GLsizei alpha = 3; alpha < bytes; alpha += 4)
            pixels[alpha] = 0xFF;
}

void WriteGlPixels(GLuint texture, uint32_t format, bool cube, uint32_t face, uint32_t level,
                   const T_CARD_RECT& part, const uint8_t* pixels)
{
    const T_GL_FORMAT&   gl = *FindGlFormat(format);
    const GLint          x  = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y), z = static_cast<GLint>(face),
                         l = static_cast<GLint>(level);
    const GLsizei        w  = static_cast<GLsizei>(part.w), h = static_cast<GLsizei>(part.h);
    // Declared out here because pixels may point into it until the upload.
    std::vector<uint8_t> unpacked;
    if (gl.unpack)
    {
        unpacked.resize(size_t{part.w} * part.h * gl.unpackedBytes);
        gl.unpack(pixels, part.w * part.h, unpacked.data());
        pixels = unpacked.data();
    }
    // A cube needs the 3D calls, with the face as z; the 2D calls don't take one.
    if (gl.layout == 0)
    {
        const GLsizei bytes = static_cast<GLsizei>(CardRowBytes(format, part.w) * CardRowCount(format, part.h));
        if (cube)
            glCompressedTextureSubImage3D(texture, l, x, y, z, w, h, 1, gl.storage, bytes, pixels);
        else
            glCompressedTextureSubImage2D(texture, l, x, y, w, h, gl.storage, bytes, pixels);
    }
    else if (cube)
        glTextureSubImage3D(texture, l, x, y, z, w, h, 1, gl.layout, gl.type, pixels);
    else
        glTextureSubImage2D(texture, l, x, y, w, h, gl.layout, gl.type, pixels);
}

cGlTextures::cGlTextures() : m_isSoftware(IsSoftwareRenderer())
{
    // Rows follow each other without gaps: three pixels of 2 bytes take 6, where the default
    // alignment of 4 would step 8. This is state of the context and counts for every transfer
    // here, so it must stay.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glCreateTextures(GL_TEXTURE_2D, 1, &m_white[false]);
    glCreateTextures(GL_TEXTURE_CUBE_MAP, 1, &m_white[true]);
    // One white texel each, for units whose texture is missing or of the wrong kind: multiplying
    // by it changes nothing. The clear reaches all six faces of the cube.
    for (GLuint texture : m_white)
    {
        glTextureStorage2D(texture, 1, GL_RGBA8, 1, 1);
        glClearTexImage(texture, 0, GL_RGBA, GL_UNSIGNED_BYTE, &WHITE);
    }
}

cGlTextures::~cGlTextures()
{
    for (const auto& [key, sampler] : m_samplers)
        glDeleteSamplers(1, &sampler);
    glDeleteTextures(2, m_white);
}

bool cGlTextures::KeepsColours(const T_CARD_TEXTURE* texture) const
{
    // Storage, Read and Write all ask this, so that they agree on the format that the texture has
    // in OpenGL.
    return m_isSoftware && IsCompressedFormat(texture->info.format);
}

GLuint cGlTextures::Storage(T_CARD_TEXTURE* texture)
{
    // The number doubles as the mark that storage exists. Size and level count are fixed from then
    // on.
    if (texture->number)
        return texture->number;
    const T_CARD_TEXTURE_INFO& info = texture->info;
    const T_GL_FORMAT&         gl   = *FindGlFormat(KeepsColours(texture) ? uint32_t{CARD_A8R8G8B8} : info.format);
    glCreateTextures(info.cube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D, 1, &texture->number);
    glTextureStorage2D(texture->number, static_cast<GLsizei>(info.levels), gl.storage, static_cast<GLsizei>(info.width),
                       static_cast<GLsizei>(info.height));
    glTextureParameteriv(texture->number, GL_TEXTURE_SWIZZLE_RGBA, gl.channels);
    // New storage has undefined content. A render target may be sampled or blended over before it
    // is fully drawn, so its levels start as zeros, which is what nullptr asks for.
    if (info.usage & USAGE_RENDER_TARGET)
        for (GLint level = 0; level < static_cast<GLint>(info.levels); ++level)
            glClearTexImage(texture->number, level, gl.layout, gl.type, nullptr);
    return texture->number;
}

GLuint cGlTextures::Use(T_CARD_TEXTURE* texture)
{
    const GLuint name = Storage(texture);
    // Levels are made when something reads, not at each write, so ten writes to level 0 in a row
    // cost one generation.
    if (texture->levelsStale)
        glGenerateTextureMipmap(name);
    texture->levelsStale = false;
    return name;
}

bool cGlTextures::Read(T_CARD_TEXTURE* texture, uint32_t face, uint32_t level, const T_CARD_RECT& part, uint8_t* pixels)
{
    if (KeepsColours(texture))
        return false;
    ReadGlPixels(Use(texture), texture->info.format, face, level, part, pixels);
    return true;
}

void cGlTextures::Write(T_CARD_TEXTURE* texture, uint32_t face, uint32_t level, const T_CARD_RECT& part, const uint8_t* pixels)
{
    uint32_t              format = texture->info.format;
    std::vector<uint32_t> colours;
    if (KeepsColours(texture))
    {
        colours = UnpackBlocks(format, part, pixels);
        format  = CARD_A8R8G8B8;
        pixels  = reinterpret_cast<const uint8_t*>(colours.data());
    }
    WriteGlPixels(Storage(texture), format, texture->info.cube, face, level, part, pixels);
    texture->levelsStale |= level == 0 && texture->info.usage & USAGE_AUTOMATIC_MIPS;
}

void cGlTextures::Forget(T_CARD_TEXTURE* texture)
{
    ForgetUnits();      // a new texture may get this one's number
    glDeleteTextures(1, &texture->number);
}

// A program that samples a cube can't read a flat texture, nor the other way round.
GLuint cGlTextures::TextureFor(const T_DEVICE_STATES& states, uint32_t unit)
{
    // Without a program, or with one that takes any kind, a bound texture is used as it is. A
    // program that wants a cube but finds a flat texture, or none, gets the white cube.
    T_CARD_TEXTURE*       texture = states.textures[unit];
    const T_CARD_PROGRAM* program = states.fragmentProgram;
    const SamplerKind     wanted  = program ? program->info.samplers[unit] : SamplerKind::AsBound;
    if (texture && (wanted == SamplerKind::AsBound || texture->info.cube == (wanted == SamplerKind::Cube)))
        return Use(texture);
    return m_white[wanted == SamplerKind::Cube];
}

GLuint cGlTextures::SamplerFor(const T_SAMPLER_KEY& key)
{
    // A new key gets 0 in the map, which no sampler has, and the reference then stores the one
    // just made. Units with equal states share it.
    GLuint& sampler = m_samplers[key];
    if (!sampler)
        sampler = MakeSampler(key.states, key.mipBias, m_isSoftware);
    return sampler;
}

void cGlTextures::Bind(const T_DEVICE_STATES& states)
{
    for (uint32_t i = 0; i < SAMPLERS; ++i)
    {
        T_UNIT&      unit    = m_units[i];
        // Asked even if the number turns out the same, because Use may have levels to renew.
        const GLuint texture = TextureFor(states, i);
        if (texture != unit.texture)
            glBindTextureUnit(i, texture);
        unit.texture = texture;

        T_SAMPLER_KEY key{{}, states.mipBias[i]};
        std::copy(std::begin(states.samplers[i].values), std::end(states.samplers[i].values), key.states.begin());
        // An untouched unit could match the key by chance while it has no sampler, hence the first
        // test. Comparing here also saves the search in the map.
        if (unit.sampler && key == unit.key)
            continue;
        unit.sampler = SamplerFor(key);
        unit.key     = key;
        glBindSampler(i, unit.sampler);
    }
}
