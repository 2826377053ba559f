// The 2D layer in a window that nobody sees. Stands on a cExecScope.
#pragma once

#include "host/window/window.h"
#include "picasso/display/device.h"
#include "picasso/picasso.h"
#include "support/exec_scope.h"

class cScreenScope
{
public:
    // Without a mode such as "640x480x32" the display stays closed, for the interface to open.
    explicit cScreenScope(DisplayBackend backend, const char* mode = nullptr)
    {
        DeviceBackend = backend;
        OpenHostWindow("test");
        InitPicasso(GetHostWindowHandle());
        InitImageFormats();
        if (mode)
            Open(mode);
    }

    ~cScreenScope()
    {
        KillPicasso();
        CloseHostWindow();
        DeviceBackend = DisplayBackend::Automatic;
    }

    cScreenScope(const cScreenScope&) = delete;
    cScreenScope& operator=(const cScreenScope&) = delete;

    static void Open(const char* mode)
    {
        OpenDisplay(FindScreenModeIndex(mode, 0, 0), true, 0, 0, 0, 0);
        SetClip(0, 0, _PicassoBase->x1, _PicassoBase->y1);
    }
};
