// The objects of one Finder in one of the five views: where each lies, which are marked, and how they are drawn. It knows no
// window. Places count from the corner of the whole view, of which an area on the screen shows a part.
#pragma once

#include "tools/finder/folder_records.h"
#include "tools/finder/objects.h"

class cTexts;

struct T_VIEW_STYLE
{
    T_TEXTURE_BANK*          icons;             // the Finder's own
    const cTexts*            texts;
    uint32_t                 background;
    bool                     active;            // marks and focus show
    const T_FINDER_OBJECT*   dropTarget;        // may be null
    std::vector<std::string> openFolders;       // names of those that another Finder shows
};

class cIconView
{
public:
    std::vector<T_FINDER_OBJECT> objects;
    size_t                       current = 0;   // has the focus
    int32_t                      width = 0, height = 0;     // of all that is arranged
    int32_t                      scrollX = 0, scrollY = 0;

    // --- Place
    void Arrange(const T_FINDER_FOLDER& folder, int32_t areaWidth, int32_t areaHeight);
    void ScrollTo(const T_FINDER_OBJECT& object, int32_t areaWidth, int32_t areaHeight);

    T_FINDER_OBJECT* ObjectAt(int32_t x, int32_t y, bool markedToo = true);
    size_t           Neighbour(int32_t dx, int32_t dy) const;       // of the current one; itself without any
    size_t           FindByPrefix(const std::string& prefix, size_t from) const;    // goes round; the count without a match

    // --- Marks
    void   MarkAll(bool marked);
    size_t CountMarked() const;

    // --- Drawing
    void Draw(const T_RPOS& area, const T_VIEW_STYLE& style) const;
    void DrawDragged(int32_t originX, int32_t originY, const T_VIEW_STYLE& style) const;       // the marked ones

private:
    void MeasureLabel(T_FINDER_OBJECT* object) const;
    void PlaceOnGrid(int32_t areaWidth, int32_t areaHeight);
    void DrawObject(const T_FINDER_OBJECT& object, int32_t originX, int32_t originY, const T_VIEW_STYLE& style, bool dragged) const;
    void DrawLabel(const T_FINDER_OBJECT& object, const T_VIEW_RECT& label) const;
    void DrawColumns(const T_FINDER_OBJECT& object, int32_t x, int32_t y, const cTexts& texts) const;

    T_FOLDER_LOOK m_look;
    int32_t       m_iconSize = 0;
    int32_t       m_labelWidth = 0;     // at most
    int32_t       m_lineHeight = 0;
};
