// The card through OpenGL: looks at what changed since the last draw, then draws.
#include <epoxy/gl.h>

#include <algorithm>
#include <utility>

#include "host/display/backend.h"
#include "host/display/gl/context.h"
#include "host/display/gl/presenter.h"
#include "host/display/gl/raster.h"
#include "host/display/gl/shaders.h"
#include "host/display/gl/stream.h"
#include "host/display/gl/targets.h"
#include "host/display/gl/textures.h"
#include "host/display/gl/values.h"
#include "host/display/gl/vertex_input.h"
#include "host/window/window.h"

namespace
{
GLenum PrimitiveOf(uint32_t primitive)
{
    switch (primitive)
    {
    case PRIMITIVE_POINTS: return GL_POINTS;
    case PRIMITIVE_LINES:  return GL_LINES;
    case PRIMITIVE_FAN:    return GL_TRIANGLE_FAN;
    default:               return GL_TRIANGLES;
    }
}

// A fence that has said that its part is done no longer keeps the part's memory. So there are two: one keeps, the other is asked.
struct T_PART
{
    GLsync  keeper, end;
};

class cGlBackend : public cCardBackend
{
public:
    explicit cGlBackend(std::unique_ptr<cGlContext> context) : m_context(std::move(context)), m_targets(m_textures)
    {
        glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
        glEnable(GL_PROGRAM_POINT_SIZE);
        glPointParameteri(GL_POINT_SPRITE_COORD_ORIGIN, GL_LOWER_LEFT);
        glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &m_blockStep);
    }

    void Bind() override { m_context->Bind(); }
    void Unbind() override { m_context->Unbind(); }

    void MakeScreen(const T_DEVICE_PARAMETERS& parameters) override
    {
        m_screen = parameters;
        EndPart();
        m_targets.MakeScreen(parameters);
        EndPart();
        m_context->SetInterval(parameters.interval);
        m_lost = CHANGED_ALL;
    }

    void Present(const T_GAMMA_RAMP* ramp) override
    {
        EndPart();
        m_targets.TakePicture();
        EndPart();
        PrepareWindow();
        m_presenter.Show(m_targets.Picture(), m_targets.PictureFramebuffer(), m_screen.width, m_screen.height, ramp);
        EndPart();
        m_context->Swap();
        m_textures.ForgetUnits();
        m_lost = CHANGED_ALL;
    }

    void Clear(T_DEVICE_STATES& states, uint32_t what, uint32_t colour, float depth) override;
    void Draw(T_DEVICE_STATES& states, const T_DRAW_CALL& call) override;

    bool Read(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, uint8_t* pixels) override
    {
        EndPart();
        const bool read = surface.kind == SurfaceKind::Texture
                              ? m_textures.Read(surface.texture, surface.face, surface.level, part, pixels)
                              : m_targets.ReadScreen(surface.kind, part, pixels);
        EndPart();
        return read;
    }

    void Write(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, const uint8_t* pixels) override
    {
        EndPart();
        if (surface.kind == SurfaceKind::Texture)
            m_textures.Write(surface.texture, surface.face, surface.level, part, pixels);
        else
            m_targets.WriteScreen(surface.kind, part, pixels);
        EndPart();
        m_lost |= CHANGED_TEXTURES;
    }

    void MakeMipLevels(T_CARD_TEXTURE* texture) override
    {
        texture->levelsStale = true;
        m_textures.Use(texture);
    }

    void WriteBuffer(T_CARD_BUFFER* buffer, uint32_t offset, const uint8_t* bytes, uint32_t count) override
    {
        glNamedBufferSubData(BufferOf(buffer), offset, count, bytes);
    }

    void Forget(T_CARD_TEXTURE* texture) override
    {
        m_targets.Forget(texture);
        m_textures.Forget(texture);
    }
    void Forget(T_CARD_BUFFER* buffer) override
    {
        m_input.ForgetBuffer(buffer->number);
        glDeleteBuffers(1, &buffer->number);
    }
    void Forget(T_CARD_PROGRAM* program) override
    {
        m_shaders.Forget(program);
        m_input.Forget(program);
        m_lost |= CHANGED_SHADERS;
    }
    void Forget(T_VERTEX_LAYOUT* layout) override { m_input.Forget(layout); }

private:
    GLuint BufferOf(T_CARD_BUFFER* buffer);
    void   ApplyStates(T_DEVICE_STATES& states);
    void   ApplyValues(const T_DEVICE_STATES& states, uint32_t changed);
    void   DrawLineEnds(const T_DEVICE_STATES& states, GLuint vertices, uint32_t stride, uint32_t first, uint32_t lines);
    void   WriteBlock(uint32_t block, const void* values, size_t used, size_t bytes);
    void   BindTargets(const T_DEVICE_STATES& states, bool isCleared = false);
    void   EndPart();
    bool   WaitForPart(uint8_t back, uint64_t patience) const;
    void   BlackenWindow();
    void   PrepareWindow();
    void   FeedProcessor();

