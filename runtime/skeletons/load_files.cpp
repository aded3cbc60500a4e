// Loads a skeleton sprite from files. Names are resolved and textures made on the main thread; the reading,
// parsing and decoding in between touch only the load itself, so that a worker can do them.
#include <atomic>

#include "runtime/core/reports/console.h"
#include "runtime/core/threads/jobs.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/skeletons/loading.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

std::optional<Bytes> read_found(const std::string& path) {
    return path.empty() ? std::nullopt : LoadSave_ReadWholeFile(path);
}

std::optional<TBitmap> decode_page(ByteView file) {
    const std::optional<RawImage> raw = RAW_Parse(file);
    if (!raw) return Image_Decode(file, /*scale_down=*/false);
    if (raw->is_16_bit) return std::nullopt;
    return TBitmap(raw->size.width, raw->size.height, raw->pixels);
}

class SkeletonFiles {
public:
    explicit SkeletonFiles(const std::string& path) : folder_(path.substr(0, path.find_last_of("/\\") + 1)) {
        const std::string name = path.substr(folder_.size());
        const std::string base = folder_ + name.substr(0, name.rfind('.'));
        atlas_path_ = LoadSave_FindFile(base + ".atlas");
        json_path_ = LoadSave_FindFile(base + ".json");
    }

    bool has_rig() const { return data_ != nullptr; }
    bool has_pages() const { return !atlas_.pages.empty(); }

    void parse_texts() {
        const std::optional<Bytes> atlas = read_found(atlas_path_), json = read_found(json_path_);
        if (!atlas || !json) return;
        try {
            atlas_ = rig::Atlas_Read(as_text(*atlas));
            data_ = rig::Rig_Read(as_text(*json), atlas_);
        } catch (const ReadError& error) {
            g_DebugConsole.Output("Error: %s\n", error.what());
        }
    }

    void find_pages() {
        for (const rig::AtlasPage& page : atlas_.pages)
            page_paths_.push_back(LoadSave_FindFile(folder_ + page.name));
    }

    void decode_pages() {
        for (size_t page = 0; page < page_paths_.size(); ++page) {
            const std::optional<Bytes> file = read_found(page_paths_[page]);
            const std::optional<TBitmap>& image =
                images_.emplace_back(file ? decode_page(*file) : std::nullopt);
            if (!image) continue;
            atlas_.pages[page].width = image->width;
            atlas_.pages[page].height = image->height;
        }
    }

    void describe() const {
        if (!atlas_.regions.empty()) {
            const rig::AtlasRegion& region = atlas_.regions[0];
            g_DebugConsole.Output("First region name: %s, x: %d, y: %d\n", region.name.c_str(), region.x,
                                  region.y);
        }
        if (has_pages()) {
            const rig::AtlasPage& page = atlas_.pages[0];
            g_DebugConsole.Output("First page name: %s, size: %d, %d\n", page.name.c_str(), page.width,
                                  page.height);
        }
        if (!data_) return;
        g_DebugConsole.Output("Default skin name: %s\n",
                              data_->default_skin ? data_->default_skin->name.c_str() : "");
    }

    void fill(CSprite& sprite) const {
        std::vector<AtlasPageTexture> pages;
        for (const std::optional<TBitmap>& image : images_) {
            AtlasPageTexture& page = pages.emplace_back();
            if (image) page = {nullptr, GR_Texture_CreateFromBitmap(*image), image->width, image->height};
        }
        sprite.Clear();
        sprite.type = SpriteKind::Skeleton;
        sprite.num_subimages = INT32_MAX;
        sprite.artwork = std::make_unique<SkeletonSprite>(data_, std::move(pages));
        SkeletonSprite_ComputeSize(sprite);
    }

private:
    std::string folder_;
    std::string atlas_path_, json_path_;
    std::vector<std::string> page_paths_;
    rig::Atlas atlas_;
    std::shared_ptr<rig::RigData> data_;
    std::vector<std::optional<TBitmap>> images_;
};

class BackgroundLoad final : public ArtworkLoad, public std::enable_shared_from_this<BackgroundLoad> {
public:
    explicit BackgroundLoad(const std::string& path) : files_(path) {}

    void Submit(void (SkeletonFiles::*work)()) {
        working_ = true;
        JobManager::SubmitJob([load = shared_from_this(), work] {
            (load->files_.*work)();
            load->working_ = false;
        });
    }

    std::optional<ImageLoadStatus> Step() override {
        if (working_) return std::nullopt;
        if (!files_.has_rig()) return ImageLoadStatus::NotRead;
        if (!files_.has_pages()) return ImageLoadStatus::NotFound;
        if (std::exchange(pages_begun_, true)) return ImageLoadStatus::Loaded;
        files_.find_pages();
        Submit(&SkeletonFiles::decode_pages);
        return std::nullopt;
    }

    void Fill(CSprite& sprite) override { files_.fill(sprite); }

private:
    SkeletonFiles files_;  // a worker's while it is working
    std::atomic<bool> working_ = false;
    bool pages_begun_ = false;
};

}  // namespace

bool SkeletonSprite_CreateFromFile(CSprite& sprite, const std::string& path) {
    SkeletonFiles files(path);
    files.parse_texts();
    files.find_pages();
    files.decode_pages();
    files.describe();
    if (files.has_rig()) files.fill(sprite);
    return files.has_rig();
}

std::shared_ptr<ArtworkLoad> SkeletonSprite_BeginAsyncLoad(const std::string& path) {
    const auto load = std::make_shared<BackgroundLoad>(path);
    load->Submit(&SkeletonFiles::parse_texts);
    return load;
}

}  // namespace skl
