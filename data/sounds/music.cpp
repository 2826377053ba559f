// Plays pieces of music.
#include "music.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>
#include <tuple>

#include "hall.h"
#include "synthesis.h"

namespace
{
constexpr double BEATS      = 4;        // in a bar
constexpr double LAST_SOUND = 2;        // bars behind the last one of a piece that ends
// Also the pitch at which instruments are described: MakeNote changes nothing for this note, so a
// drum sounds just as its description says.
constexpr int    A4         = 69;       // notes count half tones, as on a keyboard
constexpr int    OCTAVE     = 12;

// Half tones above the root. All notes of a chord lie within an octave, so none of these has two that are a half tone apart.
const std::map<std::string, std::vector<int>> CHORDS = {
    {"", {0, 4, 7}},      {"m", {0, 3, 7}},      {"5", {0, 7}},        {"sus", {0, 5, 7}},
    {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}}, {"add9", {0, 2, 4, 7}},
};

struct T_CHORD
{
    int              root;
    std::vector<int> notes;     // 0 to 11, upwards from C
};

// Takes a letter, perhaps "#" or "b", and a key of CHORDS. An unknown letter or kind makes at()
// throw.
T_CHORD ReadChord(const std::string& name)
{
    static const std::map<char, int> ROOTS = {{'C', 0}, {'D', 2}, {'E', 4}, {'F', 5}, {'G', 7}, {'A', 9}, {'B', 11}};

    const bool changed = name.size() > 1 && (name[1] == '#' || name[1] == 'b');
    // A flat adds 11 instead of taking 1 away, so that the remainder below never sees a negative
    // number: "Cb" gives 11, not -1.
    const int  root    = ROOTS.at(name[0]) + (changed ? (name[1] == '#' ? 1 : OCTAVE - 1) : 0);
    T_CHORD    chord{root % OCTAVE, {}};
    for (const int interval : CHORDS.at(name.substr(changed ? 2 : 1)))
        chord.notes.push_back((root + interval) % OCTAVE);
    // Sorted from C upwards, the root needn't be first. "Am" gives 9, 0 and 4, sorted 0, 4, 9, so
    // that the digit 1 plays C and only "r" is sure to play the A.
    std::sort(chord.notes.begin(), chord.notes.end());
    return chord;
}

// The notes that a sign of a bar stands for.
std::vector<int> NotesOf(char sign, const T_CHORD& chord, int octave)
{
    // Octave 4 starts at 60, its C; the A in it is 60 + 9 = 69, which is A4.
    const int        start = OCTAVE * (octave + 1);
    std::vector<int> notes;
    if (sign == 'c')
    {
        for (const int note : chord.notes)
            notes.push_back(start + note);
    }
    else if (sign == 'r')
        notes.push_back(start + chord.root);
    else if (sign >= '1' && sign <= '9')
    {
        const int count = static_cast<int>(chord.notes.size());
        // Digits beyond the chord's size go on an octave higher. For "Am" in octave 4, "4" has
        // index 3: note 0 of the chord and one octave more, 60 + 0 + 12 = 72.
        const int index = sign - '1';
        notes.push_back(start + chord.notes[static_cast<size_t>(index % count)] + OCTAVE * (index / count));
    }
    else
        notes.push_back(A4);        // a drum
    return notes;
}

// Mixes all notes into a dry left and right side and one wet track that feeds the hall. Play()
// gives its result away, so a player plays once.
class cPlayer
{
public:
    cPlayer(const T_PIECE& piece, const std::vector<T_SOUND>& instruments)
        : m_piece(piece), m_instruments(instruments), m_step(StepAt(piece.form["tempo"])), m_random(piece.name.size())
    {
        // A piece that ends gets room for its last notes and the hall to die away. A loop must
        // have exactly its bars, as its end runs on into its beginning.
        const double bars   = piece.form["bars"] + (piece.form.word == "loop" ? 0 : LAST_SOUND);
        const size_t length = m_step * BAR_STEPS * static_cast<size_t>(bars);
        m_dry               = {T_SAMPLES(length), T_SAMPLES(length)};
        m_wet               = T_SAMPLES(length);
    }

    T_STEREO Play()
    {
        // All parts must be mixed before the hall is made, as it answers to the finished wet
        // track.
        for (const T_PART& part : m_piece.parts)
            PlayPart(part);
        for (T_SAMPLES* side : {&m_dry.left, &m_dry.right})
        {
            // Each side draws its own echoes from the running random numbers. The same wet track
            // thus comes back differently left and right, which makes the hall wide.
            const T_SAMPLES hall = Reverberate(m_wet, m_piece.form["room_seconds"], FILE_RATE, &m_random);
            std::transform(side->begin(), side->end(), hall.begin(), side->begin(), std::plus<>());
        }
        SetLevels();
        return std::move(m_dry);
    }

private:
    // Round numbers transform fast.
    static size_t StepAt(double tempo)
    {
        // A step is a quarter of a beat, rounded to a multiple of 20 samples. The length of a
        // piece is then a multiple of 320, which has small factors for the transform in
        // Reverberate; the tempo shifts slightly for it.
        constexpr double ROUND = 20;
        return static_cast<size_t>(std::round(60 * FILE_RATE / tempo * BEATS / BAR_STEPS / ROUND) * ROUND);
    }

