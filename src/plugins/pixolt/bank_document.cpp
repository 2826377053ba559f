// A texture bank: a strip of all entries beside a view of the chosen one.
#include <algorithm>
#include <utility>

#include "exec/exec.h"
#include "host/files/files.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/pixolt/document.h"

namespace
{
constexpr uint32_t ITEM_STRIP = 1, ITEM_VIEW = 2, ITEM_CHROMA_COLOUR = 3;

// Gives an empty bank, both for the textures that a document shows and for a new bank without a
// picture. The result can be null, and NewBankDocument tests for that.
T_HELD<T_TEXTURE_BANK> NewBank()
{
    constexpr T_TEXTURE_BANK_INIT nothing = {};
    return T_HELD<T_TEXTURE_BANK>(static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, "Pixolt", &nothing, RES_OWN_NAME)));
}

// --- Cut from a picture. The card may turn a format into another, so the cells are cut in full colour and converted here.

constexpr BankConversionParams FULL_COLOUR = {1, 1, MODE_ARGB_8888};

// Replaces each entry at its own index, so the order of the entries stays. release() hands the
// converted texture over to the bank.
void ConvertEntries(T_TEXTURE_BANK* bank, uint32_t mode, uint32_t levels)
{
    for (uint32_t i = 0; i < bank->textures.count; ++i)
    {
        ReplaceTextureInBank(bank, ConvertTexture(&bank->textures[i], mode, levels).release(), i);
        // The bit is only added: one entry with alpha sets it for the whole bank, and a later
        // entry without alpha doesn't clear it.
        bank->textureFlags |= bank->textures[i].textureFlags & TEXTURE_ALPHA;       // the file has one word for all entries
    }
}

T_HELD<T_TEXTURE_BANK> CutBank(const T_CELL_PICTURE& cells, uint32_t mode, uint32_t levels)
{
    T_HELD<T_TEXTURE_BANK> bank(CreateBankFromBitmap(&_PicassoBase->textureBanks, cells.path.c_str(), cells.width, cells.height,
                                                     &FULL_COLOUR, false));
    if (bank)
        ConvertEntries(bank.get(), mode, levels);
    return bank;
}

// True when the picture has changed since the bank was saved: its cells are the new ones then.
bool FollowPicture(T_TEXTURE_BANK* bank, const std::string& path)
{
    T_FILE_INFO       picture, file;
    const std::string source = TextOf(bank->sourceBitmap);
    // An empty bank is left alone, since the format is taken from entry 0 below. Equal times count
    // as unchanged.
    if (bank->textures.count == 0 || !GetFileInfo(source.c_str(), &picture) || !GetFileInfo(path.c_str(), &file) ||
        picture.modified <= file.modified)
        return false;
    // Read before the reload, which brings in cells in full colour and so loses the old format.
    // Entry 0 gives the format for all entries.
    const uint32_t mode = bank->textures[0].mode, levels = CountLevels(&bank->textures[0]);
    if (!ReloadBankFromBitmap(bank, source.c_str(), &FULL_COLOUR))
        return false;
    ConvertEntries(bank, mode, levels);
    return true;
}

// Keeps two banks in step: m_bank is edited and written, m_shown holds at the same index a texture
// made for display. A change to an entry goes into m_bank first, then ShowEntry renews its
// counterpart, then Show brings the strip, the view and the texts up to date. m_state.entry is the
// chosen index in both banks.
class cBankDocument final : public cResourceDocument
{
public:
    cBankDocument(cPixolt* tool, const T_DOCUMENT_STATE& state, T_HELD<T_TEXTURE_BANK> bank)
        : cResourceDocument(tool, state, "bnk", 2, TEXT_SAVE_BANK), m_bank(std::move(bank)), m_isNew(state.path.empty())
    {
    }

