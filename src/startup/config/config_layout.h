// Which controls the two dialogs have, in which groups, and what they are called.
#pragma once

#include <vector>

#include "startup/config/config_form.h"

enum class ControlKind
{
    Combo,
    EditableCombo,
    CheckBox,
    Radio,          // stands beside the one before it
    Button,
};

// English, French, German, Russian, Polish. The developer's dialog knows only the first.
struct T_CONFIG_LABEL
{
    const char* texts[5];
};

struct T_CONFIG_ROW
{
    T_CONFIG_CONTROL control;
    ControlKind      kind;
    T_CONFIG_LABEL   label;
};

struct T_CONFIG_GROUP
{
    int32_t                   column;
    T_CONFIG_LABEL            title;
    std::vector<T_CONFIG_ROW> rows;
};

struct T_CONFIG_LAYOUT
{
    T_CONFIG_LABEL              title;
    std::vector<T_CONFIG_GROUP> groups;
    std::vector<T_CONFIG_ROW>   buttons;        // along the bottom; the first is that of the Enter key
};

const T_CONFIG_LAYOUT& GetConfigLayout(bool forDeveloper);
