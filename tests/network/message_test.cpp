// Objects and records against bytes written by hand.
#include "network/wire.h"

static_assert(MessageId("abc") == 0x352441C2);
static_assert(NET_REQUEST_PING == 0x4844A374 && NET_OBJECT_GAME_DESCRIPTION == 0x7C38C495 && NET_EVENT_FORWARD == 0x629885C6);

TEST(NetObject, WritesAndReadsEveryKindOfField)
{
    const FMATRIX matrix{{1, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, -2, 0, 0, 0.5f}};
    CNetObject    object;
    object.BeginSignature("abc");
    object.WriteU8(0x12);
    object.WriteU16(0x3456);
    object.WriteU32(0x789ABCDE);
    object.WriteFloat(1);
    object.WriteDouble(-2);
    object.WriteString("abc");
    object.WriteObject(CNetObject(NET_REQUEST_PING));
    object.WriteVector({1, 2, -2});
    object.WriteQuaternion({0.5f, 0, 1, 2});
    object.WriteMatrix(matrix);
    EXPECT_EQ(HexOf(object.Bytes()), Hex("c2412435 12 5634 debc9a78 0000803f 00000000000000c0 03000000 616263 04000000 74a34448"
                                         "0000803f 00000040 000000c0   0000003f 00000000 0000803f 00000040"
                                         "0000803f 00000000 00000000 000000c0   00000040 00000000 00000000 00000000"
                                         "00000000 00000000 00000000 00000000   00000000 00000000 00000000 0000003f"));

    CNetObjectMTU read, inner;
    char          text[8];
    ASSERT_TRUE(object.SaveToFile("object.bin") && read.LoadFromFile("object.bin"));
    EXPECT_FALSE(read.IsType(NET_REQUEST_PING));
    ASSERT_TRUE(read.IsTypeSignature("abc"));
    EXPECT_EQ(read.ReadU8(), 0x12);
    EXPECT_EQ(read.ReadU16(), 0x3456);
    EXPECT_EQ(read.ReadU32(), 0x789ABCDEu);
    EXPECT_EQ(read.ReadFloat(), 1);
    EXPECT_EQ(read.ReadDouble(), -2);
    read.ReadString(text);
    EXPECT_STREQ(text, "abc");
    EXPECT_TRUE(read.ReadObject(&inner) && inner.Id() == NET_REQUEST_PING);
    EXPECT_EQ(read.ReadVector().z, -2);
    EXPECT_EQ(read.ReadQuaternion().w, 0.5f);
    EXPECT_THAT(read.ReadMatrix().m, testing::ElementsAreArray(matrix.m));
    EXPECT_TRUE(read.Good() && !read.HasMoreData());
    EXPECT_EQ(read.ReadU32(), 0u);
    EXPECT_FALSE(read.Good());
}

TEST(NetObject, PassesWhatItCannotKeep)
{
    CNetObject large(1), object(2);
    large.WriteString(std::string(1100, 'x'));
    object.WriteString("abcé");
    object.WriteObject(large);
    object.WriteU8(7);

    char           text[5];
    CNetObject1024 small;
    EXPECT_EQ(object.ReadString(text), 3u);
    EXPECT_STREQ(text, "abc") << "half a character isn't kept";
    EXPECT_EQ(object.ReadObject(&small), nullptr);
    EXPECT_EQ(object.ReadU8(), 7);

    small.Begin(3);
    small.WriteObject(large);
    EXPECT_FALSE(small.Good());
}

TEST(NetRecords, HaveTheirFieldsInOrder)
{
    const std::string game   = "95c4387c 02000000 'Cu' 03 08 05 06 05000000 'Ridge' 20000004 01 02 03 04 05 06 07 08 09 0a" + DIGEST_ANN +
                               DIGEST_BOB + "070200c0 b315 0200000a b415 2a000000 50000000 01";
    const std::string member = OBJECT_SESSION_CLIENT + "02000000 'Jo' 05000000 'Anvil' 03000000 'Red' 04000000" + DIGEST_BOB +
                               "070200c0 b315 0200000a b415 01000000 02000000 03000000 04000000 05000000 06";
    CNetObjectMTU object;

    CMBGameDesc5 g;
    ASSERT_TRUE(object.Assign(BytesOf(game)) && g.Unserialize(&object) && g.Serialize(&object));
    EXPECT_EQ(HexOf(object.Bytes()), Hex(game));
    EXPECT_THAT((std::vector<uint32_t>{g.players, g.maxPlayers, g.category, g.gameMode, g.flags, g.race.computerDrivers, g.race.rounds,
                                       g.race.laps, g.publicAddress, g.privatePort, g.sessionId, g.averagePing, g.raceState}),
                ElementsAre(3, 8, 5, 6, GAME_PROTECTED | 0x20, 1, 2, 3, MakeAddress(192, 0, 2, 7), 5556, 42, 80, 1));

    T_MEMBER_DESCRIPTION m;
    ASSERT_TRUE(object.Assign(BytesOf(member)) && m.Unserialize(&object) && m.Serialize(&object));
    EXPECT_EQ(HexOf(object.Bytes()), Hex(member));
    EXPECT_THAT((std::vector<uint32_t>{m.publicPort, m.privateAddress, m.userId, m.profileId, m.gameWord, m.rating, m.playerFlags,
                    m.country}),
                ElementsAre(5555, MakeAddress(10, 0, 0, 2), 1, 2, 3, 4, 5, 6));
    EXPECT_STREQ(m.vehicle, "Anvil");

    // Only newer games send a plate.
    const std::string plated = member + " 05000000 'OB 41'";
    ASSERT_TRUE(object.Assign(BytesOf(plated)) && m.Unserialize(&object) && m.Serialize(&object));
    EXPECT_EQ(HexOf(object.Bytes()), Hex(plated));
    EXPECT_STREQ(m.plate, "OB 41");

    for (const std::string& damaged : {member, std::string("95c4387c 02000000 'Xy' 01")})
    {
        object.Assign(BytesOf(damaged));
        EXPECT_FALSE(g.Unserialize(&object));
        EXPECT_STREQ(g.name, "Cu");
    }
}

TEST(PingWindow, ForgetsAllButTheLastThirty)
{
    cPingWindow window;
    window.Add(1000);
    EXPECT_EQ(window.Deviation(), 0);
    for (int i = 0; i < 30; ++i)
        window.Add(i % 2 ? 40 : 60);
    EXPECT_FLOAT_EQ(window.Mean(), 50);
    EXPECT_FLOAT_EQ(window.Deviation(), 10);
}

TEST(EventPool, OverwritesTheOldest)
{
    CNetEventPool pool;
    pool.Alloc(256);
    for (uint32_t i = 1; i <= 257; ++i)
        pool.Add(T_LAP(i));
    EXPECT_EQ(pool.Find(1), nullptr);
    EXPECT_EQ(HexOf(pool.Find(2)->Bytes()), Hex(EVENT_LAP + "02000000"));
    EXPECT_EQ(HexOf(pool.Find(257)->Bytes()), Hex(EVENT_LAP + "01010000"));
    EXPECT_EQ(EventIdAfter(0xFFFFFFFE), 1u);
}
