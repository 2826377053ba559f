// What the display device costs over OpenGL itself: the same frames, once through the device and once by plain calls.
#include <SDL2/SDL_video.h>
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <malloc.h>

#include <cmath>
#include <vector>

#include "host/display/device.h"
#include "host/window/window.h"

namespace
{
// Times the same two pictures drawn by two routes: 500 objects of 200 lit, textured triangles, and
// 1000 blended quads that each cover the whole picture. A scene object opens the window, makes the
// device or the context with its texture, and takes them down again in its destructor. The
// benchmark adds its vertices and states, then loops over frames. A frame ends with Wait, which
// reads a pixel back, so that the time holds the drawing as well as the calls. Model, Place, QUAD
// and TEXELS feed both routes, so a change there reaches both sides.
constexpr uint32_t WIDTH = 1024, HEIGHT = 768;
constexpr uint32_t OBJECTS = 500, TRIANGLES = 200;      // each object with a place of its own
constexpr uint32_t QUADS = 1000;
constexpr uint32_t TEXTURE_SIDE = 64;

// 36 bytes without gaps. The device learns the layout only from the format flags and the stride,
// so the order of the members must match them; the plain route takes its offsets from offsetof.
struct T_MODEL_VERTEX
{
    float       x, y, z, nx, ny, nz;
    uint32_t    colour;
    float       u, v;
};
// Places are in pixels of the picture, not in clip space. 28 bytes a vertex, so QUAD takes 112.
struct T_QUAD_VERTEX
{
    float       x, y, z, rhw;
    uint32_t    colour;
    float       u, v;
};

// Triangles side by side, facing the viewer, in a square of 0.1.
std::vector<T_MODEL_VERTEX> Model()
{
    std::vector<T_MODEL_VERTEX> vertices;
    for (uint32_t i = 0; i < TRIANGLES; ++i)
    {
        // Two triangles share a cell, ten cells a row. Triangle 37 gets column 18 % 10 = 8 and row
        // 1, so x = 0.08 and y = 0.01; being odd, its first corner moves by half = 0.01 to the far
        // corner (0.09, 0.02).
        const float x = static_cast<float>(i / 2 % 10) * 0.01f, y = static_cast<float>(i / 20) * 0.01f,
                    half = static_cast<float>(i % 2) * 0.01f;
        vertices.push_back({x + half, y + half, 0.5f, 0, 0, -1, 0xFFFFFFFF, 0, 0});
        vertices.push_back({x + 0.01f, y, 0.5f, 0, 0, -1, 0xFFFFFFFF, 1, 0});
        vertices.push_back({x, y + 0.01f, 0.5f, 0, 0, -1, 0xFFFFFFFF, 0, 1});
    }
    return vertices;
}

void Place(uint32_t object, float* matrix)
{
    // Twenty objects a row in 25 rows fill the range from -1 to 1. Object 47 is in column 7 of row
    // 2: x = -0.3, y = -0.84.
    const float x = static_cast<float>(object % 20) * 0.1f - 1, y = static_cast<float>(object / 20) * 0.08f - 1;
    // The 0.8 squeezes the model's height of 0.1 to the row distance of 0.08. The place is in
    // elements 12 to 14, which OpenGL reads as the last column without transposing.
    const float values[16] = {1, 0, 0, 0, 0, 0.8f, 0, 0, 0, 0, 1, 0, x, y, 0, 1};
    std::copy(std::begin(values), std::end(values), matrix);
}

// The corners go round the edge, as a fan needs them. An alpha of 0x40 lets about a quarter of
// each quad through, 64 / 255.
constexpr T_QUAD_VERTEX QUAD[] = {
    {0, 0, 0, 1, 0x40FFFFFF, 0, 0}, {WIDTH, 0, 0, 1, 0x40FFFFFF, 1, 0}, {WIDTH, HEIGHT, 0, 1, 0x40FFFFFF, 1, 1},
    {0, HEIGHT, 0, 1, 0x40FFFFFF, 0, 1}};

// Alpha is in the top byte of each word, so CARD_A8R8G8B8 on one route and GL_BGRA with
// GL_UNSIGNED_INT_8_8_8_8_REV on the other read the same colour.
const std::vector<uint32_t> TEXELS(TEXTURE_SIDE* TEXTURE_SIDE, 0xFF80A0C0);

// As the program does at its start: without a graphics card, giving memory back costs more than drawing.
void KeepMemory()
{
    // Free memory at the top of the heap goes back to the system only once it exceeds 1 GiB.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    // Whenever the heap has to grow, it asks for 64 MiB more than needed, so that it grows seldom.
    mallopt(M_TOP_PAD, 64 << 20);
}

// --- Through the device

struct T_DEVICE_SCENE
{
    T_DEVICE_SCENE()
    {
        KeepMemory();
        OpenHostWindow("bench");
        device = MakeDisplayDevice(DisplayBackend::Card);
        device->Open(0, CARD_HARDWARE,
                     {.width = WIDTH, .height = HEIGHT, .format = CARD_X8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
        // The even and the odd triangles of Model wind in opposite directions, so culling either
        // side would drop half of them.
        device->SetRenderState(RenderState::Cull, CULL_NONE);

        device->CreateTexture({TEXTURE_SIDE, TEXTURE_SIDE, 1, CARD_A8R8G8B8, 0, POOL_MANAGED, false}, &texture);
        T_LOCKED_PIXELS locked;
        device->LockSurface({SurfaceKind::Texture, texture, 0, 0}, nullptr, LOCK_DISCARD, &locked);
        // One copy for all 16,384 bytes counts on rows that follow each other without a gap, 64 *
        // 4 = 256 bytes each.
        memcpy(locked.pixels, TEXELS.data(), TEXELS.size() * 4);
        device->UnlockSurface({SurfaceKind::Texture, texture, 0, 0});
        device->SetTexture(0, texture);
        device->SetSamplerState(0, SamplerState::MinFilter, FILTER_LINEAR);
        device->SetSamplerState(0, SamplerState::MagFilter, FILTER_LINEAR);
    }
    ~T_DEVICE_SCENE()
    {
        // The device must go while its window is still open. Left to the member's own destructor,
        // it would go only after CloseHostWindow.
        device.reset();
        CloseHostWindow();
    }
    void Wait()         // for the card
    {
        // One pixel is enough to wait for the drawing and keeps the cost of the copy itself small.
        const T_CARD_RECT one{0, 0, 1, 1};
        T_LOCKED_PIXELS   locked;
        device->LockSurface(BACK_BUFFER, &one, LOCK_READ_ONLY, &locked);
        device->UnlockSurface(BACK_BUFFER);
    }

    std::unique_ptr<cDisplayDevice> device;
    T_CARD_TEXTURE*                 texture;
};

void TrianglesThroughDevice(benchmark::State& state)
{
    T_DEVICE_SCENE  scene;
    cDisplayDevice& device = *scene.device;
    const auto      model  = Model();
    T_CARD_BUFFER*  buffer;
    device.CreateVertexBuffer(static_cast<uint32_t>(model.size() * sizeof model[0]), USAGE_WRITE_ONLY, POOL_MANAGED, &buffer);
    memcpy(device.LockBuffer(buffer, 0, 0, 0), model.data(), model.size() * sizeof model[0]);
    device.UnlockBuffer(buffer);
    device.SetVertexBuffer(buffer, sizeof model[0]);
    device.SetVertexFormat(VERTEX_POSITION | VERTEX_NORMAL | VERTEX_DIFFUSE | VERTEX_COORDINATES_1);
    // The light shines along +z onto normals that point to -z, so the triangles are fully lit, as
    // with uniform 4 in TrianglesPlain.
    device.SetLight(0, {.type = LIGHT_DIRECTIONAL, .diffuse = {1, 1, 1, 1}, .direction = {0, 0, 1}, .attenuation = {1, 0, 0}});
    device.EnableLight(0, true);

    for (auto _ : state)
    {
        device.BeginScene();
        device.Clear(CLEAR_COLOUR | CLEAR_DEPTH, 0, 1);
        for (uint32_t i = 0; i < OBJECTS; ++i)
        {
            float matrix[16];
            Place(i, matrix);
            device.SetTransform(Transform::World, matrix);
            // The device counts triangles, where glDrawArrays below counts vertices: 200 here, 600
            // there.
            device.Draw(PRIMITIVE_TRIANGLES, 0, TRIANGLES);
        }
        device.EndScene();
        scene.Wait();
    }
}

void QuadsThroughDevice(benchmark::State& state)
{
    T_DEVICE_SCENE  scene;
    cDisplayDevice& device = *scene.device;
    device.SetVertexFormat(VERTEX_SCREEN_POSITION | VERTEX_DIFFUSE | VERTEX_COORDINATES_1);
    // The plain route never enables the depth test for its quads, so it has to be off here too.
    device.SetRenderState(RenderState::DepthMode, DEPTH_OFF);
    device.SetRenderState(RenderState::Blend, 1);
    device.SetRenderState(RenderState::BlendSource, BLEND_SOURCE_ALPHA);
    device.SetRenderState(RenderState::BlendDestination, BLEND_INVERSE_SOURCE_ALPHA);
    // Counterpart of the shader in QuadsPlain, which multiplies the colour by the texture but
    // keeps the alpha of the vertex.
    device.SetStageState(0, StageState::AlphaOperation, STAGE_SELECT_2);
    for (auto _ : state)
    {
        device.BeginScene();
        // Nothing is cleared, here or in QuadsPlain: each quad covers all 786,432 pixels, and a
        // frame blends over the one before.
        for (uint32_t i = 0; i < QUADS; ++i)
            device.DrawMemory(PRIMITIVE_FAN, 2, QUAD, sizeof QUAD[0]);
        device.EndScene();
        scene.Wait();
    }
}

// --- By plain calls

struct T_PLAIN_SCENE
{
    T_PLAIN_SCENE(const char* vertexText, const char* fragmentText)
    {
        KeepMemory();
        OpenHostWindow("bench");
        // Needs the open window, and makes the context current, without which none of the gl calls
        // below would work.
        context = SDL_GL_CreateContext(static_cast<SDL_Window*>(GetHostWindowHandle()));
        program = glCreateProgram();
        for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, vertexText}, std::pair{GL_FRAGMENT_SHADER, fragmentText}})
        {
            const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
            glShaderSource(shader, 1, &text, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
        }
        glLinkProgram(program);
        glUseProgram(program);

        GLuint colour, depth, framebuffer, texture;
        glCreateTextures(GL_TEXTURE_2D, 1, &colour);
        glTextureStorage2D(colour, 1, GL_RGBA8, WIDTH, HEIGHT);
        glCreateTextures(GL_TEXTURE_2D, 1, &depth);
        // 24 bits of depth, as CARD_D24X8 gives the device.
        glTextureStorage2D(depth, 1, GL_DEPTH_COMPONENT24, WIDTH, HEIGHT);
        glCreateFramebuffers(1, &framebuffer);
        glNamedFramebufferTexture(framebuffer, GL_COLOR_ATTACHMENT0, colour, 0);
        glNamedFramebufferTexture(framebuffer, GL_DEPTH_ATTACHMENT, depth, 0);
        // Binds for drawing and for reading, so Wait reads from the picture that was just drawn
        // and not from the window.
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(0, 0, WIDTH, HEIGHT);

        glCreateTextures(GL_TEXTURE_2D, 1, &texture);
        glTextureStorage2D(texture, 1, GL_RGBA8, TEXTURE_SIDE, TEXTURE_SIDE);
        glTextureSubImage2D(texture, 0, 0, 0, TEXTURE_SIDE, TEXTURE_SIDE, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, TEXELS.data());
        // Magnifying is linear by default, so this one setting matches the two filters set on the
        // device.
        glTextureParameteri(texture, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glBindTextureUnit(0, texture);
        glCreateVertexArrays(1, &array);
        glBindVertexArray(array);
        // Still without storage: the triangles give it a fixed copy of the model, the quads a
        // mapped ring.
        glCreateBuffers(1, &buffer);
    }
    ~T_PLAIN_SCENE()
    {
        // The program, textures, framebuffer and buffers go with the context, so they are not
        // deleted one by one.
        SDL_GL_DeleteContext(context);
        CloseHostWindow();
    }
    void Attribute(GLuint location, GLint size, GLenum type, size_t offset) const
    {
        glEnableVertexArrayAttrib(array, location);
        glVertexArrayAttribBinding(array, location, 0);
        // Bytes are normalised, floats are not: a colour byte of 255 reaches the shader as 1.0.
        // With GL_BGRA as the size, OpenGL demands normalised values.
        glVertexArrayAttribFormat(array, location, size, type, type == GL_UNSIGNED_BYTE, static_cast<GLuint>(offset));
    }
    static void Wait()
    {
        uint32_t pixel;
        // Reading into the program's own memory returns only when the pixel has its value, so the
        // drawing before it has to be finished.
        glReadPixels(0, 0, 1, 1, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, &pixel);
    }

    SDL_GLContext   context;
    GLuint          program, array, buffer;
};

void TrianglesPlain(benchmark::State& state)
{
    // The locations in the text are the numbers passed to Attribute and the glUniform calls below,
    // so change them together. The text starts right after the parenthesis because only blanks and
    // comments may stand before #version.
    T_PLAIN_SCENE scene(R"(#version 450 core
layout(location = 0) in vec3 place;
layout(location = 1) in vec3 direction;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 coordinates;
layout(location = 0) uniform mat4 world;
layout(location = 4) uniform vec3 light;
out vec4 colour;
out vec2 uv;
void main()
{
    gl_Position = world * vec4(place, 1.0);
    vec3 normal = normalize(mat3(world) * direction);
    colour = vec4(tint.rgb * max(dot(normal, -light), 0.0), tint.a);
    uv = coordinates;
})",
                        R"(#version 450 core
layout(binding = 0) uniform sampler2D picture;
in vec4 colour;
in vec2 uv;
out vec4 shown;
void main() { shown = colour * texture(picture, uv); })");
    const auto model = Model();
    // With flags of 0 the contents can no longer be changed from the program's side; the model is
    // handed over once, outside the timed loop.
    glNamedBufferStorage(scene.buffer, static_cast<GLsizeiptr>(model.size() * sizeof model[0]), model.data(), 0);
    glVertexArrayVertexBuffer(scene.array, 0, scene.buffer, 0, sizeof model[0]);
    scene.Attribute(0, 3, GL_FLOAT, offsetof(T_MODEL_VERTEX, x));
    scene.Attribute(1, 3, GL_FLOAT, offsetof(T_MODEL_VERTEX, nx));
    scene.Attribute(2, GL_BGRA, GL_UNSIGNED_BYTE, offsetof(T_MODEL_VERTEX, colour));
    scene.Attribute(3, 2, GL_FLOAT, offsetof(T_MODEL_VERTEX, u));
    glUniform3f(4, 0, 0, 1);
    glEnable(GL_DEPTH_TEST);
    // A z of 0.5 becomes a depth of 0.75 in OpenGL's default range, nearer than the cleared 1, so
    // the triangles pass.
    glDepthFunc(GL_LEQUAL);
    for (auto _ : state)
    {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (uint32_t i = 0; i < OBJECTS; ++i)
        {
            float matrix[16];
            Place(i, matrix);
            glUniformMatrix4fv(0, 1, GL_FALSE, matrix);
            glDrawArrays(GL_TRIANGLES, 0, TRIANGLES * 3);
        }
        scene.Wait();
    }
}

void QuadsPlain(benchmark::State& state)
{
    T_PLAIN_SCENE scene(R"(#version 450 core
layout(location = 0) in vec4 place;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 coordinates;
layout(location = 0) uniform vec2 size;
out vec4 colour;
out vec2 uv;
void main()
{
    gl_Position = vec4(place.xy / size * 2.0 - 1.0, place.z, 1.0);
    colour = tint;
    uv = coordinates;
})",
                        R"(#version 450 core
layout(binding = 0) uniform sampler2D picture;
in vec4 colour;
in vec2 uv;
out vec4 shown;
void main() { shown = vec4(colour.rgb * texture(picture, uv).rgb, colour.a); })");
    // A frame needs 1000 * 112 = 112,000 bytes of this 1 MiB. Raising QUADS beyond 9362 would
    // write past its end.
    constexpr GLsizeiptr RING = 1 << 20;
    // Persistent keeps the mapping valid while the card draws from it; coherent makes each memcpy
    // visible to the draw after it without a flush. Storage and mapping both need these flags.
    constexpr GLbitfield ACCESS = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
    glNamedBufferStorage(scene.buffer, RING, nullptr, ACCESS);
    uint8_t* memory = static_cast<uint8_t*>(glMapNamedBufferRange(scene.buffer, 0, RING, ACCESS));
    glVertexArrayVertexBuffer(scene.array, 0, scene.buffer, 0, sizeof QUAD[0]);
    scene.Attribute(0, 4, GL_FLOAT, offsetof(T_QUAD_VERTEX, x));
    scene.Attribute(2, GL_BGRA, GL_UNSIGNED_BYTE, offsetof(T_QUAD_VERTEX, colour));
    scene.Attribute(3, 2, GL_FLOAT, offsetof(T_QUAD_VERTEX, u));
    glUniform2f(0, WIDTH, HEIGHT);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    for (auto _ : state)
    {
        for (GLint i = 0; i < static_cast<GLint>(QUADS); ++i)
        {
            // Quad 3 goes to byte 336, which is vertex 12 at 28 bytes each, the first vertex of
            // its draw. Each frame starts at 0 again; that is possible because Wait has let the
            // card finish with the old contents.
            memcpy(memory + static_cast<size_t>(i) * sizeof QUAD, QUAD, sizeof QUAD);
            glDrawArrays(GL_TRIANGLE_FAN, i * 4, 4);
        }
        scene.Wait();
    }
}
}

// Counts the processor time of all threads of the process, so a driver that draws in threads of
// its own is included; real time decides how many iterations run.
BENCHMARK(TrianglesPlain)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(TrianglesThroughDevice)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(QuadsPlain)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(QuadsThroughDevice)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
