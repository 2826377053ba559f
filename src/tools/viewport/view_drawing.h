// Drawing in 3D inside a gadget, and not drawing the same picture again.
#pragma once

#include <functional>

#include "exec/core/types.h"
#include "picasso/raster/raster.h"

struct t_Window;

// While it lives, 3D may be drawn from a gadget's display function: what the window has queued so far lies below it, and
// what comes afterwards finds the clip and the depth buffer as they were.
class cDrawing3D
{
public:
    cDrawing3D();
    ~cDrawing3D();
    cDrawing3D(const cDrawing3D&) = delete;
    cDrawing3D& operator=(const cDrawing3D&) = delete;

    T_RPOS Visible(const T_RPOS& area) const;       // what the clip leaves of it

private:
    T_RECT m_clip;
};

// A picture that is rendered only when it has changed. Reading it back is slow, so that waits for the first frame in
// which it stays the same: a view that is being turned never pays for it.
class cCachedView
{
public:
    cCachedView() = default;
    ~cCachedView() { FreeRaster(&m_picture); }
    cCachedView(const cCachedView&) = delete;
    cCachedView& operator=(const cCachedView&) = delete;

    void Invalidate() { m_state = State::Changed; }

    // From a gadget's display function. The render function runs inside a cDrawing3D.
    void Show(const t_Window* window, const T_RPOS& area, const std::function<void()>& render);

private:
    enum class State { Changed, Settled, Captured };

    bool Serves(const T_RPOS& area) const;
    void Capture(const T_RPOS& area);

    T_RASTER m_picture = {};
    T_RPOS   m_area = {};               // where it was captured
    bool     m_isCut = false;           // a part of it lay outside the screen then
    State    m_state = State::Changed;
};
