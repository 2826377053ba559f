// The control panel, Kortal and the small tools.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "sound/output.h"
#include "support/fake_radio.h"
#include "support/tool_desk.h"
#include "tools/kortal/kortal.h"
#include "tools/net_session/net_session.h"
#include "tools/sound/sound_interface.h"

namespace
{
using testing::ElementsAre;

// Copies the names, so that the result stays good when the list changes while a test waits.
std::vector<std::string> LinesOf(t_Window* window, uint32_t list = 1)
{
    std::vector<std::string> lines;
    for (const t_Node* entry : ListBoxOf(FindGadgetByItemCode(window, list))->entries)
        lines.push_back(entry->name);
    return lines;
}

class SystemTools : public testing::Test
{
protected:
    // Window pointers taken before this belong to the old desk and have to be looked up again.
    void Restart()
    {
        desk.reset();
        desk.emplace(installation);
    }

    // Opens what the item opens, and draws it.
    t_Window* Open(t_Window* tool, uint32_t item) const
    {
        desk->Choose(tool, item);
        // Relies on the item making its window the active one, whether it has just been opened or
        // was there already.
        t_Window* window = IGetActiveWindow();
        desk->Picture(std::string(tool->name) + " " + window->name);
        return window;
    }

    cToolInstallation        installation;
    std::optional<cToolDesk> desk{installation};
};
}

TEST_F(SystemTools, EveryPageOpensOnceAndComesBackAfterARestart)
{
    const std::pair<const char*, std::vector<uint32_t>> tools[] = {{"Prefs", {0x200, 0x201, 0x202, 0x203, 0x204, 0x205, 0x206, 0x207, 0x208}},
                                                                   {"Kortal", {513, 514, 515, 517, 518, 769}}};
    for (const auto& [name, items] : tools)
    {
        t_Window* tool = desk->Start(name);
        // Both calls must give the same window: the second choice brings the page forward and does
        // not open another.
        for (const uint32_t item : items)
            EXPECT_EQ(Open(tool, item), Open(tool, item));
        // A tool of this kind runs once, so a second start gives no window.
        EXPECT_FALSE(desk->Start(name));
        Restart();
        // Each page is a child of its tool's window, so the number of children tells whether all
        // of them came back, and none twice.
        EXPECT_EQ(CountListEntries(&FindAppWindow(name)->children), items.size());
        desk->Close(FindAppWindow(name));
    }
}

TEST_F(SystemTools, AColourShowsAtOnceAndACancelTakesItBack)
{
    t_Window*      page   = Open(desk->Start("Prefs"), 0x202);
    const uint32_t before = SchemeColour(COLOUR_SYSTEM_AREA);
    SetListBoxEntry(FindGadgetByItemCode(page, 1), COLOUR_SYSTEM_AREA);
    desk->Send(page, 1, ACT_LMOUSE_DBL);
    t_Window* selector = IGetActiveWindow();
    // In the order red, green, blue and alpha. The 200 is 0xC8, which makes the colour 0xFF00C800
    // when it is compared below.
    T_RGBA    green    = {0, 200, 0, 255};
    // Sends the message of a colour dropped on the selector. The page has to show it at once,
    // before anything is confirmed, so Cancel must restore both the scheme and the window that is
    // already painted.
    desk->Send(selector, DROPPED_COLOUR, ACT_RECEIVE_OBJECT, &green);
    desk->Picture("Control Panel with a new colour");
    EXPECT_EQ(page->background, 0xFF00C800);

    desk->Send(selector, REQUESTER_ITEM_CANCEL, ACT_LMOUSE_UP);
    EXPECT_EQ(SchemeColour(COLOUR_SYSTEM_AREA), before);
    EXPECT_EQ(page->background, before);

    SetListBoxEntry(FindGadgetByItemCode(page, 1), COLOUR_TITLE_ACTIVE);
    desk->Send(page, 1, ACT_LMOUSE_DBL);
    desk->Send(IGetActiveWindow(), DROPPED_COLOUR, ACT_RECEIVE_OBJECT, &green);
    // The title bar of the tool's window keeps a colour of its own, which has to follow the scheme
    // too.
    EXPECT_EQ(FindTitleBar(page->parent)->activeColour, 0xFF00C800);
}

