// A small game under the sync test: two players shoot at each other and at a drone on a path.
#include "runtime/core/library/random.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/platform/process.h"
#include "runtime/sequences/curves/curve.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room.h"
#include "tests/runtime/rollback/rollback_test.h"

namespace skl::test {
namespace {

using ::testing::ContainsRegex;
using ::testing::HasSubstr;

void add(ZVObjectBase& object, const char* name, double amount) {
    set(object, name, get(object, name).real() + amount);
}

class Duel : public RollbackTest {
public:
    Duel() {
        const int page = game.textures.add_page({PNG_Encode(TBitmap(16, 16, 0xFFFFFFFF))});
        game.sprites[kBlock].frames = {game.textures.add_entry({.page = page, .width = 16, .height = 16})};
        game.paths = {{.name = "round", .closed = true, .points = {{0, 0}, {90, 0}, {90, 90}}}};
        game.rooms[0].instances = {{drone, 20, 20, "Instances"}, {wall, 60, 60}};
        define("skl_Script_tally", [](ZVObjectBase* self, ZVObjectBase*, const Args&) {
            add(*self, "hits", 1);
            return RValue();
        });
        define_players();
        define_shots();
        on(drone, kEventOther, kOtherRollbackStart, [](CInstance& self) {
            call_on(&self, "path_start", {0, 2, +kPathRestart, false});
        });
        boot();
        call("rollback_define_player", pawn);
        call("rollback_create_game", 2);
        step();
        take_console();
    }

    void play(int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            frame % 7 < 3 ? press(vk::space) : release(vk::space);
            frame % 50 < 25 ? press(vk::right) : release(vk::right);
            step();
        }
    }

    const int shot = add_object({.name = "shot", .sprite = kBlock, .managed = true});
    const int drone = add_object({.name = "drone", .sprite = kBlock, .managed = true});
    bool leaks_a_global = false;
    int shots_destroyed = 0;

private:
    void define_players() {
        on(pawn, kEventCreate, 0, [](CInstance& self) {
            ZVObjectBase* record = struct_of({{"hits", 0}, {"curve", AnimCurve_Create()}});
            record->SetMember("tally", Method_Create(Script_IdOfName("tally"), record));
            record->SetMember("cycle", array_of(record));
            self.SetMember("record", record);
            self.SetMember("tally", Method_Create(Script_IdOfName("tally"), &self));
            self.SetMember("trail", array_of(0, 0));
            self.SetMember("same_trail", self.GetMember("trail"));
            for (const char* name : {"luck", "bumps", "last_shot"}) self.SetMember(name, 0);
            self.SetAlarm(0, 5);
        });
        on(pawn, kEventAlarm, 0, [](CInstance& self) {
            self.SetPosition(self.i_x, Random_Int(100));
            self.SetAlarm(0, 1 + Random_Int(20));
        });
        on(pawn, kEventCollision, wall, [](CInstance& self) { add(self, "bumps", 1); });
        on(pawn, kEventStep, kStepNormal, [this](CInstance& self) {
            ZVObjectBase& input = *call_on(&self, "rollback_get_input").object();
            set(self, "x", std::clamp(self.i_x + 6 * input.GetMember("right").real() - 3, 0.0, 100.0));
            set(self, "trail", self.i_x, Random_Int(2));
            if (leaks_a_global) {
                add(GlobalObject(), "ticks", 1);
                set(self, "luck", global("ticks"));
            }
            if (input.GetMember("space_pressed").real() == 0) return;
            CInstance& fired = create(shot, self.i_x + 20, self.i_y);
            fired.SetMember("record", self.GetMember("record"));
            self.SetMember("last_shot", fired.Reference());
        });
    }

    void define_shots() {
        on(shot, kEventCreate, 0, [](CInstance& self) {
            self.SetSpeed(3);
            self.SetDirection(Random_Real(360));
            self.SetAlarm(0, 30);
        });
        on(shot, kEventAlarm, 0, [](CInstance& self) { Instance_Destroy(self); });
        on(shot, kEventDestroy, 0, [this](CInstance&) { ++shots_destroyed; });
        for (const int target : {pawn, drone}) {
            on(shot, kEventCollision, target, [](CInstance& self) {
                VM_InvokeMethodValue(&self, &self, get(*get(self, "record").object(), "tally"));
                Instance_Destroy(self);
            });
        }
    }
};

TEST_F(Duel, RunsTenThousandFramesWithoutAMismatchOrGrowth) {
    const auto memory_after = [&](int frames) {
        play(frames);
        EXPECT_EQ(take_console().substr(0, 200), "");
        GC_CollectAll();
        return Process_GetMemoryUsage().used;
    };
    const uint64_t bytes = memory_after(2000);
    const size_t objects = GC_ObjectCount();
    // How many shots are under way varies, but one leak in each frame would be far more.
    EXPECT_LT(memory_after(8000), bytes + 64 * 1024);
    EXPECT_LT(GC_ObjectCount(), objects + 50);

    EXPECT_EQ(global("rollback_current_frame"), RValue::int64(10001));
    EXPECT_GT(shots_destroyed, 2000);
    for (CInstance* player : Object_Get(pawn)->instances) {
        EXPECT_GT(get(*get(*player, "record").object(), "hits").real(), 50);
        EXPECT_EQ(get(*player, "trail").array(), get(*player, "same_trail").array());
    }
    EXPECT_GT(get(*Instance_Find(pawn), "bumps").real(), 0);
}

TEST_F(Duel, AnUnsavedGlobalIsTracedToItsInstanceAndVariable) {
    play(10);
    GlobalObject().SetMember("ticks", 0);
    leaks_a_global = true;
    testing::internal::CaptureStderr();
    step();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                ContainsRegex("^Checksum for frame 12 does not match saved \\([0-9]+ != [0-9]+\\)\n$"));
    const std::string report = take_console();
    EXPECT_THAT(report, ContainsRegex("^-+\n\\*\\* state summary \\*\\*\ncurrent frame: 12, current room: 0\n"
                                      "size: [0-9]+ bytes\n\nnumber of instances: [0-9]+\n- drone, x: 44.0"));
    EXPECT_THAT(report, HasSubstr("\nInstance 1 (pawn) diff in varMap.luck: 1.000000 3.000000\n"
                                  "Instance 2 (pawn) diff in varMap.luck: 2.000000 4.000000\n"
                                  "=========== End Diff ===========\n"));
}

}  // namespace
}  // namespace skl::test
