// A small window that designs one filter of a car's motion and shows its response.
#pragma once

#include <functional>

struct t_Window;
struct T_FILTER;

// One for each name among the editor's children: an open one comes to the front. The name must last. The function is asked
// for the filter at every use; once it answers null the tool closes.
t_Window* OpenFilterTool(t_Window* editor, std::function<T_FILTER*()> filter, const char* name);

void CloseFilterTools(t_Window* editor);
