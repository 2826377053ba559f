/*
 * Turns a driver record into message bytes and back, one of four parts at a time. The Transfer
 * templates hold the layout once, and run with T_SENT_PART to write or with T_HEARD_PART to read.
 * Writing appends to a message that already has its header and then tests the length. Reading
 * works on a copy of the record, which replaces the caller's only after the part number, length,
 * ranges and end have passed.
 */
#include "plugins/zell/driver_record.h"

#include "plugins/zell/zell.h"

namespace zell
{
// Counts the header and the end margin, and binds sender and receiver alike.
constexpr size_t  LONGEST_MESSAGE = 672;        // bytes
constexpr size_t  END_MARGIN      = 4;          // bytes behind each part
constexpr T_RANGE PERCENT         = {0, 100, 0};
constexpr T_RANGE GAIN            = {-FULL_FORCE, FULL_FORCE, 0};

// One function for each part both reads and writes it. Offsets count from the message's start.
namespace
{
struct T_SENT_PART
{
    cRecordWriter& bytes;

    // Fills the gap with zeros: after a 16-byte header, At(208) writes 192. Offsets must ascend,
    // since a smaller one than the present size would wrap to a huge count.
    void At(size_t offset) { bytes.Zeros(offset - bytes.Size()); }
    void Text(const std::string& text) { bytes.Text(text); }

    template <class T>
    void Number(int32_t value, const T_RANGE&)
    {
        bytes.Write(static_cast<T>(value));
    }
};

// One value out of range makes the whole part invalid, and no later value makes it valid again.
struct T_HEARD_PART
{
    cByteReader bytes;
    bool        isValid = true;

    void At(size_t offset) { bytes.Seek(offset); }
    void Text(std::string& text) { text = ReadCountedText(bytes); }

    template <class T>
    void Number(int32_t& value, const T_RANGE& range)
    {
        // Compared in 64 bits, before narrowing. An unsigned 4294967295 would otherwise turn into
        // -1 and could pass a range that allows negative values.
        const auto sent = static_cast<int64_t>(bytes.Read<T>());
        isValid         = isValid && sent >= range.least && sent <= range.most;
        value           = static_cast<int32_t>(sent);
    }
};

void TransferRules(auto& part, auto& choices)
{
    // Must ascend for At. Each value takes two bytes: the mode at 212 ends just where the play
    // mode at 214 begins, while the opponents at 208 are followed by two zeros.
    constexpr std::pair<size_t, T_CHOICE> PLACES[] = {
        {208, CHOICE_OPPONENTS}, {212, CHOICE_MODE}, {214, CHOICE_PLAY_MODE}, {216, CHOICE_LAPS}, {220, CHOICE_SKILL}};
    constexpr size_t EXTRAS = 236, END = 352;

    for (const auto& [offset, choice] : PLACES)
    {
        part.At(offset);
        part.template Number<uint16_t>(choices[choice], CHOICE_RANGES[choice]);
    }
    part.At(EXTRAS);
    part.template Number<uint32_t>(choices[CHOICE_EXTRAS], CHOICE_RANGES[CHOICE_EXTRAS]);
    part.At(END);
}

void TransferTruck(auto& part, auto& record)
{
    // Each slider takes four bytes, so the 48 bytes before the skin hold twelve at most. The skin
    // comes last because its length varies.
    constexpr size_t TUNING = 48, SKIN = 96;

    part.At(TUNING);
    for (uint32_t slider = 0; slider < TUNES; ++slider)
        part.template Number<uint32_t>(record.tuning[slider], TUNE_RANGES[slider]);
    part.At(SKIN);
    part.Text(record.skin);
}

void TransferDevice(auto& part, auto& record)
{
    constexpr size_t LINEARITY = 154, END = 160;

    part.At(LINEARITY);
    part.template Number<int16_t>(record.linearity, PERCENT);
    part.template Number<int16_t>(record.forceGain, GAIN);
    part.At(END);
}

// Part 1 has no fixed offsets: its texts follow each other behind the header, so their order is
// the format. Any number above 3 transfers nothing.
void Transfer(auto& part, auto& record, uint32_t number)
{
    if (number == 0)
        TransferRules(part, record.choices);
    if (number == 1)
        for (auto* text : {&record.name, &record.category, &record.device, &record.car})
            part.Text(*text);
    if (number == 2)
        TransferTruck(part, record);
    if (number == 3)
        TransferDevice(part, record);
}
}

// The player needs a category. Device and skin settings may be missing and become zeros and an
// empty text.
T_DRIVER_RECORD DescribeDriver(const T_PLAYER* player)
{
    const T_CATEGORY_CONFIG*   category = player->categoryConfig;
    const T_CAR_DEVICE_CONFIG* device   = player->deviceConfig;
    return {.choices   = ChoicesOf(player),
            .name      = player->name,
            .category  = category->name,
            .device    = TextOf(player->deviceName),
            .car       = TextOf(category->car),
            .skin      = player->objConfig ? TextOf(player->objConfig->skin) : "",
            .tuning    = TuningOf(player),
            .linearity = device ? device->level : 0,
            .forceGain = device ? device->forces.level : 0};
}

// On false the part is already in the message, so the caller must drop the message.
bool WriteRecordPart(cRecordWriter* message, const T_DRIVER_RECORD& record, uint32_t part)
{
    T_SENT_PART sent{*message};
    Transfer(sent, record, part);
    message->Zeros(END_MARGIN);
    return message->Size() <= LONGEST_MESSAGE;
}

bool ReadRecordPart(cByteReader message, uint32_t part, T_DRIVER_RECORD* record)
{
    // Starts from what earlier parts brought, since each message fills only its own fields.
    T_DRIVER_RECORD heard = *record;
    T_HEARD_PART    bytes{message};
    bytes.At(MESSAGE_HEADER);
    Transfer(bytes, heard, part);
    // An unknown part has read nothing and so looks valid up to here; its number has to be tested
    // as well.
    if (part >= RECORD_PARTS || message.Size() > LONGEST_MESSAGE || !bytes.isValid || !bytes.bytes.Good())
        return false;
    *record = std::move(heard);
    return true;
}
}
