#pragma once
#include <stdexcept>
#include <utility>
#include <vector>

// The list of game code: a std::vector that throws std::out_of_range for an element that it doesn't have. Like a null
// Ref, this ends only the present hook, while a std::vector would end the whole town.
template <class T>
class List : public std::vector<T> {
    using Base = std::vector<T>;

  public:
    using Base::Base;
    List() = default;
    List(Base elements) : Base(std::move(elements)) {}

    decltype(auto) operator[](size_t index) { return Base::at(index); }
    decltype(auto) operator[](size_t index) const { return Base::at(index); }
    decltype(auto) front() { return Base::at(0); }
    decltype(auto) front() const { return Base::at(0); }
    decltype(auto) back() { return Base::at(Base::size() - 1); }
    decltype(auto) back() const { return Base::at(Base::size() - 1); }
    void pop_back() {
        back();
        Base::pop_back();
    }
};

template <class T>
List(std::initializer_list<T>) -> List<T>;
