#include "dynamics/device/serial.h"

#include <algorithm>

#include "exec/core/bytes.h"
#include "exec/memory/memory.h"
#include "host/input/serial_port.h"

constexpr uint32_t READS = 5;

bool SerialOpen(T_SERIAL_PORT* port, uint32_t number, uint32_t baud)
{
    SerialClose(port);
    port->line = OpenSerialLine(uint8_t(number), baud);
    if (port->line)
        port->output = static_cast<uint8_t*>(AllocMemC(SERIAL_BUFFER));
    if (!port->output)
        SerialClose(port);
    return port->line;
}

void SerialClose(T_SERIAL_PORT* port)
{
    if (port->line)
        CloseSerialLine(port->line);
    if (port->output)
        FreeMem(port->output);
    *port = {};
}

uint32_t SerialWrite(T_SERIAL_PORT* port, const void* data, uint32_t count)
{
    return port->line ? uint32_t(WriteSerialLine(port->line, data, count)) : 0;
}

uint32_t SerialRead(T_SERIAL_PORT* port, void* buffer, uint32_t count)
{
    uint32_t received = 0;
    for (uint32_t i = 0; port->line && i < READS && received < count; ++i)
        received += uint32_t(ReadSerialLine(port->line, static_cast<uint8_t*>(buffer) + received, count - received));
    return received;
}

uint32_t SerialReadArrived(T_SERIAL_PORT* port, void* buffer, uint32_t count)
{
    return port->line ? uint32_t(ReadArrivedFromSerialLine(port->line, buffer, count)) : 0;
}

void SerialSendServoFrame(T_SERIAL_PORT* port, const uint16_t* values, uint8_t count, uint8_t mode)
{
    if (!port->line)
        return;
    const uint8_t sent = uint8_t(std::min<uint32_t>(count, MAX_SERVO_VALUES));
    cByteWriter frame(port->output, SERIAL_BUFFER);
    frame.Write(uint8_t('S'));
    frame.Write(sent);
    frame.Write(mode);
    for (uint32_t i = 0; i < sent; ++i)
        frame.Write(values[i]);
    SerialWrite(port, port->output, uint32_t(frame.Position()));
}
