// A report as it is written: an HTML page of tables.
#pragma once

#include <initializer_list>
#include <string>

struct T_CELL
{
    std::string text;           // UTF-8; whatever it holds, it is shown and never obeyed
    bool        wide = false;
};

using T_CELLS = std::initializer_list<T_CELL>;

class cReportPage
{
public:
    cReportPage();

    void Header(T_CELLS cells) { Line("center", cells); }
    void Row(T_CELLS cells) { Line("right", cells); }
    void NextTable();

    bool Write(const std::string& path) const;

private:
    void Line(const char* alignment, T_CELLS cells);

    std::string m_text;
};
