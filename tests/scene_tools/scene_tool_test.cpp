// The scene tool from its real library, as an artist uses it.
#include <set>

#include "plugins/dovrik/world_tool.h"
#include "studio.h"
#include "tools/frame/font_choice.h"

using testing::HasSubstr;

namespace
{
// Starts the scene tool on a test desk, sends it menu items, mouse drags and answers to its
// questions, and then looks at the scene, the files and the picture. The picture tests use the
// card backend, and their lists of steps demand that each step changes the view; the others use
// the null backend. The fixture keeps the tool's window in m_tool and reaches the tool's state
// through it, so Start comes first. A question must have its answer prepared before the item that
// raises it is run.
constexpr char CUBE[] = "Scenes/Cube/Cube.vsf", ANVIL[] = "Scenes/Anvil/Anvil.vsf";

class cSceneTool : public cStudio
{
protected:
    explicit cSceneTool(DisplayBackend backend = DisplayBackend::Null) : cStudio(backend) {}

    // A test may end with a changed scene or without a tool. The window is checked first because
    // Tool() reads its state out of it, and the mark is cleared so that closing raises no question
    // that nobody would answer.
    void TearDown() override
    {
        if (IsWindowOpen(m_tool) && Tool().Edited())
            Tool().Edited()->isModified = false;
        cStudio::TearDown();
    }

    void Start(const char* scene)
    {
        // The small window ends at a height of 330, and Open puts its windows at 400, so they
        // don't cover the view that the picture tests compare. With GALLERY set the tool keeps its
        // own size.
        const T_RPOS small = {280, 0, 740, 330};
        m_tool = m_desk.Start("Dovrik", scene ? Path(scene) : "");
        if (!getenv("GALLERY"))
            ResizeWindow(m_tool, &small);
        m_desk.Pass();
    }

    WorldToolState& Tool() const { return *static_cast<WorldToolState*>(cToolWindow::Of(m_tool)); }
    // Null after a reset or a start without a scene, which Object() and Material() don't check.
    // During a preview it is the previewed scene.
    t_scene*        Scene() const { return Tool().Scene(); }
    T_VP_CONFIG&    Orbit() const { return Tool().config.views[Tool().config.currentView].orbit; }
    uint32_t        Selected() const { return CountListEntries(Tool().selection.List()); }
    t_object*       Object(const char* name) const { return static_cast<t_object*>(FindNode(Scene()->root.subResources.head, name)); }
    T_MATERIAL*     Material(const char* name) const { return static_cast<T_MATERIAL*>(FindNode(Scene()->materials.head, name)); }
    t_Window*       View() const { return FindWindowInList(&m_tool->children, "View"); }        // the one in front
    T_PICTURE       Shown() const { return Look(View()->user); }

    void Run(uint32_t item) const { m_desk.Choose(m_tool, item); }
    void InView(uint32_t item) const { m_desk.Send(View(), item, ACT_LMOUSE_UP); }

    // Out of the viewport's way.
    t_Window* Open(uint32_t item, const char* title, t_Window* through = nullptr) const
    {
        // The item goes to the tool itself unless another window is named, such as the view for
        // its own options. The result is null when no window of that title came up.
        m_desk.Choose(through ? through : m_tool, item);
        t_Window* window = m_desk.Find(title);
        m_desk.Picture(title);
        if (window)
            IMoveWindow(window, 0, 400, true);
        return window;
    }

    void DragInView(int32_t dx, int32_t dy) const
    {
        // The drag starts in the middle of the view, so a way of (0, 0) is a plain click on what
        // lies there.
        const T_RPOS  area = View()->user;
        const int32_t x = area.x + area.w / 2, y = area.y + area.h / 2;
        m_desk.Mouse(ACT_LMOUSE_DOWN, x, y);
        m_desk.MoveMouse(x + dx, y + dy);
        m_desk.Mouse(ACT_LMOUSE_UP, x, y);
    }

    // Through its camera the cube is in the middle.
    void SelectCube() const
    {
        // The select mode stays on afterwards, so a test that wants to move the cube sets its own
        // mode after this call.
        InView(ITEM_CAMERAS);
        Run(MODE_SELECT_OBJECT);
        DragInView(0, 0);
    }
};

class cSceneToolPicture : public cSceneTool
{
protected:
    cSceneToolPicture() : cSceneTool(DisplayBackend::Card) {}

    struct T_STEP
    {
        const char*           name;
        std::function<void()> run;
    };

    void ExpectEachToShow(std::initializer_list<T_STEP> steps) const
    {
        // Each picture is compared with the one before it and not with the first, so the order of
        // the steps matters: a step finds the windows, the selection and the settings that earlier
        // ones left.
        T_PICTURE before = Shown();
        for (const T_STEP& step : steps)
        {
            step.run();
            const T_PICTURE after = Shown();
            m_desk.Picture(std::string("step ") + step.name);
            EXPECT_GT(Differences(before, after), 5u) << step.name;
            before = after;
        }
    }
};
}

// --- Every control changes the picture

