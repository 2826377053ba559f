// What the players say to each other, and what the game says to them.
#include <algorithm>

#include "dynamics/device/device.h"
#include "dynamics/world.h"
#include "exec/core/log.h"
#include "game/menu/page.h"
#include "game/online/online_internal.h"
#include "intuition/input/keyboard.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/device_mapper.h"

namespace
{
constexpr size_t KEPT_LINES = 8;
constexpr size_t MOST_BYTES = 2 * CHAT_LINE_LENGTH;

void AddLine(const char* speaker, const std::string& text)
{
    myprintf(2, "%s%s%s", speaker, *speaker ? ": " : "", text.c_str());
    NetworkGame.chat.push_back({speaker, text, NetworkClock()});
    if (NetworkGame.chat.size() > KEPT_LINES)
        NetworkGame.chat.pop_front();
    NoteChange();
}

// 0 where no character of UTF-8 begins.
size_t CharacterLength(std::string_view text)
{
    const auto   first  = static_cast<uint8_t>(text.front());
    const size_t length = first < 0x80 ? 1 : first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 0;
    const auto   rest   = text.substr(1, std::max<size_t>(length, 1) - 1);
    return rest.size() + 1 == length && std::ranges::all_of(rest, [](char byte) { return (byte & 0xC0) == 0x80; }) ? length : 0;
}

void Type(uint32_t key)
{
    if (key == KEY_ENTER)
        Game_SendChat(NetworkGame.typed.Text());
    if (key == KEY_ENTER || key == KEY_ESCAPE)
        CloseChatLine();
    else
        NetworkGame.typed.Type(key);
}

bool IsBound(const T_DEVICE_BINDING* binding, uint16_t element)
{
    return binding && std::ranges::any_of(binding->entries, [element](const T_BINDING_ENTRY& entry)
    {
        return std::ranges::find(entry.elements, element) != std::end(entry.elements);
    });
}

// A player who drives with one of the Enter keys chats with the other.
bool IsEnterForChat()
{
    constexpr uint16_t ENTER_KEYS[] = {0x1C, 0x9C};     // scan codes: the large one, and that of the numeric pad

    const cSemaphoreLock    lock(&DynamicsWorld->lock);
    t_device*               device  = Game_GetPlayerDevice(Game_LocalPlayer());
    const T_DEVICE_BINDING* binding = device && device->keys ? FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device->name, 0) : nullptr;
    const auto              drives  = [binding](uint16_t key) { return IsBound(binding, key); };
    return std::ranges::none_of(ENTER_KEYS, drives) ||
           std::ranges::any_of(ENTER_KEYS, [&](uint16_t key) { return !drives(key) && GetDeviceValue(device, key) != 0; });
}

// While a late vote can be answered, Enter votes. A line for the chat would open unasked, and the player's truck would stand still.
bool IsEnterForVote()
{
    return NetworkGame.typed.Text().empty() && Game_MayAnswerLateVote();
}
}

std::string CleanPeerText(std::string_view text)
{
    std::string clean;
    while (!text.empty() && text.front() != 0)
    {
        const size_t length = CharacterLength(text);
        if (length > 0 && static_cast<uint8_t>(text.front()) >= ' ')
            clean += text.substr(0, length);
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return clean;
}

void Announce(const std::string& text)
{
    AddLine("", text);
}

void Game_SendChat(const std::string& typed)
{
    const std::string text = CleanPeerText(std::string_view(typed).substr(0, MOST_BYTES));
    NetworkGame.typed = cTypedLine(CHAT_LINE_LENGTH);       // he has written this instead of what was set aside
    if (text.empty())
        return;
    TellMember(TO_ALL, text);
    AddLine(Game_LocalPlayer()->name, text);
}

void TellMember(int32_t slot, const std::string& text)
{
    CNetObjectMTU event(NET_EVENT_CHAT_TO_ALL);
    event.WriteString(text);
    Game_SendNetEvent(&event, slot);
}

void TakeChat(int32_t from, CNetObject* event)
{
    char text[MOST_BYTES + 1];
    event->ReadString(text);
    if (event->Good())
        AddLine(NetworkGame.members[from].player->name, CleanPeerText(text));
}

void CloseChatLine()
{
    NetworkGame.typed = cTypedLine(CHAT_LINE_LENGTH);
    GameLink.inputHold &= ~HOLD_CHAT;
}

void SetPagesAside()
{
    const cMenuPage* page = cMenuPage::Of(Game_CurrentPage());
    if (page && page->IsEditing() && page->ChosenRow()->Label() == Game_Text(TEXT_CHAT))
        NetworkGame.typed = cTypedLine(CHAT_LINE_LENGTH, page->EditedText());
    GameLink.inputHold &= ~HOLD_CHAT;       // a player who has only a pad could never close it
    Game_CloseMenuPages();
}

bool Game_IsTypingChat()
{
    const cMenuPage* page = cMenuPage::Of(Game_CurrentPage());
    return GameLink.inputHold & HOLD_CHAT || (HasGameFlag(GAME_NETWORK) && page && page->IsEditing());
}

bool Game_TakeNetworkKey(uint32_t key)
{
    if (!NetworkGame.isEntered)
        return false;
    if (GameLink.inputHold & HOLD_CHAT)
        Type(key);
    else if (key == KEY_ENTER && IsEnterForChat())
    {
        if (!IsEnterForVote())
            GameLink.inputHold |= HOLD_CHAT;
    }
    else if (key == GAME_KEY_VOTE)
        Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_YES);
    else
        return false;
    return true;
}
