#include "tools/pack/writer/paths.h"

namespace pack {

void write_paths(ImageWriter& out, const std::vector<Path>& paths) {
    out.chunk("PATH", [&] {
        out.list_of(paths, [&](const Path& path) {
            if (path.name.empty()) return;
            out.text(path.name);
            out.bool32(path.smooth);
            out.bool32(path.closed);
            out.i32(path.precision);
            out.u32(path.points.size());
            for (const Path::Point& point : path.points) out.write(point);
        });
    });
}

}  // namespace pack
