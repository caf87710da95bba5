#include "behaviours/motion/tube.h"

#include "engine/scene/frame.h"

namespace {
constexpr int kLinks = 16;
constexpr int kRounds = 40;        // rounds a frame, in which the links pull each other together
constexpr float kGravity = 20;     // units a second, each second
constexpr float kDamping = 0.94f;  // of the swing that is left after a frame
constexpr int kToRest = 90;        // frames until a new one hangs still
constexpr float kJump = 6;         // units: an end that moves farther in a frame was put there
}  // namespace

void Tube::Hang(Vector2 from, Vector2 to) {
    bool hasJumped = !links.empty() && (Distance(links.front(), from) > kJump || Distance(links.back(), to) > kJump);
    if (links.empty() || hasJumped) {
        links.resize(kLinks);
        for (int i = 0; i < kLinks; ++i) links[i] = Lerp(from, to, float(i) / (kLinks - 1));
        linksLastFrame = links;
        for (int i = 0; i < kToRest; ++i) Swing(from, to);
        linksLastFrame = links;
    }
    Swing(from, to);
    if (!line) return;
    line->SetWorldSpace(true);
    line->SetPositions({links.begin(), links.end()});
}

void Tube::Swing(Vector2 from, Vector2 to) {
    float link = std::max(length, Distance(from, to)) / (kLinks - 1);
    for (size_t i = 0; i < links.size(); ++i) {
        Vector2 swing = (links[i] - linksLastFrame[i]) * kDamping;
        linksLastFrame[i] = links[i];
        links[i] += swing - Vector2(0, kGravity * Time::kFrame * Time::kFrame);
    }
    for (int round = 0; round < kRounds; ++round) {
        links.front() = from;
        links.back() = to;
        for (size_t k = 1; k < links.size(); ++k) {
            size_t i = round % 2 ? links.size() - k : k;  // from both ends in turn, or the pull arrives too late
            Vector2 gap = links[i] - links[i - 1];
            float distance = gap.Length();
            if (distance <= link || distance == 0) continue;  // a tube bends, but doesn't stretch
            Vector2 pull = gap * ((distance - link) / distance / 2);
            links[i - 1] += pull;
            links[i] -= pull;
        }
        for (auto& link : links) link.y = std::max(link.y, floor);
    }
    links.front() = from;
    links.back() = to;
}
