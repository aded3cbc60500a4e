// Tilemaps, the words in their cells, and tilesets.
#include <algorithm>

#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/core/values/array.h"
#include "runtime/loop/element_draw.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

using Tilemaps = ElementFields<TilemapElement>;
using Cell = TilemapElement::Cell;

constexpr const char* kNoTilemap = "couldn't find specified tilemap";
constexpr const char* kNoTilemapLayer = "specified tilemap not found";

// Tells the debug console when there is none.
TilemapElement* tilemap_argument(RValue& result, const Args& args, int count,
                                 const char* complaint = kWrongCount) {
    if (!begin_call(result, args, count, complaint)) return nullptr;
    auto* tilemap = Layer_FindElement<TilemapElement>(args.int32(0));
    if (!tilemap) report_miss(args, kNoTilemap);
    return tilemap;
}

// These two raise when they give false or null.
bool has_cells(const TilemapElement& tilemap, const Args& args, const char* ending = "") {
    if (tilemap.cells.empty()) Error_Raise("%s() - tilemap element corrupted%s", args.function(), ending);
    return !tilemap.cells.empty();
}

const CBackground* tileset_of(const TilemapElement& tilemap, const Args& args, const char* ending = "") {
    const CBackground* tileset = Background_Get(tilemap.tileset);
    if (!tileset) Error_Raise("%s() - could not find tileset for this map%s", args.function(), ending);
    return tileset;
}

// Under the point in the last two arguments.
std::optional<Cell> cell_at_pixel(const TilemapElement* tilemap, const Args& args, const char* ending = "") {
    if (!tilemap || !has_cells(*tilemap, args, ending) || !tileset_of(*tilemap, args, ending))
        return std::nullopt;
    return tilemap->CellAtPixel(args.float32(args.count() - 2), args.float32(args.count() - 1));
}

Cell nearest_cell(const TilemapElement& tilemap, Cell cell) {
    return {std::min(cell.column, tilemap.width - 1), std::min(cell.row, tilemap.height - 1)};
}

// The word is the second argument.
bool store(TilemapElement& tilemap, Cell cell, const Args& args, const char* complaint) {
    const uint32_t word = args.uint32(1);
    const bool accepted = tilemap.Accepts(word);
    if (accepted) {
        tilemap.SetCell(cell.column, cell.row, word);
    } else {
        report_miss(args, complaint);
    }
    return accepted;
}

template <int Cell::*Axis>
void get_cell_at_pixel(SKL_NATIVE_PARAMETERS) {
    if (const std::optional<Cell> cell = cell_at_pixel(tilemap_argument(result, args, 3), args))
        result = *cell.*Axis;
}

template <int CBackground::*Size>
void get_tile_size(SKL_NATIVE_PARAMETERS) {
    const TilemapElement* tilemap = Tilemaps::begin(result, args, 1);
    if (const CBackground* tileset = tilemap ? tileset_of(*tilemap, args) : nullptr) result = tileset->*Size;
}

float draw_depth(ZVObjectBase* self) {
    const LayerState& state = Layer_State();
    return state.depth_forced ? state.forced_depth
                              : std::clamp(Instance_GetDrawDepth(self), -kMaxDrawDepth, kMaxDrawDepth);
}

// The getters of a word go by a longer name in their message.
bool begin_word_getter(RValue& result, const Args& args) {
    result = -1;
    if (args.count() != 1) Error_Raise("tilemap_%s() - %s", args.function(), kWrongCount);
    return args.count() == 1;
}

template <uint32_t Bit>
void get_bit(SKL_NATIVE_PARAMETERS) {
    if (begin_word_getter(result, args)) result = (args.uint32(0) & Bit) != 0;
}

template <uint32_t Bit>
void set_bit(SKL_NATIVE_PARAMETERS) {
    if (!begin_call(result, args, 2)) return;
    const uint32_t value = args.float32(1) > 0.5f ? Bit : 0;
    result = static_cast<int32_t>((args.uint32(0) & ~Bit) | value);
}

template <uint32_t Bit>
void add_bit(const std::string& name) {
    Code_Function_Register("tile_set_" + name, set_bit<Bit>, 2);
    Code_Function_Register("tile_get_" + name, get_bit<Bit>, 1);
}

