// Stored bindings of "Multiple" name the controllers that they count, and find each at its present place: a new wheel, or the
// old one in another socket, would else leave somebody's throttle on an axis that rests in the middle.
#include <algorithm>

#include "dynamics/device/device.h"
#include "dynamics/device/merged_device.h"
#include "game/players/controllers_internal.h"
#include "host/input/input.h"
#include "vehicles/input/device_mapper.h"

// Those that are here, then those that are away.
static std::vector<std::string> places;

void Game_PlaceMergedControllers()
{
    places.clear();
    for (const t_device* device : ListMergedControllers())
        places.push_back(device->name);
}

const std::vector<std::string>& Game_MergedControllers()
{
    return places;
}

std::vector<std::string> Game_ReadMergedControllers(T_FIELD_CURSOR cursor)
{
    std::vector<std::string> names;
    while (cursor->succ)
        names.emplace_back(GetScriptString(&cursor));
    if (!names.empty())
        return names;

    // An older file names none: its buttons are where the axes of a pad may be now. While nothing is plugged in it stays as it is.
    for (const t_device* device : ListMergedControllers())
        if (device->kind != uint16_t(ControllerKind::Pad))
            names.push_back(device->name);
    return names;
}

uint16_t Game_PlaceMergedElement(uint16_t element, const std::vector<std::string>& names)
{
    if (element >= MERGED_CONTROLLERS * CONTROLLER_AXES || (names.empty() && places.empty()))
        return element;
    const uint32_t stored = element / CONTROLLER_AXES;
    if (stored >= names.size())
        return NO_ELEMENT;
    const auto place = uint32_t(std::ranges::find(places, names[stored]) - places.begin());
    if (place == places.size())
        places.push_back(names[stored]);
    return place < MERGED_CONTROLLERS ? uint16_t(place * CONTROLLER_AXES + element % CONTROLLER_AXES) : NO_ELEMENT;
}
