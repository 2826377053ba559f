/*
 * Converts the tool's settings to and from a block of 1176 bytes with fixed offsets. Storing and
 * parsing both run through Transfer, whose T_FIELDS argument decides the direction of the copy, so
 * an offset is written down once for both. Storing starts from a zeroed block and works on a copy
 * of the settings. Parsing checks the length, copies the fields and then has LimitConfig force
 * numbers into their ranges, because the bytes may hold anything.
 */
#include "plugins/dovrik/config.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "exec/file/file.h"
#include "intuition/intuition_base.h"

WorldToolConfig::WorldToolConfig()
    : scenesFolder(MakePathFromSystem("Resources\\Scenes")->text), texturesFolder(MakePathFromSystem("Resources\\Textures")->text),
      backgroundColour(SchemeColour(COLOUR_SYSTEM_AREA))
{
    globe.orbit.lightingMode = LIGHTING_SPECULAR;
    globe.orbit.distance = 0.0f;        // not yet set
}

namespace
{
// Shares the stored flags with VP_FIT_SELECTION, so the two bits must stay different.
constexpr uint32_t STORED_MAXIMISED = 0x10;

// One list of fields serves reading and writing.
struct T_FIELDS
{
    T_STORED_CONFIG& bytes;
    bool             isWriting;

    // The number of bytes follows from the type of the field. Widening axisLength at 772 to four
    // bytes, for example, would overwrite normalsLength at 774. memcpy is needed because the byte
    // array has no alignment for larger types.
    template <class T>
    void At(size_t offset, T& value) const
    {
        if (isWriting)
            memcpy(&bytes[offset], &value, sizeof(T));
        else
            memcpy(&value, &bytes[offset], sizeof(T));
    }

