// The radio of a model on a pseudo-terminal, which is the serial port 1 of this process.
#pragma once

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <string>
#include <thread>

#include "host/files/files.h"
#include "host/settings/settings.h"

class cFakeRadio
{
public:
    cFakeRadio()
    {
        grantpt(m_radio);
        unlockpt(m_radio);
        m_watch = open(ptsname(m_radio), O_RDONLY | O_NOCTTY);
        cHostSettings settings("Devices");
        settings.SetText("SerialPort1", ToEnginePath(ptsname(m_radio)).c_str());
        settings.Save();
    }
    ~cFakeRadio()
    {
        close(m_watch);
        close(m_radio);
    }

    std::string Received(size_t size) const
    {
        std::string bytes;
        char        byte;
        for (pollfd wait{m_radio, POLLIN, 0}; bytes.size() < size && poll(&wait, 1, 10000) > 0 && read(m_radio, &byte, 1) == 1;)
            bytes += byte;
        return bytes;
    }

    // Returns once the port has it: the terminal passes bytes on in its own time.
    void Answer(const std::string& bytes) const
    {
        const bool isSent = write(m_radio, bytes.data(), bytes.size()) == ssize_t(bytes.size());
        for (int waiting = 0; isSent && ioctl(m_watch, FIONREAD, &waiting) == 0 && size_t(waiting) < bytes.size();)
            std::this_thread::yield();
    }

private:
    int m_radio = posix_openpt(O_RDWR | O_NOCTTY);
    int m_watch;        // on the port's end, only to see what waits there
};
