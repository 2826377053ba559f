// Writes the scenes of the installation: build_scenes FOLDER
#include <cstdio>
#include <string>

#include "exec/file/file.h"
#include "host/files/files.h"
#include "scenes.h"

// Each scene gets a folder of its own, as in FOLDER\Cube\Cube.vsf. The first failure ends the run
// with 1, and scenes written before it stay; a wrong number of words gives 2.
int main(int count, char** words)
{
    struct T_BUILT_SCENE
    {
        const char*     name;           // of its folder and its file
        T_MODEL_SCENE (*make)();
    };
    constexpr T_BUILT_SCENE scenes[] = {{"Cube", MakeCubeScene}};

    if (count != 2)
    {
        fprintf(stderr, "build_scenes FOLDER\n");
        return 2;
    }
    for (const T_BUILT_SCENE& scene : scenes)
    {
        const std::string folder = ToEnginePath(words[1]) + "\\" + scene.name;
        if (!MakeEntireDirectory(folder.c_str()) || !WriteScene((folder + "\\" + scene.name + ".vsf").c_str(), scene.make()))
            return 1;
    }
    return 0;
}
