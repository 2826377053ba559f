// Reading a page file. Only the lines of the window block and the gadget blocks count; the rest is written anew at each save.
#include <algorithm>
#include <cstdlib>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "plugins/loomby/page_file.h"

namespace
{
constexpr size_t NOWHERE = std::string_view::npos;

// A line, with its quoted text set apart: words inside that are no key words.
class cPageLine
{
public:
    explicit cPageLine(std::string_view line) : m_code(line)
    {
        // The text runs from the first quote to the last, so escaped quotes inside it are kept. A
        // line with one quote or none gives equal positions and has no text. From
        // gad=CreateGadget("a=b"); the code part is gad=CreateGadget(); and the text is a=b.
        const size_t open = line.find('"'), close = line.rfind('"');
        if (open == close)
            return;
        m_text = PageUnescape(std::string(line.substr(open + 1, close - open - 1)));
        m_code.erase(open, close + 1 - open);
    }

    bool Has(std::string_view word) const { return m_code.find(word) != NOWHERE; }
    // Both words may stand anywhere in the line outside the quotes.
    bool Starts(std::string_view object) const { return Has("START_OBJECT") && Has(object); }
    bool Ends() const { return Has("END_OBJECT"); }

    // "gadinit.x" is not set by "gadinit.xy=", nor "win_init.icon" by "win_init.icon_bank=".
    bool Sets(std::string_view key) const
    {
        // Blanks between the key and its "=" are allowed: the first other character behind the key
        // has to be that sign.
        const size_t at = m_code.find(key);
        return at != NOWHERE && m_code.find_first_not_of(" \t", at + key.size()) == m_code.find('=', at);
    }

    const std::string& Text() const { return m_text; }      // empty for NULL

    // Behind the n-th "=" or ",", from 1.
    uint32_t Number(uint32_t n = 1) const
    {
        // The value still has the rest of the line behind it, and strtoll stops at the first
        // character that does not fit. In SetGadgetColours(gad,0xff,0x10); number 1 is 0xff and
        // number 2 is 0x10. A missing value or a word reads as 0.
        const std::string value = Value(n);
        const bool        isHex = value.starts_with("0x");
        // The base is chosen by hand because base 0 would take a leading zero for octal. The
        // 64-bit read lets 0xffffffff through whole, and -5 wraps here but comes back as -5 when
        // ReadNumbers casts it to a signed field.
        return uint32_t(strtoll(value.c_str(), nullptr, isHex ? 16 : 10));
    }

    uint32_t Flags(T_PAGE_NAMES names) const
    {
        const std::string value = Value(1);
        uint32_t          flags = 0;
        for (size_t start = 0; start < value.size();)
        {
            // Cuts "WF_TITLE|WF_BORDER;" at the bar and the semicolon and joins the bits of both
            // words. Words that the table does not know, such as "0", add nothing. At the end of
            // the value, start moves past its size and the loop stops.
            const size_t      end  = std::min(value.find_first_of("|;", start), value.size());
            const std::string word = value.substr(start, end - start);
            // The comparison takes plain C strings, so the names in the tables must end in a zero.
            for (const T_PAGE_NAME& entry : names)
                if (CompareNoCase(word.c_str(), entry.name.data()) == 0)
                    flags |= entry.value;
            start = end + 1;
        }
        return flags;
    }

private:
    // Without blanks.
    std::string Value(uint32_t n) const
    {
        // Each round steps just behind the next sign. For n = 2 in "f(g,1,2)" it stops behind the
        // second comma and gives "2)". With too few signs the result is empty.
        size_t at = 0;
        for (; n > 0; --n, ++at)
            if ((at = m_code.find_first_of("=,", at)) == NOWHERE)
                return {};
        std::string value = m_code.substr(at);
        std::erase_if(value, [](char character) { return character == ' ' || character == '\t'; });
        return value;
    }

    std::string m_code;
    std::string m_text;
};

// A position in the text that moves on with each line read; nothing is read twice. Nested
// ReadBlock calls share it, so an inner block uses up its own end marker and the outer one goes on
// behind it. The text must outlive this object.
class cPageLines
{
public:
    explicit cPageLines(std::string_view text) : m_left(text) {}

    // Version control may have turned the line ends into line feeds.
    std::optional<cPageLine> Next()
    {
        if (m_left.empty())
            return std::nullopt;
        const std::string_view line = m_left.substr(0, m_left.find('\n'));
        // The last line may lack a line feed, and then one more than its size would go past the
        // end.
        m_left.remove_prefix(std::min(line.size() + 1, m_left.size()));
        return cPageLine(line.substr(0, line.find('\r')));
    }

    // The marker line is used up, so the next read gives the first line inside the block. If the
    // marker is not found, nothing is left to read.
    bool SkipTo(std::string_view object)
    {
        while (const auto line = Next())
            if (line->Starts(object))
                return true;
        return false;
    }

    // Looks at the unread text alone and does not move on.
    bool Holds(std::string_view word) const { return m_left.find(word) != NOWHERE; }

