/*
 * Lists what an option can be locked to: the entry that leaves it free, then the values that may
 * be forced.
 */
#include "server/launch_manager/option_locks.h"

static T_CHOICES ForcedValues(const T_VENUE& venue, const cCategory* category, T_SIMULATOR_OPTION option)
{
    switch (option)
    {
    case SIM_SKIN:           return {GetServerText(TEXT_AUTO)};
    case SIM_LAPS:           return NumberChoices(1, 10);
    case SIM_AI_COUNT:       return NumberChoices(0, 15);
    // Without a category there are no cameras to name, and only the free entry remains.
    case SIM_CAMERA:         return category ? NameChoices(category->cameras) : T_CHOICES{};
    case SIM_MANUAL_GEARBOX:
    case SIM_MANUAL_CLUTCH:  return {GetServerText(TEXT_AUTO), GetServerText(TEXT_MANUAL)};
    default:                 return OptionChoices(venue, venue.slots[MULTIPLAYER_SLOT], option);
    }
}

T_CHOICES LockChoices(const T_VENUE& venue, const cCategory* category, T_SIMULATOR_OPTION option)
{
    T_CHOICES choices = ForcedValues(venue, category, option);
    // Free takes position 0 and moves the rest up: automatic gearbox becomes 1, manual 2.
    choices.insert(choices.begin(), GetServerText(TEXT_FREE));
    return choices;
}
