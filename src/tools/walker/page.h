// A page of the Ferwick: a window beside the tree with the description of the selected item, and a view of it below.
// A page keeps no pointer to what it shows. Whenever it draws or gets a message, it asks for the item anew.
#pragma once

#include "tools/frame/menus.h"
#include "tools/walker/walker.h"

// Stored: the numbers are fixed.
enum T_WALKER_PAGE_ID : uint32_t { TEXTURE_PAGE = 1, SOUND_PAGE, SPATIAL_PAGE, VISION_PAGE, TRACK_PAGE };

constexpr uint32_t WALKER_VIEW = 61;        // item code

class cWalkerPage : public cToolWindow
{
public:
    cWalkerPage(cWalker& walker, T_WALKER_PAGE_ID id) : m_walker(walker), m_id(id) {}

    uint32_t Id() const { return m_id; }
    void     PlaceAt(const T_RPOS& area, bool viewAlone);

    // These three with the engine held
    virtual void AddBranch(const cBranch& top) {}           // of a page that has a branch of its own
    virtual void OnSelect(const T_WALKER_ITEM& item) {}
    virtual void OnDoubleClick(const T_WALKER_ITEM& item) {}

    virtual void WriteSettings(cRecordWriter& writer) const {}      // always as many bytes
    virtual void ReadSettings(cByteReader reader) {}

    size_t OlderSettings() const { return m_olderSettings; }        // bytes of a shorter block that ReadSettings knows, too; or 0

protected:
    // The view is a gadget of that type; one of the type "user" is drawn by DrawView. False: the object is deleted.
    bool OpenPage(const char* title, int32_t infoLines, uint16_t viewType = GADGET_TYPE_USER, T_GADGETOBJECTINIT view = {});

    const T_WALKER_ITEM* Shown() const;     // null when the selection isn't this page's, or is gone
    void                 OpenMenu(const char* title);
    t_Menu*              MakeMenu(std::span<const T_MENU_ROW> rows);
    void                 RemoveControls();          // all gadgets but the view

    virtual void DrawView(const T_WALKER_ITEM& item, const T_RPOS& area) {}
    virtual void Complete(const T_WALKER_ITEM& item, T_COLUMNS* description) const {}       // with what only the page knows

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     Draw() override;               // the description
    void     OnTerminate() override {}      // items point to it: it goes only with the Ferwick

    cWalker&  m_walker;
    t_gadget* m_view = nullptr;
    int32_t   m_infoWidth = 0;      // pixels that controls leave to the description; 0: all
    size_t    m_olderSettings = 0;

private:
    int32_t     InfoHeight() const;
    void        FitControls(int32_t width);
    static void DisplayView(t_Window* window, t_gadget* gadget);

    T_WALKER_PAGE_ID m_id;
    int32_t          m_infoLines = 0;
    int32_t          m_controlsShift = 0;       // pixels that they have moved to the left, over the description
    bool             m_isViewAlone = false;
};

// Null when it can't be opened.
cWalkerPage* OpenTexturePage(cWalker& walker);
cWalkerPage* OpenSoundPage(cWalker& walker);
cWalkerPage* OpenSpatialPage(cWalker& walker);
cWalkerPage* OpenVisionPage(cWalker& walker);
