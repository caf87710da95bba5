/*
 * Keeps the tree of objects and their placement. Position, rotation and scale are stored relative
 * to the parent, and world values are worked out along the chain of parents. Setters for world
 * values convert them into the parent's space and end in the local setters, which call Moved when
 * something changes. Moved marks the cached matrices from here downwards as outdated and tells the
 * components with that hook; ToWorld computes a matrix again when it is next asked for.
 */
#include "engine/scene/transform.h"

#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

// Content and saved rooms set the placement without described fields, so there are none.
DESCRIBE(Transform);

namespace {
int rearrangements = 0;

// Converts a rotation between the inside and the outside of a parent, which may be mirrored.
Quaternion Mirrored(Quaternion q, Vector3 scale) {
    // Only the signs matter, and 0 counts as positive. With the scale (-1, 1, 1), q.x stays while
    // q.y and q.z change their sign: in such a mirror, turns about x look the same and the others
    // run backwards. Doing it twice gives q again, so it serves both directions.
    auto sign = [](float part) { return part < 0 ? -1.f : 1.f; };
    float x = sign(scale.x), y = sign(scale.y), z = sign(scale.z);
    return {q.x * y * z, q.y * x * z, q.z * x * y, q.w};
}
}  // namespace

Vector3 Transform::LocalEuler() const {
    // Different degrees can mean the same rotation. Those that were set are therefore remembered,
    // and they are worked out from the rotation only when it was set in another way.
    if (!isEulerKnown) {
        eulerAsSet = localRotation.Euler();
        isEulerKnown = true;
    }
    return eulerAsSet;
}

void Transform::SetLocalPosition(Vector3 position) {
    // Setting the same position again marks nothing as outdated and runs no hooks.
    if (position == localPosition) return;
    localPosition = position;
    Moved();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    if (rotation == localRotation) return;
    localRotation = rotation.Normalized();
    isEulerKnown = false;
    Moved();
}

void Transform::SetLocalEuler(Vector3 degrees) {
    SetLocalRotation(Quaternion::FromEuler(degrees));
    // Must come after SetLocalRotation, which forgets the known degrees. They are stored even if
    // the rotation was the same and nothing moved.
    eulerAsSet = {Repeat(degrees.x, 360), Repeat(degrees.y, 360), Repeat(degrees.z, 360)};
    isEulerKnown = true;
}

void Transform::SetLocalScale(Vector3 scale) {
    if (scale == localScale) return;
    localScale = scale;
    Moved();
}

Quaternion Transform::Rotation() const {
    Quaternion rotation = localRotation;
    // From the inside out: each parent mirrors the rotation so far by its scale, then adds its
    // own.
    for (auto* t = parent; t; t = t->parent) rotation = t->localRotation * Mirrored(rotation, t->localScale);
    return rotation;
}

Vector3 Transform::Euler() const {
    auto rotation = Rotation();
    return rotation == localRotation ? LocalEuler() : rotation.Euler();
}

void Transform::SetEuler(Vector3 degrees) {
    SetRotation(Quaternion::FromEuler(degrees));
    // True when the parents change nothing about the rotation.
    if (Rotation() == localRotation) SetLocalEuler(degrees);  // then Euler() returns exactly these degrees
}

Vector3 Transform::LossyScale() const {
    Vector3 scale = localScale;
    // The scales are simply multiplied, whatever the rotations between them: 2 below 3 gives 6.
    for (auto* t = parent; t; t = t->parent) scale = scale * t->localScale;
    return scale;
}

void Transform::SetLossyScale(Vector3 scale) {
    Vector3 above = parent ? parent->LossyScale() : Vector3(1, 1, 1);
    SetLocalScale({Ratio(scale.x, above.x), Ratio(scale.y, above.y), Ratio(scale.z, above.z)});
}

void Transform::SetPosition(Vector3 position) {
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    // Undoes the steps of Rotation() in reverse, so it must begin with the outermost parent. The
    // chain leads only upwards, hence the list.
    List<const Transform*> above;
    for (auto* t = parent; t; t = t->parent) above.push_back(t);
    for (size_t i = above.size(); i-- > 0;)
        rotation = Mirrored(above[i]->localRotation.Inverse() * rotation, above[i]->localScale);
    SetLocalRotation(rotation);
}

const Matrix& Transform::ToWorld() const {
    if (isToWorldOutdated) {
        Matrix local = Matrix::Of(localPosition, localRotation, localScale);
        // Brings the parents up to date first. So above a matrix that is up to date there are only
        // such matrices, and Moved relies on that.
        toWorld = parent ? parent->ToWorld() * local : local;
        isToWorldOutdated = false;
    }
    return toWorld;
}

void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees) {
    auto turn = Quaternion::About(axis, degrees);
    // Half a turn about the y axis through (1, 0, 0) takes (3, 0, 0) to (-1, 0, 0), because the
    // offset of 2 becomes -2.
    SetPosition(point + turn * (Position() - point));
    SetRotation(turn * Rotation());
}

