/*
 * Registers one truck's materials in a scene and returns the numbers by which meshes refer to
 * them. Only the body's picture depends on the truck; the other materials are the same for all.
 * Body, glass, chrome and rim mirror one shared picture, each at its own strength.
 */
#include "materials.h"

#include "scene_writer.h"

constexpr const char* REFLEXION = "Trucks\\TruckSky";

T_TRUCK_MATERIALS AddTruckMaterials(T_MODEL_SCENE* scene, const T_TRUCK& truck)
{
    const auto mirror = [](float strength) { return T_MODEL_MAP{SLOT_REFLEXION, REFLEXION, strength}; };
    const T_MODEL_MAP parts = {SLOT_DIFFUSE, "Trucks\\TruckParts"}, wheel = {SLOT_DIFFUSE, "Trucks\\TruckWheel"};
    // The scene shows the first skin, so the truck must have at least one: front() of an empty
    // list is undefined.
    const T_MODEL_MAP skin = {SLOT_DIFFUSE, "Skins\\" + truck.name + "_" + truck.skins.front().name};
    T_TRUCK_MATERIALS materials;
    // Brings the skins' numbers to the scene's scales: level 50 becomes 200, mirror 50 becomes 2 *
    // 50 / 256 = 0.39. Glossiness 60 becomes 60 * 100 / 255 = 23 in whole numbers; dividing first
    // would give 0.
    materials.body = scene->AddMaterial({.name = "body", .specularLevel = 4 * BODY_SHINE.level,
                                         .glossiness = BODY_SHINE.glossiness * 100 / 255,
                                         .maps = {skin, mirror(2 * BODY_SHINE.mirror / 256.0f)}});
    materials.glass = scene->AddMaterial({.name = "Glass", .diffuse = GLASS_TINT, .specularLevel = 90, .glossiness = 70, .transparency = 45,
                                          .maps = {mirror(1)}});
    // A dark picture stays dark where the card lights all materials a little.
    materials.black = scene->AddMaterial({.name = "Black", .specularLevel = 20, .glossiness = 20,
                                          .maps = {{SLOT_DIFFUSE, "Trucks\\TruckBlack"}}});
    materials.chrome = scene->AddMaterial({.name = "Chrome", .diffuse = 0xD0D2D6, .specularLevel = 150, .glossiness = 30,
                                           .maps = {mirror(0.7f)}});
    materials.mirror = scene->AddMaterial({.name = "Mirror", .ambient = 0xD8D8D8, .diffuse = 0,
                                           .maps = {{SLOT_DIFFUSE, "Trucks\\TruckMirror"}}});
    materials.parts = scene->AddMaterial({.name = "Parts", .specularLevel = 20, .glossiness = 30, .maps = {parts}});
    materials.plate = scene->AddMaterial({.name = "Plate", .maps = {{SLOT_DIFFUSE, "Trucks\\TruckPlate"}}});
    materials.cabin = scene->AddMaterial({.name = "Cabin", .ambient = 0x18191B, .diffuse = 0x38393D});
    materials.white = scene->AddMaterial({.name = "White", .diffuse = 0xE4E4E0, .specularLevel = 40, .glossiness = 40});
    materials.suit = scene->AddMaterial({.name = "Suit", .diffuse = 0x24406C});
    materials.brakeLight = scene->AddMaterial({.name = "BrakeLight", .ambient = 0xFF2818, .diffuse = 0});
    materials.shadow = scene->AddMaterial({.name = "TruckShadow", .ambient = 0, .diffuse = 0, .transparency = 1,
                                           .maps = {{SLOT_DIFFUSE, "Trucks\\TruckShadow", 1, 0}}});
    // Rim and tyre lie on the same wheel picture and differ in shine; only the rim mirrors.
    materials.rim = scene->AddMaterial({.name = "Rim", .specularLevel = 70, .glossiness = 50, .maps = {wheel, mirror(0.4f)}});
    materials.tyre = scene->AddMaterial({.name = "Tyre", .specularLevel = 8, .glossiness = 10, .maps = {wheel}});
    // The names count from 1 and the array from 0: blur[0] is TexWB01, blur[3] is TexWB04. All
    // four begin with the same picture and transparency.
    for (int i = 0; i < 4; ++i)
        materials.blur[i] = scene->AddMaterial({.name = "TexWB0" + std::to_string(i + 1), .transparency = 100,
                                                .maps = {{SLOT_DIFFUSE, "Trucks\\TruckSpin"}}});
    return materials;
}
