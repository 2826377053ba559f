// The Ferwick: every list of the running engine as one tree, and beside it what there is to say of the selected entry.
//
//     tree.h          entries, their items, and why none of them can dangle
//     branches.h      who fills the tree
//     page.h          windows for what needs a picture: textures, sounds, scenes, driving lines
//     settings.h      what is kept between runs
#pragma once

#include "tools/frame/tool.h"
#include "tools/walker/settings.h"

enum T_WALKER_ITEM_CODE : uint32_t
{
    WALKER_TREE = 1, WALKER_DIVIDER = 3, WALKER_EXIT = 16, WALKER_NO_MEMORY_CHECKS = 32, WALKER_FULL_SCREEN = 48, WALKER_SORT,
    WALKER_SHOW_ANCHOR, WALKER_SHOW_MAIN_HANDLER = 52, WALKER_SHOW_LODS, WALKER_KEYBOARD = 64,
    WALKER_SET_BOOKMARK = 80,       // plus the slot, as the next
    WALKER_GOTO_BOOKMARK = 96,
    WALKER_LIST_BOOKMARKS = 106, WALKER_SEE_THROUGH, WALKER_ABOUT = 768,
};

class cWalker;

// Makes the page for driving lines; the built-in Ferwick and the plug-in each have their own. Null when it can't be opened.
using T_OPEN_TRACK_PAGE = cWalkerPage* (*)(cWalker& walker);

t_Window* OpenWalkerWindow(T_CREATE_APPLICATION* create, T_OPEN_TRACK_PAGE openTrackPage);

class cWalker : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create, T_OPEN_TRACK_PAGE openTrackPage);

    bool HasFlag(uint16_t flag) const { return setup.flags & flag; }

    // One more sample of a time, in microseconds. The graph begins anew for another node.
    void DrawTimeGraph(const t_Node* node, uint32_t time, const T_RPOS& area, uint16_t graphFlags = 0);

    cWalkerTree    tree;
    T_WALKER_SETUP setup;
    cWalkerPage*   trackPage = nullptr;     // these may be null
    cWalkerPage*   soundPage = nullptr;
    cWalkerPage*   spatialPage = nullptr;
    cWalkerPage*   texturePage = nullptr;
    cWalkerPage*   visionPage = nullptr;

private:
    void AddCommands();
    void AddGadgets();
    void OpenPages(T_OPEN_TRACK_PAGE openTrackPage);

    T_PAGE_BLOCK* BlockOf(const cWalkerPage& page, size_t size);        // null without one
    void AddBranches(const cBranch& top);
    void Refresh();
    void ShowPageOf(const T_WALKER_ITEM* item);
    void LayOut();
    void DragDivider(uint32_t action);
    void ToggleFullScreen();
    void ApplyFlags();
    bool OnCommand(uint32_t item);
    bool RemoveSelected();

    std::vector<cWalkerPage*> Pages() const;

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     Draw() override;
    void     WriteSettings(cRecordWriter& writer) override;
    void     OnClosed() override;

    using T_IDENTITY = std::tuple<const cWalkerPage*, const t_Node*, int32_t, int32_t>;     // of an item, across rebuilds

    t_Handler*    m_refresher = nullptr;
    cWalkerPage*  m_shownPage = nullptr;
    T_IDENTITY    m_shown;
    bool          m_isFullScreen = false;
    uint16_t      m_borderWidth = 0;        // of the window while it isn't
    t_List        m_graphs;                 // at most one
    const t_Node* m_graphed = nullptr;      // only compared
    int32_t       m_graphValue = 0;
};

// --- The window "Bookmarks"
void WalkerBookmarkWindow(cWalker& walker);
void WalkerBookmarkList(cWalker& walker);       // fills it anew, if it is open
