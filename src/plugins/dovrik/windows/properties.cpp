// "Properties" of one object: its shadows, whether it is frozen, and its levels of detail.
#include <cmath>

#include "intuition/gadget/slider.h"
#include "plugins/dovrik/view/object_moves.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"
#include "vision/scene/lod_bias.h"
#include "vision/vision.h"

namespace
{
// A window on one object that changes its shadow flags, its frozen state and its level of detail
// record directly, without Ok or Cancel. The object is fixed when the window is made, so a later
// change of the current object doesn't affect it. For an object with levels, the bias and minimum
// that really belong to it are kept in the edited scene's ownLevels, while the record itself may
// hold values that force the level chosen in the list. OnItem takes a change, ApplyLevel decides
// which of the two sets goes into the record, and OnClosed puts the object's own values back.
constexpr uint32_t SIZE_FIELDS = 8;
constexpr int32_t  HIGHEST_NUMBER = 7;      // n stands for 2^-n of the viewport's height

enum T_ITEM : uint32_t
{
    // The size fields use the codes from ITEM_FIRST_SIZE on, 16 to 23 for eight fields, so these
    // must stay free.
    ITEM_BIAS = 4, ITEM_LEVELS, ITEM_FIRST_SIZE = 16, ITEM_FROZEN = 33, ITEM_CAST, ITEM_RECEIVE, ITEM_FORCE, ITEM_BIAS_TEXT = 260,
};

constexpr T_FIXED_CONTROL FIXED[] = {
    {GADGET_TYPE_GROUP, "Shadow", {6, 3, 200, 40}},
    {GADGET_TYPE_GROUP, "Detail levels", {6, 68, 200, 268}},
    {GADGET_TYPE_TEXT, "Bias", {14, 122}},
    {GADGET_TYPE_BUTTON, "Add", {14, 306, 46, 20}, 1},
    {GADGET_TYPE_BUTTON, "Del", {66, 306, 46, 20}, 2},
    {GADGET_TYPE_BUTTON, "Properties", {118, 306, 80, 20}, 3},
};

class cProperties : public cWorldPanel
{
public:
    // Needs a current object. m_object is declared before m_lod and so is set first, which the
    // reading of its flags relies on.
    explicit cProperties(WorldToolState& tool)
        : cWorldPanel(tool), m_object(tool.currentObject), m_lod(m_object->objectFlags & OBJ_LOD ? m_object->lod : nullptr)
    {
        // try_emplace stores the values for the first window of an object and leaves an existing
        // entry alone. Otherwise a second window, opened while a level is forced, would take the
        // forced values for the object's own. The entry must stay in the map as long as the window
        // points to it.
        if (m_lod)
            m_own = &tool.Edited()->ownLevels.try_emplace(m_object, T_LEVEL_CHOICE{m_lod->bias, m_lod->minimum}).first->second;
    }

    // The window points into the scene, so it can't stay open without it.
    void ForgetScene() override { RemoveWindow(Window()); }

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnClosed() override;

    void ListLevels();
    void OnLevelItem(uint32_t item);
    void ApplyLevel();

