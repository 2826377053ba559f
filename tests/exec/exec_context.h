// The engine's base running on an empty installation, with its log at hand.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "exec/core/log.h"
#include "support/exec_scope.h"

class cExecTest : public testing::Test
{
protected:
    cExecTest()
    {
        s_boxes.clear();
        s_errors.clear();
        SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                              { s_boxes.push_back(text); return MessageAnswer::Cancel; });
        SetExecErrorHook([](uint32_t module, uint32_t code, void*) -> uintptr_t
                         { s_errors.emplace_back(module, code); return 0; });
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder / "System/Resources/Scripts");

        options             = TestExecOptions(m_folder, 3);
        options.logMode     = LOG_CREATE;
        options.mainMemory  = 64 << 20;
        options.debugMemory = 8 << 20;
        snprintf(options.logPath, sizeof(options.logPath), "%s", options.systemPath);
    }

    ~cExecTest() override
    {
        KillExec();
        SetExecErrorHook(nullptr);
        SetMessageBoxFunction(nullptr);
        _ExecBase.logMode = LOG_NONE;
        std::filesystem::remove_all(m_folder);
    }

    std::string Log() const
    {
        std::ostringstream text;
        text << std::ifstream(m_folder / "Log.txt").rdbuf();
        return text.str();
    }

    bool LogHas(const char* text) const { return Log().find(text) != std::string::npos; }

    T_EXEC_INIT options{};

    const std::filesystem::path m_folder = std::filesystem::current_path() / "exec";

    inline static std::vector<std::string>                   s_boxes;       // texts of the message boxes shown
    inline static std::vector<std::pair<uint32_t, uint32_t>> s_errors;      // module and code told to the error hook
};

// For tests of the pools themselves, which the address checker's builds otherwise do without.
class cPoolTest : public cExecTest
{
protected:
    cPoolTest() { options.hostHeap = 0; }
};
