#include "plugins/tessary/source_places.h"

#include <algorithm>
#include <cctype>
#include <span>

namespace
{
using T_CODE = std::span<const T_TOKEN>;

template <size_t N>
bool IsOneOf(const T_TOKEN& token, const std::string_view (&texts)[N])
{
    return std::ranges::count(texts, token.text) > 0;
}

template <size_t N>
bool HasOneOf(T_CODE code, const std::string_view (&texts)[N])
{
    return std::ranges::any_of(code, [&texts](const T_TOKEN& token) { return IsOneOf(token, texts); });
}

bool EndsIn(T_CODE code, std::string_view text)
{
    return !code.empty() && code.back().Is(text);
}

T_CODE WithoutLast(T_CODE code)
{
    return code.first(code.size() - 1);
}

T_CODE WithoutLastWords(T_CODE code)
{
    while (!code.empty() && code.back().kind == TOKEN_WORD)
        code = WithoutLast(code);
    return code;
}

// --- What a statement is, from its tokens so far

bool IsCase(T_CODE statement)
{
    return !statement.empty() && statement[0].Is("case");
}

// Or a function that may run while the source is compiled, which a call in it would forbid.
bool IsConstant(T_CODE statement)
{
    constexpr std::string_view CONSTANTS[] = {"constexpr", "consteval", "constinit"};
    if (IsCase(statement))
        return true;
    for (size_t i = 0; i < statement.size(); ++i)
        if (IsOneOf(statement[i], CONSTANTS) && (i == 0 || !statement[i - 1].Is("if")))
            return true;
    return false;
}

// What opens behind these is for the compiler.
bool AsksCompiler(T_CODE statement)
{
    constexpr std::string_view WORDS[] = {"static_assert", "_Static_assert", "sizeof", "decltype", "alignas", "_Pragma", "asm",
                                          "__asm__", "volatile", "__attribute__", "__declspec"};
    return !statement.empty() && IsOneOf(statement.back(), WORDS);
}

// "char name[] =" with any number of brackets, but not "char* name[] =".
bool FillsCharacters(T_CODE statement)
{
    constexpr std::string_view CHARACTERS[] = {"char", "char8_t"};
    if (EndsIn(statement, "="))
        statement = WithoutLast(statement);
    if (!EndsIn(statement, "]"))
        return false;
    while (EndsIn(statement, "]"))
    {
        while (!statement.empty() && !statement.back().Is("["))
            statement = WithoutLast(statement);
        if (!statement.empty())
            statement = WithoutLast(statement);
    }
    const bool isReference = EndsIn(statement, ")");
    return HasOneOf(isReference ? statement : statement.last(statement.size() - WithoutLastWords(statement).size()), CHARACTERS);
}

// "SHOP_OPTION": what it makes of its arguments can't be seen.
bool LooksLikeMacro(const T_TOKEN& token)
{
    const std::string_view start = token.text.substr(0, token.text.find('_'));
    return start.size() > 1 && std::ranges::none_of(start, [](char letter) { return islower(uint8_t(letter)) != 0; });
}

// A name behind its type.
bool Declares(T_CODE statement)
{
    constexpr std::string_view TYPE_ENDS[] = {"*", "&", ">"}, ENDS[] = {"=", "("}, NO_TYPES[] = {"return", "throw", "else"};
    if (statement.empty() || IsOneOf(statement[0], NO_TYPES))
        return false;
    for (size_t i = 1; i < statement.size() && !IsOneOf(statement[i], ENDS); ++i)
        if (statement[i].kind == TOKEN_WORD && (statement[i - 1].kind == TOKEN_WORD || IsOneOf(statement[i - 1], TYPE_ENDS)))
            return true;
    return LooksLikeMacro(statement[0]);
}

// What follows a function's parameters directly: "Shop::Shop() : name(", "auto f() -> int {".
bool HasBehindParameters(T_CODE statement, std::string_view sign)
{
    for (size_t i = 1; i < statement.size() && !statement[i].Is("="); ++i)
        if (statement[i].Is(sign) && statement[i - 1].Is(")"))
            return true;
    return false;
}

// --- Brackets

bool Opens(const T_TOKEN& token)
{
    constexpr std::string_view OPENERS[] = {"(", "[", "{"};
    return IsOneOf(token, OPENERS);
}

bool Closes(const T_TOKEN& token)
{
    constexpr std::string_view CLOSERS[] = {")", "]", "}"};
    return IsOneOf(token, CLOSERS);
}

// Directly behind the brace that opens there.
bool HoldsStatements(T_CODE code, size_t open)
{
    int32_t depth = 0;
    for (size_t i = open; i < code.size(); ++i)
    {
        depth += Opens(code[i]) - Closes(code[i]);
        if (depth == 0 || (depth == 1 && code[i].Is(";")))
            return depth == 1;
    }
    return false;
}

// Those with a parameter such as "const char (&name)[5]".
void FindArrayTakers(T_CODE code, std::vector<std::string_view>* names)
{
    for (size_t i = 2; i < code.size(); ++i)
    {
        if (!code[i].Is("&") || !code[i - 1].Is("(") || !code[i - 2].Is("char"))
            continue;
        size_t  open  = i - 2;
        int32_t depth = 0;
        while (open > 0 && depth <= 0)
        {
            --open;
            depth += Opens(code[open]) - Closes(code[open]);
        }
        if (open > 0 && code[open].Is("(") && code[open - 1].kind == TOKEN_WORD)
            names->push_back(code[open - 1].text);
    }
}

// Those that run only while the source is compiled.
void FindEarlyFunctions(T_CODE code, std::vector<std::string_view>* names)
{
    bool isEarly = false;
    for (size_t i = 0; i + 1 < code.size(); ++i)
    {
        isEarly = (isEarly || code[i].Is("consteval")) && !code[i].Is("{");
        if (!isEarly || !code[i + 1].Is("("))
            continue;
        names->push_back(code[i].text);
        isEarly = false;
    }
}

// The functions that take nothing but a literal.
std::vector<std::string_view> FindLiteralTakers(T_CODE code)
{
    std::vector<std::string_view> names;
    FindArrayTakers(code, &names);
    FindEarlyFunctions(code, &names);
    return names;
}

enum T_SCOPE_KIND : uint8_t
{
    SCOPE_FILE,             // or a namespace
    SCOPE_CLASS,
    SCOPE_STATEMENTS,
    SCOPE_ENTRIES,          // of an initialiser
    SCOPE_ARGUMENTS,        // in round or square brackets
};

struct T_SCOPE
{
    T_SCOPE_KIND kind;
    T_PLACE      place;             // of what stands in it
    bool         isConstant;        // and so is all that opens in it
    size_t       statement;         // its current one's first token

