#include "tools/frame/file_menu.h"

#include <algorithm>

#include "intuition/application/recent_files.h"
#include "intuition/dialog/message_box.h"
#include "tools/frame/menus.h"

// In the order of their opening. Each may ask the user, who can close the others meanwhile. A function that answers false ends the round.
template <class Function>
static void ForEachDocument(const cTool* tool, Function function)
{
    std::vector<cDocumentWindow*> documents = DocumentsOf(tool);
    std::ranges::sort(documents, {}, &cDocumentWindow::Number);
    for (cDocumentWindow* document : documents)
        if (document->IsOpen() && !function(document))
            return;
}

static bool Close(cDocumentWindow* document)
{
    document->AskToClose();
    return !document->IsOpen();
}

bool RunFileItem(cTool* tool, const T_FILE_ITEMS& items, uint32_t item)
{
    cDocumentWindow* current = CurrentDocument(tool);
    if (item == 0)
        return false;
    if (item == items.exit)
        tool->AskToClose();
    else if (item == items.closeAll)
        ForEachDocument(tool, Close);
    else if (item == items.saveAll)
        ForEachDocument(tool, [](cDocumentWindow* document) { document->Save(); return true; });    // one that fails stops no other
    else if (current && item == items.close)
        Close(current);
    else if (current && item == items.save)
        current->Save();
    else if (current && item == items.saveAs)
        current->SaveAs();
    else
        return false;
    return true;
}

void UpdateFileMenu(cTool* tool, const T_FILE_ITEMS& items)
{
    t_Window* window = tool->Window();
    for (const uint32_t item : {items.close, items.closeAll, items.save, items.saveAs, items.saveAll})
        if (item != 0)
            EnableMenuItem(window, item, CurrentDocument(tool) != nullptr);

    t_Menu* menu = FindMenuInHandler(window->menu, items.menu);
    for (uint8_t type = 0; type < items.recentTypes; ++type)
        AddRecentFilesToMenu(menu, tool->State(), type + 1, items.recent + type);
}

std::string RecentFileOf(const T_FILE_ITEMS& items, uint32_t item, const void* data)
{
    const char* path = data && item - items.recent < items.recentTypes ? GetRecentFileOfItem(static_cast<const t_Menu*>(data)) : nullptr;
    return path ? path : "";
}

void TellAbout(cTool* tool, const char* title, const char* text)
{
    constexpr uint32_t ITEM_ABOUT = 0xC000;
    if (t_Window* box = NewMsgBox(tool->Window(), title, text, BOX_OK | BOX_ICON_INFORMATION, ITEM_ABOUT); box && tool->Window()->iconBank)
        SetMessageBoxIcon(box, tool->Window()->iconBank, 0);
}
