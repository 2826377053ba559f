// Live numbers: their sources, and what each kind does to its object.
#include "vision/follow/follow_value.h"

#include <algorithm>
#include <cmath>

#include "exec/memory/memory.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "vision/follow/follow_value_digits.h"
#include "vision/follow/follow_value_kinds.h"
#include "vision/scene/animation.h"
#include "vision/scene/material.h"
#include "vision/scene/object.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

// Turns numbers of the game into changes of objects and materials. RefreshFollowValue drives it:
// EvaluateFollowValue reads the datum, applies offset and scale and clamps it, then the source's
// apply function gets the result, and most of these map it to the output range themselves.
// Exclusions by camera and game mode come last and so overrule what the function did to the
// visibility. A source without an object is left alone, so sources can be declared before they are
// bound.
uint32_t CurrentCameraIndex;
uint32_t CurrentGameMode;
uint32_t CurrentGameSubMode;

constexpr uint32_t NO_EXCLUSION = 0xFFFFFFFF;

// --- Sources

static void KillFollowValue(t_Node* node)
{
    // The display belongs to the source and has to go while the node can still be read.
    if (T_DIGIT_DISPLAY* digits = static_cast<T_FOLLOW_VALUE*>(node)->digits)
        FreeDigitDisplay(digits);
    DelNameNode(node);
}

void InitFollowValueList(T_FOLLOW_VALUE_LIST* group, t_scene* scene, const char* name)
{
    *group = {.scene = scene, .report = true};
    InitList(&group->sources, name, KillFollowValue, 0);
}

T_FOLLOW_VALUE* NewFollowValue(t_List* list, const char* name)
{
    char*    copy;
    uint32_t size;
    allocString(name, &copy, &size);
    auto* source = NewTailOf<T_FOLLOW_VALUE>(list, copy);
    if (!source)
        return nullptr;
    source->scale = source->outputMax = 1.0f;
    // All bits set: hidden in no camera or mode until one is cleared.
    source->cameraMask = source->gameModeMask = source->gameSubModeMask = NO_EXCLUSION;
    return source;
}

void RemoveFollowValues(T_FOLLOW_VALUE_LIST* group)
{
    for (T_FOLLOW_VALUE* source : group->sources)
        if (!source->object)
            KillFollowValue(source);
}

// --- Values

static float ReadDatum(const T_FOLLOW_VALUE* source)
{
    const void* data = source->data;
    if (!data)
        return 0.0f;
    switch (source->dataType)
    {
    case FOLLOW_U8:    return *static_cast<const uint8_t*>(data);
    case FOLLOW_S8:    return *static_cast<const int8_t*>(data);
    case FOLLOW_U16:   return *static_cast<const uint16_t*>(data);
    case FOLLOW_S16:   return *static_cast<const int16_t*>(data);
    case FOLLOW_U32:   return static_cast<float>(*static_cast<const uint32_t*>(data));
    case FOLLOW_S32:   return static_cast<float>(*static_cast<const int32_t*>(data));
    case FOLLOW_FLOAT: return *static_cast<const float*>(data);
    case FOLLOW_BITS:
    {
        // For bits the natural high is a mask, not a limit. With 6, a word of 7 gives 1 and a word
        // of 5 gives 0, since both bits are needed.
        const auto mask = static_cast<uint32_t>(source->naturalHigh);
        return (*static_cast<const uint32_t*>(data) & mask) == mask ? 1.0f : 0.0f;
    }
    default: return 0.0f;
    }
}

float EvaluateFollowValue(const T_FOLLOW_VALUE* source)
{
    const float value = (ReadDatum(source) + source->offset) * source->scale;
    // The limits may be given in either order; equal ones mean that nothing is clamped.
    const auto [low, high] = std::minmax(source->inputLow, source->inputHigh);
    return low == high ? value : std::clamp(value, low, high);
}

// From the input's range into that of the output.
static float MapValue(const T_FOLLOW_VALUE* source, float value)
{
    const float range = source->inputHigh - source->inputLow;
    // Input 0 to 200 and output 0 to 90 turn 50 into 22.5. A reversed input works too: from 100 to
    // 0, 25 lies at three quarters. An empty range passes the value on, which avoids a division by
    // 0.
    return range == 0.0f ? value : (value - source->inputLow) / range * (source->outputMax - source->outputMin) + source->outputMin;
}

// Digits and pictures have no sign.
static uint32_t WholeNumber(float value)
{
    // The largest float below 2^32: converting a larger one to uint32_t would be undefined.
    constexpr float most = 4294967040.0f;
    return static_cast<uint32_t>(std::clamp(value, 0.0f, most));
}

// --- What the kinds do

static void Show(t_object* object, bool isShown)
{
    object->objectFlags = isShown ? object->objectFlags & ~uint32_t{OBJ_HIDDEN} : object->objectFlags | OBJ_HIDDEN;
}

// On a screen of another shape than the usual one, aligned objects keep their place at its edge.
static float CalcAlignedWay(const T_FOLLOW_VALUE* source)
{
    constexpr float    usualAspect = 1.7777778f, share = 0.7f;
    constexpr uint32_t sides = 1u << FOLLOW_LEFT | 1u << FOLLOW_RIGHT;
    // At x1 / y1 = 2.3333 this is 0.3889. An object aligned left or right at x = -2 then moves by
    // -0.7778, so further out on its own side; with only top or bottom set, the way stays 0.3889.
    const float        way = (static_cast<float>(_PicassoBase->x1) / static_cast<float>(_PicassoBase->y1) - usualAspect) * share;
    return source->alignment & sides ? source->position.x * way : way;
}

