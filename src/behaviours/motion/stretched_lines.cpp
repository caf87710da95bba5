/*
 * Sets both ends of each line to the places of two objects, once at the start and then in every
 * frame while FollowLine runs. An entry that lacks its line or an end is skipped, and the others
 * are still drawn.
 */
#include "core/script.h"
#include "engine/draw/line.h"

namespace {

// Keeps lines, such as strings and leashes, stretched between things.
class KTELineFollow : public KTBehaviour {
    COMPONENT(KTELineFollow, KTBehaviour)
    struct LineData {
        RECORD(LineData)
        RComponent line;
        RGameObject start, end;
    };
    List<LineData> lineData;
    int order = 0;  // above 0: the sorting order of all lines

    void Start() override { ConnectLine(); }
    void ConnectLine() {
        for (auto& data : lineData) {
            auto line = data.line.GetTarget<LineRenderer>();
            if (!line || !data.start.IsAssigned() || !data.end.IsAssigned()) continue;
            line->SetPositions({data.start.Target()->transform->Position(), data.end.Target()->transform->Position()});
            if (order > 0) line->SetSortingOrder(order);
        }
    }

    void FollowLine(float seconds) {  // 0: until it is stopped
        // Without this, a second call would leave two routines running, and the older one could
        // outlast the new time.
        StopFollow();
        StartRoutine(YFollowLine(seconds));
    }

    void StopFollow() { StopAllRoutines(); }

  private:
    Routine YFollowLine(float seconds) {
        // The lines are set before the first wait. With 1 second and frames of 0.25, that happens
        // at 0, 0.25, 0.5 and 0.75.
        for (float time = 0; seconds <= 0 || time < seconds; time += Time::Delta()) {
            ConnectLine();
            co_await NextFrame();
        }
    }
};
DESCRIBE(KTELineFollow::LineData, line, start, end);
DESCRIBE(KTELineFollow, lineData, order);
METHODS(KTELineFollow, ConnectLine, FollowLine, StopFollow);

}  // namespace
