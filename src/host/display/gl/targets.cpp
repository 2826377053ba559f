/*
 * Keeps the back buffer, the depth buffer and the last presented picture as textures, and caches
 * one framebuffer per combination of attachments. Bind turns the device's targets into
 * attachments, looks up or makes their framebuffer and binds it. With one sample a pixel,
 * TakePicture swaps the back buffer with the picture and leaves a mark; CompleteBack then copies
 * the picture back before something needs the old content. Cached framebuffers are found by
 * texture number, so they have to go when a texture does.
 */
#include "host/display/gl/targets.h"

#include <algorithm>
#include <utility>

#include "host/display/gl/formats.h"

namespace
{
GLuint MakeBuffer(GLenum storage, uint32_t width, uint32_t height, uint32_t samples)
{
    const GLsizei w = static_cast<GLsizei>(width), h = static_cast<GLsizei>(height);
    GLuint        texture;
    glCreateTextures(samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D, 1, &texture);
    if (samples > 1)
        glTextureStorage2DMultisample(texture, static_cast<GLsizei>(samples), storage, w, h, GL_TRUE);
    else
        glTextureStorage2D(texture, 1, storage, w, h);
    return texture;
}

// A part of the screen with one sample: pixels get into a back buffer with several, and out of it, through a blit.
class cPlainPart
{
public:
    cPlainPart(uint32_t format, const T_CARD_RECT& part)
        : m_part(part), m_pixels(MakeBuffer(FindGlFormat(format)->storage, part.w, part.h, 1))
    {
        glCreateFramebuffers(1, &m_framebuffer);
        glNamedFramebufferTexture(m_framebuffer, GL_COLOR_ATTACHMENT0, m_pixels, 0);
    }
    ~cPlainPart()
    {
        glDeleteFramebuffers(1, &m_framebuffer);
        glDeleteTextures(1, &m_pixels);
    }
    cPlainPart(const cPlainPart&) = delete;
    cPlainPart& operator=(const cPlainPart&) = delete;

    GLuint      Pixels() const { return m_pixels; }
    T_CARD_RECT Whole() const { return {0, 0, m_part.w, m_part.h}; }

