// What an exported game has for its player alone: a first user, painted skins, and the pictures that he may add to. It lies apart and
// goes to its place where he has nothing yet, so that a newer copy over an older one keeps what is his.
#pragma once

#include <string>

constexpr char STARTER[] = "Starter";       // below the root folder, with folders like those there

void TakeStarterIn(const std::string& root);        // with its trailing backslash
