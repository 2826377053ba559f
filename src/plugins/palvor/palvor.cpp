// Palvor: a chat. Its main window is only an entry in the task bar; the user goes through its children: connection, sessions,
// perhaps a new session, and the chat itself.
#include <utility>

#include "intuition/intuition.h"
#include "picasso/text/font.h"
#include "tools/frame/frame.h"
#include "tools/frame/page.h"
#include "tools/net_session/net_session.h"

namespace
{
// The clipping flag is taken out because the tool's main window, the parent of dialogs here, can't
// be seen.
constexpr uint32_t DIALOG_FLAGS = (PAGE_FLAGS & ~WF_CLIP_PARENT) | WF_ALTF4;
constexpr uint32_t BUTTON       = GADGET_FLAGS_AUTOSIZE;

// What all its windows share. It outlives them.
struct T_CHAT
{
    cTool*                   tool = nullptr;
    cNetSession              net;
    char                     player[64] = {};
    // Filled by the message hook in cPalvor::Open, emptied by the chat window as it draws, and
    // cleared when that window closes.
    std::vector<std::string> received;
};

class cDialog : public cToolPage
{
public:
    explicit cDialog(T_CHAT* chat) : m_chat(chat) {}

protected:
    uint32_t OnMessage(uint32_t item, uint32_t message, void*) override { return CloseByEscape(this, item, message); }

    // The size comes from the array itself, and one byte stays free for the closing zero: a buffer
    // of 64 takes 63 characters. The field works on the caller's buffer, so that must live as long
    // as the window, as members and T_CHAT do.
    template <size_t size>
    t_gadget* AddField(uint32_t item, char (&buffer)[size], const char* hover = nullptr)
    {
        return AddRow(GADGET_TYPE_STRING, "", item, {.max = size - 1, .hover_text = hover, .type_data = buffer, .data_size = size});
    }

    // Called last: it puts the buttons below the rows added so far, moves m_nextRow past them and
    // fits the window to the result.
    void EndWithButtons(std::initializer_list<std::pair<const char*, uint32_t>> buttons)
    {
        cGadgetRow row(this, PAGE_GAP, m_nextRow);
        for (const auto& [text, item] : buttons)
            row.Add(GADGET_TYPE_BUTTON, text, item, 72, {.flags = BUTTON});
        m_nextRow += LineHeight() + 6 + PAGE_GAP;
        FitToRows();
    }

    T_CHAT* m_chat;
};

class cChatWindow : public cDialog
{
public:
    using cDialog::cDialog;

    void Open()
    {
        if (!OpenPage(m_chat->tool, "Chatting", 0, {132, 86, 635, 462}, NO_OWN_ICON, 0, DIALOG_FLAGS))
            return;
        SetWindowSubTitle(Window(), m_chat->net.Name().c_str());
        // The height leaves room below the list for the input row and the gaps. With -1 no line is
        // selected at first.
        AddRow(GADGET_TYPE_LIST_BOX, "Conversation", ITEM_LINES, {.init_val = -1}, Window()->user.h - LineHeight() - 4 * PAGE_GAP);
        ActivateStringGadget(Window(), AddField(ITEM_INPUT, m_input));
        FitToRows();
    }

private:
    enum T_ITEM : uint32_t { ITEM_LINES = 1, ITEM_INPUT };

    void Draw() override
    {
        T_LIST_BOX* list = ListBoxOf(Gadget(ITEM_LINES));
        // The waiting lines are swapped for an empty vector before they are added, so each is
        // shown once, and one that arrives meanwhile waits for the next drawing.
        for (const std::string& line : std::exchange(m_chat->received, {}))
        {
            AddEntry(Gadget(ITEM_LINES), line.c_str());
            // The top moves on with the count of lines, so the list follows the newest one.
            list->top = ++m_lines;
        }
        // Draw runs again and again, but the flag is set as it is tested, so the loss is told
        // once. While the session is joined, the flag isn't touched.
        if (m_chat->net.State() != NetState::Joined && !std::exchange(m_toldOfLoss, true))
            Tell("Connection Error", "The session has ended.", BOX_ICON_INFORMATION);
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        // When the message can't be sent, this returns before the field is cleared, so the user's
        // text stays there.
        if (item != ITEM_INPUT || action != ACT_LMOUSE_DBL || !m_chat->net.SendNetworkMessage(m_input, strlen(m_input)))
            return 0;
        m_input[0] = 0;
        ActivateStringGadget(Window(), Gadget(item));
        return 1;
    }

