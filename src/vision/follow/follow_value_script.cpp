// The section FOLLOW_VAL of an object's properties ties it to a source.
#include <algorithm>
#include <iterator>
#include <numbers>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "vision/follow/follow_value.h"
#include "vision/follow/follow_value_digits.h"
#include "vision/follow/follow_value_kinds.h"
#include "vision/scene/animation.h"
#include "vision/scene/material.h"
#include "vision/scene/property_section.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

namespace
{
enum T_FOLLOW_COMMAND : uint16_t
{
    FV_DATA, FV_MATERIAL, FV_TYPE, FV_AXIS, FV_VALUE, FV_MIN, FV_MAX, FV_MIN_HUE, FV_MAX_HUE, FV_MIN_ANGLE,
    FV_MAX_ANGLE, FV_MIN_POS, FV_MAX_POS,
    FV_MIN_VAL, FV_MAX_VAL, FV_BASE, FV_EXCLUDE_CAMERA, FV_EXCLUDE_GAME_MODE, FV_EXCLUDE_GAME_SUBMODE,
    FV_DISPLAY_LEADING_ZERO, FV_ALIGN_LEFT,
    FV_LOW_COLOR, FV_HIGH_COLOR, FV_LOW_VALUE, FV_SPEED, FV_SCALE, FV_OFFSET, FV_ALIGN,
};

constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"FV_DATA", FV_DATA, 1}, {"FV_MATERIAL", FV_MATERIAL, 1}, {"FV_TYPE", FV_TYPE, 1}, {"FV_AXIS", FV_AXIS, 1}, {"FV_VALUE", FV_VALUE, 1},
    {"FV_MIN", FV_MIN, 1}, {"FV_MAX", FV_MAX, 1}, {"FV_MIN_HUE", FV_MIN_HUE, 1}, {"FV_MAX_HUE", FV_MAX_HUE, 1},
    {"FV_MIN_ANGLE", FV_MIN_ANGLE, 1}, {"FV_MAX_ANGLE", FV_MAX_ANGLE, 1}, {"FV_MIN_POS", FV_MIN_POS, 1}, {"FV_MAX_POS", FV_MAX_POS, 1},
    {"FV_MIN_VAL", FV_MIN_VAL, 1}, {"FV_MAX_VAL", FV_MAX_VAL, 1}, {"FV_BASE", FV_BASE, 1},
    {"FV_EXCLUDE_CAMERA", FV_EXCLUDE_CAMERA, SCRIPT_ALL_FIELDS}, {"FV_EXCLUDE_GAME_MODE", FV_EXCLUDE_GAME_MODE, SCRIPT_ALL_FIELDS},
    {"FV_EXCLUDE_GAME_SUBMODE", FV_EXCLUDE_GAME_SUBMODE, SCRIPT_ALL_FIELDS}, {"FV_DISPLAY_LEADING_ZERO", FV_DISPLAY_LEADING_ZERO, 1},
    {"FV_ALIGN_LEFT", FV_ALIGN_LEFT, 1}, {"FV_LOW_COLOR", FV_LOW_COLOR, 1}, {"FV_HIGH_COLOR", FV_HIGH_COLOR, 1}, {"FV_LOW_VALUE", FV_LOW_VALUE, 1},
    {"FV_SPEED", FV_SPEED, 1}, {"FV_SCALE", FV_SCALE, 1}, {"FV_OFFSET", FV_OFFSET, 1}, {"FV_ALIGN", FV_ALIGN, SCRIPT_ALL_FIELDS}, {}};

// Numbers may be given as words: of game modes first, then of their stages, cameras and sides. The first match counts.
constexpr T_VAL2STRING WORDS[] = {
    {0, "TRAINING"}, {1, "RACE"}, {2, "ARCADE)"}, {3, "DUEL"}, {4, "CHAMPIONSHIP"}, {5, "TOURNAMENT"},
    {6, "ADAPT_RACE"}, {7, "CHAMPIONSHIP"},
    {8, "CHASE"}, {9, "GHOST"}, {10, "ATTRACT"}, {11, "DEMO"}, {12, "ENDURANCE"},
    {0, "PRESENTATION"}, {1, "DEMO"}, {2, "FREE_RUN"}, {3, "QUALIFICATION"}, {4, "RACE"},
    {1, "INSIDE"}, {2, "PILOT"}, {3, "FIX3"}, {4, "FIX4"}, {5, "FIX5"}, {6, "FIX6"}, {7, "FOLLOWNEAR"}, {8, "FOLLOWFAR"}, {9, "FOLLOWFAR2"},
    {31, "GAME_OVER"}, {31, "FINISH"},
    {FOLLOW_LEFT, "LEFT"}, {FOLLOW_RIGHT, "RIGHT"}, {FOLLOW_TOP, "TOP"}, {FOLLOW_BOTTOM, "BOTTOM"}, {0x40000, "HIDE_WHEEL"}, {}};

