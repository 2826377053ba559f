// Draws a scene of the installation without a display and writes the picture:
//
//     look SCENE CAMERA OUT.png [-level 0|1|2] [-size 1024x768] [-effects FLAGS] [-shadows MODE] [-mirrors MODE] [-maps PIXELS]
//         [-focus METRES] [-pan METRES] [-truck NAME[,x,y,z,DEGREES]]
//         [-particles SCRIPT,x,y,z]
//
// EFFECTS are 1 bloom, 2 depth of field, 4 motion blur, 8 ambient occlusion, 16 anti-alias. The camera moves sideways by
// the way to pan in every frame.
//
// SCENE is a folder of the game's scenes ("Ridge" opens Ridge\Ridge.vsf) or one made in code: "Sample", "Road", "Room",
// "Smoke", "Sun", "Post". "Titles/Vehicule_title" names a file in a folder that it shares. Any number of
// trucks may stand in it. The systems of a script of particles have been at work for five seconds.
// CAMERA is one of its views, or where to stand and where to look: x,y,z,x,y,z.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <numbers>

#include "exec/file/file.h"
#include "support/effect_scenes.h"
#include "support/engine.h"
#include "support/sample_scene.h"
#include "vuzivov/matrix.h"

constexpr uint32_t LOAD_FLAGS = SCENE_LOAD_WELD | SCENE_LOAD_TEXTURES | SCENE_LOAD_OBJECT_FILES | SCENE_LOAD_FROZEN;
constexpr int      FRAMES = 3;          // until maps that need others are complete

// What the command line asks for. The values given here hold for options that are left out.
struct T_LOOK
{
    std::string      scene, camera, picture;
    std::vector<std::string> trucks, particles;
    std::string      size = "1024x768";
    uint32_t         effects = 0;
    int32_t          shadows = 0, mirrors = 0;
    uint32_t         mapSize = 512;
    float            focus = 10.0f, pan = 0.0f;
    T_ENGINE_OPTIONS engine;
};

static bool ReadWords(int count, char** words, T_LOOK* look)
{
    // The count includes the program's name: that and three words make 4. Options come in pairs,
    // so the count stays even.
    if (count < 4 || count % 2 != 0)
        return false;
    look->scene = words[1];
    look->camera = words[2];
    // Made absolute at once, so that a later change of the working folder does not move the
    // picture.
    look->picture = std::filesystem::absolute(words[3]);
    for (int i = 4; i < count; i += 2)
    {
        // An option given twice keeps its last value, except that trucks and particles add up.
        // Numbers are not checked: atoi makes 0 of a word. The effects may also be written in
        // hexadecimal, as base 0 reads the prefix.
        const std::string option = words[i];
        if (option == "-level")
            look->engine.level = atoi(words[i + 1]);
        else if (option == "-size")
            look->size = words[i + 1];
        else if (option == "-effects")
            look->effects = strtoul(words[i + 1], nullptr, 0);
        else if (option == "-shadows")
            look->shadows = atoi(words[i + 1]);
        else if (option == "-mirrors")
            look->mirrors = atoi(words[i + 1]);
        else if (option == "-maps")
            look->mapSize = atoi(words[i + 1]);
        else if (option == "-focus")
            look->focus = strtof(words[i + 1], nullptr);
        else if (option == "-truck")
            look->trucks.push_back(words[i + 1]);
        else if (option == "-particles")
            look->particles.push_back(words[i + 1]);
        else if (option == "-pan")
            look->pan = strtof(words[i + 1], nullptr);
        else
            return false;
    }
    // Put together after the loop, when the size is settled: "1024x768" becomes "1024x768x32".
    look->engine.screen = look->size + "x32";
    return true;
}

// The scene's textures are looked for in the same half of the installation.
static t_scene* OpenScene(const std::string& name, uint32_t flags)
{
    // "Ridge" becomes "Ridge/Ridge", while a name with a slash is taken as it stands.
    std::string file = name.find('/') == std::string::npos ? name + "/" + name : name;
    std::replace(file.begin(), file.end(), '/', '\\');
    // The first half that has the file wins, so HVN goes before System. Null means that neither
    // has it.
    for (const char* half : {"HVN\\", "System\\"})
    {
        const std::string folder = TextOf(_ResourceBase.rootPath) + std::string(half);
        const std::string path = folder + "Resources\\Scenes\\" + file + ".vsf";
        if (!FileExists(path.c_str()))
            continue;
        // A named object, so that it lasts until the scene has been opened in the return
        // statement.
        const cResourceFolder textures(folder.c_str());
        return OpenResourceAs<t_scene>(&_VisionBase.scenes, path.c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL, flags);
    }
    return nullptr;
}