    void OnClosed() override
    {
        // The session lasts as long as this window. Lines not yet drawn are dropped as well, or
        // the next chat would begin with them.
        m_chat->net.TerminateNetworkSession();
        m_chat->received.clear();
    }

    char    m_input[256] = {};
    int32_t m_lines      = 0;
    bool    m_toldOfLoss = false;
};

// One chat at a time: the one before belongs to a session that is left.
void CloseChat(const T_CHAT* chat)
{
    for (const cChatWindow* window : ToolsIn<cChatWindow>(chat->tool->Window()->children))
        RemoveWindow(window->Window());
}

class cNewSessionWindow : public cDialog
{
public:
    // The owner is the sessions window, under which this dialog opens, unlike the others, which
    // open under the tool itself.
    cNewSessionWindow(T_CHAT* chat, cToolWindow* owner) : cDialog(chat), m_owner(owner) {}

    void Open()
    {
        if (!OpenPage(m_owner, "New chat Session", 0, {312, 162, 293, 149}, NO_OWN_ICON, IDCMP_KEY, DIALOG_FLAGS))
            return;
        const std::vector<T_HOST_ADAPTER> adapters = GetHostAdapters();
        // The first adapter's address is shown, or the loopback address when there is no adapter.
        snprintf(m_address, sizeof(m_address), "%s", AddressText(adapters.empty() ? ADDRESS_LOOPBACK : adapters[0].address).c_str());
        AddRow(GADGET_TYPE_TEXT, "Session Name", 0);
        t_gadget* name = AddField(ITEM_NAME, m_name, "The name of the game session");
        AddField(ITEM_ADDRESS, m_address, "The IP address")->flags |= GADGET_FLAGS_PASSIVE;        // this machine's, to be read
        AddRow(GADGET_TYPE_CHECK_BOX, "Migrate host", ITEM_MIGRATE, {.flags = GADGET_FLAGS_AUTOSIZE});
        EndWithButtons({{"Ok", ITEM_OK}, {"Cancel", ITEM_CANCEL}});
        ActivateStringGadget(Window(), name);
    }

private:
    enum T_ITEM : uint32_t { ITEM_NAME = 1, ITEM_OK, ITEM_ADDRESS, ITEM_MIGRATE, ITEM_CANCEL };

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        if (item == ITEM_CANCEL)
            AskToClose();
        // Goes on for Ok, or for ACT_LMOUSE_DBL from the name field. The rest ends here, Cancel
        // included, which has asked to close just above.
        if (item != ITEM_OK && (item != ITEM_NAME || action != ACT_LMOUSE_DBL))
            return 1;
        // This has to come before the new session: closing a chat window terminates the current
        // session, and the other way round that would be the new one.
        CloseChat(m_chat);
        // If no session can be made, the dialog stays open with what was entered.
        if (m_chat->net.NewNetworkSession(m_chat->player, m_name, Gadget(ITEM_MIGRATE)->value != 0))
        {
            AskToClose();
            (new cChatWindow(m_chat))->Open();
        }
        return 1;
    }

    cToolWindow* m_owner;
    char         m_name[128]    = "My Session";
    char         m_address[128] = {};
};

class cSessionsWindow : public cDialog
{
public:
    using cDialog::cDialog;

