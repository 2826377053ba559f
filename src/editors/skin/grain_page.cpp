// The surface of the paint: its grain, and on the material page also how it shines.
#include <cmath>

#include "editors/skin/paint_page.h"

namespace
{
constexpr T_AMOUNT_RANGE BYTE_RANGE = {0, 255, 25};

void ChooseGrain(const std::string& file)
{
    // An empty file takes the grain away.
    SetSkinGrain(SkinTool->skin, file);
    SkinToolApplyChange();
}

class cGrainPage : public cPaintPage
{
public:
    using cPaintPage::cPaintPage;

protected:
    cLabel Caption() const override { return SKIN_TEXT_GRAIN_CAPTION; }

    void AddRows() override
    {
        T_SKIN*       skin = SkinTool->skin;
        // The slider runs against the scale: a scale of 1 lies at 0. Rounding makes a stored
        // choice come back unchanged: 100 is kept as 155 / 255, which may come out a hair off, and
        // cutting off the fraction could then show 99.
        const int32_t size = static_cast<int32_t>(std::lround(255 - skin->grain_scale * 255));
        AddSlider(SKIN_TEXT_RGB_GAIN, skin->rgb_gain, BYTE_RANGE, [skin](int32_t gain) { skin->rgb_gain = static_cast<uint8_t>(gain); });
        AddSlider(SKIN_TEXT_ALPHA_GAIN, skin->alpha_gain, BYTE_RANGE,
                  [skin](int32_t gain) { skin->alpha_gain = static_cast<uint8_t>(gain); });
        // The end at 254 keeps the scale at 1 / 255 or more, so it can't become zero.
        AddSlider(SKIN_TEXT_SIZE, size, {0, 254, 25},
                  [skin](int32_t chosen) { skin->grain_scale = static_cast<float>(255 - chosen) / 255; });
    }

    void AddTiles() override
    {
        AddCommonIcons(PAGE_COPY_GRAIN, SkinTool->skin->grain_texture ? +[] { ChooseGrain(""); } : nullptr);
        AddPictures(SkinTool->grain_items, TextOf(SkinTool->skin->grain_name), [](const T_PICTURE_ITEM& item) { ChooseGrain(item.file); });
    }
};

class cMaterialPage final : public cGrainPage
{
public:
    using cGrainPage::cGrainPage;

private:
    // Undoing gives the skin new layers.
    static T_SKIN_LAYER& Body() { return SkinTool->skin->layers[0]; }

    void AddRows() override
    {
        // Body reads the first layer unchecked, so a skin without layers gets the grain rows
        // alone.
        if (SkinTool->skin->layer_count > 0)
        {
            // The slider grows with the highlight's width, and has most of its way for the wide ones.
            const int32_t width = static_cast<int32_t>((1 - std::sqrt(Body().shininess / 255.0f)) * 255);
            // The setter squares what the square root took apart. A shininess of 64 lies at 127,
            // and 128 * 128 / 255 gives 64 again. Whole numbers make some values come back
            // slightly changed.
            AddSlider(SKIN_TEXT_SHININESS, width, BYTE_RANGE,
                      [](int32_t now) { Body().shininess = static_cast<uint8_t>((255 - now) * (255 - now) / 255); });
            AddSlider(SKIN_TEXT_HIGHLIGHTS, Body().shininess_level, BYTE_RANGE,
                      [](int32_t now) { Body().shininess_level = static_cast<uint8_t>(now); });
            AddSlider(SKIN_TEXT_REFLECTION, Body().env_strength, BYTE_RANGE,
                      [](int32_t now) { Body().env_strength = static_cast<uint8_t>(now); });
        }
        m_page.Heading(PAGE_GRAIN);
        // The grain rows are the base page's own, so a change there shows on both pages.
        cGrainPage::AddRows();
    }
};
}

const T_MENU_PAGE SkinGrainPage    = PaintPage<cGrainPage>(PAGE_GRAIN);
const T_MENU_PAGE SkinMaterialPage = PaintPage<cMaterialPage>(PAGE_MATERIAL);