TEST_F(SystemTools, MenusAndTheTaskBarGrowWithTheScaleOfTheFonts)
{
    t_Window*      kortal = desk->Start("Kortal");
    Open(kortal, 513);
    t_Window*      panel  = desk->Start("Prefs");
    const uint16_t before = panel->menu->height;
    // A reference, so that bar shows the new size after the change, while top is a copy of the old
    // position.
    const T_RPOS&  bar    = CurrentScreen()->windowHandler->taskBar->rect;
    const int16_t  top    = bar.y;
    t_Window*      page   = Open(panel, 0x203);
    // Entry 3 is the doubled size. Setting the box does not tell the page; the message after it
    // does.
    UpdateDropBox(FindGadgetByItemCode(page, 2), 3);
    desk->Send(page, 2, ACT_LMOUSE_UP);
    desk->Picture("Control Panel at twice the size");
    EXPECT_GT(panel->menu->height, before * 3 / 2);
    EXPECT_LT(bar.y, top);
    // The bar grows upwards: its top has moved, but its lower edge must stay at the end of the
    // screen.
    EXPECT_EQ(bar.y + bar.h, static_cast<int32_t>(ScreenMaxY));
    const T_RPOS& map = FirstOf(kortal->children)->user;       // the page has opened anew
    // The memory map has to fill its tool down to the lower edge, also after the bar and the fonts
    // have taken more room.
    EXPECT_EQ(map.y + map.h, kortal->user.y + kortal->user.h);
}

TEST_F(SystemTools, AMemoryMapThatShrinksIsPaintedWhole)
{
    t_Window* kortal = desk->Start("Kortal", "", {0, 0, 900, 500});
    t_Window* map    = Open(kortal, 513);
    const T_RPOS smaller = {0, 0, 640, 400};
    ResizeWindow(kortal, &smaller);
    desk->Pass();
    const T_RPOS& besideTheList = FindGadgetByItemCode(map, 252)->screen;
    // The point lies 8 pixels from the left edge of the gadget, halfway down. It must be in the
    // area that the page fills itself, or the picture from before the change of size could stay
    // visible there.
    EXPECT_TRUE(FindRectangleAtPoint(&map->fill, besideTheList.x + 8, besideTheList.y + besideTheList.h / 2));
}

// The page takes the size of its new font, and the usual look has the usual font.
TEST_F(SystemTools, AChosenFontStaysChosenUntilTheDefaultsComeBack)
{
    constexpr uint32_t GADGET_FONT = 2;

    t_Window* kortal = desk->Start("Kortal");
    Open(kortal, 516);
    t_Window*     panel  = desk->Start("Prefs");
    t_Window*     page   = Open(panel, 0x203);
    const int16_t before = page->rect.w;
    SetListBoxEntry(FindGadgetByItemCode(page, 1), GADGET_FONT);
    desk->Send(page, 1, ACT_LMOUSE_DBL);
    desk->Type("Sans12");
    desk->Key(KEY_ENTER);
    // The choice has to reach the preferences, the task bar and the page of another tool that was
    // already open.
    EXPECT_STREQ(_IntBase.prefs.gadgetFont->name, "Sans12");
    EXPECT_STREQ(FirstOf(CurrentScreen()->windowHandler->taskBar->gadgets->gadgets)->font->name, "Sans12");
    EXPECT_STREQ(FirstOf(FirstOf(kortal->children)->gadgets->gadgets)->font->name, "Sans12");
    EXPECT_EQ(IGetActiveWindow()->parent, panel);
    // The change of font replaces the page, so the old pointer must not be used any more. The new
    // page should still have the same row selected.
    page = FirstOf(panel->children);
    EXPECT_GT(page->rect.w, before);
    ISetActiveWindow(kortal);
    desk->Picture("Kortal Sound in a new font");
    EXPECT_EQ(ListBoxOf(FindGadgetByItemCode(page, 1))->current, GADGET_FONT);

    desk->WillAnswer(REQUESTER_ITEM_OK);
    desk->Choose(panel, 0x102);
    EXPECT_STREQ(_IntBase.prefs.gadgetFont->name, DEFAULT_FONT);
    // With the usual font back, the page must return to exactly the width it began with, so
    // nothing of the larger font may remain in its layout.
    EXPECT_EQ(FirstOf(panel->children)->rect.w, before);
}

