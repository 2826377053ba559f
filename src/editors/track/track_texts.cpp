/*
 * Turns a turn, a driver and a junction into the text that the editor shows for them. Each
 * function only reads its arguments and joins formatted lines, with a tab between label and value
 * in the first two. The junction's text is put together from helpers that return an empty string
 * for a condition that isn't set, so a track without conditions gives an empty text.
 */
#include "editors/track/track_texts.h"

#include <utility>

#include "tools/walker/columns.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

std::string DescribeTurn(const T_TURN& turn)
{
    constexpr T_NAMED_BITS types[] = {{SECTION_STRAIGHT, "Straight"}, {SECTION_TURN, "Turn"}, {SECTION_JUMP, "Jump"},
                                      {SECTION_LOOP, "Loop"}, {SECTION_SLOPE, "Slope"}};
    return Formatted("Type\t: %s\nAngle\t: %3.1f°\n", NameOfValue(turn.config.type, types), turn.totalCurvature / RAD_PER_DEGREE)
         + Formatted("Pre Begin\t: %u\nBegin\t: %u\nMiddle\t: %u\nEnd\t: %u\nPost End\t: %u\n",
                     turn.first, turn.entry, turn.apex, turn.exit, turn.last);
}

std::string DescribeDriver(const cCar* car, const T_TRACK* track)
{
    const cAutoPilot&      pilot = car->autopilot;
    const T_DEVICE_RECORD& record = car->device.record;
    // Without a track point the ideal offset counts as 0, and the difference shown below is then
    // mT itself.
    const float            ideal = pilot.point ? pilot.point->idealOffset : 0;
    // Speeds are held in m/s and shown in km/h, so 25 reads 090. Any state but AUTOPILOT_FORWARD
    // reads as Reverse, and the two pitch inputs become one signed number.
    return Formatted("Speed (Wanted)\t: %03.0f (%03.0f)\n", car->ForwardSpeed() * KMH_PER_M_S, pilot.mWSpeed * KMH_PER_M_S)
         + Formatted("Track\t: %s\n", TextOf(track->name))
         + Formatted("Section,TI\t: %s,%d\n", pilot.turn ? TextOf(pilot.turn->name) : "", pilot.mCurrentTi)
         + Formatted("S\t: %02.1f\nT\t: %02.1f\n", pilot.mS, pilot.mT)
         + Formatted("Ideal T (diff)\t: %02.1f (%02.1f)\n", ideal, pilot.mT - ideal)
         + Formatted("ShiftT (TargetT)\t: %02.1f (%02.1f)\n", pilot.mShiftT, pilot.targetT)
         + Formatted("Tot len\t: %03.0f m\n", pilot.mTotLen)
         + Formatted("State\t: %s\n", pilot.mState == AUTOPILOT_FORWARD ? "Forward" : "Reverse")
         + Formatted("Acc,Brk,Turn\t: %03d,%03d,%03d\n", record.mAccel, record.mBrake, record.mTurn)
         + Formatted("HandBrake,Pitch\t: %03d,%03d\n", (record.mButtons & CAR_BUTTON_HAND_BRAKE) != 0, record.mPitchUp - record.mPitchDown);
}

// --- Junctions

static std::string CarsText(const char* label, const t_List& cars)
{
    std::string names;
    for (const t_Node* car : NodesOf<t_Node>(cars))
        names += Formatted(" %s,", car->name);
    // The comma after the last name stays: two cars give "Allowed : a, b,".
    return names.empty() ? "" : Formatted("%s :%s\n", label, names.c_str());
}

// A least of 0 and a most beyond any value are no bounds.
static std::string BoundsText(const std::string& name, float least, float most, float beyond, const char* unit)
{
    // With 50 and 90 this gives " 50<spd< 90". A most equal to beyond is no bound either.
    if (least > 0 && most < beyond)
        return Formatted("%3.0f%s<%s<%3.0f%s\n", least, unit, name.c_str(), most, unit);
    if (least > 0)
        return Formatted("%s>%3.0f%s\n", name.c_str(), least, unit);
    return most < beyond ? Formatted("%s<%3.0f%s\n", name.c_str(), most, unit) : "";
}

std::string DescribeJunction(const T_TRACK* track)
{
    // Both limits are compared after conversion, in km/h and percent. The "Higher" field is the
    // lower bound and the "Lower" field the upper one: damage of 0.2 and 1 gives "dmg[0]> 20%" for
    // kind 0, since 100 isn't below 100.
    constexpr float anySpeed = 1e9f, percent = 100;
    return CarsText("Allowed", track->allowList) + CarsText("Denied", track->denyList) + CarsText("Forced", track->forceList)
         + BoundsText("spd", track->speedHigher * KMH_PER_M_S, track->speedLower * KMH_PER_M_S, anySpeed, "")
         + BoundsText(Formatted("dmg[%u]", track->damageKind), track->damageHigher * percent, track->damageLower * percent, percent, "%");
}
