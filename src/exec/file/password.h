// Passwords as they are kept: a random salt and a digest that takes long to compute, in one word of text.
#pragma once

#include <string>

std::string HashPassword(const char* password);                     // empty when the host has no random numbers
bool        CheckPassword(const char* password, const char* kept);
