// What was played and what was taken, by business day. The pages are written into the folder of the logs, and one is shown.
#pragma once

#include "server/launch_manager/venue.h"

enum T_REPORT_DETAIL : uint32_t { REPORT_RECORDS, REPORT_DETAILED_SUMMARY, REPORT_SUMMARY };

void WriteActivityReports(T_VENUE& venue, T_REPORT_DETAIL shown);
void WriteCreditReports(T_VENUE& venue, T_REPORT_DETAIL shown);
void WriteCreditDayReport(T_VENUE& venue);      // since the venue last opened

// Of a type, formula or cabinet; "Unknown" for one that is gone.
std::string NameAt(const auto& list, uint32_t position)
{
    return position < list.size() ? list[position].name : GetServerText(TEXT_UNKNOWN);
}
