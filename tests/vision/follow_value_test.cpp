// Objects that follow live numbers, as their properties ask for it.
#include "picasso/texture/bank.h"
#include "vision_context.h"

// Ties live numbers to objects and materials through lines of property text, then changes the
// numbers and checks what turned, hid or changed colour. Bind gives an object its lines and has
// them pick a source from m_group by name; a test then writes m_speed, m_count or m_time, and
// Refresh carries the value over to what is bound. The sources point straight at these members, so
// a new value needs no hand-over, but it shows only after a refresh. The digit tests add a display
// of three places to the same fixture.
class cFollowTest : public cVisionTest
{
protected:
    cFollowTest()
    {
        InitFollowValueList(&m_group, m_scene, "Dash");
        T_FOLLOW_VALUE* speed = AddSource("SPEED", FOLLOW_FLOAT, &m_speed, 0, 200);
        speed->offset = 0;
        AddSource("COUNT", FOLLOW_U32, &m_count, 0, 0);
        AddSource("LAMPS", FOLLOW_BITS, &m_count, 0, 6);
        m_object = AddBox("Needle", {1, 2, 3});
        // These are globals that another test leaves at 3, so each test has to start from a known
        // camera and mode.
        CurrentCameraIndex = CurrentGameMode = CurrentGameSubMode = 0;
    }
    // Runs while m_speed and m_count still exist, so the sources are gone before the numbers they
    // point at.
    ~cFollowTest() override { EmptyList(&m_group.sources, 0); }

    T_FOLLOW_VALUE* AddSource(const char* name, uint16_t type, const void* data, float low, float high)
    {
        T_FOLLOW_VALUE* source = NewFollowValue(&m_group.sources, name);
        source->dataType = type;
        source->data = data;
        source->naturalLow = low;
        source->naturalHigh = high;
        return source;
    }

    // The last source that the object's lines bound.
    T_FOLLOW_VALUE* Bind(t_object* object, const std::string& lines)
    {
        const std::string text = "[FOLLOW_VAL]\n" + lines;
        // The size includes the closing zero of the text.
        SetObjectUserProperties(m_scene, object, text.c_str(), static_cast<uint32_t>(text.size() + 1));
        t_object* holder = AddBox("Holder", {0, 0, 0});         // so that no other object is read again
        AttachObject(holder, object);
        BindFollowValues(&holder->subResources, &m_group);
        // The object has to be back under the root before the holder is removed, so that the
        // removal concerns the holder alone.
        AttachObject(&m_scene->root, object);
        RemoveResource(holder);
        return m_group.current;
    }

    void Refresh()
    {
        // Copies made for further objects stand in the same list, so they are refreshed as well.
        for (T_FOLLOW_VALUE* source : m_group.sources)
            RefreshFollowValue(source);
    }

    bool IsShown() const { return !(m_object->objectFlags & OBJ_HIDDEN); }

    T_FOLLOW_VALUE_LIST m_group;
    t_object*           m_object;
    float               m_speed = 0;
    uint32_t            m_count = 0;
};

