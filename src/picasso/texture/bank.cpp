// Texture banks: their record, resource type and drawing.
#include "picasso/texture/bank.h"

#include <algorithm>

#include "exec/memory/memory.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank_internal.h"
#include "picasso/texture/texture_convert.h"

namespace
{
// Keeps a set of textures as records in one table, with a hot spot, flags and a source picture
// common to the bank, and offers the bank as a resource type. Textures are handed over to the
// bank, which from then on frees their data and names. Because the table may move when it grows,
// the renderer is made to forget the textures first. The bank's hot spot is copied into a texture
// when it is added and again when it is selected for drawing, unless BANK_OWN_HOT_SPOTS is set.
void TakeHotSpot(const T_TEXTURE_BANK* bank, T_TEXTURE* texture)
{
    if (bank->bankFlags & BANK_OWN_HOT_SPOTS)
        return;
    texture->hotX = bank->hotX;
    texture->hotY = bank->hotY;
}

// Releases what the record holds but not the record, which is part of the table. A name with size
// 0 is not the record's own and is left alone.
void FreeBankTexture(T_TEXTURE* texture)
{
    DeactivateResource(texture);
    FreeTextureData(texture);
    if (texture->nameSize)
        FreeMem(const_cast<char*>(texture->name));
}

// Queued quads and bound stages point at the textures, which move when the table grows.
void ForgetTextures(const T_TEXTURE_BANK* bank)
{
    for (const T_TEXTURE& texture : bank->textures)
        ForgetTexture(&texture);
}
}

// --- The record

void InitTextureBank(T_TEXTURE_BANK* bank, const T_TEXTURE_BANK_INIT* init)
{
    bank->bankFlags = init->bankFlags;
    bank->textureFlags = init->textureFlags;
    bank->hotX = init->hotX;
    bank->hotY = init->hotY;
    bank->value = init->value;
    // A scale of 0 stands for not given and becomes 1.
    bank->scale = init->scale != 0.0f ? init->scale : 1.0f;
    bank->sourceWidth = bank->sourceHeight = 0;
    // One entry more than asked for, because AddTextureToBank treats the table as full when one
    // place is left. A bank made for 4 textures takes all 4 without its textures being forgotten.
    AddTable(&bank->textures, sizeof(T_TEXTURE), init->textureCount + 1);
}

void FreeBankTextures(T_TEXTURE_BANK* bank)
{
    // The contents go first, while the table that lists them still exists.
    for (T_TEXTURE& texture : bank->textures)
        FreeBankTexture(&texture);
    SubTable(&bank->textures);
}

void FreeTextureBank(T_TEXTURE_BANK* bank)
{
    FreeBankTextures(bank);
    FreeString(&bank->sourceBitmap);
    FreeMem(bank);
}

// Takes over the texture: its record is freed here, so the caller must not use the pointer
// afterwards. The texture in the bank is a new record at the end of the table.
void AddTextureToBank(T_TEXTURE_BANK* bank, T_TEXTURE* texture)
{
    if (!texture)
        return;
    // Done before the new entry is made, while the old addresses are still valid.
    if (bank->textures.count + 1 >= bank->textures.capacity)
        ForgetTextures(bank);
    if (auto* copy = static_cast<T_TEXTURE*>(NewTableEntry(&bank->textures, 1)))
    {
        *copy = *texture;
        // The copied links belong to the list that the original was in; the copy is in none.
        copy->succ = copy->pred = nullptr;
        TakeHotSpot(bank, copy);
    }
    if (texture->succ)
        SubNode(texture);
    // Queued quads may still point at the old record, which is about to be freed.
    ForgetTexture(texture);
    // The record alone is freed, as its data and name now belong to the copy.
    FreeMem(texture);
}

void ReplaceTextureInBank(T_TEXTURE_BANK* bank, T_TEXTURE* texture, uint32_t index)
{
    const uint32_t count = bank->textures.count;
    // Adds at the end first, then moves the new record into place. With 5 textures and index 2 it
    // arrives as entry 5, replaces entry 2, and entry 5 is removed, so the count is 5 again.
    AddTextureToBank(bank, texture);
    // An index past the end leaves the texture appended. An unchanged count means that nothing was
    // added, and the old texture stays.
    if (index >= count || bank->textures.count == count)
        return;
    const auto& textures = bank->textures;
    FreeBankTexture(&textures[index]);
    textures[index] = textures[count];
    // Removed as a bare record: its data now belongs to the entry at index and must not be freed
    // along with it.
    RemoveTableEntry(&bank->textures, nullptr, int32_t(count));
}

