// A project's tree of sources, texts and defines. "T" sets a text's table mark, Delete takes it out of the project.
#include <algorithm>

#include "intuition/intuition.h"
#include "plugins/tessary/source_text.h"
#include "plugins/tessary/tessary.h"

// What a branch stands for, which is also its icon. Its object is the source's name, the T_GRABTEXT_LINE or the define's name.
enum T_BRANCH_KIND : uint16_t
{
    // The icon also tells what type the object has, so check it before casting the object.
    BRANCH_HEADING, BRANCH_SOURCE, BRANCH_LINE, BRANCH_DEFINE,
};

constexpr uint32_t ITEM_TREE = 1, ITEM_DETAILS = 2;

// The window takes the project over and covers its parent's user area. Both gadgets must exist
// before LayOut and FillTree, which use them.
void cProjectWindow::Open(cTool* tool, T_GRABTEXT_PROJECT project)
{
    t_Window* parent = tool->Window();
    auto*     window = new cProjectWindow;
    window->project  = std::move(project);
    if (!window->OpenWindow("Project", {.rect = Area(0, 0, parent->user.w, parent->user.h),
                                        .flags = DOCUMENT_WINDOW_FLAGS | WF_IN_FRONT_MODIFY | WF_MAXIMISE,
                                        .mask = IDCMP_KEY | IDCMP_WINDOW_RESIZE, .iconBank = parent->iconBank, .parent = parent}))
        return;
    WindowToFront(window->Window());
    window->m_details = window->Add(GADGET_TYPE_LIST_BOX, "MyListbox", ITEM_DETAILS, {});
    window->m_tree    = window->Add(GADGET_TYPE_TREE, "MyTree", ITEM_TREE, {}, {.flags = GADGET_FLAGS_NO_BORDER});
    window->LayOut(2);
    window->FillTree();
}

// The details get that many quarters of the width and the tree the rest, so rounding leaves no
// gap: 3 quarters of 801 give 600 and 201.
void cProjectWindow::LayOut(int32_t detailQuarters)
{
    const T_RPOS& user    = Window()->user;
    const int32_t details = user.w * detailQuarters / 4;
    Place(m_tree, Area(0, 0, user.w - details, user.h));
    Place(m_details, Area(user.w - details, 0, details, user.h));
    Rearrange();
}

// --- The tree

T_TREE_ENTRY* cProjectWindow::AddBranch(t_List* list, const std::string& text, uint16_t kind, void* object)
{
    T_TREE_ENTRY* branch = NewBranch(list, Window()->iconBank, text.c_str(), kind);
    // This points straight into the project's vectors. Once one of them grows or loses an entry,
    // the tree has to be filled again.
    branch->object       = object;
    return branch;
}

void cProjectWindow::AddLine(t_List* list, T_GRABTEXT_LINE* line)
{
    AddBranch(list, line->text, BRANCH_LINE, line)->flags |= line->inTable ? TREE_BOLD : 0;
}

void cProjectWindow::FillTree()
{
    t_Tree*       tree   = TreeOf(m_tree);
    // The way to the chosen branch is noted before the tree is emptied, since the old branches
    // can't be used after that. It is null when nothing is chosen.
    T_TREE_ENTRY* chosen = Chosen();
    t_List*       way    = chosen ? MakeTreeSearchIndex(tree, chosen) : nullptr;
    EmptyList(&tree->root, 0);

    t_List* sources = &AddBranch(&tree->root, "Source files", BRANCH_HEADING)->children;
    for (std::string& file : project.sources)
    {
        t_List* texts = &AddBranch(sources, file, BRANCH_SOURCE, &file)->children;
        // A text stands under the file of its first place. Texts read back from the script have no
        // file, so they appear through their defines instead.
        for (T_GRABTEXT_LINE& line : project.texts)
            if (line.file == file)
                AddLine(texts, &line);
    }
    t_List* defines = &AddBranch(&tree->root, "Defines", BRANCH_HEADING)->children;
    for (std::string& define : project.defines)
        AddBranch(defines, define, BRANCH_DEFINE, &define);
    for (const auto& [heading, lines] : {std::pair{"Duplicate lines", &project.duplicates}, {"Discarded lines", &project.discarded}})
    {
        t_List* branches = &AddBranch(&tree->root, heading, BRANCH_HEADING)->children;
        for (T_GRABTEXT_LINE& line : *lines)
            AddLine(branches, &line);
    }

    tree->flags |= TREE_RECOUNT;
    if (uint32_t complete; way)
    {
        SetTreeFromSearchIndex(tree, way, &complete);
        RemoveTreeSearchIndex(way);
    }
    SetWindowSubTitle(Window(), (project.outputFile + (project.built ? " (built)" : "")).c_str());
    ShowDetails();
}

// A negative current means that nothing is chosen. The check of the first entry covers an empty
// tree, as when FillTree runs for the first time.
T_TREE_ENTRY* cProjectWindow::Chosen() const
{
    const t_Tree* tree  = TreeOf(m_tree);
    T_TREE_ENTRY* first = FirstOf(tree->root);
    T_BRANCHINFO  way   = {};
    return first && tree->current >= 0 ? GetBranchEntry(first, uint32_t(tree->current), &way) : nullptr;
}

