/*
 * Brackets 3D drawing inside a gadget and keeps a copy of a view that stays the same. Show()
 * renders a changed view and calls it Settled; a second rendering with no Invalidate() between
 * captures it, and from then on the picture is merely copied. Invalidate() or another size leads
 * back to rendering.
 */
#include "tools/viewport/view_drawing.h"

#include <utility>

#include "intuition/window/regions.h"
#include "intuition/window/window.h"
#include "picasso/picasso.h"

cDrawing3D::cDrawing3D()
{
    GetClip(&m_clip);
    FlushDrawBuffers(nullptr, nullptr, true);
}

cDrawing3D::~cDrawing3D()
{
    SetDepthBufferMode(DEPTH_OFF);
    SetDefaultDrawingMode();
    FlushDrawBuffers(nullptr, nullptr, true);
    SetClip(m_clip.x0, m_clip.y0, m_clip.x1, m_clip.y1);
}

T_RPOS cDrawing3D::Visible(const T_RPOS& area) const
{
    const T_RPOS clip = {m_clip.x0, m_clip.y0, static_cast<int16_t>(m_clip.x1 - m_clip.x0), static_cast<int16_t>(m_clip.y1 - m_clip.y0)};
    T_RPOS       visible;
    return IntersectRectangles(&area, &clip, &visible) ? visible : T_RPOS{};
}

// --- The cache

bool cCachedView::Serves(const T_RPOS& area) const
{
    const bool hasMoved = area.x != m_area.x || area.y != m_area.y;
    // A cut picture lacks the pixels that lay outside the screen, so it can't be used at another
    // place.
    return m_state == State::Captured && area.w == m_area.w && area.h == m_area.h && !(m_isCut && hasMoved);
}

void cCachedView::Capture(const T_RPOS& area)
{
    T_RPOS onScreen = area;
    ClipRectangleToScreen(&onScreen);
    m_isCut = onScreen.w != area.w || onScreen.h != area.h;
    m_area = area;
    // If either call fails, the state stays Settled, and the next Show() renders and tries again.
    if (AllocRaster(&m_picture, MODE_SCREEN, area.w, area.h) && ReadRaster(&m_picture, area.x, area.y, BUFFER_BACK))
        m_state = State::Captured;
}

void cCachedView::Show(const t_Window* window, const T_RPOS& area, const std::function<void()>& render)
{
    if (area.w <= 0 || area.h <= 0)
        return;

    if (Serves(area))
    {
        const cDrawing3D below;     // rasters come last in a flush: it must not cover what follows
        for (const T_RPOS& region : window->visible)
            if (T_RPOS piece; IntersectRectangles(&region, &area, &piece))
                WriteRasterClip(&m_picture, area.x, area.y, &piece);
        return;
    }

    const bool isSettled = std::exchange(m_state, State::Settled) == State::Settled;
    {
        const cDrawing3D drawing;
        render();
    }
    // Tested again because render() can call Invalidate(), and an outdated picture must not be
    // captured.
    if (isSettled && m_state == State::Settled)
        Capture(area);
}
