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
    explicit cGlBackend(std::unique_ptr<cGlContext> context) : context_(std::move(context)), targets_(textures_)
    {
        glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
        glEnable(GL_PROGRAM_POINT_SIZE);
        glPointParameteri(GL_POINT_SPRITE_COORD_ORIGIN, GL_LOWER_LEFT);
        glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &blockStep_);
    }

    void Bind() override { context_->Bind(); }
    void Unbind() override { context_->Unbind(); }

    void MakeScreen(const T_DEVICE_PARAMETERS& parameters) override
    {
        screen_ = parameters;
        EndPart();
        targets_.MakeScreen(parameters);
        EndPart();
        context_->SetInterval(parameters.interval);
        lost_ = CHANGED_ALL;
    }

    void Present(const T_GAMMA_RAMP* ramp) override
    {
        EndPart();
        targets_.TakePicture();
        EndPart();
        PrepareWindow();
        presenter_.Show(targets_.Picture(), targets_.PictureFramebuffer(), screen_.width, screen_.height, ramp);
        EndPart();
        context_->Swap();
        textures_.ForgetUnits();
        lost_ = CHANGED_ALL;
    }

    void Clear(T_DEVICE_STATES& states, uint32_t what, uint32_t colour, float depth) override;
    void Draw(T_DEVICE_STATES& states, const T_DRAW_CALL& call) override;

    bool Read(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, uint8_t* pixels) override
    {
        EndPart();
        const bool read = surface.kind == SurfaceKind::Texture
                              ? textures_.Read(surface.texture, surface.face, surface.level, part, pixels)
                              : targets_.ReadScreen(surface.kind, part, pixels);
        EndPart();
        return read;
    }

    void Write(const T_CARD_SURFACE& surface, const T_CARD_RECT& part, const uint8_t* pixels) override
    {
        EndPart();
        if (surface.kind == SurfaceKind::Texture)
            textures_.Write(surface.texture, surface.face, surface.level, part, pixels);
        else
            targets_.WriteScreen(surface.kind, part, pixels);
        EndPart();
        lost_ |= CHANGED_TEXTURES;
    }

    void MakeMipLevels(T_CARD_TEXTURE* texture) override
    {
        texture->levelsStale = true;
        textures_.Use(texture);
    }

    void WriteBuffer(T_CARD_BUFFER* buffer, uint32_t offset, const uint8_t* bytes, uint32_t count) override
    {
        glNamedBufferSubData(BufferOf(buffer), offset, count, bytes);
    }

    void Forget(T_CARD_TEXTURE* texture) override
    {
        targets_.Forget(texture);
        textures_.Forget(texture);
    }
    void Forget(T_CARD_BUFFER* buffer) override
    {
        input_.ForgetBuffer(buffer->number);
        glDeleteBuffers(1, &buffer->number);
    }
    void Forget(T_CARD_PROGRAM* program) override
    {
        shaders_.Forget(program);
        input_.Forget(program);
        lost_ |= CHANGED_SHADERS;
    }
    void Forget(T_VERTEX_LAYOUT* layout) override { input_.Forget(layout); }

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

    std::unique_ptr<cGlContext> context_;       // first, because everything else needs it
    cGlStream                   stream_;
    cGlTextures                 textures_;
    cGlTargets                  targets_;
    cGlShaders                  shaders_;
    cGlVertexInput              input_;
    cGlPresenter                presenter_;

    T_DEVICE_PARAMETERS         screen_{};
    const T_GL_PROGRAM*         program_    = nullptr;
    uint32_t                    lost_       = CHANGED_ALL;      // T_CHANGED: states of the context that somebody else changed
    GLint                       blockStep_  = 0;
    const bool                  isSoftware_ = IsSoftwareRenderer();
    uint32_t                    draws_      = 0;                // in the part
    GLuint                      target_     = 0;                // the framebuffer that is drawn into
    T_PART                      parts_[256] = {};               // of the picture; a software renderer has up to 64 under way
    uint8_t                     part_       = 0;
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
    const uint32_t offset = stream_.Write(values, used, static_cast<size_t>(blockStep_));
    glBindBufferRange(GL_UNIFORM_BUFFER, block, stream_.Name(), offset, static_cast<GLsizeiptr>(bytes));
}

// A software renderer hands each part of the picture to threads of its own. It frees the part's lock as soon as the last thread is done,
// which may still be unlocking it: that write damages whatever has the memory by then. A fence keeps it until many later parts are done. It
// has to be asked for before the next framebuffer is drawn into, which ends the part, too.
void cGlBackend::EndPart()
{
    draws_ = 0;
    if (!isSoftware_)
        return;
    T_PART& part = parts_[part_++];
    glDeleteSync(part.keeper);
    glDeleteSync(part.end);
    part = {glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0), glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)};
}

// Waits for the last part (1) or the one before it (2), as many nanoseconds at most. False when it isn't done by then.
bool cGlBackend::WaitForPart(uint8_t back, uint64_t patience) const
{
    const GLsync end = parts_[static_cast<uint8_t>(part_ - back)].end;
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
    if (context_->HasNewSize())
    {
        BlackenWindow();
        context_->Swap();
    }
    const T_HOST_PLACE place = GetHostPicturePlace();
    if (place.x > 0 || place.y > 0)
        BlackenWindow();
}

