/*
 * Writes down every call to a motion library as a line of text in FakeMotionLog, so that a test
 * can check the calls and their order. The operations go through Note and return 0, except open,
 * whose result the test chooses.
 */
#include "motion_library.h"

extern "C" {
// C linkage keeps the plain name, by which the test looks it up in the loaded library.
T_FAKE_MOTION_LOG FakeMotionLog;
}

static int32_t Note(const std::string& call, int32_t result = 0)
{
    FakeMotionLog.calls.push_back(call);
    return result;
}

static const T_MOTION_LIBRARY OPERATIONS = {
    .initialize = [](const char* application, uint32_t version, const char* key) {
        return Note("initialize " + std::string(application) + " " + std::to_string(version) + " " + key);
    },
    .registerEvent = [](uint32_t event, uint32_t meaning, const T_MOTION_FIELD* fields, uint32_t count) {
        FakeMotionLog.fields[event].assign(fields, fields + count);
        return Note("register " + std::to_string(event) + " " + std::to_string(meaning));
    },
    .open       = [] { return Note("open", FakeMotionLog.openResult); },
    .resetState = [] { return Note("reset"); },
    .start      = [] { return Note("start"); },
    .postEvent  = [](uint32_t event, const void* data, uint32_t size) {
        // Each post replaces the event's former data, while calls keeps a line for every one.
        FakeMotionLog.posted[event].assign(static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + size);
        return Note("post " + std::to_string(event));
    },
    .stop      = [] { return Note("stop"); },
    .close     = [] { return Note("close"); },
    .terminate = [] { return Note("terminate"); },
};

extern "C" const T_MOTION_LIBRARY* GetMotionLibrary()
{
    return FakeMotionLog.hasPlatform ? &OPERATIONS : nullptr;
}