TEST_F(cFollowTest, NeedlesTurnMoveAndGrow)
{
    // FV_MIN_VAL is a share of the natural range: 0.5 of 0 to 200 makes the needle start at 100.
    // At 150 it is half way to 200, which is 90 of the 180 degrees. The name Speed finds SPEED, so
    // case does not matter.
    Bind(m_object, "FV_DATA Speed\nFV_TYPE ROT\nFV_AXIS y\nFV_MIN_ANGLE 0\nFV_MAX_ANGLE 180\nFV_MIN_VAL 0.5\n");
    m_speed = 150;
    Refresh();
    const FMATRIX& matrix = m_object->relativeMatrix;
    EXPECT_NEAR(std::fabs(matrix.m[2]), 1, 1e-5f) << "a quarter turn half way from 100 to 200";
    EXPECT_THAT(PositionOf(matrix), IsNear(fvector{1, 2, 3}, 1e-6f));

    t_object* bar = AddBox("Bar", {1, 2, 3});
    Bind(bar, "FV_DATA SPEED\nFV_TYPE POS\nFV_AXIS Z\nFV_MIN_POS -1\nFV_MAX_POS 1\n");
    Bind(AddBox("Column", {0, 0, 0}), "FV_DATA SPEED\nFV_AXIS Z\nFV_TYPE SCALE\nFV_MAX 4\nFV_AXIS Q\n");
    // The bar moves around its modelled height of 3: speed 0 gives -1 and so 2, 100 gives 0 and so
    // 3. Speeds of -50 and 900 are held to the ends of the range, 2 and 4. Each refresh starts
    // from the modelled place, otherwise the offsets would add up from pass to pass.
    for (const auto& [speed, height] : {std::pair{-50.0f, 2.0f}, {0.0f, 2.0f}, {100.0f, 3.0f}, {900.0f, 4.0f}})
    {
        m_speed = speed;
        Refresh();
        EXPECT_THAT(PositionOf(bar->relativeMatrix), IsNear(fvector{1, 2, height}, 1e-5f));
    }
    const auto* column = static_cast<const t_object*>(FindNode(m_scene->root.subResources.head, "Column"));
    // The last pass ran at 900, held to the top of the range, so the scale is FV_MAX. It still
    // lies along z, since the unknown axis Q leaves the earlier choice alone.
    EXPECT_FLOAT_EQ(column->relativeMatrix.m[10], 4);
    // The fixture's three sources and one copy each for Bar and Column; the needle came first and
    // took SPEED itself. Removing the bindings leaves the three.
    EXPECT_EQ(CountListEntries(&m_group.sources), 5u) << "each further object has a copy of the source";
    RemoveFollowValues(&m_group);
    EXPECT_EQ(CountListEntries(&m_group.sources), 3u);
}

TEST_F(cFollowTest, LampsBlinkAndHide)
{
    T_FOLLOW_VALUE* source = Bind(m_object, "FV_DATA COUNT\nFV_TYPE BLINK\nFV_MAX 10\n");
    struct T_CASE { uint32_t value; bool isShown; };
    // FV_MAX is the period here: of 10 counts the object is shown up to 5 and hidden from 6 to 9,
    // and 10 starts the next round. A count of 0 is the exception and hides it.
    for (const T_CASE& each : {T_CASE{0, false}, {1, true}, {5, true}, {6, false}, {9, false}, {10, true}})
    {
        m_count = each.value;
        Refresh();
        EXPECT_EQ(IsShown(), each.isShown) << each.value;
    }
    // With a period below 1 the object stays shown at 7, which a period of 10 would hide.
    source->outputMax = 0.5f;
    m_count = 7;
    Refresh();
    EXPECT_TRUE(IsShown());

    Bind(m_object, "FV_DATA LAMPS\nFV_TYPE SHOW\nFV_MIN 10\nFV_MAX 20\n");
    source->apply = nullptr;
    // The results fit a mask of 6, the high end given to LAMPS: 7 has both of its bits, 5 lacks
    // one. They are 1 and 0 although the lines ask for 10 to 20, so the output range does not
    // apply to bits.
    for (const uint32_t lamps : {7u, 5u})
    {
        m_count = lamps;
        EXPECT_EQ(EvaluateFollowValue(m_group.current), lamps == 7 ? 1 : 0);
    }
}

TEST_F(cFollowTest, GameModesAndCamerasExclude)
{
    Bind(m_object, "FV_DATA SPEED\nFV_TYPE ROT\nFV_EXCLUDE_CAMERA PILOT 5\nFV_EXCLUDE_GAME_SUBMODE DEMO\nFV_EXCLUDE_GAME_MODE 44\n");
    struct T_CASE { uint32_t camera, mode, subMode; bool isShown; };
    // Camera 2 is hidden by the word PILOT and camera 5 by its number. Mode 12 is hidden although
    // the line says 44: the two share bits, while 3 and 44 share none. Shown cases follow hidden
    // ones, so a refresh has to lift the flag again as well as set it.
    for (const T_CASE& each : {T_CASE{0, 0, 0, true}, {2, 0, 0, false}, {5, 0, 0, false}, {3, 0, 1, true}, {3, 0, 11, false},
                               {3, 12, 0, false}, {3, 3, 3, true}})
    {
        CurrentCameraIndex = each.camera;
        CurrentGameMode = each.mode;
        CurrentGameSubMode = each.subMode;
        Refresh();
        EXPECT_EQ(IsShown(), each.isShown) << each.camera << " " << each.mode << " " << each.subMode;
    }
}

