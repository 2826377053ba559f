// A scene of its own for every test. Data tests need no card; what is drawn is looked at through its pixels.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/engine.h"
#include "support/sample_scene.h"
#include "vuzivov/matrix.h"

MATCHER_P2(IsNear, expected, tolerance, "")
{
    return std::hypot(arg.x - expected.x, arg.y - expected.y, arg.z - expected.z) <= tolerance;
}

class cVisionTest : public testing::Test
{
protected:
    explicit cVisionTest(const T_ENGINE_OPTIONS& options = {.level = 0, .backend = DisplayBackend::Null}) : m_engine(options),
                                                                                                            m_sample(new cSampleScene)
    {
        m_scene = m_sample->scene;
        m_white = m_sample->AddMaterial("White", 0xFFFFFFFF);
    }

    ~cVisionTest() override
    {
        delete m_sample;
        EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
    }

    t_object* AddBox(const char* name, const fvector& position, const fvector& half = {1, 1, 1})
    {
        return m_sample->AddBox(name, m_white, position, half);
    }

    // Places it below the parent, where it then stands at that place of the parent's space.
    static void Hang(t_object* parent, t_object* child, const fvector& place)
    {
        AttachObject(parent, child);
        PositionOf(child->relativeMatrix) = place;
    }

    static FMATRIX Placed(const fvector& position, float yaw = 0.0f)
    {
        FMATRIX matrix = *GetIdentityMatrix();
        FMatMakeZYXRot(&matrix, 0, 0, yaw);
        PositionOf(matrix) = position;
        return matrix;
    }

    static fvector WorldPos(const t_object* object)
    {
        fvector position;
        GetObjectWorldPos(object, &position);
        return position;
    }

    static t_vt* TableOf(const t_object* object) { return static_cast<t_vt*>(object->vertexTables->head); }

    cEngine       m_engine;
    cSampleScene* m_sample;
    t_scene*      m_scene;
    T_MATERIAL*   m_white;
};
