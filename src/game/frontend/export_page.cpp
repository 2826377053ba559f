// The export as a page: it puts the command together.
#include <algorithm>

#include "exec/file/file.h"
#include "game/export/export.h"
#include "game/frontend/pages.h"
#include "host/files/files.h"
#include "intuition/dialog/message_box.h"

namespace
{
struct T_EXPORT_STATE
{
    uint32_t options = USUAL_EXPORT_OPTIONS;
    int32_t  content = 0;
};

// The two lists run in step: the position of a chosen name is also that of its command, so both
// must grow together.
struct T_CONTENTS
{
    std::vector<cLabel>      names;
    std::vector<std::string> commands;

    void Add(cLabel name, const std::string& command)
    {
        // The command decides what is a duplicate, not the name: a level listed in two categories
        // gives the same -LEVEL words twice and is kept once, where it came first.
        if (std::find(commands.begin(), commands.end(), command) != commands.end())
            return;
        names.push_back(std::move(name));
        commands.push_back(command);
    }
};
}

static T_CONTENTS ListContents()
{
    T_CONTENTS contents;
    // Goes in first, so that content = 0, the starting value of the page's state, means
    // everything.
    contents.Add(TEXT_EVERYTHING, "-CATEGORY ALL");
    uint32_t position = 0;
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
    {
        // The first category becomes -CATEGORY 0, the second -CATEGORY 1: the number is its place
        // in the script's list, so the order of that list matters.
        contents.Add(Game_GetCategoryName(category), "-CATEGORY " + std::to_string(position++));
        for (const t_Node* level : NodesOf<t_Node>(category->levels))
            contents.Add(level->name, std::string("-LEVEL ") + level->name);
        for (const t_Node* car : NodesOf<t_Node>(category->cars))
            contents.Add(car->name, std::string("-CAR ") + car->name);
    }
    return contents;
}

static std::string PathOf(T_EXPORT_TREE tree)
{
    return ToHostPath(Export_Folder(tree).c_str());
}

// An export takes long enough to look away, so its end is told in a box.
static void Report(const cMenuPage& page, bool succeeded, T_EXPORT_TREE tree)
{
    const std::string text = succeeded ? PathOf(tree) : Game_Text(TEXT_EXPORT_FAILED);
    Game_NewMsgBox(page.Window(), Game_Text(succeeded ? GAME_TEXT_DONE : GAME_TEXT_ERROR), text.c_str(), BOX_OK, 0);
}

static void CreateExportPage(cMenuPage& page)
{
    constexpr std::pair<uint32_t, T_EXPORT_OPTIONS> OPTIONS[] = {
        {TEXT_SYSTEM_FILES, EXPORT_SYSTEM}, {TEXT_APPLICATION_FILES, EXPORT_APPLICATION}, {GAME_TEXT_SKINS, EXPORT_SKINS},
        {TEXT_SOURCE_MAPS, EXPORT_MAPS},    {TEXT_TEXTURES, EXPORT_TEXTURES},             {TEXT_CONVERT, EXPORT_CONVERT}};

    T_EXPORT_STATE&   state    = page.State<T_EXPORT_STATE>();
    const T_CONTENTS  contents = ListContents();
    // Put together while the page is created, from the switches and the choice as they stand then;
    // the export button runs these words.
    const std::string command  = Export_OptionWords(state.options) + contents.commands[static_cast<size_t>(state.content)];
    page.Choice(TEXT_CONTENT, contents.names, state.content, [&state](int32_t content) { state.content = content; });
    for (const auto& [label, option] : OPTIONS)
        page.Switch(label, state.options & option, [&state, option = option](bool) { Game_ChangeAndSet(&state.options, option); });
    // command is captured by value because the local string is gone by the time the button is
    // pressed.
    page.Button(PAGE_EXPORT, [&page, command] { Report(page, Export_Run(command.c_str()), EXPORT_TREE); }).Hint(PathOf(EXPORT_TREE));
    page.Button(TEXT_MAKE_DIFF, [&page]
    {
        // The diff is refused until the export's folder exists; only the folder is looked for, not
        // what it holds.
        if (DirectoryExists(Export_Folder(EXPORT_TREE).c_str()))
            Report(page, Export_MakeDiffFolder(), DIFF_TREE);
        else
            page.Refuse(TEXT_EXPORT_FIRST);
    }).Hint(PathOf(DIFF_TREE));
}

const T_MENU_PAGE ExportPage = {.title = PAGE_EXPORT, .id = PAGE_EXPORT, .create = CreateExportPage};
