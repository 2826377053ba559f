// A scene while the tool has it, with all that the tool has added to it or put aside.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "vision/file/scene_file.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

struct APPLICATION_STATE;
struct WorldToolConfig;

constexpr uint32_t SKY_DISABLED = 0;        // beside T_BACKGND_MODE: the tool's own background colour
enum T_GROUND_MODE : uint32_t { GROUND_DISABLED, GROUND_FLAT, GROUND_TEXTURED };

// Maps that are switched off, by material and slot. Each holds one use of its texture.
using T_UNUSED_MAPS = std::map<std::pair<const T_MATERIAL*, uint32_t>, T_TEXTURE*>;

// An object's own choice among its levels of detail, while a window forces one.
struct T_LEVEL_CHOICE
{
    int32_t  bias;
    uint32_t minimum;
};

class cEditedScene
{
public:
    cEditedScene(t_scene* scene, const std::string& file, const WorldToolConfig& config);       // takes the scene over
    ~cEditedScene();
    cEditedScene(const cEditedScene&) = delete;
    cEditedScene& operator=(const cEditedScene&) = delete;

    void       ApplyEnvironment();          // after a change of the background's colours or modes
    T_TEXTURE* SkyTexture() const;          // null without one
    void       ShowStoredShadows();
    void       RememberPlace(t_object* object);         // before it is moved, with all below it
    void       TakeFile(const std::string& path);       // the scene was saved there

    std::optional<T_SCENE_CHANGES> ChangesOfFile();     // none when there is no file, or it has no place for them

    t_scene* const       scene;
    std::string          file;
    std::vector<uint8_t> fileContent;       // as it was last read: the file may be gone
    std::string          description;       // for the sub-title
    uint32_t             loadTime = 0;      // microseconds
    uint32_t             groundMode = GROUND_FLAT;
    bool                 isModified = false;        // since it was loaded or saved, in what a file can hold

    // What that is
    std::set<const T_MATERIAL*>        changedMaterials;
    std::map<const t_object*, FMATRIX> movedObjects;            // with their places before
    bool                               hasNewObjects = false;
    bool                               hasNewWaves = false;     // which lie beside it

    T_UNUSED_MAPS       unusedMaps;
    std::set<t_object*> paintedBoxes;       // shadow boxes whose pictures were calculated here

    std::map<const t_object*, T_LEVEL_CHOICE> ownLevels;    // of those whose properties were opened

private:
    void      ReadFile();
    void      AddMissingLights();
    void      AddMissingBackground(uint32_t colour);
    t_object* ShadedDome();

    t_object*  m_ownSky = nullptr;          // as it was loaded; the dome takes its place in a shaded sky
    t_object*  m_dome = nullptr;
    T_MATERIAL m_domeMaterial;
};

// Null when the file can't be opened.
std::unique_ptr<cEditedScene> WorldToolLoadScene(APPLICATION_STATE* application, const WorldToolConfig& config, const std::string& path);
std::unique_ptr<cEditedScene> CreateGridScene(const WorldToolConfig& config);

t_scene*    OpenSystemScene(const char* name);      // the caller's own copy
std::string ScenePathOf(const std::string& file);   // a bare name lies among the system's scenes

// Switches the scene's lights by the mask, or all of them on. A mask that would leave none on is given up.
void WorldToolApplyLightMask(WorldToolConfig& config, t_scene* scene);