    void   WriteConstants(uint32_t block, const float (*registers)[4], uint32_t count)
    {
        WriteBlock(block, registers, count * sizeof registers[0], count * sizeof registers[0]);
    }

    std::unique_ptr<cGlContext> m_context;      // first, because everything else needs it
    cGlStream                   m_stream;
    cGlTextures                 m_textures;
    cGlTargets                  m_targets;
    cGlShaders                  m_shaders;
    cGlVertexInput              m_input;
    cGlPresenter                m_presenter;

    T_DEVICE_PARAMETERS         m_screen{};
    const T_GL_PROGRAM*         m_program    = nullptr;
    uint32_t                    m_lost       = CHANGED_ALL;     // T_CHANGED: states of the context that somebody else changed
    GLint                       m_blockStep  = 0;
    const bool                  m_isSoftware = IsSoftwareRenderer();
    uint32_t                    m_draws      = 0;               // in the part
    GLuint                      m_target     = 0;               // the framebuffer that is drawn into
    T_PART                      m_parts[256] = {};              // of the picture; a software renderer has up to 64 under way
    uint8_t                     m_part       = 0;
};

// Empty at first: what another thread has in its lock comes with the unlock.
GLuint cGlBackend::BufferOf(T_CARD_BUFFER* buffer)
{
    if (!buffer->number)
    {
        glCreateBuffers(1, &buffer->number);
        glNamedBufferStorage(buffer->number, static_cast<GLsizeiptr>(buffer->bytes.size()), nullptr, GL_DYNAMIC_STORAGE_BIT);
        glClearNamedBufferData(buffer->number, GL_R8, GL_RED, GL_UNSIGNED_BYTE, nullptr);
    }
    return buffer->number;
}

// Only what the shader reads has to be there, but a block is bound whole.
void cGlBackend::WriteBlock(uint32_t block, const void* values, size_t used, size_t bytes)
{
    const uint32_t offset = m_stream.Write(values, used, static_cast<size_t>(m_blockStep));
    glBindBufferRange(GL_UNIFORM_BUFFER, block, m_stream.Name(), offset, static_cast<GLsizeiptr>(bytes));
}

// A software renderer hands each part of the picture to threads of its own. It frees the part's lock as soon as the last thread is done,
// which may still be unlocking it: that write damages whatever has the memory by then. A fence keeps it until many later parts are done. It
// has to be asked for before the next framebuffer is drawn into, which ends the part, too.
void cGlBackend::EndPart()
{
    m_draws = 0;
    if (!m_isSoftware)
        return;
    T_PART& part = m_parts[m_part++];
    glDeleteSync(part.keeper);
    glDeleteSync(part.end);
    part = {glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0), glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)};
}

// Waits for the last part (1) or the one before it (2), as many nanoseconds at most. False when it isn't done by then.
bool cGlBackend::WaitForPart(uint8_t back, uint64_t patience) const
{
    const GLsync end = m_parts[static_cast<uint8_t>(m_part - back)].end;
    return !end || glClientWaitSync(end, GL_SYNC_FLUSH_COMMANDS_BIT, patience) != GL_TIMEOUT_EXPIRED;
}

void cGlBackend::BlackenWindow()
{
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    EndPart();
}

// The software renderer learns of a window's new size only when it swaps: the next picture would fill just a corner. So an empty one
// goes first.
void cGlBackend::PrepareWindow()
{
    if (m_context->HasNewSize())
    {
        BlackenWindow();
        m_context->Swap();
    }
    const T_HOST_PLACE place = GetHostPicturePlace();
    if (place.x > 0 || place.y > 0)
        BlackenWindow();
}

// While many parts are under way, a software renderer takes twice as long to read the textures that they drew into, such as the shadows of
// eight trucks. So there are two of them at most, the new one included.
void cGlBackend::BindTargets(const T_DEVICE_STATES& states, bool isCleared)
{
    const GLuint target = m_targets.Bind(states, isCleared);
    if (target == std::exchange(m_target, target))
        return;
    EndPart();
    if (states.targets[0].kind == SurfaceKind::Texture)
        WaitForPart(2, GL_TIMEOUT_IGNORED);
}