void FollowPosition(T_FOLLOW_VALUE* source, float value)
{
    FMATRIX&    matrix = source->object->relativeMatrix;
    const float way = source->alignment ? CalcAlignedWay(source) : MapValue(source, value);
    // Starts from the place at binding, not from that of the last frame, so the ways don't add up.
    PositionOf(matrix) = source->position + AxisOf(matrix, static_cast<int>(source->axis)) * way;
}

void FollowRotation(T_FOLLOW_VALUE* source, float value)
{
    FMATRIX&      matrix = source->object->relativeMatrix;
    // The rotation is built anew from the axis and angle, so the position is put aside and
    // restored afterwards.
    const fvector position = PositionOf(matrix);
    FQUATERNION   turn;
    FQuaternionFromAxisAngle(&source->base, &turn, MapValue(source, value));
    FQuaternionToFMatrix(&turn, &matrix);
    PositionOf(matrix) = position;
}

void FollowScale(T_FOLLOW_VALUE* source, float value)
{
    // Base is the row as it was kept, so the factor doesn't compound from frame to frame.
    AxisOf(source->object->relativeMatrix, static_cast<int>(source->axis)) = source->base * MapValue(source, value);
}

void FollowAnimation(T_FOLLOW_VALUE* source, float value)
{
    SetObjectAnimFrame(source->object, MapValue(source, value));
}

void FollowDigits(T_FOLLOW_VALUE* source, float value)
{
    if (source->digits)
        ShowDigits(source->digits, WholeNumber(value));
}

// Seconds and thousandths take the five lowest digits, minutes those before.
void FollowTime(T_FOLLOW_VALUE* source, float value)
{
    constexpr uint32_t minute = 60000, gap = 40000;
    const uint32_t     time = WholeNumber(value);
    // 83456 holds one minute, so 40000 is added and the digits show 123456: 1 minute, 23.456
    // seconds.
    if (source->digits)
        ShowDigits(source->digits, time + time / minute * gap);
}

void FollowTexture(T_FOLLOW_VALUE* source, float value)
{
    T_MATERIAL*     material = source->material;
    T_TEXTURE_BANK* bank = material ? material->bank : nullptr;
    if (!bank || bank->textures.count == 0)
        return;
    // Numbers past the last picture start over: with four pictures and a scale of 1, 6 shows
    // picture 2.
    material->stages[0] = material->slots[SLOT_DIFFUSE] =
        SetBankActiveTexture(bank, WholeNumber(bank->scale * value) % bank->textures.count);
}

void FollowVisibility(T_FOLLOW_VALUE* source, float value)
{
    // Here the output range is a window in percent of the natural range. With 0 to 8000 and a
    // window of 75 to 100, 7000 is 87.5 percent and shows the object.
    const float percent = (value - source->naturalLow) * 100.0f / (source->naturalHigh - source->naturalLow);
    Show(source->object, percent >= source->outputMin && percent <= source->outputMax);
}

// Without a period it shines for as long as the value isn't 0.
void FollowBlinking(T_FOLLOW_VALUE* source, float value)
{
    const uint32_t number = WholeNumber(value), period = WholeNumber(source->outputMax);
    // With a period of 10, 1 to 5 shine, 6 to 9 are dark and 10 shines again; 0 itself is dark.
    Show(source->object, number != 0 && (period == 0 || number % period <= period / 2));
}

void FollowColour(T_FOLLOW_VALUE* source, float value)
{
    T_MATERIAL* material = source->material;
    if (!material)
        return;
    // Only the hue follows the value; the material keeps its alpha.
    const T_HSIA hue = {MapValue(source, value), 255.0f, 255.0f, 255.0f};
    T_RGBA       colour;
    HSIToRGB(&hue, &colour);
    material->ambient = {colour.r / 255.0f, colour.g / 255.0f, colour.b / 255.0f, material->ambient.a};
    CalcMaterialColours(material);
}

void FollowOpacity(T_FOLLOW_VALUE* source, float value)
{
    if (source->material)
        SetMaterialOpacity(source->material, static_cast<uint8_t>(std::clamp(MapValue(source, value), 0.0f, 255.0f)));
}

// Whatever its parent does, the object stands as the world does.
void FollowWorld(T_FOLLOW_VALUE* source, float)
{
    t_object* object = source->object;
    if (!object->parent)
        return;
    FMATRIX parent;
    CalcParentMatrix(ParentOf(object), &parent);
    // The transpose of a pure rotation is its inverse, so the parent's turn cancels out.
    TransposeFMatrixRot(&parent, &object->relativeMatrix);
}

// --- Every frame

static bool IsExcluded(const T_FOLLOW_VALUE* source)
{
    // Only the low five bits of the number count, as a shift by 32 or more is undefined: 33 tests
    // the same bit as 1.
    const auto excludes = [](uint32_t mask, uint32_t number) { return !(mask >> (number & 31) & 1); };
    return excludes(source->cameraMask, CurrentCameraIndex) || excludes(source->gameModeMask, CurrentGameMode) ||
           excludes(source->gameSubModeMask, CurrentGameSubMode);
}

void RefreshFollowValue(T_FOLLOW_VALUE* source)
{
    if (!source->object)
        return;
    if (source->apply)
        source->apply(source, EvaluateFollowValue(source));
    // Without exclusions the hidden flag isn't touched, so an object that something else has
    // hidden stays so.
    if ((source->cameraMask & source->gameModeMask & source->gameSubModeMask) == NO_EXCLUSION)
        return;
    // These kinds choose the visibility themselves; showing them here would undo that in every
    // frame.
    const bool decidesItself = source->kind == FOLLOW_SHOW || source->kind == FOLLOW_HIDE || source->kind == FOLLOW_BLINK;
    if (IsExcluded(source))
        Show(source->object, false);
    else if (!decidesItself)
        Show(source->object, true);
}
