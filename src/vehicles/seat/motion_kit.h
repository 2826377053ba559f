// Loads the outside motion library and keeps the calls into it in order. The settings "Devices" say:
//
//     MotionLibrary   its folder; else it lies beside the program
//     MotionDigest    the SHA-256 digest of its file, in hexadecimal: no other file is loaded
//     MotionKey       the API key that the platform's maker has issued
#pragma once

#include <span>

#include "vehicles/seat/motion_library.h"

struct T_HOST_LIBRARY;

enum T_KIT_RESULT : int32_t
{
    KIT_OK              = 0,
    KIT_NOT_INITIALIZED = -2,
    KIT_NOT_OPEN        = -3,
    KIT_NOT_STARTED     = -4,
    KIT_ALREADY_OPEN    = -5,
    KIT_NO_HANDLER      = -6,
    KIT_NOT_LOADED      = -7,
    KIT_NO_ENTRY        = -8,
    KIT_NOT_FREED       = -9,
};

// Each operation gives a T_KIT_RESULT, or what the library answers.
class cMotionKit
{
public:
    cMotionKit() = default;
    ~cMotionKit() { Terminate(); }
    cMotionKit(const cMotionKit&) = delete;
    cMotionKit& operator=(const cMotionKit&) = delete;

    int32_t Initialize(const char* application, uint32_t version);
    int32_t RegisterEvent(uint32_t event, uint32_t meaning, std::span<const T_MOTION_FIELD> fields);
    int32_t Open();
    int32_t ResetState();
    int32_t Start();
    int32_t PostEvent(uint32_t event, const void* data, uint32_t size);     // also before Start
    int32_t Stop();
    int32_t Close();
    void    Terminate();        // from any stage, through Stop and Close

private:
    enum T_STAGE { UNLOADED, INITIALIZED, OPEN, STARTED };

    int32_t Load();
    int32_t Needs(T_STAGE stage) const;
    int32_t Reach(T_STAGE stage, int32_t result);

    T_HOST_LIBRARY*         m_library    = nullptr;
    const T_MOTION_LIBRARY* m_operations = nullptr;
    T_STAGE                 m_stage      = UNLOADED;
};
