#include "server/launch_manager/catalogue.h"

#include <numeric>

#include "exec/core/text.h"

namespace
{
template <class T>
bool AddWithin(std::vector<T>& list, const T& item, uint32_t limit)
{
    if (list.size() >= limit)
        return false;
    list.push_back(item);
    return true;
}

uint32_t PositionOf(const auto& list, auto matches)
{
    for (uint32_t position = 0; position < list.size(); ++position)
        if (matches(list[position].name))
            return position;
    return NO_POSITION;
}
}

uint32_t TotalSeconds(const T_SECONDS_BY_TYPE& seconds)
{
    return std::accumulate(seconds.begin(), seconds.end(), 0u);
}

bool T_CATALOGUE::AddSimulatorType(const cSimulatorType& type)
{
    return AddWithin(simulatorTypes, type, MAX_SIMULATOR_TYPES);
}

bool T_CATALOGUE::AddSessionType(const cSessionType& formula)
{
    return AddWithin(sessionTypes, formula, MAX_SESSION_TYPES);
}

bool T_CATALOGUE::AddCabinet(const cCabinet& cabinet)
{
    return AddWithin(cabinets, cabinet, MAX_CABINETS);
}

uint32_t T_CATALOGUE::FindCabinetByName(const std::string& name) const
{
    return PositionOf(cabinets, [&](const std::string& stored) { return SameName(stored, name); });
}

uint32_t T_CATALOGUE::FindSimulatorTypeByName(const std::string& name) const
{
    return PositionOf(simulatorTypes, [&](const std::string& stored) { return SameName(stored, name.substr(0, stored.size())); });
}

cSimulatorType T_CATALOGUE::TypeAt(uint32_t position) const
{
    return position < simulatorTypes.size() ? simulatorTypes[position] : cSimulatorType{};
}

std::vector<const cNamedItem*> EnabledItems(const T_NAMED_ITEMS& items)
{
    std::vector<const cNamedItem*> enabled;
    for (const cNamedItem& item : items)
        if (item.enabled)
            enabled.push_back(&item);
    return enabled;
}

bool SameName(const std::string& a, const std::string& b)
{
    return CompareNoCase(a.c_str(), b.c_str()) == 0;
}

bool NameSortsFirst(const std::string& a, const std::string& b)
{
    return CompareNoCase(a.c_str(), b.c_str()) < 0;
}
