// Page files: generated sources that open a window with its gadgets, and that are read back by their fixed lines.
// Nothing here knows of live windows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "exec/core/types.h"

constexpr uint32_t TAB_CHAIN_START = 0x80000000;        // in tab[0] of the gadget that comes first

// A gadget as it was asked for: the engine adds flags of its own to the live one.
struct T_PAGE_GADGET
{
    std::string name;
    std::string hoverText;          // empty: none, as the next
    std::string font;
    T_RPOS      box = {};           // x and y from the right or bottom edge with the flags for it
    uint32_t    type = 0;           // T_GADGET_TYPE_NUMBER
    uint32_t    flags = 0;          // T_GADGET_FLAGS
    uint32_t    action = 0;         // T_MOUSE_ACTION bits
    uint32_t    itemCode = 0;       // 0: none
    uint32_t    tab[2] = {};        // item codes of the previous and the next one
    uint32_t    tabNumber = 0;      // place in the tab order, from 1; files hold only the links
    int32_t     cursor = 0;
    int32_t     icon = 0;
    int32_t     min = 0, max = 0, step = 0, value = 0;
    int32_t     markWidth = 0, markHeight = 0;
    bool        hasColours = false;
    uint32_t    colour[2] = {};     // background, text
};

struct T_PAGE_WINDOW
{
    std::string             name;
    std::string             bitmap;         // empty: none
    T_RPOS                  rect = {};
    uint32_t                flags = 0;      // T_WINDOW_FLAGS
    uint32_t                mask = 0;       // T_IDCMP: the messages that get a case
    int32_t                 icon = 0;
    std::optional<uint32_t> background;     // without: the usual colour
};

struct T_PAGE_FILE
{
    T_PAGE_WINDOW              window;
    std::vector<T_PAGE_GADGET> gadgets;
};

// Nothing for a text without a whole page; the reason then tells why.
std::optional<T_PAGE_FILE> PageReadText(std::string_view text, std::string* reason);

// Optimised, a gadget's block sets only what differs from the one before.
std::string PageWriteText(const T_PAGE_FILE& page, bool optimise);

bool PageBackup(const std::string& path, const std::string& backupPath);

// A text as it stands between the quotes of a source, and back: a line break is a backslash and an n.
std::string PageEscape(std::string text);
std::string PageUnescape(std::string text);

// --- Item codes and tab order
using T_PAGE_GADGETS = std::vector<T_PAGE_GADGET*>;

uint32_t PageCountItems(const T_PAGE_GADGETS& gadgets);        // the lowest free item code
bool     PageRemapItemCodes(const T_PAGE_GADGETS& gadgets);    // true when there were duplicates
void     PageTabLinks(const T_PAGE_GADGETS& gadgets);          // from the tab numbers
void     PageNumberTabChain(const T_PAGE_GADGETS& gadgets);    // from the links

// --- Constants by name. Files hold the names, so they outlast the values.
struct T_PAGE_NAME
{
    uint32_t         value;
    std::string_view name;
};
using T_PAGE_NAMES = std::span<const T_PAGE_NAME>;

extern const T_PAGE_NAMES GadgetTypeNames;
extern const T_PAGE_NAMES GadgetFlagNames;
extern const T_PAGE_NAMES MouseActionNames;
extern const T_PAGE_NAMES WindowFlagNames;
extern const T_PAGE_NAMES MessageMaskNames;     // "IDCMP_X" lets "ACT_X" through