    // A text that doesn't fit is stored as the default: a part of a path would name another file.
    void Text(size_t offset, size_t size, std::string& text, const std::string& standard = "") const
    {
        // The text must leave room for a closing zero: in a field of 128 bytes, 127 characters fit
        // and 128 give the default. Writing copies no zero itself, but relies on the block having
        // been zeroed before. When reading, a field without a zero also gives the default.
        char* field = reinterpret_cast<char*>(&bytes[offset]);
        if (!isWriting)
            text = strnlen(field, size) < size ? field : standard;
        else if (const std::string& stored = text.size() < size ? text : standard; stored.size() < size)
            stored.copy(field, size);
    }
};

void TransferView(const T_FIELDS& fields, size_t start, uint16_t number, T_VIEW_CONFIG& view)
{
    T_VP_CONFIG& orbit = view.orbit;
    // Both marks are packed into one local value, which is written out, or replaced by the stored
    // one when reading. When writing, it comes back unchanged, so the last two lines leave the
    // view as it was.
    uint32_t     flags = (orbit.flags & VP_FIT_SELECTION) | (view.isMaximised ? STORED_MAXIMISED : 0);
    fields.At(start, flags);
    fields.At(start + 4, orbit.clearColour);
    fields.At(start + 8, orbit.centre);
    fields.At(start + 36, orbit.pitch);
    fields.At(start + 40, orbit.yaw);
    fields.At(start + 76, orbit.distance);
    // The number is a parameter by value, so what is read here is dropped and can't change which
    // view is filled.
    fields.At(start + 80, number);
    fields.At(start + 82, orbit.viewKind);
    fields.At(start + 84, view.camera);
    fields.At(start + 88, orbit.fieldOfView);
    fields.At(start + 92, orbit.lightingMode);
    fields.At(start + 93, orbit.lodBias);
    orbit.flags |= flags & VP_FIT_SELECTION;
    view.isMaximised = flags & STORED_MAXIMISED;
}

void TransferMaterials(const T_FIELDS& fields, T_MATERIAL_EDITOR_CONFIG& editor)
{
    constexpr size_t nameSize = 32;
    fields.At(528, editor.flags);
    fields.At(532, editor.slot);
    fields.At(534, editor.colour);
    // The last name starts at 536 + 5 * 32 = 696 and ends at 728, where mipLevels begins. More
    // named samples would run into it.
    for (size_t i = 0; i < NAMED_SAMPLES; ++i)
        fields.Text(536 + i * nameSize, nameSize, editor.names[i]);
    fields.At(728, editor.mipLevels);
    fields.At(732, editor.pixelMode);
    fields.At(736, editor.filter);
}

void Transfer(const T_FIELDS& fields, WorldToolConfig& config)
{
    constexpr size_t      viewSize = 96, pathSize = 128;
    const WorldToolConfig standard;

    fields.At(0, config.flags);
    // View 3 starts at 4 + 3 * 96 = 292 and ends at 388, where the globe's block begins.
    for (uint16_t i = 0; i < VIEWS; ++i)
        TransferView(fields, 4 + i * viewSize, i, config.views[i]);
    TransferView(fields, 388, 0, config.globe);
    TransferMaterials(fields, config.materials);
    fields.At(740, config.lightMask);
    fields.At(744, config.smoothMask);
    fields.At(748, config.loadOptions);
    fields.At(752, config.blurPasses);
    fields.At(754, config.blurRadius);
    fields.At(756, config.currentView);
    fields.At(758, config.fieldOfView);
    fields.At(762, config.mode);
    fields.At(766, config.frame);
    fields.At(768, config.axis);
    fields.At(770, config.animationSpeed);
    fields.At(772, config.axisLength);
    fields.At(774, config.normalsLength);
    fields.At(776, config.weldDistance);
    fields.Text(780, pathSize, config.scenesFolder, standard.scenesFolder);
    fields.Text(908, pathSize, config.sceneFile);
    fields.Text(1036, pathSize, config.texturesFolder, standard.texturesFolder);
    fields.At(1164, config.backgroundColour);
    fields.At(1168, config.normalsColour);
}

// --- What was read may be anything

template <class T>
void Limit(T& value, double low, double high)
{
    // NaN is tested first because clamp compares, and comparisons with NaN are false, so it would
    // come through unchanged.
    value = static_cast<T>(std::isnan(static_cast<double>(value)) ? low : std::clamp<double>(value, low, high));
}

void LimitView(T_VP_CONFIG& orbit)
{
    constexpr double farthest = 1e6;
    for (float* value : {&orbit.centre.x, &orbit.centre.y, &orbit.centre.z, &orbit.pitch, &orbit.yaw})
        Limit(*value, -farthest, farthest);
    // Zero must stay allowed: the globe uses it for a distance that is not yet set.
    Limit(orbit.distance, 0, farthest);
    Limit(orbit.viewKind, VIEW_FRONT, VIEW_CAMERA);
    Limit(orbit.fieldOfView, 1, 170);
    Limit(orbit.lightingMode, LIGHTING_NONE, LIGHTING_AUTOMATIC);
    Limit(orbit.lodBias, -MOST_LOD_BIAS, MOST_LOD_BIAS);
}

void LimitConfig(WorldToolConfig& config)
{
    config.flags &= WORLD_STORED_FLAGS;
    config.loadOptions &= LOAD_OPTIONS;
    config.blurRadius = config.blurRadius == 4 ? 4 : 8;
    // The modes have a gap, so a plain range would let 0x10C through; here it becomes MODE_ROTATE.
    config.mode = IsMouseMode(config.mode) ? config.mode : uint16_t{MODE_ROTATE};
    for (T_VIEW_CONFIG& view : config.views)
        LimitView(view.orbit);
    LimitView(config.globe.orbit);
    Limit(config.materials.slot, 0, NAMED_SAMPLES - 1);
    Limit(config.materials.colour, 0, 2);
    Limit(config.blurPasses, 1, 9);
    Limit(config.currentView, 0, VIEWS - 1);
    Limit(config.fieldOfView, 1, 170);
    Limit(config.frame, FRAME_VIEW, FRAME_LOCAL);
    Limit(config.axis, AXIS_X, AXIS_XY);
    Limit(config.animationSpeed, 1, 60);
    Limit(config.axisLength, 1, 64);
    Limit(config.normalsLength, 1, 255);
    Limit(config.weldDistance, 0, 10);
}
}

// Taken by value because Transfer needs a settings object that it may write to, even when storing.
T_STORED_CONFIG StoreWorldToolConfig(WorldToolConfig config)
{
    T_STORED_CONFIG bytes = {};
    Transfer({bytes, true}, config);
    return bytes;
}

bool ParseWorldToolConfig(std::span<const uint8_t> stored, WorldToolConfig* config)
{
    T_STORED_CONFIG bytes;
    // The length is tested before anything is copied, which keeps the caller's settings unchanged
    // on failure. A longer block is accepted and its tail ignored.
    if (stored.size() < bytes.size())
        return false;
    std::copy_n(stored.begin(), bytes.size(), bytes.begin());
    Transfer({bytes, false}, *config);
    LimitConfig(*config);
    return true;
}
