#include "dashboard.h"

#include <cmath>
#include <numbers>

#include "shapes.h"
#include "texture_writer.h"

constexpr float    PI = std::numbers::pi_v<float>;
constexpr float    SWEEP = 135;             // degrees of the needle to both sides of the top
constexpr int      HIGHEST_RPM = 26;        // hundreds: the last mark of the dial
constexpr uint32_t GLYPHS = 10;

namespace
{
struct T_AREA
{
    float left, bottom, right, top;
};

// Later layers lie before the earlier ones.
T_MODEL_MESH MakePane(const T_AREA& area, int layer)
{
    const float y = -0.01f * static_cast<float>(layer);
    return MakePlate({area.left, y, area.bottom}, {area.right, y, area.bottom}, {area.right, y, area.top}, {area.left, y, area.top});
}

class cDashboard
{
public:
    cDashboard()
    {
        m_dial = AddPicture("DashDial", "DashDial");
        m_panels = AddPicture("DashPanels", "DashPanels");
        for (uint32_t glyph = 0; glyph < GLYPHS; ++glyph)
            m_glyphs[glyph] = AddPicture("Num" + std::to_string(glyph), "DashNum" + std::to_string(glyph));
        m_scene.AddMaterial({.name = "Num" + std::to_string(GLYPHS), .transparency = 100});     // a blank
        m_red = m_scene.AddMaterial({.name = "DashRed", .ambient = 0xFF3018, .diffuse = 0});
        m_blue = m_scene.AddMaterial({.name = "DashBlue", .ambient = 0x30A0FF, .diffuse = 0});
    }

    T_MODEL_SCENE Make()
    {
        m_scene.AddObject("DB_Dashboard01").mesh.Add(MakePane({0.98f, -0.96f, 1.74f, -0.20f}, 0), m_dial);
        AddNeedle();
        AddDigits("Speed", "SPEED", 3, {1.25f, -0.84f, 1.47f, -0.70f});
        AddPanel("GearPanel", {0.74f, -0.90f, 0.94f, -0.70f}, 3);
        AddGear({0.80f, -0.88f, 0.88f, -0.75f});
        AddBoost();

        AddPanel("PlacePanel", {-1.72f, 0.74f, -1.32f, 0.94f}, 0);
        AddDigits("Place", "Position", 2, {-1.69f, 0.755f, -1.56f, 0.88f}, "FV_OFFSET=1\n");
        AddDigits("Trucks", "NbCars", 2, {-1.48f, 0.755f, -1.35f, 0.88f});
        AddPanel("LapPanel", {-1.26f, 0.74f, -0.86f, 0.94f}, 1);
        AddDigits("Lap", "Lap", 2, {-1.23f, 0.755f, -1.10f, 0.88f});
        AddDigits("Laps", "NbLaps", 2, {-1.02f, 0.755f, -0.89f, 0.88f});
        AddPanel("TimePanel", {1.12f, 0.74f, 1.72f, 0.94f}, 2);
        AddTime();

        // Far away, so that lines stay parallel.
        constexpr float distance = 50;
        m_scene.cameras = {{.name = "Dashboard", .position = {0, -distance, 0}, .target = {0, 0, 0}, .fieldOfView = 2 * std::atan(1 / distance) * 180 / PI}};
        return m_scene;
    }

private:
    uint16_t AddPicture(const std::string& name, const std::string& picture)
    {
        return m_scene.AddMaterial({.name = name, .ambient = 0xFFFFFF, .diffuse = 0, .transparency = 1, .maps = {{SLOT_DIFFUSE, "Dash\\" + picture, 1, 0}}});
    }

    void AddPanel(const char* name, const T_AREA& area, int row)
    {
        constexpr float rows = 4;
        T_MODEL_MESH    pane = MakePane(area, 0);
        for (T_MODEL_VERTEX& vertex : pane.vertices)
            vertex.v = (vertex.v + static_cast<float>(row)) / rows;
        m_scene.AddObject(name).mesh.Add(pane, m_panels);
    }

