// What the paint shop holds while its pages are open, and the skin that is being painted.
//
//     change SkinTool->skin; SkinToolApplyChange();       as often as a slider or a drag moves
//     SkinToolUndoSnapshot();                             the change is complete: one step to undo
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "editors/skin/picture_items.h"
#include "editors/skin/skin_texts.h"
#include "game/skin/skin_bake.h"
#include "game/skin/skin_set.h"
#include "intuition/application/undo_history.h"
#include "vuzivov/matrix.h"

struct T_TEXTURE_BANK;
struct T_TITLE_VEHICLE;

struct T_PREVIEW_VIEW
{
    fvector centre;
    float   yaw, pitch;         // radians
    float   distance, radius;   // metres: of the camera, of the truck
};

struct T_SKIN_DELETER
{
    void operator()(T_SKIN* skin) const { FreeSkin(skin); }
};
using T_OWN_SKIN = std::unique_ptr<T_SKIN, T_SKIN_DELETER>;

struct T_SKIN_TOOL
{
    uint32_t                       firstPage = 0;           // the state ends when this one closes
    std::string                    vehicle;
    uint32_t                       saved_category = 0;      // the player gets it back
    uint32_t                       texture_size   = 0;      // becomes his setting
    T_TEXTURE_BANK*                icons          = nullptr;
    std::optional<T_PREVIEW_VIEW>  view;                    // all pages share it; none: the first one
    t_Handler*                     refresh = nullptr;       // "SkinRefresh"

    // --- While a skin is painted
    T_SKIN*                        skin     = nullptr;      // with its pictures
    T_SKIN_STICKER*                selected = nullptr;
    std::unique_ptr<cSkinComposer> composer;
    std::vector<T_PICTURE_ITEM>    sticker_items, motif_items, grain_items;
    T_UNDO_HISTORY                 undo        = {};        // snapshots; the current one equals the skin,
    bool                           hasOpenStep = false;     // unless a change is under way
    bool                           wasWritten  = false;     // since it was opened
    T_OWN_SKIN                     saved;                   // snapshot that discarding leads back to
};
extern T_SKIN_TOOL* SkinTool;       // null while the paint shop is closed

void NewSkinToolState(const char* vehicle, uint32_t firstPage);     // ends the one before
void FreeSkinToolState();

T_TITLE_VEHICLE* PreviewVehicle();      // with its model loaded; null when it has none
void             SelectPreviewVehicle(const std::string& vehicle);

// --- The skin. Closing saves what is unsaved: the program may end while somebody paints.
bool EditSkin(const std::string& path);
bool IsEditedSkinUnsaved();
void StorePaintedSkin();                // as each page closes, so that a power cut costs little; the next start bakes it
void CloseEditedSkin();
void SkinToolApplyChange();
void ShowEditedSkin();                  // on the preview, now
void SelectSticker(T_SKIN_STICKER* sticker);
bool SaveEditedSkin();      // a failure is shown
void SetSkinTextureSize(uint32_t size);

// --- Undo
void SkinToolUndoSnapshot();            // nothing without a change
bool CanUndo();
bool CanRedo();
void SkinUndo();
void SkinRedo();
void DiscardSkinChanges();              // all since the opening or the last saving
void DropOpenChange(bool wasDirty);     // back to the current step
void BeginSkinHistory();                // with a skin that was just opened
void NoteSavedSkin();
