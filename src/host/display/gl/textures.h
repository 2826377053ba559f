// Textures and samplers on the card.
#pragma once

#include <epoxy/gl.h>

#include <algorithm>
#include <array>
#include <compare>
#include <iterator>
#include <map>

#include "host/display/backend.h"

class cGlTextures
{
public:
    cGlTextures();
    ~cGlTextures();

    GLuint  Use(T_CARD_TEXTURE* texture);       // made at its first use; automatic levels are up to date
    GLuint  Storage(T_CARD_TEXTURE* texture);   // the same, its levels as they are
    void    Bind(const T_DEVICE_STATES& states);            // textures and samplers of all units
    void    ForgetUnits() { std::fill(std::begin(m_units), std::end(m_units), T_UNIT{}); }   // somebody else bound other things

    // Reading fails for blocks that are kept as colours.
    bool    Read(T_CARD_TEXTURE* texture, uint32_t face, uint32_t level, const T_CARD_RECT& part, uint8_t* pixels);
    void    Write(T_CARD_TEXTURE* texture, uint32_t face, uint32_t level, const T_CARD_RECT& part, const uint8_t* pixels);
    void    Forget(T_CARD_TEXTURE* texture);

private:
    struct T_SAMPLER_KEY
    {
        std::array<uint32_t, static_cast<size_t>(SamplerState::Count)>  states;
        float                                                           mipBias;
        auto operator<=>(const T_SAMPLER_KEY&) const = default;
    };
    struct T_UNIT
    {
        GLuint          texture, sampler;
        T_SAMPLER_KEY   key;
    };
    GLuint  TextureFor(const T_DEVICE_STATES& states, uint32_t unit);
    GLuint  SamplerFor(const T_SAMPLER_KEY& key);
    bool    KeepsColours(const T_CARD_TEXTURE* texture) const;

    const bool                      m_isSoftware;   // no card: it would also unpack the blocks again for every pixel drawn
    std::map<T_SAMPLER_KEY, GLuint> m_samplers;
    T_UNIT                          m_units[SAMPLERS] = {};
    GLuint                          m_white[2];     // flat and cube, where nothing fitting is bound
};

// Pixels of any texture or screen buffer, in a card format's layout.
void ReadGlPixels(GLuint texture, uint32_t format, uint32_t face, uint32_t level, const T_CARD_RECT& part, uint8_t* pixels);
void WriteGlPixels(GLuint texture, uint32_t format, bool cube, uint32_t face, uint32_t level,
                   const T_CARD_RECT& part, const uint8_t* pixels);
