#include "runtime/audio/ogg/setup_header.h"

#include <bit>
#include <vector>

#include "runtime/base/bytes.h"

namespace skl {
namespace {

// Far above what encoders write. The decoder's own sums overflow from 32 dimensions on, it lays a book's
// entries out on the stack, and a few bytes can ask for millions of numbers.
constexpr long kMostDimensions = 31;
constexpr long kMostEntries = 1 << 14;
constexpr long kMostNumbers = 1 << 20;

int width_of(long number) { return std::bit_width(static_cast<unsigned long>(number)); }

// Reads all of it, in order. Throws ReadError where it is not safe, and where it ends too soon.
class SetupReader {
public:
    SetupReader(const ogg_packet& header, int channels) : channels_(channels) {
        constexpr int kKindAndName = 7;
        oggpack_readinit(&bits_, header.packet, static_cast<int>(header.bytes));
        skip(kKindAndName * 8);
    }

    void read_all() {
        for (long left = read(8) + 1; left > 0; --left) read_codebook();
        for (long left = read(6) + 1; left > 0; --left) skip(16);  // nothing has come of these
        for (long left = read(6) + 1; left > 0; --left) read_floor();
        for (long left = read(6) + 1; left > 0; --left) read_residue();
        for (long left = read(6) + 1; left > 0; --left) read_mapping();
        for (long left = read(6) + 1; left > 0; --left) {
            skip(1 + 16 + 16);
            take_numbers(at(mappings_, read(8)));  // each mode has tables of its own
        }
    }

private:
    struct Codebook {
        long dimensions, entries;
    };

    long read(int count) {
        const long value = oggpack_read(&bits_, count);
        require(value >= 0);
        return value;
    }
    void skip(long count) { oggpack_adv(&bits_, static_cast<int>(count)); }

    static void require(bool safe) {
        if (!safe) throw ReadError("unsafe Vorbis setup");
    }
    template <typename Item>
    static const Item& at(const std::vector<Item>& items, long index) {
        require(index < std::ssize(items));
        return items[index];
    }
    void take_numbers(long count) {
        numbers_left_ -= count;
        require(numbers_left_ >= 0);
    }

    void read_codebook() {
        constexpr long kMark = 0x564342;
        require(read(24) == kMark);
        const long dimensions = read(16), entries = read(24);
        require(dimensions >= 1 && dimensions <= kMostDimensions && entries <= kMostEntries);
        take_numbers(entries * dimensions);
        codebooks_.push_back({dimensions, entries});
        read_words(entries);

        const long lookup = read(4);
        require(lookup <= 2);
        if (lookup == 0) return;
        skip(32 + 32);  // the lowest value and the step
        const long width = read(4) + 1;
        skip(1);
        skip(width * (lookup == 1 ? values_per_dimension(entries, dimensions) : entries * dimensions));
    }

    // The lengths of the code words must make up a whole tree, or the decoder leaves the book half made.
    void read_words(long entries) {
        constexpr int kLongest = 32;
        uint64_t covered = 0;  // of 2^32
        long used = 0;
        const auto add = [&](long count, long length) {
            covered += static_cast<uint64_t>(count) << (kLongest - length);
            used += count;
        };
        if (read(1) != 0) {  // in the order of their lengths
            long length = read(5) + 1;
            for (long entry = 0; entry < entries; ++length) {
                const long count = read(width_of(entries - entry));
                require(count <= entries - entry && length <= kLongest);
                add(count, length);
                entry += count;
            }
        } else {
            const bool sparse = read(1) != 0;
            for (long entry = 0; entry < entries; ++entry)
                if (!sparse || read(1) != 0) add(1, read(5) + 1);
        }
        require(used <= 1 || covered == uint64_t{1} << kLongest);
    }

    // How many different values a dimension has when the entries are all their combinations.
    static long values_per_dimension(long entries, long dimensions) {
        const auto combinations = [&](long values) {
            long count = 1;
            for (long i = 0; i < dimensions && count <= entries; ++i) count *= values;
            return count;
        };
        long values = 0;
        while (combinations(values + 1) <= entries) ++values;
        return values;
    }

    void read_floor() {
        // Type 0 divides by what it reads. No encoder has used it since before version 1.
        require(read(16) == 1);
        std::vector<long> partitions(read(5)), sizes;
        for (long& partition : partitions) {
            partition = read(4);
            if (partition >= std::ssize(sizes)) sizes.resize(partition + 1);
        }
        for (long& size : sizes) {
            size = read(3) + 1;
            const long subclasses = read(2);
            skip((subclasses > 0 ? 8 : 0) + (8 << subclasses));
        }
        skip(2);
        const long width = read(4);
        for (const long partition : partitions) skip(sizes[partition] * width);
    }

    void read_residue() {
        skip(16 + 24 + 24 + 24);
        const long classes = read(6) + 1;
        const Codebook book = at(codebooks_, read(8));
        int stages = 0;
        for (long left = classes; left > 0; --left) {
            stages += std::popcount(static_cast<unsigned long>(read(3)));
            if (read(1) != 0) stages += std::popcount(static_cast<unsigned long>(read(5)));
        }
        skip(8 * stages);

        // A table for each combination.
        constexpr long kOverhead = 4;
        long combinations = 1;
        for (long i = 0; i < book.dimensions; ++i) {
            combinations *= classes;
            require(combinations <= book.entries);
        }
        residues_.push_back(combinations * (book.dimensions + kOverhead));
    }

    void read_mapping() {
        skip(16);
        const long submaps = read(1) != 0 ? read(4) + 1 : 1;
        if (read(1) != 0) skip((read(8) + 1) * 2 * width_of(channels_ - 1));
        skip(2 + (submaps > 1 ? 4 * channels_ : 0));
        long numbers = 0;
        for (long left = submaps; left > 0; --left) {
            skip(8 + 8);
            numbers += at(residues_, read(8));
        }
        mappings_.push_back(numbers);
    }

    oggpack_buffer bits_;
    const int channels_;
    long numbers_left_ = kMostNumbers;
    std::vector<Codebook> codebooks_;
    std::vector<long> residues_, mappings_;  // the numbers in their tables
};

}  // namespace

bool Vorbis_IsSetupSafe(const ogg_packet& header, int channels) try {
    SetupReader(header, channels).read_all();
    return true;
} catch (const ReadError&) {
    return false;
}

}  // namespace skl
