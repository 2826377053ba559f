/*
 * Finds the OpenGL program for the current states, and writes, compiles and links it when it is
 * needed for the first time. The states are reduced to a fragment key and a vertex key; each key
 * has its compiled half, and each pair of halves its linked program. The fragment key comes first,
 * because the varyings that it reads decide what the vertex half has to write. A half comes either
 * from a translated card program or from the fixed functions, and defines program(), which the
 * main() added here calls. Forget has to be called when a card program goes, since the keys hold
 * its address.
 */
#include "host/display/gl/shaders.h"

#include <algorithm>
#include <bit>

#include "host/display/gl/values.h"
#include "host/process/process.h"

namespace
{
constexpr const char* VERSION_GLSL = "#version 450 core\n";

// Pixel centres lie on whole coordinates and row 0 is the top one: half a pixel on, and upside down for OpenGL.
constexpr const char* VERTEX_MAIN_GLSL = R"(
void main()
{
    program();
    gl_Position = vec4(position.x, -position.y, position.z, position.w) + position.w * vec4(pixel.xyz, 0.0);
    gl_PointSize = pointSize;
}
)";

// Adds the source to the log, so that the driver's messages can be matched with the text. A log
// longer than the buffer is cut off.
void Report(const char* what, GLuint name, bool isProgram, const std::string& text)
{
    char log[2048] = "";
    isProgram ? glGetProgramInfoLog(name, sizeof log, nullptr, log) : glGetShaderInfoLog(name, sizeof log, nullptr, log);
    WriteDebugOutput((std::string(what) + ":\n" + log + text + '\n').c_str());
}

// Returns the shader's name even when it doesn't compile. Find then keeps it like any other, so
// the failure is reported once and not at each draw.
GLuint Compile(GLenum kind, const std::string& text)
{
    const GLuint shader = glCreateShader(kind);
    const char*  source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint compiled;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled)
        Report("Shader not compiled", shader, false, text);
    return shader;
}

// --- Fixed functions: the states as keys. What has no effect is left zero, so that few different keys arise.

bool Reads(uint32_t operation, uint32_t first, uint32_t second, uint32_t argument)
{
    switch (operation)
    {
    case STAGE_DISABLE:          return false;
    case STAGE_SELECT_1:         return first == argument;
    case STAGE_SELECT_2:         return second == argument;
    case STAGE_BUMP_ENVIRONMENT: return argument == STAGE_TEXTURE;
    default:                     return first == argument || second == argument;
    }
}

SamplerKind KindOf(const T_CARD_TEXTURE* texture)
{
    return !texture ? SamplerKind::None : texture->info.cube ? SamplerKind::Cube : SamplerKind::Flat;
}

bool IsProjected(const T_BY<StageState, uint32_t>& stage)
{
    return stage[StageState::CoordinateTransform] & TRANSFORM_PROJECTED;
}

// Arguments that the operation ignores stay zero: with STAGE_SELECT_1, states that differ only in
// the second colour argument share one key, and so one shader.
T_FIXED_STAGE StageKey(const T_DEVICE_STATES& states, uint32_t number)
{
    const T_BY<StageState, uint32_t>& stage = states.stages[number];
    const auto                        of    = [&stage](StageState state) { return static_cast<uint8_t>(stage[state]); };
    T_FIXED_STAGE key{.colourOperation = of(StageState::ColourOperation), .alphaOperation = of(StageState::AlphaOperation)};
    if (key.colourOperation != STAGE_SELECT_2)
        key.colour1 = of(StageState::ColourArgument1);
    if (key.colourOperation != STAGE_SELECT_1)
        key.colour2 = of(StageState::ColourArgument2);
    if (key.alphaOperation != STAGE_SELECT_2 && key.alphaOperation != STAGE_DISABLE)
        key.alpha1 = of(StageState::AlphaArgument1);
    if (key.alphaOperation != STAGE_SELECT_1 && key.alphaOperation != STAGE_DISABLE)
        key.alpha2 = of(StageState::AlphaArgument2);
    key.toTemporary = stage[StageState::Result] == STAGE_TEMPORARY;

    // A stage that doesn't read its texture returns before the kind is filled in, so binding
    // another texture there makes no new shader.
    if (!Reads(key.colourOperation, key.colour1, key.colour2, STAGE_TEXTURE) &&
        !Reads(key.alphaOperation, key.alpha1, key.alpha2, STAGE_TEXTURE))
        return key;
    key.texture   = KindOf(states.textures[number]);
    key.projected = IsProjected(stage) && key.texture != SamplerKind::None;
    // Wrapping belongs to the coordinate set and not to the stage: a stage that reads set 2 takes
    // the state two after Wrap0.
    if (key.texture == SamplerKind::Flat)
        key.wrap = static_cast<uint8_t>(states.render.values[static_cast<size_t>(RenderState::Wrap0) +
                                                             (stage[StageState::Coordinates] & 7)]);
    return key;
}

