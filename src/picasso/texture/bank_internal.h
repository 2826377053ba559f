// What the sources of texture banks share. Only Picasso's own sources include this.
#pragma once

#include "picasso/texture/bank.h"

constexpr uint16_t BANK_FILE_VERSION = 12;

void InitTextureBank(T_TEXTURE_BANK* bank, const T_TEXTURE_BANK_INIT* init);
void FreeBankTextures(T_TEXTURE_BANK* bank);
void FreeTextureBank(T_TEXTURE_BANK* bank);
