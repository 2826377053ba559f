// Undo by whole snapshots of the skin, which hold no pictures.
#include "editors/skin/tool_state.h"
#include "exec/memory/memory.h"

static T_SKIN*& SnapshotIn(void* data)
{
    return *static_cast<T_SKIN**>(data);
}

static void CopySkin(T_SKIN* target, const T_SKIN* source, bool load)
{
    for (const auto copy : {CopyColours, CopyGrain, CopyStickers})
        copy(target, source, load);
}

static void AddSnapshot()
{
    T_SKIN* snapshot = AllocRecord<T_SKIN>();
    if (!snapshot)
        return;
    InitNewSkin(snapshot);
    CopySkin(snapshot, SkinTool->skin, false);
    const auto free = [](void* data) { FreeSkin(SnapshotIn(data)); };
    if (T_UNDO_STEP* step = AddUndoStep(&SkinTool->undo, nullptr, nullptr, free, sizeof(T_SKIN*), "SkinToolUndo"))
        SnapshotIn(step->data) = snapshot;
    else
        FreeSkin(snapshot);
    SkinTool->hasOpenStep = false;
}

// The selection stays when the sticker at its place in the list has the same picture.
static void RestoreSkinSnapshot(bool isDirty)
{
    T_SKIN_TOOL&      tool    = *SkinTool;
    t_List*           list    = &tool.skin->stickers;
    const std::string picture = tool.selected ? tool.selected->name : "";
    const uint32_t    place   = tool.selected ? static_cast<uint32_t>(GetNodePosition(list, tool.selected)) : UINT32_MAX;
    if (!tool.undo.current)
        return;
    CopySkin(tool.skin, SnapshotIn(tool.undo.current->data), true);

    auto* same       = place < CountListEntries(list) ? static_cast<T_SKIN_STICKER*>(StepListEntries(list, place)) : nullptr;
    tool.selected    = same && picture == same->name ? same : nullptr;
    tool.hasOpenStep = false;
    tool.skin->dirty = isDirty;
    ShowEditedSkin();
}

void BeginSkinHistory()
{
    ClearUndoHistory(&SkinTool->undo);
    SkinTool->wasWritten = false;
    AddSnapshot();
}

void SkinToolUndoSnapshot()
{
    if (SkinTool->hasOpenStep)
        AddSnapshot();
}

bool CanUndo()
{
    return SkinTool->hasOpenStep || (SkinTool->undo.current && SkinTool->undo.current != SkinTool->undo.head);
}

bool CanRedo()
{
    return !SkinTool->hasOpenStep && SkinTool->undo.current && NextOf(SkinTool->undo.current);
}

void SkinUndo()
{
    SkinToolUndoSnapshot();
    if (CanUndo() && Undo(&SkinTool->undo))
        RestoreSkinSnapshot(CanUndo() || SkinTool->wasWritten);
}

void SkinRedo()
{
    if (CanRedo() && Redo(&SkinTool->undo))
        RestoreSkinSnapshot(true);
}

void DiscardSkinChanges()
{
    SkinToolUndoSnapshot();
    SkinTool->undo.current = FirstOf<T_UNDO_STEP>(SkinTool->undo);
    RestoreSkinSnapshot(SkinTool->wasWritten);
}

void DropOpenChange(bool wasDirty)
{
    RestoreSkinSnapshot(wasDirty);
}
