// Backgrounds, sprites and single tiles on layers.
#include "runtime/builtins/draw_arguments.h"
#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/core/values/array.h"

namespace skl {
namespace {

using Backgrounds = ElementFields<BackgroundElement>;
using Sprites = ElementFields<SpriteElement>;
using Tiles = ElementFields<TileElement>;

template <typename Element>
void element_exists(SKL_NATIVE_PARAMETERS) {
    if (begin_call(result, args, 2)) result = layer_holds<Element>(layer_argument(args), args);
}

// What all three kinds have.
template <typename Element>
void add_common(const std::string& prefix) {
    using Fields = ElementFields<Element>;
    Fields::template add<&Element::xscale, 1>(prefix, "xscale");
    Fields::template add<&Element::yscale, 1>(prefix, "yscale");
    Fields::template add<&Element::blend, 0>(prefix, "blend");
    Fields::template add<&Element::alpha, 0>(prefix, "alpha");
    Code_Function_Register(prefix + "_change", Fields::template set<&Element::sprite>, 2);
    Code_Function_Register(prefix + "_get_sprite", Fields::template get<&Element::sprite>, 1);
    Code_Function_Register(prefix + "_destroy", destroy_element, 1);
}

void set_background_index(SKL_NATIVE_PARAMETERS) {
    if (BackgroundElement* background = Backgrounds::begin(result, args, 2))
        background->SetImageIndex(args.float32(1));
}

void set_sprite_index(SKL_NATIVE_PARAMETERS) {
    if (SpriteElement* sprite = Sprites::begin(result, args, 2)) sprite->SetImageIndex(args.float32(1));
    result = 0;
}

void set_tile_visible(SKL_NATIVE_PARAMETERS) {
    if (TileElement* tile = Tiles::begin(result, args, 2)) tile->visible = args.float32(1) != 0;
}

void set_region(TileElement& tile, const PixelRect& region) {
    tile.left = region.x;
    tile.top = region.y;
    tile.width = region.width;
    tile.height = region.height;
}

// For the arguments (layer, x, y, sprite). They are read first, so that a bad one leaves no element behind.
template <typename Element>
Element& place_element(RoomLayer& layer, const Args& args) {
    const int sprite = args.int32(3);
    const float x = args.float32(1);
    const float y = args.float32(2);
    auto& element = Layer_NewElement<Element>(*Layer_GetTargetRoom(), layer);
    element.sprite = sprite;
    element.x = x;
    element.y = y;
    return element;
}

}  // namespace

SKL_BUILTIN_GROUP(LayerBackground) {
    const std::string prefix = "layer_background";
    add_common<BackgroundElement>(prefix);
    Backgrounds::add<&BackgroundElement::visible, 1>(prefix, "visible");
    Backgrounds::add<&BackgroundElement::htiled, 0>(prefix, "htiled");
    Backgrounds::add<&BackgroundElement::vtiled, 0>(prefix, "vtiled");
    Backgrounds::add<&BackgroundElement::stretch, 0>(prefix, "stretch");
    Backgrounds::add<&BackgroundElement::imageSpeed, 0>(prefix, "speed");
    Backgrounds::add<&BackgroundElement::imageIndex, -1>(prefix, "index", set_background_index);
    Code_Function_Register("layer_background_sprite", Backgrounds::set<&BackgroundElement::sprite>, 2);
    Code_Function_Register("layer_background_exists", element_exists<BackgroundElement>, 2);
}

SKL_BUILTIN(layer_background_create, 2) {
    RoomLayer* layer = begin_call(result, args, 2) ? required_layer_argument(args) : nullptr;
    if (!layer) return;
    const int sprite = args.int32(1);
    auto& background = Layer_NewElement<BackgroundElement>(*Layer_GetTargetRoom(), *layer);
    background.sprite = sprite;
    result = background.id;
}

SKL_BUILTIN(layer_background_get_id, 1) {
    const RoomLayer* layer = begin_call(result, args, 1) ? layer_argument(args) : nullptr;
    if (const auto* background = layer ? Layer_FindOwnElement<BackgroundElement>(*layer) : nullptr) {
        result = background->id;
    }
}

SKL_BUILTIN_GROUP(LayerSprite) {
    const std::string prefix = "layer_sprite";
    add_common<SpriteElement>(prefix);
    Sprites::add<&SpriteElement::x, 0>(prefix, "x");
    Sprites::add<&SpriteElement::y, 0>(prefix, "y");
    Sprites::add<&SpriteElement::angle, 0>(prefix, "angle");
    Sprites::add<&SpriteElement::imageSpeed, 0>(prefix, "speed");
    Sprites::add<&SpriteElement::imageIndex, -1>(prefix, "index", set_sprite_index);
    Code_Function_Register("layer_sprite_exists", element_exists<SpriteElement>, 2);
}

SKL_BUILTIN(layer_sprite_create, 4) {
    RoomLayer* layer = begin_call(result, args, 4) ? required_layer_argument(args, "\n") : nullptr;
    if (layer) result = place_element<SpriteElement>(*layer, args).id;
}

SKL_BUILTIN(layer_sprite_get_id, 2) {
    const RoomLayer* layer = begin_call(result, args, 2) ? layer_argument(args) : nullptr;
    const LayerElement* element = layer ? layer->FindElement(args.string(1)) : nullptr;
    if (element && element->kind == ElementKind::Sprite) result = element->id;
}

SKL_BUILTIN_GROUP(LayerTile) {
    const std::string prefix = "layer_tile";
    add_common<TileElement>(prefix);
    Tiles::add<&TileElement::x, 0>(prefix, "x");
    Tiles::add<&TileElement::y, 0>(prefix, "y");
    Tiles::add<&TileElement::visible, 0>(prefix, "visible", set_tile_visible);
}

SKL_BUILTIN(layer_tile_create, 8) {
    if (!begin_call(result, args, 8)) return;
    RoomLayer* layer = layer_argument(args, "could not find specified layer in current room");
    if (!layer) return;
    const PixelRect region = Args_PixelRect(args, 4);
    auto& tile = place_element<TileElement>(*layer, args);
    set_region(tile, region);
    result = tile.id;
}

// With one argument an element of any kind counts.
SKL_BUILTIN(layer_tile_exists, 2) {
    result = 0;
    if (args.count() == 2) {
        result = layer_holds<TileElement>(layer_argument(args), args);
    } else if (args.count() != 1) {
        Error_Raise("layer_tile_exists() - takes one or two parameters");
    } else if (CRoom* room = Layer_GetTargetRoom()) {
        result = Layer_FindElementById(*room, args.int32(0)) != nullptr;
    }
}

SKL_BUILTIN(layer_tile_region, 5) {
    if (!begin_call(result, args, 5)) return;
    if (auto* tile = Layer_FindElement<TileElement>(args.int32(0)))
        set_region(*tile, Args_PixelRect(args, 1));
}

SKL_BUILTIN(layer_tile_get_region, 1) {
    if (!begin_call(result, args, 1)) return;
    if (const auto* tile = Layer_FindElement<TileElement>(args.int32(0))) {
        result = RValue_MakeArray({tile->left, tile->top, tile->width, tile->height});
    }
}

}  // namespace skl
