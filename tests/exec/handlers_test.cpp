/*
 * Fills a list with handlers and checks what a refresh pass makes of it: the order, an early end,
 * and changes to the list from inside the pass. Add gives a handler the common callback Refresh
 * and hands it its action as user data; Pass runs the list and returns the names noted on the way.
 * The last test leaves refreshing aside and checks which words reach a handler's command function.
 */
#include "exec/core/handler.h"

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace
{
// A list of handlers that note their names when they are refreshed, then do what the test gave them to do.
class Handlers : public testing::Test
{
protected:
    Handlers() { InitList(&list, "Handlers", DelHandler, 0); }
    ~Handlers() override { EmptyList(&list, 0); }

    t_Handler* Add(const char* name, int16_t priority = 0, std::function<void()> action = {})
    {
        // The action sits in its own allocation, so the pointer kept by the handler stays valid
        // when the vector grows. It also outlives the handler, which may therefore delete itself
        // in the middle of its action.
        actions.push_back(std::make_unique<std::function<void()>>(std::move(action)));
        return NewHandler(&list, nullptr, Refresh, name, priority, sizeof(t_Handler), actions.back().get());
    }

    static void Refresh(t_Handler* handler)
    {
        // The name is noted first, since the action may free the handler.
        refreshed.push_back(handler->name);
        if (const auto& action = *static_cast<std::function<void()>*>(handler->userData))
            action();
    }

    std::vector<std::string> Pass()
    {
        // The names are static because Refresh is a plain function without access to the fixture,
        // so each pass has to clear them.
        refreshed.clear();
        RefreshHandlers(list.head);
        return refreshed;
    }

    t_List                                              list{};
    std::vector<std::unique_ptr<std::function<void()>>> actions;
    inline static std::vector<std::string>              refreshed;
};
}

TEST_F(Handlers, RunByPriorityThenInOrderOfArrival)
{
    Add("low", -20);
    Add("first", 32767);
    Add("second", 32767);
    Add("middle");
    EXPECT_THAT(Pass(), ElementsAre("first", "second", "middle", "low"));
}

TEST_F(Handlers, MayEndThePass)
{
    Add("a", 2, StopRefresh);
    Add("b", 1);
    EXPECT_THAT(Pass(), ElementsAre("a"));
}

// Opening a session deletes the window handler and others from inside a pass.
TEST_F(Handlers, MayRemoveThemselvesAndAnyOther)
{
    t_Handler* a = Add("a", 5);
    t_Handler* b = nullptr;
    t_Handler* c = nullptr;
    // When b runs, a is done and c would be next: the pass has to go on at d although both
    // neighbours and b itself are gone. The capture is by reference because b and c get their
    // values only after this line's Add has been called.
    b            = Add("b", 4, [&] { DelHandler(b), DelHandler(a), DelHandler(c); });
    c            = Add("c", 3);
    // Priority 1 puts the new handler behind d, where the running pass still reaches it.
    Add("d", 2, [&] { Add("late", 1); });
    EXPECT_THAT(Pass(), ElementsAre("a", "b", "d", "late"));
}

TEST_F(Handlers, AHandlerMayRunAListOfItsOwn)
{
    t_List inner{};
    InitList(&inner, "Inner", DelHandler, 0);
    static t_Handler* outer;
    outer = Add("outer", 1, [&] { RefreshHandlers(inner.head); });
    Add("next");
    // The inner handler deletes the outer one whose callback is still running, then ends its own
    // pass. StopRefresh must end only the inner pass, so "next" still gets its turn.
    NewHandler(&inner, nullptr, [](t_Handler*) { DelHandler(outer), StopRefresh(); }, "inner", 0);
    EXPECT_THAT(Pass(), ElementsAre("outer", "next"));
    EmptyList(&inner, 0);
}

TEST_F(Handlers, CommandsCarryTheirWords)
{
    static std::vector<std::vector<uintptr_t>> calls;
    static t_Node                              object;
    t_Handler* handler = NewHandler(&list, [](t_Handler*, uint32_t command, T_HANDLER_ARGS* args) -> uintptr_t
    {
        calls.push_back({command, args->object, args->value, args->extra});
        // Creation and initialisation answer with the object, which CreateObject returns; the
        // other commands answer 7 to show that the result comes through.
        return command == HANDLER_CREATE || command == HANDLER_INIT ? reinterpret_cast<uintptr_t>(&object) : 7;
    }, nullptr, "commands", 0);

    const char*     name     = "object";
    const uintptr_t nameWord = reinterpret_cast<uintptr_t>(name);
    const uintptr_t made     = reinterpret_cast<uintptr_t>(&object);
    EXPECT_EQ(CreateObject(handler, name, &calls), &object);
    EXPECT_EQ(object.name, name);
    EXPECT_EQ(RemoveObject(handler, &object), 7u);
    EXPECT_EQ(QueryHandler(handler, 3), 7u);
    EXPECT_EQ(SetHandlerValue(handler, 3, 4), 7u);
    // Deleting sends HANDLER_KILL, so it has to happen before the calls are compared.
    DelHandler(handler);

    const uintptr_t data = reinterpret_cast<uintptr_t>(&calls);
    // Each entry is command, object, value, extra. SetHandlerValue(handler, 3, 4) thus arrives
    // with 4 in the object word and 3 in the value word, and RemoveObject passes its object in the
    // value word.
    EXPECT_THAT(calls, ElementsAre(ElementsAre(HANDLER_CREATE, 0, data, nameWord), ElementsAre(HANDLER_INIT, made, data, nameWord),
                                   ElementsAre(HANDLER_REMOVE, 0, made, 0), ElementsAre(HANDLER_QUERY, 0, 3, 0),
                                   ElementsAre(HANDLER_SET, 4, 3, 0), ElementsAre(HANDLER_KILL, 0, 0, 0)));
}
