/*
 * Holds the state of the paint shop from opening to closing, together with the one skin that is
 * edited in it. EditSkin opens a skin and loads its pictures, changes then go through
 * SkinToolApplyChange, and CloseEditedSkin bakes what is unsaved and gives the truck its usual
 * skin back. A display handler builds the picture again when needs_build is set or after the
 * screen has changed. The functions share the global SkinTool, so NewSkinToolState has to come
 * first.
 */
#include "editors/skin/tool_state.h"

#include <algorithm>
#include <utility>

#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_library.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition_base.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"

// Null while the shop is closed. FreeSkinToolState tests for that; most of the others read it
// unchecked.
T_SKIN_TOOL* SkinTool;

// --- The preview

T_TITLE_VEHICLE* PreviewVehicle()
{
    T_TITLE_VEHICLE* title = Game_LoadTitleVehicle(SkinTool->vehicle.c_str());
    return title && Game_LoadTitleVehicleModel(title) ? title : nullptr;
}

void SelectPreviewVehicle(const std::string& vehicle)
{
    // Closing comes first, as it bakes the skin and restores the model under the old vehicle's
    // name.
    CloseEditedSkin();
    SkinTool->vehicle = vehicle;
    SkinTool->view.reset();
}

void ShowEditedSkin()
{
    T_SKIN*                skin  = SkinTool->skin;
    const T_TITLE_VEHICLE* title = PreviewVehicle();
    t_object*              body  = title ? Game_FindVehicleBody(title->scene) : nullptr;
    // The skin is built even if the truck has no body to show it on; if building fails, the body
    // keeps the texture it had.
    if (!SkinTool->composer->BuildSkin(skin, SkinTool->selected) || !body)
        return;
    SetBodySkinTexture(body, SkinTool->composer->Picture());
    ApplySkinColours(FindVehicleSkinSet(title->name), body, skin->layers, skin->layer_count);
}

static void ForgetLostPicture()
{
    if (!SkinTool->skin)
        return;
    SkinTool->composer->ForgetPicture();
    SkinTool->skin->needs_build = true;
}

static void RefreshSkin(t_Handler*)
{
    // Nothing is built while drawing is skipped. The skin is only marked, and the first refresh
    // with drawing on builds it.
    if (_PicassoBase->skipDrawing)
        ForgetLostPicture();
    else if (SkinTool->skin && SkinTool->skin->needs_build)
        ShowEditedSkin();
}

static uintptr_t RefreshCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS*)
{
    if (command == COMMAND_SCREEN_CHANGED)
        ForgetLostPicture();
    return 0;
}

// --- The state

void NewSkinToolState(const char* vehicle, uint32_t firstPage)
{
    // The old state goes first, so the given name mustn't point into it.
    FreeSkinToolState();
    SkinTool = new T_SKIN_TOOL{.firstPage = firstPage, .vehicle = vehicle, .saved_category = _GameBase.system.script.category->id,
                               .texture_size = Game_LocalPlayer()->graphics.textureSize};
    SkinTool->icons   = static_cast<T_TEXTURE_BANK*>(OpenAppResource(_GameBase.menu.application, &_PicassoBase->textureBanks, "SkinTool",
                                                                     RES_ACTIVATE | RES_ON_CARD, 0));
    SkinTool->refresh = NewHandler(_IntBase.displayHandlers, RefreshCommand, RefreshSkin, "SkinRefresh", DISPLAY_PAINT_SHOP);
    InitUndoHistory(&SkinTool->undo, "SkinTool");
    Game_SetInterfaceDesign("SkinTool");
}

void FreeSkinToolState()
{
    if (!SkinTool)
        return;
    // Has to run while SkinTool is still set, because closing the skin works through the global.
    CloseEditedSkin();
    const std::unique_ptr<T_SKIN_TOOL> tool(std::exchange(SkinTool, nullptr));
    if (tool->refresh)
        DelHandler(tool->refresh);
    if (tool->icons)
        RemoveResource(tool->icons);

    T_PLAYER* player             = Game_LocalPlayer();
    // Hands the player the size that was last chosen with F4, not the one he came with.
    player->graphics.textureSize = tool->texture_size;
    Game_SelectPlayerCategory(player, tool->saved_category, true);
    Game_SetInterfaceDesign("Default");
}

// --- The skin

