#include "engine/scene/transform.h"

#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

// Content and saved rooms set the placement without described fields, so there are none.
DESCRIBE(Transform);

namespace {
int rearrangements = 0;

// Converts a rotation between the inside and the outside of a parent, which may be mirrored.
Quaternion Mirrored(Quaternion q, Vector3 scale) {
    float x = scale.x < 0 ? -1 : 1, y = scale.y < 0 ? -1 : 1, z = scale.z < 0 ? -1 : 1;
    return {q.x * y * z, q.y * x * z, q.z * x * y, q.w};
}
}  // namespace

Vector3 Transform::LocalEuler() const {
    if (!eulerKnown) {
        euler = localRotation.Euler();
        eulerKnown = true;
    }
    return euler;
}

void Transform::SetLocalPosition(Vector3 position) {
    if (position == localPosition) return;
    localPosition = position;
    Moved();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    if (rotation == localRotation) return;
    localRotation = rotation.Normalized();
    eulerKnown = false;
    Moved();
}

void Transform::SetLocalEuler(Vector3 degrees) {
    SetLocalRotation(Quaternion::FromEuler(degrees));
    euler = {Repeat(degrees.x, 360), Repeat(degrees.y, 360), Repeat(degrees.z, 360)};
    eulerKnown = true;
}

void Transform::SetLocalScale(Vector3 scale) {
    if (scale == localScale) return;
    localScale = scale;
    Moved();
}

Quaternion Transform::Rotation() const {
    Quaternion rotation = localRotation;
    for (auto* t = parent; t; t = t->parent) rotation = t->localRotation * Mirrored(rotation, t->localScale);
    return rotation;
}

Vector3 Transform::Euler() const {
    auto rotation = Rotation();
    return rotation == localRotation ? LocalEuler() : rotation.Euler();
}

void Transform::SetEuler(Vector3 degrees) {
    SetRotation(Quaternion::FromEuler(degrees));
    if (Rotation() == localRotation) SetLocalEuler(degrees);  // then Euler() returns exactly these degrees
}

Vector3 Transform::LossyScale() const {
    Vector3 scale = localScale;
    for (auto* t = parent; t; t = t->parent) scale = scale * t->localScale;
    return scale;
}

void Transform::SetPosition(Vector3 position) {
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    std::vector<const Transform*> above;
    for (auto* t = parent; t; t = t->parent) above.push_back(t);
    for (size_t i = above.size(); i-- > 0;)
        rotation = Mirrored(above[i]->localRotation.Inverse() * rotation, above[i]->localScale);
    SetLocalRotation(rotation);
}

const Matrix& Transform::ToWorld() const {
    if (dirty) {
        Matrix local = Matrix::Of(localPosition, localRotation, localScale);
        world = parent ? parent->ToWorld() * local : local;
        dirty = false;
    }
    return world;
}

void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees) {
    auto turn = Quaternion::About(axis, degrees);
    SetPosition(point + turn * (Position() - point));
    SetRotation(turn * Rotation());
}

void Transform::Moved() {
    if (dirty) return;  // then all below it is dirty, too
    dirty = true;
    if (gameObject->Hears(HookMoved))
        for (auto* component : gameObject->components)
            if (component->GetType().hooks & HookMoved) component->OnMoved();
    for (auto* child : children) child->Moved();
}

std::vector<Transform*>& Transform::Siblings() const {
    static std::vector<Transform*> none;
    return parent ? parent->children : gameObject->scene ? gameObject->scene->roots : none;
}

int Transform::Rearrangements() { return rearrangements; }

void Transform::Leave() {
    ++rearrangements;
    auto& all = Siblings();
    auto found = std::find(all.rbegin(), all.rend(), this);  // from the end: the last child is destroyed first
    if (found != all.rend()) all.erase(std::next(found).base());
    parent = nullptr;
}

void Transform::HandOverTo(Transform* to) {
    to->gameObject = gameObject;
    to->transform = to;
    to->parent = parent;
    to->localPosition = localPosition;
    to->localRotation = localRotation;
    to->localScale = localScale;
    to->eulerKnown = false;
    to->world = world;
    to->dirty = dirty;
    to->children = std::move(children);
    for (auto* child : to->children) child->parent = to;
    std::replace(Siblings().begin(), Siblings().end(), this, to);
    auto& components = gameObject->components;
    components[0] = to;
    gameObject->transform = to;
    for (auto* component : components) component->transform = to;
    to->SetAt(localPosition);
    Lifecycle::Replace(this, to);
}

void Transform::SetParent(Transform* to, bool keepWorld) {
    if (to == parent) return;
    if (!IsAlive() || (to && (to->IsBelow(this) || !to->IsAlive()))) {
        LogError(gameObject->Path() + " can't be put below " + (to ? to->gameObject->Path() : "nothing"));
        return;
    }
    Vector3 position = Position();
    Vector3 scale = LossyScale();
    Quaternion rotation = Rotation();

    Scene* scene = to ? to->gameObject->scene : gameObject->scene;
    Leave();
    parent = to;
    if (scene != gameObject->scene)
        gameObject->EachBelow<Transform>(Inactive::Include, [&](auto* t) {
            t->gameObject->scene = scene;
            return false;
        });
    Siblings().push_back(this);

    Moved();
    if (keepWorld) {
        Vector3 above = to ? to->LossyScale() : Vector3(1, 1, 1);
        SetPosition(position);
        SetRotation(rotation);
        SetLocalScale({Ratio(scale.x, above.x), Ratio(scale.y, above.y), Ratio(scale.z, above.z)});
    }
    Lifecycle::Refresh(gameObject);
}

Transform* Transform::Root() {
    auto* t = this;
    while (t->parent) t = t->parent;
    return t;
}

bool Transform::IsBelow(const Transform* ancestor) const {
    for (auto* t = this; t; t = t->parent)
        if (t == ancestor) return true;
    return false;
}

Transform* Transform::Child(int index) const {
    if (index < 0 || index >= ChildCount())
        throw std::out_of_range(gameObject->Path() + " has no child number " + std::to_string(index));
    return children[index];
}

int Transform::SiblingIndex() const {
    auto& all = Siblings();
    if (siblingIndex >= all.size() || all[siblingIndex] != this)
        for (size_t i = 0; i < all.size(); ++i) all[i]->siblingIndex = i;
    return int(siblingIndex);
}

void Transform::SetSiblingIndex(int index) {
    if (!IsAlive()) return;
    auto& all = Siblings();
    ++rearrangements;
    std::erase(all, this);
    all.insert(all.begin() + std::clamp(index, 0, int(all.size())), const_cast<Transform*>(this));
    Moved();
}

Ref<Transform> Transform::FindChild(std::string_view path) const {
    size_t slash = path.find('/');
    auto name = path.substr(0, slash);
    for (auto* child : children) {
        if (child->gameObject->name != name) continue;
        auto found = slash == path.npos ? Ref(child) : child->FindChild(path.substr(slash + 1));
        if (found) return found;
    }
    return nullptr;
}
