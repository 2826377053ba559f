// Undo by whole snapshots of the skin, which hold no pictures.
#include "editors/skin/tool_state.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "game/skin/skin_library.h"

// A step's data holds only the pointer to a snapshot, not the skin itself.
static T_SKIN*& SnapshotIn(void* data)
{
    return *static_cast<T_SKIN**>(data);
}

static void CopySkin(T_SKIN* target, const T_SKIN* source, bool load)
{
    for (const auto copy : {CopyColours, CopyGrain, CopyStickers})
        copy(target, source, load);
}

static T_SKIN* NewSnapshot()
{
    T_SKIN* snapshot = AllocRecord<T_SKIN>();
    if (snapshot)
    {
        InitNewSkin(snapshot);
        CopySkin(snapshot, SkinTool->skin, false);
    }
    return snapshot;
}

static void AddSnapshot()
{
    T_SKIN* snapshot = NewSnapshot();
    if (!snapshot)
        return;
    // Since the step stores a mere pointer, the history needs this callback to free the skin
    // behind it. If no step could be added, nobody owns the snapshot and it is freed here.
    const auto free = [](void* data) { FreeSkin(SnapshotIn(data)); };
    if (T_UNDO_STEP* step = AddUndoStep(&SkinTool->undo, nullptr, nullptr, free, sizeof(T_SKIN*), "SkinToolUndo"))
        SnapshotIn(step->data) = snapshot;
    else
        FreeSkin(snapshot);
    SkinTool->hasOpenStep = false;
}

// The selection stays when the sticker at its place in the list has the same picture.
static void RestoreSkinSnapshot(const T_SKIN* snapshot, bool isDirty)
{
    T_SKIN_TOOL&      tool    = *SkinTool;
    t_List*           list    = &tool.skin->stickers;
    // Name and place are taken before the copy, because the selected node may not outlive it.
    // Without a selection the place is UINT32_MAX, which is below no count, so nothing gets
    // selected. With place 2 and a snapshot of two stickers, 2 < 2 fails and the selection is
    // dropped as well.
    const std::string picture = tool.selected ? tool.selected->name : "";
    const uint32_t    place   = tool.selected ? static_cast<uint32_t>(GetNodePosition(list, tool.selected)) : UINT32_MAX;
    CopySkin(tool.skin, snapshot, true);

    auto* same       = place < CountListEntries(list) ? static_cast<T_SKIN_STICKER*>(StepListEntries(list, place)) : nullptr;
    tool.selected    = same && picture == same->name ? same : nullptr;
    tool.hasOpenStep = false;
    tool.skin->dirty = isDirty;
    ShowEditedSkin();
}

static void RestoreCurrentStep(bool isDirty)
{
    if (SkinTool->undo.current)
        RestoreSkinSnapshot(SnapshotIn(SkinTool->undo.current->data), isDirty);
}

void BeginSkinHistory()
{
    ClearUndoHistory(&SkinTool->undo);
    SkinTool->wasWritten = false;
    AddSnapshot();
    NoteSavedSkin();
}

void NoteSavedSkin()
{
    SkinTool->saved.reset(NewSnapshot());
}

void SkinToolUndoSnapshot()
{
    if (SkinTool->hasOpenStep)
        AddSnapshot();
}

bool CanUndo()
{
    // An open change counts as a step, because SkinUndo closes it first. At the head there is
    // nothing older to return to.
    return SkinTool->hasOpenStep || (SkinTool->undo.current && SkinTool->undo.current != SkinTool->undo.head);
}

bool CanRedo()
{
    return !SkinTool->hasOpenStep && SkinTool->undo.current && NextOf(SkinTool->undo.current);
}

void SkinUndo()
{
    // The open change first becomes a step of its own, so that Undo leads to the state before it
    // and SkinRedo can bring it back. At the oldest step the skin counts as unchanged again,
    // unless it was written meanwhile.
    SkinToolUndoSnapshot();
    if (CanUndo() && Undo(&SkinTool->undo))
        RestoreCurrentStep(CanUndo() || SkinTool->wasWritten);
}

void SkinRedo()
{
    if (CanRedo() && Redo(&SkinTool->undo))
        RestoreCurrentStep(true);
}

// The baked picture has never changed.
void DiscardSkinChanges()
{
    // Closing the open change here and adding the restored state as a further step below makes the
    // discarding itself undoable.
    SkinToolUndoSnapshot();
    if (!SkinTool->saved)
        return;
    RestoreSkinSnapshot(SkinTool->saved.get(), false);
    AddSnapshot();
    const std::string& vehicle = SkinTool->vehicle;
    if (SkinTool->wasWritten && UpdateVehicleSkin(vehicle.c_str(), SkinTool->skin, true))
        ResetFileDate(BakedSkinPath(vehicle.c_str(), TextOf(SkinTool->skin->skin_name)).c_str());
}

void DropOpenChange(bool wasDirty)
{
    RestoreCurrentStep(wasDirty);
}
