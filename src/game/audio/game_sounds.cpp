// The game's sounds: their banks, the volumes, and the fade around a pause.
#include <cmath>

#include "exec/script/script_user.h"
#include "game/audio/audio_internal.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "intuition/application/application.h"
#include "sound/sound.h"

// Loads the game's sound banks, turns the players' volumes into gains and carries a pause through
// in steps. Game_PauseSounds and Game_ResumeSounds only note the wish in isPauseWanted and set the
// master volume's target. Game_UpdateSounds compares that wish with GAME_SOUNDS_PAUSED in every
// control tick and stops or resumes the sounds once the master has arrived. The engines' volume is
// smoothed in the same tick and handed on in GameLink.volume. Nearly all of this state is touched
// under a cSoundLock, which nests where these functions call each other.
constexpr float FADE_STEP = 0.2f;       // of the full volume in a tick

static T_GAME_AUDIO& audio = _GameBase.audio;

// --- Banks

cSound* OpenGameSound(const char* name)
{
    constexpr uint32_t flags = uint32_t{SOUND_SHARED} | RES_OWN_NAME;
    return static_cast<cSound*>(OpenAppResource(GameLink.application, &SoundManager.sounds, name, flags, 0));
}

static void Game_LoadMenuSounds()
{
    audio.menuSounds = NewSoundBank("MenuSounds");
    for (const t_Node* name : NodesOf<t_Node>(_GameBase.system.script.sounds))
        AddSoundToBank(audio.menuSounds, OpenGameSound(name->name));
}

static cSoundBank* Game_LoadSoundBank(t_Script* script, const char* section, bool isLooping)
{
    cSoundBank* bank = NewSoundBank(section);
    // The callback captures nothing and finds its bank through this word. It has to be set before
    // the reading starts, and anew for each section, since one script serves all three banks.
    script->user1 = reinterpret_cast<uintptr_t>(bank);
    ReadScriptCommand(script, section, "SAMPLE", [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        auto*          filled = UserOf<cSoundBank>(cursor);
        AddSoundToBank(filled, OpenSound(GetScriptString(&cursor), uint32_t{SOUND_SHARED} | RES_OWN_NAME | RES_QUIET));
    }, 1);
    bank->SetLooping(isLooping);
    return bank;
}

static void Game_LoadMaterialSounds()
{
    t_Script* script = OpenScript((std::string(TextOf(_ResourceBase.systemPath)) + "Resources\\Scripts\\Material_Sounds.ini").c_str());
    if (!script)
        return;
    GameLink.rollSounds = Game_LoadSoundBank(script, "Roll", true);
    GameLink.slipSounds = Game_LoadSoundBank(script, "Slip", true);
    GameLink.hitSounds = Game_LoadSoundBank(script, "Hit", false);
    RemoveResource(script);
}

void Game_InitSoundSystem()
{
    const cSoundLock lock;
    // From the length of a tick to ticks in a second: a period of 20 would give a rate of 50.
    SetSoundManagerAttr(SOUND_FRAME_RATE, 1000.0f / FRAME_PERIOD);
    SetSoundManagerAttr(SOUND_WORLD_SCALE, 1.0f);
    // This has to come before the ramps and the banks below, as it would wipe them out again.
    audio = {};
    for (T_SMOOTHED_VALUE* volume : {&SoundManager.master, &audio.engineVolume})
    {
        volume->ramp = true;
        volume->step = FADE_STEP;
    }
    Game_LoadMenuSounds();
    Game_CreateMusicBanks();
    Game_LoadMaterialSounds();
    Game_SetAllVolumes();
    // Game_SetAllVolumes has only set the target. Moving the current value there as well lets the
    // game start at its volume without a fade.
    SoundManager.master.current = SoundManager.master.target;
    UpdateSoundSystem(nullptr);
}

void Game_KillSounds()
{
    const cSoundLock lock;
    // The current piece belongs to one of the banks below, so it is stopped and forgotten before
    // they go.
    Game_StopMusic();
    for (cSoundBank** bank : {&audio.menuSounds, &audio.musics, &audio.raceMusics, &GameLink.rollSounds,
                              &GameLink.slipSounds, &GameLink.hitSounds})
    {
        if (*bank)
            RemoveResource(*bank);
        *bank = nullptr;
    }

    // The desktop must not stay silent after a game that was closed in its pause.
    SoundManager.masterVolume = SoundManager.master.target = 1.0f;
    GameLink.flags &= ~uint32_t{GAME_SOUNDS_PAUSED};
    audio = {};
}

// --- Volumes

// Each tenth is 4.3 dB.
float Game_VolumeToGain(uint8_t volume)
{
    // 10 gives exp(0) = 1, 9 gives about 0.61 and 1 about 0.011. For 0 the formula would still
    // give about 0.007, so silence is a case of its own.
    return volume == 0 ? 0.0f : std::exp(volume * 0.5f - 5.0f);
}

static void FadeMasterTo(float gain)
{
    SoundManager.masterVolume = SoundManager.master.target = gain;
}

