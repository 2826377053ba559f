/*
 * Turns each call into a small byte message and passes it to the link, keeping the outcome as the
 * last status. Introduction, control codes and effect definitions are handed over directly and may
 * wait up to a second; motion data and the playing of effects go through the link's queue. SVInit
 * has to succeed first, since without a connection messages end as SV_NOT_SENT. All calls share
 * one link, one message buffer and one status, none of them locked, so they belong on a single
 * thread.
 */
#include "motion_client/skelda.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>

#include "motion_client/link.h"

namespace {

enum COMMAND : uint8_t
{
    COMMAND_INIT = 1,
    COMMAND_DEFINE_EFFECT = 2,
    COMMAND_EFFECT = 3,
    COMMAND_PITCH_ROLL = 4,
    COMMAND_ROTATION_VECTOR = 5,
    COMMAND_ACCELERATION = 6,
    COMMAND_ABSOLUTE_MOVEMENT = 7,
    COMMAND_RELATIVE_MOVEMENT = 8,
    COMMAND_CONTROL = 9,
};
enum CONTROL : uint8_t { CONTROL_SHUT_DOWN = 2, CONTROL_PAUSE = 3, CONTROL_RESUME = 4 };

constexpr uint16_t API_VERSION = 100;
constexpr int      DIRECT_WAIT = 1000;          // milliseconds
// A text field always has this size, which makes the introduction 4 + 3 * 40 = 124 bytes long.
constexpr size_t   TEXT_LENGTH = 40;
constexpr uint8_t  LAST_EFFECT = 20, LARGEST_LEVEL = 200;

cMotionLink    motionLink;
uint16_t       lastStatus = SV_OK;
// Every cMessage writes here from the start, so one must be sent or queued before the next is
// begun. Both ways copy the bytes, and the buffer is free again afterwards.
T_LINK_MESSAGE buffer{};                        // behind a message's own fields lies what earlier ones left

uint16_t Status(uint16_t status) { return lastStatus = status; }

// Writes one message into the buffer, low bytes first.
class cMessage
{
public:
    explicit cMessage(COMMAND command)
    {
        // The four bytes that open every message; the command is the third.
        for (uint8_t byte : {uint8_t('S'), uint8_t('V'), uint8_t(command), uint8_t(0)})
            Byte(byte);
    }
    // The whole message must stay within the buffer's 200 bytes. The longest one built here is the
    // introduction with 124.
    void Byte(uint8_t value) { buffer[m_length++] = value; }
    void Word(uint16_t value)
    {
        // 0x1234 goes out as 34 12.
        Byte(uint8_t(value));
        Byte(uint8_t(value >> 8));
    }
    void Float(float value)
    {
        // The bits are copied, not converted: 1.0f is 0x3F800000 and goes out as 00 00 80 3F.
        uint32_t bits;
        memcpy(&bits, &value, sizeof(bits));
        Word(uint16_t(bits));
        Word(uint16_t(bits >> 16));
    }
    void Text(const char* text)
    {
        // Null counts as an empty text. The rest of the field is filled with zeros, so a text of
        // 40 characters or more has no zero behind it.
        const size_t length = text ? strnlen(text, TEXT_LENGTH) : 0;
        for (size_t i = 0; i < TEXT_LENGTH; ++i)
            Byte(i < length ? uint8_t(text[i]) : 0);
    }

    uint16_t Send() const
    {
        // Only the bytes written go out, whereas Queue passes all 200. The link's different
        // failures become one status here.
        return Status(motionLink.Send(buffer.data(), m_length, DIRECT_WAIT) == LinkResult::Sent ? SV_OK : SV_NOT_SENT);
    }
    uint16_t Queue() const { return Status(motionLink.Queue(buffer) == LinkResult::Sent ? SV_OK : SV_NOT_SENT); }

private:
    size_t m_length = 0;
};

uint16_t QueueFloats(COMMAND command, std::initializer_list<float> values)
{
    cMessage message(command);
    for (float value : values)
        message.Float(value);
    return message.Queue();
}

uint16_t SendControl(CONTROL code)
{
    cMessage message(COMMAND_CONTROL);
    message.Byte(code);
    message.Byte(0);
    return message.Send();
}

uint16_t QueueEffect(uint8_t effect, uint8_t level, uint8_t third)
{
    // Checked before anything is built, so a refused effect leaves the buffer untouched.
    if (effect > LAST_EFFECT || level > LARGEST_LEVEL)
        return Status(SV_OUT_OF_RANGE);
    cMessage message(COMMAND_EFFECT);
    message.Byte(effect);
    message.Byte(level);
    message.Byte(third);
    return message.Queue();
}

// Makes 36 bytes: 4 in front, effect, index, a word and seven floats. The item's unused field is
// left out.
uint16_t SendEffectItem(uint8_t effect, uint8_t index, const T_SV_EFFECT_ITEM& item)
{
    cMessage message(COMMAND_DEFINE_EFFECT);
    message.Byte(effect);
    message.Byte(index);
    message.Word(item.value);
    for (float parameter : item.parameters)
        message.Float(parameter);
    return message.Send();
}

}