static T_3D_CONTEXT* ChooseCamera(t_scene* scene, const std::string& camera)
{
    fvector eye, target;
    // Fewer than six numbers make the whole text the name of a view, so a mistyped place ends as a
    // camera that is not found.
    if (sscanf(camera.c_str(), "%f,%f,%f,%f,%f,%f", &eye.x, &eye.y, &eye.z, &target.x, &target.y, &target.z) != 6)
        return static_cast<T_3D_CONTEXT*>(FindNode(scene->contexts.head, camera.c_str()));
    // The eye goes in first, because the aim is worked out from the matrix that holds it. The
    // shared default context is changed in place.
    PositionOf(_VisionBase.defaultContext.camera.matrix) = eye;
    AimFTarget(&_VisionBase.defaultContext.camera.matrix, &target);
    return &_VisionBase.defaultContext;
}

static bool DrawPicture(t_scene* scene, const T_LOOK& look)
{
    // Null for a missing scene as well as for a missing camera; the message below tells the two
    // apart.
    T_3D_CONTEXT* camera = scene ? ChooseCamera(scene, look.camera) : nullptr;
    if (!camera)
    {
        fprintf(stderr, "There is no %s\n", (scene ? "camera " + look.camera : "scene " + look.scene).c_str());
        return false;
    }
    const T_RPOS screen = {0, 0, static_cast<int16_t>(_PicassoBase->x1), static_cast<int16_t>(_PicassoBase->y1)};
    Set3DContextFromRpos(&screen, camera);
    SetShadowMode(scene, look.shadows, look.mapSize);
    SetEnvMapMode(scene, look.mirrors, look.mapSize);
    SetBloomParams(&_VisionBase.postProcess, 0.7f, 0.5f, 0.3f, 0.75f);
    SetDepthOfField(&camera->depthOfField, look.focus, 2.8f, 0.4f);
    for (int frame = 0; frame < FRAMES; ++frame)
    {
        // The way is added before each drawing, along the camera's own first axis. A pan of 0.5
        // has moved it by 1.5 in the picture that is saved, the third frame.
        PositionOf(camera->camera.matrix) += AxisOf(camera->camera.matrix, 0) * look.pan;
        // A fixed time, so that the frames do not depend on how fast they are drawn.
        MainLoop.displayFrameTime = 16667;
        DrawFrame(scene, camera, look.effects);
    }
    return SaveScreenShot(ToEnginePath(look.picture.c_str()).c_str(), screen.w, screen.h);
}

static bool DrawSample(const T_LOOK& look)
{
    cSampleScene sample;
    sample.AddGround();
    sample.AddMaterialRow();
    return DrawPicture(sample.scene, look);
}

// Serves scene types that are complete once constructed and have a member named scene. The object
// must live until the picture is saved.
template <class Scene>
static bool DrawMade(const T_LOOK& look)
{
    Scene made;
    return DrawPicture(made.scene, look);
}

static void AddTruck(t_scene* scene, const std::string& words, bool throwsShadow)
{
    // Without a comma this is the length of the text: the name is then the whole of it, and sscanf
    // reads an empty rest. In "Truck,1,2,3,90" it is 5.
    const size_t comma = std::min(words.find(','), words.size());
    t_scene*     truck = OpenScene(words.substr(0, comma), SCENE_LOAD_VEHICLE);
    // A truck that is not found is left out, and the picture is still drawn.
    if (!truck)
        return;
    fvector place = {};
    float   degrees = 0;
    // Numbers that are missing keep their zero.
    sscanf(words.c_str() + comma, ",%f,%f,%f,%f", &place.x, &place.y, &place.z, &degrees);
    for (t_object* object : ChildrenOf(&truck->root))
    {
        // Turns about one axis, with degrees made into radians: 90 becomes about 1.57.
        FMatMakeZYXRot(&object->relativeMatrix, 0, 0, degrees * std::numbers::pi_v<float> / 180);
        PositionOf(object->relativeMatrix) = place;
        // The ground shadow is looked for just when the caller wants one; an object without it is
        // passed over.
        if (t_Node* ground = throwsShadow ? FindNode(object->subResources.head, "Shadow") : nullptr)
            SpreadGroundShadow(static_cast<t_object*>(ground), place);
    }
    // The merge must come before the removal, which ends the truck's own scene.
    MergeScene(truck, scene);
    RemoveResource(truck);
}

