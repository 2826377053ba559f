// One script in its window: the list of its elements, a pane that edits the current one, and a preview.
#pragma once

#include "picasso/raster/raster.h"
#include "tools/script_editor/control_pane.h"
#include "tools/script_editor/document_entry.h"
#include "tools/script_editor/script_editor.h"

struct T_BITMAP;
struct T_FILE_SELECTOR;

class cScriptDocument : public cDocumentWindow
{
public:
    bool Open(const std::string& path, const std::string& untitled);        // one of the two. False: the object is deleted

    T_DOCUMENT_ENTRY Entry() const;
    void             Restore(const T_DOCUMENT_ENTRY& entry);

    virtual void RunCommand(uint32_t item) = 0;     // one of the editor's own

    void Changed();     // marks it, and shows the current element anew

    T_DOCUMENT_LOOK look;
    uint16_t        number = 0;     // in the tool setup

protected:
    enum T_DOCUMENT_ITEM : uint32_t
    {
        ITEM_NAME = 1, ITEM_LIST = 52, ITEM_PREVIEW,
        ITEM_SECTION = 0xB000,      // and its bit
    };

    cScriptDocument(cScriptEditor* editor, t_NodeDestructor destructor, const T_DOCUMENT_LOOK& firstLook);

    // --- What an editor supplies
    virtual void    Read(const std::string& path) = 0;
    virtual bool    WriteScript(const std::string& path) = 0;
    virtual t_Node* NewElement(const char* name) = 0;
    virtual STRING* NameOfElement(t_Node* element) = 0;
    virtual void    ListControls() = 0;                         // on m_pane
    virtual void    DrawPreview(const T_RPOS& visible) = 0;     // over the background, inside a cDrawing3D
    virtual void    OnControl(uint32_t item, uint32_t action, const t_gadget* gadget) = 0;      // only with a current element
    virtual void    OnColour(uint32_t id) = 0;                  // a colour selector has changed its colour, or put it back

    // The name is what a script calls the file. False: it can't be opened.
    virtual bool TakeFile(uint32_t id, const std::string& path, const std::string& name) = 0;

    virtual bool TakeSlider(uint32_t item) { return m_pane.TakeSlider(item); }

    // --- For ListControls
    void NameControl();
    void ListControl(const char* hint, uint16_t flags);     // T_LIST_BOX_FLAGS
    bool Section(uint32_t bit, const char* title);

    void SetCurrent(t_Node* element);       // null: none
    void ShowControls();
    void BuildPane();
    void FillList();
    void CancelSelectors();                 // they edit the current element
    void ChooseTexture(uint32_t id, const char* title);
    void ChooseBank(uint32_t id, const char* title);

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnClosed() override;
    void     OnRenamed() override;
    void     OnFontsChanged() override { BuildPane(); }

    cScriptEditor*       m_editor;
    t_List               m_elements;
    t_Node*              m_current = nullptr;
    std::vector<t_Node*> m_selected;
    cControlPane         m_pane;
    t_gadget*            m_preview = nullptr;

private:
    bool Write(const std::string& path) final;
    void Arrange();
    void Display();
    void DrawBackground(const T_RPOS& visible);
    void SetPicture(const std::string& path);
    void OnDrop(uint32_t kind, const void* data);
    void OnName();
    void OnList();
    void OnSelector(uint32_t id, uint32_t message, const void* data);
    void OnFileSelector(uint32_t id, uint32_t message, const T_FILE_SELECTOR* selector);

    char      m_name[33] = {};
    T_BITMAP* m_picture = nullptr;
    T_RASTER  m_scaledPicture = {};
};
