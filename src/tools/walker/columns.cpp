/*
 * Formats values as labelled lines and prints such lines in columns. Line() puts a tab between
 * label and value, and PrintColumns() splits at the first tab of each line, so both must keep to
 * it. The other functions turn bits, sizes, vectors and areas into the text of a value.
 */
#include "tools/walker/columns.h"

#include <algorithm>
#include <sstream>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "picasso/text/text.h"
#include "tools/frame/page.h"
#include "vuzivov/vector.h"

constexpr int32_t LABEL_GAP = 6, COLUMN_GAP = 16;       // pixels

// Goes over each column twice, since no value can be placed before all labels are measured.
int32_t PrintColumns(const T_COLUMNS& columns, int32_t x, int32_t y)
{
    int32_t bottom = y;
    StartPrinting(x, y);
    for (const std::string& column : columns)
    {
        std::vector<std::pair<std::string, std::string>> lines;
        std::istringstream                               text(column);
        int32_t                                          valueX = 0, width = 0, lineY = y;
        for (std::string line; std::getline(text, line);)
        {
            const size_t tab = line.find('\t');
            // Without a tab, substr(0, npos) gives the whole line as the label.
            lines.emplace_back(line.substr(0, tab), tab == line.npos ? "" : line.substr(tab + 1));
            // Lines without a tab don't count here, so a long heading doesn't push the values to
            // the right.
            if (tab != line.npos)
                valueX = std::max(valueX, GetStringWidth(lines.back().first.c_str()) + LABEL_GAP);
        }
        for (const auto& [label, value] : lines)
        {
            SetConsoleXY(x, lineY);
            Print("%s", label.c_str());
            SetConsoleXY(x + valueX, lineY);
            Print("%s", value.c_str());
            width = std::max(width, value.empty() ? GetStringWidth(label.c_str()) : valueX + GetStringWidth(value.c_str()));
            lineY += LineHeight();
        }
        x += width + COLUMN_GAP;
        bottom = std::max(bottom, lineY);
    }
    return bottom;
}

std::string Line(const char* label, const std::string& value)
{
    return std::string(label) + "\t: " + value + "\n";
}

std::string Line(const char* label, double value, int decimals)
{
    return Line(label, Formatted("%.*f", decimals, value));
}

std::string NamesOfBits(uint32_t word, std::span<const T_NAMED_BITS> names)
{
    std::string text;
    // A row of several bits needs all of them: with rows 1 "A", 2 "B" and 4 "C", the word 5 gives
    // " A C".
    for (const T_NAMED_BITS& row : names)
        if ((word & row.bits) == row.bits)
            text.append(" ").append(row.name);
    return text;
}

const char* NameOfValue(uint32_t value, std::span<const T_NAMED_BITS> names)
{
    // Compares the whole value, not its bits; the first match wins.
    const auto row = std::ranges::find(names, value, &T_NAMED_BITS::bits);
    return row == names.end() ? "" : row->name;
}

const char* NameOrNone(const t_Node* node)
{
    return node && node->name ? node->name : "None";
}

std::string ExactSize(uint64_t bytes)
{
    char text[64];
    return MemUnitExact(bytes, text);
}

std::string RoundSize(uint64_t bytes)
{
    char text[64];
    return MemUnit(bytes, text);
}

std::string VectorText(const fvector& v, int decimals)
{
    return Formatted("(%.*f,%.*f,%.*f)", decimals, v.x, decimals, v.y, decimals, v.z);
}

std::string AreaText(const T_RPOS& area)
{
    return Formatted("%d,%d,%d,%d", area.x, area.y, area.w, area.h);
}
