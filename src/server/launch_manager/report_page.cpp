#include "server/launch_manager/report_page.h"

#include <bit>
#include <cstdint>

#include "exec/core/log.h"
#include "host/files/files.h"

namespace
{
constexpr char HEAD[] =
    "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">\n"
    "<html><head><meta http-equiv=\"Content-Language\" content=\"en\"><title>Activity Log</title></head>\n"
    "<body text=\"#000000\" bgcolor=\"#ffffff\" alink=\"#00cc99\" link=\"#0000ff\" vlink=\"#294074\">\n";
constexpr char TABLE[] = "<table border=1 cellpadding=0 cellspacing=0 height=20>\n";

uint32_t TakeCharacter(std::string_view& text)
{
    const int length = std::countl_one(uint8_t(text[0]));
    uint32_t  code   = uint8_t(text[0]) & (0x7F >> length);
    text.remove_prefix(1);
    for (int taken = 1; taken < length && !text.empty() && (text[0] & 0xC0) == 0x80; ++taken, text.remove_prefix(1))
        code = code << 6 | (text[0] & 0x3F);
    return code;
}

// The page names no encoding, so what isn't ASCII is written by its number too.
std::string Escaped(std::string_view text)
{
    std::string escaped;
    while (!text.empty())
    {
        const uint32_t code    = TakeCharacter(text);
        const bool     isPlain = code >= ' ' && code < 0x7F && std::string_view("<>&\"'").find(char(code)) == text.npos;
        escaped += isPlain ? std::string(1, char(code)) : "&#" + std::to_string(code) + ';';
    }
    return escaped;
}
}

cReportPage::cReportPage() : m_text(std::string(HEAD) + TABLE) {}

void cReportPage::Line(const char* alignment, T_CELLS cells)
{
    m_text += "<tr>";
    for (const T_CELL& cell : cells)
        m_text.append(FormatText("<td align=%s width=%d height=10>", alignment, cell.wide ? 200 : 100)).append(Escaped(cell.text) + "</td>");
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
