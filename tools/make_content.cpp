// Draws the pictures and plays the sounds of the content, and copies the rest:
//     make_content content build/play/content [MORE ART …]
// All checkouts on this machine share a cache of everything that was made, so nothing is made twice.
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>
#include <thread>
#include <vector>

#include "draw_picture.h"
#include "engine/draw/picture_rows.h"
#include "pictures.h"

namespace fs = std::filesystem;
using std::string;

namespace {

struct Job {
    string file;            // below the content
    string command, input;  // reads the input and writes "$OUT"; "draw 2" makes a picture, two pixels to one of the SVG
    string tool;            // our own program that the command runs: when it changes, its files are made again
    string Key() const {
        uint64_t hash = 14695981039346656037u;  // FNV
        for (char c : command + '\n' + input + tool) hash = (hash ^ uint8_t(c)) * 1099511628211u;
        char key[17];
        snprintf(key, sizeof key, "%016llx", (unsigned long long)hash);
        return key + fs::path(file).extension().string();
    }
};

fs::path Tools() { return fs::read_symlink("/proc/self/exe").parent_path(); }

constexpr std::string_view kDraw = "draw ";

string Read(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

std::vector<string> LinesOf(const fs::path& file) {  // without comments
    std::vector<string> lines;
    std::ifstream text(file);
    for (string line; std::getline(text, line);)
        if (line.find_first_not_of(" \t") != line.npos && line[0] != '#') lines.push_back(line);
    return lines;
}

fs::path Cache() {
    constexpr auto kUnused = std::chrono::hours(24 * 30);
    auto* caches = getenv("XDG_CACHE_HOME");
    auto* home = getenv("HOME");
    auto cache = (caches ? fs::path(caches) : fs::path(home ? home : "/tmp") / ".cache") / "toy-town";
    fs::create_directories(cache);
    std::error_code ignoredError;  // another checkout may clean up at the same time
    for (auto& file : fs::directory_iterator(cache))
        if (fs::file_time_type::clock::now() - file.last_write_time(ignoredError) > kUnused)
            fs::remove(file, ignoredError);
    return cache;
}

void RunJob(const Job& job, const fs::path& file) {
    if (job.command.starts_with(kDraw)) {
        DrawPicture(job.input, std::stod(job.command.substr(kDraw.size())), file);
        return;
    }
    auto* pipe = popen(("OUT='" + file.string() + "'; " + job.command).c_str(), "we");
    if (pipe) fwrite(job.input.data(), 1, job.input.size(), pipe);
    if (!pipe || pclose(pipe) != 0) throw std::runtime_error("its command fails");
}

// Takes the file from the cache, or makes it there first.
void TakeFromCache(const Job& job, const fs::path& cache, const fs::path& target) {
    auto cached = cache / job.Key();
    auto file = target / job.file;
    std::error_code error;
    fs::last_write_time(cached, fs::file_time_type::clock::now(), error);
    if (error) {
        static std::atomic<int> count = 0;  // two equal files may be made at once
        auto fresh = cache / (std::to_string(getpid()) + "-" + std::to_string(++count) + cached.extension().string());
        RunJob(job, fresh);
        fs::rename(fresh, cached);
    }
    fs::create_directories(file.parent_path());
    fs::remove(file);
    fs::create_hard_link(cached, file, error);
    if (error) fs::copy_file(cached, file);  // the cache lies on another disk
}

// Makes all files on several cores, and returns what went wrong with each of them: "" if nothing did.
std::vector<string> RunJobs(const std::vector<Job>& jobs, const fs::path& target) {
    auto cache = Cache();
    auto* cores = getenv("TOWN_JOBS");
    std::atomic<size_t> nextJob = 0;
    std::vector<string> errors(jobs.size());
    std::vector<std::jthread> workers(cores ? std::max(1, atoi(cores)) : std::thread::hardware_concurrency());
    for (auto& worker : workers)
        worker = std::jthread([&] {
            for (size_t i; (i = nextJob++) < jobs.size();) try {
                    TakeFromCache(jobs[i], cache, target);
                } catch (const std::exception& error) { errors[i] = error.what(); }
        });
    workers.clear();  // waits for them
    return errors;
}

constexpr auto kDrawnBy = "6";  // change it when DrawPicture or PictureHeader does

std::vector<Job> PicturesOf(const std::vector<fs::path>& folders, std::vector<string>& errors) {
    Pictures pictures(Read(folders[0] / "palette.svg"));
    std::map<string, string> placesByName;  // for errors
    for (auto& art : folders) {
        for (auto& entry : fs::recursive_directory_iterator(art)) {
            auto& file = entry.path();
            auto name = fs::relative(file, art).replace_extension().string();
            if (file.extension() == ".svg" && name != "palette") {
                pictures.AddFile(name, Read(file));
                placesByName[name] = file;
            } else if (file.extension() == ".recipes") {
                auto folder = fs::path(name).parent_path().string() + "/";
                for (auto& line : LinesOf(file))
                    placesByName[pictures.AddRecipe(folder, line)] = file.string() + ": " + line;
            }
        }
    }
    std::vector<Job> jobs;
    for (auto& [name, place] : placesByName) try {
            string scale = name.starts_with("rooms/") ? "1.5" : "2";
            jobs.push_back(
                {"art/" + name + "@" + scale + "x.pixels", string(kDraw) + scale, pictures.Draw(name), kDrawnBy});
        } catch (const std::exception& error) { errors.push_back(place + ": " + error.what()); }
    return jobs;
}

// $MAKE writes "$raw". This brings "$raw" to the loudness of its kind. Music is measured by its average loudness, all
// else by its loudest tenth of a second. Only tones above 500 Hz are measured, because a tablet plays no deeper ones.
// But because of headphones, the whole sound never gets much louder than that. With a $SEAM (seconds) the end flows
// into the beginning. A sound that is too deep for a tablet is an error.
constexpr auto kSound = R"(
raw="$OUT.raw.wav"
trap 'rm -f "$OUT".*' EXIT
eval "$MAKE" || exit 1
if [ "$SEAM" ]; then
    sox -V1 "$raw" "$OUT.begin.wav" trim 0 $SEAM fade q $SEAM reverse
    sox -V1 "$raw" "$OUT.rest.wav" trim $SEAM reverse fade q $SEAM
    sox -V1 -m -v 1 "$OUT.rest.wav" -v 1 "$OUT.begin.wav" "$raw" reverse || exit 1
fi
loudness() {
    sox -V1 "$raw" -n gain -12 "$@" pad 1 .1 stats -w .1 2>&1 | awk -v measure=$MEASURE '$1 == "RMS" && $2 == measure {print $4 + 12}'
}
gain=$(echo $(loudness highpass 500 highpass 500) $(loudness) | awk -v wanted=$LOUDNESS '
    $2 - $1 > 14 || $1 == "-inf" {exit 1}
    {tablet = wanted - $1; headphones = wanted + 6 - $2; print tablet < headphones ? tablet : headphones}') ||
    { echo "Nearly all of this sound lies below 500 Hz:" >&2; exit 1; }
case "$OUT" in *.ogg) form="-C 3" ;; *) form="-b 16" ;; esac
sox -V1 "$raw" $form "$OUT" gain -l $gain
)";