// While many parts are under way, a software renderer takes twice as long to read the textures that they drew into, such as the shadows of
// eight trucks. So there are two of them at most, the new one included.
void cGlBackend::BindTargets(const T_DEVICE_STATES& states, bool isCleared)
{
    const GLuint target = targets_.Bind(states, isCleared);
    if (target == std::exchange(target_, target))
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
    const bool             isWhole = viewport.x <= 0 && viewport.y <= 0 && right >= static_cast<int32_t>(screen_.width) &&
                                     bottom >= static_cast<int32_t>(screen_.height);
    BindTargets(states, isWhole && what & CLEAR_COLOUR);
    glEnable(GL_SCISSOR_TEST);
    glScissor(viewport.x, viewport.y, viewport.w, viewport.h);
    const uint32_t all[RENDER_TARGETS] = {WRITE_ALL, WRITE_ALL, WRITE_ALL};
    ApplyWriteMasks(all);
    glDepthMask(GL_TRUE);

    float channels[4], empty[4] = {};
    UnpackColour(colour, channels);
    if (!(targets_.ChannelsOf(0) & WRITE_ALPHA))
        channels[3] = 1;
    for (uint32_t slot = 0; what & CLEAR_COLOUR && slot < RENDER_TARGETS; ++slot)
        if (targets_.ChannelsOf(slot))
            glClearBufferfv(GL_COLOR, static_cast<GLint>(slot), slot == 0 ? channels : empty);
    if (what & CLEAR_DEPTH)
        glClearBufferfv(GL_DEPTH, 0, &depth);
    glDisable(GL_SCISSOR_TEST);
    lost_ |= CHANGED_RASTER;
}

void cGlBackend::ApplyValues(const T_DEVICE_STATES& states, uint32_t changed)
{
    if (changed & CHANGED_VIEWPORT)
    {
        T_PLACE_VALUES values;
        FillPlace(states, &values);
        WriteBlock(BLOCK_PLACE, &values, sizeof values, sizeof values);
    }
    if (program_->fixedVertex && changed & (CHANGED_VERTEX_VALUES | CHANGED_SHADERS))
    {
        T_VERTEX_VALUES values;
        FillVertexValues(states, &values);
        const size_t used = offsetof(T_VERTEX_VALUES, textureMatrices) + program_->textureMatrices * sizeof values.textureMatrices[0];
        WriteBlock(BLOCK_VERTEX_VALUES, &values, used, sizeof values);
    }
    if (program_->lighting && changed & (CHANGED_LIGHTS | CHANGED_SHADERS))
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
    if (program_->vertexConstants && changed & (CHANGED_VERTEX_CONSTANTS | CHANGED_SHADERS))
        WriteConstants(BLOCK_VERTEX_CONSTANTS, states.vertexConstants, program_->vertexConstants);
    if (program_->fragmentConstants && changed & (CHANGED_FRAGMENT_CONSTANTS | CHANGED_SHADERS))
        WriteConstants(BLOCK_FRAGMENT_CONSTANTS, states.fragmentConstants, program_->fragmentConstants);
}

// Ready positions are only cut at the edges of the picture, not by depth.
void UseProgram(const T_GL_PROGRAM* program)
{
    glUseProgram(program->name);
    program->onScreen ? glEnable(GL_DEPTH_CLAMP) : glDisable(GL_DEPTH_CLAMP);
}

void cGlBackend::ApplyStates(T_DEVICE_STATES& states)
{
    uint32_t changed = std::exchange(states.changed, 0) | std::exchange(lost_, 0);
    if (changed == 0)
        return;
    if (changed & CHANGED_TARGETS)
        BindTargets(states);
    if (changed & (CHANGED_TEXTURES | CHANGED_SAMPLERS | CHANGED_TARGETS | CHANGED_SHADERS))
        textures_.Bind(states);
    if (changed & (CHANGED_SHADERS | CHANGED_TEXTURES | CHANGED_TARGETS))
    {
        const T_GL_PROGRAM* program = &shaders_.Find(states);
        if (program != program_ || changed & CHANGED_SHADERS)
            UseProgram(program);
        if (program != program_)
            changed |= CHANGED_SHADERS;
        program_ = program;
    }
    if (changed & CHANGED_RASTER)
        ApplyRaster(states);
    if (changed & (CHANGED_RASTER | CHANGED_TARGETS | CHANGED_SHADERS))
    {
        uint32_t masks[RENDER_TARGETS];
        for (uint32_t slot = 0; slot < RENDER_TARGETS; ++slot)
        {
            const uint32_t asked = states.render.values[static_cast<size_t>(RenderState::WriteMask0) + slot];
            masks[slot] = program_->targets >> slot & 1 ? asked & targets_.ChannelsOf(slot) : 0;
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
    input_.Bind(states, vertices, stride * 2, 0, (first + 1) * stride);
    glDrawArrays(GL_POINTS, 0, static_cast<GLsizei>(lines));
}

// Without a card, the other cores fill the shapes, and begin while this one still prepares the rest of the picture. They get the next part
// when they are done with the last: many small ones take longer, since each goes through the whole picture's memory.
void cGlBackend::FeedProcessor()
{
    constexpr uint32_t SMALLEST_PART = 30;
    if (!isSoftware_ || ++draws_ < SMALLEST_PART)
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
        input_.Bind(states, BufferOf(states.vertexBuffer), states.vertexStride, BufferOf(states.indexBuffer));
        const void* indexes = reinterpret_cast<const void*>(uintptr_t{call.firstIndex} * sizeof(uint16_t));
        glDrawElementsBaseVertex(mode, static_cast<GLsizei>(count), GL_UNSIGNED_SHORT, indexes, static_cast<GLint>(call.firstVertex));
        return;
    }

    GLuint   vertices = stream_.Name();
    uint32_t stride   = call.memory ? call.stride : states.vertexStride;
    uint32_t first    = call.firstVertex;
    if (!call.memory)
        vertices = BufferOf(states.vertexBuffer);
    else if (size_t{count} * stride <= cGlStream::BYTES)
        first = stream_.Write(call.memory, size_t{count} * stride, stride) / stride;
    else
        return;
    input_.Bind(states, vertices, stride, 0);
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
