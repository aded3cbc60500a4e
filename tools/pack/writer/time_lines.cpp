#include "tools/pack/writer/time_lines.h"

#include "tools/pack/writer/objects.h"

namespace pack {

void write_time_lines(ImageWriter& out, const std::vector<TimeLine>& time_lines) {
    out.chunk("TMLN", [&] {
        out.list_of(time_lines, [&](const TimeLine& time_line) {
            if (time_line.name.empty()) return;
            out.text(time_line.name);
            out.u32(time_line.moments.size());
            std::vector<size_t> action_lists;
            for (const TimeLine::Moment& moment : time_line.moments) {
                out.i32(moment.step);
                action_lists.push_back(out.placeholder());
            }
            for (size_t index = 0; index < action_lists.size(); ++index) {
                out.fill(action_lists[index]);
                write_action_list(out, time_line.moments[index].function);
            }
        });
    });
}

}  // namespace pack
