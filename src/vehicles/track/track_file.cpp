//     file      version, track count, tracks
//     track     name, settings, point count and size, points, turn count and size, the turns' settings, the turns' names
//     point     id of the linked track, index of the linked point, recorded speed and offset
//     name      byte count, bytes
//
// Version 1009 has a spare byte behind each name. Version 1008 has no sizes, and whole records for points and turns.
#include "vehicles/track/track_file.h"

#include <algorithm>
#include <vector>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/resource/resource_file.h"
#include "vehicles/track/track_internal.h"

namespace
{
constexpr uint32_t VERSION = 1010;
constexpr uint32_t PADDED_VERSION = 1009;
constexpr uint32_t OLD_VERSION = 1008;

// Bytes.
constexpr uint32_t CONFIG_SIZE = 24;
// Two indexes and two floats of four bytes each, as WriteTrack puts them out.
constexpr uint32_t POINT_SIZE = 16;
constexpr uint32_t OLD_POINT_SIZE = 92;
// Begins with the same 24 bytes of settings as the newer format; ReadTurns skips the other 156.
constexpr uint32_t OLD_TURN_SIZE = 180;

std::string WithExtension(const char* path)
{
    return std::string(path) + (ExtensionExists(path) ? "" : ".tti");
}

// --- Writing

struct cTrackWriter : cGrowingWriter
{
    // The count includes the terminating zero: "Main" is written as 5 and five bytes, an empty
    // name as 1 and one byte.
    void WriteName(const STRING& name)
    {
        const char*    text = TextOf(name);
        const uint32_t count = static_cast<uint32_t>(strlen(text)) + 1;
        Write(count);
        Write(text, count);
    }

    // Field by field, 2 + 2 + 5 * 4 = 24 bytes. The order must stay that of ReadConfig, and the
    // sum that of CONFIG_SIZE, or saved files can't be read back.
    void WriteConfig(const T_SPEED_CONFIG& config)
    {
        Write(config.flags, config.type, config.minSpeed, config.maxSpeed, config.curveFactor, config.madness, config.brakingPower);
    }
};

void WriteTrack(cTrackWriter& file, const T_TRACK* track)
{
    file.WriteName(track->name);
    file.WriteConfig(track->header);
    file.Write(track->points.count, POINT_SIZE);
    // Links go out from the stored pair; linkTrack and linkPoint aren't consulted, so a new link
    // is saved only once it has been put into that pair.
    for (const T_TRACK_INFO& point : PointsOf(track))
        file.Write(point.storedLinkId, point.storedLinkIndex, point.recordedSpeed, point.recordedOffset);
    file.Write(track->turns.count, CONFIG_SIZE);
    for (const T_TURN& turn : TurnsOf(track))
        file.WriteConfig(turn.config);
    for (const T_TURN& turn : TurnsOf(track))
        file.WriteName(turn.name);
}

// --- Reading: all of the file first, so that a bad one changes nothing

struct T_STORED_POINT
{
    uint32_t linkId, linkIndex;
    float    speed, offset;
};

struct T_STORED_TURN
{
    T_SPEED_CONFIG config;
    std::string    name;
};

struct T_STORED_TRACK
{
    std::string                 name;
    T_SPEED_CONFIG              header;
    uint32_t                    pointSize;
    std::vector<T_STORED_POINT> points;     // none when their size is another
    std::vector<T_STORED_TURN>  turns;
};

// Turns the bytes into plain copies without touching a track. The first trouble stops the loops
// through Fault, and the caller must ask for it before using what ReadTracks gave.
class cTrackReader
{
public:
    cTrackReader(const void* data, size_t size) : m_bytes(data, size), m_version(m_bytes.Read<uint32_t>()) {}

    uint32_t Version() const { return m_version; }

    std::vector<T_STORED_TRACK> ReadTracks()
    {
        std::vector<T_STORED_TRACK> tracks;
        // An older version gives no tracks and no fault, so that ReadTrackInfo succeeds without
        // changing anything. A version above 1010 is read like 1010.
        if (m_version < OLD_VERSION)
            return tracks;
        // A count that is too large for the file ends here as soon as the bytes run out.
        for (uint32_t left = m_bytes.Read<uint32_t>(); left > 0 && !Fault(); --left)
        {
            T_STORED_TRACK& track = tracks.emplace_back();
            track.name = ReadName();
            track.header = ReadConfig();
            ReadPoints(&track);
            ReadTurns(&track);
        }
        return tracks;
    }