TEST_F(cSceneToolPicture, ViewsModesAndOverlays)
{
    Start(CUBE);
    // The step runs after drag has returned, so the mode and the distances are captured by value;
    // references to them would dangle.
    const auto drag = [this](uint32_t mode, int32_t dx, int32_t dy) { return [=, this] { Run(mode); DragInView(dx, dy); }; };
    // Later steps lean on earlier ones: fit selection needs the cube picked in the selection step,
    // and the normals' colour and the long axes use the Preferences window that long normals
    // opened.
    ExpectEachToShow({
        {"top", [&] { InView(ITEM_TOP_VIEW); }},
        {"camera", [&] { InView(ITEM_CAMERAS); }},
        {"selection", [&] { SelectCube(); }},
        {"object move", drag(MODE_OBJECT_MOVE, 100, 0)},
        {"object rotate", drag(MODE_OBJECT_ROTATE, 100, 0)},
        {"rotate", drag(MODE_ROTATE, 60, 20)},
        {"move", drag(MODE_MOVE, 90, 0)},
        {"zoom", drag(MODE_ZOOM, 0, 60)},
        {"zoom all", drag(MODE_ZOOM_ALL, 0, 10)},
        {"field", drag(MODE_FIELD, 0, 60)},
        {"fit selection", [&] { Run(ITEM_FIT_SELECTION); }},
        {"normals", [&] { Run(ITEM_NORMALS); }},
        {"long normals", [&] { Slide(Open(ITEM_PREFERENCES, "Preferences"), 2, 8); }},
        {"normals colour", [&] { DropColour(m_desk.Find("Preferences"), 194, 0xFF00FFFF); }},
        {"long axes", [&] { Slide(m_desk.Find("Preferences"), 4, 30); }},
        {"axes", [&] { Run(ITEM_AXES); }},
        {"wire frame", [&] { Run(ITEM_WIRE_FRAME); }},
        {"no smooth groups", [&] { Open(ITEM_SMOOTH_GROUPS, "Select smooth groups"); }},
        {"all smooth groups", [&] { Use(m_desk.Find("Select smooth groups"), 33); }},
        {"fit view", [&] { Run(ITEM_FIT_VIEW); }},
        {"curve", [&] { Open(ITEM_CRASH_TEST, "Sim", View()); }},
        {"curve point", drag(MODE_SELECT_POINT, 20, 20)},
    });
}

TEST_F(cSceneToolPicture, LightSkyAndFog)
{
    Start(CUBE);
    InView(ITEM_CAMERAS);
    t_Window* options = Open(ITEM_VIEW_OPTIONS, "Viewport options", View());
    t_Window* lights = Open(ITEM_LIGHTS, "Lighting options");
    t_Window* sky = Open(ITEM_ENVIRONMENT, "Environment");
    ExpectEachToShow({
        {"no lighting", [&] { Radio(options, 512, LIGHTING_NONE); }},
        {"specular", [&] { Radio(options, 512, LIGHTING_SPECULAR); }},
        {"diffuse", [&] { Radio(options, 512, LIGHTING_DIFFUSE); }},
        {"sun off", [&] { ClickLine(lights, 2, 0); Radio(lights, 1, 1); }},
        {"no light chosen", [&] { ClickLine(lights, 2, -1); }},
        {"shadows", [&] { Use(lights, 16); }},
        {"blurred shadows", [&] { Use(lights, 18); Slide(lights, 21, 8); Use(lights, 16); }},
        {"sky colour", [&] { DropColour(sky, 5, 0xFF3070D0); }},
        {"flat sky", [&] { Radio(sky, 17, BACKGND_FLAT); }},
        {"ground colour", [&] { DropColour(sky, 19, 0xFF506030); }},
        {"no ground", [&] { Radio(sky, 15, 0); }},
        {"shaded sky", [&] { Run(MODE_ROTATE); DragInView(0, -180); Radio(sky, 17, BACKGND_GOURAUD); }},
        {"low colour", [&] { DropColour(sky, 6, 0xFFFFB070); }},
        {"top colour", [&] { DropColour(sky, 4, 0xFF000020); }},
        {"fog", [&] { Slide(sky, 29, 16000); }},
        {"fog colour", [&] { DropColour(sky, 27, 0xFFFFFFFF); }},
    });

    // The fog step left the exponential kind at 16000. After the change of kind fewer than one
    // place in 50 may differ, for example under 2000 of 100,000.
    const T_PICTURE exponential = Shown();
    Radio(sky, 23, 2);
    EXPECT_LT(Differences(exponential, Shown()), exponential.size() / 50) << "a linear fog at the same position looks the same";
    // The slider must show the same 16000 after a rebuild, although the fog is now of the linear
    // kind.
    m_desk.Send(sky, 0, ACT_INTERNAL_REBUILD);
    EXPECT_EQ(SliderOf(Control(sky, 29))->value, 16000);

    Use(lights, 17);
    EXPECT_TRUE(std::filesystem::exists(m_installation.Resource("Textures/Cube/CubeShadowBox0.tex")));
    EXPECT_TRUE(Tool().Edited()->isModified) << "the box is new in the scene";
}

