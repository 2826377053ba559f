// "Summary Informations": what the scene is made of.
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"

namespace
{
// A read-only overview of the scene in a window that can be resized: totals at the top and below
// them a list of the objects as an indented tree, then the materials, lights and cameras. Refresh
// makes everything anew from the scene each time. AddObjects and AddSection produce the lines and
// pass them to AddLine, which aligns the columns with tabs measured in the list's font. Arrange
// fits the list to the window.
enum T_ITEM : uint32_t
{
    ITEM_OBJECTS = 7, ITEM_MATERIAL_COUNT, ITEM_LIGHT_COUNT, ITEM_CAMERA_COUNT, ITEM_TOTAL, ITEM_VERTICES, ITEM_FACES,
    ITEM_MEMORY, ITEM_FREE, ITEM_LIST = 17, ITEM_TABLES,
};

constexpr T_FIXED_CONTROL GROUPS[] = {
    {GADGET_TYPE_GROUP, "Scene Totals", {4, 2, 130, 102}},
    {GADGET_TYPE_GROUP, "Mesh Totals", {138, 2, 140, 70}},
    {GADGET_TYPE_GROUP, "Memory Usage", {282, 2, 154, 54}},
};

// The place is the label's; its value stands right of its width.
constexpr T_FIXED_CONTROL FIGURES[] = {
    {GADGET_TYPE_TEXT, "Objects :", {12, 19, 70}, ITEM_OBJECTS},      {GADGET_TYPE_TEXT, "Materials :", {12, 35, 70}, ITEM_MATERIAL_COUNT},
    {GADGET_TYPE_TEXT, "Lights :", {12, 51, 70}, ITEM_LIGHT_COUNT},   {GADGET_TYPE_TEXT, "Cameras :", {12, 67, 70}, ITEM_CAMERA_COUNT},
    {GADGET_TYPE_TEXT, "Totals :", {12, 83, 70}, ITEM_TOTAL},         {GADGET_TYPE_TEXT, "Vertices :", {146, 19, 64}, ITEM_VERTICES},
    {GADGET_TYPE_TEXT, "Faces :", {146, 35, 64}, ITEM_FACES},         {GADGET_TYPE_TEXT, "VT :", {146, 51, 64}, ITEM_TABLES},
    {GADGET_TYPE_TEXT, "Scene :", {290, 19, 52}, ITEM_MEMORY},        {GADGET_TYPE_TEXT, "Free :", {290, 35, 52}, ITEM_FREE},
};

class cSummary : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

private:
    void AddGadgets() override;
    void Refresh() override;
    void Arrange() override;

    void ShowTotals();
    void AddLine(std::initializer_list<std::string> columns);
    void AddObjects(const t_object* parent, const std::string& indent);
    void AddSection(const t_List& list);
};

void cSummary::AddGadgets()
{
    AddFixedControls(*this, GROUPS);
    for (const T_FIXED_CONTROL& figure : FIGURES)
    {
        const T_RPOS& label = figure.area;
        // Width of label and value together. "Objects :" takes 70 of 120, which leaves 50 for its
        // value from x = 82; the memory figures get 140, as they carry a unit.
        const int32_t row = figure.item == ITEM_MEMORY || figure.item == ITEM_FREE ? 140 : 120;
        AddLabel(*this, figure.text, 0, label);
        // The label has code 0 and the value the figure's own code, so ShowTotals finds the value
        // by it.
        AddLabel(*this, "", figure.item, Area(label.x + label.w, label.y, row - label.w));
    }
    // The size is a placeholder; Arrange gives the list its real one.
    AddListBox(*this, "ObjectList", ITEM_LIST, {4, 108, 1, 1});
}

void cSummary::Arrange()
{
    // Leaves a margin of 4 at the left, right and bottom: a room of 440 by 320 gives a list of 432
    // by 208.
    Place(Gadget(ITEM_LIST), Area(4, 108, Room().w - 8, Room().h - 112));
    ResetListBoxWidth(Gadget(ITEM_LIST));
    Rearrange();
}

