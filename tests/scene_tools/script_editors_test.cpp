// The editors of particles and lens flares from their real libraries.
#include "studio.h"
#include "vision/sfx/sfx_base.h"

using testing::HasSubstr;

namespace
{
// The editors and the tests below share these codes. NEW to DELETE are menu items for Run, while
// NAME, LIST and PREVIEW are gadget item codes inside a document window, so NEW and NAME can both
// be 1.
constexpr char     FLAMES[] = "Scripts/Particules/Flames.ini", TRUCK[] = "Scripts/Particules/Truck.ini";
constexpr char     FLARES[] = "Scripts/Glimmets/NewFlare.ini";
constexpr uint32_t NEW = 1, CLOSE = 3, SAVE = 4, SAVE_AS = 5, SAVE_ALL = 6, EXIT = 7, CUT = 512, COPY = 513, PASTE = 514, DELETE = 515;
constexpr uint32_t NAME = 1, LIST = 52, PREVIEW = 53;

// Drives one script editor at a time. Open keeps the tool window in m_tool, where TearDown finds
// it, and the other helpers look up the document afresh on each call, so they keep working after a
// close and reopen.
class cEditor : public cStudio
{
protected:
    explicit cEditor(DisplayBackend backend = DisplayBackend::Null) : cStudio(backend) { _ExecBase.controlTaskPeriod = 16; }

    t_Window* Open(const char* editor, const char* script)
    {
        m_tool = m_desk.Start(editor);
        if (script)
            m_desk.Drop(m_tool, Path(script));
        else
            Run(NEW);
        return Document();
    }

    // Null when no document is open, which tests use as a check; IsModified and Element need one
    // to be open.
    t_Window* Document() const { return FirstOf(m_tool->children); }
    void      Run(uint32_t item) const { m_desk.Choose(m_tool, item); }
    bool      IsModified() const { return Document()->state & WINDOW_MODIFIED; }

    // The list entry's userWord is cast without a check, so T must match the running editor:
    // t_Particule_base for particles, T_GLIMMET for flares.
    template <class T>
    T* Element(int32_t line) const
    {
        return reinterpret_cast<T*>(GetListBoxEntry(Control(Document(), LIST), line)->userWord);
    }

    // Needs a file selector that is already open on the document, for example through Run(516).
    // The preview fills in the path and OK then confirms it.
    void ChooseFile(const char* resource) const
    {
        t_Window* document = Document();
        PreviewFile(document, Path(resource));
        Answer(document, REQUESTER_ITEM_OK);
    }
};

// Picture tests need the Card backend because they read drawn pixels back from the preview.
class cEditorPicture : public cEditor
{
protected:
    cEditorPicture() : cEditor(DisplayBackend::Card) {}

    T_PICTURE Shown() const { return Look(Control(Document(), PREVIEW)->screen); }
};
}

// --- Files

TEST_F(cEditor, ScriptsSurviveOpenSaveAndOpen)
{
    for (const auto& [editor, script] : {std::pair{"Particules", TRUCK}, {"Glimmet", FLARES}})
    {
        // A snapshot joins the raw bytes of each element's settings with its name. For particles
        // it stops just before liveElements, for flares it runs from haloRotation to the end of
        // the struct. Comparing script with FLARES compares addresses, which works because the
        // pair holds a pointer to that same array.
        const auto values = [&, script = script]
        {
            std::string bytes;
            for (const T_LISTBOX_ENTRY* entry : ListBoxOf(Control(Document(), LIST))->entries)
            {
                const auto* system = reinterpret_cast<t_Particule_base*>(entry->userWord);
                const auto* flare = reinterpret_cast<T_GLIMMET*>(entry->userWord);
                if (script == FLARES)
                    bytes.append(reinterpret_cast<const char*>(&flare->haloRotation), reinterpret_cast<const char*>(flare + 1));
                else
                    bytes.append(reinterpret_cast<const char*>(&system->colours), reinterpret_cast<const char*>(&system->liveElements));
                bytes += entry->name;
            }
            return bytes;
        };

        t_Window*         document = Open(editor, script);
        const std::string loaded = values();
        ClickLine(document, LIST, 0);
        Use(document, script == FLARES ? 65 : 40);      // a slider that is touched but not moved
        EXPECT_FALSE(IsModified());
        Run(SAVE);
        // No answer is queued here, so an unchanged document has to close without a question. The
        // values are then read from the newly loaded document.
        Run(CLOSE);
        m_desk.Drop(m_tool, Path(script));
        EXPECT_TRUE(values() == loaded) << script;
        // The exchange leaves null in m_tool, so TearDown doesn't meet a window that is already
        // closed.
        m_desk.Close(std::exchange(m_tool, nullptr));
    }
}