    // The places count from the right. Each begins with the glyph of its own number: so the game tells them apart.
    void AddDigits(const char* name, const std::string& source, int places, const T_AREA& area, const std::string& more = "")
    {
        T_MODEL_OBJECT& digits = m_scene.AddObject(name);
        const float     width = (area.right - area.left) / static_cast<float>(places);
        for (int place = 0; place < places; ++place)
        {
            const float right = area.right - static_cast<float>(place) * width;
            digits.mesh.Add(MakePane({right - width, area.bottom, right, area.top}, 1), m_glyphs[place]);
        }
        digits.properties = "[FOLLOW_VAL]\nFV_DATA=" + source + "\nFV_TYPE=DIGIT\n" + more;
    }

    // Reverse, neutral and the gears forward.
    void AddGear(const T_AREA& area)
    {
        constexpr int forward = 6;
        const uint16_t reverse = AddPicture("Gear0", "DashGearR");
        AddPicture("Gear1", "DashGearN");
        for (int gear = 1; gear <= forward; ++gear)
            AddPicture("Gear" + std::to_string(gear + 1), "DashNum" + std::to_string(gear));
        T_MODEL_OBJECT& object = m_scene.AddObject("Gear");
        object.mesh.Add(MakePane(area, 1), reverse);
        object.properties = "[FOLLOW_VAL]\nFV_DATA=GEAR\nFV_TYPE=MATERIAL_ANIM\n";
    }

    // Minutes, seconds and thousandths, with room for the marks between them.
    void AddTime()
    {
        constexpr float width = 0.065f, gap = 0.04f, bottom = 0.755f, top = 0.88f;
        T_MODEL_OBJECT& time = m_scene.AddObject("Time");
        float           right = 1.66f;
        for (int place = 0; place < 6; ++place)
        {
            right -= place == 3 || place == 5 ? gap : 0;
            time.mesh.Add(MakePane({right - width, bottom, right, top}, 1), m_glyphs[place]);
            right -= width;
        }
        time.properties = "[FOLLOW_VAL]\nFV_DATA=LapTime\nFV_TYPE=TIME\nFV_DISPLAY_LEADING_ZERO=1\n";
    }

    void AddNeedle()
    {
        constexpr float length = 0.31f, tail = 0.05f, half = 0.009f;
        T_MODEL_OBJECT& needle = m_scene.AddObject("Needle");
        needle.mesh.Add(MakeCylinder(0.022f, 0.002f, 16), m_red, At({}, 90));
        needle.mesh.Add(MakePlate({-half, 0, -tail}, {half, 0, -tail}, {half / 3, 0, length}, {-half / 3, 0, length}), m_red);
        needle.placement = At({1.36f, -0.02f, -0.58f});
        const std::string sweep = std::to_string(static_cast<int>(SWEEP));
        needle.properties = "[FOLLOW_VAL]\nFV_DATA=RPM\nFV_TYPE=ROT\nFV_AXIS=Y\nFV_MIN_ANGLE=-" + sweep + "\nFV_MAX_ANGLE=" + sweep + "\n";
    }

    void AddBoost()
    {
        constexpr float width = 0.2f;
        T_MODEL_OBJECT& boost = m_scene.AddObject("Boost");
        boost.mesh.Add(MakePane({0, 0, width, 0.025f}, 0), m_blue);
        boost.placement = At({0.74f, -0.02f, -0.94f});
        boost.properties = "[FOLLOW_VAL]\nFV_DATA=BOOST_LEFT\nFV_TYPE=SCALE\nFV_AXIS=X\nFV_MIN=0\nFV_MAX=1\n";
    }

