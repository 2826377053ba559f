// Particle systems: definitions read from scripts, bursts emitted from them, and what becomes of the particles.
//
// Vehicles emit on the control task while the display task updates and draws: all of these take the semaphore "Particle".
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/list.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "picasso/raster/colour.h"
#include "vuzivov/vector.h"

struct t_Element;
struct t_object;
struct t_Particule_base;
struct t_scene;
struct T_TEX_CUT;
struct T_TEXTURE;

constexpr uint32_t PARTICULE_COLOURS = 7;

enum T_ATTACH_SLOT : uint32_t { ATTACH_TRAIL, ATTACH_DEATH, ATTACH_SLOTS };

struct T_PARTICULE_ATTACH
{
    STRING            name;
    t_Particule_base* system;           // null when the name is empty or unknown
    int32_t           value;            // the trail emits at every (value + 1)-th update
};

struct t_Particule_base : t_Node        // zero bytes are not a valid start: NewParticuleBase
{
    STRING               name;                      // the node's name
    T_LIST_OF<t_Element> elements;
    STRING               textureName;
    T_TEXTURE*           texture;
    T_RGBA               colours[PARTICULE_COLOURS];
    uint32_t             colourWords[PARTICULE_COLOURS];
    uint32_t             flags;                     // kept for the users of the system
    t_object*            owner;                     // set: drawn in that object's space
    fvector              emission;                  // velocity
    fvector              emissionSpread;
    float                selfIllumination;
    float                heatBlur;
    float                startSize, endSize;
    float                weight;                    // added to the vertical speed a second
    float                randomWeight;              // each particle has a random share of it more
    float                airFriction;
    float                lifetime, randomLifetime;  // seconds
    uint16_t             particles;                 // an emission
    uint16_t             colourStates;
    uint16_t             blend;
    uint32_t             drawingMode;
    float                startRotation, endRotation, randomRotation;
    uint16_t             animationFrom, animationTo, animationMode, animationSpeed;
    uint16_t             chuckTime;                 // milliseconds between timed emissions
    uint16_t             plopX, plopY;              // kept
    uint32_t             liveElements;
    T_PARTICULE_ATTACH   attach[ATTACH_SLOTS];
    t_Particule_base*    nextSystem;                // of all lists
};

// With programs a particle keeps the place and speed of its start, in units of its whole life, and the card moves it;
// without, every update does.
struct T_PARTICULE
{
    fvector          position;
    fvector          velocity;
    float            weight;
    float            size;
    float            rotation;
    float            animationRate;     // pictures a second
    float            animationTime;
    float            inverseLife;
    float            life;
    float            remainingLife;     // seconds; dead at 0 and below
    float            colourTime;
    float            colourDuration;
    float            colourStep[4];     // a second
    uint32_t         colour;            // 0xAARRGGBB
    uint16_t         frame;
    uint16_t         colourState;
    const T_TEX_CUT* cut;               // null: the whole texture
};

// One burst.
struct t_Element : t_Node
{
    T_TABLE_OF<T_PARTICULE> particles;  // dead ones stay until the element is used again
    const T_TABLE*          frames;     // cuts of the texture, or null
    void             (*stepColour)(const t_Particule_base* system, T_PARTICULE* particle, float seconds);      // these two may be null
    void             (*stepFrame)(const t_Element* element, T_PARTICULE* particle, float seconds);
    float              sizeRate;            // over a life; with programs as a part of the start size
    float              rotationSpeed;
    float              rotationAcceleration;
    uint16_t           animationFrom, animationTo;
    uint16_t           live;            // particles
    int32_t            trailCountdown;  // updates until the trail emits
};

struct T_PARTICULE_EMITTER
{
    t_Particule_base* system;
    T_TIMEUNIT        watch;
};

void InitParticules();
void KillParticules();

// --- Systems
void              LoadParticules(void* application, const char* script, t_List* list);
bool              SaveParticules(const char* script, const t_List* list);      // as LoadParticules reads them
t_Particule_base* NewParticuleBase(t_List* list, const char* name);
void              DestroyParticuleBase(t_Node* system);         // the destructor of particle lists
void              SetParticuleBlendMode(t_Particule_base* system, uint32_t mode);      // 0 blended, 1 additive

// --- Emission. Count 0: as many as the system says. Refused (null) above so many live elements; limit 0 never refuses.
t_Element* EmitParticules(t_Particule_base* system, const fvector* position, const fvector* velocity, uint32_t count, uint32_t limit);
t_Element* EmitParticulesTimed(T_PARTICULE_EMITTER* emitter, const fvector* position, const fvector* velocity, uint32_t count,
                               uint32_t limit);
void       InitParticuleEmitter(T_PARTICULE_EMITTER* emitter, t_Particule_base* system);
void       AllocParticuleBlock(uint32_t count, uint32_t particles);    // elements in store, with room for so many particles each

// --- Every control period
void ControlParticuleSystem(t_List* list);
void ClearParticuleSystem(t_List* list);
void ForgetParticuleOwner(const t_object* object);          // it is about to be freed

// --- Drawing
void DisplaySceneParticules(t_scene* scene);
void DisplayParticuleSystem(t_List* list, t_scene* scene);             // the scene's shadow box darkens them; may be null
void CreateParticuleRings();                                            // their vertex buffers, around a loss of the device
void ReleaseParticuleRings();

// --- A scene's own set, run by its animations
t_List* GetSceneParticleSet(t_scene* scene, void* application);     // made at the first call, with the application's pictures
