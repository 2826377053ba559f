// A value on its way from the task that writes it to the task that shows it. The reader gets the newest one, whole.
#pragma once

#include <mutex>

template <class T>
class cHandOver
{
public:
    void Put(const T& value)
    {
        const std::lock_guard lock(m_lock);
        m_value = value;
    }

    T Get() const
    {
        const std::lock_guard lock(m_lock);
        return m_value;
    }

private:
    mutable std::mutex m_lock;
    T                  m_value{};
};
