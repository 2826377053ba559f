/*
 * Builds a fid_filter inside a vector of doubles, so that the entries under construction can be
 * read through Get() at any time. Add and Append both leave an end entry in the last word, which
 * the walks over the entries need in order to stop.
 */
#include "vuzivov/filter/filter_list.h"

#include <cmath>
#include <cstring>

#include "exec/memory/memory.h"

static_assert(sizeof(fid_filter) == sizeof(double));

void cFilterList::Add(int16_t kind, int16_t constants, std::span<const double> values)
{
    // The head overwrites the old end word and a new one follows the values: three values turn an
    // empty list of one word into five.
    const fid_filter head = {kind, constants, static_cast<int32_t>(values.size())};
    memcpy(&m_words.back(), &head, sizeof head);
    m_words.insert(m_words.end(), values.begin(), values.end());
    m_words.push_back(0.0);
}

void cFilterList::Add(int16_t kind, int16_t constants, std::initializer_list<double> values)
{
    Add(kind, constants, std::span(values.begin(), values.size()));
}

void cFilterList::Append(const cFilterList& other)
{
    // The other list brings its own end word.
    m_words.pop_back();
    m_words.insert(m_words.end(), other.m_words.begin(), other.m_words.end());
}

fid_filter* cFilterList::Copy() const
{
    const size_t size = m_words.size() * sizeof(double);
    auto* copy = static_cast<fid_filter*>(AllocMem(size));
    if (copy)
        memcpy(static_cast<void*>(copy), m_words.data(), size);
    else
        fid_error("Out of memory");
    return copy;
}

bool cFilterList::IsSound() const
{
    for (const fid_filter* entry = Get(); entry->kind != FID_END; entry = entry->Next())
    {
        for (int32_t i = 0; i < entry->count; ++i)
            if (!std::isfinite(entry->Values()[i]))
                return false;
        if (entry->kind == FID_IIR && entry->Values()[0] == 0.0)
            return false;
    }
    return true;
}
