/*
 * Fills the settings from a stored block and writes them back. The block has a fixed part, with
 * the counters, the memory explorer's choices and the flags and counts of the other two graph
 * sets, followed by graph records of varying length. Read and Write, and ReadGraph and WriteGraph
 * below them, must agree field by field, because the block carries no field names. Reading goes
 * into a fresh object that replaces the current one once the whole block proved readable.
 */
#include "tools/kortal/settings.h"

#include <algorithm>

#include "picasso/display/frame.h"

// Bytes before the first graph record: 8 for the counter set, 12 for each of 12 counters, 12 for
// the memory explorer, 16 for each of two sets, 8 for sound, 8 zeros and 4 for the total, so 216.
constexpr uint32_t FIXED_SIZE = 216;

// The order is part of the stored block, which holds no counter names. Another entry would also
// make the fixed part 12 bytes longer.
const std::array<T_DRAW_COUNTER, 12> DRAW_COUNTERS = {{
    {"Pixels In", "In", &DrawStats.pixelsIn, 0xFF0000},
    {"Chroma fail", "CFail", &DrawStats.chromaFails, 0x00FF00},
    {"ZBuffer fail", "ZFail", &DrawStats.depthFails, 0x0000FF},
    {"ABuffer fail", "AFail", &DrawStats.alphaFails, 0xFFFF00},
    {"Pixels out", "Out", &DrawStats.pixelsOut, 0xFF00FF},
    {"Pixels written", "Write", &DrawStats.pixelsWritten, 0x00FFFF},
    {"Pixels read", "Read", &DrawStats.pixelsRead, 0x7F0000},
    {"Points drawn", "Points", &DrawStats.points, 0x7F7F00},
    {"Lines drawn", "Lines", &DrawStats.lines, 0x007F7F},
    {"Triangles processed", "Processed", &DrawStats.trianglesProcessed, 0x7F007F},
    {"Triangles drawn", "Drawn", &DrawStats.trianglesDrawn, 0xFF0000},
    {"Swap buffer", "Swap", &DrawStats.bufferSwaps, 0x00FF00},
}};

// Gives the counters their names, which Read relies on, as it fills in just their looks.
T_KORTAL_SETTINGS::T_KORTAL_SETTINGS()
{
    for (const T_DRAW_COUNTER& counter : DRAW_COUNTERS)
        counters.push_back({.first = counter.name, .second = counter.shortName, .colour = counter.colour});
}

// --- Reading

static T_GRAPH_SPEC ReadGraph(cByteReader& reader, uint16_t window)
{
    T_GRAPH_SPEC graph = {.first = {}, .colour = reader.Read<uint32_t>(), .divider = reader.Read<uint32_t>(),
                          .history = reader.Read<uint16_t>()};
    // WriteGraph stores the history as a 32-bit word, of which half is read above.
    reader.Skip(2);
    const uint32_t firstSize  = reader.Read<uint32_t>();
    uint32_t       secondSize = 0;
    // Both branches take 8 bytes, so a record has 24 before its names. A time graph named "Main"
    // and "Draw" takes 24 + 5 + 5 = 34.
    if (window == KORTAL_TIMES)
    {
        secondSize   = reader.Read<uint32_t>();
        // Folds an unknown number into the range: 7 becomes 2.
        graph.source = reader.Read<uint16_t>() % TIME_SOURCES;
        reader.Skip(2);
    }
    else
    {
        graph.minimum = reader.Read<int32_t>();
        graph.maximum = reader.Read<int32_t>();
    }
    graph.first  = ReadTextField(reader, firstSize);
    graph.second = ReadTextField(reader, secondSize);
    return graph;
}

