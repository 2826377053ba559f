// Tessary, the text grabber: makes the texts of a program's sources translatable.
#pragma once

#include "plugins/tessary/project.h"
#include "tools/frame/frame.h"

struct T_TREE_ENTRY;

// A project as a tree, beside the details of what is chosen in it. The project lives as long as its window.
class cProjectWindow : public cToolWindow
{
public:
    static void Open(cTool* tool, T_GRABTEXT_PROJECT project);

    void SetChanged(bool isChanged);        // a build keeps the changes
    void FillTree();        // what was chosen stays so

    T_GRABTEXT_PROJECT project;

private:
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnTerminate() override;

    T_TREE_ENTRY*    AddBranch(t_List* list, const std::string& text, uint16_t kind, void* object = nullptr);
    void             AddLine(t_List* list, T_GRABTEXT_LINE* line);
    T_TREE_ENTRY*    Chosen() const;
    T_GRABTEXT_LINE* ChosenLine() const;

    void LayOut(int32_t detailQuarters);
    void ShowDetails();
    void ShowDetail(const std::string& text);
    void ShowSource(const std::string& file, uint32_t line);
    void ShowReferences(size_t define);
    void ToggleTableMark();
    void Discard();

    t_gadget* m_tree = nullptr;
    t_gadget* m_details = nullptr;
};

void GrabTextNewProject(cTool* tool, const std::string& folder);