// The state packs two things: the set in the low three bits and the source from bit 16 on. So
// 0x20001 means set 1, source 2.
T_FIXED_COORDINATES CoordinatesKey(const T_DEVICE_STATES& states, uint32_t number)
{
    const T_BY<StageState, uint32_t>& stage = states.stages[number];
    T_FIXED_COORDINATES               key{};
    key.set       = stage[StageState::Coordinates] & 7;
    key.source    = static_cast<uint8_t>(stage[StageState::Coordinates] >> 16);
    key.count     = static_cast<uint8_t>(stage[StageState::CoordinateTransform] & 7);
    key.projected = IsProjected(stage);
    // The vertex format has two bits for each set, so the test for set 2 lies four bits further
    // up. With a vertex layout the format isn't looked at.
    key.hasThree  = !states.vertexLayout && states.vertexFormat & VERTEX_COORDINATES_0_OF_3 << 2 * key.set;
    return key;
}

bool HasPointSize(const T_DEVICE_STATES& states)
{
    if (!states.vertexLayout)
        return states.vertexFormat & VERTEX_POINT_SIZE;
    const auto& elements = states.vertexLayout->elements;
    return std::any_of(elements.begin(), elements.end(),
                       [](const T_VERTEX_ELEMENT& element) { return element.use == ElementUse::PointSize; });
}

// Holds only what the fragment half will read, as told by varyings: coordinates, fog and specular
// light that nobody reads make no difference to the key.
T_FIXED_VERTEX FixedVertexKey(const T_DEVICE_STATES& states, uint32_t varyings)
{
    const T_BY<RenderState, uint32_t>& render = states.render;
    T_FIXED_VERTEX                     key{.varyings = varyings,
                                           .onScreen = !states.vertexLayout && states.vertexFormat & VERTEX_SCREEN_POSITION};
    key.pointSize = HasPointSize(states);
    for (uint32_t stage = 0; stage < TEXTURE_STAGES; ++stage)
        if (varyings >> (VARYING_TEXCOORD + stage) & 1)
            key.coordinates[stage] = CoordinatesKey(states, stage);
    // Ready positions skip lighting, fog and point scaling. Those fields stay zero, so changes to
    // these states find the same shader.
    if (key.onScreen)
        return key;

    key.scalesPoints = render[RenderState::PointScaling];
    if (varyings >> VARYING_FOG & 1)
    {
        key.fogMode    = static_cast<uint8_t>(render[RenderState::FogVertexMode]);
        key.fogByRange = render[RenderState::FogRange];
    }
    key.lighting = render[RenderState::Lighting];
    key.specular = key.lighting && varyings >> (VARYING_COLOUR + 1) & 1;
    // The types of the lights that are on are packed without gaps, in rising order. Lights 0 and 3
    // give the same key as lights 1 and 2 of the same types, because the numbers themselves are
    // left out.
    uint8_t* next = key.lights;
    for (uint32_t i = 0; key.lighting && i < CARD_LIGHTS; ++i)
        if (states.lightsOn >> i & 1)
            *next++ = static_cast<uint8_t>(states.lights[i].type);
    return key;
}

// Only for comparisons that need an operator. FragmentKey drops COMPARE_ALWAYS and WriteFragment
// handles COMPARE_NEVER before it asks here.
const char* CompareText(uint32_t compare)
{
    constexpr const char* OPERATORS[] = {"", "", "<", "==", "<=", ">", "!=", ">="};
    return OPERATORS[compare];
}
}

cGlShaders::~cGlShaders()
{
    for (const auto& [key, program] : m_programs)
        glDeleteProgram(program.name);
    for (const auto& [key, shader] : m_vertexHalves)
        glDeleteShader(shader);
    for (const auto& [key, shader] : m_fragmentHalves)
        glDeleteShader(shader);
}

