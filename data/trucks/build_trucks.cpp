// Builds the trucks of the installation from their descriptions: build_trucks FOLDER DESCRIPTION ...
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "dashboard.h"
#include "dials.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "light_pictures.h"
#include "livery.h"
#include "parts_picture.h"
#include "picasso/images/image_files.h"
#include "scripts.h"
#include "stage.h"
#include "stickers.h"
#include "texture_writer.h"
#include "truck_scene.h"
#include "volumes.h"
#include "wheel_picture.h"

namespace
{
// Writes everything below the resources of one installation. BuildTruck makes what belongs to one
// description, BuildScenes and PaintTextures what the trucks share. They keep no state but the
// folder, and a failed picture or scene ends the work with an exception that main reports.
class cBuilder
{
public:
    explicit cBuilder(const std::filesystem::path& installation) : m_resources(installation / "HVN" / "Resources") {}

    void BuildTruck(const std::filesystem::path& description) const
    {
        const T_TRUCK truck = ReadTruck(description);
        Write(truck.name, truck.name, MakeTruck(truck));
        // The last path is that of an .ini file beside the description, with the same name: a copy
        // is changed, the description's own path stays.
        WriteTruckScript(m_resources / "Scripts" / "Vehicules" / (truck.name + ".ini"), truck,
                         std::filesystem::path(description).replace_extension(".ini"));
        // Has a name, and so lives until the method returns, because the calls of WritePicture
        // below need a living texture writer. Scenes are written without one.
        const cTextureWriter skins(m_resources / "Textures" / "Skins");
        for (const T_SKIN& skin : truck.skins)
            skins.Write(truck.name + "_" + skin.name, PaintLivery(truck, skin));

        WritePicture(truck.name + "/Base", PaintBase(truck));
        WritePicture(truck.name + "/LightMap", PaintLightMap(truck));
        // The first word names the file, the second chooses the pattern. Each motif is written
        // twice, in full and as a thumbnail.
        for (const auto& [name, pattern] : {std::pair{"Slash", "slash"}, {"Stripes", "stripes"}, {"Wedge", "wedge"}})
        {
            WritePicture(truck.name + "/Motifs/" + name, PaintMotif(truck, pattern));
            WritePicture(truck.name + "/Motifs/Thumbs/" + name, PaintMotifThumbnail(truck, pattern));
        }
    }

    // What all trucks share.
    void BuildScenes() const
    {
        Write("Wings", "TruckWings", MakeWings());
        // The same function makes both dashboards; its argument tells them apart.
        Write("Dash", "TruckDash", MakeDashboard(false));
        Write("Dash", "JetDash", MakeDashboard(true));
        Write("Titles", "Vehicule_title", MakeStage());
    }

    void PaintTextures() const
    {
        PaintDashboard(cTextureWriter(m_resources / "Textures" / "Dash"));
        cTextureWriter(m_resources / "TextureBanks").WriteBank("TruckHud", PaintHudPictures());
        // The two writers above end with their statements. This one stays for the whole method,
        // also for the stickers and grains, which go through WritePicture.
        const cTextureWriter textures(m_resources / "Textures" / "Trucks");
        textures.Write("TruckRevCounter", PaintDial(REV_COUNTER, Colour(0x0C0D10)));
        textures.Write("TruckSpeedometer", PaintDial(SPEEDOMETER, Colour(0x0C0D10)));
        textures.Write("TruckMark", PaintTyreMark());
        textures.Write("TruckParts", PaintParts());
        textures.Write("TruckPlate", PaintNumberPlate());
        textures.Write("TruckLamps", PaintLamps());
        textures.Write("TruckWheel", PaintWheel());
        textures.Write("TruckSpin", PaintSpinningWheel());
        textures.Write("TruckBlack", cPainting(8, 8, 0x1C1C1E));
        textures.Write("TruckSky", PaintSkyBall());
        textures.Write("TruckMirror", PaintBlindMirror());
        textures.Write("TruckShadow", PaintGroundShadow());
        textures.Write("TruckFlame", PaintFlame());
        textures.Write("TruckSmoke", PaintSmoke());
        textures.Write("StageFloor", PaintStageFloor());

        for (const T_NAMED_PAINTING& sticker : PaintStickers())
            WritePicture("Stickers/" + sticker.name, sticker.painting);
        for (const T_NAMED_PAINTING& grain : PaintGrains())
            WritePicture("Textures/" + grain.name, grain.painting);
    }

private:
    // For the skins that players paint. A texture writer must live meanwhile: it runs the engine.
    void WritePicture(const std::string& name, const cPainting& painting) const
    {
        const std::filesystem::path path   = m_resources / "Bitmaps" / "Skins" / (name + ".png");
        // The bitmap below points into these pixels without owning them, so they must stay in
        // place until SavePNG is done. Size counts bytes, four to a pixel: 64 by 32 pixels are
        // 8192. Width and height have to fit into 16 bits.
        std::vector<uint32_t>       pixels = painting.Pixels();
        T_BITMAP                    bitmap = {};
        bitmap.raster = {.data = reinterpret_cast<uint8_t*>(pixels.data()), .size = static_cast<uint32_t>(pixels.size() * sizeof(uint32_t)),
                         .width = static_cast<uint16_t>(painting.Width()), .height = static_cast<uint16_t>(painting.Height()),
                         .mode = MODE_ARGB_8888};
        // Names hold folders of their own, such as Motifs/Thumbs below the truck's, which must
        // exist before the file is saved. That they exist already is no error.
        std::filesystem::create_directories(path.parent_path());
        if (!SavePNG(ToEnginePath(path.c_str()).c_str(), &bitmap))
            throw std::runtime_error("can't write the picture " + name);
    }

    void Write(const std::string& folder, const std::string& name, const T_MODEL_SCENE& scene) const
    {
        // The folder is made first, and only then is the scene written into it. The engine's form
        // of the path is built for the folder, and the file's name is joined to it with a
        // backslash.
        const std::string path = ToEnginePath((m_resources / "Scenes" / folder).c_str());
        if (!MakeEntireDirectory(path.c_str()) || !WriteScene((path + "\\" + name + ".vsf").c_str(), scene))
            throw std::runtime_error("can't write the scene " + name);
    }

    std::filesystem::path m_resources;
};
}

int main(int count, char** words)
{
    // The folder and at least one description are needed. The result is 2 for a wrong call, 1 for
    // an error while building and 0 when all is written.
    if (count < 3)
    {
        fprintf(stderr, "build_trucks FOLDER DESCRIPTION ...\n");
        return 2;
    }
    try
    {
        const cBuilder builder(words[1]);
        // The trucks come in the order of the command line. The first error skips all that is
        // left, shared scenes and textures too, while files written before it remain.
        for (int i = 2; i < count; ++i)
            builder.BuildTruck(words[i]);
        builder.BuildScenes();
        builder.PaintTextures();
    }
    catch (const std::exception& error)
    {
        fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