    cPixoltDocument* Open()
    {
        if (m_isNew)
            SetUntitled(m_bank->name);
        if (!OpenPixoltWindow(440, 220, IDCMP_WINDOW_RESIZE | IDCMP_RECEIVE_OBJECT))
            return nullptr;
        // Only the hot spot choice is kept from the earlier state. Filtering is taken from the
        // bank, so that the first Show finds the flag as it is and doesn't mark the bank as
        // modified.
        m_state.shown = (m_state.shown & SHOW_HOT_SPOT) | (m_bank->textureFlags & TEXTURE_LINEAR ? uint32_t{SHOW_FILTERED} : 0);
        m_shown       = NewBank();
        // m_shown starts empty and is filled from 0 up, so each index is its present count and the
        // texture is appended.
        for (uint32_t i = 0; i < m_bank->textures.count; ++i)
            ShowEntry(i);

        T_TEXTURE_VIEW strip = {.bank = m_shown.get(), .mode = VIEW_BANK_GRID, .after = DrawChoice};
        m_bankInfo           = AddInfo();
        m_entryInfo          = AddInfo(GADGET_FLAGS_FROM_RIGHT);
        m_strip = Add(GADGET_TYPE_TEXTURE, Texts()[TEXT_BANK], ITEM_STRIP, {}, {.flags = GADGET_FLAGS_NO_BORDER, .type_data = &strip});
        AddView(Texts()[TEXT_ENTRY], ITEM_VIEW);
        const T_MENU_ROW rows[] = {{1, Texts()[TEXT_FILTERING], ITEM_SHOW_FILTERED},
                                   {1, Texts()[TEXT_CHROMA_KEY], ITEM_SHOW_CHROMA_KEY, 0, MENU_DISABLED},
                                   {1, Texts()[TEXT_SHOW_HOT_SPOT], ITEM_SHOW_HOT_SPOT}, {1},
                                   {1, "Select chroma key colour", ITEM_CHROMA_COLOUR, 0, MENU_DISABLED}};
        AddContextMenu("Bank context", rows);
        // Comes after the gadgets are added, because Show writes into both info lines and lays out
        // the strip and the view.
        Show();
        return this;
    }

    bool CanDo(uint32_t item) const override
    {
        return item == ITEM_SAVE || item == ITEM_SAVE_AS || item == ITEM_COPY || item == ITEM_PASTE;
    }

private:
    // Decides where a hot spot lives: in each entry, or once in the bank for all of them.
    // MoveHotSpot and ShowInfo both go by it.
    bool HasOwnHotSpots() const { return m_bank->bankFlags & BANK_OWN_HOT_SPOTS; }

    // --- Showing

    static void DrawChoice(t_Window* window, t_gadget* strip)
    {
        const cBankDocument* document = ToolOf<cBankDocument>(window);
        const T_RPOS         cell     = GetBankGridCell(strip, document->m_state.entry);
        // An empty bank has no cell to outline. The mask clears the lowest bit of the top byte:
        // 0xFF102030 becomes 0xFE102030.
        if (document->m_bank->textures.count > 0)
            DrawOutLineBox(cell.x, cell.y, cell.w, cell.h, SchemeColour(COLOUR_MENU_HI) & 0xFEFFFFFF);
    }

    void ShowEntry(uint32_t index)
    {
        T_HELD<T_TEXTURE> shown = MakeShownTexture(SetBankActiveTexture(m_bank.get(), index));
        // A blank texture of 1x1 stands in for an entry that can't be shown. Without it the
        // indices of m_shown would no longer match those of m_bank.
        if (!shown)
            shown = MakeShownTexture(NewBlankTexture(MODE_ARGB_8888, 1, 1).get());
        ReplaceTextureInBank(m_shown.get(), shown.release(), index);
    }

    // The hot spot stands in the entry's line when entries have their own, else in the bank's
    // line. It is read from m_hotX and m_hotY, which Show must set first.
    void ShowInfo(const T_TEXTURE* entry)
    {
        const std::string point = entry ? Formatted(CheckedFormat(Texts()[TEXT_POINT], "(%d,%d)"), m_hotX, m_hotY) : "";
        std::string       text  = Formatted("Id :%d ", m_state.entry) + (HasOwnHotSpots() ? point + ' ' : "");
        if (entry)
            text += Formatted(CheckedFormat(Texts()[TEXT_ENTRY_INFO], "%dx%d %s, %d level%s"), entry->width, entry->height,
                              format_names[entry->mode], int(CountLevels(entry)), CountLevels(entry) > 1 ? "s" : " ");
        SetGadgetText(m_entryInfo, text.c_str());
        SetGadgetText(m_bankInfo, FormatText(CheckedFormat(Texts()[TEXT_BANK_INFO], "Entries: %d %s"), int(m_bank->textures.count),
                                             HasOwnHotSpots() ? "" : point.c_str()));
    }

    void LayOut()
    {
        constexpr int32_t LEAST = 16, GAP = 5;

        const T_RPOS& user  = Window()->user;
        // The view is a square at the right and the strip gets the rest. With a width of 440 and a
        // side of 190, left is 245 and the view covers 250 to 440. LEAST keeps the sizes positive
        // in a small window.
        const int32_t side  = std::max(user.h - INFO_HEIGHT - GAP, LEAST), left = std::max(user.w - side - GAP, LEAST);
        // The entry's line may be wider than the view when its text needs it. The text is measured
        // here, so ShowInfo has to run before LayOut.
        const int32_t entry = std::max<int32_t>(side, GetFontStringWidth(m_entryInfo->font, m_entryInfo->name) + 2 * GAP);
        Place(m_strip, Area(0, 2, left, side));
        Place(m_view, Area(left + GAP, 2, side, side));
        Place(m_entryInfo, Area(0, 0, entry));
        Place(m_bankInfo, Area(0, 0, std::max(user.w - entry - GAP, 1)));
        Rearrange();
    }