bool EditSkin(const std::string& path)
{
    CloseEditedSkin();
    T_SKIN_TOOL&           tool = *SkinTool;
    const T_VEHICLE_SKINS* set  = FindVehicleSkinSet(tool.vehicle.c_str());
    tool.skin                   = set ? OpenSkinFile(path.c_str()) : nullptr;
    if (!tool.skin)
        return false;

    Game_DisplayAlert(Game_Text(GAME_TEXT_PLEASE_WAIT));
    // A skin that names no folder takes that of the vehicle, before any pictures are loaded for
    // it.
    if (!*TextOf(tool.skin->bitmap_folder))
        AllocString(&tool.skin->bitmap_folder, TextOf(set->bitmap_folder));
    LoadSkinPictures(tool.skin);
    FitSkinLayers(set, tool.skin);
    tool.sticker_items = LoadPictureItems(SkinPicture::Sticker, tool.skin);
    tool.motif_items   = LoadPictureItems(SkinPicture::Motif, tool.skin);
    tool.grain_items   = LoadPictureItems(SkinPicture::Grain, tool.skin);
    tool.composer      = std::make_unique<cSkinComposer>();
    // The history begins after the layers were fitted, so undoing everything can't lead back to a
    // state that doesn't suit the vehicle.
    BeginSkinHistory();
    ShowEditedSkin();
    return true;
}

void StorePaintedSkin()
{
    if (!SkinTool->skin || !SkinTool->skin->dirty)
        return;
    // Remembered because writing may clear the change mark without baking, and IsEditedSkinUnsaved
    // would otherwise miss that.
    SkinTool->wasWritten = true;
    UpdateVehicleSkin(SkinTool->vehicle.c_str(), SkinTool->skin, true);
}

// The file may have been written without baking it.
bool IsEditedSkinUnsaved()
{
    const T_SKIN* skin = SkinTool->skin;
    return skin->dirty || (SkinTool->wasWritten && !IsSkinBaked(SkinTool->vehicle.c_str(), {skin->name, TextOf(skin->skin_name), {}}));
}

void CloseEditedSkin()
{
    T_SKIN_TOOL& tool = *SkinTool;
    if (!tool.skin)
        return;
    // Baking needs both the composer and the skin, so it comes before anything is released.
    if (IsEditedSkinUnsaved() && !BakeSkinTexture(tool.composer.get(), tool.vehicle.c_str(), tool.skin))
        SetMenuNoticeTimed(SKIN_TEXT_NOT_WRITTEN);
    // The selection and the history refer to the skin's stickers and have to go before the skin
    // does.
    tool.selected = nullptr;
    ClearUndoHistory(&tool.undo);
    RemoveResource(std::exchange(tool.skin, nullptr));
    for (std::vector<T_PICTURE_ITEM>* items : {&tool.sticker_items, &tool.motif_items, &tool.grain_items})
        items->clear();
    if (T_TITLE_VEHICLE* title = Game_LoadTitleVehicle(tool.vehicle.c_str()))
        Game_ApplyPlayerSkinToTitleModel(title, Game_LocalPlayer());
    // Released last: until the model has the player's skin again, its body may still show the
    // composer's picture.
    tool.composer.reset();
}

void SkinToolApplyChange()
{
    // The step stays open until the next SkinToolUndoSnapshot, so several changes can become one.
    SkinTool->skin->dirty = SkinTool->hasOpenStep = true;
    ShowEditedSkin();
}

void SelectSticker(T_SKIN_STICKER* sticker)
{
    // A selection is no change to the skin, so it isn't marked as dirty; RefreshSkin draws it
    // later.
    if (std::exchange(SkinTool->selected, sticker) != sticker)
        SkinTool->skin->needs_build = true;
}

bool SaveEditedSkin()
{
    SkinToolUndoSnapshot();
    // Deselected before baking, so that the file is made without a selected sticker.
    SelectSticker(nullptr);
    // Set before the result is known, so a skin whose baking failed still counts as unsaved.
    SkinTool->wasWritten = true;
    const bool isBaked = BakeSkinTexture(SkinTool->composer.get(), SkinTool->vehicle.c_str(), SkinTool->skin);
    if (!isBaked)
        Game_NewMsgBox(nullptr, Game_Text(GAME_TEXT_ERROR), Game_Text(SKIN_TEXT_NOT_WRITTEN), BOX_OK, 0);
    return isBaked;
}

void SetSkinTextureSize(uint32_t size)
{
    SkinTool->texture_size = std::min(size, _PicassoBase->maxTextureSize);
    SelectSticker(nullptr);
}
