// Serial ports for radio links: raw bytes, and servo frames.
#pragma once

#include <cstdint>

constexpr uint32_t RADIO_BAUD = 115200;
constexpr uint16_t SERVO_CENTRE = 3000;         // a servo's pulse in the middle of its way

constexpr uint32_t SERIAL_BUFFER = 200;         // bytes
constexpr uint32_t SERVO_HEADER = 3;            // 'S', count, mode
constexpr uint32_t MAX_SERVO_VALUES = (SERIAL_BUFFER - SERVO_HEADER) / 2;

struct T_SERIAL_LINE;

struct T_SERIAL_PORT
{
    T_SERIAL_LINE*  line;                       // null while closed
    uint8_t*        output;                     // SERIAL_BUFFER bytes while open
};

// Only the low byte of the number counts. Closes the port first when it is open.
bool     SerialOpen(T_SERIAL_PORT* port, uint32_t number, uint32_t baud);
void     SerialClose(T_SERIAL_PORT* port);
uint32_t SerialWrite(T_SERIAL_PORT* port, const void* data, uint32_t count);       // bytes written; 0 when closed
uint32_t SerialRead(T_SERIAL_PORT* port, void* buffer, uint32_t count);            // bytes read, in at most five reads
uint32_t SerialReadArrived(T_SERIAL_PORT* port, void* buffer, uint32_t count);     // the same without any wait
void     SerialSendServoFrame(T_SERIAL_PORT* port, const uint16_t* values, uint8_t count, uint8_t mode);
