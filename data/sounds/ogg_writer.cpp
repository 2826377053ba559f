/*
 * Encodes sound as Ogg Vorbis in memory. Samples go block by block into the Vorbis analysis, which
 * gives back packets when it has enough; the Ogg stream gathers these into pages, and the pages
 * are appended to the file's bytes. The headers must come first and Finish() last, because only
 * that brings out what the encoder still holds back.
 */
#include "ogg_writer.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <stdexcept>

namespace
{
constexpr size_t BLOCK = 4096;      // frames handed over at a time

class cOggWriter
{
public:
    cOggWriter(int channels, uint32_t rate, float quality)
    {
        // Each state builds on the one before: the analysis needs the info as set up for this
        // quality, and the block needs the analysis. The destructor goes the other way.
        vorbis_info_init(&m_info);
        if (vorbis_encode_init_vbr(&m_info, channels, static_cast<long>(rate), quality) != 0)
            throw std::runtime_error("Vorbis can't encode this kind of sound");
        vorbis_comment_init(&m_comment);
        vorbis_analysis_init(&m_analysis, &m_info);
        vorbis_block_init(&m_analysis, &m_block);
        ogg_stream_init(&m_stream, static_cast<int>(rate));     // any number, but the same in each build
    }

    ~cOggWriter()
    {
        ogg_stream_clear(&m_stream);
        vorbis_block_clear(&m_block);
        vorbis_dsp_clear(&m_analysis);
        vorbis_comment_clear(&m_comment);
        vorbis_info_clear(&m_info);
    }

    void WriteHeaders()
    {
        ogg_packet packets[3];
        vorbis_analysis_headerout(&m_analysis, &m_comment, &packets[0], &packets[1], &packets[2]);
        for (ogg_packet& packet : packets)
            ogg_stream_packetin(&m_stream, &packet);
        WritePages(ogg_stream_flush);       // the sound begins on a page of its own
    }

    void WriteFrames(const std::vector<std::vector<float>>& channels, size_t start, size_t count)
    {
        // The library owns this buffer, with one array for each channel; it learns below how much
        // of it was filled.
        float** buffer = vorbis_analysis_buffer(&m_analysis, static_cast<int>(count));
        for (size_t i = 0; i < channels.size(); ++i)
            std::copy_n(channels[i].begin() + static_cast<ptrdiff_t>(start), count, buffer[i]);
        vorbis_analysis_wrote(&m_analysis, static_cast<int>(count));
        WriteBlocks();
    }

    std::vector<uint8_t> Finish()
    {
        // A count of 0 means the end of the sound. The last packet then carries the end mark, at
        // which the last page comes out even if it isn't full.
        vorbis_analysis_wrote(&m_analysis, 0);
        WriteBlocks();
        return std::move(m_file);
    }

private:
    void WriteBlocks()
    {
        ogg_packet packet;
        // One call may yield several blocks or none, as the analysis looks ahead.
        while (vorbis_analysis_blockout(&m_analysis, &m_block) == 1)
        {
            // No packet is taken here, since packets come from the bitrate management below.
            vorbis_analysis(&m_block, nullptr);
            vorbis_bitrate_addblock(&m_block);
            while (vorbis_bitrate_flushpacket(&m_analysis, &packet) == 1)
                ogg_stream_packetin(&m_stream, &packet);
        }
        WritePages(ogg_stream_pageout);
    }

    void WritePages(int (*next)(ogg_stream_state*, ogg_page*))
    {
        ogg_page page;
        while (next(&m_stream, &page) != 0)
        {
            // The page points into the stream's memory, so it is copied before the next call.
            m_file.insert(m_file.end(), page.header, page.header + page.header_len);
            m_file.insert(m_file.end(), page.body, page.body + page.body_len);
        }
    }

    vorbis_info          m_info;
    vorbis_comment       m_comment;
    vorbis_dsp_state     m_analysis;
    vorbis_block         m_block;
    ogg_stream_state     m_stream;
    std::vector<uint8_t> m_file;
};
}

std::vector<uint8_t> EncodeOgg(const std::vector<std::vector<float>>& channels, uint32_t rate, float quality)
{
    cOggWriter writer(static_cast<int>(channels.size()), rate, quality);
    writer.WriteHeaders();
    // All channels must be as long as the first. 10000 frames go in as 4096, 4096 and 1808.
    const size_t frames = channels[0].size();
    for (size_t start = 0; start < frames; start += BLOCK)
        writer.WriteFrames(channels, start, std::min(BLOCK, frames - start));
    return writer.Finish();
}