    void Open()
    {
        if (!OpenPage(m_chat->tool, "Multiplayer window", 0, {120, 74, 582, 441}, NO_OWN_ICON, IDCMP_KEY, DIALOG_FLAGS))
            return;
        AddRow(GADGET_TYPE_TEXT, "Select game to join", 0);
        AddRow(GADGET_TYPE_LIST_BOX, "Sessions", ITEM_SESSIONS, {.action = ACT_LMOUSE_DBL}, 24 * LineHeight());
        EndWithButtons({{"Join", ITEM_JOIN}, {"Create", ITEM_CREATE}, {"Start search", ITEM_SEARCH}, {"Cancel", ITEM_CANCEL}});
    }

    // Once a pass, also while it is covered.
    void FollowNetwork()
    {
        const std::vector<T_FOUND_SESSION>& found = m_chat->net.FoundSessions();
        // Compared by id and order, so the list box is refilled only when sessions come, go or
        // change places. Refilling it in each pass would disturb it for nothing.
        if (!std::ranges::equal(found, m_listed, {}, &T_FOUND_SESSION::id, &T_FOUND_SESSION::id))
            List(found);
        // Joining takes several passes: Join only starts it, and this waits until the state is no
        // longer Joining.
        if (!m_joining || m_chat->net.State() == NetState::Joining)
            return;
        // Cleared before the outcome is handled, so that it is handled once and OnClosed doesn't
        // take a joined session for one still being joined.
        m_joining = false;
        if (m_chat->net.State() != NetState::Joined)
            Tell("Connection Error", "Could not connect to session", BOX_ICON_ERROR);
        else
        {
            Search(false);
            ShowPage<cChatWindow>(m_chat->tool, m_chat);
        }
    }

private:
    enum T_ITEM : uint32_t { ITEM_JOIN = 1, ITEM_CREATE, ITEM_CANCEL, ITEM_SESSIONS, ITEM_SEARCH };

    // No choice is -1 in the list box and becomes a huge number here, so the one test against the
    // size of m_listed covers it.
    size_t Chosen() const { return static_cast<size_t>(ListBoxOf(Gadget(ITEM_SESSIONS))->current); }

    // The chosen session stays so; when it has gone, none is. The first one that is found is offered.
    void List(const std::vector<T_FOUND_SESSION>& found)
    {
        // Entry 0 is chosen only when the list was empty before. Otherwise the old choice is
        // looked up by id: with A, B, C listed and C chosen, a new list of B, C gives entry 1;
        // without C it stays -1.
        int32_t entry = m_listed.empty() ? 0 : -1;
        if (Chosen() < m_listed.size())
            if (const auto same = std::ranges::find(found, m_listed[Chosen()].id, &T_FOUND_SESSION::id); same != found.end())
                entry = static_cast<int32_t>(same - found.begin());

        // Replaced only now, because the search above still needs the old list to know which id
        // was chosen.
        m_listed = found;
        EmptyListBox(Gadget(ITEM_SESSIONS));
        for (const T_FOUND_SESSION& session : m_listed)
            AddEntry(Gadget(ITEM_SESSIONS), session.name.c_str());
        SetListBoxEntry(Gadget(ITEM_SESSIONS), entry);
    }

    // The button stays pressed while the search runs, so its look, m_searching and the network are
    // changed together here.
    void Search(bool search)
    {
        constexpr uint32_t PRESSED = GADGET_FLAGS_PUSHED | GADGET_FLAGS_HILIGHT;

        uint32_t& flags = Gadget(ITEM_SEARCH)->flags;
        flags           = search ? flags | PRESSED : flags & ~PRESSED;
        m_searching     = search;
        m_chat->net.EnumNetworkSessions(search);
    }