void cSummary::ShowTotals()
{
    // The members not named here start at zero, so without a scene the counts show 0.
    T_SCENE_INFO info = {.skip = {"Axis", "Normals"}};
    if (m_tool.Scene())
        GetSceneInfo(m_tool.Scene(), &info);

    const std::pair<uint32_t, uint32_t> counts[] = {
        {ITEM_OBJECTS, info.objects},         {ITEM_MATERIAL_COUNT, info.materials}, {ITEM_LIGHT_COUNT, info.lights},
        {ITEM_CAMERA_COUNT, info.contexts},   {ITEM_VERTICES, info.objectVertices},  {ITEM_FACES, info.faces},
        {ITEM_TABLES, info.vertexTables},     {ITEM_TOTAL, info.objects + info.lights + info.contexts}};
    for (const auto& [item, count] : counts)
        SetGadgetText(Gadget(item), std::to_string(count).c_str());

    char text[64];
    SetGadgetText(Gadget(ITEM_MEMORY), MemUnit(info.memory, text));
    SetGadgetText(Gadget(ITEM_FREE), MemUnit(AvailableMem(0), text));
}

// As many tabs as bring each column to its place.
void cSummary::AddLine(std::initializer_list<std::string> columns)
{
    // Column widths are whole numbers of tabs, so each column begins on a tab stop: the second at
    // 144, the third at 208.
    constexpr int32_t tab = 16, firstWidth = 9 * tab, otherWidth = 4 * tab;
    std::string       line;
    for (const std::string& column : columns)
    {
        // Rounds up to the tabs needed. A first text 100 wide leaves 44, so 3 tabs lead over 112
        // and 128 to 144. A text too long for its column still gets one tab, so it never runs into
        // the next. The last column gets none; it is recognised by its address, which is why the
        // loop takes references.
        const int32_t room = (line.empty() ? firstWidth : otherWidth) - GetFontStringWidth(Gadget(ITEM_LIST)->font, column.c_str());
        line += column + std::string(&column == columns.end() - 1 ? 0 : std::max((room + tab - 1) / tab, 1), '\t');
    }
    AddListLine(*this, Gadget(ITEM_LIST), line.c_str());
}

// The last one on top.
void cSummary::AddObjects(const t_object* parent, const std::string& indent)
{
    for (const t_object* object : LiveNodesBackwards<t_object>(parent->subResources))
    {
        // Made anew for each object, so that one object's figures don't carry over to the next.
        T_DOBJECT_INFO info = {.skip = {"Axis", "Normals"}};
        GetObjectInfo(object, &info, false);
        // The first number comes from the object itself, the other three from GetObjectInfo.
        AddLine({indent + object->name, std::to_string(object->vertexCount), std::to_string(info.vertexCount),
                 std::to_string(info.faceCount), std::to_string(info.vertexTables)});
        AddObjects(object, indent + "  ");
    }
}

void cSummary::AddSection(const t_List& list)
{
    // Two empty lines set the section off from the one before; the heading is the list's own name.
    for (const std::string& line : {std::string(), std::string(), Formatted(" %s :", list.name), std::string(" ------------")})
        AddLine({line});
    for (const t_Node* node : NodesOf<t_Node>(list))
        AddLine({Formatted(" %s", node->name)});
}

void cSummary::Refresh()
{
    // Comes before the test for a scene, so that the totals fall back to zero when there is none.
    ShowTotals();
    EmptyListBox(Gadget(ITEM_LIST));
    const t_scene* scene = m_tool.Scene();
    if (!scene)
        return;

    AddLine({" Objects", "Vertices", "Vertex", "Faces", "vtxTables"});
    AddLine({" ------------", "-------", "---------", "-----", "---------"});
    // Begins with the root's children, so the root itself has no line. The blank lines the names
    // up with the headings.
    AddObjects(&scene->root, " ");
    for (const t_List* list : std::initializer_list<const t_List*>{&scene->materials, &scene->lights, &scene->contexts})
        AddSection(*list);
}
}

void WorldToolSummaryWindow(WorldToolState& tool)
{
    ShowPanel<cSummary>(tool, {"Summary Informations", {106, 162, 440, 320}, ICON_LIST, PANEL_SUMMARY, false, WF_RESIZE});
}
