// The OpenGL context on the main window. Made on the main thread, current on one thread at a time.
#pragma once

#include <SDL2/SDL_video.h>

#include <memory>
#include <string>

class cGlContext
{
public:
    // Null without a display or without OpenGL 4.5. The new context is current on the calling thread.
    static std::unique_ptr<cGlContext> Make();
    ~cGlContext();

    void        Bind();
    void        Unbind();
    bool        HasNewSize();       // the window, since this was last asked
    void        SetInterval(uint32_t interval);     // in screen refreshes
    void        Swap();
    std::string RendererName() const;

private:
    static std::unique_ptr<cGlContext> MakeInWindow();
    cGlContext(SDL_Window* window, SDL_GLContext context) : m_window(window), m_context(context) {}

    SDL_Window*     m_window;
    SDL_GLContext   m_context;
    int             m_width = 0, m_height = 0;      // of the window at the last picture
};

bool IsSoftwareRenderer();      // of the current context: there is no graphics card