TEST_F(cSceneToolPicture, MaterialsAndMaps)
{
    Start(CUBE);
    InView(ITEM_CAMERAS);
    t_Window *editor = Open(ITEM_MATERIALS, "Material Editor"), *basic = m_desk.Find("Basic Params"), *maps = m_desk.Find("Maps Params");
    Use(editor, 0xAA01, ACT_LMOUSE_DOWN);
    Use(maps, 0xEB02);
    m_desk.Picture("material editor with maps");
    IMoveWindow(editor, 0, 400, true);
    m_desk.Pass();

    const std::string earth = m_installation.EnginePath("System/Resources/Textures/Planets/EarthMap.tex");
    const T_PICTURE   red = Look(Control(editor, 0xAA01)->screen);
    // Opens the file selector of a map, shows the file and confirms it. Without the OK the choice
    // would be only a preview.
    const auto        choose = [&](uint32_t item, const std::string& path)
    {
        Use(maps, item);
        PreviewFile(editor, path);
        Answer(editor, REQUESTER_ITEM_OK);
    };
    // Wire and solid use the same switch, as do map unused and map used, so the second use must
    // visibly change the picture again. Opacity goes to 50 before it is typed as 150, or the
    // opaque step would have nothing to change.
    ExpectEachToShow({
        {"colour", [&] { DropColour(basic, 0xCA01, 0xFFFFE080); }},
        {"ambient red", [&] { Enter(basic, 0xCF00, "120"); }},
        {"hue", [&] { Enter(basic, 0xCF03, "200"); }},
        {"opacity", [&] { Enter(basic, 0xD013, "50"); }},
        {"two-sided", [&] { Use(basic, 0xCB00); }},
        {"opaque", [&] { Enter(basic, 0xD013, "150"); }},
        {"wire", [&] { Use(basic, 0xCB01); }},
        {"solid", [&] { Use(basic, 0xCB01); }},
        {"map", [&] { choose(0x103, earth); }},
        {"painted texels", [&] { Run(MODE_SELECT_TRIANGLE); DragInView(0, 0); }},
        {"coarse format", [&] { Select(maps, 0x104, MODE_RGB_332); }},
        {"map unused", [&] { Use(maps, 0x100); }},
        {"map used", [&] { Use(maps, 0x100); }},
        {"reflexion", [&] { choose(0x153, m_installation.EnginePath("System/Resources/Textures/Paper.tex")); }},
        {"reflexion amount", [&] { Enter(maps, 0x151, "10"); }},
        {"reset", [&] { Use(editor, 0xBB03); }},
        {"self-illumination", [&] { Enter(basic, 0xD012, "100"); }},
    });
    EXPECT_GT(Differences(red, Look(Control(editor, 0xAA01)->screen)), 1000u);
}

TEST_F(cSceneToolPicture, AChosenPictureComesBackWithTheSavedScene)
{
    // The same photo lies once among the textures and once outside them, there with a second dot
    // in its name, so that neither the folder nor the form of the name may be taken for granted.
    for (const char* copy : {"Textures/Photo.jpg", "Photo.v2.jpg"})
        std::filesystem::copy(m_installation.Resource("Interface/Common/Levels/Ridge.jpg"), m_installation.Resource(copy));
    for (const char* file : {"Textures/Photo.jpg", "Photo.v2.jpg", "Textures/Flares/FlareHalo.tex"})
    {
        Start(CUBE);
        t_Window* editor = Open(ITEM_MATERIALS, "Material Editor");
        Use(m_desk.Find("Maps Params"), 0x103);
        PreviewFile(editor, Path(file));
        Answer(editor, REQUESTER_ITEM_OK);
        Select(m_desk.Find("Maps Params"), 0x104, MODE_RGB_332);
        m_desk.Close(editor);
        // The name is copied, because the material goes with its scene when another one is
        // dropped. The lambda below looks it up anew at each call for the same reason.
        const std::string material = FirstOf(Scene()->materials)->name;
        const auto        width = [&] { return Material(material.c_str())->slots[SLOT_DIFFUSE]->width; };
        const uint16_t    chosen = width();

        m_desk.WillChooseFile(Path("Scenes/Copy.vsf"));
        Run(ITEM_SAVE_AS);
        // Another scene in between makes sure that the copy is read from its file and is not still
        // the one in memory.
        m_desk.Drop(m_tool, Path(CUBE));
        m_desk.Drop(m_tool, Path("Scenes/Copy.vsf"));
        EXPECT_EQ(width(), chosen) << file;
        // The widths would also agree if the picture had been missing both times, so it must be
        // wider than 32, too.
        EXPECT_GT(chosen, 32) << file;
        std::filesystem::remove(m_installation.Resource("Scenes/Copy.vsf"));
        // TearDown must not meet the closed window, so m_tool is cleared as the window is handed
        // to Close.
        m_desk.Close(std::exchange(m_tool, nullptr));
    }
}

TEST_F(cSceneToolPicture, AViewThatHasNotChangedIsNotRendered)
{
    Start(ANVIL);
    Run(ITEM_MAXIMISE);
    const T_PICTURE rendered = Shown();
    m_desk.Pass(2);
    m_desk.Picture("four views");

    const uint32_t frame = Scene()->frame;
    EXPECT_EQ(Differences(rendered, Shown()), 0u);
    EXPECT_EQ(Scene()->frame, frame);
    Run(ITEM_ANIMATE);
    m_desk.Pass(2);
    // Once animated, the views are rendered in three passes, one as the item is chosen and two by
    // Pass(2), and the counter goes up once for each view: with four views by 12.
    EXPECT_EQ(Scene()->frame, frame + 3 * VIEWS);
}

// --- Objects