void T_KORTAL_SETTINGS::Read(cByteReader reader)
{
    T_KORTAL_SETTINGS read;
    const auto        readFlags = [&](uint16_t window)
    {
        read.SetOf(window).flags = reader.Read<uint32_t>();
        read.SetOf(window).spare = reader.Read<uint32_t>();
    };
    readFlags(KORTAL_COUNTERS);
    for (T_GRAPH_SPEC& counter : read.counters)
    {
        counter.colour    = reader.Read<uint32_t>();
        counter.divider   = reader.Read<uint32_t>();
        const bool active = reader.Read<uint16_t>() != 0;
        counter.history   = reader.Read<uint16_t>();
        // Copied after its look has been read. The graphs thus come back in the order of the
        // counters, not in that of their adding.
        if (active)
            read.SetOf(KORTAL_COUNTERS).graphs.push_back(counter);
    }
    for (uint32_t* word : {&read.pool, &read.block, &read.mapLine})
        *word = reader.Read<uint32_t>();

    // The counts stand in the fixed part but the records behind it, so they wait here until both
    // sets are read.
    std::vector<std::pair<uint16_t, uint32_t>> counts;
    for (const uint16_t window : {KORTAL_TIMES, KORTAL_VALUES})
    {
        readFlags(window);
        counts.emplace_back(window, reader.Read<uint32_t>());
        reader.Skip(sizeof(uint32_t));
    }
    read.soundFlags      = reader.Read<uint32_t>();
    read.windowParameter = reader.Read<int16_t>();
    read.windowKind      = reader.Read<uint16_t>();
    // Jumps over the zeros and the total size.
    reader.Seek(FIXED_SIZE);
    // Records of times come first, as Write puts them. A count too large for the block ends when
    // the reader runs out.
    for (const auto& [window, count] : counts)
        for (uint32_t i = 0; i < count && reader.Good(); ++i)
            read.SetOf(window).graphs.push_back(ReadGraph(reader, window));
    if (reader.Good())
        *this = read;
}

// --- Writing

static void WriteGraph(cRecordWriter& writer, const T_GRAPH_SPEC& graph, bool isTime)
{
    // The sizes include the closing zero.
    for (const uint32_t word : {graph.colour, graph.divider, uint32_t{graph.history}, static_cast<uint32_t>(graph.first.size() + 1)})
        writer.Write(word);
    writer.Write(isTime ? static_cast<int32_t>(graph.second.size() + 1) : graph.minimum);
    writer.Write(isTime ? int32_t{graph.source} : graph.maximum);
    writer.Write(graph.first.c_str(), graph.first.size() + 1);
    if (isTime)
        writer.Write(graph.second.c_str(), graph.second.size() + 1);
}

void T_KORTAL_SETTINGS::Write(cRecordWriter& writer) const
{
    const auto& [drawn, times, values] = sets;
    writer.Write(drawn.flags);
    writer.Write(drawn.spare);
    for (const T_GRAPH_SPEC& counter : counters)
    {
        writer.Write(counter.colour);
        writer.Write(counter.divider);
        // From the set comes just whether a graph of that name is there; the look is that of
        // counters.
        writer.Write(static_cast<uint16_t>(std::ranges::count(drawn.graphs, counter.first, &T_GRAPH_SPEC::first)));
        writer.Write(counter.history);
    }
    for (const uint32_t word : {pool, block, mapLine})
        writer.Write(word);

    // Collected apart, because each set's entry in the fixed part gives the byte size of its
    // records, which come later.
    cRecordWriter graphs;
    for (const T_GRAPH_SET* set : {&times, &values})
    {
        const uint32_t before = graphs.Size();
        for (const T_GRAPH_SPEC& graph : set->graphs)
            WriteGraph(graphs, graph, set == &times);
        for (const uint32_t word : {set->flags, set->spare, static_cast<uint32_t>(set->graphs.size()), graphs.Size() - before})
            writer.Write(word);
    }
    writer.Write(soundFlags);
    writer.Write(windowParameter);
    writer.Write(windowKind);
    writer.Zeros(2 * sizeof(uint32_t));
    writer.Write(FIXED_SIZE + graphs.Size());
    writer.Write(graphs.Data(), graphs.Size());
}