TEST_F(SystemTools, TheCompressorsInputsKeepTheirOrder)
{
    t_Window* page = Open(desk->Start("Prefs"), 0x206);
    // The sliders hold the levels without their minus sign. Item 0x12 goes to 30, which is -30.
    // Item 0x10 is then dragged to 10, but -10 would lie above -30, so it is held at 30. Last,
    // 0x12 is dragged to 80, and -80 would lie below its neighbour, so it stays at 30 as well.
    for (const auto& [item, dragged, kept] : {std::tuple{0x12, 30, 30}, {0x10, 10, 30}, {0x12, 80, 30}})
    {
        SliderOf(FindGadgetByItemCode(page, item))->value = dragged;
        desk->Send(page, item, ACT_LMOUSE_DOWN);
        EXPECT_EQ(SliderOf(FindGadgetByItemCode(page, item))->value, kept);
    }
    EXPECT_THAT(GetSoundOutput().input, ElementsAre(-99, -30, -30, 0));
}

TEST_F(SystemTools, AModelsServosMoveWithoutARace)
{
    using namespace std::string_literals;
    const cFakeRadio radio;
    t_Window*        page  = Open(desk->Start("Prefs"), 0x208);
    const auto       sends = [&](const std::string& throttle)
    {
        // The s suffix keeps the zero byte inside the text; an ordinary literal would end there
        // when it became a string.
        const std::string frame = "S\x04\0\xB8\x0B"s + throttle + "\xB8\x0B\xB8\x0B";
        // Waits for up to 100 passes, because a change need not be in the very next frame that is
        // sent.
        bool              sent  = false;
        for (int frames = 0; !sent && frames < 100; ++frames, desk->Pass())
            sent = radio.Received(frame.size()) == frame;
        return sent;
    };
    EXPECT_TRUE(sends("\xB8\x0B"));
    SliderOf(FindGadgetByItemCode(page, 4))->value = 765;
    desk->Send(page, 4, ACT_LMOUSE_DOWN);
    EXPECT_TRUE(sends("\xB5\x0E"));
    desk->Close(page);
    // Closing the page has to put the throttle back to the value of the start; the model must not
    // run on with the last position of the slider.
    EXPECT_TRUE(sends("\xB8\x0B"));
}

TEST_F(SystemTools, AGraphOutlivesItsWindowAndKeepsItsColour)
{
    t_Window* kortal = desk->Start("Kortal");
    desk->Start("NoteBook", "", {650, 0, 300, 200});
    // Both are functions and not pointers, since the window and its graphs are other objects after
    // the restart.
    const auto graphs = [&] { return ToolOf<cGraphWindow>(desk->Find("CPU Usage")); };
    const auto graph  = [&] { return FirstOf<T_GRAPH>(graphs()->Graphs()); };
    desk->Choose(kortal, 517);
    graphs()->AddGraph({.first = "Note book", .second = "Total", .colour = 0x0000F0, .source = TIME_OF_WINDOW});
    graphs()->AddGraph({.first = "DisplayHandlers", .second = "Window", .colour = 0xDA9999, .source = TIME_OF_DISPLAY_HANDLER});
    desk->Pass(100);
    for (const uint32_t picker : {1027, 1028, 1029})
        desk->Close(Open(kortal, picker));
    desk->Picture("Kortal graphs");
    EXPECT_GT(graph()->samples.writeIndex, 0u);
    desk->Close(desk->Find("Note book"));
    // The graph stays when the window it measures closes, with an empty source. A new window of
    // the same name is then found and joined to it again.
    EXPECT_FALSE(graph()->source);
    desk->Start("NoteBook", "", {650, 0, 300, 200});
    EXPECT_TRUE(graph()->source);

    Restart();
    SendFontChangedMessage(_IntBase.displayHandlers);
    // The colour was given as 0x0000F0, with red in the lowest byte. It is kept as 0xFFF00000,
    // with red above green and blue and with full alpha, and must not be turned round again on the
    // way through the settings.
    EXPECT_EQ(graph()->colour, 0xFFF00000);
    desk->Choose(desk->Find("Kortal"), 1029);
    desk->Close(graphs()->Window());
    // The picker was opened for the graph window and has to go with it.
    EXPECT_FALSE(desk->Find("Remove objects"));
}

TEST_F(SystemTools, TheSpectrumFindsATone)
{
    // A period of 10 frames at 44100 per second is a tone of 4410 Hz, the value expected at the
    // end, give or take 22.
    constexpr uint32_t frames = 4410, period = 10;
    auto*              data   = static_cast<int16_t*>(AllocMemC(frames * 2));
    for (uint32_t i = 0; i < frames; ++i)
        data[i] = static_cast<int16_t>(16000 * std::sin(i * 6.2831853 / period));
    const T_SOUND_DESC desc = {{frames * 2, 44100, 2}, reinterpret_cast<uint8_t*>(data)};
    KeyOnSample(static_cast<cSound*>(CreateResource(&SoundManager.sounds, "tone", &desc, SOUND_READY)), true);

    std::array<T_STEREO_FRAME, MONITOR_FRAMES> heard;
    // Sound is rendered before the window opens, so that there is something for it to analyse.
    RenderAudio(&heard[0].left, heard.size());
    t_Window* window = Open(desk->Start("Kortal"), 516);
    for (const uint32_t box : {6, 8})
        desk->ClickOn(window, box);
    desk->Pass();
    desk->Picture("Kortal spectrum");
    EXPECT_NEAR(atoi(FindGadgetByItemCode(window, 12)->name), 44100 / period, 22);
}

