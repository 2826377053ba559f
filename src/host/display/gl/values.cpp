/*
 * Turns the device's states into the contents of the four uniform blocks that values.h lays out.
 * Each Fill function writes one block into memory the caller owns; nothing here calls GL or keeps
 * anything between calls. Matrices are 16 floats for row vectors, so translation sits in elements
 * 12 to 14. Lights are wanted in camera space: FillVertexValues multiplies world by view for the
 * vertices, while FillLights moves the lights with the view matrix alone.
 */
#include "host/display/gl/values.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{
// Rows times columns, for row vectors: first a, then b.
void Multiply(const float* a, const float* b, float* product)
{
    // The product is written while a and b are still being read, so it must be neither of them.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
        {
            float sum = 0;
            for (int i = 0; i < 4; ++i)
                sum += a[row * 4 + i] * b[i * 4 + column];
            product[row * 4 + column] = sum;
        }
}

// The cofactors keep normals upright on surfaces when the matrix stretches, and outside when it mirrors.
void FillNormalMatrix(const float* m, T_VECTOR* normalMatrix)
{
    for (int row = 0; row < 3; ++row)
    {
        // Each row is the cross product of the other two, which needs no division and so works for
        // flat matrices too. Stretching x by 2 gives the diagonal 1, 2, 2: the inverse transpose
        // 1/2, 1, 1 times the determinant 2. Lengths are therefore not kept.
        const float* a = m + (row + 1) % 3 * 4;
        const float* b = m + (row + 2) % 3 * 4;
        for (int i = 0; i < 3; ++i)
            normalMatrix[row][i] = a[(i + 1) % 3] * b[(i + 2) % 3] - a[(i + 2) % 3] * b[(i + 1) % 3];
        normalMatrix[row][3] = 0;
    }
    // The determinant, expanded along the first row. Mirroring x gives cofactors 1, -1, -1 and
    // volume -1; turning all signs leaves -1, 1, 1, the mirror itself.
    const float volume = m[0] * normalMatrix[0][0] + m[1] * normalMatrix[0][1] + m[2] * normalMatrix[0][2];
    for (int i = 0; volume < 0 && i < 9; ++i)
        normalMatrix[i / 3][i % 3] *= -1;
}

// A w of 1 moves a place; a w of 0 leaves out the translation, as directions need. Only three
// floats are written, the fourth is the caller's.
void TransformPoint(const float* point, float w, const float* m, float* moved)
{
    for (int i = 0; i < 3; ++i)
        moved[i] = point[0] * m[i] + point[1] * m[4 + i] + point[2] * m[8 + i] + w * m[12 + i];
}

void Normalise(float* direction)
{
    const float length = std::sqrt(direction[0] * direction[0] + direction[1] * direction[1] + direction[2] * direction[2]);
    // A direction of length zero stays zero instead of becoming NaN.
    for (int i = 0; length > 0 && i < 3; ++i)
        direction[i] /= length;
}

void Product(const T_CARD_COLOUR& a, const T_CARD_COLOUR& b, float* product)
{
    product[0] = a.r * b.r;
    product[1] = a.g * b.g;
    product[2] = a.b * b.b;
    product[3] = 0;
}

void FillLight(const T_CARD_LIGHT& light, const T_CARD_MATERIAL& material, const float* view, T_LIGHT_VALUES::T_ONE* values)
{
    TransformPoint(light.position, 1, view, values->place);
    values->place[3] = light.range;
    TransformPoint(light.direction, 0, view, values->direction);
    Normalise(values->direction);
    Product(light.ambient, material.ambient, values->ambient);
    Product(light.diffuse, material.diffuse, values->diffuse);
    Product(light.specular, material.specular, values->specular);
    memcpy(values->attenuation, light.attenuation, sizeof light.attenuation);

    constexpr float SHARPEST_EDGE = 1e-4f;
    const float     outer = std::cos(light.outerCone / 2), inner = std::cos(light.innerCone / 2);
    values->cone[0] = outer;
    // Reciprocal width of the soft edge, in cosines. Cones of 60 and 90 degrees give 1 / (0.866 -
    // 0.707), about 6.3. Equal cones, or an inner one wider than the outer, are held at 10000
    // rather than dividing by zero or turning negative.
    values->cone[2] = 1 / std::max(inner - outer, SHARPEST_EDGE);
    values->cone[3] = light.falloff;
}
}

