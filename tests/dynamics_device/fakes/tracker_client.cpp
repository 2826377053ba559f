// A head tracker's client library that gives the frames a test puts into it.
#include <cstring>

#include "dynamics/device/head_tracker.h"

extern "C" {

// C linkage keeps this name plain, so a test can look it up with FindInLibrary and write the frame
// that NP_GetData hands out next.
T_TRACKER_FRAME testFrame;
// 1 from the start of the transmission until its stop, so a test can check that the stream was
// ended.
int             testStreams;

uint32_t NP_GetSignature(T_TRACKER_SIGNATURE* signature)
{
    strcpy(signature->first, "precise head tracking");
    strcpy(signature->second, "put your head into the game");
    return 0;
}
uint32_t NP_RegisterWindowHandle(uint32_t) { return 0; }
uint32_t NP_UnregisterWindowHandle() { return 0; }
uint32_t NP_QueryVersion(uint16_t* version) { return *version = 0; }
uint32_t NP_StopCursor() { return 0; }
uint32_t NP_StartDataTransmission() { return testStreams = 1, 0; }
uint32_t NP_StopDataTransmission() { return testStreams = 0; }
uint32_t NP_GetData(T_TRACKER_FRAME* frame) { return *frame = testFrame, 0; }

}
