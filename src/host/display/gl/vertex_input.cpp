/*
 * Makes vertex array objects and keeps one in m_arrays for each combination of vertex description
 * and program. Bind finds or makes the array, attaches the buffers that differ from the last time
 * and binds it. MakeArray matches the attributes a shader wants against the elements a vertex has;
 * those without a match read constants from m_defaults. Layouts and programs are recognised by
 * address and buffers by number, so the Forget functions must hear of each one that goes before
 * its address or number is used again.
 */
#include "host/display/gl/vertex_input.h"

#include <algorithm>

namespace
{
// Bind changes the buffer at VERTICES; the one at DEFAULTS is attached once, when the array is
// made.
constexpr GLuint VERTICES = 0, DEFAULTS = 1;        // binding points

constexpr uint8_t NOWHERE = 0xFF;                   // index of an element that no layout has

// Copied byte for byte into m_defaults. White stands in for a missing first colour; corner serves
// everything else, for instance a black second colour or coordinates with a w of 1.
struct T_DEFAULTS
{
    float white[4]  = {1, 1, 1, 1};
    float corner[4] = {0, 0, 0, 1};
};

struct T_ATTRIBUTE
{
    uint32_t    location;
    ElementUse  use;
    uint8_t     index;
};

std::vector<T_ATTRIBUTE> FixedAttributes()
{
    std::vector<T_ATTRIBUTE> attributes = {
        {ATTRIBUTE_POSITION, ElementUse::Position, 0}, {ATTRIBUTE_NORMAL, ElementUse::Normal, 0},
        {ATTRIBUTE_DIFFUSE, ElementUse::Colour, 0},
        {ATTRIBUTE_SPECULAR, ElementUse::Colour, 1},   {ATTRIBUTE_POINT_SIZE, ElementUse::PointSize, 0},
    };
    // Set n gets location ATTRIBUTE_COORDINATES + n, so that enumerator has to stay the last one.
    for (uint8_t set = 0; set < TEXTURE_STAGES; ++set)
        attributes.push_back({ATTRIBUTE_COORDINATES + set, ElementUse::Coordinates, set});
    return attributes;
}

std::vector<T_ATTRIBUTE> ProgramAttributes(const T_SHADER_INFO& info)
{
    std::vector<T_ATTRIBUTE> attributes;
    for (const T_SHADER_INPUT& input : info.inputs)
        switch (input.usage)
        {
        case ShaderUsage::Position:
        case ShaderUsage::PositionT: attributes.push_back({input.location, ElementUse::Position, input.index}); break;
        case ShaderUsage::Normal:    attributes.push_back({input.location, ElementUse::Normal, input.index}); break;
        case ShaderUsage::Colour:    attributes.push_back({input.location, ElementUse::Colour, input.index}); break;
        case ShaderUsage::PointSize: attributes.push_back({input.location, ElementUse::PointSize, input.index}); break;
        case ShaderUsage::TexCoord:  attributes.push_back({input.location, ElementUse::Coordinates, input.index}); break;
        // Other usages have no counterpart in a vertex. The attribute is still listed, so that it
        // reads the defaults; left out, it would stay disabled and take the context's current
        // attribute value.
        default:                     attributes.push_back({input.location, ElementUse::Coordinates, NOWHERE}); break;
        }
    return attributes;
}

// Colours are 0xAARRGGBB numbers, in memory blue first, which GL_BGRA puts in order while
// normalising to 0..1. The float types count up from Float1 at 0, so the type plus 1 is the number
// of components: Float3 gives 3.
void DescribeAttribute(GLuint array, uint32_t location, const T_VERTEX_ELEMENT* element, ElementUse use, uint8_t index)
{
    glEnableVertexArrayAttrib(array, location);
    glVertexArrayAttribBinding(array, location, element ? VERTICES : DEFAULTS);
    if (!element)
    {
        const bool isWhite = use == ElementUse::Colour && index == 0;
        glVertexArrayAttribFormat(array, location, 4, GL_FLOAT, GL_FALSE,
                                  isWhite ? offsetof(T_DEFAULTS, white) : offsetof(T_DEFAULTS, corner));
    }
    else if (element->type == ElementType::Colour)
        glVertexArrayAttribFormat(array, location, GL_BGRA, GL_UNSIGNED_BYTE, GL_TRUE, element->offset);
    else
        glVertexArrayAttribFormat(array, location, static_cast<GLint>(element->type) + 1, GL_FLOAT, GL_FALSE, element->offset);
}
}

