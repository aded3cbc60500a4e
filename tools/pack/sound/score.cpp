#include "tools/pack/sound/score.h"

#include <algorithm>
#include <optional>
#include <sstream>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace pack {
namespace {

// The game loops a tune by seeking once it has passed the loop's end, so the loop plays on for this long.
constexpr double kOverrunSeconds = 1.5;
constexpr double kConcertPitch = 440;
constexpr int kStepsPerBeat = 4;

struct Note {
    double step;
    double steps;
    int semitone;            // from A4
    std::string instrument;  // a drum; empty for the track's own
};

struct Phrase {
    std::vector<Note> notes;
    double steps = 0;

    void append(const Phrase& phrase, int transposition = 0) {
        for (Note note : phrase.notes) {
            note.step += steps;
            if (note.instrument.empty()) note.semitone += transposition;
            notes.push_back(std::move(note));
        }
        steps += phrase.steps;
    }
};

struct Track {
    Statement statement;
    Phrase intro, loop;
    double volume, pan, echo, gate;
};

// "c4", "f#3", "bb5".
std::optional<int> semitone_of(const std::string& name) {
    constexpr int kLetters[] = {0, 2, -9, -7, -5, -4, -2};
    const bool altered = name.size() == 3 && (name[1] == '#' || name[1] == 'b');
    if ((name.size() != 2 && !altered) || name[0] < 'a' || name[0] > 'g' || !skl::is_digit(name.back()))
        return {};
    return kLetters[name[0] - 'a'] + (altered ? (name[1] == '#' ? 1 : -1) : 0) + 12 * (name.back() - '4');
}

size_t sample_at(double seconds) { return skl::to_int<size_t>(seconds * kSampleRate); }

class Score {
public:
    Score(const Content& content, const Node& node) : content_(content), sound_(node) {
        for_each_child(sound_, [this](const Statement& statement) {
            if (statement.keyword() == "tone") {
                Tone(statement).play(effect_, kConcertPitch, 0.1);
            } else if (statement.keyword() == "pattern") {
                read_pattern(statement);
            } else if (statement.keyword() == "track") {
                read_track(statement);
            } else {
                statement.fail("unknown statement '" + statement.keyword() + "' in a sound");
            }
        });
        set_timing();
        volume_ = sound_.number("volume", 1);
        sound_.word(1);
        sound_.check_used();
    }

    Samples render(int channels) {
        Samples mix;
        mix_in(mix, channels, effect_, 1, 0);
        for (const Track& track : tracks_) mix_in(mix, channels, play(track), track.volume, track.pan);
        if (loop_end_ > 0) mix.resize(sample_at(loop_end_ + kOverrunSeconds) * channels);
        if (mix.empty()) sound_.fail("the sound is empty");
        for (float& sample : mix) sample = std::tanh(sample * static_cast<float>(volume_));
        return mix;
    }

private:
    void read_pattern(const Statement& pattern) {
        Phrase phrase;
        double steps = 1;
        for (size_t i = 2; i < pattern.size(); ++i) {
            const std::string& token = pattern.word(i);
            if (token == "|") {
                const double beat = std::remainder(phrase.steps, kStepsPerBeat);
                if (std::abs(beat) > 0.01)
                    pattern.fail(skl::format("a bar ends after %g steps", phrase.steps));
                continue;
            }
            const size_t colon = token.find(':');
            if (colon != std::string::npos) steps = pattern.numbers(token.substr(colon + 1), 1)[0];
            if (steps <= 0) pattern.fail("a length must be positive");
            std::istringstream chord(token.substr(0, colon));
            for (std::string name; std::getline(chord, name, '+');) {
                const std::optional<int> semitone = semitone_of(name);
                if (name == "r") continue;
                if (!semitone) content_.instruments.at(name, pattern);
                phrase.notes.push_back({phrase.steps, steps, semitone.value_or(0), semitone ? "" : name});
            }
            phrase.steps += steps;
        }
        patterns_[pattern.word(1)].append(phrase);
    }

    // Each word is "pattern", with an optional transposition "+3" and count "*2".
    void read_sequence(const Statement& sequence, Phrase& phrase) const {
        for (size_t i = 1; i < sequence.size(); ++i) {
            std::string name = sequence.word(i);
            const auto cut_number = [&](size_t position, size_t skip, int fallback) {
                if (position == std::string::npos) return fallback;
                const double number = sequence.numbers(name.substr(position + skip), 1)[0];
                name.erase(position);
                return skl::round_to_int(number);
            };
            const int count = cut_number(name.find('*'), 1, 1);
            const int down = cut_number(name.find('-'), 1, 0);
            const int up = cut_number(name.find('+'), 1, 0);
            if (!patterns_.contains(name)) sequence.fail("unknown pattern '" + name + "'");
            for (int n = 0; n < count; ++n) phrase.append(patterns_.at(name), up - down);
        }
    }

