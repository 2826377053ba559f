// What comes back from the drone: telemetry and pictures.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <numbers>
#include <utility>
#include <vector>

#include "exec/core/bytes.h"
#include "host/net/udp_socket.h"
#include "network/clock.h"
#include "network/drone/drone_internal.h"
#include "network/drone/drone_protocol.h"

// The fields before reservedEnd fill 56 bytes, of which newFrame takes the last four; a launch
// client's record therefore carries that flag too.
static_assert(sizeof(T_DRONE_TELEMETRY) == 60 && offsetof(T_DRONE_TELEMETRY, reservedEnd) == DRONE_RELAYED_SIZE);

namespace
{
constexpr int32_t  WAKE_UP_PERIOD = 1000;       // milliseconds of silence
// After the last datagram the wake-ups go out at about 1, 2, 3, 4 and 5 seconds, so a drone counts
// as away after some five seconds of silence.
constexpr uint32_t AWAY_AFTER     = 5;          // wake-ups in a row without an answer

struct T_CALLBACKS
{
    T_DRONE_NAVIGATION_CALLBACK navigation = nullptr;
    T_DRONE_VIDEO_CALLBACK      video      = nullptr;
    void*                       user       = nullptr;
};

// Shared by the two link threads and by whoever asks for telemetry or pictures. Each access holds
// the lock, but callbacks are called without it.
struct
{
    std::mutex           lock;
    T_DRONE_TELEMETRY    telemetry{};
    uint32_t             telemetryTime = 0;     // when it came; 0 for never
    T_CALLBACKS          callbacks;
    std::vector<uint8_t> frame;         // empty until a picture is kept
} received;

// One of the drone's ports, which streams to whoever wakes it.
class cStream
{
public:
    // The last sign is dated back by a whole period, so the stream counts as silent at once and
    // the first round of the loop wakes the drone.
    cStream(uint32_t address, uint16_t port) : m_address(address), m_port(port), m_lastSign(NetworkClock() - WAKE_UP_PERIOD) {}

    bool Open() { return m_socket.CreateUDPSocket(); }
    bool IsSilent() const { return TimeSince(NetworkClock(), m_lastSign) >= WAKE_UP_PERIOD; }

    void WakeUp()
    {
        m_socket.UdpSendTo(m_address, m_port, &DRONE_WAKE_UP, sizeof(DRONE_WAKE_UP));
        // Counting the wake-up as a sign spaces the next one a full period away; otherwise each
        // round of the loop would send another.
        m_lastSign = NetworkClock();
    }

    // Empty when nothing came from the drone.
    cByteReader Receive()
    {
        uint32_t sender = 0;
        // 20 * 1000 microseconds. The short wait lets the loops look at "running" again soon, even
        // when the drone is silent.
        m_socket.UdpWaitReadable(0, DRONE_THREAD_WAIT * 1000);
        const int32_t length = m_socket.UdpReceiveFrom(&sender, nullptr, m_buffer, sizeof(m_buffer));
        // Datagrams from other addresses are dropped before they can count as a sign of life.
        if (length <= 0 || sender != m_address)
            return {m_buffer, 0};
        m_lastSign = NetworkClock();
        return {m_buffer, size_t(length)};
    }

private:
    cUdpSocket m_socket;
    uint32_t   m_address;
    uint16_t   m_port;
    uint32_t   m_lastSign;      // of life, or the last wake-up
    // Must hold the longest datagram, a video line: 4 bytes of mark, 2 of line number and 1920 of
    // pixels make 1926.
    uint8_t    m_buffer[2048];
};

// Sets the fields one by one instead of replacing the record, because newFrame belongs to the
// video thread and must survive a reading.
void TakeReading(const T_DRONE_READING& reading)
{
    // A pitch of 90000 thousandths of a degree becomes 90 degrees, or about 1.571.
    constexpr float RADIANS = 0.001f * std::numbers::pi_v<float> / 180;
    constexpr float METRES  = 0.001f;

    std::unique_lock   guard(received.lock);
    T_DRONE_TELEMETRY& telemetry = received.telemetry;
    telemetry.state              = reading.state;
    telemetry.battery            = reading.battery;
    telemetry.pitch              = reading.pitch * RADIANS;
    telemetry.roll               = reading.roll * RADIANS;
    telemetry.yaw                = reading.yaw * RADIANS;
    telemetry.altitude           = float(reading.altitude) * METRES;
    std::ranges::copy(reading.sensors, telemetry.sensors);
    std::ranges::copy(reading.motors, telemetry.motors);
    received.telemetryTime = NetworkClock();

    const T_DRONE_TELEMETRY copy      = telemetry;
    const T_CALLBACKS       callbacks = received.callbacks;
    // Unlocked before the call, so that the callback may itself use functions such as
    // GetDroneTelemetry, which take the same lock.
    guard.unlock();
    if (callbacks.navigation)
        callbacks.navigation(&copy, callbacks.user);
}

// The caller holds the lock. The source is packed at 1920 bytes a line; a kept line uses 2560 of
// its 4096 bytes, and the rest stays zero.
void KeepPicture(const uint8_t* source)
{
    received.frame.resize(DRONE_FRAME_PITCH * DRONE_FRAME_HEIGHT);
    for (uint32_t y = 0; y < DRONE_FRAME_HEIGHT; ++y)
    {
        uint8_t* pixel = &received.frame[y * DRONE_FRAME_PITCH];
        for (uint32_t x = 0; x < DRONE_FRAME_WIDTH; ++x, source += 3, pixel += 4)
        {
            pixel[0] = source[2];
            pixel[1] = source[1];
            pixel[2] = source[0];
            pixel[3] = 0xFF;
        }
    }
}

void TakePicture(const uint8_t* pixels)
{
    std::unique_lock  guard(received.lock);
    const T_CALLBACKS callbacks = received.callbacks;
    if (!callbacks.video)
        KeepPicture(pixels);
    received.telemetry.newFrame = 1;
    guard.unlock();
    // The pixels are the receiving loop's own buffer, which the next picture overwrites, so the
    // callback must copy what it wants to keep.
    if (callbacks.video)
        callbacks.video(pixels, DRONE_FRAME_WIDTH, DRONE_FRAME_HEIGHT, callbacks.user);
}

void ReceivePictures(cStream* stream, const std::atomic<bool>& running)
{
    // Lives through all the pictures, which is why a lost line shows what the picture before had
    // there.
    std::vector<uint8_t> picture(DRONE_LINE_SIZE * DRONE_FRAME_HEIGHT);
    while (running)
    {
        if (stream->IsSilent())
            stream->WakeUp();
        cByteReader    datagram = stream->Receive();
        const uint32_t mark     = datagram.Read<uint32_t>();
        const uint32_t line     = datagram.Read<uint16_t>();
        if (mark != DRONE_VIDEO_MARK || line >= DRONE_FRAME_HEIGHT || datagram.Left() != DRONE_LINE_SIZE)
            continue;
        datagram.Read(&picture[line * DRONE_LINE_SIZE], DRONE_LINE_SIZE);
        // If the last line itself is lost, this picture is never handed on, and the next one is
        // written over it.
        if (line == DRONE_FRAME_HEIGHT - 1)
            TakePicture(picture.data());
    }
}
}

