/*
 * Turns the launch and sale records into HTML pages and has the desk show one. The two full
 * reports group their records by business day and fill three pages at once, from single records to
 * a line for each day, and Publish shows the one that was asked for. AddSales prints the sales and
 * returns the sums that AddFormulas and AddTotal print, so it has to run first. The day report
 * puts these three parts on one page and picks its sales by opening hour instead of by business
 * day.
 */
#include "server/launch_manager/reports.h"

#include <ctime>
#include <map>

#include "exec/core/log.h"
#include "host/files/files.h"
#include "server/launch_manager/file_names.h"
#include "server/launch_manager/report_page.h"
#include "server/launch_manager/venue_files.h"

namespace
{
constexpr uint32_t NOON = 12;

// --- Times

std::tm LocalTime(int64_t seconds)
{
    const std::time_t time = seconds;
    std::tm           local;
    localtime_r(&time, &local);
    return local;
}

// By the calendar: a day isn't always 24 hours long.
int64_t HourOfDay(int64_t seconds, int daysLater, uint32_t hour)
{
    const std::tm day   = LocalTime(seconds);
    // mktime puts overflowing days right: January 31 and one day later become February 1. The -1
    // lets it find out by itself whether summer time holds. Hour 24 is taken as 0 of the same day.
    std::tm       local = {.tm_hour = int(hour % 24), .tm_mday = day.tm_mday + daysLater, .tm_mon = day.tm_mon, .tm_year = day.tm_year,
                           .tm_isdst = -1};
    return std::mktime(&local);
}

std::string DateText(int64_t seconds)
{
    const std::tm local = LocalTime(seconds);
    // Months count from 0 and years from 1900, so month 0 of year 124 is 01/2024.
    return FormatText("%02d/%02d/%02d", local.tm_mday, local.tm_mon + 1, local.tm_year + 1900);
}

std::string HourText(int64_t seconds)
{
    const std::tm local = LocalTime(seconds);
    return FormatText("%02d:%02d", local.tm_hour, local.tm_min);
}

// Noon of the day that a moment counts for. A venue that closes in the morning counts the night for the day before.
int64_t BusinessDay(int64_t time, uint32_t finishHour)
{
    // With a finish hour of 3, a launch at 03:59 still counts for the day before and one at 04:00
    // for the new day. A finish hour of 12 or later moves nothing.
    const bool isNight = finishHour < NOON && uint32_t(LocalTime(time).tm_hour) <= finishHour;
    return HourOfDay(time, isNight ? -1 : 0, NOON);
}

template <class T_RECORD>
struct T_DAY
{
    int64_t               date;     // any moment of it
    std::vector<T_RECORD> records;
};

// By date: while the clock was wrong, records of other days came between.
template <class T_RECORD>
std::map<int64_t, T_DAY<T_RECORD>> BusinessDays(const T_VENUE& venue, const auto& records, uint32_t T_RECORD::*time)
{
    // Noon is the same number for all records of a day, so it serves as the key, and the map hands
    // out the days in order of time.
    std::map<int64_t, T_DAY<T_RECORD>> days;
    for (const T_RECORD& record : records)
    {
        const int64_t date = BusinessDay(record.*time, venue.settings.finishHour);
        // try_emplace leaves a day that is already there as it is and returns it, so records join
        // it in the order they were stored.
        days.try_emplace(date, T_DAY<T_RECORD>{date, {}}).first->second.records.push_back(record);
    }
    return days;
}

// --- Sums

struct T_SUM
{
    uint64_t count = 0, value = 0;
};

// All that are gone share one.
struct T_SUMS
{
    std::map<uint32_t, T_SUM> byPosition;
    uint64_t                  total = 0;

