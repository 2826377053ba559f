/*
 * Checks the text helpers: reading numbers, taking paths apart, trimming blanks and texts that own
 * their memory. Most cases are tables of a source and its expected result. Both forms of Changed
 * give a function a buffer of its own, and the one for two arguments also repeats the call in
 * place, since callers may pass the same buffer as source and destination.
 */
#include "exec/core/text.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "exec/exec_base.h"

namespace
{
// A function that writes into a buffer, as a value.
template <class... Parameters, class... Arguments>
std::string Written(char* (*function)(Parameters...), Arguments... arguments)
{
    char buffer[512] = "";
    return function(arguments..., buffer);
}

std::string Changed(void (*function)(char*, const char*), const char* source)
{
    char buffer[512];
    function(buffer, source);
    std::string result = buffer;

    // The destination may be the source.
    strcpy(buffer, source);
    // The function now reads the text it is overwriting; the outcome must equal that with separate
    // buffers.
    function(buffer, buffer);
    EXPECT_EQ(result, buffer);
    return result;
}

std::string Changed(void (*function)(char*), const char* source)
{
    char buffer[512];
    strcpy(buffer, source);
    function(buffer);
    return buffer;
}
}

TEST(Texts, NumbersAreReadFromTheEnd)
{
    // Digits are collected from the last character backwards until something else turns up: x64
    // gives 64, while 64x stops at once and gives 0. 12345678901 has more digits than an int32_t
    // can hold and gives 0 as well.
    struct
    {
        const char* text;
        int32_t     number;
    } const cases[] = {{"64", 64}, {"-12", -12}, {"x64", 64}, {"64x", 0}, {"", 0}, {"2147483647", 2147483647}, {"12345678901", 0}};
    for (const auto& each : cases)
        EXPECT_EQ(ParseLong(each.text), each.number) << each.text;

    EXPECT_EQ(ParseULong("4294967295"), 4294967295u);
    EXPECT_EQ(ParseULong("-1"), 0u);
    EXPECT_EQ(ParseShort("32768"), -32767);
    EXPECT_EQ(ParseUShort("65535"), 65535);
    EXPECT_EQ(ParseChar("-128"), -127);
    EXPECT_EQ(ParseFloat("1.5"), 1.5f);
    // Hex, a decimal point and even an empty text pass, but a sign does not, although ParseLong
    // reads one.
    for (const char* number : {"0xFF", "0X1", "", "12.5"})
        EXPECT_TRUE(IsNumber(number)) << number;
    EXPECT_FALSE(IsNumber("-1"));
    EXPECT_FALSE(IsNumber("1x"));
}

TEST(Texts, Paths)
{
    // A dot counts as the start of an extension only behind the last separator, so v1.2\van has
    // none. GetNumbers takes the last run of digits without its leading zeros: car12name007x gives
    // 7, not 12. A text without digits gives 0, but an empty one stays empty.
    struct
    {
        void (*function)(char*, const char*);
        const char* source;
        const char* result;
    } const cases[] = {
        {StripPath, "C:\\Cars\\van.tex", "van.tex"}, {StripPath, "Cars/van.tex", "van.tex"}, {StripPath, "\\van", "\\van"},
        {StripPath, "Cars\\", ""},
        {XGetPath, "C:\\Cars\\van.tex", "C:\\Cars"}, {XGetPath, "van.tex", ""},
        {StripExt, "van.old.tex", "van.old"}, {StripExt, "v1.2\\van", "v1.2\\van"},
        {GetExtension, "car.tex", "TEX"}, {GetExtension, "v1.2\\car", ""},
        {StripPathAndExt, "C:\\Cars\\van.tex", "van"},
        {StripNumbers, "a1b23", "ab"}, {GetNumbers, "car12name007x", "7"}, {GetNumbers, "", ""}, {GetNumbers, "none", "0"},
        {GetNumbers, "000", "0"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Changed(each.function, each.source), each.result) << each.source;

    EXPECT_EQ(Changed(AddBackSlashToPath, ""), "\\");
    EXPECT_EQ(Changed(AddBackSlashToPath, "a"), "a\\");
    // A forward slash at the end is good enough, so no second separator is added.
    EXPECT_EQ(Changed(AddBackSlashToPath, "a/"), "a/");
    // One separator goes per call, not the whole row.
    EXPECT_EQ(Changed(StripTrailingSlash, "a\\\\"), "a\\");
    // The last folder keeps its trailing separator; a bare root has no folder to cut out and comes
    // back whole.
    EXPECT_STREQ(GetPathPartial("C:\\Cars\\Vans\\"), "Vans\\");
    EXPECT_STREQ(GetPathPartial("C:\\"), "C:\\");
    EXPECT_TRUE(ExtensionExists("a\\b.c"));
    EXPECT_FALSE(ExtensionExists("a.b\\c"));
}

TEST(Texts, Blanks)
{
    char text[] = "  a b  ";
    // Returns how many blanks were removed. The size passed includes the terminator.
    EXPECT_EQ(StripLeadingSpaces(text, sizeof(text)), 2u);
    StripTrailingSpaces(text);
    EXPECT_STREQ(text, "a b");
    EXPECT_EQ(CountNonSpaces(text), 2u);
    EXPECT_EQ(FindSubString(text, 1, "b"), 2);
    EXPECT_EQ(FindSubString(text, 0, "b"), -1);
}

TEST(Texts, AnOwnedTextMayTakeItsOwnEnd)
{
    // Must start zeroed, as AllocString looks at the text and size already there.
    STRING string{};
    AllocString(&string, "Window one");
    const char* buffer = string.text;
    // The source lies inside the buffer being written. The shorter text fits, so the buffer is
    // kept and "one" moves to its front; freeing or clearing it first would destroy the source.
    AllocString(&string, string.text + 7);
    EXPECT_EQ(string.text, buffer);
    EXPECT_STREQ(string.text, "one");
    AllocString(&string, "a text that needs more room than the first");
    EXPECT_STREQ(string.text, "a text that needs more room than the first");
    // Null gives up the text and resets the size to 0.
    AllocString(&string, nullptr);
    EXPECT_EQ(string.text, nullptr);
    EXPECT_EQ(string.size, 0u);
}
