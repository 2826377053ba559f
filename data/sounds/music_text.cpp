// Reads pieces of music.
#include "music.h"
#include "word_file.h"

namespace
{
// room and room_seconds: how loud the hall is, and how long it sounds on.
const T_SETTINGS PIECE = {{"tempo", 100}, {"bars", 8}, {"level", -4}, {"drive", 3}, {"room_seconds", 1.8}};
// Bars count from 1, and first and last both play. The usual last bar lies beyond the end of most
// pieces; PlayPart cuts it to the bars of the piece.
const T_SETTINGS PART  = {{"octave", 4}, {"gain", -10}, {"side", 0}, {"room", -12}, {"first", 1}, {"last", 1000}};

// The instrument's name must come before the settings. The new part has no bars yet: the "bars"
// lines that follow fill it until the next part begins.
void ReadPart(cWordFile* file, T_PIECE* piece)
{
    T_PART part;
    part.instrument = file->NextWord();
    part.form       = file->ReadSettings("part", PART);
    piece->parts.push_back(part);
}

// Several lines add up to one row of chords. Their names are first looked at when the piece is
// played.
void ReadChords(cWordFile* file, T_PIECE* piece)
{
    for (const std::string& chord : file->OtherWords())
        piece->chords.push_back(chord);
}

void ReadBars(cWordFile* file, T_PIECE* piece)
{
    if (piece->parts.empty())
        file->Fail("no part to play these bars");
    for (const std::string& bar : file->OtherWords())
    {
        // PlayBar reads all 16 steps of a bar without looking at its length.
        if (bar.size() != BAR_STEPS)
            file->Fail("a bar has 16 steps: " + bar);
        piece->parts.back().bars.push_back(bar);
    }
}
}

std::vector<T_PIECE> ReadMusic(const std::string& path)
{
    cWordFile            file(path);
    // Holds for all pieces below it, until another folder is named.
    std::string          folder;
    std::vector<T_PIECE> pieces;
    while (file.NextLine())
    {
        // Every line but "folder" and "piece" belongs to the latest piece, so these two are
        // handled before the check that there is one.
        const std::string word = file.NextWord();
        if (word == "folder")
            folder = file.NextWord();
        else if (word == "piece")
            pieces.push_back({.folder = folder, .name = file.NextWord()});
        else if (pieces.empty())
            file.Fail("no piece yet");
        else if (word == "loop" || word == "once")
            pieces.back().form = file.ReadSettings(word, PIECE);
        else if (word == "chords")
            ReadChords(&file, &pieces.back());
        else if (word == "part")
            ReadPart(&file, &pieces.back());
        else if (word == "bars")
            ReadBars(&file, &pieces.back());
        else
            file.Fail("unexpected word " + word);
    }
    return pieces;
}