    void Join()
    {
        if (Chosen() >= m_listed.size())
            return;
        // The old chat is closed before joining, because its OnClosed terminates the session,
        // which must not hit the new one.
        CloseChat(m_chat);
        m_chat->net.JoinNetworkSession(m_chat->player, m_listed[Chosen()]);
        // From now on FollowNetwork watches the state and opens the chat or reports the failure.
        m_joining = true;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        switch (item)
        {
        case ITEM_JOIN:
        // The list box reports with ACT_LMOUSE_DBL, as set in Open, so a double click on a session
        // joins it like the button.
        case ITEM_SESSIONS: Join(); break;
        case ITEM_CREATE:   ShowPage<cNewSessionWindow>(this, m_chat, this); break;
        case ITEM_SEARCH:   Search(!m_searching); break;
        case ITEM_CANCEL:   AskToClose(); break;
        }
        return 1;
    }

    void OnClosed() override
    {
        // The search ends with the window. The session is terminated only while it is still being
        // joined; once joined, it belongs to the chat window.
        m_chat->net.EnumNetworkSessions(false);
        if (m_joining)
            m_chat->net.TerminateNetworkSession();
    }

    // In step with the list box: entry 1 there is m_listed[1]. Chosen and Join rely on that.
    std::vector<T_FOUND_SESSION> m_listed;
    bool                         m_searching = false, m_joining = false;
};

class cConnectionWindow : public cDialog
{
public:
    using cDialog::cDialog;

    void Open()
    {
        if (!OpenPage(m_chat->tool, "Connection Window", 0, {260, 161, 300, 248}, NO_OWN_ICON, IDCMP_KEY, DIALOG_FLAGS))
            return;
        // The name goes straight into the shared buffer, which the field then edits, so Connect
        // and the later windows see what the user typed. It is cut to 63 characters if longer.
        snprintf(m_chat->player, sizeof(m_chat->player), "%s", _SessionBase.userName);
        AddRow(GADGET_TYPE_TEXT, "Name", 0);
        t_gadget* name = AddField(ITEM_NAME, m_chat->player);
        AddRow(GADGET_TYPE_TEXT, "Connection type :", 0);
        t_gadget* types = AddRow(GADGET_TYPE_LIST_BOX, "Types", ITEM_TYPES, {.action = ACT_LMOUSE_DBL}, 8 * LineHeight());
        for (const char* type : {NET_CONNECTION_NAME, "Wait for Lobby Connection"})
            AddEntry(types, type);
        SetListBoxEntry(types, 0);
        EndWithButtons({{"Ok", ITEM_OK}, {"Cancel", ITEM_CANCEL}});
        ActivateStringGadget(Window(), name);
    }

private:
    enum T_ITEM : uint32_t { ITEM_NAME = 1, ITEM_TYPES = 4, ITEM_OK, ITEM_CANCEL };

    // Returns null when the connection stands, otherwise the text to show. The name and type are
    // checked first, so the network isn't touched for input that is refused.
    const char* Connect()
    {
        if (!*m_chat->player)
            return "You must enter a valid player name.";
        if (ListBoxOf(Gadget(ITEM_TYPES))->current > 0)
            return "Lobby connection not implemented in this version.";
        return m_chat->net.InitialiseConnection() ? nullptr : "Could not initialise the desired connection.";
    }

    uint32_t OnItem(uint32_t item, uint32_t action, void*) override
    {
        // Cancel here closes the whole tool, not only this dialog.
        if (item == ITEM_CANCEL)
            m_chat->tool->AskToClose();
        // Ok passes with any action; the name field and the list of types only with
        // ACT_LMOUSE_DBL. Item 0 is that of the plain text rows and never connects.
        if (item != ITEM_OK && (item == 0 || item == ITEM_CANCEL || action != ACT_LMOUSE_DBL))
            return 1;
        if (const char* failure = Connect())
            Tell("Chat connect", failure, BOX_ICON_ERROR);
        else
        {
            AskToClose();
            ShowPage<cSessionsWindow>(m_chat->tool, m_chat);
        }
        return 1;
    }
};

