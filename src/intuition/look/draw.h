// The look of the interface: arrows, marks, cut and embossed texts, scaled icons.
#pragma once

#include <cstdint>

struct T_TEXTURE_BANK;

// Either may return a colour with alpha 0: add ALPHA_OPAQUE before drawing with it.
constexpr uint32_t ALPHA_OPAQUE = 0xFF000000;
uint32_t ContrastColourI(uint32_t colour, uint32_t reference);      // the colour, or its inverse when too close to the reference
uint32_t ContrastColourH(uint32_t colour);                          // its inverse

void DrawWorkLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t upper, uint32_t lower);
void DrawWorkLineV(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t right, uint32_t left);
void DrawFillBox(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour);

void DrawSubMenuArrow(int32_t x, int32_t y, int32_t size, uint32_t colour);
void DrawCheckMark(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour);
void DrawPlus(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, bool box);
void DrawMinus(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour, bool box);

void DrawUpArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed);
void DrawDownArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed);
void DrawLeftArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed);
void DrawRightArrow(int32_t x, int32_t y, int32_t w, int32_t h, bool pressed);

// --- Texts at the text position, in its colour and the active font
void DisplayTextDisabled(const char* text, bool disabled);                      // embossed when disabled
void DisplayDDText(const char* text, int32_t width);                            // cut with "..."
void DisplayDDTextDisabled(const char* text, bool disabled, int32_t width);

void DrawIconResize(T_TEXTURE_BANK* bank, uint32_t index, int32_t x, int32_t y, int32_t height);
void DrawIconResizeXY(T_TEXTURE_BANK* bank, uint32_t index, int32_t x, int32_t y, int32_t w, int32_t h);
