/*
 * Runs the game's export, by its page or by a command line, and checks the folders that come out
 * of it for what has to be there and what must stay behind. One test puts the exported tree in
 * place of the installation's own and races with it. Another makes an export the release tree, so
 * that a later one can be compared with it. Unpacking is tried separately, on a small tree of
 * files that the test writes itself. Export folders can hold files of an earlier run, so two of
 * the tests empty them first.
 */
#include "game/export/export.h"
#include "game/export/starter.h"

#include "game/pages/page_player.h"
#include "support/child_process.h"

namespace fs = std::filesystem;

namespace
{
// A scene for tests, and what runs have written.
constexpr char NOT_OF_THE_GAME[] = "/Resources/(Scenes/Cube|Interface/Vehicules|Replays|Ghosts|Skins|Palettes)/";

fs::path Tree(T_EXPORT_TREE tree)
{
    return ToHostPath(Export_Folder(tree).c_str());
}

// The path has to be given as the export writes it: scripts get .crf after their own ending, so
// TruckTyre.ini is looked for as TruckTyre.ini.crf.
bool IsExported(const char* resource)
{
    return fs::exists(Tree(EXPORT_TREE) / "HVN/Resources" / resource);
}
}

TEST(Export, WhatThePageExportsCanBeRaced)
{
    const cGameInstallation installation;
    fs::path                exported;
    // The name has a letter outside ASCII, blanks, and a dot that doesn't begin an ending. The
    // level's script below names it without .tex, so ".5" must not be taken for one.
    installation.Replace("Textures/Über uns 1.5.tex", ReadText(installation.Resource("Textures/Tarn/TarnSky.tex")));
    installation.Edit("Scripts/Levels/Tarn.ini", "[World]", "[World]\nSKY=\"Über uns 1.5\"");
    installation.Replace("Scripts/Glimmets/2nd.ini", ReadText(installation.Resource("Scripts/Glimmets/NewFlare.ini")));
    // Nothing but the Anvil's script, changed in the next line, names this tyre. The export has to
    // follow such names from script to script to find it.
    installation.Replace("Scripts/Tires/Snow.ini", ReadText(installation.Resource("Scripts/Tires/TruckTyre.ini")));
    installation.Edit("Scripts/Vehicules/Firn/Anvil.ini", " TruckTyre", " Snow");
    installation.Edit("Scenes/Ridge/World.ini", "[Surface]", "[Lens_Flare]\nLENS_FLARE=2nd,Daylight\n\n[Surface]");
    {
        // The block ends this game before the folders are moved about and a second one is started
        // on them.
        cGameScope game(installation);
        exported = Tree(EXPORT_TREE);
        ASSERT_TRUE(Game_SaveGameConfig());
        Choose({PAGE_EXPORT, PAGE_EXPORT});
        const fs::path user = exported / "Starter/System/Users/Default";
        EXPECT_TRUE(fs::exists(user / "Sessions/Game/session.ini"));
        EXPECT_TRUE(fs::exists(user / "Desktop"));
        EXPECT_FALSE(fs::exists(user / "Sessions/Game/AppHVNConfig.icfg"));
        EXPECT_THAT(ReadText(user / "user.ini"), testing::HasSubstr("RECENT_SESSIONS=Game\n"));
        EXPECT_TRUE(fs::exists(exported / "System/Resources/Auth/ExecCrypto_cert.pem"));
        for (const char* key : OWN_KEY_FILES)
            EXPECT_FALSE(fs::exists(exported / "System/Resources/Auth" / key)) << "this player's files could be read with it";
        ASSERT_NE(_GameBase.menu.box, nullptr) << "it doesn't say when it is done";
        EXPECT_TRUE(IsExported("Scripts/Games/HVN.ini.crf") && !IsExported("Scripts/Games/HVN.ini"));
        EXPECT_TRUE(IsExported("Textures/Über uns 1.5.tex") && IsExported("Scripts/Glimmets/2nd.ini.crf"));
        EXPECT_TRUE(IsExported("Scripts/Tires/Snow.ini.crf"));
    }
    for (const fs::path& file : fs::recursive_directory_iterator(fs::path(INSTALLATION_FOLDER) / "HVN/Resources"))
    {
        // A file may arrive in three ways: under its own name, with .crf added, or below Starter.
        // HVN/Resources/Scripts/Tires/TruckTyre.ini, for example, is found in the second.
        const fs::path name = file.lexically_relative(INSTALLATION_FOLDER), twin = exported / name;
        const bool     isWanted = fs::is_regular_file(file) && !testing::Value(file.string(), testing::ContainsRegex(NOT_OF_THE_GAME));
        EXPECT_TRUE(!isWanted || fs::exists(twin) || fs::exists(twin.string() + ".crf") || fs::exists(exported / "Starter" / name)) << file;
    }

    // The installation's resources go away entirely, so the race below can only load what the
    // export brought. A rename also couldn't replace a folder that still has files in it.
    fs::remove_all(installation.Path() + "/HVN");
    fs::rename(exported / "HVN", installation.Path() + "/HVN");
    cGameScope game(installation, "-TRACK 2 -NUMAI 3");
    ASSERT_TRUE(Game_IsLevelLoaded());
    EXPECT_FALSE(IsListEmpty(&_GameBase.level.scene->lensFlares));
    game.Drive(60);

    // The player who got the copy gives away another one.
    const fs::path scripts = installation.Path() + "/HVN/Resources/Scripts", samples = installation.Path() + "/HVN/Resources/Samples";
    // The rename above took HVN out of the export folder, so what is found there now comes from
    // this second run. Its scripts have .crf already, which is why the loop looks for the very
    // same names.
    EXPECT_TRUE(Export_Run("-APP -CATEGORY ALL"));
    for (const fs::path& folder : {scripts, samples})
        for (const fs::path& file : fs::recursive_directory_iterator(folder))
            EXPECT_TRUE(fs::exists(exported / file.lexically_relative(installation.Path()))) << file;
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
}

