/*
 * Makes the copy that stands in for a held thing, hides the pictures it would cover and fades
 * pictures in and out. The caller keeps what it gets back: it destroys the copy itself and hands
 * the list of hidden pictures to ShowAgain. The fade is a routine that runs over several frames,
 * so the things it works on may vanish meanwhile.
 */
#include "behaviours/wearables/preview.h"

#include "core/objects/sensitive_targets.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

static constexpr std::string_view kPreviewMark = "(Preview)";  // in the names of previews

// The search goes on behind the inserted text, so a replacement that contains `from` can't loop
// forever. `from` must not be empty.
static void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
    size_t index = text.find(from);
    while (index != std::string::npos) {
        text.replace(index, from.size(), to);
        index = text.find(from, index + to.size());
    }
}

KTDraggableObject* Preview::Of(KTDraggableObject* thing, Transform* parent) {
    auto* copy = Instantiate(thing->gameObject, Vector3(Vector2(parent->Position())), {}, parent);
    // IsPreview knows a copy by this mark alone, so the name must get it here.
    ReplaceAll(copy->name, "(Clone)", kPreviewMark);
    copy->hideFlags |= GameObject::DontSave;
    copy->transform->SetLocalRotation({});
    auto preview = copy->Get<KTDraggableObject>();
    preview->Physics()->DraggableCollider()->SetEnabled(false);
    preview->Physics()->SupportCollider()->SetEnabled(false);
    preview->Sprites()->SetScale({1, 1});  // held things are a little larger
    return preview;
}

Transform* Preview::PlaceIn(KTSocket* socket, KTDraggableObject* thing) {
    auto* data = socket->GetHoverData(thing);
    return data && data->activeTarget ? data->activeTarget->transform : socket->transform;
}

bool Preview::IsPreview(const GameObject* thing) { return thing->name.find(kPreviewMark) != std::string::npos; }

List<Ref<SpriteRenderer>> Preview::HideContentOf(KTSocket* socket) {
    socket->RemoveNulls();
    auto worn = socket->FirstChild();
    return worn ? Hide(worn->gameObject) : List<Ref<SpriteRenderer>>();
}

List<Ref<SpriteRenderer>> Preview::Hide(GameObject* thing) {
    auto pictures = thing->AllWithin<SpriteRenderer>(Inactive::Include);
    // Pictures that were off already stay out of the list, or ShowAgain would switch them on.
    std::erase_if(pictures, [](auto* picture) { return !picture->Enabled(); });
    for (auto* picture : pictures) picture->SetEnabled(false);
    return {pictures.begin(), pictures.end()};
}

void Preview::ShowAgain(List<Ref<SpriteRenderer>>& hidden) {
    // The list is emptied first, so a second call does nothing. Pictures destroyed meanwhile are
    // skipped.
    for (auto& picture : std::exchange(hidden, {}))
        if (picture) picture->SetEnabled(true);
}

void Preview::SetAlpha(GameObject* thing, float alpha) {
    for (auto* picture : thing->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetAlpha(alpha);
}

Routine Preview::Fade(GameObject* thing, float alpha, float speed) {
    List<Ref<SpriteRenderer>> pictures;
    for (auto* picture : thing->AllWithin<SpriteRenderer>(Inactive::Include)) pictures.push_back(picture);
    for (bool isDone = pictures.empty(); !isDone;) {
        isDone = true;
        for (auto& picture : pictures) {
            if (!picture) continue;
            picture->SetAlpha(MoveTowards(picture->GetColor().a, alpha, speed * Time::Delta()));
            // MoveTowards stops exactly at the target, so comparing floats with == works here.
            // Destroyed pictures don't hold up the end.
            isDone = isDone && picture->GetColor().a == alpha;
        }
        co_await NextFrame();
    }
}

// From 1 down to 0.4 takes 0.6 / 2 = 0.3 seconds, and back up 0.6 / 8 = 0.075 seconds.
void Preview::StartFade(KTBehaviour* thing, RoutineHandle& running, float alpha) {
    running.Stop();
    running = thing->StartRoutine(Fade(thing->gameObject, alpha, alpha < 1 ? kSlow : kFast));
}
