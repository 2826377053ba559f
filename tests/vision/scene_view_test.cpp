// The gadget that shows a scene, moved by the mouse.
#include <gtest/gtest.h>

#include "support/interface.h"
#include "support/sample_scene.h"
#include "vuzivov/matrix.h"

namespace
{
// The middle of the gadget's 320 by 240 pixels, counted from its upper left corner.
constexpr int32_t CENTRE_X = 160, CENTRE_Y = 120;

// Opens a real window with one scene gadget in it, whose camera looks at a red box from a distance
// of 20. The tests send mouse and key input, let Pass handle and draw it, and then read the
// camera, the viewport's settings or the pixels on the screen.
class cSceneViewTest : public testing::Test, protected cInterface
{
protected:
    cSceneViewTest() : cInterface(INSTALLATION_FOLDER, DisplayBackend::Card, "640x480x32")
    {
        InitVision(1);
        InitParticules();
        m_sample = new cSampleScene;
        m_red = m_sample->AddMaterial("Red", 0xFFFF0000);
        m_box = m_sample->AddBox("Box", m_red, {0, 0, 1}, {1, 1, 1});
        m_window = NewWindow("Scenes", {.rect = {100, 50, 340, 300}, .flags = WF_TITLE | WF_BORDER});

        T_SCENE_VIEW view = {.scene = m_sample->scene};
        m_gadget = NewGadget(NewGadgetHandler(m_window), "",
                             {.x = 4, .y = 4, .type = GADGET_TYPE_SCENE, .base_height = 240, .base_width = 320, .type_data = &view});
        m_config = SceneViewOf(m_gadget)->viewport->config;
        m_config->centre = {0, 0, 1};
        m_config->distance = 20.0f;
        Pass();
    }

    ~cSceneViewTest() override
    {
        // The window goes first and a pass lets the closing take effect, because its gadget shows
        // the sample scene; the scene in turn must go before the engine parts that it was made
        // with.
        CloseWindow(m_window);
        Pass();
        delete m_sample;
        KillParticules();
        KillVision();
    }

    // The pass after the movement lets the gadget see it while the button is still held. With dx
    // and dy at 0 this is a plain click.
    void Drag(uint16_t down, uint16_t up, int32_t dx, int32_t dy)
    {
        const int32_t x = m_gadget->screen.x + CENTRE_X, y = m_gadget->screen.y + CENTRE_Y;
        Mouse(down, x, y);
        MoveMouse(x + dx, y + dy);
        Pass();
        Mouse(up, x, y);
        Pass();
    }

    fvector Eye() const { return PositionOf(SceneViewOf(m_gadget)->viewport->context.camera.matrix); }

    // Where a point appears, from the middle of the view.
    fvector Where(const fvector& point) const
    {
        T_VERTICE at = {.position = point};
        // The projection below works with the active context, so the gadget's own must be set
        // first.
        SetActive3DContext(&SceneViewOf(m_gadget)->viewport->context);
        VRotTransPers(&at);
        return {at.screenX - static_cast<float>(m_gadget->screen.x + CENTRE_X),
                at.screenY - static_cast<float>(m_gadget->screen.y + CENTRE_Y), 0};
    }

    uint32_t PixelInTheMiddle() const { return ReadPixel(m_gadget->screen.x + CENTRE_X, m_gadget->screen.y + CENTRE_Y) & 0xFFFFFF; }

    cSampleScene* m_sample;
    T_MATERIAL*   m_red;
    t_object*     m_box;
    t_Window*     m_window;
    t_gadget*     m_gadget;
    T_VP_CONFIG*  m_config;
};
}

