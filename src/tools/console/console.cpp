// The console: the log as it is written.
#include <mutex>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/font.h"
#include "tools/frame/font_choice.h"
#include "tools/frame/frame.h"
#include "tools/tools.h"

namespace
{
// Limits both the ring and the list box of each console.
constexpr uint32_t KEPT_LINES = 1000;

enum T_CONSOLE_ITEM : uint32_t { ITEM_FONT = 27, ITEM_KEYBOARD = 28, ITEM_EXIT = 0x100 };

constexpr T_COMMAND_ROW FILE_COMMANDS[] = {{"Exit", "Close this window", ITEM_EXIT}};
// The shortcut of the font command is Ctrl+F, counted as five keys after Ctrl+A.
constexpr T_COMMAND_ROW TOOL_COMMANDS[] = {{"Choose font", "Select a font", ITEM_FONT, KEY_CTRL_A + 'F' - 'A'},
                                           {"Keyboard", "Customise keyboard", ITEM_KEYBOARD}};
constexpr T_MENU_ROW    MENUS[]         = {{0, "File", 0xE000, 'F'}, {1, nullptr, ITEM_EXIT},
                                           {0, "Tools", 0xE001, 'T'}, {1, nullptr, ITEM_FONT}, {1, nullptr, ITEM_KEYBOARD}};

// Written on every thread, also just after the last console has gone: it never logs and never allocates.
class cLogRing
{
public:
    // Cuts the text at line ends and drops empty pieces, so "a\r\n\r\nb" gives the two lines "a"
    // and "b". The end of the text ends a line too: a message that is written in two calls takes
    // two lines.
    void Add(std::string_view text)
    {
        const std::lock_guard lock(m_lock);
        for (size_t start = 0; start < text.size();)
        {
            // Without a further line end the search gives npos, which the minimum turns into the
            // end of the text.
            const size_t end = std::min(text.find_first_of("\r\n", start), text.size());
            if (end > start)
            {
                // Once the ring is full, the oldest line is overwritten: line number 1000, counted
                // from 0, goes to slot 0 again. What exceeds 255 characters is cut, and copy
                // returns the length at which the closing zero belongs.
                char* line = m_lines[m_written++ % KEPT_LINES];
                line[text.copy(line, std::min(end - start, LINE_SIZE - 1), start)] = 0;
            }
            start = end + 1;
        }
    }

    // Those that are new to a reader who has seen so many.
    std::vector<std::string> Take(uint64_t* seen)
    {
        // The lines are copied out under the lock, so that no writer can reuse a slot while it is
        // read.
        const std::lock_guard    lock(m_lock);
        std::vector<std::string> lines;
        // A reader who fell behind skips what has been overwritten: with 2500 lines written and
        // 1200 seen, it goes on at 1500. The inner minimum keeps the subtraction from going below
        // zero while fewer than 1000 lines are written.
        for (*seen = std::max(*seen, m_written - std::min<uint64_t>(m_written, KEPT_LINES)); *seen < m_written; ++*seen)
            lines.push_back(m_lines[*seen % KEPT_LINES]);
        return lines;
    }

private:
    static constexpr size_t LINE_SIZE = 256;

    std::mutex m_lock;
    // Counts every line ever added and is never set back, since readers compare their own count
    // with it.
    uint64_t   m_written = 0;
    char       m_lines[KEPT_LINES][LINE_SIZE] = {};
};

// Shared by all consoles. A new one starts with nothing seen, so it first shows the lines that are
// still kept.
cLogRing s_log;

class cConsole : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Console", IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_PREVIEW))
            return nullptr;
        // The commands are registered before the menus are built, because the item rows of MENUS
        // give only their ids.
        RegisterCommands(State(), "File", FILE_COMMANDS);
        RegisterCommands(State(), "Tools", TOOL_COMMANDS);
        BuildMenus(Window(), MENUS, State());
        m_list = Add(GADGET_TYPE_LIST_BOX, "Log", 1, ListArea(), {.init_val = -1, .flags = GADGET_FLAGS_SOLID});
        // The pipe is the same for each console, so a second one changes nothing by setting it
        // again. OnClosed takes it away.
        SetPrintfPipe([](const char* line) { s_log.Add(line); });
        cByteReader stored = OpenSetup("AppConsole");
        // Only after the list has been added, as SetFont works on it.
        if (const std::string font = ReadCountedText(stored); !font.empty())
            SetFont(font.c_str());
        RestoreWindows();
        return Window();
    }

private:
    // At least 1 by 1, even when the window has no room inside.
    T_RPOS ListArea() const { return Area(0, 0, std::max<int32_t>(Window()->user.w, 1), std::max<int32_t>(Window()->user.h, 1)); }

    // The list follows the end of the log, unless the user has scrolled back.
    void Draw() override
    {
        const std::vector<std::string> lines = s_log.Take(&m_seen);
        if (lines.empty())
            return;
        T_LIST_BOX* box     = ListBoxOf(m_list);
        // Judged before the new lines go in, as they move the end: with 500 entries and 20
        // visible, a top of 480 follows.
        const bool  follows = box->top + box->visibleLines >= box->count;
        for (const std::string& line : lines)
            AddEntry(m_list, line.c_str());
        // Removes the oldest entries from the head: 995 and 10 new ones make 1005, so five go. The
        // top moves back by one for each, which keeps the same lines in sight for a user who has
        // scrolled back, until it reaches 0.
        for (m_count += lines.size(); m_count > KEPT_LINES; --m_count)
        {
            box->entries.destructor(box->entries.head);
            box->top = std::max(box->top - 1, 0);
        }
        box->flags |= LIST_CHANGED;
        if (follows)
            box->top = static_cast<int32_t>(m_count);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // The list is null until Open has added it; a resize before that has nothing to place.
        if (message == ACT_WINDOW_RESIZE && m_list)
            Place(m_list, ListArea());
        T_FONTSEL* selector = message == ACT_REQUESTER_PREVIEW || message == ACT_REQUESTER_OK ? FontChoiceOf(Window()) : nullptr;
        // A preview loads the font as well, but only OK gives it to the list.
        if (const T_FONT* font = selector ? LoadFontFromSelector(selector, false) : nullptr; font && message == ACT_REQUESTER_OK)
            SetFont(font->name);
        return cTool::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        switch (item)
        {
        case ITEM_FONT:     OpenFontChoice(Window(), ITEM_FONT, "Choose font"); break;
        case ITEM_KEYBOARD: OpenApplicationCmdEditWindow(Window(), State()); break;
        case ITEM_EXIT:     AskToClose(); break;
        }
        return 1;
    }

    void SetFont(const char* name)
    {
        ChangeFont(m_list->font, name);
        ResetListBoxWidth(m_list);
    }

    // Writes the one text that Open reads back, so the two must change together.
    void WriteSettings(cRecordWriter& writer) override { writer.Text(m_list->font->name); }

    void OnClosed() override
    {
        // While another console runs, the pipe must stay, or that one would get no more lines.
        if (!FindRunning<cConsole>())
            SetPrintfPipe(nullptr);
        cTool::OnClosed();
    }

    t_gadget* m_list  = nullptr;
    uint64_t  m_seen  = 0;
    size_t    m_count = 0;      // of the list's entries
};
}

t_Window* OpenConsoleWindow(T_CREATE_APPLICATION* create)
{
    return (new cConsole)->Open(create);
}
