// Serial lines: 8 data bits, no parity, one stop bit, no flow control.
#pragma once

#include <cstddef>
#include <cstdint>

struct T_SERIAL_LINE;

// Ports count from 1. The settings "Devices" may name a device for each ("SerialPort3"); else it is the first of the usual
// ones: port 1 is ttyUSB0, ttyACM0 or ttyS0.
// Null when the device isn't there, is in use, or refuses the line settings.
T_SERIAL_LINE* OpenSerialLine(uint8_t port, uint32_t baud);
void   CloseSerialLine(T_SERIAL_LINE* line);
size_t WriteSerialLine(T_SERIAL_LINE* line, const void* data, size_t size);

// What arrives within 2 ms plus 1 ms for each byte asked, or until 20 ms pass between two bytes.
size_t ReadSerialLine(T_SERIAL_LINE* line, void* data, size_t size);
size_t ReadArrivedFromSerialLine(T_SERIAL_LINE* line, void* data, size_t size);     // only what is there already
