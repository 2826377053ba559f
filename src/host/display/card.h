// The card behind its queue. A graphics context serves one thread at a time: a thread that draws takes it along, gives it up
// when another asks (after its scene), and before it sleeps or waits. Threads that only load never ask: they leave their work
// for the next one that has the card.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "host/display/backend.h"

class cCard
{
public:
    explicit cCard(std::unique_ptr<cCardBackend> backend);
    ~cCard();

    using Work = std::function<void(cCardBackend& card)>;
    void Later(Work work);              // from any thread; done in order

    // Holds the card for the calling thread while it lives. Null when nobody gave it up in time: the call is then left out.
    class cUse
    {
    public:
        explicit cUse(cCard& card);
        ~cUse();
        explicit operator bool() const { return m_isHeld; }
        cCardBackend* operator->() const { return m_card.m_backend.get(); }

    private:
        cCard&  m_card;
        bool    m_isHeld;
    };

    bool IsMine() const;                // the calling thread has the card
    void BeginScene();
    void EndScene();

private:
    bool Take();
    void Leave();
    void GiveUp();
    void DoWork();
    static void GiveUpBeforeWait();

    std::unique_ptr<cCardBackend>   m_backend;

    std::mutex                      m_workGuard;
    std::vector<Work>               m_work;
    std::atomic<bool>               m_hasWork = false;

    std::mutex                      m_turnGuard;
    std::condition_variable         m_turn;
    std::deque<const void*>         m_asking;                   // threads, longest waiting first
    std::atomic<bool>               m_isAsked     = false;
    std::atomic<const void*>        m_owner       = nullptr;    // the thread that has the card
    const void*                     m_sceneThread = nullptr;    // owner's
    uint32_t                        m_calls       = 0;          // owner's: nested uses
};