TEST_F(cSceneViewTest, DraggedScenesFollowThePointerAndDraggedEyesLookWhereItGoes)
{
    struct T_CASE
    {
        const char* name;
        uint32_t    mode;
        uint16_t    down, up;
        float       direction;      // of what is in front
    };
    const T_CASE cases[] = {
        {"orbit", SCENE_VIEW_ORBIT, ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, 1.0f},
        {"pan", SCENE_VIEW_ORBIT, ACT_MMOUSE_DOWN, ACT_MMOUSE_UP, 1.0f},
        {"turn", SCENE_VIEW_TURN, ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, -1.0f},
    };
    for (const T_CASE& each : cases)
    {
        SCOPED_TRACE(each.name);
        SceneViewOf(m_gadget)->mode = each.mode;
        const fvector eye = Eye();
        // Orbiting turns around the centre, which therefore stays in the middle of the view. A
        // point at 0.8 of the way lies in front of it and shows the movement.
        const fvector point = eye + (m_config->centre - eye) * 0.8f;
        Drag(each.down, each.up, 20, 10);
        // The drag goes 20 to the right and 10 down. With direction 1 the point must follow it;
        // with -1 it must go left and up, as the eye itself turns to where the pointer goes.
        EXPECT_GT(each.direction * Where(point).x, 1.0f);
        EXPECT_GT(each.direction * Where(point).y, 0.5f);
        // Orbit and pan move the eye, turning leaves it in its place.
        EXPECT_EQ(std::hypot(Eye().x - eye.x, Eye().y - eye.y, Eye().z - eye.z) > 0.01f, each.direction > 0.0f);
    }
}

TEST_F(cSceneViewTest, RightDragAndWheelChangeTheDistance)
{
    Drag(ACT_RMOUSE_DOWN, ACT_RMOUSE_UP, 0, 100);
    // 100 pixels downwards make half as much again: 20 becomes 30.
    EXPECT_FLOAT_EQ(m_config->distance, 30.0f);
    const int32_t x = m_gadget->screen.x + 5, y = m_gadget->screen.y + 5;
    Mouse(ACT_WHEEL_DOWN, x, y);
    // One step of the wheel adds a tenth, so 30 becomes 33.
    EXPECT_FLOAT_EQ(m_config->distance, 33.0f);
    for (int i = 0; i < 20; ++i)
        Mouse(ACT_WHEEL_UP, x, y);
    // Twenty steps of about a tenth would end below 5, so the distance is held at a lower limit,
    // here 10.
    EXPECT_FLOAT_EQ(m_config->distance, 10.0f);
}

TEST_F(cSceneViewTest, RightClickOpensTheMenuOfModesAndRightDragDoesNot)
{
    t_Menu menu = {};
    m_gadget->contextMenu = InitContextMenu(&menu, "Camera");
    // The item codes are the modes themselves, by which the menu can tick the one that is set.
    t_Menu* orbit = AddMenuItem(m_gadget->contextMenu, "Orbit", {.itemCode = SCENE_VIEW_ORBIT});
    t_Menu* turn = AddMenuItem(m_gadget->contextMenu, "Turn", {.itemCode = SCENE_VIEW_TURN});
    SceneViewOf(m_gadget)->mode = SCENE_VIEW_TURN;

    // Ten pixels of movement make it a change of distance, so the release must not open the menu.
    Drag(ACT_RMOUSE_DOWN, ACT_RMOUSE_UP, 0, 10);
    EXPECT_FALSE(CurrentScreen()->menuBoxHandler->flags & MENU_BOX_OPEN);
    Drag(ACT_RMOUSE_DOWN, ACT_RMOUSE_UP, 0, 0);
    EXPECT_TRUE(CurrentScreen()->menuBoxHandler->flags & MENU_BOX_OPEN);
    EXPECT_TRUE(turn->flags & MENU_CHECKED);
    EXPECT_FALSE(orbit->flags & MENU_CHECKED);
    LooseAllContext();
    Pass();
}

