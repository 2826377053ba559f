// The versions and settings of the engine's systems.
#include "exec/Platform/hr_timer.h"
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/kortal/kortal.h"

namespace
{
// Collects the engine's versions and settings as lines of text and shows them in a list box on a
// tool page. ShowVersions has the page made, Open loads the texts and creates the list, and
// VersionLines supplies the strings, with AllocationModes building one of them. The values are
// read while the page opens, so a line such as the number of resource handlers is a snapshot and
// doesn't follow later changes. The enumerators are the numbers by which cTexts is asked, so one
// put in the middle shifts all behind it.
enum T_VERSION_TEXT : uint32_t
{
    TEXT_TITLE, TEXT_EXEC, TEXT_DEBUG_MEMORY, TEXT_MATHS, TEXT_INTUITION, TEXT_SESSIONS, TEXT_APPLICATIONS, TEXT_DEVICES, TEXT_VISION,
    TEXT_RESOURCES, TEXT_SESSION, TEXT_MULTI_TASK, TEXT_MONO_TASK, TEXT_HOST,
};

std::string AllocationModes()
{
    static constexpr std::pair<uint32_t, const char*> MODES[] = {
        {MEM_THREAD_SAFE, "Semaphores"}, {MEM_CHECK, "Validity Checking"}, {MEM_CALL_STACKS, "Call stack information"},
        {MEM_FILL, "Memory colouring"},  {MEM_STRICT, "Extra testings"},   {MEM_GUARD, "Debug Headers"}};

    std::string text = "Allocation system is configured with ";
    // Each set flag adds its name with a colon before it: MEM_CHECK and MEM_FILL together end the
    // text in ": Validity Checking: Memory colouring", no flag leaves just the opening words.
    for (const auto& [flag, name] : MODES)
        if (GetAllocationDebugFlags() & flag)
            text += std::string(": ") + name;
    return text;
}

std::vector<std::string> VersionLines(const cTexts& texts)
{
    constexpr int TEXTURE_ALIGNMENT = 16;       // of all engine memory

    const auto version = [&](uint32_t text, int major, int minor) { return texts.With(text, Formatted("%d.%d", major, minor)); };
    char       period[64], tolerance[64], loaded[64];
    // The order here is the order in the window. The host's version has its major number in the
    // low byte and the minor one above it, so 0x0302 is shown as 2.3.
    return {
        version(TEXT_EXEC, 1, 0) + (AvailableMem(MEM_DEBUG) != 0 ? std::string(" ") + texts[TEXT_DEBUG_MEMORY] : ""),
        Formatted("Base Task period %s", TimeUnit(_ExecBase.controlTaskPeriod * 1000, period)),
        Formatted("Base Task tolerance %s", TimeUnit(0, tolerance)),
        _ExecBase.fitMode != 0 ? "Memory AllocatBase: Best fit" : "Memory AllocatBase: First fit",
        AllocationModes(),
        version(TEXT_MATHS, 0, 6),
        Formatted("Picasso Version %d.%d (Renderer %s)", 0, 92, GetPILLString()),
        Formatted("With Frame Buffer %s using %d bytes per pixel", format_names[_PicassoBase->screenMode], _PicassoBase->bytesPerPixel),
        Formatted("Texture align on %d bytes", TEXTURE_ALIGNMENT),
        version(TEXT_INTUITION, 0, 84),
        version(TEXT_SESSIONS, 0, 8),
        version(TEXT_APPLICATIONS, 0, 5),
        version(TEXT_DEVICES, 0, 4),
        version(TEXT_VISION, 0, 82),
        FillIn(texts.With(TEXT_RESOURCES, std::to_string(CountListEntries(&_ResourceBase.handlers))),
               MemUnit(_ResourceBase.totalLoaded, loaded)),
        texts.With(TEXT_SESSION, _SessionBase.currentName ? _SessionBase.currentName : ""),
        Formatted("Current User %s", _SessionBase.userName),
        texts[_IntBase.multiTask ? TEXT_MULTI_TASK : TEXT_MONO_TASK],
        version(TEXT_HOST, GetHostVersion() & 0xFF, GetHostVersion() >> 8 & 0xFF),
    };
}

class cVersions : public cToolPage
{
public:
    explicit cVersions(cTool* kortal) : m_kortal(kortal) {}

    void Open()
    {
        const cTexts texts("Kortal", "SysInfo");
        // Without a page there is no window to measure for the list, so nothing more is done.
        if (!OpenPage(m_kortal, texts[TEXT_TITLE], KORTAL_VERSIONS, {32, 32, 420, 364}, ICON_KORTAL, 0, PAGE_FLAGS & ~WF_CLIP_PARENT))
            return;
        t_gadget* list = AddRow(GADGET_TYPE_LIST_BOX, "Versions", 1, {.init_val = -1}, Window()->user.h - 2 * PAGE_GAP);
        for (const std::string& line : VersionLines(texts))
            AddEntry(list, line.c_str());
    }

private:
    cTool* m_kortal;
};
}

void ShowVersions(cTool* kortal)
{
    ShowPage<cVersions>(kortal, kortal);
}
