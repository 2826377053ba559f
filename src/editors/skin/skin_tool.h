// The paint shop: pages of the game on which a player makes skins of his own.
//
//     skin_list                    creates, renames, copies and deletes them
//     tool_pages                   the menu of one skin, the view alone, copying from another skin, help
//     colour_, grain_, sticker_page    the work itself, in the frame of paint_page
//     tool_state, undo, sticker_edit   what is edited and how, without any window
#pragma once

void InstallSkinTool();     // before the game opens