TEST_F(cSceneViewTest, LettersOfAnotherAlphabetReachTheWindowAsCommands)
{
    // Static, as the window's callback is a lambda without captures.
    static std::vector<uint32_t> commands;
    commands.clear();
    m_window->mask |= IDCMP_KEY;
    m_window->message = [](t_Window*, uint32_t item, uint32_t message, void*)
    {
        if (message == ACT_KEY)
            commands.push_back(item);
        return uint32_t{0};
    };
    SetCurrentGadget(m_window, m_gadget);
    // The character 0x80 is no ASCII letter; the window is to get the key, 'h', so that shortcuts
    // work with other alphabets too.
    PostKeyMessage(0x80, QUALIFIER_KEYBOARD | QUALIFIER_DOWN | QUALIFIER_CHARACTER | QUALIFIER_LAST_BYTE, 'h');
    Pass();
    EXPECT_EQ(commands, std::vector<uint32_t>{'h'});
}

TEST_F(cSceneViewTest, AnObjectIsShownAloneOnce)
{
    // Larger and around the same centre, so it hides m_box: the middle turns green only if Other
    // is left out.
    m_sample->AddBox("Other", m_red, {0, 0, 1}, {2, 2, 2});
    T_MATERIAL* green = m_sample->AddMaterial("Green", 0xFF00FF00);
    Pass();
    const uint32_t before = PixelInTheMiddle();
    SceneViewOf(m_gadget)->object = m_box;
    SceneViewOf(m_gadget)->material = green;
    Pass();
    const uint32_t alone = PixelInTheMiddle();
    // Nothing is reset by hand here. The object is shown alone in one pass, and the next one must
    // draw the whole scene again.
    Pass();
    EXPECT_GT(before & 0xFF0000, 0u);
    EXPECT_EQ(before & 0x00FF00, 0u);
    EXPECT_EQ(alone & 0xFF0000, 0u);
    EXPECT_GT(alone & 0x00FF00, 0u);
    EXPECT_EQ(PixelInTheMiddle(), before);
    // The green was for the drawing alone; the table has its own material back.
    EXPECT_EQ(static_cast<t_vt*>(m_box->vertexTables->head)->material, m_red);

    // A view without a scene shows it, too.
    SceneViewOf(m_gadget)->scene = nullptr;
    Pass();
    // With neither scene nor object the view is black, so the red that follows comes from the
    // object.
    EXPECT_EQ(PixelInTheMiddle(), 0u);
    SceneViewOf(m_gadget)->object = m_box;
    Pass();
    EXPECT_GT(PixelInTheMiddle() & 0xFF0000, 0u);
}

TEST_F(cSceneViewTest, AnotherMaterialLeavesTheTextureWhereItWas)
{
    T_MATERIAL* squares = m_sample->AddMaterial("Squares", 0xFFFFFFFF,
                                                {{SLOT_DIFFUSE, MakeCheckerTexture("Squares", 8, 2, 0xFFFFFFFF, 0xFF000000)}});
    t_object*   box = m_sample->AddBox("Crate", squares, {0, 0, 1}, {1, 1, 1});
    const auto* table = FirstOf(*box->vertexTables);
    // Kept from before the drawing and compared exactly below, as even mapping that is worked out
    // anew and nearly equal would be a change to the object.
    const float u = table->vertices[2].uv[0][0], v = table->vertices[2].uv[0][1];
    SceneViewOf(m_gadget)->object = box;
    SceneViewOf(m_gadget)->material = GetDefaultMaterial();
    Pass();
    EXPECT_EQ(table->material, squares);
    EXPECT_EQ(table->vertices[2].uv[0][0], u);
    EXPECT_EQ(table->vertices[2].uv[0][1], v);
}

TEST_F(cSceneViewTest, ViewsOverTheEdgeOfTheScreenAreCutNotSqueezed)
{
    const uint32_t red = PixelInTheMiddle();
    // The left edge goes to -150, but the middle of the gadget is 160 further right and so still
    // on the screen, where its pixel can be read.
    const T_RPOS   overTheEdge = {-150, 50, 340, 300};
    ResizeWindow(m_window, &overTheEdge);
    Pass(2);
    ASSERT_LT(m_gadget->screen.x, 0);
    // A picture squeezed into the visible part would have its middle further to the right, and the
    // box with it.
    EXPECT_EQ(PixelInTheMiddle(), red);
}