    void Show() override
    {
        const uint32_t flags = m_state.shown & SHOW_FILTERED ? m_bank->textureFlags | TEXTURE_LINEAR
                                                             : m_bank->textureFlags & ~uint32_t{TEXTURE_LINEAR};
        // The flags are stored in either case, but only a real change of filtering marks the bank
        // as modified.
        if (std::exchange(m_bank->textureFlags, flags) != flags)
            SetModified();
        // Keeps the choice in range: with 5 entries a choice of 7 becomes 4, and with none max
        // gives 1, so the choice is 0 and doesn't wrap round.
        m_state.entry          = std::min(m_state.entry, std::max(m_bank->textures.count, 1u) - 1);
        const T_TEXTURE* entry = SetBankActiveTexture(m_bank.get(), m_state.entry);
        m_hotX                 = entry ? entry->hotX : 0;
        m_hotY                 = entry ? entry->hotY : 0;
        ShowInView(SetBankActiveTexture(m_shown.get(), m_state.entry));
        ShowInfo(entry);
        LayOut();
    }

    // --- Editing

    // The number of entries when the pointer is on none.
    uint32_t CellAtPointer() const
    {
        const t_Window* window = Window();
        // Outside the strip the index starts at the count and the loop is passed over. Inside it,
        // a pointer between cells lets the loop run out to the same value.
        uint32_t        index  = PointBoxColl(&m_strip->screen, window->mouseX, window->mouseY) ? 0 : m_bank->textures.count;
        for (; index < m_bank->textures.count; ++index)
            if (const T_RPOS cell = GetBankGridCell(m_strip, index); PointBoxColl(&cell, window->mouseX, window->mouseY))
                break;
        return index;
    }

    // The point goes to the entry or to the bank. Show then reads it back from the active entry,
    // which takes on a shared hot spot when it is asked for.
    void MoveHotSpot(int32_t x, int32_t y) override
    {
        T_TEXTURE* entry = SetBankActiveTexture(m_bank.get(), m_state.entry);
        (HasOwnHotSpots() ? entry->hotX : m_bank->hotX) = int16_t(x);
        (HasOwnHotSpots() ? entry->hotY : m_bank->hotY) = int16_t(y);
        SetModified();
        Show();
    }

    // A picture gets the format that a new bank was made for, else the tool's.
    T_HELD<T_TEXTURE> InFormatOfBank(T_HELD<T_TEXTURE> picture) const
    {
        const T_TEXTURE_TOOL_CONFIG& config = m_pixolt->config;
        return picture ? ConvertTexture(picture.get(), m_isNew ? m_state.mode : config.mode, m_isNew ? m_state.levels : config.levels)
                       : nullptr;
    }

    // Further files of the same drop come before the window is drawn again, and must not replace the first.
    void Receive(const std::string& path)
    {
        T_HELD<T_TEXTURE> texture = OpenTextureSource(path);
        // A "tex" file keeps its own format. Other pictures are converted, and a null from opening
        // passes through to the test below.
        if (ExtensionOf(path) != "tex")
            texture = InFormatOfBank(std::move(texture));
        if (!texture)
            return Tell(Texts()[TEXT_ERROR], Texts().With(TEXT_NOT_OPENED, path), BOX_ICON_ERROR);
        // The first file replaces the cell under the pointer, or is appended when there is none.
        // Three files dropped on cell 1 of 4 entries become entries 1, 4 and 5.
        Take(std::move(texture), std::exchange(m_justDropped, true) ? m_bank->textures.count : CellAtPointer());
    }

    // With a picture of another kind the bank no longer follows the one that it was cut from.
    void Take(T_HELD<T_TEXTURE> texture, uint32_t index)
    {
        // Has to be read before release() below, which leaves the holder empty.
        m_bank->textureFlags |= texture->textureFlags & TEXTURE_ALPHA;
        m_state.entry = index;
        ReplaceTextureInBank(m_bank.get(), texture.release(), index);
        FreeString(&m_bank->sourceBitmap);
        // m_shown must have this index before Show makes it the active one there.
        ShowEntry(index);
        SetModified();
        Show();
    }

    // Drawing ends a drop: the next file that arrives is again placed by the pointer.
    void Draw() override { m_justDropped = false; }

