// The game's sounds and music.
#include <gtest/gtest.h>

#include "game/system/race_options.h"
#include "support/game_scope.h"
#include "vehicles/world_cars.h"

namespace
{
class GameAudio : public testing::Test
{
protected:
    // Of so many control ticks.
    static float Peak(uint32_t ticks)
    {
        // Two floats, left and right, for each frame of a sixtieth of a second. With 0 ticks
        // nothing is rendered and the peak stays 0.
        std::vector<float> block(2 * LOOPBACK_RATE / 60);
        float              peak = 0;
        while (ticks-- > 0)
        {
            // The handlers run before the sound is rendered, so a volume or flag that a test has
            // set is acted on before its tick is heard. Tests that drop the result call this just
            // to let time pass.
            RefreshHandlers(_IntBase.controlHandlers.head);
            RenderAudio(block.data(), static_cast<uint32_t>(block.size() / 2));
            peak = std::max(peak, *std::ranges::max_element(block));
        }
        return peak;
    }

    cGameInstallation installation;
    cGameScope        game{installation};
    T_GAME_AUDIO&     audio = _GameBase.audio;
};

// Sounds are asked for by number: one that doesn't open would shift the rest.
TEST_F(GameAudio, EverySoundThatTheScriptsNameIsThere)
{
    EXPECT_EQ(audio.menuSounds->CountMembers(), MENU_SOUND_SECOND + 1);
    EXPECT_EQ(audio.musics->CountMembers(), MUSIC_OTHERS + 1);
    EXPECT_EQ(audio.raceMusics->CountMembers(), CountListEntries(&_GameBase.system.script.raceMusic));
    LoadSurfaceProps();
    for (const T_SURFACE_PAIR& ground : SurfacePairs[SURFACE_RUBBER])
    {
        // No surface may name the last rolling sound, hence a bound one lower than for slipping.
        EXPECT_LT(ground.rollSound, GameLink.rollSounds->CountMembers() - 1);
        EXPECT_LT(ground.slipSound, GameLink.slipSounds->CountMembers());
    }
    KillSurfaceProps();
}

TEST_F(GameAudio, OnePieceOfMusicPlaysAtATimeAndThoseOfRacesGoRound)
{
    cSound* menu = audio.music;
    ASSERT_TRUE(menu && menu->IsPlaying());
    const uint32_t pieces = audio.raceMusics->CountMembers();
    // The first call starts piece 1, not piece 0: of three pieces, turns 1 to 4 play 1, 2, 0, 1.
    // The extra turn shows that the round closes.
    for (uint32_t turn = 1; turn <= pieces + 1; ++turn)
    {
        Game_NextRaceMusic();
        for (uint32_t piece = 0; piece < pieces; ++piece)
            EXPECT_EQ(audio.raceMusics->GetMember(piece)->IsPlaying(), piece == turn % pieces);
    }
    EXPECT_FALSE(menu->IsPlaying());

    // At its end a piece hands over to the next.
    const cSound* ending = audio.music;
    audio.music->Stop();
    Peak(2);
    EXPECT_NE(audio.music, ending);
    EXPECT_TRUE(audio.music->IsPlaying());
}

TEST_F(GameAudio, EachVolumeReachesTheEar)
{
    EXPECT_GT(Peak(60), 0.02f);
    Game_SetMusicVolume(0);
    // A new volume takes some ticks to be heard, so they pass before the silence is measured.
    Peak(5);
    EXPECT_LT(Peak(10), 0.0005f);

    float peaks[11] = {};
    for (const uint8_t volume : {10, 8, 0})
    {
        Game_SetSoundVolume(volume);
        // Lets the last countdown sound die away, so that each peak belongs to its own volume. The
        // music is already at 0.
        Peak(40);
        Game_PlayMenuSound(MENU_SOUND_COUNTDOWN);
        peaks[volume] = Peak(10);
    }
    // Volume 8 of 10 gives 0.368 of the full peak, not 0.8: the scale isn't linear.
    EXPECT_NEAR(peaks[8] / peaks[10], 0.368f, 0.02f);
    EXPECT_LT(peaks[0], 0.0005f);

    Game_SetEngineVolume(8);
    // The second muting comes while the first still runs, and must not take its 0 for the volume
    // to return to. After 8 ticks the engine is still mute, after 16 it is back at the level of
    // volume 8.
    Game_MuteEngine(10);
    Game_MuteEngine(100);
    Peak(8);
    EXPECT_EQ(GameLink.volume, 0);
    Peak(8);
    EXPECT_NEAR(GameLink.volume, 0.368f, 0.001f);
}

TEST_F(GameAudio, APauseSilencesAllButTheMenusAndEndsHoweverShortItWas)
{
    Peak(60);
    Game_PlayMenuSound(MENU_SOUND_CHOOSE);      // the pause cuts it off
    GameLink.flags |= GAME_PAUSED;
    Peak(12);
    for (int tick = 0; tick < 10; ++tick)
        EXPECT_LT(Peak(1), 0.0005f);
    Game_PlayMenuSound(MENU_SOUND_CHOOSE);
    EXPECT_GT(Peak(20), 0.02f);

    // With 0 ticks the flag is gone before a handler has seen it, with 2 the pause ends early,
    // with 20 it outlasts the 12 ticks that were enough for silence above.
    for (const uint32_t ticks : {0, 2, 20})
    {
        GameLink.flags |= GAME_PAUSED;
        Peak(ticks);
        GameLink.flags &= ~GAME_PAUSED;
        Peak(15);
        EXPECT_FALSE(HasGameFlag(GAME_SOUNDS_PAUSED));
        EXPECT_EQ(SoundManager.master.current, 1);
        EXPECT_GT(Peak(20), 0.02f) << ticks;
    }
}

// As when somebody only watches the next race of a session.
TEST(RaceAudio, WhoDoesntDriveTheNextRaceIsSilent)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-TRACK 1 -MODE 2 -NUMAI 2");
    const auto              soundingIn = [](const T_DYNAMICS_SCENE* world)
    {
        uint32_t count = 0;
        for (const cCar* car : CarsOf(world))
            for (uint32_t slot = 0; slot < CAR_SOUND_SLOTS; ++slot)
                count += car->sound.IsPlaying(static_cast<T_CAR_SOUND_SLOT>(slot));
        return count;
    };
    game.Drive(600);
    EXPECT_GT(soundingIn(GameLink.raceWorld), 3u);
    // Set before the restart, which is to start a race without computer drivers. Sounds are then
    // counted in storeWorld, no longer in raceWorld.
    Game_LocalPlayer()->computerDrivers = 0;
    Game_RestartLevel();
    game.Drive(60);
    EXPECT_EQ(soundingIn(GameLink.storeWorld), 0u);
}
}
