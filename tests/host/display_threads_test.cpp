#include <dlfcn.h>
#include <pthread.h>

#include <atomic>
#include <cerrno>

#include "display_scene.h"
#include "host/threads/threads.h"

// Threads draw in turns, as a lock of the program orders, while others load.
class DisplayThreads : public DisplayScene
{
protected:
    static constexpr uint32_t ROUNDS = 40;

    void SetUp() override
    {
        DisplayScene::SetUp();
        drawing = CreateHostMutex("");
    }
    void TearDown() override
    {
        DestroyHostMutex(drawing);
        DisplayScene::TearDown();
    }
    T_HOST_THREAD* Start(uint32_t (*entry)(void*)) { return StartHostThread(entry, this, 0, 0); }
    static void    Finish(T_HOST_THREAD* thread)
    {
        EXPECT_TRUE(JoinHostThread(thread, 60'000));
        ReleaseHostThread(thread);
    }

    // Each round fills the screen and reads it back. Nobody else may come between.
    static uint32_t DrawRounds(void* scene)
    {
        auto* self = static_cast<DisplayThreads*>(scene);
        for (uint32_t i = 0; i < ROUNDS; ++i)
        {
            const uint32_t colour = 0xFF000000 | ++self->colours;
            LockHostMutex(self->drawing, 60'000, nullptr);
            self->device->BeginScene();
            self->Fill(colour);
            self->device->EndScene();
            self->wrong += self->Pixel(7, 7) != colour;
            UnlockHostMutex(self->drawing);
            if (i % 8 == 0)
                HostSleep(1);
        }
        return 0;
    }

    // Makes textures, looks at some again, releases them.
    static uint32_t LoadRounds(void* scene)
    {
        auto* self = static_cast<DisplayThreads*>(scene);
        for (uint32_t i = 0; i < ROUNDS; ++i)
        {
            T_CARD_TEXTURE* texture = self->Texture(2, 1, {RED + i, GREEN});
            if (i % 8 == 0)
                self->wrong += self->Pixel(0, 0, {SurfaceKind::Texture, texture, 0, 0}) != RED + i;
            self->device->ReleaseTexture(texture);
        }
        return 0;
    }

    T_HOST_MUTEX*           drawing;
    std::atomic<uint32_t>   colours = 0, wrong = 0;
};

TEST_F(DisplayThreads, FourDrawAndLoadWithoutLockingUp)
{
    T_HOST_THREAD* threads[] = {Start(DrawRounds), Start(DrawRounds), Start(LoadRounds), Start(LoadRounds)};
    for (T_HOST_THREAD* thread : threads)
        Finish(thread);
    EXPECT_EQ(wrong, 0u);
    Fill(BLUE);
    EXPECT_EQ(Pixel(1, 1), BLUE);
}

// A thread that waits in the middle of its scene for a lock leaves the card to the one that has the lock.
TEST_F(DisplayThreads, AWaitingThreadGivesTheCardAway)
{
    LockHostMutex(drawing, 1000, nullptr);
    device->BeginScene();
    Fill(RED);
    T_HOST_THREAD* other = Start([](void* scene) -> uint32_t {
        auto* self = static_cast<DisplayThreads*>(scene);
        self->Quad(0, 0, 5, 5, GREEN);
        return 0;
    });
    Finish(other);          // waits with the scene still open
    EXPECT_EQ(Pixel(2, 2), GREEN);
    EXPECT_EQ(Pixel(9, 9), RED);
    device->EndScene();
    UnlockHostMutex(drawing);
}

// What the software renderer's threads lock and free. On a busy machine they are stopped anywhere, also while they unlock. The thread
// checker has functions of its own in place of these.
#ifndef __SANITIZE_THREAD__
static std::atomic<pthread_t> drawer;       // while the others are slow
static std::atomic<uint32_t>  destroyedInUse;

using T_MUTEX_FUNCTION = int (*)(pthread_mutex_t*);

extern "C" int pthread_mutex_unlock(pthread_mutex_t* mutex) noexcept
{
    static const auto next = reinterpret_cast<T_MUTEX_FUNCTION>(dlsym(RTLD_NEXT, "pthread_mutex_unlock"));
    if (drawer && drawer != pthread_self())
        HostSleepMicro(200);
    return next(mutex);
}

extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept
{
    static const auto next   = reinterpret_cast<T_MUTEX_FUNCTION>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    const int         result = next(mutex);
    destroyedInUse += drawer && result == EBUSY;
    return result;
}

TEST_F(DisplayThreads, TheRenderersThreadsAreDoneWithWhatItFrees)
{
    T_CARD_TEXTURE* texture = Target(16);
    for (uint32_t round = 0; round < 20; ++round)
    {
        drawer = pthread_self();
        DisplayScene::SetUp();
        for (uint32_t i = 0; i < 60; ++i)
        {
            device->SetRenderTarget(0, i % 2 ? BACK_BUFFER : T_CARD_SURFACE{SurfaceKind::Texture, texture, 0, 0});
            Quad(0, 0, 5, 5, GREEN);
            HostSleepMicro(100);
        }
        drawer = 0;
        Pixel(0, 0);        // when all are done
    }
    EXPECT_EQ(destroyedInUse, 0u);
    device->ReleaseTexture(texture);
}
#endif
