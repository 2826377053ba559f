#include "dashboard.h"

#include <cmath>

#include "dials.h"
#include "shapes.h"
#include "texture_writer.h"

constexpr uint32_t GLYPHS = 10;
constexpr uint32_t LANGUAGES = 5, RUSSIAN = 3;      // as in "system.ini"
constexpr fvector  MIDDLE = {1.385f, 0, -0.61f};    // of the dial
constexpr float    RADIUS = 0.335f;

namespace
{
// From the dial's middle, in its radii.
struct T_AREA
{
    float left, bottom, right, top;
};

// Later layers lie before the earlier ones.
T_MODEL_MESH MakePane(const T_AREA& area, int layer)
{
    const auto at = [layer](float x, float z) { return MIDDLE + fvector{x * RADIUS, -0.01f * static_cast<float>(layer), z * RADIUS}; };
    return MakePlate(at(area.left, area.bottom), at(area.right, area.bottom), at(area.right, area.top), at(area.left, area.top));
}

class cDashboard
{
public:
    T_MODEL_SCENE Make(bool hasJets)
    {
        m_scene.AddObject("DB_Dashboard01").mesh.Add(MakePane({-1, -1, 1, 1}, 0), AddPicture("DashDial", "DashDial"));
        AddNeedle();
        AddSpeed();
        AddUnit("Kmh", 0);
        AddUnit("Mph", 50);
        AddGear();
        if (hasJets)
            AddBoost();
        return m_scene;
    }

private:
    uint16_t AddPicture(const std::string& name, const std::string& picture, uint32_t colour = 0xFFFFFF)
    {
        return m_scene.AddMaterial({.name = name, .ambient = colour, .diffuse = 0, .transparency = 1,
                                    .maps = {{SLOT_DIFFUSE, "Dash\\" + picture, 1, 0}}});
    }

    // The places count from the right. Each begins with the glyph of its own number: so the game tells them apart.
    void AddSpeed()
    {
        constexpr int   places = 3;
        constexpr float width = 0.33f, bottom = -0.24f, top = 0.40f;
        T_MODEL_OBJECT& speed = m_scene.AddObject("Speed");
        for (uint32_t glyph = 0; glyph < GLYPHS; ++glyph)
        {
            const uint16_t material = AddPicture("Num" + std::to_string(glyph), "DashNum" + std::to_string(glyph));
            const float    right = width * (places / 2.0f - static_cast<float>(glyph));
            if (glyph < places)
                speed.mesh.Add(MakePane({right - width, bottom, right, top}, 1), material);
        }
        speed.properties = "[FOLLOW_VAL]\nFV_DATA=SPEED\nFV_TYPE=DIGIT\nFV_DISPLAY_LEADING_ZERO=1\n";
    }

    // The speed's unit in each language, shown while the value "KMH_MPH" stands at this percentage of its range.
    void AddUnit(const std::string& name, int percent)
    {
        const auto addWord = [this, name](uint32_t language)
        {
            return AddPicture(name + std::to_string(language), "Dash" + name + (language == RUSSIAN ? "Russian" : ""), 0xA9B0BA);
        };
        T_MODEL_OBJECT& unit = m_scene.AddObject(name);
        unit.mesh.Add(MakePane({-0.28f, -0.39f, 0.28f, -0.11f}, 2), addWord(0));
        for (uint32_t language = 1; language < LANGUAGES; ++language)
            addWord(language);
        unit.properties = "[FOLLOW_VAL]\nFV_DATA=KMH_MPH\nFV_TYPE=SHOW\nFV_VALUE=" + std::to_string(percent) +
                          "\nFV_DATA=LANGUAGE\nFV_TYPE=MATERIAL_ANIM\n";
    }

    // Reverse, neutral and the gears forward.
    void AddGear()
    {
        constexpr int      forward = 8;
        constexpr uint32_t amber = 0xFFC233;
        const uint16_t     reverse = AddPicture("Gear0", "DashGearR", amber);
        AddPicture("Gear1", "DashGearN", amber);
        for (int gear = 1; gear <= forward; ++gear)
            AddPicture("Gear" + std::to_string(gear + 1), "DashNum" + std::to_string(gear), amber);
        T_MODEL_OBJECT& object = m_scene.AddObject("Gear");
        object.mesh.Add(MakePane({-0.125f, -0.83f, 0.125f, -0.35f}, 1), reverse);
        object.properties = "[FOLLOW_VAL]\nFV_DATA=GEAR\nFV_TYPE=MATERIAL_ANIM\n";
    }

    // The needle reaches in no further than the numbers: the middle is the speed's.
    void AddNeedle()
    {
        T_MODEL_OBJECT& needle = m_scene.AddObject("Needle");
        needle.mesh.Add(MakeNeedle(0.56f * RADIUS, 0.98f * RADIUS, 0.075f * RADIUS), AddPicture("DashNeedle", "DashNeedle", 0xFF5A14));
        needle.placement = At(MIDDLE + fvector{0, -0.03f, 0});
        needle.properties = NeedleProperties(REV_COUNTER);
    }

