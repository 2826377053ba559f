// What the device needs of whatever draws. All calls come from the thread that has the card.
#pragma once

#include <cstdint>
#include <vector>

#include "host/display/device.h"
#include "host/display/device_states.h"

// The card's own number of a thing is 0 until its first use.
struct T_CARD_TEXTURE
{
    T_CARD_TEXTURE_INFO info;           // levels counted
    uint32_t            number;
    uint32_t            written[6];     // bit n: level n of the face has content. The loading threads' own
    bool                levelsStale;    // level 0 changed since the others were made from it
};

struct T_CARD_BUFFER
{
    std::vector<uint8_t>    bytes;
    uint32_t                pool;
    uint32_t                lockOffset, lockBytes, lockFlags;
    uint32_t                number;
};

struct T_CARD_PROGRAM
{
    std::vector<uint8_t>    code;
    T_SHADER_INFO           info;
};

struct T_VERTEX_LAYOUT
{
    std::vector<T_VERTEX_ELEMENT>   elements;
};

struct T_DRAW_CALL
{
    uint32_t    primitive;          // T_PRIMITIVE
    uint32_t    primitives;
    uint32_t    firstVertex;        // added to every index
    uint32_t    firstIndex;
    bool        indexed;
    const void* memory;             // vertices, in place of the bound buffer
    uint32_t    stride;             // of memory
};

class cCardBackend
{
public:
    virtual ~cCardBackend() = default;

    // The calling thread gets the card, or gives it up.
    virtual void Bind() {}
    virtual void Unbind() {}

    virtual void MakeScreen(const T_DEVICE_PARAMETERS& parameters) = 0;
    virtual void Present(const T_GAMMA_RAMP* ramp) = 0;             // null: colours as they are

    virtual void Clear(T_DEVICE_STATES& states, uint32_t what, uint32_t colour, float depth) = 0;
    virtual void Draw(T_DEVICE_STATES& states, const T_DRAW_CALL& call) = 0;

    // Rows lie packed.
    virtual bool Read(const T_CARD_SURFACE& surface, const T_CARD_RECT& rectangle, uint8_t* pixels) = 0;
    virtual void Write(const T_CARD_SURFACE& surface, const T_CARD_RECT& rectangle, const uint8_t* pixels) = 0;
    virtual void MakeMipLevels(T_CARD_TEXTURE* texture) = 0;
    virtual void WriteBuffer(T_CARD_BUFFER* buffer, uint32_t offset, const uint8_t* bytes, uint32_t count) = 0;

    // Before the thing is deleted.
    virtual void Forget(T_CARD_TEXTURE* texture) = 0;
    virtual void Forget(T_CARD_BUFFER* buffer) = 0;
    virtual void Forget(T_CARD_PROGRAM* program) = 0;
    virtual void Forget(T_VERTEX_LAYOUT* layout) = 0;
};

// The card's own limits and name become the adapter record. Null when there is no card.
std::unique_ptr<cCardBackend> MakeGlBackend(std::string* name, T_CARD_CAPS* caps, uint32_t* multisampleMask);
std::unique_ptr<cCardBackend> MakeNullBackend();

// What a card without limits of its own offers.
T_CARD_CAPS                    UsualCaps();
std::vector<T_DISPLAY_ADAPTER> DescribeAdapter(const std::string& name, const T_CARD_CAPS& caps, uint32_t multisampleMask);
