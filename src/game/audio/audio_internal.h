// What the sources of the game's sounds and music share.
#pragma once

class cSound;

cSound* OpenGameSound(const char* name);        // from the game's own folder; null when it can't be played
void    Game_CreateMusicBanks();
void    Game_ContinueRaceMusic();               // once a control tick
