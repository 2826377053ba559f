// Reads an Ogg Vorbis file as 16-bit PCM, piece by piece.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct T_OGG_DECODER;

class cOggFile
{
public:
    // Null, with a log line, for anything but one or two channels of Vorbis that stay the same to the end.
    static std::unique_ptr<cOggFile> Open(const char* path);
    ~cOggFile();
    cOggFile(const cOggFile&)            = delete;
    cOggFile& operator=(const cOggFile&) = delete;

    const std::string& GetPath() const { return m_path; }
    uint32_t           GetRate() const;         // frames a second
    uint32_t           GetChannels() const;

    uint32_t Read(uint8_t* data, uint32_t size);        // bytes; 0 at the end
    bool     Rewind();

private:
    explicit cOggFile(const char* path);

    std::string                    m_path;
    std::unique_ptr<T_OGG_DECODER> m_decoder;
};