TEST_F(SystemTools, TheConsoleShowsTheLastLinesOfTheLog)
{
    t_Window* console = desk->Start("Console");
    // A second console opens and closes first. The one that stays must go on receiving the log
    // after that.
    desk->Close(desk->Start("Console"));
    for (int line = 0; line < 1200; ++line)
    {
        myprintf(0, "line %d", line);
        if (line % 500 == 0)
            desk->Pass();
    }
    desk->Pass(2);
    desk->Picture("Console");
    const T_LIST_BOX* list = ListBoxOf(FindGadgetByItemCode(console, 1));
    EXPECT_THAT(LinesOf(console).back(), testing::EndsWith("line 1199"));
    EXPECT_EQ(list->count, 1000);
    EXPECT_EQ(list->top + list->visibleLines, list->count);
}

TEST_F(SystemTools, TheConsoleKeepsItsFont)
{
    desk->Start("Console");
    // The control codes follow one another from Ctrl+A, so adding the distance between the letters
    // gives Ctrl+F.
    desk->Key(KEY_CTRL_A + 'F' - 'A');
    desk->Type("Sans10.fnt");
    desk->Key(KEY_ENTER);
    Restart();
    EXPECT_STREQ(FindGadgetByItemCode(desk->Find("Console"), 1)->font->name, "Sans10");
}