    // What a pixel shows is the mean of its samples.
    void TakeFrom(GLuint screen) const { Blit(screen, m_part, m_framebuffer, Whole()); }
    void GiveTo(GLuint screen) const { Blit(m_framebuffer, Whole(), screen, m_part); }

private:
    static void Blit(GLuint source, const T_CARD_RECT& from, GLuint target, const T_CARD_RECT& to)
    {
        const auto at = [](uint32_t place) { return static_cast<GLint>(place); };
        // Both rectangles have the same size, which OpenGL demands when the source has several
        // samples.
        glBlitNamedFramebuffer(source, target, at(from.x), at(from.y), at(from.x + from.w), at(from.y + from.h),
                               at(to.x), at(to.y), at(to.x + to.w), at(to.y + to.h), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

    T_CARD_RECT m_part;
    GLuint      m_pixels, m_framebuffer;
};

// The X in these formats is a channel without meaning, so alpha is taken out of the mask; other
// formats keep the full mask.
uint32_t ChannelsIn(uint32_t format)
{
    return format == CARD_X8R8G8B8 || format == CARD_X1R5G5B5 || format == CARD_X4R4G4B4 ? WRITE_ALL & ~WRITE_ALPHA : WRITE_ALL;
}
}

cGlTargets::~cGlTargets()
{
    ReleaseScreen();
    glDeleteTextures(1, &m_textureDepth);
}

// Also drops the framebuffers made for textures, since they may hold the screen's depth buffer. At
// the first call the names are still 0, which OpenGL's delete functions ignore.
void cGlTargets::ReleaseScreen()
{
    for (const T_FRAMEBUFFER& framebuffer : m_framebuffers)
        glDeleteFramebuffers(1, &framebuffer.name);
    m_framebuffers.clear();
    const GLuint buffers[] = {m_back, m_depth, m_picture};
    glDeleteTextures(3, buffers);
    glDeleteFramebuffers(1, &m_pictureFramebuffer);
    m_back = m_depth = m_picture = m_pictureFramebuffer = 0;
    m_isBackOld = false;
}

void cGlTargets::MakeScreen(const T_DEVICE_PARAMETERS& parameters)
{
    ReleaseScreen();
    m_screen             = parameters;
    const GLenum storage = FindGlFormat(parameters.format)->storage;
    m_back               = MakeBuffer(storage, parameters.width, parameters.height, parameters.samples);
    m_picture            = MakeBuffer(storage, parameters.width, parameters.height, 1);
    // Without a depth format m_depth stays 0: the framebuffer gets no depth attachment and
    // clearing its depth does nothing.
    if (parameters.depthFormat)
        m_depth = MakeBuffer(FindGlFormat(parameters.depthFormat)->storage, parameters.width, parameters.height, parameters.samples);

    glCreateFramebuffers(1, &m_pictureFramebuffer);
    glNamedFramebufferTexture(m_pictureFramebuffer, GL_COLOR_ATTACHMENT0, m_picture, 0);
    // Draws into a single framebuffer: a software renderer would lose sight of an earlier one's part.
    const float black[] = {0, 0, 0, 1}, far = 1;
    glClearTexImage(m_picture, 0, GL_RGBA, GL_FLOAT, black);
    glClearNamedFramebufferfv(BackFramebuffer(), GL_COLOR, 0, black);
    glClearNamedFramebufferfv(BackFramebuffer(), GL_DEPTH, 0, &far);
}

cGlTargets::T_ATTACHMENT cGlTargets::Attach(const T_CARD_SURFACE& surface)
{
    if (surface.kind == SurfaceKind::BackBuffer)
        return {m_back, 0, -1};
    if (surface.kind != SurfaceKind::Texture)
        return {};
    T_CARD_TEXTURE* texture = surface.texture;
    const GLuint    name    = m_textures.Storage(texture);
    // Drawing into level 0 outdates the smaller levels; cGlTextures::Use makes them anew before
    // the texture is next read.
    texture->levelsStale |= surface.level == 0 && texture->info.usage & USAGE_AUTOMATIC_MIPS;
    return {name, static_cast<GLint>(surface.level), texture->info.cube ? static_cast<GLint>(surface.face) : -1};
}

// Textures share the screen's depth buffer as long as it covers them and has their single sample.
cGlTargets::T_ATTACHMENT cGlTargets::DepthFor(const T_DEVICE_STATES& states)
{
    if (states.depthTarget.kind != SurfaceKind::Depth)
        return Attach(states.depthTarget);
    const T_CARD_SURFACE& target = states.targets[0];
    if (target.kind != SurfaceKind::Texture)
        return {m_depth, 0, -1};
    // Each level halves the size down to 1: level 3 of a 256 by 4 texture is 32 by 1, as 4 >> 3
    // gives 0.
    const uint32_t width  = std::max(target.texture->info.width >> target.level, 1u);
    const uint32_t height = std::max(target.texture->info.height >> target.level, 1u);
    if (m_screen.samples <= 1 && width <= m_screen.width && height <= m_screen.height)
        return {m_depth, 0, -1};

    // Grows only, in each direction by itself: after 1024 by 256, a target of 512 by 512 makes it
    // 1024 by 512. A larger depth buffer does no harm, as drawing covers just the area that all
    // attachments share.
    if (width > m_textureDepthWidth || height > m_textureDepthHeight)
    {
        ReleaseFramebuffers(m_textureDepth);
        glDeleteTextures(1, &m_textureDepth);
        m_textureDepthWidth  = std::max(width, m_textureDepthWidth);
        m_textureDepthHeight = std::max(height, m_textureDepthHeight);
        m_textureDepth       = MakeBuffer(GL_DEPTH_COMPONENT24, m_textureDepthWidth, m_textureDepthHeight, 1);
    }
    return {m_textureDepth, 0, -1};
}

GLuint cGlTargets::FramebufferOf(const T_ATTACHMENTS& attachments)
{
    // Compares numbers, levels and layers. A deleted texture's number can come back for a new one,
    // which is why ReleaseFramebuffers has to remove its entries first.
    for (const T_FRAMEBUFFER& known : m_framebuffers)
        if (known.attachments == attachments)
            return known.name;

    GLuint name;
    GLenum outputs[RENDER_TARGETS] = {};
    glCreateFramebuffers(1, &name);
    for (uint32_t i = 0; i < attachments.size(); ++i)
    {
        const T_ATTACHMENT& part  = attachments[i];
        const GLenum        place = i < RENDER_TARGETS ? GL_COLOR_ATTACHMENT0 + i : GL_DEPTH_ATTACHMENT;
        // A cube attached as a whole would make a layered framebuffer, so its face is picked by
        // layer.
        if (part.texture && part.layer >= 0)
            glNamedFramebufferTextureLayer(name, place, part.texture, part.level, part.layer);
        else if (part.texture)
            glNamedFramebufferTexture(name, place, part.texture, part.level);
        if (part.texture && i < RENDER_TARGETS)
            outputs[i] = place;
    }
    // A new framebuffer sends only output 0 anywhere. Slots without a texture stay 0, which is
    // GL_NONE, and what shaders write there is dropped.
    glNamedFramebufferDrawBuffers(name, RENDER_TARGETS, outputs);
    m_framebuffers.push_back({attachments, name});
    return name;
}

GLuint cGlTargets::Bind(const T_DEVICE_STATES& states, bool isCleared)
{
    // Has to come before the first draw, or the late copy would cover it. While draws go to
    // textures the copy can wait.
    if (states.targets[0].kind == SurfaceKind::BackBuffer)
        CompleteBack(isCleared);
    T_ATTACHMENTS attachments{};
    for (uint32_t slot = 0; slot < RENDER_TARGETS; ++slot)
    {
        const T_CARD_SURFACE& target = states.targets[slot];
        attachments[slot]            = Attach(target);
        const uint32_t format        = target.kind == SurfaceKind::Texture ? target.texture->info.format : m_screen.format;
        m_channels[slot]             = attachments[slot].texture ? ChannelsIn(format) : 0;
    }
    attachments[RENDER_TARGETS] = DepthFor(states);
    const GLuint framebuffer    = FramebufferOf(attachments);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    return framebuffer;
}

GLuint cGlTargets::BackFramebuffer()
{
    return FramebufferOf({{{m_back, 0, -1}, {}, {}, {m_depth, 0, -1}}});
}

// The two change places, which costs nothing. With several samples a pixel they differ.
void cGlTargets::TakePicture()
{
    // The blit resolves the samples and leaves the back buffer as it is, so it isn't marked as
    // old.
    if (m_screen.samples > 1)
        return CopyScreen(BackFramebuffer(), m_pictureFramebuffer);
    // Needed when nothing was drawn since the last present. The back buffer then holds picture 1
    // and m_picture holds picture 2; swapping at once would show picture 1 again.
    CompleteBack();
    std::swap(m_back, m_picture);
    // This framebuffer still has the texture that just became the back buffer. The cached ones
    // need no change: BackFramebuffer searches by the new number.
    glNamedFramebufferTexture(m_pictureFramebuffer, GL_COLOR_ATTACHMENT0, m_picture, 0);
    m_isBackOld = true;
}

// The back buffer keeps its content over a present. Most pictures begin with a clear and don't need it.
void cGlTargets::CompleteBack(bool isCleared)
{
    if (std::exchange(m_isBackOld, false) && !isCleared)
        CopyScreen(m_pictureFramebuffer, BackFramebuffer());
}

void cGlTargets::CopyScreen(GLuint source, GLuint target) const
{
    const GLint w = static_cast<GLint>(m_screen.width), h = static_cast<GLint>(m_screen.height);
    glBlitNamedFramebuffer(source, target, 0, 0, w, h, 0, 0, w, h, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// False means that pixels was left untouched: the depth of a screen with several samples can't be
// read this way. Its colours go through a plain copy first, because OpenGL doesn't read
// multisample textures back directly.
bool cGlTargets::ReadScreen(SurfaceKind kind, const T_CARD_RECT& part, uint8_t* pixels)
{
    CompleteBack();
    if (kind == SurfaceKind::FrontBuffer)
        ReadGlPixels(m_picture, m_screen.format, 0, 0, part, pixels);
    else if (m_screen.samples > 1 && kind == SurfaceKind::BackBuffer)
    {
        const cPlainPart plain(m_screen.format, part);
        plain.TakeFrom(BackFramebuffer());
        ReadGlPixels(plain.Pixels(), m_screen.format, 0, 0, plain.Whole(), pixels);
    }
    else if (m_screen.samples > 1)
        return false;
    else if (kind == SurfaceKind::BackBuffer)
        ReadGlPixels(m_back, m_screen.format, 0, 0, part, pixels);
    else
        ReadGlPixels(m_depth, m_screen.depthFormat, 0, 0, part, pixels);
    return true;
}

void cGlTargets::WriteScreen(SurfaceKind kind, const T_CARD_RECT& part, const uint8_t* pixels)
{
    // Comes before the write, as a later copy of the picture would wipe out the new pixels. Front
    // buffer writes, and depth writes with several samples, are ignored.
    CompleteBack();
    if (m_screen.samples > 1 && kind == SurfaceKind::BackBuffer)
    {
        const cPlainPart plain(m_screen.format, part);
        WriteGlPixels(plain.Pixels(), m_screen.format, false, 0, 0, plain.Whole(), pixels);
        plain.GiveTo(BackFramebuffer());
    }
    else if (kind == SurfaceKind::BackBuffer)
        WriteGlPixels(m_back, m_screen.format, false, 0, 0, part, pixels);
    else if (m_screen.samples <= 1 && kind == SurfaceKind::Depth)
        WriteGlPixels(m_depth, m_screen.depthFormat, false, 0, 0, part, pixels);
}

void cGlTargets::ReleaseFramebuffers(GLuint texture)
{
    // The condition also deletes the OpenGL object; that works since std::erase_if asks once for
    // each element.
    std::erase_if(m_framebuffers, [texture](const T_FRAMEBUFFER& framebuffer) {
        const bool uses = std::any_of(framebuffer.attachments.begin(), framebuffer.attachments.end(),
                                      [texture](const T_ATTACHMENT& part) { return part.texture == texture; });
        if (uses)
            glDeleteFramebuffers(1, &framebuffer.name);
        return uses;
    });
}

void cGlTargets::Forget(T_CARD_TEXTURE* texture)
{
    // 0 also marks empty slots, so a texture without storage would match framebuffers that merely
    // lack a target.
    if (texture->number)
        ReleaseFramebuffers(texture->number);
}