    t_object* const     m_object;
    T_LOD_RECORD* const m_lod;              // null without levels
    T_LEVEL_CHOICE*     m_own = nullptr;    // shared by all windows of the object; null without levels
    // Index of the level chosen in the list, -1 until a level or the force box is clicked.
    int32_t             m_chosen = -1;
    char                m_sizeTexts[SIZE_FIELDS][4] = {};
    char                m_biasText[8] = {};
};

void cProperties::AddGadgets()
{
    constexpr int32_t column = 23;

    SetWindowSubTitle(Window(), m_object->name);
    AddFixedControls(*this, FIXED);
    AddCheckBox(*this, "Cast", ITEM_CAST, {14, 20});
    AddCheckBox(*this, "Receive", ITEM_RECEIVE, {90, 20});
    // Instances and objects without a parent, such as the root, can't be frozen here.
    SetEnabled(AddCheckBox(*this, "Frozen", ITEM_FROZEN, {14, 48}), !(m_object->objectFlags & OBJ_INSTANCE) && ParentOf(m_object));

    for (uint32_t i = 0; i < SIZE_FIELDS; ++i)
    {
        // Each number stands above its field, 23 pixels from the next: for i = 2 the label is at x
        // = 66 and the field at x = 60.
        AddLabel(*this, std::to_string(i).c_str(), 0, Area(20 + i * column, 84));
        // The controls for levels are made for every object but disabled when m_lod is null, so
        // Refresh and OnItem skip them.
        SetEnabled(AddTextField(*this, "Size", ITEM_FIRST_SIZE + i, Area(14 + i * column, 99, column - 2), m_sizeTexts[i]), m_lod);
    }
    SetEnabled(AddSlider(*this, "Bias", ITEM_BIAS, {48, 122, 116}, -MOST_LOD_BIAS, MOST_LOD_BIAS), m_lod);
    SetEnabled(AddTextField(*this, "Bias", ITEM_BIAS_TEXT, {170, 121, 28}, m_biasText), m_lod);
    SetEnabled(AddCheckBox(*this, "Force selected lod", ITEM_FORCE, {14, 143}, m_tool.HasFlag(WORLD_FORCE_LOD)), m_lod);
    SetEnabled(AddListBox(*this, "LODList", ITEM_LEVELS, {14, 163, 184, 138}), m_lod);
    if (m_lod)
        ListLevels();
}

// Called once, and only with m_lod set. As Refresh leaves the list alone, m_chosen stays a valid
// index into it.
void cProperties::ListLevels()
{
    ApplyFuncToObjectAllLOD(m_object, [this](const t_object* level)
    {
        T_DOBJECT_INFO info = {};
        GetObjectInfo(level, &info, false);
        // The number shown is m_lod->current at the time of the callback, not a count kept here.
        AddListLine(*this, Gadget(ITEM_LEVELS), Formatted("%u %s (%u)", m_lod->current, level->name, info.faceCount).c_str(), ICON_OBJECT);
    });
}

void cProperties::Refresh()
{
    // The flags say what the object doesn't do and the boxes what it does, hence the negation here
    // and again in OnItem.
    Gadget(ITEM_CAST)->value = !(m_object->objectFlags & OBJ_DONT_CAST_SHADOW);
    Gadget(ITEM_RECEIVE)->value = !(m_object->objectFlags & OBJ_DONT_RCV_SHADOW);
    Gadget(ITEM_FROZEN)->value = (m_object->objectFlags & OBJ_FROZEN) != 0;
    if (!m_lod)
        return;

    for (uint32_t i = 0; i < SIZE_FIELDS; ++i)
    {
        // 0.25 of the height gives 2, and 1 gives 0. Zero and negative sizes have no logarithm to
        // show and appear as 7, the smallest size the field knows.
        const float halvings = m_lod->sizes[i] > 0.0f ? -std::log2(m_lod->sizes[i]) : HIGHEST_NUMBER;
        SetFieldText(m_sizeTexts[i], std::to_string(std::clamp<long>(std::lround(halvings), 0, HIGHEST_NUMBER)));
    }
    // Shows the object's own bias, since m_lod->bias may hold FINEST_LEVELS while a level is
    // forced.
    SetSlider(Gadget(ITEM_BIAS), static_cast<float>(m_own->bias));
    SetFieldText(m_biasText, std::to_string(m_own->bias));
}

// With that bias the object is always large enough for its finest level, and the minimum says which one that is.
void cProperties::ApplyLevel()
{
    // Ticking the box isn't enough: while no level is chosen, the object keeps its own values.
    const bool isForced = Gadget(ITEM_FORCE)->value && m_chosen >= 0;
    m_lod->bias = isForced ? FINEST_LEVELS : m_own->bias;
    m_lod->minimum = isForced ? m_chosen : m_own->minimum;
}

void cProperties::OnLevelItem(uint32_t item)
{
    // The subtraction is unsigned, so a code below 16 wraps to a huge number and fails the test
    // along with those from 24 on.
    if (const uint32_t column = item - ITEM_FIRST_SIZE; column < SIZE_FIELDS)
        m_lod->sizes[column] = std::ldexp(1.0f, -std::min<int32_t>(static_cast<uint8_t>(atoi(m_sizeTexts[column])), HIGHEST_NUMBER));
    else if (item == ITEM_BIAS)
        m_own->bias = SliderOf(Gadget(item))->value;
    else if (item == ITEM_BIAS_TEXT)
        m_own->bias = std::clamp(atoi(m_biasText), -MOST_LOD_BIAS, MOST_LOD_BIAS);
    else if (item == ITEM_FORCE)
        m_tool.SetFlag(WORLD_FORCE_LOD, Gadget(item)->value);

    if (item == ITEM_FORCE || item == ITEM_LEVELS)
    {
        m_chosen = ListBoxOf(Gadget(ITEM_LEVELS))->current;
        SetListBoxEntry(Gadget(ITEM_LEVELS), m_chosen);
    }
    // Edits of the bias went to m_own above. If a level is forced, the record keeps the forced
    // values and the new bias counts once forcing ends.
    ApplyLevel();
}

uint32_t cProperties::OnItem(uint32_t item, uint32_t, void*)
{
    if (item == ITEM_CAST || item == ITEM_RECEIVE)
    {
        SetFlagsFromCondition(&m_object->objectFlags, !Gadget(item)->value, item == ITEM_CAST ? OBJ_DONT_CAST_SHADOW : OBJ_DONT_RCV_SHADOW);
        // The shadow nodes depend on the flags just changed, so they are renewed before the
        // redraw.
        RenewShadowNodes(m_tool.Scene());
    }
    else if (item == ITEM_FROZEN)
    {
        SetObjectFrozen(m_object, Gadget(item)->value);
    }
    else if (m_lod)
    {
        OnLevelItem(item);
    }
    Refresh();
    m_tool.Redraw();
    return 1;
}

// Nothing else would know what the object's own values were.
void cProperties::OnClosed()
{
    // Without a chosen level this window has forced nothing, so there is nothing to undo.
    if (!m_lod || m_chosen < 0)
        return;
    m_lod->bias = m_own->bias;
    m_lod->minimum = m_own->minimum;
    m_tool.Redraw();
}
}

void WorldToolPropertiesWindow(WorldToolState& tool)
{
    // Each call makes another window, so there may be several for one object; they share its entry
    // in ownLevels.
    if (tool.currentObject)
        (new cProperties(tool))->Open({"Properties", {164, 118, 212, 340}, ICON_OBJECT});
}