    void Add(const auto& list, uint32_t position, uint32_t value)
    {
        // With 4 items in the list, positions 4 and 9 both go under NO_POSITION, so their values
        // still count.
        T_SUM& sum = byPosition[position < list.size() ? position : NO_POSITION];
        ++sum.count;
        sum.value += value;
        total += value;
    }
};

std::string MinutesText(uint64_t minutes)
{
    return std::to_string(minutes) + " mn";
}

std::string AmountText(uint64_t amount)
{
    return std::to_string(amount) + ' ' + GetServerText(TEXT_CURRENCY);
}

// --- Pages

using T_PAGES = std::array<cReportPage, 3>;     // by T_REPORT_DETAIL

// In the order of T_REPORT_DETAIL, which also indexes the pages: Activity.html,
// ActivityDetailedSummary.html, ActivitySummary.html.
constexpr const char* PAGE_ENDINGS[] = {".html", "DetailedSummary.html", "Summary.html"};

std::string PagePath(const std::string& name)
{
    return std::string(VENUE_LOGS) + '\\' + name;
}

bool WritePage(T_VENUE& venue, const cReportPage& page, const std::string& name)
{
    // Asked for before each page, as the folder may not be there yet.
    MakeFolder(VENUE_LOGS);
    const bool written = page.Write(PagePath(name));
    if (!written)
        TellNotSaved(venue, PagePath(name));
    return written;
}

void Publish(T_VENUE& venue, const T_PAGES& pages, const std::string& name, T_REPORT_DETAIL shown)
{
    // The first page that fails ends it: the operator is told once, nothing is shown, and pages
    // written before it stay.
    for (uint32_t detail = 0; detail < pages.size(); ++detail)
        if (!WritePage(venue, pages[detail], name + PAGE_ENDINGS[detail]))
            return;
    venue.desk.ShowReport(PagePath(name + PAGE_ENDINGS[shown]));
}

void AddDays(T_PAGES& pages, const auto& days, auto addDay)
{
    for (const auto& [date, day] : days)
    {
        // The headers stand in the first table, so the first day goes on in that one. The summary
        // isn't split, as a day is a single row there.
        if (date != days.begin()->first)
        {
            pages[REPORT_RECORDS].NextTable();
            pages[REPORT_DETAILED_SUMMARY].NextTable();
        }
        addDay(day);
    }
}

// --- Activity

void AddActivity(T_PAGES& pages, const T_CATALOGUE& catalogue, const T_DAY<cLaunchRecord>& day)
{
    T_SUMS minutes;
    for (const cLaunchRecord& launch : day.records)
    {
        pages[REPORT_RECORDS].Row({{NameAt(catalogue.cabinets, launch.cabinet)}, {NameAt(catalogue.simulatorTypes, launch.type)},
                                   {DateText(launch.start)}, {HourText(launch.start)}, {MinutesText(launch.duration / 60)}});
        // Whole minutes are summed, as the rows show them: two launches of 90 seconds make 1 + 1 =
        // 2 minutes, not 3.
        minutes.Add(catalogue.simulatorTypes, launch.type, launch.duration / 60);
    }
    // Types that add up to less than a minute in each launch get no row here, though the day keeps
    // its row in the summary.
    for (const auto& [type, sum] : minutes.byPosition)
        if (sum.value != 0)
            pages[REPORT_DETAILED_SUMMARY].Row({{NameAt(catalogue.simulatorTypes, type)}, {DateText(day.date)}, {MinutesText(sum.value)}});
    pages[REPORT_SUMMARY].Row({{DateText(day.date)}, {MinutesText(minutes.total)}});
}

// --- Takings

T_SUMS AddSales(cReportPage& page, const T_CATALOGUE& catalogue, const T_DAY<cCreditRecord>& day)
{
    T_SUMS takings;
    for (const cCreditRecord& sale : day.records)
    {
        // The formula's cell is wide, as in SalesHeader, so that the columns agree.
        page.Row({{sale.player}, {DateText(sale.time)}, {HourText(sale.time)}, {NameAt(catalogue.sessionTypes, sale.formula), true},
                  {AmountText(sale.price)}});
        takings.Add(catalogue.sessionTypes, sale.formula, sale.price);
    }
    return takings;
}

void AddFormulas(cReportPage& page, const T_CATALOGUE& catalogue, int64_t date, const T_SUMS& takings)
{
    // There is no test for zero here, unlike with the minutes: a formula sold for nothing still
    // has a count to show.
    for (const auto& [formula, sum] : takings.byPosition)
        page.Row({{DateText(date)}, {std::to_string(sum.count)}, {NameAt(catalogue.sessionTypes, formula), true}, {AmountText(sum.value)}});
}

void AddTotal(cReportPage& page, int64_t date, const T_SUMS& takings)
{
    page.Row({{DateText(date)}, {AmountText(takings.total)}});
}

// The cells of these three headers must keep the order of the rows in AddSales, AddFormulas and
// AddTotal.
void SalesHeader(cReportPage& page) { page.Header({{"Player"}, {"Date"}, {"Hour"}, {"Session Type", true}, {"Amount ($)"}}); }
void FormulasHeader(cReportPage& page) { page.Header({{"Date"}, {"Nb Session"}, {"Session Type", true}, {"Amount ($)"}}); }
void TotalHeader(cReportPage& page) { page.Header({{"Date"}, {"Daily Total ($)"}}); }

T_DAY<cCreditRecord> SalesOfToday(const T_VENUE& venue)
{
    const int64_t        now   = venue.desk.Now();
    const uint32_t       opens = venue.settings.startHour;
    // Before opening time the day is still yesterday's: with a start hour of 10, a report at 02:00
    // begins at 10:00 the day before.
    T_DAY<cCreditRecord> day   = {HourOfDay(now, uint32_t(LocalTime(now).tm_hour) < opens ? -1 : 0, opens)};
    // One calendar day later, so the span stays right when the clocks change. The end is left out:
    // a sale at exactly 10:00 belongs to the new day.
    const int64_t        end   = HourOfDay(day.date, 1, opens);
    for (const cCreditRecord& sale : venue.sales)
        if (sale.time >= day.date && sale.time < end)
            day.records.push_back(sale);
    return day;
}
}

