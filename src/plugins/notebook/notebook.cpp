// NoteBook: shows a text file line by line.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/raster/colour.h"
#include "tools/frame/frame.h"

namespace
{
constexpr uint32_t ITEM_LINES   = 1;
constexpr int32_t  MARGIN       = 2;
constexpr size_t   LONGEST_LINE = 2000;     // bytes; a list is no wider than 16 bits of pixels
constexpr size_t   TAB_WIDTH    = 4;

constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";      // some editors begin a file with it

std::string ShownLine(std::string_view line)
{
    std::string shown;
    for (const char character : line.substr(0, LONGEST_LINE))
    {
        if (character == '\t')
            shown.append(TAB_WIDTH - shown.size() % TAB_WIDTH, ' ');
        else if (character != '\r')
            shown += character ? character : ' ';
    }
    return shown;
}

class cNoteBook : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Note book", IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT))
            return nullptr;
        m_lines = Add(GADGET_TYPE_LIST_BOX, "Listbox", ITEM_LINES, ListArea(), {.flags = GADGET_FLAGS_SOLID});
        ReopenWith("");
        Show(FileToOpen(create));
        return Window();
    }

private:
    T_RPOS ListArea() const
    {
        return Area(MARGIN, MARGIN, std::max(Window()->user.w - 2 * MARGIN, 1), std::max(Window()->user.h - 2 * MARGIN, 1));
    }

    void Show(const std::string& path)
    {
        if (path.empty())
            return;
        uint8_t* file = LoadFile(path.c_str());
        if (!file)
            return Tell("Note book", FillIn("'%s' can't be read.", path), BOX_ICON_ERROR);
        EmptyListBox(m_lines);
        std::string_view rest(reinterpret_cast<const char*>(file), GetLoadFileSize());
        if (rest.starts_with(UTF8_MARK))
            rest.remove_prefix(UTF8_MARK.size());
        while (!rest.empty())
        {
            const size_t end = std::min(rest.find('\n'), rest.size());
            AddEntry(m_lines, ShownLine(rest.substr(0, end)).c_str());
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
        FreeMem(file);

        m_path = FullPath(path);
        SetWindowSubTitle(Window(), NameOf(m_path).c_str());
        SetTitleBarHoverTitle(Window(), m_path.c_str());
        ReopenWith(m_path);
        NoteWindowListChanged();        // the task bar shows the name too
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message == ACT_WINDOW_RESIZE && m_lines)
            Place(m_lines, ListArea());
        else if (message == ACT_RECEIVE_OBJECT && item == DROPPED_COLOUR)
            Window()->background = GetConstantTRGBA(static_cast<const T_RGBA*>(data));
        else if (message == ACT_RECEIVE_OBJECT)
            Show(DroppedPath(item, data));
        return 1;
    }

    t_gadget*   m_lines = nullptr;
    std::string m_path;
};
}

extern "C" t_Window* Dll_OpenNoteBookWindow(T_CREATE_APPLICATION* create)
{
    return (new cNoteBook)->Open(create);
}