std::vector<Job> SoundsOf(const fs::path& content) {
    constexpr auto kMusicDecibels = "-28 MEASURE=lev", kLoopDecibels = "-32 MEASURE=Pk",
                   kOtherDecibels = "-24 MEASURE=Pk";
    string form = " -r 22050 -c 1 -e float -b 32 ";
    auto player = Read(Tools() / "play_tune");
    std::vector<Job> jobs;
    for (auto& entry : fs::recursive_directory_iterator(content / "sounds")) {
        auto kind = entry.path().extension();
        auto file = fs::relative(entry, content).replace_extension(kind == ".tune" ? ".ogg" : ".wav");
        string loudness = kOtherDecibels, seam, make, tune, tool;
        if (kind == ".tune") {
            make = "\"$TOOLS/play_tune\" >\"$OUT.raw\" && sox -V1" + form + "\"$OUT.raw\" \"$raw\"";
            tune = Read(entry);
            tool = player;
            loudness = kMusicDecibels;
        } else if (kind == ".sox") {
            make = "sox -V1 -n" + form + "\"$raw\"";
            for (auto& line : LinesOf(entry)) {
                if (line.starts_with("loop")) {
                    loudness = kLoopDecibels;
                    seam = line.substr(std::min(line.size(), size_t(5)));
                } else
                    make += " " + line;
            }
        } else
            continue;
        jobs.push_back({file, "LOUDNESS=" + loudness + " SEAM=" + seam + " MAKE='" + make + "'" + kSound, tune, tool});
    }
    return jobs;
}

