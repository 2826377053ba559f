// The game's music: one piece at a time, from the bank of the menus or from that of the races.
#include "game/audio/audio_internal.h"
#include "game/game_base.h"
#include "sound/sound.h"

// Fills two banks with pieces from the game script and keeps at most one piece current in
// audio.music. Starting a menu or race piece goes through Game_PlayMusic, which stops a different
// one first. raceMusic remembers whose turn it is, and the control tick moves it on when a race
// piece has ended. The public calls take the sound lock themselves and some call each other while
// holding it, so it has to allow nesting.
static T_GAME_AUDIO& audio = _GameBase.audio;

static cSoundBank* Game_FillMusicBank(const char* bankName, const t_List& names, bool isLooping)
{
    constexpr uint8_t keepsItsVoice = 255;
    cSoundBank*       bank = NewSoundBank(bankName);
    for (const t_Node* name : NodesOf<t_Node>(names))
    {
        // A name without an extension gets the usual one: "theme" is opened as "theme.ogg".
        cSound* music = OpenGameSound(ExtensionExists(name->name) ? name->name : (name->name + std::string(".ogg")).c_str());
        if (!music)
            continue;
        music->SetLooping(isLooping);
        music->SetPriority(keepsItsVoice);
        AddSoundToBank(bank, music);
    }
    return bank;
}

void Game_CreateMusicBanks()
{
    audio.musics = Game_FillMusicBank("Musics", _GameBase.system.script.music, true);
    audio.raceMusics = Game_FillMusicBank("RaceMusics", _GameBase.system.script.raceMusic, false);
}

static void Game_PlayMusic(const cSoundBank* bank, uint32_t number)
{
    cSound* music = bank ? bank->GetMember(number) : nullptr;
    // Asking for the piece that is already playing lets it go on without a break. Game_StopMusic
    // clears audio.music, so it has to come before the new piece is stored.
    if (music != audio.music)
        Game_StopMusic();
    audio.music = music;
    if (music && !music->IsPlaying())
        music->Start();
}

void Game_PlayMenuMusic(uint32_t number)
{
    const cSoundLock lock;
    Game_PlayMusic(audio.musics, number);
}

void Game_PlayRaceMusic()
{
    const cSoundLock lock;
    Game_PlayMusic(audio.raceMusics, audio.raceMusic);
}

void Game_NextRaceMusic()
{
    const cSoundLock lock;
    if (!audio.raceMusics || audio.raceMusics->CountMembers() == 0)
        return;
    // After the last piece comes the first again: with three, 2 is followed by 0. An empty bank
    // has returned above, as the remainder by 0 is undefined.
    audio.raceMusic = (audio.raceMusic + 1) % audio.raceMusics->CountMembers();
    Game_PlayRaceMusic();
}

// A race lasts longer than a piece.
void Game_ContinueRaceMusic()
{
    // Called with the sound lock held. The comparison with the race bank's current piece keeps
    // menu music from being followed by a race piece.
    if (audio.music && !audio.music->IsPlaying() && audio.music == audio.raceMusics->GetMember(audio.raceMusic))
        Game_NextRaceMusic();
}

void Game_RewindMusic()
{
    const cSoundLock lock;
    // The cast gives null for a sound that isn't streamed and also when there is no music, and
    // then nothing happens.
    if (auto* stream = dynamic_cast<cSoundStream*>(audio.music))
        stream->Rewind();
}

void Game_PauseMusic()
{
    const cSoundLock lock;
    if (audio.music)
        audio.music->Pause();
}

void Game_ResumeMusic()
{
    const cSoundLock lock;
    if (audio.music)
        audio.music->Resume();
}

void Game_StopMusic()
{
    const cSoundLock lock;
    if (audio.music)
        audio.music->Stop();
    audio.music = nullptr;
}

void Game_SetMusicVolume(uint8_t volume)
{
    const cSoundLock lock;
    for (cSoundBank* bank : {audio.musics, audio.raceMusics})
        if (bank)
            bank->SetGain(Game_VolumeToGain(volume));
}
