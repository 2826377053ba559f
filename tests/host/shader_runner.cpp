/*
 * Runs shader texts on a real OpenGL 4.5 core context without a visible window. A text is
 * assembled, translated to GLSL, wrapped in a small main and linked; constants and inputs are then
 * supplied and one point or one triangle is drawn. Vertex results come back through transform
 * feedback, fragment results through float render targets. The public maps and the link record
 * have to be filled before a run, and both they and the context state last from one run to the
 * next.
 */
#include "host/shader_runner.h"

#include <SDL.h>
#include <epoxy/gl.h>
#include <gtest/gtest.h>

namespace {

// GLSL wants the version line before any other code, so this goes in front of each source and BUMP
// comes after it.
constexpr const char* HEAD = "#version 450 core\n";
// Stage 3 is shifted to the right by green, and brightened by blue.
constexpr const char* BUMP =
    "vec4 bumpMatrix[8] = vec4[8](vec4(0), vec4(0), vec4(0), vec4(0, 0, 1.5, 0), vec4(0), vec4(0), vec4(0), vec4(0));\n"
                             "vec2 bumpLuminance[8] = vec2[8](vec2(0), vec2(0), vec2(0), vec2(2, 0.25), vec2(0), vec2(0), vec2(0), vec2(0));\n";

// Creates a one-level texture and leaves it bound to the unit. Nearest filtering and clamped edges
// make a lookup return a stored texel exactly. Cube faces are found at four floats each, so they
// have to be 1 by 1. The texture isn't deleted here and goes with the context.
void MakeTexture(unsigned unit, GLenum kind, int w, int h, int d, const std::vector<float>& texels)
{
    GLuint texture = 0;
    glCreateTextures(kind, 1, &texture);
    if (kind == GL_TEXTURE_3D)
    {
        glTextureStorage3D(texture, 1, GL_RGBA32F, w, h, d);
        glTextureSubImage3D(texture, 0, 0, 0, 0, w, h, d, GL_RGBA, GL_FLOAT, texels.data());
    }
    else
    {
        glTextureStorage2D(texture, 1, GL_RGBA32F, w, h);
        for (int face = 0; face < d && kind == GL_TEXTURE_CUBE_MAP; ++face)
            glTextureSubImage3D(texture, 0, 0, 0, face, w, h, 1, GL_RGBA, GL_FLOAT, texels.data() + 4 * face);
        if (kind == GL_TEXTURE_2D)
            glTextureSubImage2D(texture, 0, 0, 0, w, h, GL_RGBA, GL_FLOAT, texels.data());
    }
    glTextureParameteri(texture, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTextureParameteri(texture, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glTextureParameteri(texture, side, GL_CLAMP_TO_EDGE);
    glBindTextureUnit(unit, texture);
}

}

cShaderRunner::cShaderRunner()
{
    // The hint counts only if it is set before the video subsystem starts.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 5);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    // The window just carries the context; fragment runs draw into their own framebuffer.
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    m_window = window;
    m_context = SDL_GL_CreateContext(window);

    const std::vector<float> flat = {0.25f, 0.5f, 0.75f, 1, 1, 0, 0, 0.5f};
    std::vector<float> faces;
    for (int face = 0; face < 6; ++face)
        faces.insert(faces.end(), {float(face), 0, 0, 1});
    MakeTexture(0, GL_TEXTURE_2D, 2, 1, 1, flat);
    MakeTexture(1, GL_TEXTURE_CUBE_MAP, 1, 1, 6, faces);
    MakeTexture(2, GL_TEXTURE_3D, 1, 1, 2, {0, 1, 0, 1, 0, 0, 1, 1});
    MakeTexture(3, GL_TEXTURE_2D, 2, 1, 1, flat);
}

cShaderRunner::~cShaderRunner()
{
    // The context goes before its window, and both before the subsystem that made them.
    SDL_GL_DeleteContext(m_context);
    SDL_DestroyWindow(static_cast<SDL_Window*>(m_window));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// An assembly fault fails the test with its message. The translation depends on `link` as it
// stands now, so callers set the varyings first.
std::string cShaderRunner::Translate(const char* text)
{
    const T_SHADER_BUILD build = AssembleShader(text, strlen(text));
    EXPECT_EQ(build.message, "") << text;
    return TranslateShader(build.code.data(), build.code.size(), link);
}

// Returns the linked program, left in use, or 0 after reporting the log together with the source.
unsigned cShaderRunner::Link(const std::string& vertex, const std::string& fragment, const std::vector<const char*>& captured)
{
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair(GL_VERTEX_SHADER, &vertex), std::pair(GL_FRAGMENT_SHADER, &fragment)})
    {
        const GLuint shader = glCreateShader(kind);
        const char* source = text->c_str();
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        GLint good = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
        char log[2000] = "";
        glGetShaderInfoLog(shader, sizeof(log), nullptr, log);
        EXPECT_TRUE(good) << log << *text;
        glAttachShader(program, shader);
        // The shader is only marked for deletion and lives on while it is attached to the program.
        glDeleteShader(shader);
    }
    // Captured names take effect at the next link, so they are set before it. Interleaved means
    // one vec4 after another in the order of the list.
    if (!captured.empty())
        glTransformFeedbackVaryings(program, GLsizei(captured.size()), captured.data(), GL_INTERLEAVED_ATTRIBS);
    glLinkProgram(program);
    GLint good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    char log[2000] = "";
    glGetProgramInfoLog(program, sizeof(log), nullptr, log);
    EXPECT_TRUE(good) << log << vertex << fragment;
    glUseProgram(program);
    return good ? program : 0;
}

void cShaderRunner::SetConstants(unsigned binding, size_t count)
{
    // Registers without an entry are zero, and entries at or above `count` are dropped. The buffer
    // always covers the whole range, so relative addressing finds zeros in unset registers.
    std::vector<T_VALUES> values(count);
    for (const auto& [index, value] : constants)
        if (index < count)
            values[index] = value;
    GLuint buffer = 0;
    glCreateBuffers(1, &buffer);
    glNamedBufferStorage(buffer, GLsizeiptr(values.size() * sizeof(T_VALUES)), values.data(), 0);
    glBindBufferBase(GL_UNIFORM_BUFFER, binding, buffer);
}

std::vector<T_VALUES> cShaderRunner::RunVertexProgram(const char* text, std::vector<uint32_t> slots)
{
    std::vector<std::string> names = {"caughtPosition", "caughtFog", "caughtSize"};
    for (uint32_t slot : slots)
    {
        // Adds to the link record and never removes: a caller that wants fewer varyings in a later
        // run resets `link` first.
        link.varyings |= 1u << slot;
        names.push_back(VaryingName(slot));
    }
    // The main below reads the fog output, so it has to be declared even if no slot asks for it.
    link.varyings |= 1u << VARYING_FOG;
    std::vector<const char*> captured;
    for (const std::string& name : names)
        captured.push_back(name.c_str());
    const std::string tail = "out vec4 caughtPosition, caughtFog, caughtSize;\nvoid main() { program(); gl_Position = caughtPosition = position; caughtFog = fog0; caughtSize = vec4(pointSize); }\n";
    if (!Link(HEAD + Translate(text) + tail, std::string(HEAD) + "void main() {}\n", captured))
        return {};

    SetConstants(VERTEX_CONSTANT_BINDING, VERTEX_CONSTANTS);
    GLuint array = 0, buffer = 0;
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    // No vertex array is enabled, so the single vertex takes these current attribute values.
    for (const auto& [location, value] : inputs)
        glVertexAttrib4fv(location, value.data());
    std::vector<T_VALUES> results(names.size());
    glCreateBuffers(1, &buffer);
    glNamedBufferStorage(buffer, GLsizeiptr(results.size() * sizeof(T_VALUES)), nullptr, GL_DYNAMIC_STORAGE_BIT);
    glBindBufferBase(GL_TRANSFORM_FEEDBACK_BUFFER, 0, buffer);
    // Feedback records vertices before rasterization, so nothing needs to be drawn and no
    // framebuffer is needed.
    glEnable(GL_RASTERIZER_DISCARD);
    glBeginTransformFeedback(GL_POINTS);
    glDrawArrays(GL_POINTS, 0, 1);
    glEndTransformFeedback();
    glDisable(GL_RASTERIZER_DISCARD);
    glGetNamedBufferSubData(buffer, 0, GLsizeiptr(results.size() * sizeof(T_VALUES)), results.data());
    return results;
}

std::vector<T_VALUES> cShaderRunner::RunFragmentProgram(const char* text)
{
    std::string vertex = HEAD, values;
    // Inputs become literals in a generated vertex shader. All three corners get the same value,
    // so interpolation hands the pixel that value unchanged and its derivatives are zero.
    for (const auto& [slot, value] : inputs)
    {
        vertex += DeclareVaryings(1u << slot, true);
        values += VaryingName(slot) + " = vec4(" + std::to_string(value[0]) + ", " + std::to_string(value[1]) + ", " +
                  std::to_string(value[2]) + ", " + std::to_string(value[3]) + ");\n";
    }
    // The corners are (-1, -1), (3, -1) and (-1, 3): one triangle that covers the whole viewport.
    vertex += "void main() {\n" + values + "gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1); }\n";
    // Depth is written as a fifth colour, so it can be read back as a plain float.
    const std::string tail = "layout(location = 0) out vec4 target[5];\nvoid main() { program(); for (int n = 0; n < 4; ++n) target[n] = colour[n]; target[4] = vec4(depth); }\n";
    if (!Link(vertex, std::string(HEAD) + BUMP + Translate(text) + tail))
        return {};

    SetConstants(FRAGMENT_CONSTANT_BINDING, FRAGMENT_CONSTANTS);
    GLuint array = 0, frame = 0;
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glCreateFramebuffers(1, &frame);
    std::vector<GLenum> attachments;
    const T_VALUES nine = {9, 9, 9, 9};
    for (GLenum i = 0; i < 5; ++i)
    {
        GLuint texture = 0;
        glCreateTextures(GL_TEXTURE_2D, 1, &texture);
        // Float targets keep results below 0 and above 1, which a normalized format would clamp.
        glTextureStorage2D(texture, 1, GL_RGBA32F, 4, 4);
        glNamedFramebufferTexture(frame, GL_COLOR_ATTACHMENT0 + i, texture, 0);
        attachments.push_back(GL_COLOR_ATTACHMENT0 + i);
    }
    glNamedFramebufferDrawBuffers(frame, 5, attachments.data());
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    for (GLint i = 0; i < 5; ++i)
        glClearBufferfv(GL_COLOR, i, nine.data());
    glViewport(0, 0, 4, 4);
    glDrawArrays(GL_TRIANGLES, 0, 3);

    std::vector<T_VALUES> results(5);
    for (GLenum i = 0; i < 5; ++i)
    {
        glReadBuffer(GL_COLOR_ATTACHMENT0 + i);
        // Pixel (1, 2) has different coordinates in x and y, so a swapped or flipped position
        // would show.
        glReadPixels(1, 2, 1, 1, GL_RGBA, GL_FLOAT, results[i].data());
    }
    return results;
}

bool cShaderRunner::LinkPair(const char* vertexText, const char* fragmentText)
{
    // The fragment half is assembled first because its info tells which varyings it reads; the
    // vertex half is then translated to supply just these. A refused fragment text ends here,
    // before anything is linked.
    const T_SHADER_BUILD fragment = AssembleShader(fragmentText, strlen(fragmentText));
    T_SHADER_INFO info;
    if (!ReadShaderInfo(fragment.code.data(), fragment.code.size(), &info))
        return false;
    link.varyings = info.varyings;
    return Link(HEAD + Translate(vertexText) + "void main() { program(); gl_Position = position; }\n",
                HEAD + Translate(fragmentText) + "out vec4 target;\nvoid main() { program(); target = colour[0]; }\n") != 0;
}
