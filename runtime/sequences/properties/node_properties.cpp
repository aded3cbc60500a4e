// The properties of evaluation nodes. What is written lasts until the head moves and a track drives it again.
#include "runtime/base/colour.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/sequences/playback/eval_node.h"
#include "runtime/sequences/properties/accessors.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/world/instances/targets.h"

namespace skl {
namespace {

using namespace accessors;
using Node = TrackEvalNode;

template <auto Field>
void set_placement(Node& node, const RValue& value) {
    node.*Field = from_value<float>(value);
    node.BuildLocalMatrix();
}

template <auto Field>
constexpr PropertyRow placement(const char* name) {
    return {name, reads<Field>, writes<set_placement<Field>>};
}

template <auto Field, auto Given>
void set_image(Node& node, const RValue& value) {
    node.*Field = from_value<float>(value);
    node.*Given = true;
}

void set_matrix(Node& node, const RValue& value, int index) {
    Matrix& matrix = node.matrix;
    if (index != kNoIndex) {
        if (!Property_CheckIndex(index, matrix.size(), kWritingIndex)) return;
        matrix[index] = from_value<float>(value);
    } else {
        const RefDynamicArrayOfRValue* array = value.array();
        if (!array || array->items.size() != matrix.size())
            return Error_Raise("Invalid array passed to matrix property");
        const std::vector<RValue> items = array->items;  // converting one may change the array
        std::ranges::transform(items, matrix.begin(), from_value<float>);
    }
    for (const auto kind : {ParameterKind::Rotation, ParameterKind::Position, ParameterKind::Scale})
        node.Raise(kind);
}

template <auto Field>
RValue get_colour(Node& node, int index) {
    return list_or_item(alpha_first(node.*Field), index);
}

// Unlike any other colour, a number here has its blue in the lowest byte.
template <auto Field, ParameterKind kKind>
void set_colour(Node& node, const RValue& value, int index) {
    const auto part = [&](int i) -> float& { return (node.*Field)[(i + kColourParts - 1) % kColourParts]; };
    if (index != kNoIndex) {
        if (Property_CheckIndex(index, kColourParts, kWritingIndex)) part(index) = from_value<float>(value);
        return;
    }
    const RefDynamicArrayOfRValue* array = value.array();
    if (!array) {
        const auto [blue, green, red, alpha] = Colour_ToChannels(RValue_ToInt32(value));
        node.*Field = {red, green, blue, alpha};
    } else if (array->GetLength() == kColourParts) {
        const std::vector<RValue> items = array->items;
        for (int i = 0; i < kColourParts; ++i) part(i) = from_value<float>(items[i]);
    } else {
        return Error_Raise("Invalid array passed to %s property",
                           kKind == ParameterKind::BlendAdd ? "colorAdd" : "colorMultiply");
    }
    node.Raise(kKind);
}

template <auto Field, ParameterKind kKind>
constexpr PropertyRow colour(const char* name) {
    return {name, reads_at<get_colour<Field>>, writes_at<set_colour<Field, kKind>>};
}

template <auto Field, TrackType kType, int kOtherwise = kNone>
RValue get_if_of_type(Node& node) {
    return node.IsOfType(kType) ? to_value(node.*Field) : kOtherwise;
}

template <auto Field, ParameterKind kKind>
void set_if_text(Node& node, const RValue& value) {
    if (!node.IsOfType(TrackType::Text)) return;
    node.*Field = from_value<float>(value);
    node.Raise(kKind);
}

template <auto Field, ParameterKind kKind>
constexpr PropertyRow text(const char* name) {
    return {name, reads<get_if_of_type<Field, TrackType::Text>>, writes<set_if_text<Field, kKind>>};
}

constexpr PropertyRow kProperties[] = {
    placement<&Node::posx>("posx"),
    placement<&Node::posy>("posy"),
    placement<&Node::rotation>("rotation"),
    placement<&Node::scalex>("scalex"),
    placement<&Node::scaley>("scaley"),
    placement<&Node::xorigin>("xorigin"),
    placement<&Node::yorigin>("yorigin"),
    field<&Node::gain>("gain"),
    field<&Node::pitch>("pitch"),
    field<&Node::falloff>("falloff"),
    {"imageindex", reads<&Node::imageindex>, writes<set_image<&Node::imageindex, &Node::imageIndexGiven>>},
    {"imagespeed", reads<&Node::imagespeed>, writes<set_image<&Node::imagespeed, &Node::imageSpeedGiven>>},
    {"matrix", reads_list<&Node::matrix>, writes_at<set_matrix>},
    colour<&Node::colourMultiply, ParameterKind::BlendMultiply>("colormultiply"),
    colour<&Node::colourMultiply, ParameterKind::BlendMultiply>("colourmultiply"),
    colour<&Node::colourAdd, ParameterKind::BlendAdd>("coloradd"),
    colour<&Node::colourAdd, ParameterKind::BlendAdd>("colouradd"),
    {"spriteIndex", reads<get_if_of_type<&Node::spriteIndex, TrackType::Graphic>>},
    {"emitterIndex", reads<get_if_of_type<&Node::emitterIndex, TrackType::Audio>>},
    {"soundIndex", reads<get_if_of_type<&Node::soundIndex, TrackType::Audio>>},
    {"instanceID", reads<get_if_of_type<&Node::instanceID, TrackType::Instance, kNoone>>},
    {"sequenceID", reads<get_if_of_type<&Node::sequenceID, TrackType::Sequence>>},
    {"sequence", reads<get_if_of_type<&Node::sequence, TrackType::Sequence>>},
    text<&Node::frameSizeX, ParameterKind::FrameSize>("frameSizeX"),
    text<&Node::frameSizeY, ParameterKind::FrameSize>("frameSizeY"),
    text<&Node::characterSpacing, ParameterKind::CharacterSpacing>("characterSpacing"),
    text<&Node::lineSpacing, ParameterKind::LineSpacing>("lineSpacing"),
    text<&Node::paragraphSpacing, ParameterKind::ParagraphSpacing>("paragraphSpacing"),
    {"track", reads<&Node::track>},
    {"parent", reads<&Node::parent>},
    {"activeTracks", reads_list<&Node::activeTracks>},
};

}  // namespace

const NativeClass kEvalNodeClass = {"SequenceEvalNode", "SequenceEvalNodePrototype", kProperties};

}  // namespace skl