TEST_F(cFollowTest, MistakesAreReportedAndPassedOver)
{
    // An unknown source yields null and not the source bound before, so callers must be ready for
    // it.
    EXPECT_EQ(Bind(m_object, "FV_DATA NOTHING\nFV_TYPE ROT\nFV_MAX 3\n"), nullptr);
    T_FOLLOW_VALUE* source = Bind(m_object, "FV_DATA SPEED\nFV_MATERIAL None\nFV_TYPE SING\nFV_BASE 5\nFV_LOW_COLOR 0xFF0000\n");
    EXPECT_EQ(source->apply, nullptr);
    // The FV_MAX 3 that followed the unknown name has not slipped into SPEED.
    EXPECT_EQ(source->outputMax, 1);
    EXPECT_EQ(cExecScope::boxes.size(), 3u);
    // The list of boxes is static, so it has to be emptied for the last check to speak of the last
    // binding alone.
    cExecScope::boxes.clear();
    m_group.report = false;
    Bind(m_object, "FV_DATA NOTHING\n");
    EXPECT_TRUE(cExecScope::boxes.empty());
}

TEST_F(cFollowTest, MaterialsFollow)
{
    T_MATERIAL* lamp = m_sample->AddMaterial("Lamp", 0xFF808080);
    // The hue runs over the whole speed range: 0 is red and 240, reached at 200, is blue. A second
    // source drives the opacity of the same material, and neither may disturb the other.
    Bind(m_object, "FV_DATA SPEED\nFV_TYPE COLOR\nFV_MATERIAL Lamp\nFV_MIN_HUE 0\nFV_MAX_HUE 240\n");
    Bind(AddBox("Fader", {0, 0, 0}), "FV_DATA SPEED\nFV_MATERIAL Lamp\nFV_TYPE OPACITY\nFV_MAX 300\n");
    m_speed = 200;
    Refresh();
    EXPECT_FLOAT_EQ(lamp->ambient.b, 1);
    EXPECT_FLOAT_EQ(lamp->ambient.r, 0);
    // FV_MAX 300 is more than an opacity can hold, so it ends at 255 and does not wrap round to
    // 44.
    EXPECT_EQ(lamp->opacity, 255);
    m_speed = 0;
    Refresh();
    EXPECT_FLOAT_EQ(lamp->ambient.r, 1);
    EXPECT_EQ(lamp->opacity, 0);

    // A bank made from an empty description; nothing is asserted after it, the refresh only has to
    // come back.
    const T_TEXTURE_BANK_INIT none = {};
    lamp->bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, "Frames", &none, RES_OWN_NAME));
    Bind(AddBox("Screen", {0, 0, 0}), "FV_DATA SPEED\nFV_MATERIAL Lamp\nFV_TYPE TEXTURE_ANIM\n");
    Refresh();
}

// --- Digits

class cDigitTest : public cFollowTest
{
protected:
    // Three places named Digit1 to Digit3, glyphs from 0 to 9 and a blank.
    cDigitTest()
    {
        // Number 10 is the blank, which Shown writes as "_".
        for (int glyph = 0; glyph <= 10; ++glyph)
            m_sample->AddMaterial(("Digit" + std::to_string(glyph)).c_str(), 0xFFFFFFFF);
        // Replaces the needle of the base fixture. The material a table starts with tells its
        // place, Digit1 being the lowest; from then on the material is exchanged for the glyph to
        // show.
        m_object = m_sample->AddBox("Display", Glyph(1), {0, 0, 0}, {1, 1, 1});
        for (const int place : {2, 3})
        {
            const T_VT_INIT init = {.format = VT_TRIANGLE, .material = Glyph(place), .hardwareOnly = true};
            CreateVertexTable(m_scene, m_object, &init);
        }
        AddSource("TIME", FOLLOW_S32, &m_time, 0, 0);
    }

