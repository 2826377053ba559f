// A palette as a grid of swatches in a window's user area, which the wheel moves when it doesn't fit. A click beside them adds one;
// a swatch is dragged onto others and onto other windows, edited with a double click, and picked from the screen or deleted through
// its context menu.
#pragma once

#include "intuition/menu/menu.h"
#include "tools/frame/texts.h"
#include "tools/frame/tool_window.h"
#include "tools/frame/window_part.h"
#include "tools/palette/palette.h"

enum T_SWATCH_ITEM : uint32_t
{
    SWATCH_DELETE  = 20481,
    SWATCH_PICK    = 20482,
    SWATCH_COMMENT = 20483,     // of the colour selector, which has been edited
};

class cSwatches final : cWindowPart
{
public:
    // What the window must listen to, and pass on.
    static constexpr uint32_t MASK = IDCMP_HOVER | IDCMP_RECEIVE_OBJECT | IDCMP_CAPTURED_MOUSE | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL
                                   | IDCMP_REQUESTER_TERMINATE;

    // Takes the palette's use over. Changes set the window's WINDOW_MODIFIED. The columns given fill its width, whatever that is;
    // without a number the swatches have their usual size.
    void Open(cToolWindow* view, T_PALETTE* palette, int32_t columns = 0);
    void Close();

    T_PALETTE* Palette() const { return m_palette; }
    void       Add(const T_RGBA& colour);
    void       FitWindow();

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data);
    bool     OnItem(uint32_t item);

private:
    bool OnMouse(const T_MOUSE_MSG& mouse) override;
    void OnLetGo() override;
    void DrawPart() override;

    int32_t          Step() const;
    int32_t          Side() const;
    int32_t          Columns() const;
    int32_t          RowsOutOfSight() const;
    void             ScrollTo(int32_t row);
    void             DrawScrollMark() const;
    T_RPOS           PlaceOf(int32_t index) const;
    T_PALETTE_ENTRY* EntryAt(int32_t x, int32_t y) const;
    void             Select(T_PALETTE_ENTRY* entry);
    void             Change();

    void Press(T_PALETTE_ENTRY* entry);
    void Drop(const T_MOUSE_MSG& mouse);
    void Pick(const T_MOUSE_MSG& mouse);
    void ShowHover(const T_MOUSE_MSG& mouse) const;
    void Delete();

    void Edit(T_PALETTE_ENTRY* entry);
    void EndEdit(uint32_t answer);
    void CloseSelector();

    cTexts           m_texts{"Palette"};
    cToolWindow*     m_view = nullptr;
    T_PALETTE*       m_palette = nullptr;
    T_PALETTE_ENTRY* m_selected = nullptr;
    int32_t          m_columns = 0;             // 0: as many as fit
    int32_t          m_firstRow = 0;            // in sight; the wheel moves it
    bool             m_dragging = false;        // the selected one
    t_Menu           m_menu = {};

    t_Window*        m_selector = nullptr;      // null when none is open, as the next
    T_PALETTE_ENTRY* m_edited = nullptr;
    std::string      m_commentBefore;
};