// Lays the elements out without gaps. Format 0x152 gives the position at 0, normal at 12, diffuse
// colour at 24 and one coordinate set at 28, 36 bytes in all. A format without
// VERTEX_SCREEN_POSITION gets a position of three floats, whether or not VERTEX_POSITION is set.
std::vector<T_VERTEX_ELEMENT> ElementsOfFormat(uint32_t fixedFormat)
{
    std::vector<T_VERTEX_ELEMENT> elements;
    uint16_t                      offset = 0;
    const auto                    add    = [&](ElementType type, uint16_t bytes, ElementUse use, uint8_t index) {
        elements.push_back({offset, type, use, index});
        offset = static_cast<uint16_t>(offset + bytes);
    };
    if (fixedFormat & VERTEX_SCREEN_POSITION)
        add(ElementType::Float4, 16, ElementUse::Position, 0);
    else
        add(ElementType::Float3, 12, ElementUse::Position, 0);
    if (fixedFormat & VERTEX_NORMAL)
        add(ElementType::Float3, 12, ElementUse::Normal, 0);
    if (fixedFormat & VERTEX_POINT_SIZE)
        add(ElementType::Float1, 4, ElementUse::PointSize, 0);
    if (fixedFormat & VERTEX_DIFFUSE)
        add(ElementType::Colour, 4, ElementUse::Colour, 0);
    if (fixedFormat & VERTEX_SPECULAR)
        add(ElementType::Colour, 4, ElementUse::Colour, 1);
    // Four bits hold the number of sets: 0x200 means two. They can say up to 15, so the loop stops
    // at TEXTURE_STAGES.
    const uint32_t sets = fixedFormat / VERTEX_COORDINATES_1 & 15;
    for (uint8_t set = 0; set < std::min(sets, TEXTURE_STAGES); ++set)
    {
        // Each set has two bits from bit 16 on, and the lower one is tested: 0x10000 for set 0,
        // 0x40000 for set 1.
        const bool hasThree = fixedFormat & VERTEX_COORDINATES_0_OF_3 << 2 * set;
        add(hasThree ? ElementType::Float3 : ElementType::Float2, hasThree ? 12 : 8, ElementUse::Coordinates, set);
    }
    return elements;
}

cGlVertexInput::cGlVertexInput()
{
    const T_DEFAULTS defaults;
    glCreateBuffers(1, &m_defaults);
    // Storage without flags cannot be rewritten by the program later; the constants go in here
    // once.
    glNamedBufferStorage(m_defaults, sizeof defaults, &defaults, 0);
}

cGlVertexInput::~cGlVertexInput()
{
    // Erasing the map alone would drop the names and leave the vertex arrays alive in GL.
    Release([](const T_KEY&) { return true; });
    glDeleteBuffers(1, &m_defaults);
}

cGlVertexInput::T_ARRAY cGlVertexInput::MakeArray(const T_DEVICE_STATES& states) const
{
    // A layout takes precedence over the fixed format, as a program does over the fixed
    // attributes.
    const std::vector<T_VERTEX_ELEMENT> elements   = states.vertexLayout ? states.vertexLayout->elements
                                                                         : ElementsOfFormat(states.vertexFormat);
    const std::vector<T_ATTRIBUTE>      attributes = states.vertexProgram ? ProgramAttributes(states.vertexProgram->info)
                                                                          : FixedAttributes();

    T_ARRAY array{};
    glCreateVertexArrays(1, &array.name);
    // With a stride of 0 the position never advances, so all vertices read the same constants.
    glVertexArrayVertexBuffer(array.name, DEFAULTS, m_defaults, 0, 0);
    for (const T_ATTRIBUTE& attribute : attributes)
    {
        const auto element = std::find_if(elements.begin(), elements.end(), [&](const T_VERTEX_ELEMENT& has)
        {
            return has.use == attribute.use && has.index == attribute.index;
        });
        DescribeAttribute(array.name, attribute.location, element == elements.end() ? nullptr : &*element, attribute.use, attribute.index);
    }
    return array;
}

void cGlVertexInput::Bind(const T_DEVICE_STATES& states, GLuint vertices, uint32_t stride, GLuint indexes, uint32_t offset)
{
    // The format counts only without a layout; with one it is keyed as 0, so that a leftover
    // format makes no second array. A new entry is all zeros, and name 0 tells that it has yet to
    // be made.
    T_ARRAY& array = m_arrays[{states.vertexLayout ? 0 : states.vertexFormat, states.vertexLayout, states.vertexProgram}];
    if (!array.name)
        array = MakeArray(states);
    if (array.vertices != vertices || array.stride != stride || array.offset != offset)
        glVertexArrayVertexBuffer(array.name, VERTICES, vertices, offset, static_cast<GLsizei>(stride));
    // Without indexes the array keeps its last index buffer, and the record below keeps that
    // number too.
    if (indexes && array.indexes != indexes)
        glVertexArrayElementBuffer(array.name, indexes);
    array.vertices = vertices;
    array.stride   = stride;
    array.offset   = offset;
    array.indexes  = indexes ? indexes : array.indexes;
    glBindVertexArray(array.name);
}

// A new buffer may get the number of one that is gone.
void cGlVertexInput::ForgetBuffer(GLuint buffer)
{
    // Resetting the number to 0 makes the next Bind attach again, even if the new buffer has the
    // same number as the old one.
    for (auto& [key, array] : m_arrays)
    {
        array.vertices = array.vertices == buffer ? 0 : array.vertices;
        array.indexes  = array.indexes == buffer ? 0 : array.indexes;
    }
}

// Deletes the vertex arrays whose key meets the condition, then drops their entries. GL goes
// first, as the entry holds the only record of the name.
template <class Condition>
void cGlVertexInput::Release(Condition condition)
{
    std::erase_if(m_arrays, [condition](const auto& entry) {
        if (!condition(entry.first))
            return false;
        glDeleteVertexArrays(1, &entry.second.name);
        return true;
    });
}

void cGlVertexInput::Forget(const T_VERTEX_LAYOUT* layout)
{
    // Arrays made from a fixed format have a null layout in their key, so null would release all
    // of those.
    Release([layout](const T_KEY& key) { return std::get<1>(key) == layout; });
}

void cGlVertexInput::Forget(const T_CARD_PROGRAM* program)
{
    Release([program](const T_KEY& key) { return std::get<2>(key) == program; });
}
