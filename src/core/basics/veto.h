#pragma once
#include "engine/object/event.h"

// A list of methods that may refuse something. They are asked in the order in which they joined, and the first one that
// returns true refuses. Joining twice counts once. A method leaves when its object is destroyed.
template <class... Args>
class ObjectInterogation {
  public:
    template <class C, class B, class... P>
    void Add(C* owner, bool (B::*method)(P...)) {
        Join(Member(owner, method));
    }

    template <class C, class B, class... P>
    void Remove(C* owner, bool (B::*method)(P...)) {
        Leave(Member(owner, method));
    }

    bool Invoke(Args... args) const;

  private:
    using Member = Handler<bool(Args...)>;
    using Members = List<Member>;

    Members Living() const;
    void Join(Member member);
    void Leave(const Member& member);

    std::shared_ptr<const Members> members;
};

template <class... Args>
bool ObjectInterogation<Args...>::Invoke(Args... args) const {
    auto list = members;  // a member may leave, or bring others, while it is asked
    bool refused = false;
    for (size_t i = 0; list && i < list->size() && !refused; ++i)
        if (Object* owner = (*list)[i].Owner()) RunGuarded(owner, "a veto", [&] { refused = (*list)[i](args...); });
    return refused;
}
template <class... Args>
List<Handler<bool(Args...)>> ObjectInterogation<Args...>::Living() const {
    Members list;
    if (members)
        std::copy_if(members->begin(), members->end(), std::back_inserter(list), [](auto& m) { return m.Owner(); });
    return list;
}
template <class... Args>
void ObjectInterogation<Args...>::Join(Member member) {
    Members list = Living();
    if (std::find(list.begin(), list.end(), member) == list.end()) list.push_back(std::move(member));
    members = std::make_shared<const Members>(std::move(list));
}
template <class... Args>
void ObjectInterogation<Args...>::Leave(const Member& member) {
    Members list = Living();
    std::erase(list, member);
    members = std::make_shared<const Members>(std::move(list));
}
