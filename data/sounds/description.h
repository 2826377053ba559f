// Sounds in words: what a sound is made of, as the description files say it.
//
//     folder HVN/Resources/Samples/Anvil
//
//     sound AnvilHorn
//     loop   seconds 1 level -4            # "once" for a sound that ends
//     tone   pitch 311 harmonics 20        # a layer, with all that isn't said at its usual value
//     peak   pitch 1200 width 900 gain 9   # filters change the layer above them
//
// "sound B like A speed 1.5" takes over A's form and layers, with everything that happens at a rate so much faster.
#pragma once

#include <string>
#include <vector>

#include "word_file.h"

struct T_LAYER
{
    T_WORD_LINE              source;
    std::vector<T_WORD_LINE> filters;
};

struct T_SOUND
{
    std::vector<std::string> folders;       // below the installation; each gets the file
    std::string              name;
    std::string              first;         // of those that are like each other: they share their chance
    T_WORD_LINE              form;          // "loop" or "once"
    std::vector<T_LAYER>     layers;
};

// Throws with the file and line of a mistake.
std::vector<T_SOUND> ReadDescription(const std::string& path);