struct T_KIND
{
    const char*    name;
    T_FOLLOW_KIND  kind;
    T_FOLLOW_APPLY apply;
};
constexpr T_KIND KINDS[] = {
    {"POS", FOLLOW_POS, FollowPosition}, {"ROT", FOLLOW_ROT, FollowRotation}, {"SCALE", FOLLOW_SCALE, FollowScale}, {"ANIM", FOLLOW_ANIM, FollowAnimation},
    {"DIGIT", FOLLOW_DIGIT, FollowDigits}, {"SHOW", FOLLOW_SHOW, FollowVisibility}, {"HIDE", FOLLOW_HIDE, FollowVisibility},
    {"COLOR", FOLLOW_COLOR, FollowColour}, {"ALIGN", FOLLOW_ALIGN, FollowWorld}, {"BLINK", FOLLOW_BLINK, FollowBlinking},
    {"OPACITY", FOLLOW_OPACITY, FollowOpacity}, {"TIME", FOLLOW_TIME, FollowTime}, {"MATERIAL_ANIM", FOLLOW_MATERIAL_ANIM, FollowDigits},
    {"TEXTURE_ANIM", FOLLOW_TEXTURE_ANIM, FollowTexture}};

// A word or a number, below 0 too.
float ReadNumber(T_FIELD_CURSOR* cursor)
{
    // Reading moves the cursor, so the sign is looked at through a copy. Text such as -0.5 is read
    // as a plain number; the rest may also be a word, such as RACE, which gives 1 as a game mode.
    T_FIELD_CURSOR same = *cursor;
    return GetScriptString(&same)[0] == '-' ? GetScriptFloat(cursor) : GetScriptFloatValue(WORDS, cursor);
}

// --- FV_DATA

// A source that another object has already gets a copy.
T_FOLLOW_VALUE* CopySource(t_List* list, const T_FOLLOW_VALUE* source)
{
    T_FOLLOW_VALUE* copy = NewFollowValue(list, source->name);
    // The assignment below also overwrites the links of the list node, so they are saved here and
    // put back after it. Otherwise the copy would point to the neighbours of the source.
    const t_Node    own = *copy;
    *copy = *source;
    static_cast<t_Node&>(*copy) = own;
    // These belong to the source's object. With a shared display, PrepareDigits for the copy would
    // free the one that the source still uses.
    copy->digits = nullptr;
    copy->material = nullptr;
    copy->apply = nullptr;
    return copy;
}

void BindSource(T_FOLLOW_VALUE_LIST* group, t_object* object, const char* name)
{
    auto* source = static_cast<T_FOLLOW_VALUE*>(FindNode(group->sources.head, name));
    // Set even when nothing was found: FollowValueCommand then skips the section's other lines
    // instead of changing an earlier source.
    group->current = source;
    if (!source)
    {
        if (group->report)
            ENGINE_FAULT("Could not find element %s attached to object %s", name, object->name);
        return;
    }
    if (source->object)
        group->current = source = CopySource(&group->sources, source);
    source->object = object;
    // A copy brings along the limits and masks of the other object's section, so they start afresh
    // here: the whole natural range, and all mask bits set.
    source->inputLow = source->naturalLow;
    source->inputHigh = source->naturalHigh;
    source->cameraMask = source->gameModeMask = source->gameSubModeMask = 0xFFFFFFFF;
}

// --- FV_MATERIAL

T_MATERIAL* FindOwnMaterial(t_object* object, const char* name)
{
    const auto* table = static_cast<const t_vt*>(FindNode(object->vertexTables->head, name));
    return table ? table->material : nullptr;
}

void BindMaterial(T_FOLLOW_VALUE_LIST* group, const char* name)
{
    t_scene*  scene = group->scene;
    t_object* object = group->current->object;
    // The name of one of the object's tables goes before that of a scene material. With
    // privateMaterials the object gets a material of its own; if that fails, the shared one
    // serves.
    if (T_MATERIAL* own = FindOwnMaterial(object, name))
    {
        T_MATERIAL* copy = group->privateMaterials ? ReplaceObjectMaterial(scene, object, name) : nullptr;
        group->current->material = copy ? copy : own;
        return;
    }
    auto* material = static_cast<T_MATERIAL*>(FindNode(scene->materials.head, name));
    if (!material)
        ENGINE_FAULT("Could not find material %s attached to object %s", name, object->name);
    else
        group->current->material = group->privateMaterials ? DuplicateMaterial(scene, material) : material;
}