    T_MODEL_SCENE m_scene;
    uint16_t      m_dial, m_panels, m_red, m_blue;
    uint16_t      m_glyphs[GLYPHS];
};

const T_FCOLOUR GLASS = {0.03f, 0.035f, 0.045f, 0.72f};

cPainting PaintDial()
{
    cPainting dial(512, 512);
    dial.Paint([](const T_SPOT& spot)
    {
        const float x = spot.u * 2 - 1, y = 1 - spot.v * 2, distance = std::hypot(x, y), degrees = std::atan2(x, y) * 180 / PI;
        const float rpm = (degrees + SWEEP) / (2 * SWEEP) * HIGHEST_RPM;
        const float mark = std::fabs(rpm - std::round(rpm)) * 2 * SWEEP / HIGHEST_RPM * PI / 180 * distance;
        const bool  isOnScale = rpm > -0.2f && rpm < HIGHEST_RPM + 0.2f, isLong = static_cast<int>(std::round(rpm)) % 5 == 0;
        T_FCOLOUR   colour = GLASS;
        if (isOnScale)
        {
            colour = Mix(colour, Colour(0xE03020), 0.9f * Band(0.90f, 0.95f, 0.006f, distance) * (rpm > 23 ? 1.0f : 0.0f));
            colour = Mix(colour, Colour(0xF2F2F2), Band(isLong ? 0.78f : 0.85f, 0.95f, 0.006f, distance) * Ramp(isLong ? 0.016f : 0.011f, 0.006f, mark));
        }
        colour = Mix(colour, Colour(0xC8CCD0), Band(0.962f, 0.985f, 0.006f, distance));
        colour.a *= Ramp(1.0f, 0.985f, distance);
        return colour;
    });
    for (int rpm = 0; rpm <= HIGHEST_RPM; rpm += 5)
    {
        const float angle = (static_cast<float>(rpm) / HIGHEST_RPM * 2 - 1) * SWEEP * PI / 180;
        dial.Write(std::to_string(rpm), {.x = 0.5f + 0.325f * std::sin(angle), .y = 0.5f - 0.325f * std::cos(angle), .height = 0.05f, .colour = 0xF2F2F2});
    }
    dial.Write("rpm x 100", {.x = 0.5f, .y = 0.33f, .height = 0.026f, .colour = 0xA0A4A8});
    dial.Write("km/h", {.x = 0.5f, .y = 0.89f, .height = 0.03f, .colour = 0xA0A4A8});
    return dial;
}

cPainting PaintPanels()
{
    cPainting panels(512, 1024);
    panels.Paint([](const T_SPOT& spot)
    {
        const float v = std::fmod(spot.v * 4, 1.0f), edge = std::min({spot.u * 2, 2 - spot.u * 2, v, 1 - v});
        T_FCOLOUR   colour = Mix(GLASS, Colour(0xE03020), v < 0.07f ? 0.9f : 0.0f);
        colour.a *= Ramp(0.0f, 0.015f, edge);
        return colour;
    });
    const auto write = [&panels](const char* text, float x, int row, float down, float height, uint32_t colour, float stretch = 1)
    { panels.Write(text, {.x = x, .y = 0.25f * static_cast<float>(row) + down, .height = height, .colour = colour, .stretch = stretch}); };
    constexpr uint32_t quiet = 0xC0C4C8, bright = 0xFFFFFF;
    write("PLACE", 0.5f, 0, 0.047f, 0.026f, quiet);
    write("LAP", 0.5f, 1, 0.047f, 0.026f, quiet);
    write("/", 0.5f, 0, 0.15f, 0.12f, quiet);
    write("/", 0.5f, 1, 0.15f, 0.12f, quiet);
    write("TIME", 0.5f, 2, 0.047f, 0.026f, quiet, 0.67f);
    write(":", 0.28f, 2, 0.15f, 0.09f, bright, 0.67f);
    write(".", 0.542f, 2, 0.15f, 0.09f, bright, 0.67f);
    write("GEAR", 0.5f, 3, 0.047f, 0.026f, quiet, 2);
    return panels;
}
}

T_MODEL_SCENE MakeDashboard()
{
    return cDashboard().Make();
}

void PaintDashboard(const cTextureWriter& textures)
{
    textures.Write("DashDial", PaintDial());
    textures.Write("DashPanels", PaintPanels());
    const auto paintGlyph = [&textures](const std::string& text, const std::string& name)
    {
        cPainting glyph(64, 128);
        glyph.Paint([](const T_SPOT&) { return T_FCOLOUR{1, 1, 1, 0}; });
        glyph.Write(text, {.height = 0.62f, .stretch = 1.05f});
        textures.Write(name, glyph);
    };
    for (uint32_t glyph = 0; glyph < GLYPHS; ++glyph)
        paintGlyph(std::to_string(glyph), "DashNum" + std::to_string(glyph));
    paintGlyph("R", "DashGearR");
    paintGlyph("N", "DashGearN");
}
