// The display task draws while another task loads and the main thread resets a lost device.
#include "picasso_context.h"

#include <atomic>
#include <functional>

#include "host/threads/threads.h"

namespace
{
// Runs three threads against the display code at once: one draws and swaps, one loads textures,
// and the main thread serves requests in between. The two tasks share an atomic counter of running
// tasks, by which the main loop knows when to stop. Both are joined before the number of drawn
// frames is read.
class cPicassoThreadsTest : public cPicassoTest
{
};

// Host threads give the card back when they end.
T_HOST_THREAD* Start(std::function<void()>* task)
{
    const auto entry = [](void* function) -> uint32_t { (*static_cast<std::function<void()>*>(function))(); return 0; };
    return StartHostThread(entry, task, 0, 0);
}

// A texture of its own, sent to the card and given back, as a loading task does it.
void LoadTextures(int count)
{
    std::vector<uint32_t> pixels(32 * 32, 0xFFFFFFFF);
    for (int i = 0; i < count; ++i)
    {
        T_TEXTURE texture = {};
        texture.width = texture.height = 32;
        texture.mode = MODE_ARGB_8888;
        texture.levelCount = 1;
        texture.data = reinterpret_cast<uint8_t*>(pixels.data());
        texture.dataSize = uint32_t(pixels.size() * sizeof(uint32_t));
        texture.card = DownloadTexture(&texture);
        EXPECT_TRUE(HasCardTexture(texture.card));
        UploadTextureLevels(&texture);
        EXPECT_TRUE(ReadTextureToRaster(&texture));
        ReleaseCardTexture(texture.dataSize, texture.card);
    }
}

TEST_F(cPicassoThreadsTest, DrawLoadAndResetSideBySide)
{
    constexpr int    FRAMES = 60;
    std::atomic<int> tasksLeft = 2;
    MainLoop.starting = 0;

    // Only the display task writes this plain int, and the main thread reads it after the join, so
    // it needs no atomic.
    int                   drawn = 0;
    // Start passes on only a pointer to this function, so it must live until its thread has been
    // joined.
    std::function<void()> display = [&]
    {
        for (int frame = 0; frame < FRAMES; ++frame)
        {
            if (_PicassoBase->skipDrawing && !ValidateDisplayDevice(0, true))
                continue;
            Draw([] { DrawRectangle(0, 0, 10, 10, 0xFFFFFFFF); });
            drawn += PixelAt(5, 5) == 0xFFFFFF;
            // The loss comes after frame 20 has been counted. Its swap then fails, two later
            // frames are skipped at the top of the loop, and 60 - 2 = 58 remain.
            if (frame == 20)
                Device().Lose(2);
            if (!SwapScreenBuffers())
                ValidateDisplayDevice(0, false);
        }
        --tasksLeft;
    };
    std::function<void()> loader = [&]
    {
        LoadTextures(50);
        --tasksLeft;
    };
    T_HOST_THREAD* threads[] = {Start(&display), Start(&loader)};

    while (tasksLeft)
    {
        ServeMainThreadRequests();
        ESleep(1);
    }
    for (T_HOST_THREAD* thread : threads)
    {
        EXPECT_TRUE(JoinHostThread(thread, 1000));
        ReleaseHostThread(thread);
    }
    MainLoop.starting = 1;
    EXPECT_EQ(drawn, FRAMES - 2) << "two frames were spent on a device that stayed lost";
    EXPECT_EQ(_PicassoBase->displayState, DISPLAY_READY);
}
}
