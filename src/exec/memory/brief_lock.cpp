#include "exec/memory/brief_lock.h"

static void RestProcessor()
{
#if defined(__x86_64__)
    __builtin_ia32_pause();
#endif
}

void cBriefLock::Wait()
{
    constexpr int LOOKS = 200;
    for (int i = 0; i < LOOKS; ++i)
    {
        RestProcessor();
        if (m_state.load(std::memory_order_relaxed) == OPEN && try_lock())
            return;
    }

    // From here on the lock counts as waited for, also when it is taken: somebody else may still sleep.
    while (m_state.exchange(WAITED_FOR, std::memory_order_acquire) != OPEN)
        m_state.wait(WAITED_FOR, std::memory_order_relaxed);
}
