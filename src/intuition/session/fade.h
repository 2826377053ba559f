// Full-screen fades from and to a colour.
#pragma once

#include <cstdint>

struct T_TEXTURE;

void FadeIn(uint32_t colour, T_TEXTURE* texture);
void FadeOut(uint32_t colour, T_TEXTURE* texture);
void RemoveFades();
void FadeOutAndWait();                                          // with the session's closing colour
void DrawFade(int32_t level, uint32_t colour, T_TEXTURE* texture);     // level 0 clear to 255 full colour
