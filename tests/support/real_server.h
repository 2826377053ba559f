// A private database and the real server program, each a process of its own. The test program must depend on "marvane".
//
//     cPrivateDatabase database;
//     database.Query("INSERT INTO profiles (ProfileName) VALUES ('Ann'), ('Bob')");
//     cRealMasterBrowser server(database);        // answers at TestAddress(1), port 5556
//     ... a race ...
//     database.Query("SELECT Rating FROM profiles ORDER BY ProfileID") == "1524\n1476"
#pragma once

#include <optional>
#include <stdexcept>

#include "support/child_process.h"
#include "support/folders.h"

class cPrivateDatabase
{
public:
    // Outside the build folder, whose path may be too long for a socket.
    cPrivateDatabase()
    {
        std::string pattern = std::filesystem::temp_directory_path() / "hvn-database-XXXXXX";
        m_folder            = mkdtemp(pattern.data());
        Start();
    }

    ~cPrivateDatabase()
    {
        m_server.reset();
        std::filesystem::remove_all(m_folder);
    }

    // Also after its process was ended. It keeps its tables.
    void Start()
    {
        m_server.emplace(m_folder, std::vector<std::string>{SOURCE_FOLDER + "/data/server/run_database", "."});
        while (Query("SELECT 1") != "1" && m_server->Runs())
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        if (!m_server->Runs())
            throw std::runtime_error("The database did not start:\n" + ReadText(m_folder / "database.log"));
    }

    cChildProcess& Process() { return *m_server; }
    std::string    Socket() const { return m_folder / "socket"; }

    // In the database "records". Tabs between the values and line ends between the rows; or the error's text.
    std::string Query(const std::string& statements) const
    {
        cChildProcess client(m_folder, {"mariadb", "--no-defaults", "--socket=socket", "--default-character-set=utf8mb4", "--raw",
                                        "--batch", "--skip-column-names", "records", "-e", statements}, "answer.txt");
        client.Wait();
        const std::string answer = client.Output();
        return answer.substr(0, answer.size() - answer.ends_with('\n'));
    }

private:
    std::filesystem::path        m_folder;
    std::optional<cChildProcess> m_server;
};

// What "env" is told so that a program runs on the n-th machine of the test's range.
inline std::vector<std::string> OnMachine(uint8_t n)
{
    return {"HVN_ADDRESS=" + AddressText(TestAddress(n))};
}

// "marvane" on one machine, with that folder for its settings too.
class cRealServer : public cChildProcess
{
public:
    cRealServer(const std::filesystem::path& folder, const std::vector<std::string>& options, uint8_t machine = 1)
        : cRealServer(folder, options, OnMachine(machine))
    {
    }

    cRealServer(const std::filesystem::path& folder, const std::vector<std::string>& options, const std::vector<std::string>& place)
        : cChildProcess(folder, Words(folder, options, place)), m_folder(folder)
    {
    }

    std::string Log(const char* file = "MBLog.txt") const { return ReadText(m_folder / "logs" / file); }
    bool        AwaitStart() { return Eventually([this] { return Log().find("Init OK") != std::string::npos || !Runs(); }) && Runs(); }

private:
    static std::vector<std::string> Words(const std::filesystem::path& folder, const std::vector<std::string>& options,
                                          std::vector<std::string> words)
    {
        const std::string here = std::filesystem::absolute(folder);
        words.insert(words.end(), {"env", "-C", here, "HVN_SETTINGS=" + here, BUILD_FOLDER + "/marvane"});
        words.insert(words.end(), options.begin(), options.end());
        return words;
    }

    std::filesystem::path m_folder;
};

// Started in an emptied folder, and listening when this returns.
class cRealMasterBrowser : public cRealServer
{
public:
    static constexpr uint16_t PORT = 5556;

    explicit cRealMasterBrowser(const cPrivateDatabase& database, uint8_t machine = 1, const char* folder = "master_browser")
        : cRealMasterBrowser(database, OnMachine(machine), folder)
    {
    }

    cRealMasterBrowser(const cPrivateDatabase& database, const std::vector<std::string>& place, const char* folder = "master_browser")
        : cRealServer(Prepare(folder, database), {"-MB", "-PORT", std::to_string(PORT - 1)}, place)
    {
        AwaitStart();
    }

private:
    // A file of zeros holds only free records, and is made much sooner than the real one.
    static std::filesystem::path Prepare(const std::filesystem::path& folder, const cPrivateDatabase& database)
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "Software-Pelomir-MasterBrowser.settings") << "Database Socket=\"" << database.Socket() << "\"\n";
        std::ofstream(folder / "profiles").close();
        std::filesystem::resize_file(folder / "profiles", 246'000'000);
        return folder;
    }
};
