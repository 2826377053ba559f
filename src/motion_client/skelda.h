// Client of the motion platform's server: one program at a time connects, introduces itself and sends how it moves.
// Every call gives a status, which SVStatus repeats once. One thread calls; data and effects are queued and never wait.
#pragma once

#include <cstdint>

enum SV_STATUS : uint16_t
{
    SV_OK = 0,
    SV_NOT_SENT = 1,            // no server, not connected, or the server took too long
    SV_OUT_OF_RANGE = 9,
    SV_NOT_SUPPORTED = 10,
    SV_NO_CONNECTION = 11,
};

struct T_SV_EFFECT_ITEM
{
    uint16_t    value;
    uint16_t    unused;
    float       parameters[7];
};

extern "C" {

uint16_t SVInit(const char* company, const char* application, const char* version);     // at most 40 characters each are sent
uint16_t SVShutdown();
uint16_t SVPause();
uint16_t SVResume();
uint16_t SVStatus();            // of the last call; then SV_OK until the next
uint16_t SVAPIVersion();

// --- Motion
uint16_t SVPitchRollData(float pitch, float roll);
uint16_t SVRotationVectorData(float a, float b, float c, float d);
uint16_t SVAccelerationData(float accelerationX, float accelerationY, float accelerationZ, float rotationX,
                            float rotationY, float rotationZ,
                            float forwardX, float forwardY, float forwardZ, float sideX, float sideY, float sideZ);
uint16_t SVAbsoluteMovementData(float a, float b, float c, float d, float e, float f, float g);
uint16_t SVRelativeMovementData(float a, float b, float c, float d, float e, float f, float g);

// --- Effects: numbers 0 to 20, levels 0 to 200
uint16_t SVDefineEffect(uint8_t effect, const T_SV_EFFECT_ITEM* items, uint8_t count);
uint16_t SVPlayEffect(uint8_t effect, uint8_t level, uint8_t third);
uint16_t SVStartEffect(uint8_t effect, uint8_t level);
uint16_t SVStopEffect(uint8_t effect);

// --- Not supported
uint16_t SVGetAddress();
uint16_t SVSetAddress();
uint16_t SVGetMotionLimitRange();
uint16_t SVSetMotionLimitRange();
uint16_t SVGetAccelerationPitch();
uint16_t SVSetAccelerationPitch();
uint16_t SVGetAccelerationRoll();
uint16_t SVSetAccelerationRoll();
uint16_t SVGetPositionPitch();
uint16_t SVSetPositionPitch();
uint16_t SVGetPositionRoll();
uint16_t SVSetPositionRoll();
uint16_t SVGetEffectScaling();
uint16_t SVSetEffectScaling();
uint16_t SVStartDiagnostic();
uint16_t SVDeviceInformation();
uint16_t SVDiagnosticStatus();

}