cGlShaders::T_FRAGMENT_KEY cGlShaders::FragmentKey(const T_DEVICE_STATES& states)
{
    const T_BY<RenderState, uint32_t>& render = states.render;
    T_FRAGMENT_KEY                     key{.program = states.fragmentProgram};
    // Zero stands for no test. A test that always passes is the same as none and gets the same
    // key.
    if (render[RenderState::AlphaTest] && render[RenderState::AlphaCompare] != COMPARE_ALWAYS)
        key.alphaTest = static_cast<uint8_t>(render[RenderState::AlphaCompare]);
    // Programs from version 0x300 on get no fog added, even when the fog state is on.
    key.fog = render[RenderState::Fog] && (!key.program || key.program->info.version < 0x300);
    // One bit for each colour that is written; the fixed functions write only the first. A target
    // counts when it is both written and there: colours 0 and 1 with only target 0 bound give 1.
    // ApplyStates masks off the rest.
    const uint32_t targets = key.program ? key.program->info.colours : 1;
    for (uint32_t i = 0; i < RENDER_TARGETS; ++i)
        if (states.targets[i].kind != SurfaceKind::None)
            key.targets |= static_cast<uint8_t>(targets & 1u << i);

    if (!key.program)
    {
        // The first disabled stage ends the chain. Later ones stay zero, whatever their states
        // hold.
        for (uint32_t i = 0; i < TEXTURE_STAGES && states.stages[i][StageState::ColourOperation] != STAGE_DISABLE; ++i)
            key.fixed.stages[i] = StageKey(states, i);
        key.fixed.specular     = render[RenderState::Specular];
        key.fixed.pointSprites = render[RenderState::PointSprites];
        return key;
    }
    // Where the program leaves a sampler's kind open, the bound texture decides it, so the kind
    // has to be part of the key. Other samplers are left out, and their textures can change
    // without a new shader.
    for (uint32_t i = 0; i < SAMPLERS; ++i)
        if (key.program->info.samplers[i] == SamplerKind::AsBound)
        {
            key.bound[i] = KindOf(states.textures[i]);
            key.projected |= static_cast<uint8_t>(IsProjected(states.stages[i]) << i);
        }
    return key;
}

// Fog is added by WriteFragment and not by the half itself, so its varying has to be asked for
// separately.
uint32_t cGlShaders::VaryingsOfHalf(const T_FRAGMENT_KEY& key)
{
    const uint32_t own = key.program ? key.program->info.varyings : VaryingsOf(key.fixed);
    return own | static_cast<uint32_t>(key.fog) << VARYING_FOG;
}

cGlShaders::T_VERTEX_KEY cGlShaders::VertexKey(const T_DEVICE_STATES& states, uint32_t varyings)
{
    // With a card program only the varyings are filled in. The other fixed fields are zero, which
    // Link relies on when it reads lighting, onScreen and the coordinate counts.
    if (states.vertexProgram)
        return {states.vertexProgram, {.varyings = varyings}};
    return {nullptr, FixedVertexKey(states, varyings)};
}

std::string cGlShaders::WriteVertex(const T_VERTEX_KEY& key)
{
    std::string half;
    if (key.program)
        half = TranslateShader(key.program->code.data(), key.program->code.size(), {.varyings = key.fixed.varyings});
    else
        half = WriteFixedVertex(key.fixed);
    return std::string(VERSION_GLSL) + PLACE_GLSL + half + VERTEX_MAIN_GLSL;
}

