// The 2D layer on a screen of its own that nobody sees, in a small window mode.
#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "exec/exec_base.h"
#include "exec/main_thread.h"
#include "exec/memory.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "host/window/window.h"
#include "picasso/device.h"
#include "picasso/picasso.h"

class cPicassoTest : public testing::Test
{
protected:
    explicit cPicassoTest(DisplayBackend backend = DisplayBackend::Card)
    {
        s_boxes.clear();
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { s_boxes.push_back(text); return MessageAnswer::Cancel; });
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder / "System/Resources/Fonts");

        T_EXEC_INIT options = {};
        snprintf(options.systemPath, sizeof(options.systemPath), "%s\\", ToEnginePath(m_folder.c_str()).c_str());
        options.mainMemory = 256 << 20;
        options.debugMemory = 1 << 20;
        options.memoryFlags = MEM_THREAD_SAFE;
        EXPECT_TRUE(InitExec(&options));
        MainLoop.starting = 1;

        DeviceBackend = backend;
        OpenHostWindow("test");
        EXPECT_TRUE(InitPicasso(GetHostWindowHandle()));
        OpenDisplay(FindScreenModeIndex("640x480x32", 0, 0), true, 0, 0, 0, 0);
        SetClip(0, 0, 640, 480);
    }

    ~cPicassoTest() override
    {
        KillPicasso();
        CloseHostWindow();
        DeviceBackend = DisplayBackend::Automatic;
        KillExec();
        SetMessageBoxFunction(nullptr);
        std::filesystem::remove_all(m_folder);
    }

    // Draws what the function queues on a black screen.
    template <class Function>
    void Draw(Function function)
    {
        ClearScreen(COLOUR_BLACK);
        ASSERT_TRUE(BeginScene());
        function();
        FlushDrawBuffers(nullptr, nullptr, true);
        EndScene();
    }

    // A pixel of the back buffer without its alpha.
    static uint32_t PixelAt(int32_t x, int32_t y)
    {
        uint32_t colour = 0;
        EXPECT_TRUE(ReadRegion(&colour, x, y, 1, 1, BUFFER_BACK));
        return colour & 0xFFFFFF;
    }

    const std::filesystem::path m_folder = std::filesystem::current_path() / "picasso";

    inline static std::vector<std::string> s_boxes;     // texts of the message boxes shown
};