    // Why the file is refused; null while it isn't.
    const char* Fault() const { return m_fault ? m_fault : m_bytes.Good() ? nullptr : "Could not load tracks, the file is cut short"; }

private:
    std::string ReadName()
    {
        const uint32_t size = m_bytes.Read<uint32_t>();
        const auto*    text = reinterpret_cast<const char*>(m_bytes.Take(size));
        m_bytes.Skip(m_version == PADDED_VERSION ? 1 : 0);
        // The name ends at its first zero byte or at its stored size, whichever comes first, so
        // one without a terminator can't run on into the next field.
        return text ? std::string(text, strnlen(text, size)) : "";
    }

    float ReadNumber()
    {
        const float value = m_bytes.Read<float>();
        // One NaN or infinity refuses the whole file, since it would spread through the speeds
        // computed from these settings.
        if (!std::isfinite(value))
            m_fault = "Could not load tracks, a value is not a number";
        return value;
    }

    T_SPEED_CONFIG ReadConfig()
    {
        // Braces make the reads happen from left to right. As arguments of an ordinary function
        // call they could come in another order and mix up the fields.
        return {m_bytes.Read<uint16_t>(), m_bytes.Read<uint16_t>(), ReadNumber(), ReadNumber(), ReadNumber(), ReadNumber(), ReadNumber()};
    }

    void ReadPoints(T_STORED_TRACK* track)
    {
        const uint32_t count = m_bytes.Read<uint32_t>();
        track->pointSize = m_version == OLD_VERSION ? OLD_POINT_SIZE : m_bytes.Read<uint32_t>();
        // Points of another size are passed over, so the settings behind them can still be used.
        // Widening the count first keeps a large product from wrapping at 32 bits where size_t is
        // longer.
        if (track->pointSize != POINT_SIZE)
            return m_bytes.Skip(size_t{count} * track->pointSize);
        // The vector grows with the data that is really there; reserving by the count would let a
        // damaged file ask for any amount of memory.
        while (track->points.size() < count && !Fault())
            track->points.push_back({m_bytes.Read<uint32_t>(), m_bytes.Read<uint32_t>(), ReadNumber(), ReadNumber()});
    }

    void ReadTurns(T_STORED_TRACK* track)
    {
        const uint32_t count = m_bytes.Read<uint32_t>();
        // The order of the tests matters: version 1008 has no size to read, and an earlier fault
        // keeps its own message.
        if (m_version != OLD_VERSION && m_bytes.Read<uint32_t>() != CONFIG_SIZE && !Fault())
            m_fault = "Could not load turns, Speed Config struct has changed";
        while (track->turns.size() < count && !Fault())
        {
            track->turns.push_back({ReadConfig()});
            m_bytes.Skip(m_version == OLD_VERSION ? OLD_TURN_SIZE - CONFIG_SIZE : 0);
        }
        // The names stand behind the settings of all the turns, hence the second loop.
        for (T_STORED_TURN& turn : track->turns)
            turn.name = ReadName();
    }

