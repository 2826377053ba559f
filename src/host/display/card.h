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
        explicit operator bool() const { return isHeld_; }
        cCardBackend* operator->() const { return card_.backend_.get(); }

    private:
        cCard&  card_;
        bool    isHeld_;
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

    std::unique_ptr<cCardBackend>   backend_;

    std::mutex                      workGuard_;
    std::vector<Work>               work_;
    std::atomic<bool>               hasWork_ = false;

    std::mutex                      turnGuard_;
    std::condition_variable         turn_;
    std::deque<const void*>         asking_;                // threads, longest waiting first
    std::atomic<bool>               isAsked_     = false;
    std::atomic<const void*>        owner_       = nullptr; // the thread that has the card
    const void*                     sceneThread_ = nullptr; // owner's
    uint32_t                        calls_       = 0;       // owner's: nested uses
};
