#include "runtime/storage/buffer/value_record.h"

#include "runtime/storage/json.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

class ValueRecords : public StorageTest {
public:
    RValue reloaded(const RValue& value) {
        RValue_WriteToBuffer(buffer, value);
        buffer.Seek(SeekBase::Start, 0);
        return RValue_ReadFromBuffer(buffer);
    }

    int script(const std::string& name) {
        return define(std::string(kScriptPrefix) + name, [](auto* self, auto*, const Args&) { return self; })
            .script_id();
    }

    IBuffer buffer{0, BufferKind::Grow, 4};
};

TEST_F(ValueRecords, SimpleValuesKeepTheirKinds) {
    const RValue values =
        array_of(1.5, "text", kTrue, kUndefined, RValue::int32(-2), RValue::int64(INT64_MAX),
                 RValue::ref(100002), array_of(), array_of(array_of(1), 2));
    EXPECT_EQ(reloaded(values), values);
}

TEST_F(ValueRecords, SharingAndCyclesSurvive) {
    ZVObjectBase* base = Struct_Create();
    base->SetMember("inherited", 4);
    ZVObjectBase* node = Struct_Create();
    node->prototype = base;
    const RValue list = array_of(node, node, GC_New<CWeakRef>(node), &GlobalObject());
    node->SetMember("list", list);

    const RValue copy = reloaded(list);
    const std::vector<RValue>& items = copy.array()->items;
    EXPECT_NE(items[0].object(), node);
    EXPECT_EQ(items[0].object(), items[1].object());
    EXPECT_EQ(items[0].object()->GetMember("list").array(), copy.array());
    EXPECT_EQ(items[0].object()->GetMember("inherited"), 4);
    EXPECT_EQ(items[2], kUndefined);
    EXPECT_EQ(items[3].object(), &GlobalObject());
}

TEST_F(ValueRecords, DepthIsNoDanger) {
    RValue chain = "end";
    for (int i = 0; i < 100000; ++i) chain = array_of(chain);
    RValue link = reloaded(chain);
    int depth = 0;
    for (; link.is_array(); ++depth) link = link.array()->items[0];
    EXPECT_EQ(depth, 100000);
    EXPECT_EQ(link, "end");
}

TEST_F(ValueRecords, VariablesAndFunctionsAreBoundByName) {
    const int id = script("m_first");
    GlobalObject().SetMember("v_first", Method_Create(id, nullptr));
    Variable_Global_WriteToBuffer(buffer);

    // As another process would see it: a variable that it has never heard of, and other function ids.
    buffer.Poke(static_cast<int>(as_text(buffer.bytes()).find("v_first")), BufferType::Text, "v_other");
    ASSERT_EQ(script("a_earlier"), id);
    buffer.Seek(SeekBase::Start, 0);
    Variable_Global_ReadFromBuffer(buffer);
    EXPECT_FALSE(GlobalObject().HasMember("v_first"));
    EXPECT_EQ(CScriptRef::From(GlobalObject().GetMember("v_other"))->GetName(), "skl_Script_m_first");

    buffer.Poke(static_cast<int>(as_text(buffer.bytes()).find("m_first")), BufferType::Text, "m_other");
    buffer.Seek(SeekBase::Start, 0);
    EXPECT_THROW(Variable_Global_ReadFromBuffer(buffer), SaveFormatChanged);
}

TEST_F(ValueRecords, ConstructedStructsKeepTheirStatics) {
    const int constructor = script("Thing");
    VM_GetScriptStatics(constructor)->SetMember("count", 3);
    RValue_WriteToBuffer(buffer, Struct_Construct(constructor, nullptr));
    VM_GetScriptStatics(constructor)->members.clear();
    buffer.Seek(SeekBase::Start, 0);
    ZVObjectBase* copy = RValue_ReadFromBuffer(buffer).object();
    EXPECT_EQ(copy->prototype, VM_GetScriptStatics(constructor));
    EXPECT_EQ(copy->GetMember("count"), 3);
}

TEST_F(ValueRecords, MethodsFindTheirInstanceEvenWhenItIsReadLater) {
    const auto instance = [] { return GC_New<ZVObjectBase>(ObjectKind::Instance); };
    const int id = script("whoami");
    ZVObjectBase* saved[] = {instance(), instance()};
    saved[0]->SetMember("later", Method_Create(id, saved[1]));
    saved[0]->SetMember("gone", Method_Create(id, instance()));
    saved[1]->SetMember("earlier", saved[0]);
    ZVObjectBase* loaded[] = {instance(), instance()};
    {
        const ValueRecordScope scope;
        for (ZVObjectBase* each : saved) Variable_WriteMembersToBuffer(buffer, *each);
    }
    buffer.Seek(SeekBase::Start, 0);
    {
        const ValueRecordScope scope;
        for (ZVObjectBase* each : loaded) Variable_ReadMembersFromBuffer(buffer, *each);
    }
    const auto self_of = [&](const char* name) {
        return VM_InvokeMethodValue(loaded[0], loaded[0], loaded[0]->GetMember(name)).object();
    };
    EXPECT_EQ(self_of("later"), loaded[1]);
    EXPECT_FALSE(self_of("gone")->IsInstance());
    EXPECT_EQ(loaded[1]->GetMember("earlier").object(), loaded[0]);
}

TEST_F(ValueRecords, DamageIsAnErrorOrHarmless) {
    ZVObjectBase* node = Struct_Create();
    node->SetMember("items", array_of(node, "text", Method_Create(script("f"), node)));
    RValue_WriteToBuffer(buffer, node);
    for (int at = 0; at < buffer.GetUsedSize(); ++at) {
        IBuffer cut(buffer.UsedBytes().first(at), BufferKind::Fixed, 4);
        EXPECT_THROW(RValue_ReadFromBuffer(cut), ReadError) << at;
        for (const int byte : {0, 1, 3, 4, 0x7F, 0xFF}) {
            IBuffer changed(buffer.UsedBytes(), BufferKind::Fixed, 4);
            changed.Poke(at, BufferType::U8, byte);
            try {
                Json_Stringify(RValue_ReadFromBuffer(changed));
            } catch (const ReadError&) {
                // As good as a value that can be walked.
            }
        }
    }
}

}  // namespace
}  // namespace skl::test