TEST_F(cSceneTool, DragsFollowFrameAndAxis)
{
    // The three flags say along which axes of the world the cube must move, and along the others
    // it must not. A row of zeros means that the drag of (30, 40) leaves it where it was, as with
    // both axes in the view's frame.
    constexpr struct { uint16_t frame, axis; bool x, y, z; } cases[] = {
        {FRAME_VIEW, AXIS_X, 1, 0, 0},   {FRAME_VIEW, AXIS_Z, 0, 0, 1},  {FRAME_VIEW, AXIS_XY, 0, 0, 0}, {FRAME_SCREEN, AXIS_X, 1, 1, 0},
        {FRAME_SCREEN, AXIS_Z, 0, 0, 0}, {FRAME_WORLD, AXIS_Y, 0, 1, 0}, {FRAME_WORLD, AXIS_XY, 1, 1, 0}, {FRAME_LOCAL, AXIS_X, 0, 0, 0}};

    Start(CUBE);
    SelectCube();
    Use(Open(ITEM_PROPERTIES, "Properties"), 33);       // frozen: its vertices must come along
    ASSERT_TRUE(Object("Cube")->objectFlags & OBJ_FROZEN);
    Run(MODE_OBJECT_MOVE);
    for (const auto& each : cases)
    {
        Select(m_tool, ITEM_FRAME, each.frame);
        Run(each.axis);
        const fvector before = Object("Cube")->vertices[0].position;
        DragInView(30, 40);
        const fvector way = Object("Cube")->vertices[0].position - before;
        EXPECT_EQ(std::tuple(fabs(way.x) > 1e-3, fabs(way.y) > 1e-3, fabs(way.z) > 1e-3), std::tuple(each.x, each.y, each.z))
            << each.frame << " " << each.axis;
    }
}

TEST_F(cSceneTool, SelectionWindowAndLevelsOfDetail)
{
    Start(ANVIL);
    Run(ITEM_SELECT_ALL);
    const uint32_t all = Selected();
    t_Window*      select = Open(ITEM_SELECT_WINDOW, "Select Objects");
    Open(ITEM_SUMMARY, "Summary Informations");
    EXPECT_EQ(Selected(), 0u);
    Use(select, 20);

    const auto hasLevels = [](const T_LISTBOX_ENTRY* entry) { return reinterpret_cast<t_object*>(entry->userWord)->objectFlags & OBJ_LOD; };
    int32_t    line = 0;
    // The search has no other end, so the scene must hold an object with levels of detail.
    while (!hasLevels(GetListBoxEntry(Control(select, 2), line)))
        ++line;
    ClickLine(select, 2, line);
    const T_LOD_RECORD* lod = Tool().currentObject->lod;
    t_Window*           properties = Open(ITEM_PROPERTIES, "Properties");
    Use(select, 23);
    EXPECT_EQ(Selected(), all);

    Enter(properties, 17, "12");
    // The entry 12 is stored as 1 / 128 = 0.0078125, a power of two, so the floats can be compared
    // exactly.
    EXPECT_EQ(lod->sizes[1], 1.0f / 128);
    Use(properties, 36);
    ClickLine(properties, 5, 1);
    EXPECT_EQ(lod->current, 1u);

    Run(ITEM_PROPERTIES);
    t_Window* second = m_desk.Find("Properties");
    ASSERT_NE(second, properties);
    EXPECT_STREQ(StringOf(Control(second, 260))->text, "0") << "not that of the forced level";
    ClickLine(second, 5, 0);
    m_desk.Close(properties);
    m_desk.Close(second);
    // The forced level ends with the windows: bias and minimum must be back at 0, or a level
    // chosen for a look would stay with the object.
    EXPECT_EQ(std::pair(lod->bias, lod->minimum), std::pair(0, 0u));
}

TEST_F(cSceneTool, CameraChoiceCanBeTakenBack)
{
    Start(ANVIL);
    const T_VP_CONFIG before = Orbit();
    t_Window*         cameras = Open(ITEM_CAMERAS, "Select Camera", View());
    ClickLine(cameras, 51914, 1);
    EXPECT_EQ(Orbit().viewKind, VIEW_CAMERA);
    Use(cameras, 51916);
    EXPECT_EQ(std::tuple(Orbit().viewKind, Orbit().distance, Orbit().fieldOfView),
              std::tuple(before.viewKind, before.distance, before.fieldOfView));
}

TEST_F(cSceneTool, AChangeOfItsSizeLeavesItBehindAnotherTool)
{
    constexpr T_RPOS smaller = {0, 0, 640, 300};
    Start(CUBE);
    t_Window* notes = m_desk.Start("NoteBook");
    ResizeWindow(m_tool, &smaller);
    m_desk.Pass();
    // The higher priority is in front: the NoteBook was started last and must stay there although
    // the tool behind it changes its size.
    EXPECT_GT(notes->priority, m_tool->priority);
    m_desk.Close(notes);
}

TEST_F(cSceneTool, ThePlaceOnTheGlobe)
{
    Start(CUBE);
    t_Window* position = Open(ITEM_POSITION, "Pos");
    EXPECT_STREQ(StringOf(Control(position, 45))->text, "155.5 ° O");

    IMoveWindow(position, 0, 0, true);
    m_desk.Pass();
    const T_RPOS globe = Control(position, 46)->screen;
    for (const uint16_t action : {ACT_RMOUSE_DOWN, ACT_RMOUSE_UP})
        m_desk.Mouse(action, globe.x + globe.w / 2 - 50, globe.y + globe.h / 2 + 30);
    EXPECT_THAT(StringOf(Control(position, 44))->text, HasSubstr("S"));
    EXPECT_THAT(StringOf(Control(position, 45))->text, HasSubstr("E"));
}