void Game_SetSoundVolume(uint8_t volume)
{
    const cSoundLock lock;
    // Kept even when it can't be applied yet, since both ends of a pause read it from here.
    audio.soundGain = Game_VolumeToGain(volume);
    // When wish and flag agree, playing or fully paused, the master's target is soundGain, so a
    // new volume counts at once. This lets the volume be changed from a menu during the pause.
    if (audio.isPauseWanted == HasGameFlag(GAME_SOUNDS_PAUSED))     // else a fade is under way, and ends with it
        FadeMasterTo(audio.soundGain);
}

void Game_SetEngineVolume(uint8_t volume)
{
    const cSoundLock lock;
    // During a mute the next Game_UpdateSounds sets this target back to 0. engineGain keeps the
    // value for afterwards.
    audio.engineGain = audio.engineVolume.target = Game_VolumeToGain(volume);
}

void Game_SetAllVolumes()
{
    const T_PLAYER* player = Game_LocalPlayer();
    if (!player)
        return;
    Game_SetSoundVolume(GameOptions.sound == 0 ? 0 : player->soundVolume);      // for this run: the player's own choice stays
    Game_SetMusicVolume(player->musicVolume);
    Game_SetEngineVolume(player->engineVolume);
}

void Game_MuteEngine(uint32_t ticks)
{
    const cSoundLock lock;
    if (audio.engineMute == 0)
        audio.engineMute = ticks;
}

// --- Playing

// One that a pause has cut off would stay silent for as long as that lasts.
void Game_PlayMenuSound(uint32_t number)
{
    const cSoundLock lock;
    if (cSound* sound = audio.menuSounds ? audio.menuSounds->GetMember(number) : nullptr)
    {
        if (sound->IsPaused())
            sound->Stop();
        sound->Play();
    }
}

// --- The pause. All fades out before anything stops or goes on, so that nothing clicks. In between the master is up again
// for the menus' sounds.

void Game_PauseSounds()
{
    const cSoundLock lock;
    if (audio.isPauseWanted)
        return;
    audio.isPauseWanted = true;
    // The flag is still set when a resume was asked for but hasn't been carried out. The sounds
    // are paused then, and the master only has to return to its volume. Otherwise it fades to
    // silence first.
    FadeMasterTo(HasGameFlag(GAME_SOUNDS_PAUSED) ? audio.soundGain : 0.0f);
}

void Game_ResumeSounds()
{
    const cSoundLock lock;
    if (!audio.isPauseWanted)
        return;
    audio.isPauseWanted = false;
    // The mirror of Game_PauseSounds: with the sounds really paused, the menus' sounds fade out
    // first. If the pause hasn't taken hold yet, the fade is simply turned round.
    FadeMasterTo(HasGameFlag(GAME_SOUNDS_PAUSED) ? 0.0f : audio.soundGain);
}

static void ForEachPlayingSound(void (cSound::*operation)())
{
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
        (playing->sound->*operation)();
}

static void PauseAllSounds()
{
    // With this flag matching the wish, Game_UpdateSounds doesn't come here again in the next
    // tick.
    GameLink.flags |= GAME_SOUNDS_PAUSED;
    Game_PauseMusic();
    ForEachPlayingSound(&cSound::Pause);
    FadeMasterTo(audio.soundGain);
    // Everything audible has just been paused, so the master may jump up without a fade. Current
    // and target are equal again, which leaves no fade pending.
    SoundManager.master.current = audio.soundGain;
}

static void ResumeAllSounds()
{
    GameLink.flags &= ~uint32_t{GAME_SOUNDS_PAUSED};
    SetSoundManagerAttr(SOUND_DOPPLER_HOLD, DOPPLER_HOLD);
    ForEachPlayingSound(&cSound::Resume);
    Game_ResumeMusic();
    // Only the target is raised. The current value is still where the fade-out ended, so the
    // resumed sounds fade in from there.
    FadeMasterTo(audio.soundGain);
}

void Game_UpdateSounds()
{
    const cSoundLock lock;
    // The target is chosen before the count goes down, so a mute of 3 holds it at 0 for three
    // ticks and the fourth returns to engineGain.
    audio.engineVolume.target = audio.engineMute > 0 ? 0.0f : audio.engineGain;
    GameLink.volume = UpdateSmoothedValue(&audio.engineVolume);
    // Subtracts 1 or 0, so the unsigned counter stops at 0 and doesn't wrap.
    audio.engineMute -= audio.engineMute > 0;
    Game_ContinueRaceMusic();

    // FadeMasterTo changes only the target, so the two differ for as long as a fade runs. With a
    // volume of 0 they are equal from the start, and the switch comes in the next tick.
    const bool hasFaded = SoundManager.master.current == SoundManager.master.target;
    if (hasFaded && audio.isPauseWanted != HasGameFlag(GAME_SOUNDS_PAUSED))
        audio.isPauseWanted ? PauseAllSounds() : ResumeAllSounds();
}