void UnpackColour(uint32_t colour, float* channels)
{
    // 0x80FF4000 becomes 1, 0.251, 0, 0.502.
    channels[0] = static_cast<float>(colour >> 16 & 255) / 255;
    channels[1] = static_cast<float>(colour >> 8 & 255) / 255;
    channels[2] = static_cast<float>(colour & 255) / 255;
    channels[3] = static_cast<float>(colour >> 24) / 255;
}

void FillPlace(const T_DEVICE_STATES& states, T_PLACE_VALUES* values)
{
    const T_CARD_VIEWPORT& viewport = states.viewport;
    // At least 1, so that the reciprocals stay finite for an empty viewport. Clip space is 2 wide,
    // so at 640 pixels one pixel is 2 / 640 and half of one is 1 / w.
    const float            w = static_cast<float>(std::max(viewport.w, 1)), h = static_cast<float>(std::max(viewport.h, 1));
    *values = {{static_cast<float>(viewport.x), static_cast<float>(viewport.y), w, h},
               {1 / w, 1 / h, states.values[RenderValue::DepthBias], 0}};
}

void FillVertexValues(const T_DEVICE_STATES& states, T_VERTEX_VALUES* values)
{
    const auto matrix = [&states](Transform which) { return states.transforms[which].m; };
    Multiply(matrix(Transform::World), matrix(Transform::View), values->worldView);
    Multiply(values->worldView, matrix(Transform::Projection), values->worldViewProjection);
    FillNormalMatrix(values->worldView, values->normalMatrix);

    const T_BY<RenderValue, float>& state = states.values;
    const T_VECTOR fog   = {state[RenderValue::FogStart], state[RenderValue::FogEnd], state[RenderValue::FogDensity],
                            static_cast<float>(states.render[RenderState::LocalViewer])};
    const T_VECTOR scale = {state[RenderValue::PointScaleA], state[RenderValue::PointScaleB], state[RenderValue::PointScaleC],
                            state[RenderValue::PointSize]};
    memcpy(values->fog, fog, sizeof fog);
    memcpy(values->pointScale, scale, sizeof scale);
    // One copy takes the matrices of all stages, which relies on the texture transforms following
    // Texture0 without gaps.
    memcpy(values->textureMatrices, matrix(Transform::Texture0), sizeof values->textureMatrices);
}

size_t FillLights(const T_DEVICE_STATES& states, T_LIGHT_VALUES* values)
{
    const T_CARD_MATERIAL& material = states.material;
    float                  ambient[4];
    UnpackColour(states.render[RenderState::Ambient], ambient);
    Product({ambient[0], ambient[1], ambient[2], 0}, material.ambient, values->ambientLight);
    // Has to come after Product, which sets this fourth float to 0.
    values->ambientLight[3] = material.power;
    const T_VECTOR emissive = {material.emissive.r, material.emissive.g, material.emissive.b, material.diffuse.a};
    memcpy(values->emissive, emissive, sizeof emissive);

    const float*           view = states.transforms[Transform::View].m;
    T_LIGHT_VALUES::T_ONE* next = values->lights;
    // Lights that are on are packed to the front: with bits 0 and 2 set, lights 0 and 2 fill slots
    // 0 and 1. Slots behind them are not touched.
    for (uint32_t i = 0; i < CARD_LIGHTS; ++i)
        if (states.lightsOn >> i & 1)
            FillLight(states.lights[i], material, view, next++);
    // 32 bytes for the two leading vectors and 112 for each light that is on, so 256 for two
    // lights.
    return static_cast<size_t>(reinterpret_cast<uint8_t*>(next) - reinterpret_cast<uint8_t*>(values));
}

void FillFragmentValues(const T_DEVICE_STATES& states, T_FRAGMENT_VALUES* values)
{
    UnpackColour(states.render[RenderState::FogColour], values->fogColour);
    UnpackColour(states.render[RenderState::TextureFactor], values->textureFactor);
    // Stays in 0..255, unlike the colours; the other three floats are not written.
    values->alphaReference[0] = static_cast<float>(states.render[RenderState::AlphaReference]);
    for (uint32_t stage = 0; stage < TEXTURE_STAGES; ++stage)
        UnpackColour(states.stages[stage][StageState::Constant], values->stageConstants[stage]);
    memcpy(values->bumpMatrix, states.bumpMatrices, sizeof values->bumpMatrix);
}