void WriteActivityReports(T_VENUE& venue, T_REPORT_DETAIL shown)
{
    T_PAGES pages;
    // Headers go in before the days, so a venue without records still gets pages with their
    // headings.
    pages[REPORT_RECORDS].Header({{"Simulator"}, {"Type"}, {"Start Date"}, {"Start Hour"}, {"Duration (mn)"}});
    pages[REPORT_DETAILED_SUMMARY].Header({{"Type"}, {"Date"}, {"Duration (mn)"}});
    pages[REPORT_SUMMARY].Header({{"Date"}, {"Duration (mn)"}});
    // The member pointer tells BusinessDays both which time to group by and which type of record
    // it handles.
    AddDays(pages, BusinessDays(venue, venue.launches, &cLaunchRecord::start),
            [&](const T_DAY<cLaunchRecord>& day) { AddActivity(pages, venue.catalogue, day); });
    Publish(venue, pages, "Activity", shown);
}

void WriteCreditReports(T_VENUE& venue, T_REPORT_DETAIL shown)
{
    T_PAGES pages;
    SalesHeader(pages[REPORT_RECORDS]);
    FormulasHeader(pages[REPORT_DETAILED_SUMMARY]);
    TotalHeader(pages[REPORT_SUMMARY]);
    AddDays(pages, BusinessDays(venue, venue.sales, &cCreditRecord::time), [&](const T_DAY<cCreditRecord>& day)
    {
        // One set of sums feeds both summaries, so they agree with the sales listed on the first
        // page.
        const T_SUMS takings = AddSales(pages[REPORT_RECORDS], venue.catalogue, day);
        AddFormulas(pages[REPORT_DETAILED_SUMMARY], venue.catalogue, day.date, takings);
        AddTotal(pages[REPORT_SUMMARY], day.date, takings);
    });
    Publish(venue, pages, "Credit", shown);
}

void WriteCreditDayReport(T_VENUE& venue)
{
    // These are copies of the sales. A day without any still gives a page, with a total of 0.
    const T_DAY<cCreditRecord> day = SalesOfToday(venue);
    cReportPage                page;
    SalesHeader(page);
    const T_SUMS takings = AddSales(page, venue.catalogue, day);
    page.NextTable();
    FormulasHeader(page);
    // The date printed here is the moment of opening, so sales after midnight stand under the day
    // on which the venue opened.
    AddFormulas(page, venue.catalogue, day.date, takings);
    page.NextTable();
    TotalHeader(page);
    AddTotal(page, day.date, takings);
    // A failed write has already been reported by WritePage, so there is nothing left to do but
    // not show the page.
    if (WritePage(venue, page, "CreditDay.html"))
        venue.desk.ShowReport(PagePath("CreditDay.html"));
}