TEST_F(cEditor, NoWayOutLosesWork)
{
    t_Window* document = Open("Particules", nullptr);
    EXPECT_FALSE(m_desk.Start("Particules")) << "it runs already";
    m_desk.ClickOn(Control(document, NAME));
    m_desk.Type("Sp");
    m_desk.ClickOn(Control(document, LIST));
    ASSERT_FALSE(IsModified()) << "only Enter adds an element";
    Enter(document, NAME, "Spark");

    // Answers are queued before the command that asks for them, and TearDown fails if one is left
    // over. Cancel has to stop the exit and keep the document.
    m_desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    Run(EXIT);
    m_desk.WillAnswer(REQUESTER_ITEM_OK);
    // The path treats Flames.ini as a folder, so the save must fail. The document then has to stay
    // open and modified, with a message that names the file.
    m_desk.WillChooseFile(Path(FLAMES) + "\\Impossible");
    Run(CLOSE);
    ASSERT_TRUE(IsWindowOpen(document) && IsModified());
    EXPECT_THAT(m_desk.BoxText(), HasSubstr("Impossible"));
    Answer(document, REQUESTER_ITEM_OK);

    // The name is given without an extension: the script lands in Sparks.ini and the window is
    // called Sparks.
    m_desk.WillChooseFile(Path("Scripts/Sparks"));
    Run(SAVE_ALL);
    EXPECT_THAT(Bytes("Scripts/Sparks.ini"), HasSubstr("Spark"));
    EXPECT_STREQ(document->name, "Sparks");

    Run(CLOSE);
    // With no document open these commands have nothing to act on and must do no harm.
    for (const uint32_t item : {CLOSE, SAVE, SAVE_AS, CUT, PASTE, DELETE, 516u, 517u, 518u, 768u})
        Run(item);
    // A missing file, another editor's script and a texture all get the same message, owned by the
    // tool window because there is no document to own it.
    for (const char* file : {"Scripts/Missing.ini", FLARES, "Textures/Flares/FlareHalo.tex"})
    {
        m_desk.Drop(m_tool, Path(file));
        EXPECT_THAT(m_desk.BoxText(), HasSubstr("no section")) << file;
        Answer(m_tool, REQUESTER_ITEM_OK);
    }
    EXPECT_FALSE(Document());
}

TEST_F(cEditor, DocumentsWithAFileComeBack)
{
    t_Window* document = Open("Particules", TRUCK);
    ClickLine(document, LIST, 1);
    m_desk.ClickOn(Control(document, 0xB000));
    ASSERT_TRUE(Control(document, 50)) << "the other sections stay";
    Run(768);
    Run(769);
    m_desk.Picture("particles small pane");
    // Copied into a string because the gadget's text goes away with its window.
    const std::string name = StringOf(Control(document, NAME))->text;
    // This second document has no file, so only the first may return: the restarted tool must show
    // one document, not two.
    Run(NEW);
    m_desk.Close(m_tool);

    m_tool = m_desk.Start("Particules");
    ASSERT_EQ(CountListEntries(&m_tool->children), 1u);
    EXPECT_EQ(StringOf(Control(Document(), NAME))->text, name);
    EXPECT_TRUE(GetListBoxEntry(Control(Document(), LIST), 1)->flags & ENTRY_SELECTED);
    EXPECT_FALSE(Control(Document(), 30)) << "its section is closed";
    EXPECT_EQ(Control(Document(), PREVIEW)->rect.x, 0);
}

// --- Particles

TEST_F(cEditorPicture, SelectedSystemsShow)
{
    t_Window*       document = Open("Particules", FLAMES);
    // Taken before any system is selected, as the reference for both pictures below.
    const T_PICTURE empty = Shown();
    ClickLine(document, LIST, 0);
    m_desk.Picture("particles");
    EXPECT_GT(Differences(empty, Shown()), 200u);

    // Dust doesn't shine by itself.
    m_desk.Drop(m_tool, Path(TRUCK));
    ClickLine(Document(), LIST, 1);
    const T_PICTURE dust = Shown();
    // Whole packed pixels are compared, the highest byte weighing most; one pixel above the corner
    // of the empty preview is enough.
    EXPECT_GT(std::ranges::max(dust), empty[0]);
}

