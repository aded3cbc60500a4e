// The built-ins for all data structures, and those of stacks, queues and priority queues.
#include "runtime/builtins/storage/data_structures.h"

#include "runtime/graphics/vertex_buffer.h"
#include "runtime/storage/ds/queues.h"

namespace skl {
namespace {

template <typename Structure>
void create_structure(SKL_NATIVE_PARAMETERS) {
    result = DS_Table<Structure>().Add({});
}

template <typename Structure>
void register_container(const std::string& prefix) {
    register_collection<Structure>(prefix);
    Code_Function_Register(prefix + "_create", create_structure<Structure>, 0);
    Code_Function_Register(prefix + "_destroy", with_structure<Structure, destroy_structure<Structure>>, 1);
}

}  // namespace

SKL_BUILTIN(ds_set_precision, 1) { DS_SetPrecision(args.real(0)); }
SKL_BUILTIN(ds_exists, 2) { result = DS_Exists(args.int32(0), static_cast<DsKind>(args.int32(1))); }
SKL_BUILTIN(skl_release_mode, 1) {
    const bool validating = args.real(0) < 0.5;
    DS_SetReleaseMode(validating);
    VertexBuffer_SetReleaseMode(validating);
}

SKL_BUILTIN_GROUP(Containers) {
    register_container<CDS_Stack>("ds_stack");
    register_container<CDS_Queue>("ds_queue");
    register_container<CDS_Priority>("ds_priority");
    Code_Function_Register("ds_stack_read", with_structure<CDS_Stack, read_structure<CDS_Stack>>, 2);
    Code_Function_Register("ds_queue_read", with_structure<CDS_Queue, read_structure<CDS_Queue>>, 2);
}

SKL_DS_BUILTIN(ds_stack_push, kAnyCount, CDS_Stack, stack) {
    if (!args.has(1)) return DS_ReportMissing();
    for (const RValue& value : args.from(1)) stack.Push(value);
}
SKL_DS_BUILTIN(ds_stack_pop, 1, CDS_Stack, stack) { result = stack.Pop(); }
SKL_DS_BUILTIN(ds_stack_top, 1, CDS_Stack, stack) { result = DS_ValueOf(stack.Top()); }

SKL_DS_BUILTIN(ds_queue_enqueue, kAnyCount, CDS_Queue, queue) {
    for (const RValue& value : args.from(1)) queue.Enqueue(value);
}
SKL_DS_BUILTIN(ds_queue_dequeue, 1, CDS_Queue, queue) { result = queue.Dequeue(); }
SKL_DS_BUILTIN(ds_queue_head, 1, CDS_Queue, queue) { result = DS_ValueOf(queue.Head()); }
SKL_DS_BUILTIN(ds_queue_tail, 1, CDS_Queue, queue) { result = DS_ValueOf(queue.Tail()); }

SKL_DS_BUILTIN(ds_priority_add, 3, CDS_Priority, queue) { queue.Add(args[1], args[2]); }
SKL_DS_BUILTIN(ds_priority_change_priority, 3, CDS_Priority, queue) {
    queue.ChangePriority(args[1], args[2]);
}
SKL_DS_BUILTIN(ds_priority_find_priority, 2, CDS_Priority, queue) {
    result = DS_ValueOf(queue.FindPriority(args[1]));
}
SKL_DS_BUILTIN(ds_priority_delete_value, 2, CDS_Priority, queue) { queue.DeleteValue(args[1]); }
SKL_DS_BUILTIN(ds_priority_find_max, 1, CDS_Priority, queue) { result = DS_ValueOf(queue.FindMax()); }
SKL_DS_BUILTIN(ds_priority_find_min, 1, CDS_Priority, queue) { result = DS_ValueOf(queue.FindMin()); }
SKL_DS_BUILTIN(ds_priority_delete_max, 1, CDS_Priority, queue) { result = queue.DeleteMax(); }
SKL_DS_BUILTIN(ds_priority_delete_min, 1, CDS_Priority, queue) { result = queue.DeleteMin(); }
SKL_DS_BUILTIN(ds_priority_read, 2, CDS_Priority, queue) {
    queue.ReadFromText(args.string(1), args.boolean_or(2, false));
}

}  // namespace skl
