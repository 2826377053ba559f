// What Pixolt's five kinds of document share.
#pragma once

#include "intuition/menu/menu.h"
#include "plugins/pixolt/levels.h"
#include "plugins/pixolt/pixolt.h"

class cPixoltDocument : public cDocumentWindow
{
public:
    T_DOCUMENT_STATE State() const;
    cPixolt*         Pixolt() const { return m_pixolt; }

    virtual bool CanDo(uint32_t item) const { return false; }       // of the main window's menus
    virtual void ReadAgain() {}                                     // its file, which another program may have changed

protected:
    cPixoltDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, T_DOCUMENT_KIND kind);

    // In a free place of the main window. A document without a path has its name already. False: the object is deleted.
    bool OpenPixoltWindow(int32_t width, int32_t height, uint32_t mask = 0);

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    void     OnRenamed() override;

    const cTexts& Texts() const { return m_pixolt->texts; }

    cPixolt*         m_pixolt;
    T_DOCUMENT_STATE m_state;

private:
    void CopyMaximizeStateToSisters();
};

// Textures and banks: resources of an application, shown in a view with a hot spot and a context menu.
class cResourceDocument : public cPixoltDocument, protected cWindowPart
{
public:
    bool Save() override;
    bool SaveAs() override;

protected:
    static constexpr int32_t INFO_HEIGHT = 20;      // pixels

    cResourceDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, const char* extension, uint8_t recentType, uint32_t saveTitle);

    t_gadget* AddView(const char* name, uint32_t item);
    t_gadget* AddInfo(uint32_t flags = 0);
    void      ShowInView(T_TEXTURE* shown);
    void      AddContextMenu(const char* title, std::span<const T_MENU_ROW> rows);
    bool      WouldLoseLevels(uint32_t textureFlags, const std::string& path);      // and tells the user so

    virtual void DrawOverView();
    virtual void Show() = 0;        // after every change
    virtual void MoveHotSpot(int32_t x, int32_t y) = 0;

    std::string AskForPath() override;
    uint32_t    OnItem(uint32_t item, uint32_t action, void* data) override;
    bool        OnKey(const T_KEY_MSG& key) override;
    void        OnClosed() override;

    t_gadget* m_view = nullptr;
    t_Menu    m_menu = {};
    int32_t   m_hotX = 0, m_hotY = 0;       // as the view shows it

    std::string m_savedAs;      // the path that "Save as" has written

private:
    std::string& Folder() const;
    void         OpenMenu();
};

// Null when the file can't be opened.
using T_OPEN_DOCUMENT = cPixoltDocument* (*)(cPixolt* tool, const T_DOCUMENT_STATE& state);

cPixoltDocument* OpenTextureDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);
cPixoltDocument* OpenBankDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);
cPixoltDocument* OpenBitmapDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);
cPixoltDocument* OpenFilmDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);
cPixoltDocument* OpenFontDocument(cPixolt* tool, const T_DOCUMENT_STATE& state);

// What a new bank is cut from.
struct T_CELL_PICTURE
{
    std::string path;                           // empty: the bank has no entries at first
    uint32_t    width = 32, height = 32;        // of a cell, pixels
};

// By the tool's settings for new banks.
cPixoltDocument* NewBankDocument(cPixolt* tool, const T_CELL_PICTURE& cells);

struct T_BITMAP;
T_HELD<T_BITMAP> OpenOwnBitmap(const std::string& path);        // shared with nobody

// --- The interface's clipboard
void              CopyPicture(T_RASTER* picture);
void              CopyLargestLevel(const T_TEXTURE* texture);       // null does nothing
T_HELD<T_TEXTURE> PastePicture();                                   // null when it holds none
