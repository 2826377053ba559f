// Everything that the builders make can be loaded by the engine, and it has nothing to complain about.
#include <gtest/gtest.h>

#include <fstream>
#include <map>

#include "exec/core/log.h"
#include "installation.h"
#include "support/engine.h"

namespace
{
std::vector<std::string> s_messages;            // that the engine logged at levels 0 and 1

// A level has its collision data beside it and is loaded as the game does; other scenes are vehicles and stages.
t_scene* OpenScene(const std::filesystem::path& file)
{
    const cResourceFolder half(HalfOf(file).c_str());
    const bool            isLevel = std::filesystem::exists(std::filesystem::path(file).replace_extension(".cdb"));
    return OpenResourceAs<t_scene>(&_VisionBase.scenes, ToEnginePath(file.c_str()).c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL,
                                   isLevel ? SCENE_LOAD_LEVEL : SCENE_LOAD_VEHICLE);
}

void LoadEverything()
{
    const std::pair<const char*, t_List*> kinds[] = {{".tex", &_PicassoBase->textures}, {".bnk", &_PicassoBase->textureBanks}};
    for (const auto& [extension, list] : kinds)
    {
        for (const auto& file : FindFiles(extension))
        {
            T_RESOURCE* resource = OpenResource(list, ToEnginePath(file.c_str()).c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_ACTIVATE);
            ASSERT_TRUE(resource) << file;
            RemoveResource(resource);
        }
    }
    for (const auto& file : FindFiles(".vsf"))
    {
        t_scene* scene = OpenScene(file);
        ASSERT_TRUE(scene) << file;
        RemoveResource(scene);
    }
}
}

TEST(Installation, LoadsWithoutAMessage)
{
    const cEngine engine({.backend = DisplayBackend::Null});
    LoadEverything();           // may complete what is missing, once
    s_messages.clear();
    SetPrintfPipe([](const char* line) { s_messages.push_back(line); });
    LoadEverything();
    SetPrintfPipe(nullptr);
    EXPECT_EQ(s_messages, std::vector<std::string>());
    EXPECT_EQ(cExecScope::boxes, std::vector<std::string>());
}

// The engine drops a line with too few fields, and takes those of the next line instead.
TEST(Installation, ScriptLinesHaveAllTheirFields)
{
    const std::map<std::string, size_t> fields = {
        {"CAMERA", 18}, {"REF_LAP", 2}, {"REF_RACE", 2}, {"TIME", 3}, {"SCENE", 1}, {"MAT_PROP_ID", 2}, {"MAT_PROP", 16},
        {"SKIN", 14}, {"CONSTRUCTER", 3}, {"PATATE", 5}, {"BODY", 7}, {"MOTOR", 35}, {"JET", 35}, {"TRANSMISSION", 16}, {"DISPLAY", 4}, {"EFFECTS", 2}};
    std::map<std::string, int> lines;
    const cEngine              engine({.backend = DisplayBackend::Null});
    for (const auto& file : FindFiles(".ini"))
    {
        std::ifstream text(file);
        for (std::string line; std::getline(text, line);)
        {
            const std::string command = line.substr(0, line.find_first_of(" =,"));
            const auto        known = fields.find(command);
            if (known == fields.end())
                continue;
            const auto count = 1 + std::count(line.begin(), line.end(), ',');
            EXPECT_EQ(static_cast<size_t>(count), known->second) << file << ": " << line;
            EXPECT_EQ(line.find("//"), std::string::npos) << "a comment would count as fields: " << line;
            ++lines[command];
        }
    }
    EXPECT_EQ(lines.size(), fields.size());
}
