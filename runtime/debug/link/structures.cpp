// Reading data structures a page at a time, and replacing one element.
#include "runtime/debug/link/answers.h"
#include "runtime/debug/link/values.h"
#include "runtime/storage/ds/grid.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/map.h"
#include "runtime/storage/ds/queues.h"

namespace skl {
namespace {

enum class StructureKind : int32_t { List, Map, Stack, Queue, Priority, Grid };

constexpr int kPageSize = 50;
constexpr int64_t kMostCellsAtOnce = 400;

// False when there is no such structure, else what the visitor gives.
template <typename Visit>
bool visit_structure(StructureKind kind, int index, Visit visit) {
    const std::scoped_lock lock(g_DsMutex);
    const auto with = [&](auto* structure) { return structure && visit(*structure); };
    switch (kind) {
        case StructureKind::List: return with(DS_Table<CDS_List>().Find(index));
        case StructureKind::Map: return with(DS_Table<CDS_Map>().Find(index));
        case StructureKind::Stack: return with(DS_Table<CDS_Stack>().Find(index));
        case StructureKind::Queue: return with(DS_Table<CDS_Queue>().Find(index));
        case StructureKind::Priority: return with(DS_Table<CDS_Priority>().Find(index));
        case StructureKind::Grid: return with(DS_Table<CDS_Grid>().Find(index));
    }
    return false;
}

// A negative start asks for all of it, if that is one page. Calls `write_entry` with each position to send.
template <typename Write>
void write_page(ByteWriter& reply, int size, int start, Write write_entry) {
    const int count = start >= 0 ? std::clamp(size - start, 0, kPageSize) : size <= kPageSize ? size : 0;
    reply.i32(size);
    reply.i32(count);
    for (int entry = 0; entry < count; ++entry) write_entry(std::max(start, 0) + entry);
}

void write_contents(ByteWriter& reply, auto& sequence, int start) {
    write_page(reply, sequence.Size(), start,
               [&](int position) { Debug_WriteValue(reply, *sequence.ElementAt(position)); });
}

void write_contents(ByteWriter& reply, CDS_Priority& queue, int start) {
    write_page(reply, queue.Size(), start, [&](int position) {
        Debug_WriteValue(reply, *queue.ElementAt(position));
        const RValue& priority = queue.PriorityAt(position);
        reply.f64(priority.is_number() ? priority.number() : 0);
    });
}

void write_contents(ByteWriter& reply, CDS_Map& map, int start) {
    const std::vector<const DS_MapEntry*> entries = map.Entries();
    write_page(reply, entries.size(), start, [&](int position) {
        Debug_WriteValue(reply, entries[position]->key);
        Debug_WriteValue(reply, entries[position]->value);
    });
}

// A page is one column.
void write_contents(ByteWriter& reply, CDS_Grid& grid, int start) {
    const int width = std::max(grid.width(), 0), height = std::max(grid.height(), 0);
    const int columns = start >= 0 ? start < width : int64_t{width} * height <= kMostCellsAtOnce ? width : 0;
    reply.write(std::array{width, height, columns});
    for (int cell = 0; cell < columns * height; ++cell)
        Debug_WriteValue(reply, *grid.At(std::max(start, 0) + cell / height, cell % height));
}

bool replace(auto& structure, GridPoint place, const RValue& value) {
    RValue* element = structure.ElementAt(place.x);
    if (element) *element = value;
    return element != nullptr;
}

bool replace(CDS_Grid& grid, GridPoint place, const RValue& value) {
    if (!grid.Contains(place.x, place.y)) return false;
    grid.Set(place.x, place.y, value);
    return true;
}

}  // namespace

void Debug_AnswerStructure(ByteReader& request, ByteWriter& reply) {
    const auto kind = request.read<StructureKind>();
    const int index = request.i32();
    const int start = request.i32();
    reply.write(kind);
    reply.i32(index);
    reply.i32(std::max(start, 0));
    const bool found = visit_structure(kind, index, [&](auto& structure) {
        write_contents(reply, structure, start);
        return true;
    });
    if (!found) reply.i32(kDebugMissing);
}

void Debug_SetElement(ByteReader& request, ByteWriter& reply) {
    const auto kind = request.read<StructureKind>();
    const int index = request.i32();
    const auto place = request.read<GridPoint>();
    const RValue value =
        request.read<Kind>() == Kind::String ? RValue(Debug_ReadString(request)) : RValue(request.f64());
    reply.bool32(
        visit_structure(kind, index, [&](auto& structure) { return replace(structure, place, value); }));
}

}  // namespace skl