    bool HoldsDeclarations() const { return kind == SCOPE_FILE || kind == SCOPE_CLASS; }
    bool HoldsBlocks() const { return HoldsDeclarations() || kind == SCOPE_STATEMENTS; }
};

T_SCOPE_KIND KindOfBrace(T_CODE code, size_t open, T_CODE statement, T_SCOPE_KIND outer)
{
    constexpr std::string_view CLASSES[] = {"class", "struct", "union", "enum"}, NAMESPACES[] = {"namespace", "extern"};
    if (EndsIn(statement, "="))
        return SCOPE_ENTRIES;

    // Behind parameters and their "const", behind the members that a constructor makes, or behind "->" and a type.
    if (EndsIn(WithoutLastWords(statement), ")") || EndsIn(statement, "}") || HasBehindParameters(statement, "-")
        || (statement.empty() && outer == SCOPE_STATEMENTS))
        return SCOPE_STATEMENTS;
    if (HasOneOf(statement, CLASSES))
        return SCOPE_CLASS;
    if (HasOneOf(statement, NAMESPACES))
        return SCOPE_FILE;
    return HoldsStatements(code, open) ? SCOPE_STATEMENTS : SCOPE_ENTRIES;
}

class cPlaceFinder
{
public:
    cPlaceFinder(T_CODE code, const T_SCOPE& outermost) : m_code(code), m_literalTakers(FindLiteralTakers(code)), m_scopes{outermost} {}

    std::vector<T_PLACE> Find()
    {
        std::vector<T_PLACE> places;
        for (size_t i = 0; i < m_code.size(); ++i)
        {
            places.push_back(IsJoined(i) ? PLACE_FIXED : PlaceAt(i));
            if (m_code[i].kind == TOKEN_DIRECTIVE)
                FollowBranch(m_code[i]);
            else if (Opens(m_code[i]))
                m_scopes.push_back(ScopeAt(i));
            else if (Closes(m_code[i]))
                Close(i);
            else if (EndsStatement(i))
                m_scopes.back().statement = i + 1;
        }
        return places;
    }

private:
    T_CODE StatementBefore(size_t i) const
    {
        return m_code.subspan(m_scopes.back().statement, i - m_scopes.back().statement);
    }

    // Or an entry, an argument or the label of a case.
    bool EndsStatement(size_t i) const
    {
        const auto isColon = [this](size_t at) { return at < m_code.size() && m_code[at].Is(":"); };
        if (isColon(i))
            return IsCase(StatementBefore(i)) && !isColon(i - 1) && !isColon(i + 1);
        return m_code[i].Is(";") || (m_code[i].Is(",") && !m_scopes.back().HoldsBlocks());
    }

    // To another text, or to a word, which may stand for one.
    bool IsJoined(size_t i) const
    {
        constexpr std::string_view APART[] = {"return", "throw", "co_return", "co_yield", "else", "do"};
        const auto joins = [](const T_TOKEN& token) { return token.kind != TOKEN_SIGN || token.Is("#"); };
        return (i > 0 && joins(m_code[i - 1]) && !IsOneOf(m_code[i - 1], APART)) || (i + 1 < m_code.size() && joins(m_code[i + 1]));
    }

