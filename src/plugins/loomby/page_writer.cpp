// Writing a page file, and keeping a copy of the one before.
#include <algorithm>
#include <cctype>
#include <map>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/resource/resource_path.h"
#include "intuition/gadget/gadget.h"
#include "plugins/loomby/page_file.h"

namespace
{
using std::to_string;

// --- Values

std::string Hex(uint32_t value)
{
    // The page reader recognises base 16 by this lower-case prefix.
    return FormatText("0x%x", value);
}

std::string Replaced(std::string text, std::string_view from, std::string_view to)
{
    // The search goes on behind the inserted text, so a replacement is not searched again. An
    // empty "from" would match for ever.
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

std::string Quoted(const std::string& text)
{
    // The reader takes the quotes off again and undoes the escapes with PageUnescape.
    return '"' + PageEscape(text) + '"';
}

std::string TextOrNull(const std::string& text)
{
    // NULL stands without quotes, so the reader finds no text in the line and gets an empty string
    // back.
    return text.empty() ? "NULL" : Quoted(text);
}

std::string NameOf(T_PAGE_NAMES names, uint32_t value)
{
    // The whole value must match an entry, so a combination of bits has a name only if the table
    // lists it as such.
    const auto entry = std::ranges::find(names, value, &T_PAGE_NAME::value);
    return entry == names.end() ? "" : std::string(entry->name);
}

// Rising by bit. The wheel has one name for its two.
std::string FlagWord(T_PAGE_NAMES names, uint32_t flags, uint32_t pair = 0)
{
    // Each name is put behind a bar and the first bar is cut off at the end. If bits 1 and 4 are
    // named A and C, flags of 5 give "|A|C" and then "A|C". Bits without a name are left out, and
    // no names at all give "0". The loop ends when the shifted bit drops out of the 32.
    std::string word;
    for (uint32_t bit = 1; bit != 0; bit <<= 1)
        if (const std::string name = flags & bit ? NameOf(names, bit) : ""; !name.empty())
            word += "|" + name;
    // The names of single bits cannot cover this one, since its value has both bits set.
    if (pair && (flags & pair) == pair)
        word += "|" + NameOf(names, pair);
    return word.empty() ? "0" : word.substr(1);
}

// The start of the two functions' names.
std::string IdentifierOf(std::string name)
{
    // Blanks go, other signs become underscores, and a leading digit gets one in front: "My
    // page-2" becomes "Mypage_2" and "2nd page" becomes "_2ndpage". The casts keep characters
    // above 127 from reaching the ctype calls as negative numbers.
    std::erase(name, ' ');
    std::ranges::replace_if(name, [](char character) { return !isalnum(uint8_t(character)); }, '_');
    return isdigit(uint8_t(name[0])) ? "_" + name : name;
}

// A name must neither end the comment that it stands in, nor open another, nor look like a marker.
std::string Comment(const std::string& name)
{
    return "/*" + Replaced(Replaced(Replaced(name, "*/", "* /"), "/*", "/ *"), "_OBJECT", " OBJECT") + (name.ends_with('/') ? " */" : "*/");
}

// --- Blocks

class cPageWriter
{
public:
    explicit cPageWriter(bool optimise) : m_optimise(optimise) {}

    // The text and the held values build up in the members, so an object is good for one page. The
    // message function goes first because the window block names it, and C++ wants it declared by
    // then.
    std::string Write(const T_PAGE_FILE& page)
    {
        const std::string identifier = IdentifierOf(page.window.name);
        WriteMessageFunction(page, identifier);
        Start("PAGE");
        Lines({"T_WINDOW *Open" + identifier + "Window()", "{", "\tT_WINDOW_HANDLER *wh;", "\tT_WINDOW *win;",
               "\tT_WINDOWOBJINIT win_init;", "\tT_GADGET_HANDLER *gh;", "\tT_GADGET *gad;", "\tT_GADGETOBJECTINIT gadinit;", "",
               "\tClearGadInit;", "\tClearWinInit;", ""});
        WriteWindow(page.window, identifier);
        for (const T_PAGE_GADGET& gadget : page.gadgets)
            WriteGadget(gadget);
        Lines({"\treturn(win);", "}"});
        End("PAGE");
        return m_text;
    }

private:
    void Lines(std::initializer_list<std::string> lines)
    {
        for (const std::string& line : lines)
            m_text += line + "\r\n";
    }

    // The reader finds its blocks by these words, so the markers here and the searches there must
    // change together.
    void Start(const std::string& object) { Lines({"/*Loomby: START_OBJECT: " + object + " */"}); }
    void End(const std::string& object) { Lines({"/*Loomby: END_OBJECT: " + object + " */"}); }
    void Assign(const std::string& field, const std::string& value) { Lines({"\t" + field + "=" + value + ";"}); }

    void WriteMessageFunction(const T_PAGE_FILE& page, const std::string& identifier)
    {
        Start("MESSAGE");
        Lines({"u32 " + identifier + "Msg(T_WINDOW *win,u32 item_code,u32 msg,void *data)", "{", "\tswitch(msg)", "\t{"});
        for (const T_PAGE_NAME& bit : MessageMaskNames)
        {
            if (!(page.window.mask & bit.value))
                continue;
            // The mask names and the message names differ in their prefix: IDCMP_WINDOW_RESIZE
            // becomes ACT_WINDOW_RESIZE.
            Lines({"\tcase " + Replaced(std::string(bit.name), "IDCMP_", "ACT_") + ":"});
            if (bit.value == IDCMP_TERMINATE)
                Lines({"\t\tRemoveWindow(win);", "\t\treturn(0);"});
            else
                Lines({"\t\tbreak;"});
        }
        Lines({"\t}", "\tswitch(item_code)", "\t{"});

        // Radio buttons share their code, and a switch takes each case once.
        std::vector<uint32_t> cases = {0};
        for (const T_PAGE_GADGET& gadget : page.gadgets)
        {
            if (std::ranges::count(cases, gadget.itemCode) == 0)
                Lines({"\tcase " + Hex(gadget.itemCode) + ":\t\t" + Comment(gadget.name), "\t\tbreak;"});
            cases.push_back(gadget.itemCode);
        }
        Lines({"\t}", "\treturn(0);", "}"});
        End("MESSAGE");
        Lines({""});
    }

    void WriteWindow(const T_PAGE_WINDOW& window, const std::string& identifier)
    {
        Start("WINDOW");
        Assign("wh", "FindWindowHandler()");
        Assign("win_init.flags", FlagWord(WindowFlagNames, window.flags));
        Assign("win_init.x", to_string(window.rect.x));
        Assign("win_init.y", to_string(window.rect.y));
        Assign("win_init.w", to_string(window.rect.w));
        Assign("win_init.h", to_string(window.rect.h));
        Assign("win_init.icon", to_string(window.icon));
        Assign("win_init.idcmp", FlagWord(MessageMaskNames, window.mask));
        Assign("win_init.bitmap", TextOrNull(window.bitmap));
        Assign("win_init.message", identifier + "Msg");
        Assign("win_init.icon_bank", "NULL");
        Assign("win", "ICreateWindow(" + Quoted(window.name) + ")");
        // Tests whether there is a colour, not its value, so black is written too. It has to
        // follow the creating call, as it goes through win.
        if (window.background)
            Assign("win->UserAreaColour", Hex(*window.background));
        Assign("gh", "(T_GADGET_HANDLER *)NewGadgetHandler(win)");
        End("WINDOW");
    }

    // Left out when the generated code's record holds the value already. That begins with zeros.
    void Set(const std::string& key, const std::string& value, bool always = false)
    {
        // With optimising on, x values of 0, 10, 10, 0 in four gadgets write nothing, 10, nothing
        // and 0: the record starts at zero, and the last 0 differs from the 10 it holds.
        const auto held   = m_held.find(key);
        const bool isHeld = held != m_held.end() ? held->second == value : value == "0" || value == "0x0" || value == "NULL";
        if (always || !m_optimise || !isHeld)
            Assign("gadinit." + key, value);
        // Noted even when the line is left out, so that this map stays equal to the generated
        // record. A gadinit line written without going through here would break that.
        m_held[key] = value;
    }

    void SetNumbers(std::initializer_list<std::pair<const char*, int32_t>> fields)
    {
        for (const auto& [key, value] : fields)
            Set(key, to_string(value));
    }

    void WriteTypeData(const T_PAGE_GADGET& gadget)
    {
        // Only fields that the type uses are written; other types add nothing.
        switch (gadget.type)
        {
        case GADGET_TYPE_SLIDER:
            return SetNumbers({{"min", gadget.min}, {"max", gadget.max}, {"step", gadget.step}, {"mark_width", gadget.markWidth},
                               {"mark_height", gadget.markHeight}});
        case GADGET_TYPE_SCROLLBAR:
            return SetNumbers({{"min", gadget.min}, {"max", gadget.max}, {"init_val", gadget.value}});
        case GADGET_TYPE_STRING:
            Set("data", "&PutStringName", true);
            // The word itself becomes the held value of max. A slider that follows therefore
            // writes its own max, even if that is 0.
            return Set("max", "STRINGS_MAX_SIZE", true);
        case GADGET_TYPE_COLOUR_FLAT: return Set("data", "&cb", true);
        case GADGET_TYPE_TEXTURE:     return Set("data", "&tg", true);
        case GADGET_TYPE_SCENE:       return Set("data", "&sg", true);
        }
    }

    void WriteGadget(const T_PAGE_GADGET& gadget)
    {
        Lines({""});
        Start("GADGET");
        SetNumbers({{"x", gadget.box.x}, {"y", gadget.box.y}, {"base_width", gadget.box.w}, {"base_height", gadget.box.h}});
        Set("item_code", Hex(gadget.itemCode));
        Set("flags", FlagWord(GadgetFlagNames, gadget.flags));
        Set("action", FlagWord(MouseActionNames, gadget.action, ACT_MOUSE_WHEEL));
        Set("tab[0]", Hex(gadget.tab[0]));
        Set("tab[1]", Hex(gadget.tab[1]));
        Set("hover_text", TextOrNull(gadget.hoverText));
        Set("type", NameOf(GadgetTypeNames, gadget.type));
        Set("font", TextOrNull(gadget.font));
        if (gadget.flags & GADGET_FLAGS_CURSOR)
            Set("cursor", to_string(gadget.cursor));
        WriteTypeData(gadget);
        // The creating call reads the record, so it must come after the fields; the colours need
        // the gadget that it returns.
        Assign("gad", "CreateGadget(" + Quoted(gadget.name) + ")");
        Lines({"", "\tSetGadgetColours(gad," + Hex(gadget.colour[0]) + "," + Hex(gadget.colour[1]) + ");"});
        End("GADGET");
    }

    bool                               m_optimise;
    std::string                        m_text;
    // By field name, the value text that the generated record holds at this point.
    std::map<std::string, std::string> m_held;
};
}

std::string PageWriteText(const T_PAGE_FILE& page, bool optimise)
{
    return cPageWriter(optimise).Write(page);
}

bool PageBackup(const std::string& path, const std::string& backupPath)
{
    // Without a separator find_last_of gives npos, and adding 1 wraps to 0: the folder is empty
    // and the whole path is the name. For "work/a.cpp" the start is 5 and the folder "work/".
    const size_t      nameStart = path.find_last_of("\\/") + 1;
    const std::string own       = path.substr(0, nameStart);
    if (backupPath.empty())
        return XCopyFile(path.c_str(), (own + BareResourceName(path) + ".bak").c_str(), false);

    // A leading slash or a drive such as "C:/old" stands by itself. Other paths start from the
    // page's own folder, so "old" becomes "work/old" for a page in "work/".
    const bool        isAbsolute = backupPath[0] == '/' || (backupPath.size() > 2 && backupPath[1] == ':');
    const std::string folder     = isAbsolute ? backupPath : own + backupPath;
    // The folder has to exist before the copy; the file keeps its name there.
    MakeEntireDirectory(folder.c_str());
    return XCopyFile(path.c_str(), MakeFilename(folder.c_str(), path.c_str() + nameStart)->text, false);
}
