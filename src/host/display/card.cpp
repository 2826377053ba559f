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

cCard::cCard(std::unique_ptr<cCardBackend> backend) : m_backend(std::move(backend))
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
        m_backend.release();    // the graphics library would ask the display's server
    m_backend.reset();
    const std::lock_guard guard(cardsEnd);
    theCard = nullptr;
}

void cCard::Later(Work work)
{
    const std::lock_guard guard(m_workGuard);
    m_work.push_back(std::move(work));
    m_hasWork = true;
}

void cCard::DoWork()
{
    std::vector<Work> work;
    {
        const std::lock_guard guard(m_workGuard);
        work.swap(m_work);
        m_hasWork = false;
    }
    for (Work& step : work)
        step(*m_backend);
}

bool cCard::IsMine() const
{
    return m_owner.load(std::memory_order_relaxed) == ThisThread();
}

bool cCard::Take()
{
    if (IsDisplayLost())
        return false;
    const void* self = ThisThread();
    if (!IsMine())
    {
        std::unique_lock guard(m_turnGuard);
        if (!m_owner)
            m_owner = self;
        else
        {
            m_asking.push_back(self);
            m_isAsked = true;
            if (!m_turn.wait_for(guard, LONGEST_WAIT, [&] { return m_owner == self; }))
            {
                std::erase(m_asking, self);
                m_isAsked = !m_asking.empty();
                return false;
            }
        }
        guard.unlock();
        if (IsDisplayLost())
        {
            GiveUp();
            return false;
        }
        m_backend->Bind();
    }
    ++m_calls;
    return true;
}

void cCard::Leave()
{
    if (--m_calls == 0 && m_isAsked.load(std::memory_order_relaxed) && m_sceneThread != ThisThread())
        GiveUp();
}

// Hands the card to the thread that has waited longest, so that a busy thread can't keep taking it back.
void cCard::GiveUp()
{
    if (!IsDisplayLost())
        m_backend->Unbind();
    const std::lock_guard guard(m_turnGuard);
    const void*           next = nullptr;
    if (!m_asking.empty())
    {
        next = m_asking.front();
        m_asking.pop_front();
    }
    m_isAsked = !m_asking.empty();
    m_owner   = next;
    m_turn.notify_all();
}

void cCard::GiveUpBeforeWait()
{
    const std::shared_lock guard(cardsEnd);
    cCard*                 card = theCard;
    if (card && card->IsMine() && card->m_calls == 0)
        card->GiveUp();
}

void cCard::BeginScene()
{
    m_sceneThread = ThisThread();
}

void cCard::EndScene()
{
    m_sceneThread = nullptr;
}

cCard::cUse::cUse(cCard& card) : m_card(card), m_isHeld(card.Take())
{
    if (m_isHeld && m_card.m_hasWork.load(std::memory_order_acquire))
        m_card.DoWork();
}

cCard::cUse::~cUse()
{
    if (m_isHeld)
        m_card.Leave();
}