static void AddParticles(t_scene* scene, const std::string& words)
{
    // 5000 / 16 gives 312 rounds, which make 4,992 milliseconds.
    constexpr int period = 16, periods = 5000 / period;         // milliseconds
    const size_t  comma = std::min(words.find(','), words.size());
    const cResourceFolder folder((TextOf(_ResourceBase.rootPath) + std::string("HVN")).c_str());
    t_List*       systems = GetSceneParticleSet(scene, nullptr);
    fvector       place = {};
    sscanf(words.c_str() + comma, ",%f,%f,%f", &place.x, &place.y, &place.z);
    const std::string script = TextOf(*MakePathFromResources("Scripts\\Particules")) + words.substr(0, comma) + ".ini";
    LoadParticules(nullptr, script.c_str(), systems);
    // Set before the loop, so that a round stands for 16 milliseconds of the particles' time,
    // however fast the loop runs.
    _ExecBase.controlTaskPeriod = period;
    for (int i = 0; i < periods; ++i)
    {
        // A system with a chuckTime of 100 gives 100 / 16 = 6 and emits in every sixth round.
        // Below 16 the quotient is 0; the maximum makes it 1, as a remainder by zero is not
        // allowed.
        for (t_Particule_base* system : NodesOf<t_Particule_base>(*systems))
            if (i % std::max(system->chuckTime / period, 1) == 0)
                EmitParticules(system, &place, nullptr, 0, 0);
        // Moves the whole list on once a round, after the new particles have been added.
        ControlParticuleSystem(systems);
    }
}

static bool DrawScene(const T_LOOK& look)
{
    // May be null. The loops then do nothing, and DrawPicture reports the missing scene.
    t_scene* scene = OpenScene(look.scene, LOAD_FLAGS);
    for (const std::string& particles : look.particles)
        if (scene)
            AddParticles(scene, particles);
    for (const std::string& truck : look.trucks)
        if (scene)
            AddTruck(scene, truck, look.shadows >= SHADOWS_OBJECTS);
    const bool isDrawn = DrawPicture(scene, look);
    // The camera may belong to the scene, so the scene is released after the drawing.
    if (scene)
        RemoveResource(scene);
    return isDrawn;
}

static bool DrawSmoke(const T_LOOK& look)
{
    cSmokeScene smoke;
    // Lets the smoke develop before the first frame.
    smoke.Wait(5.0f);
    return DrawPicture(smoke.scene, look);
}

// The sun stands behind the post.
static bool DrawPost(const T_LOOK& look)
{
    cFlareScene made;
    PositionOf(made.post->relativeMatrix) = {-3.9f, -5.1f, 4};
    return DrawPicture(made.scene, look);
}

// The names looked up before any folder, so a scene made in code wins over a folder of the same
// name.
static const std::map<std::string, bool (*)(const T_LOOK& look)> MADE_SCENES = {
    {"Sample", DrawSample}, {"Road", DrawMade<cRoadScene>}, {"Room", DrawMade<cMirrorScene>}, {"Smoke", DrawSmoke}, {"Sun", DrawMade<cFlareScene>}, {"Post", DrawPost}};

int main(int count, char** words)
{
    T_LOOK look;
    if (!ReadWords(count, words, &look))
    {
        fprintf(stderr, "look SCENE CAMERA OUT.png [-level 0|1|2] [-size 1024x768] [-effects FLAGS] [-shadows MODE] [-mirrors MODE] [-maps PIXELS] [-focus METRES] [-pan METRES] [-truck NAME[,x,y,z,DEGREES]] [-particles SCRIPT,x,y,z]\n");
        return 1;
    }
    // The last argument keeps a driver that the user has already chosen. It must be set before the
    // engine starts.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    cEngine    engine(look.engine);
    // The display may come up in another size than asked for. The picture would then have the
    // wrong size, so the program stops here.
    if (look.size != std::to_string(_PicassoBase->x1) + "x" + std::to_string(_PicassoBase->y1))
    {
        fprintf(stderr, "The display has no size %s; above 1024x768 it takes xvfb-run and SDL_VIDEODRIVER=x11\n", look.size.c_str());
        return 1;
    }
    const auto made = MADE_SCENES.find(look.scene);
    const bool isDrawn = made == MADE_SCENES.end() ? DrawScene(look) : made->second(look);
    // These texts are printed whether or not the picture was drawn, and they do not change the
    // exit code.
    for (const std::string& box : cExecScope::boxes)
        fprintf(stderr, "%s\n", box.c_str());
    return isDrawn ? 0 : 1;
}