// The frames of the tiles that have different ones, by tile index.
RValue animated_tiles(const CBackground& tileset) {
    ZVObjectBase* tiles = Struct_Create();
    for (int tile = 0; tile < tileset.tile_count && tileset.frames_per_tile > 1; ++tile) {
        const auto first = tileset.tile_ids.begin() + int64_t{tile} * tileset.frames_per_tile;
        const auto last = first + tileset.frames_per_tile;
        if (std::equal(first + 1, last, first)) continue;
        tiles->SetMember(std::to_string(tile), RValue_MakeArray(std::vector<RValue>(first, last)));
    }
    return tiles;
}

}  // namespace

SKL_BUILTIN_GROUP(Tilemap) {
    Tilemaps::add<&TilemapElement::tileset, -1>("tilemap", "tileset");
    Tilemaps::add<&TilemapElement::x, -1>("tilemap", "x");
    Tilemaps::add<&TilemapElement::y, -1>("tilemap", "y");
    Code_Function_Register("tilemap_get_width", Tilemaps::get<&TilemapElement::width>, 1);
    Code_Function_Register("tilemap_get_height", Tilemaps::get<&TilemapElement::height>, 1);
    Code_Function_Register("tilemap_get_tile_width", get_tile_size<&CBackground::tile_width>, 1);
    Code_Function_Register("tilemap_get_tile_height", get_tile_size<&CBackground::tile_height>, 1);
    Code_Function_Register("tilemap_get_cell_x_at_pixel", get_cell_at_pixel<&Cell::column>, 3);
    Code_Function_Register("tilemap_get_cell_y_at_pixel", get_cell_at_pixel<&Cell::row>, 3);
    Code_Function_Register("layer_tilemap_destroy", destroy_element, 1);
    add_bit<TileData::kMirror>("mirror");
    add_bit<TileData::kFlip>("flip");
    add_bit<TileData::kRotate>("rotate");
}

SKL_BUILTIN(layer_tilemap_create, 6) {
    RoomLayer* layer = begin_call(result, args, 6) ? required_layer_argument(args, "\n") : nullptr;
    if (!layer) return;
    auto tilemap = std::make_unique<TilemapElement>();
    tilemap->x = args.float32(1);
    tilemap->y = args.float32(2);
    tilemap->tileset = args.int32(3);
    tilemap->width = args.int32(4);
    tilemap->height = args.int32(5);
    if (!TilemapElement::CheckSize(tilemap->width, tilemap->height)) return;
    tilemap->cells.Own().resize(static_cast<size_t>(tilemap->width) * tilemap->height);
    CRoom& room = *Layer_GetTargetRoom();
    result = Layer_AddElement(room, *layer, std::move(tilemap), Room_IsRunning(room));
}

SKL_BUILTIN(layer_tilemap_exists, 2) {
    if (begin_call(result, args, 2))
        result = layer_holds<TilemapElement>(layer_argument(args, kNoTilemapLayer), args);
}

SKL_BUILTIN(layer_tilemap_get_id, 1) {
    const RoomLayer* layer = begin_call(result, args, 1) ? layer_argument(args, kNoTilemapLayer) : nullptr;
    if (const auto* tilemap = layer ? Layer_FindOwnElement<TilemapElement>(*layer) : nullptr)
        result = tilemap->id;
}

SKL_BUILTIN(tilemap_set_width, 2) {
    if (TilemapElement* tilemap = Tilemaps::begin(result, args, 2))
        tilemap->Resize(args.int32(1), tilemap->height);
}

SKL_BUILTIN(tilemap_set_height, 2) {
    if (TilemapElement* tilemap = Tilemaps::begin(result, args, 2))
        tilemap->Resize(tilemap->width, args.int32(1));
}

SKL_BUILTIN(tilemap_set_mask, 2) {
    if (TilemapElement* tilemap = tilemap_argument(result, args, 2)) tilemap->mask = args.uint32(1);
}

SKL_BUILTIN(tilemap_get_mask, 1) {
    if (const TilemapElement* tilemap = tilemap_argument(result, args, 1)) result = tilemap->mask;
}

SKL_BUILTIN(tilemap_get_frame, 1) {
    if (const TilemapElement* tilemap = tilemap_argument(result, args, 1)) result = tilemap->frame;
}

SKL_BUILTIN(tilemap_set_global_mask, 1) {
    if (begin_call(result, args, 1)) Layer_State().global_tile_mask = args.uint32(0);
}

SKL_BUILTIN(tilemap_get_global_mask, 0) { result = Layer_State().global_tile_mask; }

SKL_BUILTIN(tilemap_get, 3) {
    const TilemapElement* tilemap = tilemap_argument(result, args, 3);
    if (!tilemap || !has_cells(*tilemap, args)) return;
    const Cell cell{args.int32(1), args.int32(2)};
    if (tilemap->contains(cell.column, cell.row)) result = tilemap->CellAt(cell.column, cell.row);
}