// The second one is unpacked over the first.
TEST(Export, ANewerCopyKeepsWhatIsItsPlayers)
{
    const fs::path root = fs::absolute("given"), user = "System/Users/Default/user.ini", resources = "HVN/Resources";
    const fs::path skins = resources / "Skins/Anvil", picture = resources / "Textures/Skins/Anvil_New.tex";
    const fs::path sticker = resources / "Bitmaps/Skins/Stickers/Flames.png";
    // Lays out a package whose files all hold the version as their text, has it taken in, and
    // returns whether the Starter folder is gone, which is the sign that nothing was left over.
    const auto     unpack = [&](const std::string& version)
    {
        for (const fs::path& file : {user, sticker, skins / "Skin01.skin", skins / "Skin02.skin", picture})
        {
            fs::create_directories((root / "Starter" / file).parent_path());
            cOwnInstallation::Write(root / "Starter" / file, version);
        }
        TakeStarterIn(ToEnginePath(root.c_str()) + "\\");
        return !fs::exists(root / "Starter");
    };
    fs::remove_all(root);
    fs::create_directories(root / resources);
    // A file with the name of the folder that the picture needs makes this one step fail. The
    // package must then stay, so that it can be taken in later, as happens once the file is
    // removed.
    cOwnInstallation::Write(root / resources / "Textures", "in the way");
    EXPECT_FALSE(unpack("first"));
    EXPECT_FALSE(fs::exists(root / skins)) << "without their pictures they would count as his";
    fs::remove(root / resources / "Textures");
    EXPECT_TRUE(unpack("first"));
    for (const fs::path& file : {user, sticker, skins / "Skin02.skin", picture})
        EXPECT_EQ(ReadText(root / file), "first");

    for (const fs::path& file : {user, sticker, skins / "Skin01.skin"})
        cOwnInstallation::Write(root / file, "mine");
    fs::remove(root / skins / "Skin02.skin");
    EXPECT_TRUE(unpack("second"));
    for (const fs::path& file : {user, sticker, skins / "Skin01.skin"})
        EXPECT_EQ(ReadText(root / file), "mine");
    // A skin that the player has deleted doesn't come back with the newer package.
    EXPECT_FALSE(fs::exists(root / skins / "Skin02.skin"));
}

