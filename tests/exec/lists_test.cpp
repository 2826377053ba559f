/*
 * Checks the engine's linked lists: linking, queues by priority, searching, sorting, emptying and
 * the test of their integrity. ListOf builds a list from names over nodes that it owns, and Names
 * turns a list back into a vector of strings that can be compared. Where release is the subject,
 * the tests use NewTail or NewNameTail instead, whose nodes are freed by the list or a visitor.
 */
#include "exec/core/list.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "exec/exec_base.h"
#include "exec/memory/memory.h"

using testing::ElementsAre;

namespace
{
// A list of nodes that live as long as the test.
class ListOf
{
public:
    // The vector gets its full size before the first node is linked and never grows, because the
    // links are plain addresses into it.
    explicit ListOf(const std::vector<const char*>& names) : m_nodes(names.size())
    {
        InitSimpleList(&list);
        for (size_t i = 0; i < names.size(); ++i)
        {
            m_nodes[i].name = names[i];
            AddTail(&list, &m_nodes[i]);
        }
    }
    t_Node* operator[](size_t index) { return &m_nodes[index]; }

    t_List list{};

private:
    std::vector<t_Node> m_nodes;
};

std::vector<std::string> Names(const t_List& list)
{
    std::vector<std::string> names;
    // Each node needs a name here, since a string cannot be made from null.
    for (const t_Node* node : NodesOf<t_Node>(list))
        names.push_back(node->name);
    return names;
}
}

TEST(Lists, AnEmptyListHasNoNodes)
{
    t_List list{};
    InitSimpleList(&list);
    EXPECT_TRUE(IsListEmpty(&list));
    EXPECT_EQ(SubHead(&list), nullptr);
    EXPECT_EQ(StepListEntries(&list, 0), nullptr);
    EXPECT_EQ(CountListEntries(&list), 0u);
}

TEST(Lists, LinkInBothDirections)
{
    ListOf names({"b", "d"});
    t_Node a{.name = "a"}, c{.name = "c"}, e{.name = "e"};
    AddHead(&names.list, &a);
    // The new node goes behind the given one, while InsertNodeBefore takes the new node first. The
    // list grows from b d to a b d, a b c d and a b c e d.
    InsertNode(names[0], &c);
    InsertNodeBefore(&e, names[1]);
    EXPECT_THAT(Names(names.list), ElementsAre("a", "b", "c", "e", "d"));

    t_Node x{.name = "x"};
    // The new node comes first: x takes the place of c. With e unlinked and a taken from the head,
    // b x d is left.
    ReplaceNode(&x, &c);
    SubNode(&e);
    EXPECT_EQ(SubHead(&names.list), &a);
    EXPECT_THAT(Names(names.list), ElementsAre("b", "x", "d"));
    EXPECT_EQ(TestListIntegrity(&names.list), nullptr);
    // The list and both its ends can be found from a node in the middle, without the list at hand.
    EXPECT_EQ(FindListFromNode(&x), &names.list);
    EXPECT_EQ(FindFirstNode(&x), names[0]);
    EXPECT_EQ(FindLastNode(&x), names[1]);
}

TEST(Lists, AQueueKeepsPriorityThenOrderOfArrival)
{
    t_List list{};
    InitSimpleList(&list);
    // The last node has priority 0 by default. The second 5 goes behind the first one and not in
    // front of it.
    t_Node nodes[] = {{.name = "5 first", .priority = 5}, {.name = "10", .priority = 10},
                      {.name = "5 second", .priority = 5}, {.name = "0"}};
    for (t_Node& node : nodes)
        AddQueue(&list, &node);
    EXPECT_THAT(Names(list), ElementsAre("10", "5 first", "5 second", "0"));
}

TEST(Lists, TransferAppendsInOrder)
{
    ListOf from({"c", "d"});
    ListOf to({"a", "b"});
    TransferList(&from.list, &to.list);
    // The second transfer starts from an empty list and must leave the target as it is.
    TransferList(&from.list, &to.list);
    EXPECT_THAT(Names(to.list), ElementsAre("a", "b", "c", "d"));
    EXPECT_TRUE(IsListEmpty(&from.list));
    EXPECT_EQ(TestListIntegrity(&to.list), nullptr);
}