// Null for headings, sources and defines. Duplicate and discarded lines count as well, which is
// why Discard has to check further.
T_GRABTEXT_LINE* cProjectWindow::ChosenLine() const
{
    const T_TREE_ENTRY* branch = Chosen();
    return branch && branch->icon == BRANCH_LINE ? static_cast<T_GRABTEXT_LINE*>(branch->object) : nullptr;
}

// --- Details

void cProjectWindow::ShowDetail(const std::string& text)
{
    AddEntry(m_details, text.c_str());
}

void cProjectWindow::ShowSource(const std::string& file, uint32_t line)
{
    std::string source;
    if (file.empty() || !GrabTextLoadFile(GrabTextPath(project, file), &source))
        return;
    for (const std::string_view text : SplitLines(source))
        ShowDetail(std::string(text));
    // Each source line is one entry and both count from 0, so the line number serves as the index
    // once the list is filled. The line then moves to the top of the box.
    SetListBoxEntry(m_details, int32_t(line));
    ListBoxOf(m_details)->top = ListBoxOf(m_details)->current;
}

// The index of a define is also that of its text.
void cProjectWindow::ShowReferences(size_t define)
{
    const T_GRABTEXT_LINE& first     = project.texts[define];
    const auto             showPlace =
        [this](const T_GRABTEXT_LINE& line) { ShowDetail(Formatted("In file %s at line %d", line.file.c_str(), int(line.line))); };
    ShowDetail(Formatted("#define %s\t\t%d", project.defines[define].c_str(), int(define)));
    ShowDetail(Formatted("References text line '%s'", first.text.c_str()));
    // A count of 3 stands for the first place and two duplicates, which the loop below finds by
    // their text.
    if (first.references > 1)
        ShowDetail(Formatted("This line is referenced %d times in the following places :", int(first.references)));
    if (!first.file.empty())
        showPlace(first);
    for (const T_GRABTEXT_LINE& line : project.duplicates)
        if (line.text == first.text)
            showPlace(line);
}

// A define's index is worked out from its name's distance to the start of the vector, which holds
// because the branch points into that vector and not to a copy.
void cProjectWindow::ShowDetails()
{
    const T_TREE_ENTRY* branch = Chosen();
    EmptyListBox(m_details);
    if (const T_GRABTEXT_LINE* line = ChosenLine())
        ShowSource(line->file, line->line);
    else if (branch && branch->icon == BRANCH_SOURCE)
        ShowSource(*static_cast<std::string*>(branch->object), 0);
    else if (branch && branch->icon == BRANCH_DEFINE)
        ShowReferences(size_t(static_cast<std::string*>(branch->object) - project.defines.data()));
}

// --- Changes

void cProjectWindow::SetChanged(bool isChanged)
{
    SetFlagsFromCondition(&Window()->state, isChanged, WINDOW_MODIFIED);
}

void cProjectWindow::OnTerminate()
{
    const std::string question = "Only a build would keep the changes of '" + project.outputFile + "'. Close it all the same?";
    // The question comes only when there are changes and the parent is still open; otherwise the
    // window goes at once. Any answer but OK refuses the closing.
    if ((Window()->state & WINDOW_MODIFIED) && IsWindowOpen(Window()->parent)
        && Ask("Close project", question, BOX_YES_NO | BOX_DEFAULT_1 | BOX_ICON_QUESTION) != ACT_REQUESTER_OK)
        RefuseClosingSession();
    else
        RemoveWindow(Window());
}

void cProjectWindow::ToggleTableMark()
{
    if (T_GRABTEXT_LINE* line = ChosenLine())
    {
        line->inTable = !line->inTable;
        SetChanged(true);
        // Flipped together with the mark, from the state AddLine gave it, so the tree needn't be
        // refilled.
        Chosen()->flags ^= TREE_BOLD;
    }
}

// Only through a text's first place, and not while the sources use its define.
void cProjectWindow::Discard()
{
    const T_GRABTEXT_LINE* line  = ChosenLine();
    const size_t           index = line ? GrabTextFindText(project, line->text) : project.texts.size();
    // With nothing chosen the index equals the size, and that test must come before the entry is
    // used. A duplicate has the same text as the entry but another address, so comparing addresses
    // lets only the first place through.
    if (project.built || index == project.texts.size() || line != &project.texts[index])
        return;
    if (line->references > 1
        && Ask("Delete confirmation", "You are about to delete a line which has multiple references. All references will be deleted, ok ?",
               BOX_YES_NO | BOX_ICON_QUESTION) != ACT_REQUESTER_OK)
        return;
    if (project.built)      // meanwhile
        return;
    GrabTextDiscard(&project, index);
    SetChanged(true);
    // Erasing shifted the entries that branches point to, so the tree is rebuilt before anything
    // uses a branch's object again.
    FillTree();
}

// With ACT_KEY the item is the key. The window opens in halves, and a resize gives the details
// three quarters.
uint32_t cProjectWindow::OnMessage(uint32_t item, uint32_t message, void*)
{
    if (message == ACT_WINDOW_RESIZE)
        LayOut(3);
    else if (message == ACT_KEY && (item == 'T' || item == 't'))
        ToggleTableMark();
    else if (message == ACT_KEY && item == KEY_DELETE)
        Discard();
    return 1;
}

uint32_t cProjectWindow::OnItem(uint32_t item, uint32_t, void*)
{
    if (item == ITEM_TREE)
        ShowDetails();
    return 1;
}
