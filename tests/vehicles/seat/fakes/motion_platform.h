// A D-BOX platform whose library writes down its calls. The program finds it beside itself, as it would find the real one.
#pragma once

#include <string>

#include "exec/file/digest.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "host/process/library.h"
#include "host/settings/settings.h"
#include "vehicles/seat/fakes/motion_library.h"
#include "vehicles/seat/motion_seat.h"

struct T_FAKE_MOTION_PLATFORM
{
    T_FAKE_MOTION_PLATFORM()
    {
        // log refers to the library's own object, so this clears what an earlier test left there.
        log            = {};
        uint8_t* bytes = LoadFile(path.c_str());
        Sha256Hex(digest, bytes, GetLoadFileSize());
        FreeMem(bytes);
    }
    ~T_FAKE_MOTION_PLATFORM()
    {
        // The seat is released first, while the library that it calls is still held here.
        ReleaseMotionSeat();
        CloseHostLibrary(library);
    }

    static bool Open(const char* expectedDigest)
    {
        // The settings are saved before Init, which looks up the expected digest and the key
        // there.
        cHostSettings devices("Devices");
        devices.SetText("MotionDigest", expectedDigest);
        devices.SetText("MotionKey", "key-of-maker");
        devices.Save();
        return CreateMotionSeat(SEAT_DBOX, nullptr)->Init("Quaddle", 0, "", 0);
    }

    // The order of the members matters: path opens the library, and log is found in it.
    const std::string  path    = GetProgramFolder() + "\\dbxLive32.so";
    T_HOST_LIBRARY*    library = OpenHostLibrary(path.c_str());
    T_FAKE_MOTION_LOG& log     = *static_cast<T_FAKE_MOTION_LOG*>(FindInLibrary(library, "FakeMotionLog"));
    // Holds 64 hex digits and the closing zero.
    char               digest[65];
};
