// The proving ground with tracks made by hand on it, and computer drivers.
#pragma once

#include <gtest/gtest.h>

#include "support/made_tracks.h"
#include "support/proving_ground.h"

// Puts trucks on tracks that a test lays out from lines, and hands them to the autopilot. A test
// adds its paths first, because the first AddDriver builds them and hangs the table on GameLink,
// and later calls find it there and build nothing. AddParked goes the same way and then takes the
// truck from the computer, so its autopilot still knows the track.
inline cCar* HandToComputer(cCar* car)
{
    car->device.playerKind = PLAYER_COMPUTER;
    car->device.SetVehicleDeviceMode(DRIVING_AUTOPILOT);
    car->SetDrivingHelps({.abs = 2, .asr = 2, .esp = 2, .asc = 1, .automaticGearbox = true, .automaticClutch = true});
    return car;
}

class cCircuit : public cProvingGround, public cMadeTracks
{
public:
    // Further settings are appended to these, and a key that comes again replaces the earlier
    // value.
    static constexpr char SETTINGS[] = "MIN_SPEED=30\nMAX_SPEED=130\nMADNESS=0.058\nBRAKING_POWER=20\n";

    using cProvingGround::cProvingGround;

    t_object* AddMain(const cLine& line = Oval(), const std::string& more = "") { return AddPath("Main", line, SETTINGS + more); }
    t_object* AddBypass(const std::string& more = "") { return AddPath("Bypass", Bypass(), SETTINGS + more); }

    // The first one builds the tracks.
    cCar* AddDriver(uint32_t point, float kmh = 0, float offset = 0, const char* name = "Anvil")
    {
        if (!GameLink.tracks && Build())
            GameLink.tracks = &table;
        cCar* car = HandToComputer(AddTruck(name));
        PlaceCarOnTrack(car, point, kmh / KMH_PER_M_S, PLACE_AT_OFFSET, offset);
        return car;
    }

    cCar* AddParked(uint32_t point, float offset = 0)
    {
        cCar* car = AddDriver(point, 0, offset);
        car->device.playerKind = PLAYER_LOCAL;
        car->device.SetVehicleDeviceMode(DRIVING_RECORD);
        return car;
    }

    // By hand, facing along the track or against it.
    void Carry(cCar* car, const T_TRACK_INFO& point, float facing = 1)
    {
        // The truck is set down one step past the point, so it has already reached it.
        const fvector place = point.position + point.direction, ahead = place + point.direction * facing;
        FMATRIX       frame = *GetIdentityMatrix();
        LookAtFrame(&frame, &place, &ahead);
        UpdateBody(car->body, &frame);
        car->shape->ResetHistory();
        // One step lets the autopilot notice the new place.
        Step();
    }
};

struct Autopilot : testing::Test, cCircuit
{
    using cCircuit::Run;
};