// --- FV_TYPE

void PrepareDigits(t_scene* scene, T_FOLLOW_VALUE* source)
{
    // A repeated FV_TYPE line comes here with a display. It is freed first, which resets the
    // materials of the slots before NewDigitDisplay reads them.
    if (source->digits)
        FreeDigitDisplay(source->digits);
    T_DIGIT_DISPLAY* digits = source->digits = NewDigitDisplay(scene, source->object);
    // It may be that no glyphs were found; the 1 keeps base from becoming 0, by which ShowDigits
    // divides.
    const uint32_t   glyphs = std::max(digits->glyphCount, 1u);
    // With 11 glyphs a DIGIT keeps base 10 and has glyph 10 as the blank; with 2 it counts in base
    // 2. MATERIAL_ANIM uses all glyphs as digits, so with 6 of them the number 4 puts glyph 4 on
    // the lowest place.
    if (source->kind == FOLLOW_DIGIT)
        digits->base = std::min(digits->base, glyphs);
    else if (source->kind == FOLLOW_MATERIAL_ANIM)
        digits->base = glyphs;
}

void SetBaseVector(T_FOLLOW_VALUE* source)
{
    // SetKind and SetAxis both call this, so FV_TYPE and FV_AXIS may come in either order.
    if (source->kind == FOLLOW_ROT || source->kind == FOLLOW_SCALE)
        source->base = AxisOf(source->object->relativeMatrix, static_cast<int>(source->axis));
}

void SetKind(t_scene* scene, T_FOLLOW_VALUE* source, const char* name)
{
    const T_KIND* kind = std::find_if(std::begin(KINDS), std::end(KINDS),
                                      [=](const T_KIND& each) { return CompareNoCase(each.name, name) == 0; });
    if (kind == std::end(KINDS))
    {
        ENGINE_FAULT("Unknown Follow val type %s in object %s", name, source->object->name);
        return;
    }
    source->kind = kind->kind;
    source->apply = kind->apply;
    // Position and base vector are taken from the matrix as it is now, so no value may have moved
    // the object before.
    source->position = PositionOf(source->object->relativeMatrix);
    SetBaseVector(source);
    // This replaces an earlier outputMax, so an FV_MAX line for an animation has to follow
    // FV_TYPE.
    if (kind->kind == FOLLOW_ANIM && scene->animations)
        source->outputMax = static_cast<float>(scene->animations->frameCount);
    if (kind->kind == FOLLOW_DIGIT || kind->kind == FOLLOW_TIME || kind->kind == FOLLOW_MATERIAL_ANIM)
        PrepareDigits(scene, source);
}

// --- The other lines

void SetAxis(T_FOLLOW_VALUE* source, const char* name)
{
    constexpr uint32_t axes = 3;
    // Letters before X wrap round to huge unsigned numbers, so one comparison rejects both sides:
    // Y gives 1, W gives 4294967295.
    const uint32_t     axis = static_cast<uint32_t>(name[0] - 'X');
    if (axis >= axes)
        return;
    source->axis = axis;
    SetBaseVector(source);
}

// A bit for each of the fields.
uint32_t ReadBits(T_FIELD_CURSOR* cursor)
{
    uint32_t bits = 0;
    // The list ends with a node that has no successor, and GetScriptValue moves the cursor towards
    // it. The mask keeps the shift below 32. INSIDE and PILOT are 1 and 2 and together give 6.
    while ((*cursor)->succ)
        bits |= 1u << (GetScriptValue(WORDS, cursor) & 31);
    return bits;
}

void SetSpeed(T_FOLLOW_VALUE* source, float value)
{
    // The choice depends on the kind, so the speed of an animation has to follow FV_TYPE; before
    // it, the number would end up in scale.
    if (source->kind == FOLLOW_ANIM)
        SetAnimValue(source->object, value);
    else
        source->scale = value;
}

float ReadInputLimit(const T_FOLLOW_VALUE* source, T_FIELD_CURSOR* cursor)
{
    const float share = ReadNumber(cursor);
    // The limit is a share of the natural range: for 1000 to 9000, 0.25 gives 750 + 2250 = 3000.
    // The current limits play no part, so FV_MIN_VAL and FV_MAX_VAL may come in either order.
    return (1.0f - share) * source->naturalLow + share * source->naturalHigh;
}

