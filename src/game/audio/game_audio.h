// The game's own sounds and its music: menu sounds, the surfaces' sounds that cars copy, the volumes and the fade around a
// pause. One piece of music plays at a time.
//
// Game_UpdateSounds runs in every control tick; all else may be called from either task.
#pragma once

#include <cstdint>

#include "sound/smoothed_value.h"

class cSound;
class cSoundBank;

// By their places in the game script's line "SOUNDS".
enum T_MENU_SOUND : uint32_t
{
    MENU_SOUND_MOVE,
    MENU_SOUND_CHOOSE,
    MENU_SOUND_BACK,
    MENU_SOUND_REFUSE,
    MENU_SOUND_COUNTDOWN,
    MENU_SOUND_START,
    MENU_SOUND_CHECKPOINT,
    MENU_SOUND_LAST_SECONDS,    // each of the last five
    MENU_SOUND_SECOND,          // and of the five before
};

// And in its line "MUSIC".
enum T_MENU_MUSIC : uint32_t
{
    MUSIC_TITLE,
    MUSIC_MENU,
    MUSIC_OUT,                  // the player's car has left the race
    MUSIC_WINNER,               // by place from here
    MUSIC_SECOND,
    MUSIC_THIRD,
    MUSIC_OTHERS,
};

constexpr float DOPPLER_HOLD = 2;       // ticks without the doppler effect after the listener has jumped

// Guarded by the sound system's semaphore.
struct T_GAME_AUDIO
{
    cSoundBank*      menuSounds;
    cSoundBank*      musics;            // each goes round
    cSoundBank*      raceMusics;        // each plays once
    cSound*          music;             // the current one, or null
    uint32_t         raceMusic;         // index of the one whose turn it is

    float            soundGain;         // the master volume while nothing is paused
    float            engineGain;
    T_SMOOTHED_VALUE engineVolume;      // what the cars get
    uint32_t         engineMute;        // ticks left
    bool             isPauseWanted;     // GAME_SOUNDS_PAUSED follows once the master has faded
};

// --- Start and stop; the game script is read and there is a local player
void Game_InitSoundSystem();
void Game_KillSounds();
void Game_UpdateSounds();

// --- Volumes, in tenths: 10 is full, 0 silence
float Game_VolumeToGain(uint8_t volume);
void  Game_SetAllVolumes();             // the local player's
void  Game_SetSoundVolume(uint8_t volume);
void  Game_SetEngineVolume(uint8_t volume);
void  Game_SetMusicVolume(uint8_t volume);
void  Game_MuteEngine(uint32_t ticks);  // nothing while an earlier one lasts

// --- Sounds
void Game_PlayMenuSound(uint32_t number);       // T_MENU_SOUND
void Game_PauseSounds();
void Game_ResumeSounds();

// --- Music
void Game_PlayMenuMusic(uint32_t number);       // T_MENU_MUSIC
void Game_PlayRaceMusic();
void Game_NextRaceMusic();
void Game_RewindMusic();
void Game_PauseMusic();
void Game_ResumeMusic();
void Game_StopMusic();