    // False when the text ends before the block does.
    template <class Function>
    bool ReadBlock(Function read)
    {
        while (const auto line = Next())
        {
            // Whichever end marker comes first closes the block; its object name is not compared.
            if (line->Ends())
                return true;
            read(*line);
        }
        return false;
    }

private:
    std::string_view m_left;
};

template <class T>
using T_FIELDS = std::initializer_list<std::pair<std::string_view, T*>>;

template <class T>
void ReadNumbers(const cPageLine& line, T_FIELDS<T> fields)
{
    // A field whose key is not on this line keeps its value, so defaults and values from earlier
    // blocks survive.
    for (const auto& [key, field] : fields)
        if (line.Sets(key))
            *field = T(line.Number());
}

void ReadFlags(const cPageLine& line, std::string_view key, T_PAGE_NAMES names, uint32_t* field)
{
    if (line.Sets(key))
        *field = line.Flags(names);
}

void PageParseWindowField(const cPageLine& line, T_PAGE_WINDOW* window)
{
    T_RPOS& rect = window->rect;
    ReadNumbers<int16_t>(line, {{"win_init.x", &rect.x}, {"win_init.y", &rect.y}, {"win_init.w", &rect.w}, {"win_init.h", &rect.h}});
    ReadNumbers<int32_t>(line, {{"win_init.icon", &window->icon}});
    ReadFlags(line, "win_init.flags", WindowFlagNames, &window->flags);
    ReadFlags(line, "win_init.idcmp", MessageMaskNames, &window->mask);
    if (line.Sets("win_init.bitmap"))
        window->bitmap = line.Text();
    if (line.Sets("UserAreaColour"))
        window->background = line.Number();
    // The name is the quoted argument of the creating call, not a field of the record.
    if (line.Has("ICreateWindow") || line.Has("CreateObject"))
        window->name = line.Text();
}

void PageParseGadgetField(const cPageLine& line, T_PAGE_GADGET* gadget)
{
    T_RPOS& box = gadget->box;
    ReadNumbers<int16_t>(line,
                         {{"gadinit.x", &box.x}, {"gadinit.y", &box.y}, {"gadinit.base_width", &box.w}, {"gadinit.base_height", &box.h}});
    ReadNumbers<uint32_t>(line, {{"gadinit.item_code", &gadget->itemCode}, {"gadinit.tab[0]", &gadget->tab[0]},
                                 {"gadinit.tab[1]", &gadget->tab[1]}});
    ReadNumbers<int32_t>(line, {{"gadinit.cursor", &gadget->cursor}, {"gadinit.icon", &gadget->icon}, {"gadinit.min", &gadget->min},
                                {"gadinit.max", &gadget->max}, {"gadinit.step", &gadget->step}, {"gadinit.init_val", &gadget->value},
                                {"gadinit.mark_width", &gadget->markWidth}, {"gadinit.mark_height", &gadget->markHeight}});
    ReadFlags(line, "gadinit.type", GadgetTypeNames, &gadget->type);
    ReadFlags(line, "gadinit.flags", GadgetFlagNames, &gadget->flags);
    ReadFlags(line, "gadinit.action", MouseActionNames, &gadget->action);
    if (line.Sets("gadinit.hover_text"))
        gadget->hoverText = line.Text();
    if (line.Sets("gadinit.font"))
        gadget->font = line.Text();
    if (line.Has("CreateGadget") || line.Has("CreateObject"))
        gadget->name = line.Text();
    if (line.Has("SetGadgetColours"))
    {
        gadget->hasColours = true;
        // The first sign in this line is the comma behind the gadget argument, so number 1 is the
        // first colour.
        gadget->colour[0]  = line.Number(1);
        gadget->colour[1]  = line.Number(2);
    }
}

// Values carry over from one block to the next, as they do in the generated code.
bool PageReadGadgets(cPageLines* lines, std::vector<T_PAGE_GADGET>* gadgets)
{
    // One record serves all the blocks and a copy of it is stored for each. If the first block
    // sets x to 10 and the second leaves x out, both gadgets get 10, which matches what the writer
    // leaves out when it optimises.
    T_PAGE_GADGET gadget;
    return lines->ReadBlock([&](const cPageLine& marker)
    {
        if (!marker.Starts("GADGET"))
            return;
        // The name and the colours come from calls, not from the carried record, so they start
        // afresh.
        gadget.name       = "Untitled";
        gadget.hasColours = false;
        // The result can be dropped: if the text ends inside this block, the outer ReadBlock finds
        // no end marker either and returns false.
        lines->ReadBlock([&gadget](const cPageLine& line) { PageParseGadgetField(line, &gadget); });
        gadgets->push_back(gadget);
    });
}

// Null when all is there.
const char* PageReadBlocks(std::string_view text, T_PAGE_FILE* page)
{
    cPageLines lines(text);
    if (text.find('\0') != NOWHERE)
        return "it is no text file";
    // The order matters, as lines are used up: first the page marker, which passes over the
    // message function, then the window block, then the gadgets up to the end marker of the page.
    if (!lines.SkipTo("PAGE"))
        return "no page marker found";
    // Tessary has put calls in place of the texts. The next save would write a page without either.
    if (lines.Holds("GetFieldInMText("))
        return "its texts are in a language script: choose \"Make single language\" in Tessary first";
    if (!lines.SkipTo("WINDOW"))
        return "no window marker found";
    const bool isWhole = lines.ReadBlock([page](const cPageLine& line) { PageParseWindowField(line, &page->window); })
                      && PageReadGadgets(&lines, &page->gadgets);
    return isWhole ? nullptr : "the file ends inside the page";
}
}

// Gives a page only if it was read to its end marker; a partly read one is dropped. The reason is
// written on failure alone.
std::optional<T_PAGE_FILE> PageReadText(std::string_view text, std::string* reason)
{
    T_PAGE_FILE page  = {.window = {.name = "Untitled"}};
    const char* fault = PageReadBlocks(text, &page);
    if (!fault)
        return page;
    myprintf(0, "\nOpenPage error, %s", fault);
    *reason = fault;
    return std::nullopt;
}