void SetDigits(T_DIGIT_DISPLAY* digits, uint16_t id, T_FIELD_CURSOR* cursor)
{
    const auto number = static_cast<uint32_t>(GetScriptNumber(cursor));
    switch (id)
    {
    case FV_BASE:                 digits->base = std::clamp(number, 1u, HIGHEST_BASE); return;
    case FV_DISPLAY_LEADING_ZERO: digits->showsZeros = number != 0; return;
    case FV_ALIGN_LEFT:           digits->alignsLeft = number != 0; return;
    case FV_LOW_COLOR:            digits->lowColour = number; break;
    case FV_HIGH_COLOR:           digits->highColour = number; break;
    case FV_LOW_VALUE:            digits->lowValue = number; break;
    }
    // The cases that return don't get here, so a display without colour or low value lines keeps
    // the colours of its materials.
    UseDigitColours(digits);
}

void SetValue(T_FOLLOW_VALUE* source, uint16_t id, T_FIELD_CURSOR* cursor)
{
    // Angles are written in degrees and kept in radians, 90 as about 1.571. FV_MIN and FV_MAX are
    // stored as they stand, for rotations too.
    constexpr float radians = std::numbers::pi_v<float> / 180.0f;
    switch (id)
    {
    case FV_VALUE:     source->outputMin = source->outputMax = ReadNumber(cursor); break;
    case FV_MIN:
    case FV_MIN_HUE:
    case FV_MIN_POS:   source->outputMin = ReadNumber(cursor); break;
    case FV_MAX:
    case FV_MAX_HUE:
    case FV_MAX_POS:   source->outputMax = ReadNumber(cursor); break;
    case FV_MIN_ANGLE: source->outputMin = ReadNumber(cursor) * radians; break;
    case FV_MAX_ANGLE: source->outputMax = ReadNumber(cursor) * radians; break;
    case FV_MIN_VAL:   source->inputLow = ReadInputLimit(source, cursor); break;
    case FV_MAX_VAL:   source->inputHigh = ReadInputLimit(source, cursor); break;
    case FV_SPEED:
    case FV_SCALE:     SetSpeed(source, GetScriptFloat(cursor)); break;
    case FV_OFFSET:    source->offset = GetScriptFloat(cursor); break;
    case FV_AXIS:      SetAxis(source, GetScriptUpperString(cursor)); break;
    case FV_ALIGN:     source->alignment |= ReadBits(cursor); break;
    // Bits are cleared from the full mask, and several lines add up: with cameras 1 and 2 left out
    // it is 0xFFFFFFF9.
    case FV_EXCLUDE_CAMERA:       source->cameraMask &= ~ReadBits(cursor); break;
    case FV_EXCLUDE_GAME_MODE:    source->gameModeMask &= ~ReadBits(cursor); break;
    case FV_EXCLUDE_GAME_SUBMODE: source->gameSubModeMask &= ~ReadBits(cursor); break;
    default:
        // Digit lines before FV_TYPE, or for a kind without a display, are passed over.
        if (source->digits)
            SetDigits(source->digits, id, cursor);
    }
}

void FollowValueCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    // The item and the list travel in the first field, which is therefore needed for the begin and
    // end of a section too.
    const auto&    field = *static_cast<T_SCRIPT_FIELD*>(cursor);
    auto*          item = reinterpret_cast<T_SCENE_ITEM*>(field.user1);
    auto*          group = reinterpret_cast<T_FOLLOW_VALUE_LIST*>(field.user2);
    // Without this, a section that lacks FV_DATA would change the source of the object before.
    if (id == PROPERTIES_BEGIN)
        group->current = nullptr;
    if (id == PROPERTIES_BEGIN || id == PROPERTIES_END || item->type != RESOURCE_MODEL)
        return;
    if (id == FV_DATA)
        return BindSource(group, static_cast<t_object*>(item), GetScriptUpperString(&cursor));
    if (!group->current)
        return;
    if (id == FV_MATERIAL)
        BindMaterial(group, GetScriptString(&cursor));
    else if (id == FV_TYPE)
        SetKind(group->scene, group->current, GetScriptUpperString(&cursor));
    else
        SetValue(group->current, id, &cursor);
}
}

void BindFollowValues(t_List* objects, T_FOLLOW_VALUE_LIST* group)
{
    // The pointer goes through as a number and comes back in user2 of the first field.
    ReadListPropertySection(objects, "FOLLOW_VAL", COMMANDS, FollowValueCommand, reinterpret_cast<uintptr_t>(group));
}
