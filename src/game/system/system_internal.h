// The steps of the game's start and stop that lie in files of their own.
#pragma once

// --- game_config.cpp
void Game_OpenConfig();
void RestorePlayersFromConfig();
void Game_CloseConfig();

// --- direct_start.cpp
void Game_ApplyOptionsToPlayer();

// --- session_services.cpp
void Game_InitNetwork();
void Game_RemoveNetwork();