// What else stands there is kept: the sun may have a lens flare from a script of its own.
TEST_F(cSceneTool, WavesAndCollisionFollowTheSavedScene)
{
    // The scene's flare is renamed to Mine, a copy of NewFlare, so that a save which writes the
    // usual name back would be noticed.
    m_installation.Replace("Scripts/Glimmets/Mine.ini", Bytes("Scripts/Glimmets/NewFlare.ini"));
    m_installation.Edit("Scenes/Tarn/World.ini", "NewFlare", "Mine");
    Start("Scenes/Tarn/Tarn.vsf");
    t_Window* waves = Open(ITEM_WIND_WAVES, "Wind and waves");
    // Setting the position changes only the bar; Use tells the tool about it, and from there it
    // reaches WATER in World.ini.
    ScrollBarOf(Control(waves, 80))->position = 90;
    Use(waves, 80);
    Run(ITEM_SAVE);
    EXPECT_LT(Bytes("Scenes/Tarn/Tarn.cdb").size(), 20u) << "the trucks would meet moved objects at their old places";
    const std::string saved = Bytes("Scenes/Tarn/World.ini");
    EXPECT_THAT(saved, HasSubstr("WATER=90"));
    EXPECT_THAT(saved, HasSubstr("LENS_FLARE=Mine,LowSun"));
    EXPECT_FALSE(std::filesystem::exists(m_installation.Resource("Textures/Tarn/Tarn_WaterBump.tex"))) << "each save would leave one more";
}

TEST_F(cSceneTool, TakesAModelAsAScene)
{
    std::filesystem::copy(m_installation.Resource(CUBE), m_installation.Resource("Scenes/Crate.3ds"));
    Start(nullptr);
    EXPECT_FALSE(MayDropFile(m_tool, Path("Scenes/Notes.txt")));
    EXPECT_TRUE(MayDropFile(m_tool, Path("Scenes/Crate.3ds")));
    m_desk.Drop(m_tool, Path("Scenes/Crate.3ds"));
    ASSERT_TRUE(Scene());
    EXPECT_STREQ(Scene()->name, "Crate");
}

// --- Nothing is lost, and nothing points into a scene that is gone

TEST_F(cSceneTool, SaveAsksAndReportsAndSaveAsMakesACopy)
{
    Start(CUBE);
    const std::string bytes = Bytes(ANVIL), light = FirstOf(Scene()->lights)->name;
    SelectCube();
    Run(MODE_OBJECT_MOVE);
    DragInView(200, 0);
    fvector moved, loaded;
    GetObjectWorldPos(Object("Cube"), &moved);
    Open(ITEM_MATERIALS, "Material Editor");
    DropColour(m_desk.Find("Basic Params"), 0xCA01, 0xFFFF0000);
    Enter(m_desk.Find("Basic Params"), 0xD014, "20");

    // Anvil exists, so the tool asks before it overwrites. Enter takes the default answer, and the
    // bytes of the file must stay the same.
    m_desk.WillChooseFile(Path(ANVIL));
    m_desk.WillAnswer([&](t_Window*) { m_desk.Picture("save question"); m_desk.Key(KEY_ENTER); });
    Run(ITEM_SAVE_AS);
    EXPECT_EQ(Bytes(ANVIL), bytes) << "the default is no";

    // A path that goes on below a file can't be created, which makes the save fail.
    m_desk.WillChooseFile(Path(CUBE) + "\\Impossible");
    Run(ITEM_SAVE_AS);
    EXPECT_THAT(m_desk.BoxText(), HasSubstr("could not be saved"));
    Answer(m_tool, REQUESTER_ITEM_OK);

    // The name has no extension, and the drop below asks for Copy.vsf: the save must have added
    // it.
    m_desk.WillChooseFile(Path("Scenes/Copy"));
    Run(ITEM_SAVE_AS);
    m_desk.Drop(View(), Path("Scenes/Copy.vsf"));
    ASSERT_STREQ(Scene()->name, "Copy");
    EXPECT_EQ(Material("CubeGround")->packedDiffuse, 0xFFFF0000);
    EXPECT_EQ(Material("CubeGround")->zBias, 16);
    GetObjectWorldPos(Object("Cube"), &loaded);
    EXPECT_LT(FDist(&moved, &loaded), 0.01f);
    EXPECT_EQ(FirstOf(Scene()->lights)->name, light);

    // What the file has no place for costs all that the writer of scenes doesn't know.
    Tool().Edited()->hasNewObjects = true;
    m_desk.WillAnswer(REQUESTER_ITEM_OK);
    Run(ITEM_SAVE);
    Run(ITEM_REOPEN);
    // The lights were not written, so the reopened scene has one called Front Light in place of
    // its own.
    EXPECT_STREQ(FirstOf(Scene()->lights)->name, "Front Light");
}

TEST_F(cSceneTool, AChangedMaterialIsSavedWithoutHarmToTheRest)
{
    Start(ANVIL);
    const auto contents = [&]
    {
        T_SCENE_INFO info = {};
        GetSceneInfo(Scene(), &info);
        return std::tuple(info.objects, info.lights, info.contexts, info.materials, info.faces);
    };
    const auto        before = contents();
    const std::string bytes = Bytes(ANVIL), material = FirstOf(Scene()->materials)->name;
    Open(ITEM_MATERIALS, "Material Editor");
    DropColour(m_desk.Find("Basic Params"), 0xCA01, 0xFF204060);
    Run(ITEM_SAVE);
    EXPECT_NE(Bytes(ANVIL), bytes);

    Run(ITEM_REOPEN);
    EXPECT_EQ(contents(), before);
    EXPECT_EQ(Material(material.c_str())->packedDiffuse, 0xFF204060);
}

