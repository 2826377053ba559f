// The card's copies of textures, and its vertex and index buffers.
#pragma once

#include <cstdint>

#include "exec/core/types.h"
#include "picasso/display/card.h"

struct T_TEXTURE;

// Converts the texture's pixels first when the card can't take their mode or size. NO_CARD_TEXTURE on failure.
T_CARD_TEXTURE* DownloadTexture(T_TEXTURE* texture);
void            ReleaseCardTexture(uint32_t dataSize, T_CARD_TEXTURE* texture);
void            UploadTextureLevels(T_TEXTURE* texture);
void            UploadTextureRect(T_TEXTURE* texture, const T_RPOS* rectangle);     // of the largest level
bool            ReadTextureToRaster(T_TEXTURE* texture);        // the card's pixels into the texture's data; false for compressed ones
void            GenerateTextureMipMaps(T_TEXTURE* texture);
void            SetEnvironmentMapSize(uint32_t size);           // pixels; 0 releases it

// --- Vertices. Usage is a T_CARD_USAGE, pool a T_CARD_POOL, flags a T_CARD_LOCK.
// Null when a buffer can't be made; false when it can't be locked.
T_CARD_BUFFER* CreateVertexBuffer(uint32_t count, uint32_t stride, uint32_t usage, uint32_t format, uint32_t pool);
void           ReleaseVertexBuffer(T_CARD_BUFFER* buffer);
bool           LockVertexBuffer(T_CARD_BUFFER* buffer, void** out, uint32_t first, uint32_t count, uint32_t stride, uint32_t flags);
void           UnlockVertexBuffer(T_CARD_BUFFER* buffer);

// Each source vertex begins with a pointer to its point (three floats), which goes first in the buffer's vertex.
bool           FillVertexBuffer(T_CARD_BUFFER* buffer, const void* vertices, uint32_t count, uint32_t sourceStride,
                                uint32_t bufferStride, uint32_t flags = 0);
bool           CopyVertexBuffer(T_CARD_BUFFER* target, T_CARD_BUFFER* source, uint32_t size);
void           SetVertexStream(T_CARD_BUFFER* buffer, uint32_t stride);

// --- 16-bit indices. Sizes and offsets in bytes.
T_CARD_BUFFER* CreateIndexBuffer(uint32_t count, uint32_t usage, uint32_t pool);
void           ReleaseIndexBuffer(T_CARD_BUFFER* buffer);
bool           LockIndexBuffer(T_CARD_BUFFER* buffer, void** out, uint32_t offset, uint32_t size, uint32_t flags);
void           UnlockIndexBuffer(T_CARD_BUFFER* buffer);
bool           FillIndexBuffer(T_CARD_BUFFER* buffer, const uint16_t* indices, uint32_t size, uint32_t flags = 0);
bool           CopyIndexBuffer(T_CARD_BUFFER* target, T_CARD_BUFFER* source, uint32_t size);
void           SetIndexBuffer(T_CARD_BUFFER* buffer);
