// How a material's textures and numbers decide the way it is drawn.
#include "vision_context.h"

// Sets the textures, amounts and opacity of materials and checks what is derived from them: the
// blending bits of the mode, the mix factor and the stages. The derived values follow when the
// update function is called, so each test fills in its inputs first. Textures are counted by their
// users, and the last test follows that count through a copy, the removal of the original and the
// release of the last use.
class cMaterialTest : public cVisionTest
{
protected:
    // Both alpha flags are cleared before the wanted ones are set, so that the case decides about
    // them and not the way the checker was made.
    static T_TEXTURE* Texture(const char* name, uint32_t flags = 0)
    {
        T_TEXTURE* texture = MakeCheckerTexture(name, 8, 2, 0xFFFF0000, 0xFF00FF00);
        texture->textureFlags = (texture->textureFlags & ~uint32_t{TEXTURE_ALPHA | TEXTURE_ALPHA_MASK}) | flags;
        return texture;
    }
};

TEST_F(cMaterialTest, OpacityAndTheTexturesAlphaChooseTheBlending)
{
    struct T_CASE
    {
        const char* name;
        uint8_t     opacity;
        uint32_t    textureFlags;
        bool        hasOpacityMap;
        uint8_t     amount;         // of that map
        uint8_t     additive;
        uint32_t    expected;
    };
    // "fence" and "soft edges" differ in the amount alone: 30 gives testing and blending, 100
    // gives plain alpha from the texture. A mask flag leads to the test even at 100, and an
    // opacity map without alpha falls back to the iterated alpha.
    const T_CASE cases[] = {
        {"opaque", 255, 0, false, 100, 0, 0},
        {"picture with unused alpha", 255, TEXTURE_ALPHA, false, 100, 0, VT_ONE_TEXTURE_SET},
        {"half there", 128, 0, false, 100, 0, VT_ITER_ALPHA},
        {"half there, added", 128, 0, false, 100, 1, (VT_ITER_ALPHA & ~VT_BLEND) | VT_ADD},
        {"fence", 255, TEXTURE_ALPHA, true, 30, 0, VT_TEST_AND_BLEND},
        {"leaves with a mask", 255, TEXTURE_ALPHA | TEXTURE_ALPHA_MASK, true, 100, 0, VT_TEST_AND_BLEND},
        {"soft edges", 255, TEXTURE_ALPHA, true, 100, 0, VT_TEX_ALPHA},
        {"map without alpha", 255, 0, true, 100, 0, VT_ITER_ALPHA},
    };
    for (const T_CASE& each : cases)
    {
        SCOPED_TRACE(each.name);
        T_TEXTURE*  texture = Texture(each.name, each.textureFlags);
        T_MATERIAL* material = m_sample->AddMaterial(each.name, 0xFFFFFFFF, {{SLOT_DIFFUSE, texture}});
        if (each.hasOpacityMap)
        {
            // The same texture now sits in a second slot, which needs a use of its own; otherwise
            // giving up both slots would count down once too often.
            ++texture->useCount;
            SetMaterialTextureAndMode(material, texture, SLOT_OPACITY);
        }
        material->amounts[SLOT_OPACITY] = each.amount;
        material->opacity = each.opacity;
        material->additive = each.additive;
        // Has to come after the amount, the opacity and the additive flag, as the mode is worked
        // out from them here.
        UpdateMaterialStages(material);
        EXPECT_EQ(material->mode & VT_ALPHA_MASK, each.expected);
    }
}

TEST_F(cMaterialTest, MixFactorSharesBetweenPictureAndReflexion)
{
    // A negative amount stands for a missing texture: its bit is left out of loadedSlots. The
    // amount itself then becomes 255 in eight bits, which must not count.
    const auto factor = [&](int picture, int reflexion)
    {
        T_MATERIAL material;
        InitMaterialRecord(&material);
        material.loadedSlots = (picture >= 0 ? 1u << SLOT_DIFFUSE : 0) | (reflexion >= 0 ? 1u << SLOT_REFLEXION : 0);
        material.amounts[SLOT_DIFFUSE] = static_cast<uint8_t>(picture);
        material.amounts[SLOT_REFLEXION] = static_cast<uint8_t>(reflexion);
        SetMatMixFactor(&material);
        return material.mixFactor;
    };
    // The factor is the reflexion's share, and the weaker of the two gets half of its ratio to the
    // stronger. 100 and 50 give 50 / 100 / 2 = 0.25; 50 and 100 leave 1 - 0.25 = 0.75.
    EXPECT_FLOAT_EQ(factor(100, 50), 0.25f);
    EXPECT_FLOAT_EQ(factor(100, 100), 0.5f);
    EXPECT_FLOAT_EQ(factor(50, 100), 0.75f);
    EXPECT_FLOAT_EQ(factor(-1, 100), 1.0f);
    EXPECT_FLOAT_EQ(factor(-1, -1), 1.0f);
}

TEST_F(cMaterialTest, CopiesUseTheTexturesToo)
{
    T_TEXTURE*  texture = Texture("Shared");
    T_MATERIAL* material = m_sample->AddMaterial("First", 0xFFFFFFFF, {{SLOT_DIFFUSE, texture}});
    T_MATERIAL* copy = DuplicateMaterial(m_scene, material);
    EXPECT_EQ(texture->useCount, 2u);
    // The copy must hold a use of its own, or the texture would go together with the original.
    RemoveResource(material);
    EXPECT_EQ(copy->stages[0], texture);

    ReleaseMaterialTexture(copy, SLOT_DIFFUSE);
    EXPECT_EQ(copy->stages[0], nullptr);
    EXPECT_EQ(copy->mode & VT_TEXTURE_MASK, 0u);
    // That was the last use, so the texture has left the list as well.
    EXPECT_EQ(FindNode(_PicassoBase->textures.head, "Shared"), nullptr);
}