    // Must be declared before m_version, whose initialiser already reads from it.
    cByteReader m_bytes;
    uint32_t    m_version;
    const char* m_fault = nullptr;
};

// Whether the line is closed is a fact of the scene, whatever the file remembers.
void TakeHeader(T_TRACK* track, const T_SPEED_CONFIG& header)
{
    const uint16_t closed = track->header.flags & TRACK_CLOSED;
    track->header = header;
    // With 0x81 in the file and an open line in the scene, 0x80 is left.
    track->header.flags = (header.flags & ~TRACK_CLOSED) | closed;
}

void TakePoints(T_TRACK* track, const T_STORED_TRACK& stored, const char* path)
{
    // The records are matched by index alone, so with another number of points they would land in
    // the wrong places; then none is taken.
    if (stored.pointSize != POINT_SIZE)
        myprintf(2, "File %s : Could not load points, Track Info struct has changed", path);
    else if (stored.points.size() != track->points.count)
        myprintf(2, "File %s : Could not load points, number of points changed %lu -> %lu", path,
                 static_cast<unsigned long>(track->points.count), stored.points.size());
    else
        for (T_TRACK_INFO& point : PointsOf(track))
        {
            const T_STORED_POINT& from = stored.points[point.index];
            point.storedLinkId = from.linkId;
            point.storedLinkIndex = from.linkIndex;
            point.recordedSpeed = from.speed;
            point.recordedOffset = from.offset;
        }
}

void TakeTrack(T_TRACK* track, const T_STORED_TRACK& stored, const char* path)
{
    TakeHeader(track, stored.header);
    TakePoints(track, stored, path);
    // Stored turns whose name is gone are dropped, and turns that the file doesn't name keep their
    // settings.
    for (const auto& [config, name] : stored.turns)
        if (T_TURN* turn = FindTurnByName(track, name.c_str()))
            turn->config = config;
}

// Version 1008 supplies the track's whole header but only four settings of each turn; minimum
// speed, curve factor and braking power stay as they were. Nothing is taken for the points.
void TakeOldTrack(T_TRACK* track, const T_STORED_TRACK& stored)
{
    TakeHeader(track, stored.header);
    for (const auto& [config, name] : stored.turns)
        if (T_TURN* turn = FindTurnByName(track, name.c_str()))
        {
            turn->config.flags = config.flags;
            turn->config.type = config.type;
            turn->config.maxSpeed = config.maxSpeed;
            turn->config.madness = config.madness;
        }
    CalcTrackSpeeds(track);
}

// --- As text

constexpr char MARKER_PROPERTIES[] = "[DISPLAY]\nHIDE=1\nKILL=1\n\n";

constexpr T_VAL2STRING WRITTEN_FLAGS[] = {
    {TRACK_IGNORE_SKILL, "IGNORE_SKILL"},       {TRACK_USE_BOOST, "USE_BOOST"},
    {TRACK_USE_HANDBRAKE, "USE_HANDBRAKE"},     {TRACK_NO_RESPAWN, "NO_RESPAWN"},
    {TRACK_RESPAWN_FORWARD, "RESPAWN_FORWARD"}, {TRACK_RESPAWN_CENTRE, "RESPAWN_CENTRE"},
    {TRACK_RESPAWN_NO_IA, "RESPAWN_NO_IA"}};

void WriteConfigText(std::string* text, const T_SPEED_CONFIG& config, int madnessDigits, int brakingDigits)
{
    *text += FormatText("MIN_SPEED=%1.0f\nMAX_SPEED=%1.0f\n", config.minSpeed, config.maxSpeed);
    *text += FormatText("MADNESS=%1.*f\nBRAKING_POWER=%1.*f\n", madnessDigits, config.madness, brakingDigits, config.brakingPower);
    // Cleared flags are written as 0 too, so the text states each one outright.
    for (const auto& [flag, name] : WRITTEN_FLAGS)
        *text += FormatText("%s=%d\n", name, (config.flags & flag) != 0);
    *text += "\n\n";
}
}

bool SaveTrack(const T_TABLE* tracks, const char* path)
{
    cTrackWriter file;
    file.Write(VERSION, tracks->count);
    for (const T_TRACK& track : TracksOf(tracks))
        WriteTrack(file, &track);
    return SaveFile(WithExtension(path).c_str(), file.Data(), file.Size()) == FILE_OK;
}

bool ReadTrackInfo(T_TABLE* tracks, const void* data, size_t size, const char* path)
{
    cTrackReader                      reader(data, size);
    const std::vector<T_STORED_TRACK> stored = reader.ReadTracks();
    // Nothing has been changed up to here. This test must stay ahead of the loop, or a file cut in
    // its last track would leave the others half updated.
    if (reader.Fault())
    {
        myprintf(1, "File %s : %s", path, reader.Fault());
        return false;
    }
    for (const T_STORED_TRACK& each : stored)
    {
        T_TRACK* track = FindTrackByName(tracks, each.name.c_str());
        if (track && reader.Version() == OLD_VERSION)
            TakeOldTrack(track, each);
        else if (track)
            TakeTrack(track, each, path);
    }
    return true;
}

bool LoadTrackInfo(T_TABLE* tracks, const char* path)
{
    const std::string name = WithExtension(path);
    T_RFILE*          file = ROpen(name.c_str(), "rl");
    if (!file)
        return false;
    const bool read = ReadTrackInfo(tracks, file->data, file->size, name.c_str());
    // Closed only after the reading, which works directly on the file's data; what the tracks need
    // has been copied by then.
    RClose(file);
    return read;
}

void WriteTrackSettings(std::string* text, const T_TRACK* track)
{
    const char* name = TextOf(track->name);
    *text += FormatText("++++++++++++ Track : %s ++++++++++++\n%s[TRACK]\nNAME=%s\n", name, MARKER_PROPERTIES, name);
    WriteConfigText(text, track->header, 6, 6);
    for (const T_TURN& turn : TurnsOf(track))
    {
        *text += FormatText("------------- Turn : %s -------------\n%s[SECTION]\n", TextOf(turn.name), MARKER_PROPERTIES);
        // The names are indexed by type, so their order must follow T_SECTION_TYPE. A type beyond
        // the last gets no line, which keeps the index inside the table.
        if (turn.config.type <= SECTION_DUMMY)
            *text += FormatText("TYPE=%s\n", turn.config.type == SECTION_STRAIGHT ? "0" : SECTION_TYPE_NAMES[turn.config.type].text);
        // Turns are rounded more than the track: a madness of 0.1 becomes 0.10 here and 0.100000
        // above.
        WriteConfigText(text, turn.config, 2, 0);
    }
}