    void read_track(const Statement& s) {
        content_.instruments.at(s.word(1), s);
        Track track{
            s, {}, {}, s.number("volume", 1), s.number("pan", 0), s.number("echo", 0), s.number("gate", 0.9)};
        for_each_child(s, [&](const Statement& sequence) {
            if (sequence.keyword() != "intro" && sequence.keyword() != "play") {
                sequence.fail("a track consists of 'intro' and 'play'");
            }
            read_sequence(sequence, sequence.keyword() == "intro" ? track.intro : track.loop);
        });
        loop_steps_ = std::max(loop_steps_, track.loop.steps);
        tracks_.push_back(std::move(track));
    }

    // A looping tune takes its tempo from its loop points, so that the seam always falls on the beat.
    void set_timing() {
        if (!sound_.has("loop")) {
            step_seconds_ = 60 / std::max(sound_.number("tempo", 120), 1.0) / kStepsPerBeat;
            return;
        }
        const std::vector<double> loop = sound_.numbers_of("loop", {0, 0});
        if (loop_steps_ == 0 || loop[1] <= loop[0]) sound_.fail("the loop is empty");
        loop_start_ = loop[0];
        loop_end_ = loop[1];
        step_seconds_ = (loop_end_ - loop_start_) / loop_steps_;
    }

    // A track that is shorter than the tune repeats.
    Samples play(const Track& track) {
        Samples out;
        const double intro_start = loop_start_ - track.intro.steps * step_seconds_;
        if (intro_start < -step_seconds_ / 2) {
            track.statement.fail(skl::format("its intro has %g steps, but the loop starts after %.1f",
                                             track.intro.steps, loop_start_ / step_seconds_));
        }
        play(out, track, track.intro, intro_start);
        if (track.loop.steps > 0) {
            if (std::abs(std::remainder(loop_steps_, track.loop.steps)) > 0.05) {
                track.statement.fail(
                    skl::format("its %g steps do not divide the tune's %g", track.loop.steps, loop_steps_));
            }
            const int passes = skl::round_to_int(loop_steps_ / track.loop.steps) * (loop_end_ > 0 ? 2 : 1);
            for (int pass = 0; pass < passes; ++pass) {
                play(out, track, track.loop, loop_start_ + pass * track.loop.steps * step_seconds_);
            }
        }
        if (track.echo > 0) {
            const size_t delay = sample_at(3 * step_seconds_);
            out.resize(out.size() + 3 * delay);
            for (size_t i = delay; i < out.size(); ++i)
                out[i] += out[i - delay] * static_cast<float>(track.echo);
        }
        return out;
    }

    void play(Samples& out, const Track& track, const Phrase& phrase, double start) {
        for (const Note& note : phrase.notes) {
            const double time = start + note.step * step_seconds_;
            if (loop_end_ > 0 && time > loop_end_ + kOverrunSeconds) return;
            const std::string& instrument =
                note.instrument.empty() ? track.statement.word(1) : note.instrument;
            const Samples& sound =
                note_sound(instrument, note.semitone, note.steps * track.gate * step_seconds_);
            const size_t first = sample_at(time);
            out.resize(std::max(out.size(), first + sound.size()));
            for (size_t i = 0; i < sound.size(); ++i) out[first + i] += sound[i];
        }
    }

    const Samples& note_sound(const std::string& instrument, int semitone, double seconds) {
        Samples& sound = notes_[{instrument, semitone, seconds}];
        if (!sound.empty()) return sound;
        for_each_statement(content_.instruments.find(instrument)->children, {}, [&](const Statement& tone) {
            if (tone.keyword() != "tone") tone.fail("an instrument consists of tones");
            Tone(tone).play(sound, kConcertPitch * std::exp2(semitone / 12.0), seconds);
        });
        return sound;
    }

    static void mix_in(Samples& mix, int channels, const Samples& mono, double volume, double pan) {
        mix.resize(std::max(mix.size(), mono.size() * channels));
        for (int channel = 0; channel < channels; ++channel) {
            const double side = channels == 1 ? 1 : std::min(1 + (channel == 0 ? -pan : pan), 1.0);
            const auto gain = static_cast<float>(volume * side);
            for (size_t i = 0; i < mono.size(); ++i) mix[i * channels + channel] += mono[i] * gain;
        }
    }

    const Content& content_;
    Statement sound_;
    Samples effect_;
    std::map<std::string, Phrase> patterns_;
    std::vector<Track> tracks_;
    std::map<std::tuple<std::string, int, double>, Samples> notes_;
    double volume_ = 1, loop_steps_ = 0, loop_start_ = 0, loop_end_ = 0, step_seconds_ = 0;
};

void append_text(std::string& text, const Node& node) {
    text += node.text + "\n";
    for (const Node& child : node.children) append_text(text, child);
    text += "\n";
}

}  // namespace

Samples render_sound(const Content& content, const Node& sound, int channels) {
    return Score(content, sound).render(channels);
}

bool is_tune(const Node& sound) {
    return std::ranges::any_of(sound.children,
                               [](const Node& part) { return part.keyword() == "track" || is_tune(part); });
}

std::string sound_recipe(const Content& content, const Node& sound) {
    std::string own;
    append_text(own, sound);
    std::string recipe = own;
    for (const auto& [name, instrument] : content.instruments.all()) {
        if (own.find(name) != std::string::npos) append_text(recipe, *instrument);
    }
    return recipe;
}

}  // namespace pack