    T_MATERIAL* Glyph(int number)
    {
        return static_cast<T_MATERIAL*>(FindNode(m_scene->materials.head, ("Digit" + std::to_string(number)).c_str()));
    }

    // Highest digit first, "_" for a blank.
    std::string Shown()
    {
        Refresh();
        std::string digits;
        for (const t_vt* table : *m_object->vertexTables)
        {
            const std::string glyph = std::string(table->material->name).substr(5);
            // The lowest place comes first in the list, so each further glyph goes in front.
            digits = (glyph == "10" ? "_" : glyph) + digits;
        }
        return digits;
    }

    int32_t m_time = 0;
};

TEST_F(cDigitTest, NumbersStandWhereTheyShould)
{
    struct T_CASE { const char* lines; int32_t value; const char* shown; };
    // Digits beyond the three places are cut off at the top, so 1234 shows as 234. Without leading
    // zeros a plain 0 is blank throughout, just as a negative number is. In base 2 the value 5 is
    // 4 + 1 and reads 101.
    constexpr T_CASE cases[] = {
        {"", 7, "__7"}, {"", 470, "470"}, {"", 0, "___"}, {"", 1234, "234"}, {"", -5, "___"},
        {"FV_ALIGN_LEFT 1\n", 7, "7__"}, {"FV_ALIGN_LEFT 1\n", 42, "42_"}, {"FV_DISPLAY_LEADING_ZERO 1\n", 7, "007"},
        {"FV_BASE 2\nFV_DISPLAY_LEADING_ZERO 1\n", 5, "101"}, {"FV_BASE 0\n", 5, "111"}};
    for (const T_CASE& each : cases)
    {
        SCOPED_TRACE(each.lines);
        m_time = each.value;
        T_FOLLOW_VALUE* source = Bind(m_object, std::string("FV_DATA TIME\nFV_TYPE DIGIT\n") + each.lines);
        const std::string shown = Shown();
        EXPECT_EQ(shown, each.shown) << each.value;
        // No source of an earlier case may still hold the display when the next case binds it.
        source->object = nullptr;
        RemoveFollowValues(&m_group);
        AddSource("TIME", FOLLOW_S32, &m_time, 0, 0);
    }
}

TEST_F(cDigitTest, TimesCountSixtySeconds)
{
    Bind(m_object, "FV_DATA TIME\nFV_TYPE TIME\nFV_DISPLAY_LEADING_ZERO 1\n");
    // Three places hold just the lowest three digits: 75250 is 60000 and 15250 more, of which 250
    // is left to see.
    for (const auto& [time, shown] : {std::pair{59999, "999"}, {60000, "000"}, {75250, "250"}})
    {
        m_time = time;
        EXPECT_EQ(Shown(), shown);
    }
}

TEST_F(cDigitTest, ColoursTellLowFromHigh)
{
    Bind(m_object, "FV_DATA TIME\nFV_TYPE DIGIT\nFV_LOW_COLOR 0xFFFF0000\nFV_HIGH_COLOR 0xFF0000FF\nFV_LOW_VALUE 50\n");
    m_time = 49;
    Shown();
    // Glyph 4 is on display both times, as the tens of 49 and the units of 54, so one material
    // shows both colours: red below the limit of 50, blue above it. The colour belongs to the
    // glyph's material and not to a place on the display.
    EXPECT_FLOAT_EQ(Glyph(4)->ambient.r, 1);
    EXPECT_FLOAT_EQ(Glyph(4)->diffuse.g, 0);
    m_time = 54;
    Shown();
    EXPECT_FLOAT_EQ(Glyph(4)->ambient.b, 1);
    EXPECT_FLOAT_EQ(Glyph(4)->ambient.r, 0);
}
