#include "tests/support/event_test.h"

namespace skl::test {

int EventTest::add_object(pack::ObjectRecord object) {
    game.objects.emplace_back(std::move(object));
    return static_cast<int>(game.objects.size()) - 1;
}

void EventTest::define_event(int object, int type, int subtype,
                             std::function<void(ZVObjectBase*, ZVObjectBase*)> body) {
    const std::string name = format("skl_Object_%d_%d_%d", object, type, subtype);
    game.objects.at(object)->events.push_back({type, subtype, name});
    define(name, [body](ZVObjectBase* self, ZVObjectBase* other, const Args&) {
        body(self, other);
        return RValue();
    });
}

void EventTest::on(int object, int type, int subtype, std::function<void(CInstance&, CInstance&)> handler) {
    define_event(object, type, subtype, [handler](ZVObjectBase* self, ZVObjectBase* other) {
        handler(*CInstance::From(self), *CInstance::From(other));
    });
}

void EventTest::on(int object, int type, int subtype, std::function<void(CInstance&)> handler) {
    define_event(object, type, subtype,
                 [handler](ZVObjectBase* self, ZVObjectBase*) { handler(*CInstance::From(self)); });
}

void EventTest::log_event(int object, int type, int subtype, std::string text) {
    on(object, type, subtype, [this, text](CInstance&) { log.push_back(text); });
}

std::string EventTest::function(const std::string& name, std::function<void()> body) {
    define(name, [body](ZVObjectBase*, ZVObjectBase*, const Args&) {
        body();
        return RValue();
    });
    return name;
}

std::string EventTest::logging_function(const std::string& name) {
    return function(name, [this, name] { log.push_back(name); });
}

}  // namespace skl::test
