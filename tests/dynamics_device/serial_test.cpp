// Serial ports on a pseudo-terminal: the test is what hangs on the other end.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <termios.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "dynamics/device/serial.h"
#include "host/files/files.h"
#include "host/settings/settings.h"

// The test holds the master end of the pseudo-terminal in other, while the code under test opens
// the slave end through the setting for port 3.
class SerialScene : public testing::Test
{
protected:
    SerialScene() : other(posix_openpt(O_RDWR | O_NOCTTY))
    {
        // The slave end can't be opened before it is granted and unlocked, so both calls come
        // before its name goes into the settings.
        grantpt(other);
        unlockpt(other);
        SetPort(ptsname(other));
    }
    ~SerialScene() override
    {
        SerialClose(&port);
        close(other);
    }
    static void SetPort(const char* device)
    {
        cHostSettings settings("Devices");
        settings.SetText("SerialPort3", ToEnginePath(device).c_str());
        settings.Save();
    }
    std::string Received(size_t size)
    {
        std::string bytes(size, '\0');
        // read gives -1 on failure, which would become a huge size; it counts as no bytes.
        bytes.resize(size_t(std::max<ssize_t>(read(other, bytes.data(), size), 0)));
        return bytes;
    }

    int           other;
    T_SERIAL_PORT port{};
};

TEST_F(SerialScene, ServoFrame)
{
    // 3 + 256 must open the same port as 3, so the higher bits of the number don't choose another
    // one.
    ASSERT_TRUE(SerialOpen(&port, 3 + 256, 115200));
    const uint16_t values[] = {1, 0x0203, 0xFFFF, 'S'};
    SerialSendServoFrame(&port, values, 4, 7);
    // An S, the count, the 7, then each value with its low byte first: 0x0203 arrives as 03 02.
    // The length is given because the frame contains zero bytes.
    EXPECT_EQ(Received(100), std::string("S\x04\x07\x01\x00\x03\x02\xFF\xFFS\x00", 11));
}

// More values than fit the buffer are cut, not written behind it.
TEST_F(SerialScene, TheLargestServoFrame)
{
    ASSERT_TRUE(SerialOpen(&port, 3, 115200));
    const uint16_t values[255] = {};
    SerialSendServoFrame(&port, values, 255, 0);
    // Three bytes of header and 98 of the 255 values, 199 bytes in all.
    EXPECT_EQ(Received(500).size(), 3 + 2 * 98u);
}

TEST_F(SerialScene, ReadsWhatArrivesInPieces)
{
    ASSERT_TRUE(SerialOpen(&port, 3, 9600));
    // Seven bytes, a pause, then eleven: a read that gave up at the first gap would return 7
    // instead of 18.
    std::thread model([this] {
        for (const char* part : {"1234567", "89abcdefghi"})
        {
            EXPECT_GT(write(other, part, strlen(part)), 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    });
    char bytes[19] = "";
    EXPECT_EQ(SerialRead(&port, bytes, 18), 18u);
    EXPECT_STREQ(bytes, "123456789abcdefghi");
    model.join();
    EXPECT_EQ(SerialRead(&port, bytes, 18), 0u);
}

TEST_F(SerialScene, WhatCannotBeOpenedStaysClosed)
{
    T_SERIAL_PORT second{};
    ASSERT_TRUE(SerialOpen(&port, 3, 9600));
    EXPECT_FALSE(SerialOpen(&second, 3, 9600));         // in use
    // Closed first, so that the next failure comes from the speed and not from a port in use.
    SerialClose(&port);
    EXPECT_FALSE(SerialOpen(&port, 3, 12345));          // no such speed
    SetPort("/dev/null");
    EXPECT_FALSE(SerialOpen(&port, 3, 9600));           // no serial line
    SetPort("/dev/nothing");
    EXPECT_FALSE(SerialOpen(&port, 3, 9600));
    // After failed openings the port must behave as closed: reads and writes move no bytes, and a
    // frame without values is simply dropped.
    EXPECT_EQ(SerialWrite(&port, "x", 1), 0u);
    char byte;
    EXPECT_EQ(SerialRead(&port, &byte, 1), 0u);
    SerialSendServoFrame(&port, nullptr, 0, 0);
}