T_TEXTURE* SetBankActiveTexture(T_TEXTURE_BANK* bank, uint32_t index)
{
    if (!bank->textures.count)
        return nullptr;
    // An index that is too high picks the last texture: 7 in a bank of 3 gives entry 2. The
    // pointer is good until the table changes.
    T_TEXTURE* texture = &bank->textures[std::min(index, bank->textures.count - 1)];
    TakeHotSpot(bank, texture);
    return texture;
}

// --- Drawing

void DrawImage(T_TEXTURE_BANK* bank, uint32_t index, float x, float y)
{
    // The low 16 bits of the index count, so 0x10002 draws entry 2. An empty bank draws nothing.
    if (T_TEXTURE* texture = SetBankActiveTexture(bank, uint16_t(index)))
        DrawTexture(texture, x, y);
}

void DrawImageScaled(T_TEXTURE_BANK* bank, uint32_t index, float x, float y, float scale)
{
    if (T_TEXTURE* texture = SetBankActiveTexture(bank, uint16_t(index)))
        DrawTextureScaled(texture, x, y, scale);
}

// --- The resource type

namespace
{
uintptr_t ActivateBank(T_TEXTURE_BANK* bank)
{
    for (T_TEXTURE& texture : bank->textures)
    {
        // Textures take the flags of the bank but keep their own active bit. Copying the bank's
        // bit would mark a texture as active before it has been activated.
        texture.flags = uint16_t((bank->flags & ~RES_ACTIVE) | (texture.flags & RES_ACTIVE));
        ActivateResource(&texture);
    }
    return 1;
}

uintptr_t DeactivateBank(T_TEXTURE_BANK* bank)
{
    for (T_TEXTURE& texture : bank->textures)
        DeactivateResource(&texture);
    return 1;
}

// From the picture that it was cut from.
bool ReloadBank(T_TEXTURE_BANK* bank)
{
    const BankConversionParams conversion = {TextureConversion.levelsBuilt, TextureConversion.levelsUsed, TextureConversion.mode};
    // Asking for texture 0 serves as the test that the bank isn't empty. The conversion uses the
    // global settings of the moment, not those from when the bank was loaded.
    return bank->sourceBitmap.text && SetBankActiveTexture(bank, 0) && ReloadBankFromBitmap(bank, bank->sourceBitmap.text, &conversion);
}

uintptr_t TextureBankResourceHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // What value holds depends on the command: a bank, the init record or a path. This pointer is
    // meant for the commands that work on an existing bank.
    auto* bank = reinterpret_cast<T_TEXTURE_BANK*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_TEXTURE_BANK>());
    case HANDLER_KILL:
        // Takes down the list that InitTextureBankSystem added; KillTextureBankSystem itself just
        // deletes the handler.
        SubResourceList(&_PicassoBase->textureBanks, 0);
        return 0;
    case HANDLER_INIT:
        // Here object is the new record and value its settings.
        InitTextureBank(reinterpret_cast<T_TEXTURE_BANK*>(args->object), reinterpret_cast<const T_TEXTURE_BANK_INIT*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeTextureBank(bank);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return _SaveTextureBank(bank);
    case RESOURCE_COMMAND_ACTIVATE:
        return ActivateBank(bank);
    case RESOURCE_COMMAND_DEACTIVATE:
        return DeactivateBank(bank);
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(LoadTextureBank(reinterpret_cast<const char*>(args->value)));
    case RESOURCE_COMMAND_REOPEN:
        // A successful reload returns the same bank, filled anew.
        return ReloadBank(bank) ? args->value : 0;
    default:
        return 0;
    }
}

void FreeTextureBankNode(t_Node* node)
{
    // The links lie inside the bank, so it has to leave the list before its memory is freed.
    SubNode(node);
    FreeTextureBank(static_cast<T_TEXTURE_BANK*>(node));
}
}

void InitTextureBankSystem()
{
    constexpr uint32_t     TAG = 0x00424E4B;        // "BNK"
    const T_RESOURCEH_INIT init = {
        .type = RESOURCE_TEXTURE_BANK, .version = BANK_FILE_VERSION, .tag = TAG, .command = TextureBankResourceHandler,
        .name = "Texture Banks", .folder = "Resources\\TextureBanks\\", .extension = ".bnk", .priority = -15};
    NewResourceHandler(&init);
    AddResourceList(&_PicassoBase->textureBanks, "Texture banks", FreeTextureBankNode, RESOURCE_TEXTURE_BANK);
}

void KillTextureBankSystem()
{
    DelResourceHandler(RESOURCE_TEXTURE_BANK);
}
