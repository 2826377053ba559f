/*
 * Builds an HTML page in one growing string that always ends inside an open table. The constructor
 * opens the first, NextTable closes one and opens another, and Write adds the closing tags to a
 * copy, so the page itself could still grow afterwards.
 */
#include "server/launch_manager/report_page.h"

#include <cstring>

#include "exec/core/log.h"
#include "exec/core/utf8.h"
#include "host/files/files.h"

namespace
{
constexpr char HEAD[] =
    "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">\n"
    "<html><head><meta http-equiv=\"Content-Language\" content=\"en\"><title>Activity Log</title></head>\n"
    "<body text=\"#000000\" bgcolor=\"#ffffff\" alink=\"#00cc99\" link=\"#0000ff\" vlink=\"#294074\">\n";
constexpr char TABLE[] = "<table border=1 cellpadding=0 cellspacing=0 height=20>\n";

// The page names no encoding, so what isn't ASCII is written by its number too.
std::string Escaped(const std::string& text)
{
    std::string escaped;
    for (const char* next = text.c_str(); *next;)
    {
        uint16_t code;
        next               = Utf8Decode(next, &code);
        // Markup characters, quotes and control characters become numbers as well: a less-than
        // sign is written as 60, an e with an acute accent as 233.
        const bool isPlain = code >= ' ' && code < 0x7F && !strchr("<>&\"'", code);
        escaped += isPlain ? std::string(1, char(code)) : "&#" + std::to_string(code) + ';';
    }
    return escaped;
}
}

cReportPage::cReportPage() : m_text(HEAD)
{
    m_text += TABLE;
}

void cReportPage::Line(const char* alignment, T_CELLS cells)
{
    m_text += "<tr>";
    // Only the cell's text is escaped; the alignment goes in as it stands and must be a plain
    // word.
    for (const T_CELL& cell : cells)
        m_text += FormatText("<td align=%s width=%d height=10>", alignment, cell.wide ? 200 : 100) + Escaped(cell.text) + "</td>";
    m_text += "</tr>\n";
}

void cReportPage::NextTable()
{
    m_text.append("</table></BR>").append(TABLE);
}

bool cReportPage::Write(const std::string& path) const
{
    const std::string page = m_text + "</table></body></html>\n";
    return WriteWholeFile(path.c_str(), page.data(), page.size());
}