// What was read or saved last is written again, and a loss is told as with the file there.
TEST_F(cSceneTool, ASceneWhoseFileIsGoneIsSavedWhole)
{
    Start(CUBE);
    const std::string light = FirstOf(Scene()->lights)->name;
    Open(ITEM_MATERIALS, "Material Editor");
    DropColour(m_desk.Find("Basic Params"), 0xCA01, 0xFF204060);
    for (int save = 0; save < 2; ++save)
    {
        ASSERT_TRUE(RemoveFile(Path(CUBE).c_str()));
        Run(ITEM_SAVE);
    }
    Run(ITEM_REOPEN);
    EXPECT_EQ(FirstOf(Scene()->lights)->name, light);
    EXPECT_EQ(Material("CubeGround")->packedDiffuse, 0xFF204060);

    ASSERT_TRUE(RemoveFile(Path(CUBE).c_str()));
    Tool().Edited()->hasNewObjects = true;
    // Enter takes the default, which is not to save. AnswersLeft shows that the question came at
    // all, and the missing file that nothing was written.
    m_desk.WillAnswer([&](t_Window*) { EXPECT_THAT(m_desk.BoxText(), HasSubstr("will hold only")); m_desk.Key(KEY_ENTER); });
    Run(ITEM_SAVE);
    EXPECT_EQ(m_desk.AnswersLeft(), 0u);
    EXPECT_FALSE(FileExists(Path(CUBE).c_str()));
}