void ReceiveDroneNavigation(uint32_t address, const std::atomic<bool>& running)
{
    cStream stream(address, DroneAddress.navigationPort);
    if (!stream.Open())
        return;
    uint32_t unanswered = 0;
    while (running)
    {
        // A drone that has lost its pilot or its battery must not take off by itself when it is back, even if the pilot has pressed
        // "take off" meanwhile.
        if (stream.IsSilent())
        {
            stream.WakeUp();
            // Repeated with each wake-up from the fifth on, so a "take off" pressed during the
            // silence is cleared again at the next one.
            if (++unanswered >= AWAY_AFTER)
                DroneSetTakeoff(false);
        }

        cByteReader datagram = stream.Receive();
        // Whatever the drone sends resets the count, even an unreadable datagram. After six missed
        // wake-ups the first datagram sends the settings again; the second finds 0 and doesn't.
        if (datagram.Left() > 0 && std::exchange(unanswered, 0) >= AWAY_AFTER)
            SetUpDrone();
        T_DRONE_READING reading;
        // Read field by field, as the wire has 42 bytes without the padding at the end of the
        // struct.
        WalkDroneReading(reading, [&](auto& field) { datagram.Read(&field, sizeof(field)); });
        // Good comes first: after a datagram that was too short, the fields can't be relied on.
        if (!datagram.Good() || reading.mark != DRONE_NAVIGATION_MARK)
            continue;
        if (reading.status & DRONE_WATCHDOG)
            RequestDroneWatchdog();
        TakeReading(reading);
    }
}

void ReceiveDroneVideo(uint32_t address, const std::atomic<bool>& running)
{
    printf("\n   Video stage thread initialisation\n\n");
    cStream stream(address, DroneAddress.videoPort);
    if (stream.Open())
        ReceivePictures(&stream, running);
    printf("   Video stage thread ended\n\n");

    const std::scoped_lock guard(received.lock);
    received.telemetry.newFrame = 0;
    // Assigning a new vector gives the memory back, which clear wouldn't. A link started later
    // thus begins without an old picture.
    received.frame              = std::vector<uint8_t>();
}

T_DRONE_TELEMETRY GetDroneTelemetry()
{
    const std::scoped_lock guard(received.lock);
    return received.telemetry;
}

bool IsDroneHeard()
{
    constexpr int32_t      patience = 2000;     // milliseconds
    const std::scoped_lock guard(received.lock);
    // Readings passed on by a launch client count as well, since SetDroneTelemetry sets the same
    // time.
    return received.telemetryTime != 0 && TimeSince(NetworkClock(), received.telemetryTime) < patience;
}

void SetDroneTelemetry(const void* bytes, size_t size)
{
    const std::scoped_lock guard(received.lock);
    received.telemetryTime = NetworkClock();
    // A shorter record leaves the remaining fields as they were; a longer one is cut at the size
    // of ours.
    memcpy(&received.telemetry, bytes, std::min(size, sizeof(received.telemetry)));
    received.telemetry.newFrame = 0;        // its pictures stay there
}

bool CopyDroneFrame(uint8_t* pixels)
{
    const std::scoped_lock guard(received.lock);
    // The order matters: without a kept picture the flag isn't touched. The exchange hands each
    // picture out only once.
    if (received.frame.empty() || !std::exchange(received.telemetry.newFrame, 0))
        return false;
    // Copies the line ends too, so the target needs 4096 * 480 = 1966080 bytes.
    std::ranges::copy(received.frame, pixels);
    return true;
}

void DroneSetCallbacks(T_DRONE_NAVIGATION_CALLBACK navigation, T_DRONE_VIDEO_CALLBACK video, void* user)
{
    const std::scoped_lock guard(received.lock);
    // Replaced together under the lock, so a thread never pairs a new function with the old user
    // pointer.
    received.callbacks = {navigation, video, user};
}
