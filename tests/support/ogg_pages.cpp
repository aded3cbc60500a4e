#include "tests/support/ogg_pages.h"

#include <ogg/ogg.h>

#include <numeric>

namespace skl::test {

void mend_checksums(std::span<uint8_t> file) {
    constexpr long kFixedHeader = 27;  // its last byte counts the segments, whose sizes follow
    while (std::ssize(file) >= kFixedHeader) {
        const long header = kFixedHeader + file[kFixedHeader - 1];
        if (header > std::ssize(file)) return;
        const long body = std::accumulate(file.begin() + kFixedHeader, file.begin() + header, 0L);
        if (header + body > std::ssize(file)) return;
        ogg_page page{file.data(), header, file.data() + header, body};
        ogg_page_checksum_set(&page);
        file = file.subspan(header + body);
    }
}

}  // namespace skl::test
