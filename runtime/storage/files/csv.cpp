#include "runtime/storage/files/csv.h"

#include "runtime/base/utf8.h"
#include "runtime/storage/ds/grid.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

using Row = std::vector<std::string>;

// Inside a quoted field, commas are text and two quotes stand for one.
Row split_fields(std::string_view line) {
    Row fields(1);
    bool quoted = false;
    for (size_t i = 0; i < line.size(); ++i) {
        if (quoted && line.substr(i).starts_with("\"\"")) {
            fields.back() += line[i++];
        } else if (line[i] == '"' && (quoted || fields.back().empty())) {
            quoted = !quoted;
        } else if (line[i] == ',' && !quoted) {
            fields.emplace_back();
        } else {
            fields.back() += line[i];
        }
    }
    return fields;
}

std::vector<Row> split_rows(std::string_view text) {
    std::vector<Row> rows;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        rows.push_back(split_fields(line));
        text.remove_prefix(line.size());
        text.remove_prefix(text.starts_with("\r\n") ? 2 : std::min<size_t>(1, text.size()));
    }
    return rows;
}

}  // namespace

int Support_LoadCsv(std::string_view file_name) {
    const Bytes file = LoadSave_ReadEitherArea(file_name).value_or(Bytes());
    const std::vector<Row> rows = split_rows(without_byte_order_mark(as_text(file)));
    if (rows.empty()) return -1;
    CDS_Grid grid(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
    for (int y = 0; y < grid.height(); ++y) {
        for (int x = 0; x < std::ssize(rows[y]); ++x) grid.Set(x, y, rows[y][x]);
    }
    return DS_Table<CDS_Grid>().Add(std::move(grid));
}

}  // namespace skl
