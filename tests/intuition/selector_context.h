// A tool's window that opens selectors, and a folder with files to choose from.
#pragma once

#include <filesystem>
#include <fstream>

#include "gadget_context.h"

class cSelectorTest : public cGadgetTest
{
protected:
    cSelectorTest()
    {
        m_folder = std::filesystem::current_path() / "selector files";
        std::filesystem::remove_all(m_folder);
        for (const char* folder : {"sub", "sub/deep", "Empty", ".svn"})
            std::filesystem::create_directories(m_folder / folder);
        for (const char* file : {"b.tex", "A.tex", "c.bnk", "sub/inner.tex"})
            std::ofstream(m_folder / file) << "x";
    }
    ~cSelectorTest() override { std::filesystem::remove_all(m_folder); }

    std::string Folder(const char* inside = "") const
    {
        std::string path = ToEnginePath((m_folder / inside).c_str());
        return path.ends_with('\\') ? path.substr(0, path.size() - 1) : path;
    }

    // What the owner heard of a requester since the last call.
    static std::vector<uint32_t> Answers(uint32_t id)
    {
        std::vector<uint32_t> answers;
        for (const T_SENT& sent : TakeSent())
            if (sent.window == "window" && sent.item == id && sent.message >= ACT_REQUESTER_OK && sent.message <= ACT_REQUESTER_TERMINATE)
                answers.push_back(sent.message);
        return answers;
    }

    static t_gadget* Find(t_Window* window, uint32_t item) { return FindGadgetByItemCode(window, item); }

    // Into a field, in place of its text.
    static void TypeInto(t_Window* window, t_gadget* field, const char* text)
    {
        ActivateStringGadget(window, field);
        Key(KEY_DELETE);
        Type(text);
    }

    std::filesystem::path m_folder;
};

constexpr uint32_t ID = 77;
