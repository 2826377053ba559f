// Animated water: a scene object whose surface follows the wave model. The object is a coarse mesh of square cells, a pair
// of triangles each; one fine grid, moved by the waves, is the surface of every cell.
#pragma once

#include <cstdint>
#include <vector>

#include "exec/memory/brief_lock.h"
#include "exec/script/script.h"
#include "vision/mesh/generated_mesh.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_ANIM_KIND;
struct T_WATER;                 // wave model, material and grid of one surface

struct T_WATER_CONFIG
{
    uint32_t flags;             // 16: the waves run one way
    float    sizeX, sizeY;      // of the grid, metres
    float    directionalPower;
    float    waveSpeed;
    float    amplitude;
    float    choppiness;
    float    wind[2];           // metres a second
    int32_t  powerX, powerY;    // log2 of the vertices a side; equal
    uint32_t seed;
};

T_ANIM_KIND* NewWaterAnimation(t_scene* scene, const char* name, t_object* object, const T_WATER_CONFIG* config);

T_WATER* FindWaterSurface(const t_scene* scene);            // the first one, or null
void     SetWaterWindSpeed(T_WATER* water, float speed);            // km/h
void     SetWaterWindDirection(T_WATER* water, float direction);    // degrees
void     SetWaterTimeScale(T_WATER* water, float scale);
void     RebuildWaterBump(T_WATER* water);
void     ReadWaterSettings(T_WATER* water, t_Script* script);       // its section "Water"
bool     WriteWaterSettings(const T_WATER* water, t_Script* script);

// --- For whatever floats
// The surface of a cell as the waves left it last: the display task writes it, the physics reads it.
class cWaterSurface
{
public:
    void Write(const T_VERTICE* vertices, uint32_t count);
    void Read(std::vector<fvector>* positions) const;       // from the cell's centre; row by row

private:
    mutable cBriefLock   m_lock;
    std::vector<fvector> m_positions;
};

const T_GRID_PARAMS* GetWaterGrid(const T_WATER* water);
const cWaterSurface* GetWaterSurface(const T_WATER* water);

// The middle of a cell of the coarse mesh, in the space of the water object.
fvector CentreOfWaterCell(const t_vt* coarse, uint32_t cell);
