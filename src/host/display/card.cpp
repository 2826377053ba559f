#include "host/display/card.h"

#include <algorithm>
#include <chrono>
#include <shared_mutex>
#include <utility>

#include "host/threads/threads.h"
#include "host/window/window.h"

namespace
{
// Longer than any scene. A thread that keeps the card while it waits for something unknown to us mustn't stop the others.
constexpr std::chrono::seconds LONGEST_WAIT{10};

// The card that a thread of this process may hold.
std::atomic<cCard*> theCard;
std::shared_mutex   cardsEnd;       // any thread may be about to wait, or to end, just when the card goes

const void* ThisThread()
{
    static thread_local char mark;
    return &mark;
}
}

cCard::cCard(std::unique_ptr<cCardBackend> backend) : backend_(std::move(backend))
{
    theCard = this;
    SetHostWaitFunction(GiveUpBeforeWait);
}

cCard::~cCard()
{
    SetHostWaitFunction(nullptr);
    if (Take())
        DoWork();
    if (IsDisplayLost())
        backend_.release();     // the graphics library would ask the display's server
    backend_.reset();
    const std::lock_guard guard(cardsEnd);
    theCard = nullptr;
}

void cCard::Later(Work work)
{
    const std::lock_guard guard(workGuard_);
    work_.push_back(std::move(work));
    hasWork_ = true;
}

void cCard::DoWork()
{
    std::vector<Work> work;
    {
        const std::lock_guard guard(workGuard_);
        work.swap(work_);
        hasWork_ = false;
    }
    for (Work& step : work)
        step(*backend_);
}

bool cCard::IsMine() const
{
    return owner_.load(std::memory_order_relaxed) == ThisThread();
}

bool cCard::Take()
{
    if (IsDisplayLost())
        return false;
    const void* self = ThisThread();
    if (!IsMine())
    {
        std::unique_lock guard(turnGuard_);
        if (!owner_)
            owner_ = self;
        else
        {
            asking_.push_back(self);
            isAsked_ = true;
            if (!turn_.wait_for(guard, LONGEST_WAIT, [&] { return owner_ == self; }))
            {
                std::erase(asking_, self);
                isAsked_ = !asking_.empty();
                return false;
            }
        }
        guard.unlock();
        if (IsDisplayLost())
        {
            GiveUp();
            return false;
        }
        backend_->Bind();
    }
    ++calls_;
    return true;
}

void cCard::Leave()
{
    if (--calls_ == 0 && isAsked_.load(std::memory_order_relaxed) && sceneThread_ != ThisThread())
        GiveUp();
}

// Hands the card to the thread that has waited longest, so that a busy thread can't keep taking it back.
void cCard::GiveUp()
{
    if (!IsDisplayLost())
        backend_->Unbind();
    const std::lock_guard guard(turnGuard_);
    const void*           next = nullptr;
    if (!asking_.empty())
    {
        next = asking_.front();
        asking_.pop_front();
    }
    isAsked_ = !asking_.empty();
    owner_   = next;
    turn_.notify_all();
}

void cCard::GiveUpBeforeWait()
{
    const std::shared_lock guard(cardsEnd);
    cCard*                 card = theCard;
    if (card && card->IsMine() && card->calls_ == 0)
        card->GiveUp();
}

void cCard::BeginScene()
{
    sceneThread_ = ThisThread();
}

void cCard::EndScene()
{
    sceneThread_ = nullptr;
}

cCard::cUse::cUse(cCard& card) : card_(card), isHeld_(card.Take())
{
    if (isHeld_ && card_.hasWork_.load(std::memory_order_acquire))
        card_.DoWork();
}

cCard::cUse::~cUse()
{
    if (isHeld_)
        card_.Leave();
}