// Targets one and two always start empty: they hold distances and motion.
void cGlBackend::Clear(T_DEVICE_STATES& states, uint32_t what, uint32_t colour, float depth)
{
    const T_CARD_VIEWPORT& viewport = states.viewport;
    const int32_t          right = viewport.x + viewport.w, bottom = viewport.y + viewport.h;
    const bool             isWhole = viewport.x <= 0 && viewport.y <= 0 && right >= static_cast<int32_t>(m_screen.width) &&
                                     bottom >= static_cast<int32_t>(m_screen.height);
    BindTargets(states, isWhole && what & CLEAR_COLOUR);
    glEnable(GL_SCISSOR_TEST);
    glScissor(viewport.x, viewport.y, viewport.w, viewport.h);
    const uint32_t all[RENDER_TARGETS] = {WRITE_ALL, WRITE_ALL, WRITE_ALL};
    ApplyWriteMasks(all);
    glDepthMask(GL_TRUE);

    float channels[4], empty[4] = {};
    UnpackColour(colour, channels);
    if (!(m_targets.ChannelsOf(0) & WRITE_ALPHA))
        channels[3] = 1;
    for (uint32_t slot = 0; what & CLEAR_COLOUR && slot < RENDER_TARGETS; ++slot)
        if (m_targets.ChannelsOf(slot))
            glClearBufferfv(GL_COLOR, static_cast<GLint>(slot), slot == 0 ? channels : empty);
    if (what & CLEAR_DEPTH)
        glClearBufferfv(GL_DEPTH, 0, &depth);
    glDisable(GL_SCISSOR_TEST);
    m_lost |= CHANGED_RASTER;
}

void cGlBackend::ApplyValues(const T_DEVICE_STATES& states, uint32_t changed)
{
    if (changed & CHANGED_VIEWPORT)
    {
        T_PLACE_VALUES values;
        FillPlace(states, &values);
        WriteBlock(BLOCK_PLACE, &values, sizeof values, sizeof values);
    }
    if (m_program->fixedVertex && changed & (CHANGED_VERTEX_VALUES | CHANGED_SHADERS))
    {
        T_VERTEX_VALUES values;
        FillVertexValues(states, &values);
        const size_t used = offsetof(T_VERTEX_VALUES, textureMatrices) + m_program->textureMatrices * sizeof values.textureMatrices[0];
        WriteBlock(BLOCK_VERTEX_VALUES, &values, used, sizeof values);
    }
    if (m_program->lighting && changed & (CHANGED_LIGHTS | CHANGED_SHADERS))
    {
        T_LIGHT_VALUES values;
        const size_t   used = FillLights(states, &values);
        WriteBlock(BLOCK_LIGHTS, &values, used, sizeof values);
    }
    if (changed & CHANGED_FRAGMENT_VALUES)
    {
        T_FRAGMENT_VALUES values;
        FillFragmentValues(states, &values);
        WriteBlock(BLOCK_FRAGMENT_VALUES, &values, sizeof values, sizeof values);
    }
    if (m_program->vertexConstants && changed & (CHANGED_VERTEX_CONSTANTS | CHANGED_SHADERS))
        WriteConstants(BLOCK_VERTEX_CONSTANTS, states.vertexConstants, m_program->vertexConstants);
    if (m_program->fragmentConstants && changed & (CHANGED_FRAGMENT_CONSTANTS | CHANGED_SHADERS))
        WriteConstants(BLOCK_FRAGMENT_CONSTANTS, states.fragmentConstants, m_program->fragmentConstants);
}

// Ready positions are only cut at the edges of the picture, not by depth.
void UseProgram(const T_GL_PROGRAM* program)
{
    glUseProgram(program->name);
    program->onScreen ? glEnable(GL_DEPTH_CLAMP) : glDisable(GL_DEPTH_CLAMP);
}

void cGlBackend::ApplyStates(T_DEVICE_STATES& states)
{
    uint32_t changed = std::exchange(states.changed, 0) | std::exchange(m_lost, 0);
    if (changed == 0)
        return;
    if (changed & CHANGED_TARGETS)
        BindTargets(states);
    if (changed & (CHANGED_TEXTURES | CHANGED_SAMPLERS | CHANGED_TARGETS | CHANGED_SHADERS))
        m_textures.Bind(states);
    if (changed & (CHANGED_SHADERS | CHANGED_TEXTURES | CHANGED_TARGETS))
    {
        const T_GL_PROGRAM* program = &m_shaders.Find(states);
        if (program != m_program || changed & CHANGED_SHADERS)
            UseProgram(program);
        if (program != m_program)
            changed |= CHANGED_SHADERS;
        m_program = program;
    }
    if (changed & CHANGED_RASTER)
        ApplyRaster(states);
    if (changed & (CHANGED_RASTER | CHANGED_TARGETS | CHANGED_SHADERS))
    {
        uint32_t masks[RENDER_TARGETS];
        for (uint32_t slot = 0; slot < RENDER_TARGETS; ++slot)
        {
            const uint32_t asked = states.render.values[static_cast<size_t>(RenderState::WriteMask0) + slot];
            masks[slot] = m_program->targets >> slot & 1 ? asked & m_targets.ChannelsOf(slot) : 0;
        }
        ApplyWriteMasks(masks);
    }
    if (changed & (CHANGED_VIEWPORT | CHANGED_TARGETS))
        ApplyViewport(states);
    ApplyValues(states, changed);
}

