// What the online service may hand to the game: a stored player with his controllers' file, or a block of records.
#include "fuzz/fuzz_context.h"
#include "support/game_scope.h"

// Tries each input first as a block of records and then as a stored player. The game is started
// once and kept for later inputs, so whatever an input adds is taken out again before the next.
static cGameScope* StartGame()
{
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return MessageAnswer::Cancel; });
    static const cGameInstallation installation("fuzzed_profiles");
    auto* game = new cGameScope(installation);
    SetPrintfPipe([](const char*) {});
    return game;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    [[maybe_unused]] static cGameScope* game = StartGame();
    if (RestoreRecordsFromConfig({data, size}, true, nullptr, true))
    {
        Game_BuildRecordsBlock(nullptr, false);
        EmptyList(&_GameBase.players.levelRecords, sizeof(T_LEVEL_RECORD));
    }

    cByteReader reader(data, size);
    if (T_PLAYER* player = Game_RestorePlayerFromConfig(&_GameBase.players.network, &reader))
    {
        // The local player is made active again before the restored one is deleted, so the deleted
        // player is not left active.
        T_PLAYER* local = Game_LocalPlayer();
        Game_SetActivePlayer(player, 0);
        Game_InstallControllerText();
        Game_SetActivePlayer(local, 0);
        Game_DeletePlayer(player);
    }
    return 0;
}
