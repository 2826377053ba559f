/*
 * Creates, binds and presents the OpenGL context of the host window through SDL. Make tries once
 * as things stand and a second time if LeaveDrawingToProcessor returns true.
 */
#include "host/display/gl/context.h"

#include <epoxy/gl.h>
#include <string_view>

#include "host/window/window.h"

constexpr int NEEDED_VERSION = 45;

std::unique_ptr<cGlContext> cGlContext::Make()
{
    std::unique_ptr<cGlContext> made = MakeInWindow();
    if (!made && LeaveDrawingToProcessor())
        made = MakeInWindow();
    return made;
}

std::unique_ptr<cGlContext> cGlContext::MakeInWindow()
{
    SDL_Window* window = static_cast<SDL_Window*>(GetHostWindowHandle());
    if (!window || !(SDL_GetWindowFlags(window) & SDL_WINDOW_OPENGL))
        return nullptr;
    SDL_GLContext context = SDL_GL_CreateContext(window);
    if (!context)
        return nullptr;
    // Owned before the version is asked, so that a context that is too old is deleted on the way
    // out. The question needs a current context, which SDL_GL_CreateContext has just provided.
    std::unique_ptr<cGlContext> made(new cGlContext(window, context));
    return epoxy_gl_version() >= NEEDED_VERSION ? std::move(made) : nullptr;
}

cGlContext::~cGlContext()
{
    SDL_GL_DeleteContext(m_context);
}

void cGlContext::Bind()
{
    SDL_GL_MakeCurrent(m_window, m_context);
}

void cGlContext::Unbind()
{
    SDL_GL_MakeCurrent(m_window, nullptr);
}

bool cGlContext::HasNewSize()
{
    int width, height;
    SDL_GetWindowSize(m_window, &width, &height);
    // The stored size starts at 0 x 0, so the first call reports a new size for a window that has
    // one.
    const bool isNew = width != m_width || height != m_height;
    m_width          = width;
    m_height         = height;
    return isNew;
}

void cGlContext::SetInterval(uint32_t interval)
{
    SDL_GL_SetSwapInterval(static_cast<int>(interval));
}

void cGlContext::Swap()
{
    SDL_GL_SwapWindow(m_window);
}

std::string cGlContext::RendererName() const
{
    return reinterpret_cast<const char*>(glGetString(GL_RENDERER));
}

bool IsSoftwareRenderer()
{
    // glGetString answers for the context current on the calling thread, so one must be bound
    // first.
    const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}