SKL_BUILTIN(tilemap_set, 4) {
    TilemapElement* tilemap = tilemap_argument(result, args, 4, "wrong number of arguments\n");
    result = RValue::boolean(false);
    if (!tilemap) return;
    if (tilemap->cells.empty()) return report_miss(args, "tilemap is 0 by 0, not setting anything");
    const Cell cell{args.int32(2), args.int32(3)};
    result = RValue::boolean(tilemap->contains(cell.column, cell.row) &&
                             store(*tilemap, cell, args, "tile index outside tile set size"));
}

SKL_BUILTIN(tilemap_get_at_pixel, 3) {
    const TilemapElement* tilemap = tilemap_argument(result, args, 3);
    if (const std::optional<Cell> cell = cell_at_pixel(tilemap, args)) {
        const auto [column, row] = nearest_cell(*tilemap, *cell);
        result = tilemap->CellAt(column, row);
    }
}

SKL_BUILTIN(tilemap_set_at_pixel, 4) {
    TilemapElement* tilemap = tilemap_argument(result, args, 4);
    const std::optional<Cell> cell = cell_at_pixel(tilemap, args, "\n");
    result = RValue::boolean(
        cell && store(*tilemap, nearest_cell(*tilemap, *cell), args, "tile index outside tile set count"));
}

SKL_BUILTIN(tilemap_clear, 2) {
    TilemapElement* tilemap = Tilemaps::begin(result, args, 2);
    if (tilemap && has_cells(*tilemap, args)) std::ranges::fill(tilemap->cells.Own(), args.uint32(1));
}

SKL_BUILTIN(draw_tilemap, 3) {
    const TilemapElement* tilemap = tilemap_argument(result, args, 3);
    if (!tilemap || !has_cells(*tilemap, args)) return;
    Layer_DrawTilemap(g_View.bounds, *tilemap, args.float32(1), args.float32(2), draw_depth(self));
}

SKL_BUILTIN(draw_tile, 5) {
    if (!begin_call(result, args, 5)) return;
    const CBackground* tileset = Background_Get(args.int32(0));
    if (!tileset) return report_miss(args, kNoTilemap);
    const uint32_t word = args.uint32(1);
    if (static_cast<int>(word & TileData::kIndex) >= tileset->tile_count) {
        return report_miss(args, "tile index outside tile set count");
    }
    Tile_Draw(*tileset, word, args.int32(2), args.float32(3), args.float32(4), draw_depth(self));
}

SKL_BUILTIN(tile_set_empty, 1) {
    if (begin_call(result, args, 1)) result = static_cast<int32_t>(args.uint32(0) & ~TileData::kIndex);
}

SKL_BUILTIN(tile_set_index, 2) {
    if (begin_call(result, args, 2))
        result = static_cast<int32_t>((args.uint32(0) & ~TileData::kIndex) | args.uint32(1));
}

SKL_BUILTIN(tile_get_empty, 1) {
    if (begin_word_getter(result, args)) result = (args.uint32(0) & TileData::kIndex) == 0;
}

SKL_BUILTIN(tile_get_index, 1) {
    if (begin_word_getter(result, args)) result = args.uint32(0) & TileData::kIndex;
}

SKL_BUILTIN(tileset_get_name, 1) { result = Background_GetName(args.int32(0)); }

SKL_BUILTIN(tileset_get_info, 1) {
    const CBackground* tileset = Background_Get(args.int32(0));
    if (!tileset) return;
    ZVObjectBase* info = Struct_Create();
    info->SetMember("width", tileset->width);
    info->SetMember("height", tileset->height);
    info->SetMember("texture", tileset->entry ? tileset->entry->page : kNoTexture);
    info->SetMember("tile_width", tileset->tile_width);
    info->SetMember("tile_height", tileset->tile_height);
    info->SetMember("tile_horizontal_separator", tileset->border_x);
    info->SetMember("tile_vertical_separator", tileset->border_y);
    info->SetMember("tile_columns", tileset->columns);
    info->SetMember("tile_count", tileset->tile_count);
    info->SetMember("frame_count", tileset->frames_per_tile);
    info->SetMember("frame_length_ms", static_cast<double>(tileset->frame_time_us) / 1000);
    info->SetMember("frames", animated_tiles(*tileset));
    result = info;
}

}  // namespace skl