    T_PLACE PlaceAt(size_t i) const
    {
        const T_SCOPE& scope     = m_scopes.back();
        const T_CODE   statement = StatementBefore(i);
        if (scope.isConstant || IsConstant(statement) || FillsCharacters(statement))
            return PLACE_FIXED;
        if (!scope.HoldsDeclarations() || statement.empty() || EndsIn(statement, ","))
            return scope.place;
        return Declares(statement) && !HasBehindParameters(statement, ":") ? PLACE_FIXED : PLACE_RUNS;
    }

    T_SCOPE ScopeAt(size_t open) const
    {
        const T_SCOPE& outer       = m_scopes.back();
        const T_CODE   statement   = StatementBefore(open);
        const bool     isAttribute = m_code[open].Is("[") && open + 1 < m_code.size() && m_code[open + 1].Is("[");
        const bool     isConstant  = isAttribute || IsConstant(statement) || AsksCompiler(statement) || FillsCharacters(statement)
                                  || (!statement.empty() && std::ranges::count(m_literalTakers, statement.back().text) > 0);
        T_SCOPE        scope       = {SCOPE_ARGUMENTS, PlaceAt(open), outer.isConstant || isConstant, open + 1};
        if (m_code[open].Is("{"))
            scope.kind = KindOfBrace(m_code, open, statement, outer.kind);
        if (scope.kind == SCOPE_STATEMENTS)
            scope.place = PLACE_RUNS;
        else if (scope.kind != SCOPE_ARGUMENTS && outer.HoldsDeclarations() && scope.place == PLACE_FIXED)
            scope.place = PLACE_ENTRY;
        return scope;
    }

    // Variables may follow a class, and a lambda is but a part of its statement.
    void Close(size_t i)
    {
        constexpr std::string_view GOES_ON[] = {",", "(", ")"};
        const T_SCOPE              closed    = m_scopes.back();
        if (m_scopes.size() > 1)
            m_scopes.pop_back();
        const bool goesOn = closed.kind == SCOPE_CLASS || (i + 1 < m_code.size() && IsOneOf(m_code[i + 1], GOES_ON));
        if (closed.HoldsBlocks() && m_scopes.back().HoldsBlocks() && !goesOn)
            m_scopes.back().statement = i + 1;
    }

    // Each branch of an #if goes on from the same brackets.
    void FollowBranch(const T_TOKEN& directive)
    {
        if (directive.text.starts_with("if"))
            m_branches.push_back(m_scopes);
        else if (!m_branches.empty() && directive.text.starts_with("el"))
            m_scopes = m_branches.back();
        else if (!m_branches.empty() && directive.Is("endif"))
            m_branches.pop_back();
    }

    T_CODE                            m_code;
    std::vector<std::string_view>     m_literalTakers;
    std::vector<T_SCOPE>              m_scopes;
    std::vector<std::vector<T_SCOPE>> m_branches;
};

// --- Macros

// What stands in a macro stands wherever that is used. This must be seen: in the same source, and not through another macro.
bool RunsWhereUsed(const T_TOKEN& name, const T_SOURCE_TOKENS& source, const std::vector<T_PLACE>& places)
{
    const auto isUse = [&name](const T_TOKEN& token) { return token.Is(name.text); };
    for (const T_TOKENS& macro : source.macros)
        if (std::any_of(macro.begin() + 1, macro.end(), isUse))
            return false;
    uint32_t uses = 0;
    for (size_t i = 0; i < source.code.size(); ++i)
        if (isUse(source.code[i]) && ++uses && places[i] != PLACE_RUNS)
            return false;
    return uses > 0;
}

// The name, and the parameters that follow it without a blank.
size_t HeadLength(const T_TOKENS& macro)
{
    if (macro.size() < 2 || !macro[1].Is("(") || macro[1].text.data() != macro[0].text.data() + macro[0].text.size())
        return 1;
    return std::min(size_t(std::ranges::find(macro, ")", &T_TOKEN::text) - macro.begin()) + 1, macro.size());
}

std::vector<T_PLACE> PlacesOfMacro(const T_TOKENS& macro, const T_SOURCE_TOKENS& source, const std::vector<T_PLACE>& places)
{
    const size_t         head  = HeadLength(macro);
    const T_SCOPE        body  = {SCOPE_STATEMENTS, PLACE_RUNS, !RunsWhereUsed(macro[0], source, places), 0};
    std::vector<T_PLACE> found = cPlaceFinder(T_CODE(macro).subspan(head), body).Find();

    // The arguments hide what the ends of such a macro are joined to.
    if (head > 1 && !found.empty())
        found.front() = found.back() = PLACE_FIXED;
    found.insert(found.begin(), head, PLACE_FIXED);
    return found;
}
}

T_SOURCE_PLACES FindPlaces(const T_SOURCE_TOKENS& source)
{
    constexpr T_SCOPE FILE = {SCOPE_FILE, PLACE_ENTRY, false, 0};

    T_SOURCE_PLACES places = {cPlaceFinder(source.code, FILE).Find(), {}};
    for (const T_TOKENS& macro : source.macros)
        places.macros.push_back(PlacesOfMacro(macro, source, places.code));
    return places;
}
