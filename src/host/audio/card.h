// The sound card itself. It asks for samples whenever it needs them, on a thread of its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The one that the system prefers comes first. Empty without a card, and where the system names none.
std::vector<std::string> ListCards();

struct T_AUDIO_FORMAT
{
    uint32_t rate;          // frames a second
    uint32_t channels;      // 2 or 6, in the order of T_AUDIO_BLOCK
};
T_AUDIO_FORMAT GetCardFormat(const char* name);     // what suits the card best

// A card that vanishes is replaced by the one that the system then prefers, as soon as there is one; until then the
// samples are asked for as before, and nobody hears them. A named one that comes back plays again. Null stands for the
// preferred card.
bool OpenCard(const char* name, const T_AUDIO_FORMAT& format, void (*play)(float* samples, uint32_t frames));
void CloseCard();
