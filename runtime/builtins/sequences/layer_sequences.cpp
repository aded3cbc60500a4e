// Sequence elements on layers, and their playback.
#include "runtime/builtins/sequences/sequence_arguments.h"
#include "runtime/builtins/world/layer_arguments.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sequences/playback/sequence_instance.h"

namespace skl {
namespace {

using Fields = ElementFields<SequenceElement>;

// Null also for an element that is not activated.
CSequenceInstance* begin_with_instance(RValue& result, const Args& args, int count) {
    const SequenceElement* element = Fields::begin(result, args, count);
    return element ? SequenceInstance_OfElement(*element) : nullptr;
}

CSequence* begin_with_sequence(RValue& result, const Args& args) {
    const CSequenceInstance* instance = begin_with_instance(result, args, 1);
    return instance ? Sequence_Get(instance->sequence) : nullptr;
}

template <auto Field, ParameterKind kKind>
void set_placement(SKL_NATIVE_PARAMETERS) {
    SequenceElement* element = Fields::begin(result, args, 2);
    if (!element) return g_DebugConsole.Output("%s() - invalid sequence element specified", args.function());
    element->*Field = args.float32(1);
    element->changeFlags |= ParameterKind_Bit(kKind);
}

template <auto Field, ParameterKind kKind>
void add_placement(const char* name) {
    Fields::add<Field, -1>("layer_sequence", name, set_placement<Field, kKind>);
}

template <auto Field, int kMissing = -1>
void get_of_instance(SKL_NATIVE_PARAMETERS) {
    const CSequenceInstance* instance = begin_with_instance(result, args, 1);
    result = instance ? RValue(instance->*Field) : RValue(kMissing);
}

}  // namespace

SKL_BUILTIN(layer_sequence_create, 4) {
    RoomLayer* layer = begin_call(result, args, 4) ? required_layer_argument(args) : nullptr;
    if (!layer) return;
    const CSequence* sequence = Sequence_FromArgument(args, 3);
    if (!sequence) return Error_Raise("layer_sequence_create() - couldn't find specified sequence\n");
    auto element = std::make_unique<SequenceElement>();
    element->x = static_cast<float>(args.real(1));
    element->y = static_cast<float>(args.real(2));
    element->sequence = sequence->index;
    CRoom& room = *Layer_GetTargetRoom();
    result = Layer_AddElement(room, *layer, std::move(element), Room_IsRunning(room));
}

SKL_BUILTIN(layer_sequence_destroy, 1) {
    CRoom* room = Layer_GetTargetRoom();
    if (begin_call(result, args, 1) && room) SequenceElement_Destroy(*room, args.int32(0));
}

SKL_BUILTIN(layer_sequence_exists, 2) {
    result = begin_call(result, args, 2) && layer_holds<SequenceElement>(layer_argument(args), args);
}

SKL_BUILTIN(sequence_instance_exists, 1) {
    CRoom* room = Layer_GetTargetRoom();
    bool found = false;
    if (begin_call(result, args, 1) && room) {
        const int sequence = args.int32(0);
        Room_ForEachSequenceElement(
            *room, [&](const SequenceElement& element) { found |= element.sequence == sequence; });
    }
    result = RValue::boolean(found);
}

SKL_BUILTIN(layer_sequence_headpos, 2) {
    SequenceElement* element = Fields::begin(result, args, 2);
    CSequenceInstance* instance = element ? SequenceInstance_OfElement(*element) : nullptr;
    if (!instance) return;
    const float head = Sequence_ClampHead(Sequence_Get(instance->sequence), args.float32(1));
    if (head == instance->headPosition && head == instance->lastHeadPosition) return;
    instance->JumpTo(head);
    element->changeFlags |= ParameterKind_Bit(ParameterKind::HeadPosition);
}

SKL_BUILTIN(layer_sequence_headdir, 2) {
    if (auto* instance = begin_with_instance(result, args, 2)) instance->SetHeadDirection(args.float32(1));
}

SKL_BUILTIN(layer_sequence_speedscale, 2) {
    if (auto* instance = begin_with_instance(result, args, 2)) instance->speedScale = args.float32(1);
}

SKL_BUILTIN(layer_sequence_pause, 1) {
    if (auto* instance = begin_with_instance(result, args, 1)) SequenceInstance_Pause(*instance);
}

SKL_BUILTIN(layer_sequence_play, 1) {
    if (auto* instance = begin_with_instance(result, args, 1)) SequenceInstance_Play(*instance);
}

SKL_BUILTIN(layer_sequence_get_instance, 1) {
    if (auto* instance = begin_with_instance(result, args, 1)) result = instance;
}

SKL_BUILTIN(layer_sequence_get_sequence, 1) {
    if (CSequence* sequence = begin_with_sequence(result, args)) result = sequence;
}

SKL_BUILTIN(layer_sequence_get_length, 1) {
    if (const CSequence* sequence = begin_with_sequence(result, args)) result = sequence->length;
}

SKL_BUILTIN_GROUP(LayerSequences) {
    add_placement<&SequenceElement::x, ParameterKind::Position>("x");
    add_placement<&SequenceElement::y, ParameterKind::Position>("y");
    add_placement<&SequenceElement::xscale, ParameterKind::Scale>("xscale");
    add_placement<&SequenceElement::yscale, ParameterKind::Scale>("yscale");
    add_placement<&SequenceElement::angle, ParameterKind::Rotation>("angle");
    Code_Function_Register("layer_sequence_get_headpos", get_of_instance<&CSequenceInstance::headPosition>,
                           1);
    Code_Function_Register("layer_sequence_get_headdir",
                           get_of_instance<&CSequenceInstance::headDirection, 1>, 1);
    Code_Function_Register("layer_sequence_get_speedscale", get_of_instance<&CSequenceInstance::speedScale>,
                           1);
    Code_Function_Register("layer_sequence_is_paused", get_of_instance<&CSequenceInstance::paused>, 1);
    Code_Function_Register("layer_sequence_is_finished", get_of_instance<&CSequenceInstance::finished>, 1);
}

}  // namespace skl
