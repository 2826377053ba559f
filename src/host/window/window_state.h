// What the files of the window area share.
#pragma once

#include <SDL2/SDL_video.h>

#include <atomic>

#include "host/window/window.h"

struct T_HOST_WINDOW_STATE
{
    SDL_Window*             window;             // null without a display
    std::atomic<int32_t>    width, height;      // of the picture
    std::atomic<int32_t>    cursorX, cursorY;   // in the picture
    std::atomic<bool>       numLock;
};
extern T_HOST_WINDOW_STATE WindowState;

void RunQueuedWindowCalls();
void EndInOrderWhenDisplayIsLost();
bool IsWindowThread();
void TakeKeyboardBack();        // from a box that was over the window

// Positions in the window to those in the picture and back.
void WindowToPicture(int32_t* x, int32_t* y);
void PictureToWindow(int32_t* x, int32_t* y);

// A box that a person can answer, on top of the window.
void InstallMessageBox();