uint16_t SVInit(const char* company, const char* application, const char* version)
{
    // Also fails when a connection exists already; that one then stays as it is.
    if (!motionLink.Connect())
        return Status(SV_NO_CONNECTION);
    cMessage message(COMMAND_INIT);
    for (const char* text : {company, application, version})
        message.Text(text);
    // A server that doesn't take this is no connection to keep: the next attempt needs the lock.
    if (message.Send() != SV_OK)
        motionLink.Close();
    // Still the status of the introduction, as closing the link doesn't change it.
    return lastStatus;
}

uint16_t SVShutdown()
{
    // Sent directly, so it may overtake queued data, which Close then drops. The link is closed
    // whatever the answer, and the status returned is that of this message.
    SendControl(CONTROL_SHUT_DOWN);
    motionLink.Close();
    return lastStatus;
}

uint16_t SVPause() { return SendControl(CONTROL_PAUSE); }
uint16_t SVResume() { return SendControl(CONTROL_RESUME); }
// Leaves the last status alone.
uint16_t SVAPIVersion() { return API_VERSION; }

uint16_t SVStatus()
{
    const uint16_t status = lastStatus;
    lastStatus = SV_OK;
    return status;
}

uint16_t SVPitchRollData(float pitch, float roll)
{
    return QueueFloats(COMMAND_PITCH_ROLL, {pitch, roll});
}

uint16_t SVRotationVectorData(float a, float b, float c, float d)
{
    return QueueFloats(COMMAND_ROTATION_VECTOR, {a, b, c, d});
}

uint16_t SVAccelerationData(float accelerationX, float accelerationY, float accelerationZ, float rotationX,
                            float rotationY, float rotationZ,
                            float forwardX, float forwardY, float forwardZ, float sideX, float sideY, float sideZ)
{
    return QueueFloats(COMMAND_ACCELERATION, {accelerationX, accelerationY, accelerationZ, rotationX, rotationY, rotationZ,
                                              forwardX, forwardY, forwardZ, sideX, sideY, sideZ});
}

uint16_t SVAbsoluteMovementData(float a, float b, float c, float d, float e, float f, float g)
{
    return QueueFloats(COMMAND_ABSOLUTE_MOVEMENT, {a, b, c, d, e, f, g});
}

uint16_t SVRelativeMovementData(float a, float b, float c, float d, float e, float f, float g)
{
    return QueueFloats(COMMAND_RELATIVE_MOVEMENT, {a, b, c, d, e, f, g});
}

uint16_t SVDefineEffect(uint8_t effect, const T_SV_EFFECT_ITEM* items, uint8_t count)
{
    // Each item is handed over before the next is built. The first failure ends the definition
    // without its end mark.
    for (uint8_t i = 0; i < count; ++i)
        if (SendEffectItem(effect, i, items[i]) != SV_OK)
            return lastStatus;
    // An item of zeros whose index is the count: three items have 0 to 2, the mark has 3. With a
    // count of 0 it is all that is sent, and items isn't read.
    return SendEffectItem(effect, count, {});       // marks the end
}

uint16_t SVPlayEffect(uint8_t effect, uint8_t level, uint8_t third) { return QueueEffect(effect, level, third); }
uint16_t SVStartEffect(uint8_t effect, uint8_t level) { return QueueEffect(effect, level, 0); }
// Stopping is the ordinary effect command with level 0.
uint16_t SVStopEffect(uint8_t effect) { return QueueEffect(effect, 0, 0); }

uint16_t SVGetAddress() { return Status(SV_NOT_SUPPORTED); }

// What the platform can't do: one answer under many names.
#define SAME_AS_GET_ADDRESS __attribute__((alias("SVGetAddress")))
// The alias finds its target by symbol name, which works because skelda.h declares these functions
// extern "C"; the target must be defined in this same source.
uint16_t SVSetAddress() SAME_AS_GET_ADDRESS;
uint16_t SVGetMotionLimitRange() SAME_AS_GET_ADDRESS;
uint16_t SVSetMotionLimitRange() SAME_AS_GET_ADDRESS;
uint16_t SVGetAccelerationPitch() SAME_AS_GET_ADDRESS;
uint16_t SVSetAccelerationPitch() SAME_AS_GET_ADDRESS;
uint16_t SVGetAccelerationRoll() SAME_AS_GET_ADDRESS;
uint16_t SVSetAccelerationRoll() SAME_AS_GET_ADDRESS;
uint16_t SVGetPositionPitch() SAME_AS_GET_ADDRESS;
uint16_t SVSetPositionPitch() SAME_AS_GET_ADDRESS;
uint16_t SVGetPositionRoll() SAME_AS_GET_ADDRESS;
uint16_t SVSetPositionRoll() SAME_AS_GET_ADDRESS;
uint16_t SVGetEffectScaling() SAME_AS_GET_ADDRESS;
uint16_t SVSetEffectScaling() SAME_AS_GET_ADDRESS;
uint16_t SVStartDiagnostic() SAME_AS_GET_ADDRESS;
uint16_t SVDeviceInformation() SAME_AS_GET_ADDRESS;
uint16_t SVDiagnosticStatus() SAME_AS_GET_ADDRESS;
