// What pages are made of below their frame: page windows, the values of slider-like gadgets, and their texts.
// Slider-like are GADGET_TYPE_SCROLLBAR and GADGET_TYPE_SLIDER. Texts are printed in the active font.
#pragma once

#include <cstdint>

#include "exec/core/types.h"

struct t_gadget;
struct t_List;
struct t_Window;

// --- Windows
uint32_t Game_MenuPageMsg(t_Window* window, uint32_t item, uint32_t message, void* data);

// Over the whole of the game window unless it is placed. When the parent has a child of that name already, that one comes to the
// front and the result is null. The window keeps the pointer to its name.
t_Window* Game_OpenPageWindow(uint32_t identifier, t_Window* parent, const char* name, const T_RPOS* placement);

// Each is the current one meanwhile. Combos are entered, not visited.
void      Game_ForEachPageGadget(t_Window* window, void (*function)(t_Window* window, t_gadget* gadget));
t_gadget* Game_MarkGadget(t_Window* window, uint32_t itemCode);     // hides it; null when there is none
void      Game_AddListRows(t_Window* window, t_gadget* listBox, const t_List* names);

// Both take out what a file name can't hold; false when there was some.
bool Game_CleanName(char* text);
bool Game_CleanPlayerName(char* text);      // which may have an apostrophe; and the blanks at its ends

// --- Values
int32_t     Game_GetSliderValue(const t_gadget* gadget);                // 0 of other gadgets
int32_t     Game_SetSliderValue(t_gadget* gadget, int32_t value);       // the nearest multiple of its step, which is returned
void        Game_SetSliderRange(t_gadget* gadget, int32_t minimum, int32_t maximum, int32_t step);     // two positions go round
void        Game_SetGadgetStep(t_gadget* gadget, int32_t page);
const char* Game_SetGadgetText(t_gadget* gadget, const char* text);

// A horizontal scroll bar as a choice between arrows, a vertical one as a thin bar.
void   Game_DrawSliderGadget(t_Window* window, t_gadget* gadget);
T_RPOS Game_SliderTrack(const t_gadget* gadget);        // of a horizontal one: what lies between its arrows

// --- Text
void Game_PrintOutlined(const char* text, int32_t x, int32_t y, int32_t offset, uint8_t alpha);     // the outline alone
void Game_PrintThickOutlined(const char* text, int32_t dx, int32_t dy, uint32_t colour);            // these two at the text position
void Game_PrintShadowed(const char* text, int32_t dx, int32_t dy, uint32_t colour);
void Game_PrintCentered(int32_t x, int32_t y, int32_t width, int32_t height, const char* text);
void Game_PrintRightAligned(int32_t x, int32_t y, int32_t width, int32_t height, const char* text);
void Game_PrintGadgetText(const t_gadget* gadget, const char* text);
void Game_PrintLabelText(const t_gadget* gadget, const char* text);                                 // at its top

uint32_t Game_GadgetHighlightColour(t_Window* window, t_gadget* gadget);        // becomes the text colour

// --- Display functions of gadgets: the name, and the value in words
void Game_PrintGadgetLabel(t_Window* window, t_gadget* gadget);
void Game_ShowDecibels(t_Window* window, t_gadget* gadget);
void Game_ShowPercent(t_Window* window, t_gadget* gadget);
void Game_ShowNumber(t_Window* window, t_gadget* gadget);
void Game_ShowDuration(t_Window* window, t_gadget* gadget);         // seconds
void Game_ShowEnvironmentMode(t_Window* window, t_gadget* gadget);
void Game_ShowQualityLevel(t_Window* window, t_gadget* gadget);     // 0 off to 7 maximum