std::string cGlShaders::WriteFragment(const T_FRAGMENT_KEY& key)
{
    std::string half;
    if (key.program)
    {
        T_SHADER_LINK link{.projected = key.projected};
        std::copy(std::begin(key.bound), std::end(key.bound), link.bound);
        half = TranslateShader(key.program->code.data(), key.program->code.size(), link);
    }
    else
        half = WriteFixedFragment(key.fixed);

    // Two texts grow side by side: declarations have to stand outside main(), so main() is
    // appended only at the end.
    std::string text = std::string(VERSION_GLSL) + FRAGMENT_VALUES_GLSL + half;
    std::string main = "void main()\n{\n    program();\n";
    // The test compares whole steps of 0 to 255: an alpha of 0.5 becomes floor(128.0) = 128. The
    // condition is negated because the operator says what passes.
    if (key.alphaTest == COMPARE_NEVER)
        main += "    discard;\n";
    else if (key.alphaTest)
        main += std::string("    if (!(floor(clamp(colour[0].a, 0.0, 1.0) * 255.0 + 0.5) ") + CompareText(key.alphaTest) +
                " alphaReference.x)) discard;\n";
    // A fog value of 1 keeps the colour and 0 gives pure fog. Alpha stays as it is.
    if (key.fog)
    {
        text += DeclareVaryings(1u << VARYING_FOG, false);
        main += "    colour[0].rgb = mix(fogColour.rgb, colour[0].rgb, clamp(fog0.x, 0.0, 1.0));\n";
    }
    for (uint32_t i = 0; i < RENDER_TARGETS; ++i)
        if (key.targets >> i & 1)
        {
            const std::string number = std::to_string(i);
            text += "layout(location = " + number + ") out vec4 target" + number + ";\n";
            main += "    target" + number + " = colour[" + number + "];\n";
        }
    if (key.program && key.program->info.writesDepth)
        main += "    gl_FragDepth = depth;\n";
    return text + main + "}\n";
}

// Also notes what the backend needs at each draw: how many constants to upload, which value blocks
// to fill and which targets are written. A count of zero skips the upload.
T_GL_PROGRAM cGlShaders::Link(const T_VERTEX_KEY& vertexKey, GLuint vertex, const T_FRAGMENT_KEY& fragmentKey, GLuint fragment)
{
    T_GL_PROGRAM program{.name = glCreateProgram()};
    glAttachShader(program.name, vertex);
    glAttachShader(program.name, fragment);
    glLinkProgram(program.name);
    GLint linked;
    glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
    if (!linked)
        Report("Shaders not linked", program.name, true, "");

    program.vertexConstants   = vertexKey.program ? vertexKey.program->info.constantCount : 0;
    program.fragmentConstants = fragmentKey.program ? fragmentKey.program->info.constantCount : 0;
    program.fixedVertex       = !vertexKey.program;
    program.lighting          = vertexKey.fixed.lighting;
    program.onScreen          = vertexKey.fixed.onScreen;
    program.targets           = fragmentKey.targets;
    // The highest transformed stage counts, not their number: stages 0 and 2 give 3, since the
    // matrices are uploaded as one run from the first.
    for (uint32_t i = 0; i < TEXTURE_STAGES; ++i)
        if (vertexKey.fixed.coordinates[i].count)
            program.textureMatrices = i + 1;
    return program;
}

const T_GL_PROGRAM& cGlShaders::Find(const T_DEVICE_STATES& states)
{
    const T_FRAGMENT_KEY fragmentKey = FragmentKey(states);
    const T_VERTEX_KEY   vertexKey   = VertexKey(states, VaryingsOfHalf(fragmentKey));

    // A new key gets an entry with name 0, which means not made yet. The same holds for the
    // programs below.
    GLuint& fragment = m_fragmentHalves[fragmentKey];
    if (!fragment)
        fragment = Compile(GL_FRAGMENT_SHADER, WriteFragment(fragmentKey));
    GLuint& vertex = m_vertexHalves[vertexKey];
    if (!vertex)
        vertex = Compile(GL_VERTEX_SHADER, WriteVertex(vertexKey));

    T_GL_PROGRAM& program = m_programs[{vertex, fragment}];
    if (!program.name)
        program = Link(vertexKey, vertex, fragmentKey, fragment);
    // The backend keeps this address and compares it at later draws, so an entry has to stay in
    // place until Forget erases it.
    return program;
}

// A new card program could get the same address and would then find the old shaders. Null would
// match the halves of the fixed functions, whose keys hold no program.
void cGlShaders::Forget(const T_CARD_PROGRAM* gone)
{
    const auto forgetHalf = [this, gone](auto& halves) {
        std::erase_if(halves, [this, gone](const auto& half) {
            if (half.first.program != gone)
                return false;
            // Linked programs go along with the half. OpenGL may give the shader's number out
            // again, and a new half would then find a program linked from the old one. Vertex and
            // fragment shaders share one range of numbers, so comparing both sides can't mix them
            // up.
            std::erase_if(m_programs, [shader = half.second](const auto& entry) {
                if (entry.first.first != shader && entry.first.second != shader)
                    return false;
                glDeleteProgram(entry.second.name);
                return true;
            });
            glDeleteShader(half.second);
            return true;
        });
    };
    forgetHalf(m_vertexHalves);
    forgetHalf(m_fragmentHalves);
}