    void PlayPart(const T_PART& part)
    {
        // Both sizes are divisors below and in PlayBar.
        if (part.bars.empty() || m_piece.chords.empty())
            throw std::runtime_error(part.instrument + " has no bars or no chords");
        // Bars count from 1 in the text and from 0 here, with the last one included: first 5 and
        // last 8 play bars 4 to 7. The part's own bars start over at its first bar, while chords
        // are counted from the beginning of the piece.
        const size_t first = static_cast<size_t>(part.form["first"]) - 1;
        const size_t last  = static_cast<size_t>(std::min(part.form["last"], m_piece.form["bars"]));
        for (size_t bar = first; bar < last; ++bar)
            PlayBar(part, part.bars[(bar - first) % part.bars.size()], bar);
    }

    void PlayBar(const T_PART& part, const std::string& bar, size_t number)
    {
        const T_CHORD chord = ReadChord(m_piece.chords[number % m_piece.chords.size()]);
        for (size_t step = 0; step < BAR_STEPS; ++step)
        {
            // A "-" is already part of the length of the note before it. At the beginning of a bar
            // it is silent, since notes don't reach across bars.
            if (bar[step] == '.' || bar[step] == '-')
                continue;
            // In "1---2..." the first note ends at step 4. If only "-" follows, nothing is found
            // and the huge result is cut to the end of the bar.
            const size_t end    = std::min(bar.find_first_not_of('-', step + 1), BAR_STEPS);
            // Every fourth step is stressed. The accent is drawn once for a sign, so the notes of
            // a chord share it.
            const double accent = (step % 4 == 0 ? 1.0 : 0.8) + 0.05 * m_random.Next();
            for (const int note : NotesOf(bar[step], chord, static_cast<int>(part.form["octave"])))
                Mix(part, GetNote(part.instrument, note, end - step), number * BAR_STEPS + step, accent);
        }
    }

    // Makes each note once for its instrument, pitch and length. Loudness and side aren't in the
    // key because Mix applies them. The reference stays good when other notes are added, as a map
    // doesn't move its elements.
    const T_SAMPLES& GetNote(const std::string& instrument, int note, size_t steps)
    {
        T_SAMPLES& samples = m_notes[{instrument, note, steps}];
        if (samples.empty())
            samples = MakeNote(instrument, note, static_cast<double>(steps * m_step) / FILE_RATE);
        return samples;
    }

    T_SAMPLES MakeNote(const std::string& instrument, int note, double seconds) const
    {
        const auto known = std::find_if(m_instruments.begin(), m_instruments.end(),
                                        [&](const T_SOUND& sound) { return sound.name == instrument; });
        if (known == m_instruments.end())
            throw std::runtime_error("no instrument " + instrument);
        // A copy, as the description serves other notes and, at the same time, other threads.
        T_SOUND sound = *known;
        // With seconds 0.5 and hold 0.8, a note of 1 second holds for 0.8 and lasts 1.5 seconds.
        sound.form.settings["seconds"] += seconds;
        for (T_LAYER& layer : sound.layers)
        {
            layer.source.settings["hold"] *= seconds;
            if (layer.source.word == "tone")
            {
                // Twelve half tones double the pitch: note 81 turns 440 into 880. Only tones
                // follow the note; noises and filters keep their pitches.
                layer.source.settings["pitch"] *= std::exp2((note - A4) / double{OCTAVE});
                layer.source.settings["to"] *= std::exp2((note - A4) / double{OCTAVE});
            }
        }
        return MakeSound(sound);
    }

    void Mix(const T_PART& part, const T_SAMPLES& note, size_t step, double accent)
    {
        const double gain  = accent * FromDecibels(part.form["gain"]);
        // Side -1 gives the angle 0, all left; 0 gives 0.71 on both; 1 is all right. The squares
        // of both add up to 1, so a part keeps its power wherever it stands.
        const double angle = (part.form["side"] + 1) * std::numbers::pi / 4;
        const double left  = gain * std::cos(angle);
        const double right = gain * std::sin(angle);
        // The hall hears a part equally loud from any side; room counts from the part's own gain.
        const double wet   = gain * FromDecibels(part.form["room"]);
        for (size_t i = 0; i < note.size(); ++i)
        {
            const size_t at = (step * m_step + i) % m_wet.size();       // what a loop's last notes leave is heard at its beginning
            m_dry.left[at] += note[i] * left;
            m_dry.right[at] += note[i] * right;
            m_wet[at] += note[i] * wet;
        }
    }

    // Both sides alike. Only peaks are pressed.
    void SetLevels()
    {
        // One factor for both sides keeps their balance. With a drive of 0 the highest peak enters
        // tanh at 1 and leaves at 0.76, while quiet samples pass nearly unchanged. No sample gets
        // beyond the level.
        const double highest = std::max(Highest(m_dry.left), Highest(m_dry.right));
        const double drive   = FromDecibels(m_piece.form["drive"]) / highest;
        const double gain    = FromDecibels(m_piece.form["level"]);
        for (T_SAMPLES* side : {&m_dry.left, &m_dry.right})
            for (double& sample : *side)
                sample = gain * std::tanh(sample * drive);
    }

    const T_PIECE&              m_piece;
    const std::vector<T_SOUND>& m_instruments;
    size_t                      m_step;         // samples
    cRandom                     m_random;
    T_STEREO                    m_dry;
    T_SAMPLES                   m_wet;
    std::map<std::tuple<std::string, int, size_t>, T_SAMPLES> m_notes;
};
}

T_STEREO PlayPiece(const T_PIECE& piece, const std::vector<T_SOUND>& instruments)
{
    return cPlayer(piece, instruments).Play();
}