TEST_F(cEditor, CutAndPasteKeepAllAndACancelledColourGoesBack)
{
    t_Window* document = Open("Particules", FLAMES);
    ClickLine(document, LIST, 0);
    Use(document, 34);
    PreviewColour(document, 0x00123456);
    // The preview brings alpha 00 but the element keeps FF: 0x00123456 arrives as 0xFF123456.
    // Cancel must then restore the old colour and leave the document unmodified.
    EXPECT_EQ(Element<t_Particule_base>(0)->colourWords[0], 0xFF123456);
    Answer(document, REQUESTER_ITEM_CANCEL);
    EXPECT_FALSE(IsModified());
    Run(SAVE);
    const std::string saved = Bytes(FLAMES);
    EXPECT_THAT(saved, testing::ContainsRegex("[fF][fF]6090"));

    // The flame is the script's last element for this.
    const int32_t last = static_cast<int32_t>(CountListEntries(&ListBoxOf(Control(document, LIST))->entries)) - 1;
    // The final comparison is byte for byte, so the order of elements counts too. Cutting the last
    // one lets the paste put it back in the same place.
    ClickLine(document, LIST, last);
    Use(document, 35);
    Run(516);
    Run(CUT);
    // A selector still open after the cut would be editing an element that is gone.
    EXPECT_FALSE(Selector(document));
    Run(PASTE);
    Run(SAVE);
    EXPECT_EQ(Bytes(FLAMES), saved);

    Use(document, 34, ACT_RMOUSE_UP);
    m_desk.Picture("alpha popup");
    Slide(m_desk.Find("Popup gad"), 1, 0x40);
    EXPECT_EQ(Element<t_Particule_base>(last)->colours[0].a, 0x40);
    // The popup must close as soon as its document becomes the active window.
    ISetActiveWindow(document);
    EXPECT_FALSE(m_desk.Find("Popup gad"));
}

TEST_F(cEditor, AttachmentsNeverLoopOrDangle)
{
    t_Window* document = Open("Particules", nullptr);
    Enter(document, NAME, "Rocket");
    Run(516);
    ChooseFile("Textures/Trucks/TruckFlame.tex");
    Enter(document, NAME, "Smoke");
    t_Particule_base *rocket = Element<t_Particule_base>(0), *smoke = Element<t_Particule_base>(1);
    EXPECT_STREQ(rocket->textureName.text, "Trucks\\TruckFlame");

    Run(518);
    t_Window* attach = m_desk.Find("Particule Attach");
    ClickLine(attach, 1, 0);
    m_desk.Picture("attach");
    EXPECT_EQ(smoke->attach[ATTACH_TRAIL].system, rocket);
    ClickLine(document, LIST, 0);
    // Smoke already leads to Rocket, so this choice would close a circle. Both slots must refuse
    // it, stay null and put up a box that has to be answered before the next pass.
    for (const T_ATTACH_SLOT slot : {ATTACH_TRAIL, ATTACH_DEATH})
    {
        Select(attach, 3, slot);
        ClickLine(attach, 1, 0);
        ASSERT_EQ(rocket->attach[slot].system, nullptr);
        Answer(document, REQUESTER_ITEM_OK);
    }

    // Two halves of the texture, added to it directly in memory so that the image group window has
    // images to work with.
    const T_TEX_CUT cuts[] = {{0, 0, 0.5f, 1}, {0.5f, 0, 1, 1}};
    for (const T_TEX_CUT& cut : cuts)
        AddCutPosToTexture(rocket->texture, &cut);
    Run(517);
    t_Window* images = m_desk.Find("Image Group control");
    Slide(images, 3, 2);
    m_desk.Picture("image group");
    EXPECT_EQ(rocket->animationTo, 2);

    // Rocket is still selected and gets deleted. Smoke must lose both the pointer and the stored
    // name, and only smoke may be read from here on.
    Run(DELETE);
    EXPECT_EQ(smoke->attach[ATTACH_TRAIL].system, nullptr);
    EXPECT_STREQ(TextOf(smoke->attach[ATTACH_TRAIL].name), "");

    ClickLine(document, LIST, 0);
    // With Shift held, Enter renames the selected element instead of adding one. The flags are
    // cleared afterwards so that later input is not taken as shifted.
    SetKeyboardFlags(QUALIFIER_SHIFT);
    Enter(document, NAME, "Steam");
    SetKeyboardFlags(0);
    EXPECT_STREQ(smoke->t_Node::name, "Steam");

    // The file leads from one system to another by its name alone.
    Run(COPY);
    Run(PASTE);
    // A pasted copy gets a number, since two systems called Steam could not be told apart by name.
    EXPECT_STREQ(Element<t_Particule_base>(1)->t_Node::name, "Steam 2");
}

