// Vertex and fragment programs as resources, and the folders they come from.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "picasso/display/card.h"
#include "picasso/display/program_build.h"

struct T_PROGRAM_RESOURCE : T_RESOURCE
{
    T_CARD_PROGRAM* card;
    T_GPU_PROGRAM   source;     // the text of the file
    T_GPU_PROGRAM   built;      // the code for the card
};

void InitVertexProgramSystem();
void KillVertexProgramSystem();
void InitFragmentProgramSystem();
void KillFragmentProgramSystem();

T_PROGRAM_RESOURCE* NewProgramResource(uint16_t type, uint32_t builtKind);
void                FreeProgramResource(T_PROGRAM_RESOURCE* program);

bool CreateVertexProgram(T_PROGRAM_RESOURCE* program);      // the card's program from the built code
bool CreateFragmentProgram(T_PROGRAM_RESOURCE* program);
void ReleaseProgramShader(T_PROGRAM_RESOURCE* program);

// Programs opened by bare name come from the folders of the level chosen here. It may settle on a lower one.
void SelectShaderModelFolders(uint32_t screen, uint32_t level);
