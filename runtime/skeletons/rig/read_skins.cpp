// Reads a rig's skins and their attachments.
#include "runtime/base/numeric.h"
#include "runtime/skeletons/rig/reading.h"

namespace skl::rig {
namespace {

enum class Type { Region, Mesh, LinkedMesh, BoundingBox, Clipping, Path, Point };

constexpr size_t kMostVertices = UINT16_MAX + 1;
constexpr int kMostClippingVertices = 1024;  // a concave outline is cut up at every draw, in cubic time

std::vector<Point> paired(const std::vector<float>& numbers) {
    std::vector<Point> points;
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) points.push_back({numbers[i], numbers[i + 1]});
    return points;
}

class SkinReader {
public:
    SkinReader(RigData& rig, const Atlas& atlas) : rig_(rig), atlas_(atlas) {}

    void read_skin(const JsonNode& node) {
        Skin& skin = rig_.skins.emplace_back(Skin{node["name"].text()});
        for (size_t kind = 0; kind < std::size(kConstraintKinds); ++kind) {
            for (const JsonNode& name : node[kConstraintKinds[kind]].items())
                skin.constraints.insert(require_constraint(rig_, kind, name.text()));
        }
        for (const JsonNode& entries : node["attachments"].members()) {
            const int slot = require_named(rig_.slots, entries.key(), "slot");
            for (const JsonNode& entry : entries.members()) {
                if (const Attachment* attachment = read_attachment(entry, slot))
                    skin.slots[slot][entry.key()] = attachment;
            }
        }
    }

    // Last, because a source may stand in a later skin.
    void link_meshes() {
        for (const auto& [mesh, slot, node] : links_) {
            const Skin& skin = rig_.skins[require_named(rig_.skins, node["skin"].text("default"), "skin")];
            const Attachment* source = skin.find(slot, node["parent"].text());
            const auto uvs = mesh_uvs_.find(source);
            if (uvs == mesh_uvs_.end()) throw ReadError("parent mesh not found: " + node["parent"].text());
            mesh->vertex_count = source->vertex_count;
            mesh->points = source->points;
            mesh->influences = source->influences;
            mesh->triangles = source->triangles;
            if (node["deform"].boolean(true) && node["timelines"].boolean(true)) mesh->deforms_like = source;
            map_onto_region(*mesh, node, uvs->second);
        }
    }

private:
    struct Link {
        Attachment* mesh;
        int slot;
        JsonNode node;
    };

    // Null for a point, which nothing here uses.
    const Attachment* read_attachment(const JsonNode& node, int slot) {
        const Type type = node["type"].choice(
            {"region", "mesh", "linkedmesh", "boundingbox", "clipping", "path", "point"}, Type::Region);
        if (type == Type::Point) return nullptr;
        Attachment& attachment = *rig_.attachments.emplace_back(std::make_unique<Attachment>());
        attachment.name = node["name"].text(node.key());
        attachment.tint = read_tint(node["color"]);
        if (type == Type::Region) {
            Attachment_ShapeAsRegion(attachment, region_of(attachment, node),
                                     {node["width"].number(), node["height"].number()}, read_transform(node));
        } else if (type == Type::Mesh || type == Type::LinkedMesh) {
            attachment.kind = AttachmentKind::Mesh;
            if (node["parent"])
                links_.push_back({&attachment, slot, node});
            else
                read_mesh(attachment, node);
        } else {
            read_outline(attachment, node, type);
        }
        return &attachment;
    }

    void read_mesh(Attachment& mesh, const JsonNode& node) {
        const std::vector<Point>& uvs = mesh_uvs_[&mesh] = paired(node["uvs"].numbers());
        read_vertices(mesh, node["vertices"], uvs.size());
        const JsonNode triangles = node["triangles"];
        for (const JsonNode& corner : triangles.items()) {
            if (static_cast<size_t>(corner.integer()) >= uvs.size()) triangles.fail("names no vertex");
            mesh.triangles.push_back(static_cast<uint16_t>(corner.integer()));
        }
        if (mesh.triangles.size() % 3 != 0) triangles.fail("does not come in threes");
        map_onto_region(mesh, node, uvs);
    }

    void read_outline(Attachment& outline, const JsonNode& node, Type type) const {
        read_vertices(outline, node["vertices"], node["vertexCount"].integer());
        if (type == Type::BoundingBox) {
            outline.kind = AttachmentKind::BoundingBox;
        } else if (type == Type::Clipping) {
            outline.kind = AttachmentKind::Clipping;
            if (outline.vertex_count > kMostClippingVertices) node.fail("has too many vertices to clip with");
            if (node["end"])
                outline.last_clipped_slot = require_named(rig_.slots, node["end"].text(), "slot");
        } else {
            outline.kind = AttachmentKind::Path;
            outline.closed = node["closed"].boolean();
            outline.constant_speed = node["constantSpeed"].boolean(true);
            outline.lengths = node["lengths"].numbers();
            const int knots = outline.vertex_count / 3;
            if (knots < 2 || outline.vertex_count % 3 != 0) node.fail("is not a path of two knots or more");
            const int curves = outline.closed ? knots : knots - 1;
            if (!outline.constant_speed && std::ssize(outline.lengths) < curves) node.fail("lacks lengths");
        }
    }

    // Either x and y for each vertex, or for each a count and that many of: bone, x, y, weight.
    void read_vertices(Attachment& attachment, const JsonNode& node, size_t count) const {
        if (count > kMostVertices) node.fail("has an impossible count");
        attachment.vertex_count = static_cast<int>(count);
        const std::vector<float> numbers = node.numbers();
        if (numbers.size() == 2 * count) {
            attachment.points = paired(numbers);
            return;
        }
        size_t position = 0;
        const auto next = [&] {
            if (position == numbers.size()) node.fail("ends early");
            return numbers[position++];
        };
        for (int vertex = 0; vertex < attachment.vertex_count; ++vertex) {
            const int influences = to_int(next());
            if (influences < 1) node.fail("has a vertex without bones");
            for (int i = 0; i < influences; ++i) {
                const int bone = to_int(next());
                if (bone < 0 || bone >= std::ssize(rig_.bones)) node.fail("names no bone");
                attachment.points.push_back({next(), next()});
                attachment.influences.push_back({vertex, bone, next()});
            }
        }
        if (position != numbers.size()) node.fail("has too many numbers");
    }

    const AtlasRegion& region_of(const Attachment& attachment, const JsonNode& node) const {
        return atlas_.regions[require_named(atlas_.regions, node["path"].text(attachment.name), "region")];
    }

    // The coordinates run from 0 to 1 over the untrimmed image.
    void map_onto_region(Attachment& mesh, const JsonNode& node, const std::vector<Point>& uvs) const {
        const AtlasRegion& region = region_of(mesh, node);
        mesh.page = region.page;
        for (const Point uv : uvs) {
            mesh.texels.push_back(region.on_page({uv.x * static_cast<float>(region.full_width),
                                                  uv.y * static_cast<float>(region.full_height)}));
        }
    }

    RigData& rig_;
    const Atlas& atlas_;
    std::map<const Attachment*, std::vector<Point>> mesh_uvs_;
    std::vector<Link> links_;
};

}  // namespace

void read_skins(RigData& rig, const JsonNode& skins, const Atlas& atlas) {
    SkinReader reader(rig, atlas);
    for (const JsonNode& skin : skins.items()) reader.read_skin(skin);
    reader.link_meshes();
    rig.default_skin = find_named(rig.skins, "default");
}

}  // namespace skl::rig