// A line leaves out the pixel that it ends in, so that a row of lines fills each pixel once. Where the last pixel is asked for,
// the end points are drawn again by themselves: every second vertex.
void cGlBackend::DrawLineEnds(const T_DEVICE_STATES& states, GLuint vertices, uint32_t stride, uint32_t first, uint32_t lines)
{
    m_input.Bind(states, vertices, stride * 2, 0, (first + 1) * stride);
    glDrawArrays(GL_POINTS, 0, static_cast<GLsizei>(lines));
}

// Without a card, the other cores fill the shapes, and begin while this one still prepares the rest of the picture. They get the next part
// when they are done with the last: many small ones take longer, since each goes through the whole picture's memory.
void cGlBackend::FeedProcessor()
{
    constexpr uint32_t SMALLEST_PART = 30;
    if (!m_isSoftware || ++m_draws < SMALLEST_PART)
        return;
    if (WaitForPart(1, 0))
        EndPart();
}

void cGlBackend::Draw(T_DEVICE_STATES& states, const T_DRAW_CALL& call)
{
    FeedProcessor();
    ApplyStates(states);
    const uint32_t count = VertexCount(call.primitive, call.primitives);
    const GLenum   mode  = PrimitiveOf(call.primitive);
    if (call.indexed)
    {
        m_input.Bind(states, BufferOf(states.vertexBuffer), states.vertexStride, BufferOf(states.indexBuffer));
        const void* indexes = reinterpret_cast<const void*>(uintptr_t{call.firstIndex} * sizeof(uint16_t));
        glDrawElementsBaseVertex(mode, static_cast<GLsizei>(count), GL_UNSIGNED_SHORT, indexes, static_cast<GLint>(call.firstVertex));
        return;
    }

    GLuint   vertices = m_stream.Name();
    uint32_t stride   = call.memory ? call.stride : states.vertexStride;
    uint32_t first    = call.firstVertex;
    if (!call.memory)
        vertices = BufferOf(states.vertexBuffer);
    else if (size_t{count} * stride <= cGlStream::BYTES)
        first = m_stream.Write(call.memory, size_t{count} * stride, stride) / stride;
    else
        return;
    m_input.Bind(states, vertices, stride, 0);
    glDrawArrays(mode, static_cast<GLint>(first), static_cast<GLsizei>(count));
    if (call.primitive == PRIMITIVE_LINES && states.render[RenderState::LastPixel])
        DrawLineEnds(states, vertices, stride, first, call.primitives);
}
}

std::unique_ptr<cCardBackend> MakeGlBackend(std::string* name, T_CARD_CAPS* caps, uint32_t* multisampleMask)
{
    std::unique_ptr<cGlContext> context = cGlContext::Make();
    if (!context)
        return nullptr;
    *name = context->RendererName();
    caps->drawsInSoftware = IsSoftwareRenderer();

    GLint largest, samples;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    glGetIntegerv(GL_MAX_SAMPLES, &samples);
    caps->maxTextureWidth = caps->maxTextureHeight = caps->maxTextureAspect =
        std::min(caps->maxTextureWidth, static_cast<uint32_t>(largest));
    for (int n = 2; n <= std::min(samples, 16); n *= 2)
        *multisampleMask |= 1u << n;

    float sizes[2], anisotropy = 1;
    glGetFloatv(GL_POINT_SIZE_RANGE, sizes);
    glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &anisotropy);
    caps->maxPointSize  = sizes[1];
    caps->maxAnisotropy = IsSoftwareRenderer() ? 1 : static_cast<uint32_t>(anisotropy);

    // A software renderer keeps textures in the machine's own memory, unpacked. The small figure makes callers choose modest settings.
    constexpr uint32_t withoutCard = 384 << 20;
    if (IsSoftwareRenderer())
        caps->textureMemory = withoutCard;
    std::unique_ptr<cGlBackend> backend = std::make_unique<cGlBackend>(std::move(context));
    backend->Unbind();
    return backend;
}