// With the mark and the line ends that it had.
TEST_F(SystemTools, ANoteBookSavesWhatWasTypedAndNothingElse)
{
    constexpr uint16_t SAVE = KEY_CTRL_A + 'S' - 'A';
    const std::string  file = installation.Path() + "/a.txt";
    for (const std::string mark : {"", "\xEF\xBB\xBF"})
        for (const std::string end : {"\n", "\r\n"})
        {
            // An empty line, a percent sign, a tab and a very long line: each would show if
            // loading or saving changed the text on its way.
            const std::string rest = "one" + end + end + "100%s\tx" + std::string(100'000, 'y') + end;
            installation.Write(file, mark + rest);
            t_Window* window = desk->Start("NoteBook", installation.EnginePath("a.txt"));
            desk->Key(KEY_CTRL_3);
            EXPECT_TRUE(window->state & WINDOW_MODIFIED);
            // Undoing the one change brings the text back to what is in the file, so the mark for
            // unsaved work has to go as well.
            desk->Key(KEY_CTRL_Z);
            EXPECT_FALSE(window->state & WINDOW_MODIFIED);
            desk->Key(KEY_CTRL_3);
            desk->Key(SAVE);
            EXPECT_FALSE(window->state & WINDOW_MODIFIED);
            // Compared with EXPECT_TRUE, so that a failure does not print two texts of 100,000
            // characters. The new "//" stands behind the byte mark, which must remain the very
            // start of the file.
            EXPECT_TRUE(installation.Read(file) == mark + "//" + rest);
            desk->Close(window);
        }
}

TEST_F(SystemTools, ANoteBookGivesUpNoTextUnasked)
{
    const std::string file = installation.Path() + "/a.txt";
    installation.Write(file, "old");
    installation.Write(installation.Path() + "/b.txt", "other");
    // The explicit length keeps the zero byte in the text. It makes the file one that the note
    // book does not open, so b.txt must stay.
    installation.Write(installation.Path() + "/picture.txt", std::string("a\0b", 3));
    t_Window* window = desk->Start("NoteBook", installation.EnginePath("a.txt"));
    desk->Type("x");
    // Cancel has to stop the drop and keep the typed text. The same drop with OK first saves
    // "xold" and only then shows the other file.
    desk->WillAnswer(REQUESTER_ITEM_CANCEL);
    desk->Drop(window, installation.EnginePath("b.txt"));
    EXPECT_TRUE(window->state & WINDOW_MODIFIED);
    desk->WillAnswer(REQUESTER_ITEM_OK);
    desk->Drop(window, installation.EnginePath("b.txt"));
    EXPECT_EQ(installation.Read(file), "xold");
    EXPECT_STREQ(TextOf(window->subTitle), "b.txt");

    desk->Key(KEY_CTRL_Z);
    EXPECT_FALSE(window->state & WINDOW_MODIFIED) << "the text of the file before";
    desk->Drop(window, installation.EnginePath("picture.txt"));
    EXPECT_STREQ(TextOf(window->subTitle), "b.txt");
}

TEST_F(SystemTools, TheChatJoinsTalksAndLeavesWithItsTool)
{
    cNetSession hosts[3];
    cNetSession& host = hosts[1];
    const auto   create = [&](size_t number, const char* name)
    {
        hosts[number].InitialiseConnection();
        hosts[number].NewNetworkSession("Ann", name, false);
    };
    create(0, "Other");
    create(1, "Talk");
    // Real time passes here, up to a minute. Each turn pumps the hosts and gives the desk a pass,
    // because both ends of the connection live in this one thread and neither moves without the
    // other.
    const auto waitFor = [&](const std::function<bool()>& condition)
    {
        for (const time_t end = time(nullptr) + 60; !condition() && time(nullptr) < end; desk->Pass())
            for (cNetSession& each : hosts)
                each.Pump();
        return condition();
    };

    t_Window* palvor = desk->Start("Palvor");
    desk->ClickOn(desk->Find("Connection Window"), 5);
    t_Window* sessions = desk->Find("Multiplayer window");
    desk->Close(Open(sessions, 2));
    desk->ClickOn(sessions, 5);
    ASSERT_TRUE(waitFor([&] { return LinesOf(sessions, 4).size() == 2; }));
    const std::vector<std::string> found = LinesOf(sessions, 4);
    // The order in which the sessions are found is not fixed, so the row of "Talk" is looked up.
    SetListBoxEntry(FindGadgetByItemCode(sessions, 4), found[0] == "Talk" ? 0 : 1);
    // A third session makes the list fill anew after the choice. If the selection were lost or
    // moved, the join below would lead to another host.
    create(2, "Third");         // the choice stays
    ASSERT_TRUE(waitFor([&] { return LinesOf(sessions, 4).size() == 3; }));
    desk->Picture("Palvor sessions");
    desk->ClickOn(sessions, 1);
    ASSERT_TRUE(waitFor([&] { return desk->Find("Chatting"); }));
    desk->Type("hello");
    desk->Key(KEY_ENTER);
    ASSERT_TRUE(waitFor([&] { return !LinesOf(desk->Find("Chatting")).empty(); }));
    host.SendNetworkMessage("hi", 2);
    ASSERT_TRUE(waitFor([&] { return LinesOf(desk->Find("Chatting")).size() == 2; }));
    desk->Picture("Palvor chat");
    // The tool's own line must be there once and not a second time as an echo from the host.
    EXPECT_THAT(LinesOf(desk->Find("Chatting")), ElementsAre("Default: hello", "Ann: hi"));

    desk->Close(palvor);
    // Closing the main window has to take leave of the session, until the host is its only player.
    EXPECT_TRUE(waitFor([&] { return host.Players().size() == 1; }));
}

TEST(Magnifier, ShowsWhatIsUnderThePointerFourTimesAsLarge)
{
    const cToolInstallation installation;
    const cToolDesk         desk(installation, DisplayBackend::Card);
    const t_Window*         window = desk.Start("Magnify", "", {0, 0, 400, 300});
    // Lies 10 pixels left of and above the pointer, which at four times the size is the 40 taken
    // off below.
    NewWindow("Red", {.rect = {690, 390, 5, 5}})->background = 0xFFFF0000;
    desk.MoveMouse(700, 400);
    desk.Pass(3);
    desk.Picture("Magnify");
    // Finds where the red square should begin. The area is divided into cells of 4 pixels, rounded
    // up, and the middle cell shows the pointer: a width of 390 gives 98 cells, of which number 49
    // begins at 196, and the square at 156.
    const int32_t x = window->user.x + (window->user.w + 3) / 4 / 2 * 4 - 40, y = window->user.y + (window->user.h + 3) / 4 / 2 * 4 - 40;
    // The 5 red pixels become 20, so offsets 0 and 19 are just inside and -1 and 20 just outside.
    // The alpha is masked off before the comparison.
    for (const auto& [offset, isRed] : {std::pair{-1, false}, {0, true}, {19, true}, {20, false}})
        EXPECT_EQ((ReadPixel(x + offset, y + offset) & 0xFFFFFF) == 0xFF0000, isRed) << offset;
}