    bool Write(const std::string& path) override
    {
        // Entries take a shared hot spot when they are asked for.
        uint32_t flags = 0;
        // Asking for each entry also brings a shared hot spot into it before the bank is saved.
        for (uint32_t i = 0; i < m_bank->textures.count; ++i)
            flags |= SetBankActiveTexture(m_bank.get(), i)->textureFlags;
        return ExtensionOf(path) == m_kind.extension        // no picture can hold a bank
            && !WouldLoseLevels(flags, path) && SaveResourceAs(m_bank.get(), path.c_str()) != 0;
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        // The gadgets are added after the window is opened, so a resize may come while there is
        // nothing to lay out.
        if (message == ACT_WINDOW_RESIZE && m_view)
            LayOut();
        else if (message == ACT_RECEIVE_OBJECT && item == DROPPED_FILE)
            Receive(DroppedPath(item, data));
        return cResourceDocument::OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override
    {
        if (item == ITEM_COPY)
            CopyLargestLevel(SetBankActiveTexture(m_bank.get(), m_state.entry));
        T_HELD<T_TEXTURE> pasted = item == ITEM_PASTE ? InFormatOfBank(PastePicture()) : nullptr;
        if (pasted)
            Take(std::move(pasted), m_bank->textures.count);
        // Copy and paste go on to the base class as well, and so does a click on the strip beside
        // the cells.
        if (item != ITEM_STRIP || action != ACT_LMOUSE_DOWN || CellAtPointer() == m_bank->textures.count)
            return cResourceDocument::OnItem(item, action, data);
        m_state.entry = CellAtPointer();
        Show();
        return 1;
    }

    void OnClosed() override
    {
        // The strip was given a bare pointer to m_shown, so the banks are let go last.
        cResourceDocument::OnClosed();
        m_bank  = nullptr;
        m_shown = nullptr;
    }

    T_HELD<T_TEXTURE_BANK> m_bank;
    T_HELD<T_TEXTURE_BANK> m_shown;
    // Set once, when the document is made: a new bank goes on giving pasted pictures its own
    // format after it has been saved.
    bool                   m_isNew;
    bool                   m_justDropped = false;
    t_gadget*              m_strip = nullptr;
    t_gadget*              m_bankInfo = nullptr;
    t_gadget*              m_entryInfo = nullptr;
};
}

cPixoltDocument* OpenBankDocument(cPixolt* tool, const T_DOCUMENT_STATE& state)
{
    T_HELD<T_TEXTURE_BANK> bank(OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, state.path.c_str(),
                                                               RES_FULL_PATH | RES_OWN_NAME));
    if (!bank)
        return nullptr;

    // This bank isn't on the card: code that opens a bank of that name to draw it must not be given this one.
    SetResourceName(bank.get(), "Pixolt");

    // Entries without a name were given one, which must not be written into the file.
    for (T_TEXTURE& entry : bank->textures)
        if (strcmp(TextOf(entry.ownName), entry.name) == 0)
            FreeString(&entry.ownName);
    const bool       hasChanged = FollowPicture(bank.get(), state.path);
    // The bank moves into the document here, so FollowPicture has to be done with it before. Its
    // result is kept until there is a document to mark.
    cPixoltDocument* document   = (new cBankDocument(tool, state, std::move(bank)))->Open();
    if (document && hasChanged)
        document->SetModified();
    return document;
}

cPixoltDocument* NewBankDocument(cPixolt* tool, const T_CELL_PICTURE& cells)
{
    const T_TEXTURE_TOOL_CONFIG& config = tool->config;
    const std::string            name   = Formatted(CheckedFormat(tool->texts[TEXT_UNTITLED], "Untitled%d"), tool->NextUntitled());
    // The state has no path, which makes the document a new one. Its mode and levels are used
    // again for pictures that are added later.
    const T_DOCUMENT_STATE       state  = {.type = DOCUMENT_BANK, .levels = config.bankLevels, .mode = config.mode};
    T_HELD<T_TEXTURE_BANK>       bank   = cells.path.empty() ? NewBank() : CutBank(cells, state.mode, state.levels);
    if (!bank)
        return nullptr;
    // Must come before Open, which takes the title of the untitled document from the bank's name.
    SetResourceName(bank.get(), name.c_str());
    bank->bankFlags = config.bankOwnHotSpots ? BANK_OWN_HOT_SPOTS : 0;
    // Added to the flags, not assigned, because cutting may already have set TEXTURE_ALPHA.
    bank->textureFlags |= config.bankFiltered ? uint32_t{TEXTURE_LINEAR} : 0;
    bank->hotX = config.bankHotX;
    bank->hotY = config.bankHotY;
    cPixoltDocument* document = (new cBankDocument(tool, state, std::move(bank)))->Open();
    // Cells cut from a picture are in no bank file yet, while an empty new bank has nothing to
    // lose.
    if (document && !cells.path.empty())
        document->SetModified();
    return document;
}
