/*
 * Writes a truck's script as text: the title block, a line for each skin, then the driving file as
 * it stands. The driving file is opened before the script, so that a missing one throws while an
 * older script is still whole.
 */
#include "scripts.h"

#include <cstdio>
#include <fstream>
#include <stdexcept>

#include "materials.h"

static void WriteSkin(std::ostream& file, const T_SKIN& skin)
{
    // The name must leave room for the numbers, as snprintf cuts the line at 199 characters. The
    // colours must fit 24 bits: a larger value would print more than six digits after 0xFF.
    char line[200];
    snprintf(line, sizeof(line),
             "SKIN = %s, 0xFF%06X, 0xFFFFFFFF, 255, %d, %d, %d, 0xFF%06X, 0xFFFFFFFF, 160, %d, %d, %d, 0\n", skin.name.c_str(),
             skin.main, BODY_SHINE.glossiness, BODY_SHINE.level, BODY_SHINE.mirror, GLASS_TINT, BODY_SHINE.glossiness,
             BODY_SHINE.level, BODY_SHINE.mirror);
    file << line;
}

void WriteTruckScript(const std::filesystem::path& script, const T_TRUCK& truck, const std::filesystem::path& driving)
{
    std::filesystem::create_directories(script.parent_path());
    std::ifstream handlers(driving);
    if (!handlers)
        throw std::runtime_error("No file " + driving.string());
    std::ofstream file(script);
    handlers.exceptions(std::ios::failbit | std::ios::badbit);
    // Throws at once if the script couldn't be opened, and later if a write fails.
    file.exceptions(std::ios::failbit | std::ios::badbit);

    file << "[Vehicule]\nTYPE = TRUCK\n\n"
         << "// what the truck's page shows: the scene, name, type, maker, horsepower and km/h; PATATE is unused\n[TITLE]\nMODEL = "
         << truck.name << "\\" << truck.name << "\nNAME = " << truck.name << "\nREF = " << truck.reference
         << "\nCONSTRUCTER = Obrenn, 0, 1\nSTATS = " << truck.power << ", " << truck.speed << "\nPATATE = 50, 50, 50, 50, 50\n\n"
         << "// name, then twice two colours, opacity, shine, its strength and how much is mirrored: of the body and of the glass\n[SKINS]\n";
    for (const T_SKIN& skin : truck.skins)
        WriteSkin(file, skin);
    // An empty driving file throws too, since << sets failbit when it gets no character.
    file << '\n' << handlers.rdbuf();       // colour zones for the paint shop may stand above its line "[Handlers]"
}
