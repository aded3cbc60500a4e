// The things that lie on a layer. Positions are relative to the layer's offset.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/world/layers/tile_cells.h"

namespace skl {

class CInstance;
struct RoomLayer;

// Scripts see these numbers.
enum class ElementKind {
    Background = 1,
    Instance = 2,
    Sprite = 4,
    Tilemap = 5,
    ParticleSystem = 6,
    Tile = 7,
    Sequence = 8,
};

struct LayerElement {
    virtual ~LayerElement() = default;
    virtual std::unique_ptr<LayerElement> Clone() const = 0;

    // Null for an element of another kind.
    template <typename Element>
    Element* As() {
        return kind == Element::kKind ? static_cast<Element*>(this) : nullptr;
    }
    template <typename Element>
    const Element* As() const {
        return kind == Element::kKind ? static_cast<const Element*>(this) : nullptr;
    }

    // Null unless this is an instance element that is bound to its instance.
    inline CInstance* BoundInstance() const;

    const ElementKind kind;
    int id = -1;
    RoomLayer* layer = nullptr;
    LayerElement* next = nullptr;
    LayerElement* prev = nullptr;
    bool activated = false;  // its instance, particle system or sequence instance is attached
    std::string name;

protected:
    explicit LayerElement(ElementKind element_kind) : kind(element_kind) {}
    LayerElement(const LayerElement&) = default;
};

template <typename Element, ElementKind Kind>
struct ElementOfKind : LayerElement {
    static constexpr ElementKind kKind = Kind;
    ElementOfKind() : LayerElement(Kind) {}
    std::unique_ptr<LayerElement> Clone() const final {
        return std::make_unique<Element>(static_cast<const Element&>(*this));
    }
};

// The speed type of an element that counts frames per step; any other counts frames per second.
inline constexpr int kElementSpeedPerStep = 1;

// What image indices wrap at: 0 for a sprite that does not exist.
int Sprite_GetFrameCount(int sprite);

struct ElementAppearance {
    float xscale = 1, yscale = 1;
    uint32_t blend = 0xFFFFFFFF;
    float alpha = 1;
};

struct ElementPlacement : ElementAppearance {
    float x = 0, y = 0;
    float angle = 0;
};

struct BackgroundElementData : ElementAppearance {
    bool visible = true;
    bool foreground = false;
    int sprite = -1;  // without one, the whole view is filled with the blend colour
    bool htiled = false, vtiled = false;
    bool stretch = false;
    float imageIndex = 0;
    float imageSpeed = 1;
    int speedType = 0;
};

struct BackgroundElement final : ElementOfKind<BackgroundElement, ElementKind::Background>,
                                 BackgroundElementData {
    // Wraps into the sprite's frames.
    void SetImageIndex(float index);
};

struct InstanceElement final : ElementOfKind<InstanceElement, ElementKind::Instance> {
    // The element must lie on a layer, which the instance then records.
    void Bind(CInstance& to);

    CInstance* instance = nullptr;  // null while the room is not running
    int instance_id = -1;
};

CInstance* LayerElement::BoundInstance() const {
    const auto* element = As<InstanceElement>();
    return element ? element->instance : nullptr;
}

struct SpriteElement final : ElementOfKind<SpriteElement, ElementKind::Sprite>, ElementPlacement {
    // Also moves the head of the sprite's frame sequence, if it has one.
    void SetImageIndex(float index);

    int sprite = -1;
    float sequencePos = 0;
    float sequenceDir = 1;
    float imageIndex = 0;
    float imageSpeed = 1;
    int speedType = 0;
};

// The word in a tilemap's cell.
struct TileData {
    static constexpr uint32_t kIndex = 0x7FFFF;  // 0 is the empty tile
    static constexpr uint32_t kMirror = 1u << 28;
    static constexpr uint32_t kFlip = 1u << 29;
    static constexpr uint32_t kRotate = 1u << 30;
    static constexpr uint32_t kDefaultMask = 0x7FFFFFFF;
};

struct TilemapElement final : ElementOfKind<TilemapElement, ElementKind::Tilemap> {
    // Keeps the cells that both sizes share. Sizes below 1 count as 1; raises for one that cannot be had.
    void Resize(int new_width, int new_height);

    // Raises, and gives false, for a negative size or one that cannot be had.
    static bool CheckSize(int width, int height);

    bool contains(int column, int row) const {
        return column >= 0 && column < width && row >= 0 && row < height;
    }
    uint32_t CellAt(int column, int row) const { return cells[IndexOf(column, row)]; }
    void SetCell(int column, int row, uint32_t word) { cells.Own()[IndexOf(column, row)] = word; }

    // Whether the tileset has the tile that the masks leave of the word. Without a tileset any word will do.
    bool Accepts(uint32_t word) const;

    struct Cell {
        int column, row;
    };
    // Under a point of the room. Rounding may give the column or row just past the last.
    std::optional<Cell> CellAtPixel(float room_x, float room_y) const;

    int tileset = -1;
    float x = 0, y = 0;
    int width = 0, height = 0;
    float frame = 0;
    TileCells cells;
    uint32_t mask = TileData::kDefaultMask;

private:
    size_t IndexOf(int column, int row) const { return static_cast<size_t>(row) * width + column; }
};

struct ParticleSystemElement final : ElementOfKind<ParticleSystemElement, ElementKind::ParticleSystem>,
                                     ElementPlacement {
    ParticleSystemElement() { blend = 0xFFFFFF; }

    int system_id = -1;
    int asset = -1;
};

// A rectangle cut from a sprite. Its angle is stored but not drawn.
struct TileElement final : ElementOfKind<TileElement, ElementKind::Tile>, ElementPlacement {
    bool visible = true;
    int sprite = -1;
    int left = 0, top = 0, width = 0, height = 0;
};

struct SequenceElement final : ElementOfKind<SequenceElement, ElementKind::Sequence>, ElementPlacement {
    int sequence = -1;
    int instance_id = -1;
    float speedScale = 1;
    int speedType = 0;
    float headPos = 0;
    uint32_t changeFlags = 0;
};

}  // namespace skl
