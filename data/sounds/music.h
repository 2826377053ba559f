// Music in words, played by instruments that are described like sounds.
//
//     piece  MenuMusic
//     loop   tempo 92 bars 16                      # "once" for a piece that ends
//     chords Am F C G                              # one a bar, over and over
//     part   Pluck octave 4 gain -10 side 0.3      # side: -1 left to 1 right
//     bars   1234321212343212 1...2...3...2...     # what it plays, bar by bar, over and over
//
// A bar has 16 steps: a digit counts the chord's notes upwards from the octave's C, "r" is its root, "c" the whole chord,
// "x" a drum, "-" holds the note before it and "." is silence.
//
// An instrument's pitches are those of its A above middle C. What it holds is a share of the note's length, and its
// seconds are what sounds on behind the note.
#pragma once

#include <string>
#include <vector>

#include "description.h"
#include "signal.h"

constexpr size_t BAR_STEPS = 16;

struct T_PART
{
    T_WORD_LINE              form;          // "part"
    std::string              instrument;
    std::vector<std::string> bars;
};

struct T_PIECE
{
    std::string              folder;        // below the installation
    std::string              name;
    T_WORD_LINE              form;          // "loop" or "once"
    std::vector<std::string> chords;
    std::vector<T_PART>      parts;
};

// Throws with the file and line of a mistake.
std::vector<T_PIECE> ReadMusic(const std::string& path);

struct T_STEREO
{
    T_SAMPLES left, right;
};
T_STEREO PlayPiece(const T_PIECE& piece, const std::vector<T_SOUND>& instruments);
