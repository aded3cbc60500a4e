#include "runtime/sequences/curves/curve_chunk.h"

#include "runtime/sequences/record_count.h"

namespace skl {
namespace {

constexpr size_t kChannelHeaderSize = 16;
constexpr size_t kPointSize = std::size(CCurvePoint::kFields) * sizeof(float);

CAnimCurveChannel* read_channel(DataReader& record) {
    auto* channel = GC_New<CAnimCurveChannel>();
    channel->name = record.text();
    channel->type = CurveType{record.i32()};
    channel->iterations = record.i32();
    channel->points.resize(Record_ReadCount(record, kPointSize));
    for (CCurvePoint*& point : channel->points) {
        point = GC_New<CCurvePoint>();
        for (const auto field : CCurvePoint::kFields) point->*field = record.f32();
    }
    return channel;
}

void read_body(CAnimCurve& curve, DataReader& record) {
    record.skip(sizeof(uint32_t));
    for (int left = Record_ReadCount(record, kChannelHeaderSize); left > 0; --left)
        curve.channels.push_back(read_channel(record));
}

}  // namespace

void AnimCurve_LoadChunk(Chunk chunk) {
    chunk.body.skip(sizeof(uint32_t));
    for (int left = Record_ReadCount(chunk.body); left > 0; --left) {
        CAnimCurve& curve = *AnimCurve_Create();
        curve.fromDataFile = true;
        if (std::optional<DataReader> record = chunk.body.optional_record()) {
            curve.name = record->text();
            read_body(curve, *record);
        }
    }
}

CAnimCurve* AnimCurve_ReadEmbedded(DataReader& record, bool into_table) {
    CAnimCurve* curve = into_table ? AnimCurve_Create() : GC_New<CAnimCurve>();
    read_body(*curve, record);
    return curve;
}

}  // namespace skl
