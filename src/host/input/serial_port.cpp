/*
 * Opens a serial device in raw mode and moves bytes through it without blocking in the system
 * calls themselves. Opening picks a device path, locks it and sets the line up; the caller then
 * owns the returned line until it is closed. The descriptor is non-blocking, so the waiting is
 * done with poll: writing waits for room, reading waits against a deadline.
 */
#include "host/input/serial_port.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <string>

#include "host/files/files.h"
#include "host/settings/settings.h"

struct T_SERIAL_LINE
{
    // Owned by the line. The lock on the device hangs on it too, so closing it frees the port for
    // others.
    int file;
};

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds READ_START{2};               // plus one for each byte asked
constexpr milliseconds READ_GAP{20};
constexpr int          WRITE_WAIT = 100;            // milliseconds without any room: the line hangs

constexpr struct { uint32_t baud; speed_t speed; } speeds[] = {
    {1200, B1200}, {2400, B2400}, {4800, B4800}, {9600, B9600}, {19200, B19200}, {38400, B38400}, {57600, B57600},
    {115200, B115200}, {230400, B230400}, {460800, B460800}, {921600, B921600},
};

std::string DeviceOf(uint8_t port)
{
    // A device named in the settings wins, even if it doesn't exist; opening it then fails instead
    // of falling back to the usual names.
    std::string device;
    if (cHostSettings("Devices").GetText(("SerialPort" + std::to_string(port)).c_str(), &device))
        return ToHostPath(device.c_str());
    for (const char* name : {"/dev/ttyUSB", "/dev/ttyACM", "/dev/ttyS"})
    {
        device = name + std::to_string(port - 1);           // ports count from 1
        // Port 3 tries ttyUSB2, ttyACM2, then ttyS2. Port 0 would give the number -1, so it can
        // only be named by the settings.
        if (port > 0 && access(device.c_str(), F_OK) == 0)
            return device;
    }
    return "";
}

bool SetLine(int file, uint32_t baud)
{
    // A rate outside the table is refused, not rounded to a near one.
    const auto* row = std::find_if(std::begin(speeds), std::end(speeds), [baud](const auto& speed) { return speed.baud == baud; });
    termios settings;
    if (row == std::end(speeds) || tcgetattr(file, &settings) != 0)
        return false;
    // Raw mode brings 8 data bits and turns off echo, line editing and the translation of line
    // ends, which would alter binary data.
    cfmakeraw(&settings);
    settings.c_cflag &= ~tcflag_t(CSTOPB | CRTSCTS | PARENB);
    // CLOCAL ignores the modem's carrier signal; CREAD turns the receiver on.
    settings.c_cflag |= CLOCAL | CREAD;
    settings.c_iflag &= ~tcflag_t(IXOFF | IXANY | INPCK);
    cfsetispeed(&settings, row->speed);
    cfsetospeed(&settings, row->speed);
    if (tcsetattr(file, TCSANOW, &settings) != 0)
        return false;

    // A line without these two signals, such as a pseudo-terminal, is no worse for it.
    int on = TIOCM_DTR, off = TIOCM_RTS;
    ioctl(file, TIOCMBIS, &on);
    ioctl(file, TIOCMBIC, &off);
    return true;
}

}

T_SERIAL_LINE* OpenSerialLine(uint8_t port, uint32_t baud)
{
    const std::string device = DeviceOf(port);
    // O_NONBLOCK also keeps open from waiting for a carrier, and O_NOCTTY keeps the device from
    // becoming the program's terminal.
    const int file = device.empty() ? -1 : open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0)
        return nullptr;
    // The lock comes first: a line that another program holds must not have its settings changed.
    if (flock(file, LOCK_EX | LOCK_NB) != 0 || !SetLine(file, baud))
    {
        close(file);
        return nullptr;
    }
    ioctl(file, TIOCEXCL);
    // Drops bytes that came in before the line had its settings.
    tcflush(file, TCIOFLUSH);
    return new T_SERIAL_LINE{file};
}

void CloseSerialLine(T_SERIAL_LINE* line)
{
    close(line->file);
    delete line;
}

size_t WriteSerialLine(T_SERIAL_LINE* line, const void* data, size_t size)
{
    // The result is short when the line hangs or fails. The wait starts anew after each piece
    // written, so a slow line that still moves isn't cut off.
    size_t written = 0;
    while (written < size)
    {
        const ssize_t count = write(line->file, static_cast<const char*>(data) + written, size - written);
        if (count > 0)
            written += size_t(count);
        else if (errno == EAGAIN)
        {
            pollfd wait{line->file, POLLOUT, 0};
            if (poll(&wait, 1, WRITE_WAIT) <= 0)
                break;
        }
        else if (errno != EINTR)
            break;
    }
    return written;
}

size_t ReadSerialLine(T_SERIAL_LINE* line, void* data, size_t size)
{
    // For 100 bytes the deadline is 102 ms away. If 40 have come after 45 ms and then nothing
    // more, the gap ends the wait at about 65 ms and 40 is returned.
    const Clock::time_point end = Clock::now() + READ_START + milliseconds(size);
    size_t received = 0;
    while (received < size)
    {
        const auto now = Clock::now();
        // Rounded up, as poll counts whole milliseconds: 0.4 ms left still waits 1 ms instead of
        // ending early.
        auto left = std::chrono::ceil<milliseconds>(end - now);
        if (received > 0)
            left = std::min(left, READ_GAP);
        pollfd wait{line->file, POLLIN, 0};
        if (left.count() <= 0 || poll(&wait, 1, int(left.count())) <= 0)
            break;
        const ssize_t count = read(line->file, static_cast<char*>(data) + received, size - received);
        if (count <= 0)
            break;
        received += size_t(count);
    }
    return received;
}

size_t ReadArrivedFromSerialLine(T_SERIAL_LINE* line, void* data, size_t size)
{
    // With nothing there, read returns -1 at once, which becomes 0; an error looks the same to the
    // caller.
    return size_t(std::max<ssize_t>(read(line->file, data, size), 0));
}