    // How much longer the jets can burn: the bar is full while they are cold, and gone from where they boil.
    void AddBoost()
    {
        constexpr float width = 0.56f * RADIUS, height = 0.04f * RADIUS;
        T_MODEL_OBJECT& boost = m_scene.AddObject("Boost");
        boost.mesh.Add(MakePlate({0, 0, 0}, {width, 0, 0}, {width, 0, height}, {0, 0, height}),
                       m_scene.AddMaterial({.name = "DashBlue", .ambient = 0x30A0FF, .diffuse = 0}));
        boost.placement = At(MIDDLE + fvector{-width / 2, -0.02f, -0.88f * RADIUS});
        boost.properties = "[FOLLOW_VAL]\nFV_DATA=WATER_TEMP\nFV_TYPE=SCALE\nFV_AXIS=X\nFV_MIN_VAL=0.154\nFV_MAX_VAL=0.769\nFV_MIN=1\nFV_MAX=0\n";
    }

    T_MODEL_SCENE m_scene;
};

// White, and all but clear: one that is wholly clear around its shapes would be cut out along hard edges.
cPainting ClearPainting(uint32_t width, uint32_t height)
{
    cPainting painting(width, height);
    painting.Paint([](const T_SPOT&) { return T_FCOLOUR{1, 1, 1, 1.4f / 255}; });
    return painting;
}

// A box with round corners; its place and half sizes are parts of the picture's width.
cPainting& PaintBox(cPainting& painting, float x, float y, float halfWidth, float halfHeight, float opacity = 1)
{
    constexpr float corner = 0.04f, soft = 0.008f;
    const float     aspect = static_cast<float>(painting.Height()) / static_cast<float>(painting.Width());
    return painting.Paint([=](const T_SPOT& spot)
    {
        const float outside = std::hypot(std::max(std::fabs(spot.u - x) - halfWidth + corner, 0.0f),
                                         std::max(std::fabs(spot.v * aspect - y) - halfHeight + corner, 0.0f));
        return T_FCOLOUR{1, 1, 1, std::max(spot.below.a, opacity * Ramp(corner + soft, corner - soft, outside))};
    });
}
}

T_MODEL_SCENE MakeDashboard(bool hasJets)
{
    return cDashboard().Make(hasJets);
}

void PaintDashboard(const cTextureWriter& textures)
{
    constexpr T_FCOLOUR glass = {0.047f, 0.059f, 0.078f, 0.72f};
    textures.Write("DashDial", PaintDial(REV_COUNTER, glass));
    textures.Write("DashNeedle", ClearPainting(32, 128).Paint([](const T_SPOT& spot)
    {
        return T_FCOLOUR{1, 1, 1, Band(0.35f, 0.65f, 0.15f, spot.u) * Ramp(1.0f, 0.6f, spot.v)};
    }));
    const auto paintGlyph = [&textures](const std::string& text, const std::string& name)
    { textures.Write(name, ClearPainting(64, 128).Write(text, {.height = 0.58f, .stretch = 0.85f, .slant = 0.12f})); };
    for (uint32_t glyph = 0; glyph < GLYPHS; ++glyph)
        paintGlyph(std::to_string(glyph), "DashNum" + std::to_string(glyph));
    paintGlyph("R", "DashGearR");
    paintGlyph("N", "DashGearN");
    for (const auto& [name, word] : {std::pair{"Kmh", "km/h"}, {"KmhRussian", "км/ч"}, {"Mph", "mph"}, {"MphRussian", "миль/ч"}})
        textures.Write(std::string("Dash") + name, ClearPainting(128, 64).Write(word, {.height = 0.36f}));
}

// A lamp; then a truck from above in parts: frame with cab, motor, and the wheels by their slots.
std::vector<cPainting> PaintHudPictures()
{
    std::vector<cPainting> pictures(7, ClearPainting(128, 256));
    pictures[0] = ClearPainting(128, 128).Paint([](const T_SPOT& spot)
    {
        const float distance = std::hypot(spot.u * 2 - 1, spot.v * 2 - 1), light = 1.0f - 0.3f * Ramp(0.2f, 0.8f, distance);
        return T_FCOLOUR{light, light, light,
                         Ramp(0.82f, 0.78f, distance) + 0.25f * Ramp(0.78f, 0.82f, distance) * Ramp(1.0f, 0.8f, distance)};
    });
    PaintBox(PaintBox(PaintBox(pictures[1], 0.5f, 0.44f, 0.21f, 0.28f), 0.5f, 1.5f, 0.17f, 0.34f, 0.6f), 0.5f, 1.52f, 0.1f, 0.1f);
    PaintBox(pictures[2], 0.5f, 0.94f, 0.14f, 0.17f);
    for (int slot = 0; slot < 4; ++slot)
        PaintBox(pictures[3 + slot], slot % 2 == 0 ? 0.17f : 0.83f, slot < 2 ? 0.55f : 1.52f, 0.075f, 0.19f);
    return pictures;
}
