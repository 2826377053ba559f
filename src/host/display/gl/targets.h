// What is drawn into: the screen's own buffers, textures, and the framebuffers made of them.
#pragma once

#include <epoxy/gl.h>

#include <array>
#include <vector>

#include "host/display/backend.h"
#include "host/display/gl/textures.h"

class cGlTargets
{
public:
    explicit cGlTargets(cGlTextures& textures) : m_textures(textures) {}
    ~cGlTargets();

    void MakeScreen(const T_DEVICE_PARAMETERS& parameters);

    // Binds a framebuffer for the device's targets. What they hold need not be there when all of it is about to be cleared.
    GLuint   Bind(const T_DEVICE_STATES& states, bool isCleared = false);
    uint32_t ChannelsOf(uint32_t slot) const { return m_channels[slot]; }   // T_WRITE_MASK that the target has; 0 without one

    // The picture as it was last presented. Taking makes the back buffer's content the picture.
    void     TakePicture();
    GLuint   Picture() const { return m_picture; }
    GLuint   PictureFramebuffer() const { return m_pictureFramebuffer; }

    bool     ReadScreen(SurfaceKind kind, const T_CARD_RECT& part, uint8_t* pixels);
    void     WriteScreen(SurfaceKind kind, const T_CARD_RECT& part, const uint8_t* pixels);
    void     Forget(T_CARD_TEXTURE* texture);

private:
    struct T_ATTACHMENT
    {
        GLuint  texture;
        GLint   level, layer;       // layer -1: the whole texture
        bool    operator==(const T_ATTACHMENT&) const = default;
    };
    using T_ATTACHMENTS = std::array<T_ATTACHMENT, RENDER_TARGETS + 1>;     // the depth buffer last
    struct T_FRAMEBUFFER
    {
        T_ATTACHMENTS   attachments;
        GLuint          name;
    };

    T_ATTACHMENT    Attach(const T_CARD_SURFACE& surface);
    T_ATTACHMENT    DepthFor(const T_DEVICE_STATES& states);
    GLuint          FramebufferOf(const T_ATTACHMENTS& attachments);
    GLuint          BackFramebuffer();
    void            CompleteBack(bool isCleared = false);
    void            CopyScreen(GLuint source, GLuint target) const;
    void            ReleaseScreen();
    void            ReleaseFramebuffers(GLuint texture);

    cGlTextures&                m_textures;
    T_DEVICE_PARAMETERS         m_screen{};
    GLuint                      m_back = 0, m_depth = 0;
    GLuint                      m_picture = 0, m_pictureFramebuffer = 0;
    bool                        m_isBackOld = false;        // it holds an older picture; the one that belongs there is m_picture
    GLuint                      m_textureDepth = 0;         // for textures that the screen's depth buffer doesn't fit
    uint32_t                    m_textureDepthWidth = 0, m_textureDepthHeight = 0;
    std::vector<T_FRAMEBUFFER>  m_framebuffers;
    uint32_t                    m_channels[RENDER_TARGETS] = {};
};