// All trucks and the stage share its texture, which is copied with the first of them.
TEST(Export, TakesAChangedPictureAlong)
{
    constexpr char          WHEEL[] = "Textures/Trucks/TruckWheel.tex";
    const cGameInstallation installation;
    const std::string       before = ReadText(installation.Resource(WHEEL));
    // The run converts the picture into this file, so the test first writes the same content as a
    // file of its own.
    installation.Replace(WHEEL, before);
    cGameScope     game(installation);
    const fs::path pictures = installation.Path() + "/Pictures/Trucks";
    fs::create_directories(pictures);
    fs::copy_file(installation.Resource("Bitmaps/Skins/Stickers/Disc.png"), pictures / "TruckWheel.png");
    fs::remove_all(Tree(EXPORT_TREE));

    ASSERT_TRUE(Export_Run("-APP -TEX -CONVERT -CAR ANVIL"));
    const std::string converted = ReadText(installation.Resource(WHEEL));
    // Comparing inside EXPECT_TRUE keeps a failure from printing two whole textures.
    EXPECT_TRUE(converted != before);
    EXPECT_TRUE(ReadText(Tree(EXPORT_TREE) / "HVN/Resources" / WHEEL) == converted);
}

TEST(Export, TakesWhatTheCommandNamesAndTellsWhatDiffers)
{
    const cGameInstallation installation;
    cGameScope              game(installation);
    for (const T_EXPORT_TREE tree : {EXPORT_TREE, RELEASE_TREE})
        fs::remove_all(Tree(tree));

    // The player keeps more beside his stickers than pictures.
    for (const char* file : {"mine.png", "notes.txt", "private/face.png"})
        installation.Replace("Bitmaps/Skins/Stickers/" + std::string(file), "his");
    // Each link leads to the parent of the folder that it is in. Whoever followed it would copy
    // what wasn't asked for and come back to the same link again.
    for (const char* folder : {"Bitmaps/Skins/Stickers", "Scenes/Badger"})
        fs::create_directory_symlink("..", installation.Resource(folder) / "up");
    _GameBase.system.config.flags = CONFIG_ANY_PORT | +EXPORT_MAPS;

    ASSERT_TRUE(Export_Run("-skins -car badger"));
    // The command replaces the choice of what to export, here maps by skins, and leaves the other
    // flags alone.
    EXPECT_EQ(_GameBase.system.config.flags, CONFIG_ANY_PORT | +EXPORT_SKINS);
    EXPECT_TRUE(IsExported("Scenes/Badger/Badger.vsf") && IsExported("Textures/Skins/Badger_Green.tex") &&
                IsExported("Scripts/Tires/TruckTyre.ini.crf"));
    EXPECT_FALSE(IsExported("Scenes/Anvil") || IsExported("Textures/Trucks") || IsExported("Scenes/Ridge"));
    const fs::path given = Tree(EXPORT_TREE) / "Starter/HVN/Resources/Bitmaps/Skins/Stickers";
    EXPECT_TRUE(fs::exists(given / "mine.png"));
    EXPECT_FALSE(fs::exists(given / "notes.txt") || fs::exists(given / "private") || fs::exists(given / "up"));
    EXPECT_FALSE(IsExported("Scenes/Badger/up"));
    // The level's name mustn't lead out of its folder, so the command is refused.
    EXPECT_FALSE(Export_Run("-LEVEL ..\\VALLEY"));
    EXPECT_FALSE(IsExported("Scenes/Ridge"));

    fs::rename(Tree(EXPORT_TREE), Tree(RELEASE_TREE));
    // Only a remark is added, but the file's content differs, and the list below must name this
    // file and no other.
    installation.Edit("Scripts/Tires/TruckTyre.ini", "[", "// softer\n[");
    ASSERT_TRUE(Export_Run("-SKINS -CAR Badger") && Export_MakeDiffFolder());
    std::vector<std::string> differing;
    for (const fs::path& file : fs::recursive_directory_iterator(Tree(DIFF_TREE)))
        if (fs::is_regular_file(file))
            differing.push_back(file.filename());
    EXPECT_THAT(differing, testing::ElementsAre("TruckTyre.ini.crf"));

    fs::remove_all(Tree(EXPORT_TREE) / "HVN/Resources/Scenes");
    // A file stands where the export needs a folder, so it can't write there and has to report
    // that.
    cOwnInstallation::Write(Tree(EXPORT_TREE) / "HVN/Resources/Scenes", "in the way");
    EXPECT_FALSE(Export_Run("-CAR Badger"));
}
