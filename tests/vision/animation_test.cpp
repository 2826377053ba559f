// Objects and cameras that move by keyframes.
#include "scene_file_context.h"

// Checks that keyframes place objects and cameras where their keys say, and that the clock of a
// scene drives them. The fixture gives one object a track of three position keys. Most tests skip
// the clock and apply a frame directly through At, which then reads the object's matrix. The clock
// tests instead run the preRender handlers and look at the frame of the animation set.
class cAnimation : public cSceneFileTest
{
protected:
    cAnimation()
    {
        m_scene = Load();
        T_OBJECT_INIT init;
        SetDefaultObjectInit(&init);
        m_object = CreateSubObject(&m_scene->root, "Thing", &init);
        auto* keyframes = static_cast<T_KEYFRAMES*>(NewObjectAnim(m_scene, "Thing", m_object)->data);
        // Three keys in a length of 21 frames; a looping animation wraps there, so frame 28 shows
        // frame 7.
        keyframes->position = {3, 21, static_cast<T_POS_KEY*>(AllocMemC(3 * sizeof(T_POS_KEY)))};
        // A key holds its frame, the frames up to the next key, its position and the change per
        // frame. The first goes from frame 5 to 10 by 1 in x each frame, so it arrives at 5, where
        // the second key begins.
        const T_POS_KEY keys[] = {{5, 5, {0, 0, 0}, {1, 0, 0}}, {10, 10, {5, 0, 0}, {0, 1, 0}}, {20, 0, {5, 10, 0}, {}}};
        std::copy_n(keys, 3, keyframes->position.keys);
        PrepareObjectAnim(m_object);
    }

    fvector At(float frame)
    {
        ApplySceneAnims(m_scene, frame);
        return PositionOf(m_object->relativeMatrix);
    }

    t_scene*  m_scene;
    t_object* m_object;
};

TEST_F(cAnimation, PositionsRunFromKeyToKey)
{
    struct T_CASE { float frame; fvector position; };
    // Frame 7.5 is 2.5 frames into the first key, hence x = 2.5. Frame 0 lies 5 before that key
    // and runs its motion backwards to -5. The frames are not in rising order, so going back is
    // tried as well.
    for (const T_CASE& each : {T_CASE{5, {0, 0, 0}}, {7.5f, {2.5f, 0, 0}}, {15, {5, 5, 0}}, {20, {5, 10, 0}},
                               {10, {5, 0, 0}}, {0, {-5, 0, 0}},
                               {21 + 7, {2, 0, 0}}})
        EXPECT_THAT(At(each.frame), LiesAt(each.position, 1e-4f)) << each.frame;
}

TEST_F(cAnimation, WithoutLoopItStaysAtItsEnd)
{
    SetObjectAnimLoop(m_object, 0);
    StartObjectAnimation(m_object);
    EXPECT_THAT(At(12), LiesAt(fvector{5, 2, 0}, 1e-4f));
    EXPECT_TRUE(m_object->animation->flags & ANIM_RUNNING);
    // Far beyond the last key the object keeps that key's position, and the running flag drops by
    // itself.
    EXPECT_THAT(At(500), LiesAt(fvector{5, 10, 0}, 1e-4f));
    EXPECT_FALSE(m_object->animation->flags & ANIM_RUNNING);
    // With 0.5 the keys pass at half speed: frame 24 now shows what frame 12 showed above,
    // although the animation had ended.
    SetAnimValue(m_object, 0.5f);
    EXPECT_THAT(At(24), LiesAt(fvector{5, 2, 0}, 1e-4f));
}

TEST_F(cAnimation, TheSceneRunsInRealTimeAndStartsAnew)
{
    T_ANIM_SET* set = GetSceneAnimSet(m_scene);
    set->frameCount = 1'000'000;                // no machine is so busy that the scene ends by itself
    set->frameRate = 1000;
    RefreshHandlers(m_scene->preRender.head);
    EXPECT_EQ(set->frame, 0);                   // not running yet
    SetSceneAnimRunning(m_scene, true);
    RefreshHandlers(m_scene->preRender.head);
    EXPECT_EQ(set->frame, 0);                   // the time before the start doesn't count
    // At 1000 frames a second a frame lasts a millisecond, so 3 ms are worth about 3 frames.
    Pause(3);
    RefreshHandlers(m_scene->preRender.head);
    EXPECT_GT(set->frame, 2.0f);
    // The clock already stands beyond 2, so the next refresh finds the end passed and goes back to
    // 0.
    set->frameCount = 2;
    Pause(3);
    RefreshHandlers(m_scene->preRender.head);
    EXPECT_EQ(set->frame, 0);
}

TEST_F(cAnimation, AfterAMergeEachSetKeepsItsOwnClock)
{
    t_scene*    other = Load();
    T_ANIM_SET *own = GetSceneAnimSet(m_scene), *brought = GetSceneAnimSet(other);
    brought->frame = 500;
    brought->frameCount = 1000;
    // Only the set that is brought in runs. Its first refresh adds no time, so it must still show
    // exactly 500, while the other one stays at 0.
    brought->setFlags |= ANIM_SET_RUNNING | ANIM_SET_RESTART;
    MergeScene(other, m_scene);
    RefreshHandlers(m_scene->preRender.head);
    EXPECT_EQ(own->frame, 0);
    EXPECT_EQ(brought->frame, 500);
}

TEST_F(cAnimation, CopiesMoveByTheSameKeys)
{
    t_object* copy = CloneObject(m_object, "Copy", 0);
    // The original goes before the frame is applied, so the copy has to move without it.
    RemoveResource(m_object);
    ApplySceneAnims(m_scene, 15);
    EXPECT_THAT(PositionOf(copy->relativeMatrix), LiesAt(fvector{5, 5, 0}, 1e-4f));
}

TEST_F(cAnimation, ACameraRollsAndZoomsAndFollowsItsParent)
{
    auto* camera = static_cast<T_3D_CONTEXT*>(CreateResource(&m_scene->contexts, "Eye", nullptr, RES_OWN_NAME));
    auto* keyframes = static_cast<T_KEYFRAMES*>(NewObjectAnim(m_scene, "Eye", camera)->data);
    for (T_KEY_TRACK<T_SCALAR_KEY>* track : {&keyframes->roll, &keyframes->fieldOfView})
    {
        *track = {1, 11, AllocRecord<T_SCALAR_KEY>()};
        // One key from frame 0 with 0.1 per frame gives 1 at frame 10, for the roll in radians as
        // for the field of view. The length of 11 keeps frame 10 from wrapping.
        track->keys[0] = {0, 10, 0, 0.1f};
    }
    camera->attachedTo = m_object;
    PositionOf(camera->localMatrix) = {0, 0, 2};
    PrepareObjectAnim(camera);
    ApplySceneAnims(m_scene, 10);
    EXPECT_NEAR(camera->camera.fieldOfView, 1, 1e-5f);
    // At frame 10 the parent is at (5, 0, 0), and the camera's own offset of 2 in z comes on top.
    EXPECT_THAT(PositionOf(camera->camera.matrix), LiesAt(fvector{5, 0, 2}, 1e-4f));
    EXPECT_THAT(AxisOf(camera->camera.matrix, 2), LiesAt(fvector{0, 0, 1}, 1e-4f));
    // The roll turns the camera about its view axis, which therefore stays as it was. The absolute
    // value leaves the sense of the turn open.
    EXPECT_NEAR(std::fabs(AxisOf(camera->camera.matrix, 0).y), std::sin(1.0f), 1e-4f);
}