// --- Lens flares

TEST_F(cEditorPicture, EachControlChangesTheFlare)
{
    t_Window*    document = Open("Glimmet", nullptr);
    const T_RPOS area = Control(document, PREVIEW)->screen;
    Enter(document, NAME, "Star");

    // The steps build on each other and must stay in this order: the halo sliders need the halo's
    // texture, and the element controls need the element added through slot 16.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"sun", [&] { for (const uint16_t action : {ACT_RMOUSE_DOWN, ACT_RMOUSE_UP}) m_desk.Mouse(action, area.x + 120, area.y + 110); }},
        {"halo", [&] { Use(document, 64); ChooseFile("Textures/Flares/FlareHalo.tex"); }},
        {"halo scale", [&] { Slide(document, 65, 4096); }},
        {"halo alpha", [&] { Slide(document, 66, 150); }},
        {"halo rotation", [&] { Slide(document, 68, 9000); }},
        {"element", [&] { Use(document, 67); ChooseFile("TextureBanks/FlareImages.bnk"); Use(document, 16); }},
        {"no box", [&] { Run(772); }},
        {"colour", [&] { DropColour(document, 80, 0xFFFF8040); }},
        {"alpha", [&] { Slide(document, 81, 220); }},
        {"scale", [&] { Slide(document, 82, 2500); }},
        {"position", [&] { Slide(document, 83, 200); }},
        {"image", [&] { Slide(document, 84, 4); }},
        {"low detail", [&] { Run(769); }},
        {"low element", [&] { Select(document, 85, 1); }},
        {"background", [&] { m_desk.Drop(document, Path("Interface/Common/Levels/Ridge.jpg")); }},
    };
    for (const auto& [name, run] : steps)
    {
        // Each step is measured against the picture just before it, so a control without effect
        // fails under its own name.
        const T_PICTURE before = Shown();
        run();
        EXPECT_GT(Differences(before, Shown()), 50u) << name;
    }
    m_desk.Picture("flare");
    EXPECT_STREQ(Element<T_GLIMMET>(0)->bankName.text, "FlareImages");
}

TEST_F(cEditor, SlotsAddSwitchOffAndRemoveElements)
{
    t_Window* document = Open("Glimmet", nullptr);
    Enter(document, NAME, "Star");
    const T_GLIMMET* flare = Element<T_GLIMMET>(0);
    const auto       deleteOn = [&](uint32_t slot)
    {
        // Clicking the free slot would add an element, so for slot == imageCount the click goes to
        // the last used one and Tab moves on. With three elements and slot 3 that is item 18, then
        // Tab. The max keeps the subtraction from wrapping at zero.
        m_desk.ClickOn(Control(document, 16 + std::min(slot, std::max(flare->imageCount, 1u) - 1)));
        if (slot == flare->imageCount)
            m_desk.Key(KEY_TAB);
        m_desk.Key(KEY_DELETE);
    };

    Use(document, 0xB002);      // the slots come into view
    for (uint32_t slot = 0; slot < 3; ++slot)
        Use(document, 16 + slot);
    // Items 16 to 18 are filled and 19 is the next free slot, so 20 must still be disabled.
    EXPECT_TRUE(Control(document, 20)->flags & GADGET_FLAGS_DISABLED);
    EXPECT_EQ(std::tuple(flare->images[2].frame, flare->images[2].size, flare->images[2].number), std::tuple(2, 128.0f, 3));

    // Delete on a slot in use only switches it off: number becomes 0 and imageCount stays 3.
    deleteOn(1);
    Use(document, 18);
    EXPECT_EQ(flare->images[1].number, 0) << "a click on another one leaves it off";
    Use(document, 17);
    EXPECT_EQ(flare->images[1].number, 3);

    for (uint32_t left = 3; left > 0; --left)
    {
        // Cleared on each pass, so every single deletion has to set the flag again. The count goes
        // from 3 to 2, 1 and 0.
        document->state &= ~uint32_t{WINDOW_MODIFIED};
        deleteOn(left);
        EXPECT_TRUE(flare->imageCount == left - 1 && IsModified());
    }
    // One more Delete on an empty flare must leave the unsigned count at 0 instead of wrapping.
    m_desk.Key(KEY_DELETE);
    EXPECT_EQ(flare->imageCount, 0u);
}