void Transform::Moved() {
    // Several changes in a row therefore run the hooks only once, until the matrix is asked for
    // again.
    if (isToWorldOutdated) return;  // then those of all below it are outdated, too
    // Set before the hooks run, so a component that calls ToWorld in OnMoved gets the new matrix.
    isToWorldOutdated = true;
    if (gameObject->HasHook(HookMoved))
        for (auto* component : gameObject->components)
            if (component->GetType().hooks & HookMoved) component->OnMoved();
    for (auto* child : children) child->Moved();
}

List<Transform*>& Transform::Siblings() const {
    // Stands in for the list when an object has neither a parent nor a scene, so that callers can
    // search it without a check.
    static List<Transform*> none;
    if (parent) return parent->children;
    return gameObject->scene ? gameObject->scene->roots : none;
}

// Goes up with each Detach and SetSiblingIndex. Two equal readings mean that neither has run in
// between.
int Transform::Rearrangements() { return rearrangements; }

void Transform::Detach() {
    ++rearrangements;
    auto& siblings = Siblings();
    auto self = std::find(siblings.rbegin(), siblings.rend(), this);  // from the end: the last child is destroyed first
    // The base of a reverse iterator is one element further on, so it takes next(self) to point at
    // this transform.
    if (self != siblings.rend()) siblings.erase(std::next(self).base());
    parent = nullptr;
}

// Puts the successor in the place of this transform, with the same object, parent, children and
// position among its siblings. The cached matrix goes along with its mark, so it still agrees with
// those above and below.
void Transform::HandOverTo(Transform* successor) {
    successor->gameObject = gameObject;
    successor->transform = successor;
    successor->parent = parent;
    successor->localPosition = localPosition;
    successor->localRotation = localRotation;
    successor->localScale = localScale;
    successor->isEulerKnown = false;
    successor->toWorld = toWorld;
    successor->isToWorldOutdated = isToWorldOutdated;
    successor->children = std::move(children);
    for (auto* child : successor->children) child->parent = successor;
    // This transform still has its own parent, so Siblings() finds the right list. Replacing it
    // there keeps the order.
    std::replace(Siblings().begin(), Siblings().end(), this, successor);
    auto& components = gameObject->components;
    // The transform is the first of its object's components.
    components[0] = successor;
    gameObject->transform = successor;
    for (auto* component : components) component->transform = successor;
    successor->SetAt(localPosition);
    Lifecycle::ReplaceComponent(this, successor);
}

void Transform::SetParent(Transform* newParent, KeepPlace keep) {
    if (newParent == parent) return;
    // IsWithin is also true for the transform itself, so neither it nor anything below it can
    // become its parent. A ring would make the loops over parents endless.
    if (!IsAlive() || (newParent && (newParent->IsWithin(this) || !newParent->IsAlive()))) {
        LogError(gameObject->Path() + " can't be put below " + (newParent ? newParent->gameObject->Path() : "nothing"));
        return;
    }
    // Measured while the old parents still apply.
    Vector3 position = Position();
    Vector3 scale = LossyScale();
    Quaternion rotation = Rotation();

    Scene* scene = newParent ? newParent->gameObject->scene : gameObject->scene;
    // Detach finds the old list through the parent and the scene, so both change only afterwards.
    // The new list is looked up when both are right.
    Detach();
    parent = newParent;
    if (scene != gameObject->scene) gameObject->SetSceneOfAll(scene);
    Siblings().push_back(this);

    Moved();
    // Otherwise the local values stay as they are and now count from the new parent.
    if (keep == KeepPlace::InWorld) {
        SetPosition(position);
        SetRotation(rotation);
        SetLossyScale(scale);
    }
    // Comes last, when the place in the tree and the placement are final.
    Lifecycle::UpdateActive(gameObject);
}

Transform* Transform::Root() {
    auto* t = this;
    while (t->parent) t = t->parent;
    return t;
}

int Transform::Depth() const {
    int depth = 0;
    for (auto* node = parent; node; node = node->parent) ++depth;
    return depth;
}

bool Transform::IsWithin(const Transform* ancestor) const {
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
    auto& siblings = Siblings();
    // The remembered number is checked before use, so it needs no update when the list changes. If
    // it is wrong, one pass numbers all siblings, which keeps it quick to ask each of them in
    // turn.
    bool isCurrent = cachedSiblingIndex < siblings.size() && siblings[cachedSiblingIndex] == this;
    if (!isCurrent)
        for (size_t i = 0; i < siblings.size(); ++i) siblings[i]->cachedSiblingIndex = i;
    return int(cachedSiblingIndex);
}

void Transform::SetSiblingIndex(int index) {
    if (!IsAlive()) return;
    auto& siblings = Siblings();
    ++rearrangements;
    std::erase(siblings, this);
    // The size is taken without this transform: of 4 siblings 3 are left, so an index of 10
    // becomes 3, the last place.
    siblings.insert(siblings.begin() + Clamp(index, 0, int(siblings.size())), this);
    Moved();
}

Ref<Transform> Transform::FindChild(std::string_view path) const {
    size_t slash = path.find('/');
    auto name = path.substr(0, slash);
    for (auto* child : children) {
        if (child->gameObject->name != name) continue;
        // If the rest of the path isn't found below this child, the search goes on with the next
        // of the same name. With two children "a", "a/b" finds a "b" that only the second one has.
        auto target = slash == path.npos ? Ref(child) : child->FindChild(path.substr(slash + 1));
        if (target) return target;
    }
    return nullptr;
}