TEST_F(cSceneTool, SavedGeometryIsWholeHoweverItWasShown)
{
    Start(ANVIL);
    const auto faces = [&]
    {
        T_SCENE_INFO info = {};
        GetSceneInfo(Scene(), &info);
        return info.faces;
    };
    const auto saveAs = [&](const char* file)
    {
        // The mark brings up the warning about lights and cameras that the answer below expects.
        // It is set anew for both saves.
        Tool().Edited()->hasNewObjects = true;
        m_desk.WillChooseFile(Path(file));
        m_desk.WillAnswer([](t_Window* box)
        {
            EXPECT_THAT(cToolDesk::BoxText(), HasSubstr("lights, cameras")) << "they would be missing in the new file";
            SendWindowMessage(box, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
        });
        Run(ITEM_SAVE_AS);
        EXPECT_EQ(m_desk.AnswersLeft(), 0u);
    };

    saveAs("Scenes/Near.vsf");
    // The second save happens with the materials as wire frames and from another distance, where
    // objects may show a different level of detail. Neither may cost the file any faces.
    for (T_MATERIAL* material : Scene()->materials)
    {
        material->mode |= VT_WIRE_FRAME;
        UpdateMaterialInScene(Scene(), material, UPDATE_PARAMETERS);
    }
    Orbit().distance = 500.0f;
    InView(ITEM_TOP_VIEW);
    saveAs("Scenes/Far.vsf");

    m_desk.Drop(m_tool, Path("Scenes/Near.vsf"));
    const uint32_t whole = faces();
    m_desk.Drop(m_tool, Path("Scenes/Far.vsf"));
    // Without this, two files without a single face would count as equal, too.
    EXPECT_GT(whole, 0u);
    EXPECT_EQ(faces(), whole);
}

TEST_F(cSceneTool, AFileThatIsNoSceneCostsNoWork)
{
    Start(CUBE);
    SelectCube();
    const t_scene* cube = Scene();
    // The extension is right and only the contents are wrong, so the name alone gives no reason to
    // refuse the file.
    std::filesystem::copy(m_installation.Resource("Scripts/Interface.ini"), m_installation.Resource("Scenes/Text.vsf"));
    m_desk.Drop(m_tool, Path("Scenes/Text.vsf"));
    EXPECT_THAT(m_desk.BoxText(), HasSubstr("can't be opened"));
    EXPECT_EQ(Scene(), cube);
    EXPECT_EQ(Selected(), 1u);
}

TEST_F(cSceneTool, PreviewsLeaveTheSceneAsItWas)
{
    Start(CUBE);
    SelectCube();
    const t_scene* cube = Scene();
    const auto     diffuse = [&] { return Material("CubeGround")->packedDiffuse; };
    const uint32_t grey = diffuse();
    t_Window *     editor = Open(ITEM_MATERIALS, "Material Editor"), *sky = Open(ITEM_ENVIRONMENT, "Environment");
    Open(0xBB00, "Get Material", editor);
    Open(ITEM_PROPERTIES, "Properties");
    Use(sky, 5);
    Use(m_desk.Find("Basic Params"), 0xCA01);
    PreviewColour(editor, 0xFF00FF00);
    const uint32_t chosen = diffuse();
    EXPECT_NE(chosen, grey);

    // The colour has changed the scene, so opening asks first. ABORT goes on without saving;
    // CANCEL would stop the item.
    m_desk.WillAnswer(REQUESTER_ITEM_ABORT);
    Run(ITEM_OPEN);
    const auto isFitted = [&] { return Orbit().viewKind == VIEW_USER && Orbit().distance < 10 * Scene()->root.radius; };
    PreviewFile(m_tool, Path("Scenes/Titles/Vehicule_title.vsf"));
    EXPECT_TRUE(isFitted()) << "it has no camera to look through";
    for (const char* scene : {ANVIL, "Scripts/Interface.ini", ANVIL})
        PreviewFile(m_tool, Path(scene));
    // Both belonged to the scene that is out of sight now and must have closed.
    EXPECT_FALSE(Selector(editor) || m_desk.Find("Properties"));
    // While the file selector is open, neither these items nor the drop may replace the scene: it
    // stays the previewed Anvil.
    for (const uint32_t item : {ITEM_SAVE, ITEM_RESET, ITEM_REOPEN, ITEM_CREATE_GRID, ITEM_OPEN})
        Run(item);
    m_desk.Drop(m_tool, Path(CUBE));
    EXPECT_STREQ(Scene()->name, "Anvil");

    Answer(m_tool, REQUESTER_ITEM_CANCEL);
    ASSERT_EQ(Scene(), cube);
    EXPECT_EQ(Selected(), 1u);
    EXPECT_EQ(diffuse(), chosen);
    EXPECT_EQ(Orbit().viewKind, VIEW_CAMERA);

    m_desk.WillAnswer(REQUESTER_ITEM_ABORT);
    Run(ITEM_OPEN);
    PreviewFile(m_tool, Path(ANVIL));
    const t_scene* previewed = Scene();
    Answer(m_tool, REQUESTER_ITEM_OK);
    // OK takes over the previewed scene itself, so the pointer stays the same.
    EXPECT_EQ(Scene(), previewed);

    Run(ITEM_OPEN);
    PreviewFile(m_tool, Path(CUBE));        // the tool closes with two scenes
}

TEST_F(cSceneTool, AsksBeforeItGivesUpAChangedScene)
{
    Start(CUBE);
    Run(MODE_OBJECT_MOVE);
    DragInView(100, 0);
    EXPECT_FALSE(Tool().Edited()->isModified) << "nothing was selected";
    SelectCube();
    Run(MODE_OBJECT_MOVE);
    DragInView(100, 0);
    const t_scene* cube = Scene();
    // CANCEL must leave the very same scene for each item that would replace it. AnswersLeft at 0
    // proves that the question was asked.
    for (const uint32_t item : {ITEM_RESET, ITEM_OPEN, ITEM_REOPEN, ITEM_CREATE_GRID})
    {
        m_desk.WillAnswer(REQUESTER_ITEM_CANCEL);
        Run(item);
        EXPECT_EQ(m_desk.AnswersLeft(), 0u) << "item " << item;
        EXPECT_EQ(Scene(), cube) << "item " << item;
    }
    m_desk.WillAnswer(REQUESTER_ITEM_ABORT);
    Run(ITEM_RESET);
    EXPECT_EQ(Scene(), nullptr);
}

TEST_F(cSceneTool, AColourIsAChangeUnlessItIsTakenBack)
{
    Start(CUBE);
    t_Window*  editor = Open(ITEM_MATERIALS, "Material Editor");
    const auto preview = [&](uint32_t colour)
    {
        Use(m_desk.Find("Basic Params"), 0xCA01);
        PreviewColour(editor, colour);
    };
    preview(0xFF00FF00);
    Answer(editor, REQUESTER_ITEM_CANCEL);
    EXPECT_FALSE(Tool().Edited()->isModified);
    preview(0xFF00FF00);
    m_desk.Close(Selector(editor));
    EXPECT_TRUE(Tool().Edited()->isModified) << "its close button keeps the colour";

    // With the mark cleared, only the open preview of the new colour can make the tool ask when it
    // closes.
    Tool().Edited()->isModified = false;
    preview(0xFF0000FF);
    m_desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    m_desk.Close(m_tool);
    EXPECT_EQ(m_desk.AnswersLeft(), 0u) << "the tool asks about it";
}

TEST_F(cSceneTool, EveryControlSurvivesEveryChangeOfScene)
{
    Start(ANVIL);
    // The first reset leaves no scene, so the fourth round works the controls with nothing behind
    // them.
    for (const uint32_t change : {ITEM_REOPEN, ITEM_CREATE_GRID, ITEM_RESET, ITEM_RESET})
    {
        Run(ITEM_SELECT_INVERT);
        Tool().currentObject = Scene() ? FirstOf<t_object>(Scene()->root.subResources) : nullptr;
        for (const uint32_t item : {ITEM_MATERIALS, ITEM_SELECT_WINDOW, ITEM_LIGHTS, ITEM_ENVIRONMENT, ITEM_SMOOTH_GROUPS, ITEM_POSITION,
                                    ITEM_CRASH_TEST, ITEM_PREFERENCES, ITEM_SUMMARY, ITEM_PROPERTIES, ITEM_FIT_ALL, ITEM_FIT_SELECTION,
                                    ITEM_WIND_WAVES})
            Run(item);
        const std::function<void(t_Window*)> useAll = [&](t_Window* window)
        {
            for (t_gadget* gadget : LiveNodesOf<t_gadget>(window->gadgets->gadgets))
            {
                // These buttons would close their window in the middle of the walk through its
                // gadgets.
                const bool closes = gadget->gadgetType == GADGET_TYPE_BUTTON
                                 && std::set<std::string>{"Select", "Cancel", "OK"}.contains(gadget->name);
                if (!closes && !(gadget->flags & (GADGET_FLAGS_DISABLED | GADGET_FLAGS_PASSIVE))
                    && gadget->gadgetType != GADGET_TYPE_RADIOBUTTON)
                    SendWindowMessage(window, gadget->itemCode, ACT_LMOUSE_UP, gadget);
            }
            for (t_Window* child : LiveNodesOf<t_Window>(window->children))
                if (!RequesterOf(child))
                    useAll(child);
        };
        m_desk.InPass([&]
        {
            // Using the gadgets can open and close windows of the tool, so the children are first
            // copied to a vector and the list isn't walked while it changes.
            std::vector<t_Window*> windows;
            for (t_Window* child : m_tool->children)
                windows.push_back(child);
            std::ranges::for_each(windows, useAll);
        });
        m_desk.Pass();
        // An answer is prepared only when a question will come; one left over would be given to a
        // later question.
        if (Tool().Edited() && Tool().Edited()->isModified)
            m_desk.WillAnswer(REQUESTER_ITEM_ABORT);
        Run(change);
    }
    // After the last reset the windows that need a scene are gone, while the material editor
    // stays.
    EXPECT_FALSE(m_desk.Find("Environment") || m_desk.Find("Sim") || m_desk.Find("Pos"));
    EXPECT_TRUE(m_desk.Find("Material Editor"));
}

// In the largest font, which is chosen while they are open, and in a tool that is narrower than its line of buttons.
TEST_F(cSceneTool, NoWindowIsTooSmallForItsTexts)
{
    Start(ANVIL);
    Run(ITEM_SELECT_INVERT);
    for (const uint32_t item : {ITEM_MATERIALS, ITEM_SELECT_WINDOW, ITEM_LIGHTS, ITEM_ENVIRONMENT, ITEM_POSITION, ITEM_PREFERENCES, ITEM_SUMMARY,
                                ITEM_WIND_WAVES})
        Run(item);
    // The windows opened so far must adapt to the new font while open; the three opened below
    // start with it.
    ChangeFont(_IntBase.prefs.gadgetFont, "Sans12");
    SendFontChangedMessage(_IntBase.displayHandlers);
    for (const uint32_t item : {ITEM_SMOOTH_GROUPS, ITEM_CRASH_TEST, ITEM_PROPERTIES})
        Run(item);
    for (const int16_t width : {1000, 480, 360})
    {
        const T_RPOS place = {0, 0, width, 700};
        ResizeWindow(m_tool, &place);
        m_desk.Pass();
        m_desk.Picture("Dovrik " + std::to_string(width));
        EXPECT_EQ(ClashesIn(m_tool), "") << width;
    }
    // The font belongs to the shared preferences and would stay for the tests that follow.
    ChangeFont(_IntBase.prefs.gadgetFont, DEFAULT_FONT);
}

TEST_F(cSceneTool, TheTextureSelectorServesItsOwnMaterial)
{
    Start(ANVIL);
    t_Window*   editor = Open(ITEM_MATERIALS, "Material Editor");
    T_MATERIAL* first = FirstOf(Scene()->materials);
    T_TEXTURE * own = first->slots[SLOT_DIFFUSE], *others = NextOf(first)->slots[SLOT_DIFFUSE];
    // The selector is opened for the first material, and then the editor is turned to another one.
    // Previews must still go to the first.
    Use(m_desk.Find("Maps Params"), 0x103);
    Use(editor, 0xAA01, ACT_LMOUSE_DOWN);
    // The last file doesn't exist, and the slot must keep the picture before it.
    for (const char* file : {"Textures/Trucks/TruckFlame.tex", "Textures/Flares/FlareHalo.tex", "Textures/Missing.tex"})
        PreviewFile(editor, Path(file));
    EXPECT_STREQ(first->slots[SLOT_DIFFUSE]->name, "FlareHalo");

    m_desk.Close(editor);
    // Closing the editor without an OK gives the old texture back, the same object as before, so
    // it must have stayed alive during the previews.
    EXPECT_EQ(first->slots[SLOT_DIFFUSE], own);
    EXPECT_EQ(NextOf(first)->slots[SLOT_DIFFUSE], others);
}

TEST_F(cSceneTool, ComesBackAsItWasLeft)
{
    Start(CUBE);
    InView(ITEM_CAMERAS);
    Run(MODE_FIELD);
    Run(ITEM_WIRE_FRAME);
    const std::string standard = Tool().config.scenesFolder;
    // With the drive in front the path has 203 characters, too many for the stored setup. It must
    // be dropped whole and not cut off.
    Tool().config.scenesFolder = "C:\\" + std::string(200, 'x');
    for (const uint32_t item : {ITEM_MATERIALS, ITEM_LIGHTS, ITEM_ENVIRONMENT})
        Run(item);
    m_desk.Close(m_tool);

    Start(nullptr);
    EXPECT_EQ(CountListEntries(&FindRecentFileType(Tool().State(), 1)->files), 1u) << "the scene that it was started with";
    EXPECT_EQ(Tool().config.mode, MODE_FIELD);
    EXPECT_TRUE(Tool().HasFlag(WORLD_WIRE_FRAME));
    EXPECT_EQ(Orbit().viewKind, VIEW_USER) << "there is no camera without a scene";
    EXPECT_EQ(Tool().config.scenesFolder, standard) << "half a path is none";
    EXPECT_TRUE(m_desk.Find("Material Editor") && m_desk.Find("Lighting options") && !m_desk.Find("Environment"));
    m_desk.Close(m_tool);

    T_TOOL_SETUP* setup = LoadToolSetup("Dovrik1", 0);
    ASSERT_EQ(setup->configSize, 1176u);
    // Filled with 0xFF, the stored mode is no valid one, and the tool must fall back to
    // MODE_ROTATE. The setup is released only after Start, so that the tool meets this copy and
    // not one read again from the disk.
    memset(setup->config, 0xFF, setup->configSize);
    Start(nullptr);
    RemoveResource(setup);
    m_desk.Drop(m_tool, Path(CUBE));
    EXPECT_EQ(Tool().config.mode, MODE_ROTATE);
}