TEST(Lists, NamesAreFoundWithoutRegardToCase)
{
    // The node without a name must be passed over by both searches, not compared.
    ListOf names({nullptr, "Door", "Window", "Windows"});
    const t_Node* start = names.list.head;
    EXPECT_EQ(FindNode(start, "WINDOW"), names[2]);
    EXPECT_EQ(FindNode(start, "Wind"), nullptr);
    EXPECT_EQ(FindNode(start, nullptr), nullptr);

    struct
    {
        const char* text;
        // The first node that matches wins, so "Win" gives Window and not Windows. An empty text
        // gives the first node that has a name. "OWS" is found in Windows, while "ws" gives
        // nothing.
        t_Node*     found;
    } const cases[] = {{"Win", names[2]}, {"in", names[2]}, {"OWS", names[3]}, {"", names[1]}, {"ws", nullptr}};
    for (const auto& each : cases)
        EXPECT_EQ(FindNodePartial(start, each.text), each.found) << each.text;
}

TEST(Lists, StepStopsAtTheLastNode)
{
    ListOf names({"a", "b", "c"});
    EXPECT_EQ(StepListEntries(&names.list, 1), names[1]);
    // Steps count from 0 at the head, and too many of them end at the last node; only an empty
    // list gives null.
    EXPECT_EQ(StepListEntries(&names.list, 99), names[2]);
    EXPECT_EQ(GetNodePosition(&names.list, names[2]), 2);
    t_Node other{};
    EXPECT_EQ(GetNodePosition(&names.list, &other), -1);
}

TEST(Lists, SortingIsStable)
{
    ListOf names({"pear", "Apple", "fig", "apple", "Fig"});
    SortListByName(names.list.head);
    // Case does not count, so equal names keep their order of arrival: Apple stays before apple,
    // and fig before Fig.
    EXPECT_THAT(Names(names.list), ElementsAre("Apple", "apple", "fig", "Fig", "pear"));
    EXPECT_EQ(TestListIntegrity(&names.list), nullptr);
}

// The destructor frees either what a record owns, or with node size 0 the record itself.
TEST(Lists, EmptyingFreesEveryRecordOnce)
{
    static int calls;
    calls = 0;
    t_List list{};
    InitList(&list, "Test", [](t_Node*) { ++calls; }, 0);
    for (const char* name : {"a", "b", "c"})
        NewTail(&list, sizeof(t_Node), name);
    // The destructor only counts here, so the node size makes EmptyList free the nodes.
    EmptyList(&list, sizeof(t_Node));
    EXPECT_EQ(calls, 3);

    // This destructor frees the node itself, hence the size 0 below; a size would free it a second
    // time.
    list.destructor = [](t_Node* node) { ++calls; DelNameNode(node); };
    char name[] = "owned";
    T_NAME_NODE* node = NewNameTail(&list, name, &calls);
    // Changing the caller's buffer shows that the node holds a copy of the name.
    name[0] = 'x';
    EXPECT_STREQ(node->name, "owned");
    EXPECT_EQ(FindNodeFromData(&list, &calls), node);
    EmptyList(&list, 0);
    EXPECT_EQ(calls, 4);
    EXPECT_TRUE(IsListEmpty(&list));
}

TEST(Lists, VisitorsMayFreeTheirNode)
{
    t_List list{};
    InitSimpleList(&list);
    for (const char* name : {"a", "b", "c"})
        NewTail(&list, sizeof(t_Node), name);
    // The visitor unlinks and frees its node, so the walk must know the next node before it makes
    // the call.
    ApplyFuncToList(&list, [](t_Node* node) -> uintptr_t { DelNode(node); return 0; });
    EXPECT_TRUE(IsListEmpty(&list));
}

TEST(Lists, BrokenLinksAreReported)
{
    static void* reported;
    // The hook is a plain function without captures, so what it sees goes into a static variable.
    SetExecErrorHook([](uint32_t module, uint32_t code, void* address) -> uintptr_t
                     { reported = module == ERROR_LIST && code == 1 ? address : nullptr; return 0; });
    ListOf names({"a", "b", "c"});
    // The chain still runs a, b, c forwards, but c now points back to a. The report names b, whose
    // successor does not point back to it.
    names[2]->pred = names[0];
    EXPECT_EQ(TestListIntegrity(&names.list), names[1]);
    EXPECT_EQ(reported, names[1]);
    EXPECT_EQ(GetErrorList(), &names.list);
    SetExecErrorHook(nullptr);
}
