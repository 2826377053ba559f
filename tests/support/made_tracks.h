// Tracks made by hand, through a scene as a level has it.
#pragma once

#include <filesystem>
#include <numbers>

#include "host/files/files.h"
#include "support/made_scene.h"
#include "vehicles/track/track_scene.h"

// A line drawn as one drives it, with a vertex every so many metres. It begins towards +y.
class cLine
{
public:
    explicit cLine(fvector start = {}, float spacing = 6) : vertices{start}, m_spacing(spacing) {}

    // In degrees to the right, spread evenly over the vertices.
    cLine& Bend(int segments, float degrees)
    {
        for (int i = 0; i < segments; ++i)
        {
            m_heading += degrees / static_cast<float>(segments) * std::numbers::pi_v<float> / 180;
            vertices.push_back(vertices.back() + fvector{std::sin(m_heading), std::cos(m_heading), 0} * m_spacing);
        }
        return *this;
    }

    cLine& Straight(int segments) { return Bend(segments, 0); }

    std::vector<fvector> vertices;

private:
    float m_spacing;
    float m_heading = 0;
};

// 160 points and 960 m, clockwise: the half turns lie at the points 25 to 54 and 105 to 134.
inline cLine Oval(fvector start = {})
{
    return cLine(start).Straight(25).Bend(30, 180).Straight(50).Bend(30, 180).Straight(25);
}

// Leaves the oval's second straight at point 60 and is back at point 100, 20 m further out in between.
inline cLine Bypass(fvector start = {})
{
    const fvector from = Oval(start).vertices[60];
    cLine         line(from);
    for (int i = 1; i <= 40; ++i)
        line.vertices.push_back(from + fvector{10 - 10 * std::cos(static_cast<float>(i) * std::numbers::pi_v<float> / 20), -6.0f * i, 0});
    return line;
}

// Needs the engine's base. Its track file lies in a folder of the test's, which starts empty.
class cMadeTracks
{
public:
    cMadeTracks()
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        m_scene.scene.path = Keep(ToEnginePath(folder.c_str()));
    }

    ~cMadeTracks() { FreeTracks(&table); }

    t_object* AddPath(const char* name, const cLine& line, const std::string& properties = "")
    {
        t_object* path = m_scene.Add(name, {line.vertices});
        path->properties = Keep("[TRACK]\nNAME=" + std::string(name) + "\n" + properties);
        return path;
    }

    t_object* AddChild(t_object* path, const char* name, const std::vector<fvector>& vertices, const fvector& origin = {})
    {
        t_object* child = m_scene.Add(name, {vertices}, path);
        PositionOf(child->relativeMatrix) = origin;
        return child;
    }

    void AddSection(t_object* path, const char* name, const fvector& centre, const fvector& half, const std::string& properties)
    {
        AddChild(path, name, BoxMesh(half).vertices, centre)->properties = Keep("[SECTION]\n" + properties);
    }

    bool Build(bool onlyFromFile = false) { return InitWorldTracks(&m_scene.scene, &table, 1, onlyFromFile); }

    T_TRACK*      Track(uint32_t index = 0) const { return &TracksOf(&table)[index]; }
    T_TRACK_INFO& Point(uint32_t index, uint32_t track = 0) const { return PointsOf(Track(track))[index]; }

    const std::filesystem::path folder = std::filesystem::current_path() / "made_tracks";
    T_TABLE_OF<T_TRACK>         table = {};

private:
    STRING Keep(const std::string& text)
    {
        std::string& kept = m_texts.emplace_back(text);
        return {kept.data(), static_cast<uint32_t>(kept.size() + 1)};
    }

    cTestScene              m_scene{"Test.vsf"};
    std::deque<std::string> m_texts;
};