class cPalvor : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Palvor", T_WINDOWOBJINIT{.flags = WF_CLOSE | WF_TASKBAR}))
            return nullptr;
        // Set before any dialog opens, since they take their parent window from it.
        m_chat.tool = this;
        m_chat.net.SetNetMessageHook([this](const T_NET_EVENT& event)
        {
            // The line is put together on arrival, as "Ann: hello", while the player can still be
            // looked up.
            if (event.kind == NET_MESSAGE)
                m_chat.received.push_back(NameOf(event.player) + std::string(event.data.begin(), event.data.end()));
        });
        // Pump is called from the display handlers with this object as user data, so the handler
        // must not outlive it; OnClosed releases it.
        m_pump = NewHandler(_IntBase.displayHandlers, nullptr,
                            [](t_Handler* handler) { static_cast<cPalvor*>(handler->userData)->Pump(); }, "chat",
                            DISPLAY_TOOLS, sizeof(t_Handler), this);
        ReadSettings(OpenSetup("AppPalvor"));
        ShowFirstWindow();
        return Window();
    }

    // Without any the tool would be out of reach.
    void ShowFirstWindow()
    {
        // Brings up the first dialog there is, or begins again with the connection window.
        if (t_Window* front = FirstOf(Window()->children))
            ISetActiveWindow(front);
        else
            (new cConnectionWindow(&m_chat))->Open();
    }

private:
    // The six 32-bit words that WriteSettings puts before the text.
    static constexpr uint32_t FIXED_SIZE = 24;

    // The name that begins a player's line; empty for a player who has left meanwhile.
    std::string NameOf(uint32_t player) const
    {
        const auto entry = m_chat.net.Players().find(player);
        return entry == m_chat.net.Players().end() ? "" : entry->second.name + ": ";
    }

    void Pump()
    {
        // The network goes first, so that the sessions windows see the state of this same pass.
        m_chat.net.Pump();
        for (cSessionsWindow* sessions : ToolsIn<cSessionsWindow>(Window()->children))
            sessions->FollowNetwork();

        // The tool's main window can't be seen. Without any dialog it is hidden, so that the focus doesn't fall to it; the task bar and the
        // start menu show and activate it.
        const bool wasBare = std::exchange(m_isBare, IsListEmpty(&Window()->children));
        if (m_isBare && !wasBare && !(Window()->state & WINDOW_HIDDEN))
            ToggleWindowHidden(Window());
        else if (IGetActiveWindow() == Window())
            ShowFirstWindow();
    }

    void ReadSettings(cByteReader record)
    {
        record.Seek(FIXED_SIZE);
        // The text is all that follows the fixed words. Without a usable record the name of the
        // gadget font takes its place.
        m_keptText = record.Good() ? ReadTextField(record, record.Left()) : _IntBase.prefs.gadgetFont->name;
    }

    void WriteSettings(cRecordWriter& record) override
    {
        // The size counts the closing zero, and the last word is the whole record: a text of 5
        // characters gives 6 and 30.
        const auto size = static_cast<uint32_t>(m_keptText.size() + 1);
        for (const uint32_t word : {0u, 0u, size, 0u, 0u, FIXED_SIZE + size})
            record.Write(word);
        record.Write(m_keptText.c_str(), size);
    }

    void OnClosed() override
    {
        // The pump is null if the tool never got as far as adding it.
        if (m_pump)
            ReleaseHandler(m_pump);
        cTool::OnClosed();
    }

    T_CHAT      m_chat;
    t_Handler*  m_pump = nullptr;
    // True at the start, so a tool that has no dialog yet isn't taken for one that has just lost
    // its last.
    bool        m_isBare = true;       // without any dialog
    std::string m_keptText;     // part of the stored record, and no more
};
}

extern "C" t_Window* Dll_OpenPalvorWindow(T_CREATE_APPLICATION* create)
{
    // A second start makes no second chat: it brings the running one's dialog forward and returns
    // null, as no new window was made.
    cPalvor* running = ActivateRunning<cPalvor>();
    if (!running)
        return (new cPalvor)->Open(create);
    running->ShowFirstWindow();
    return nullptr;
}