// Copies the files that the town reads unchanged. A copy keeps the time of its original.
void CopyTexts(const fs::path& content, const fs::path& target) {
    std::set<string> madeKinds = {".svg", ".recipes", ".sox", ".pixels", ".wav", ".ogg", ".sizes"};
    std::error_code none;
    for (auto& entry : fs::directory_iterator(target, none)) {
        if (entry.is_symlink()) fs::remove(entry);
    }  // older builds had links to the originals
    std::set<fs::path> files;
    for (auto& entry : fs::recursive_directory_iterator(content)) {
        if (!entry.is_regular_file() || madeKinds.contains(entry.path().extension())) continue;
        auto copy = target / *files.insert(fs::relative(entry, content)).first;
        if (fs::last_write_time(copy, none) == entry.last_write_time() && !none) continue;
        fs::create_directories(copy.parent_path());
        fs::copy_file(entry, copy, fs::copy_options::overwrite_existing);
        fs::last_write_time(copy, entry.last_write_time());
    }
    std::vector<fs::path> outdatedCopies;
    for (auto& entry : fs::recursive_directory_iterator(target)) {
        if (entry.is_regular_file() && !madeKinds.contains(entry.path().extension()) &&
            entry.path() != target / "made" && !files.contains(fs::relative(entry, target)))
            outdatedCopies.push_back(entry);
    }
    for (auto& file : outdatedCopies) fs::remove(file);
}

}  // namespace

int main(int count, char** arguments) {
    fs::path content = arguments[1], target = arguments[2];
    setenv("TOOLS", Tools().c_str(), 1);
    std::vector<fs::path> art = {content / "art"};
    art.insert(art.end(), arguments + 3, arguments + count);
    fs::create_directories(target);
    CopyTexts(content, target);
    std::vector<string> errors;
    auto jobs = PicturesOf(art, errors);
    auto sounds = SoundsOf(content);
    jobs.insert(jobs.end(), sounds.begin(), sounds.end());

    std::map<string, string> oldKeys, newKeys;  // of the jobs that made the files of the target
    std::ifstream list(target / "made");
    for (string key, file; list >> key && std::getline(list >> std::ws, file);) oldKeys[file] = key;

    std::vector<Job> wanted;
    for (auto& job : jobs) {
        auto key = newKeys[job.file] = job.Key();
        if (oldKeys[job.file] != key || !fs::exists(target / job.file)) wanted.push_back(job);
    }
    for (auto& [file, key] : oldKeys)
        if (!newKeys.contains(file)) fs::remove(target / file);

    auto saveKeys = [&](const std::map<string, string>& keys) {
        std::ofstream made(target / "made");
        for (auto& [file, key] : keys) made << key << " " << file << "\n";
    };
    auto sizesFile = target / "art.sizes";  // of the pictures' PNGs: see ResourcesContainer
    if (!wanted.empty() || !fs::exists(sizesFile)) {
        for (auto& job : wanted) oldKeys[job.file] = "unfinished";
        saveKeys(oldKeys);  // if the build is stopped now, the next one makes the unfinished files again
        auto failed = RunJobs(wanted, target);
        for (size_t i = 0; i < wanted.size(); ++i) {
            if (!failed[i].empty()) {
                errors.push_back(wanted[i].file + " can't be made: " + failed[i]);
                newKeys.erase(wanted[i].file);
            }
        }
        std::ofstream sizes(sizesFile);
        for (auto& [file, key] : newKeys)
            if (auto picture = PictureHeader::Read(target / file)) sizes << picture->pngSize << " " << file << "\n";
        saveKeys(newKeys);
    }
    for (auto& error : errors) std::cerr << error << "\n";
    return errors.empty() ? 0 : 1;
}
