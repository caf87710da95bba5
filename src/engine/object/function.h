#pragma once
#include <concepts>
#include <functional>
#include <new>
#include <utility>

namespace detail {

// Whether something lies among the variables of the routine that runs at this moment.
bool IsInRoutine(const void* place);

template <class F>
constexpr bool kIsStdFunction = false;
template <class S>
constexpr bool kIsStdFunction<std::function<S>> = true;

// Up to version 12, g++ destroys twice what a nameless function inside a co_await holds: once in the function, which
// has only its bits, and once where it was made. So the function gets values of its own, which are destroyed with it.
template <class F>
F&& WithItsOwn(F&& function) {
#if defined(__GNUC__) && !defined(__clang__) && __GNUC__ < 13
    if constexpr (!std::is_reference_v<F> && !std::is_const_v<F> && !std::is_trivially_destructible_v<F> &&
                  !kIsStdFunction<F>)
        if (IsInRoutine(&function)) {
            F own(std::as_const(function));
            new (&function) F(std::move(own));
        }
#endif
    return std::forward<F>(function);
}

}  // namespace detail

// A function that is kept, to be called later. What a script may write inside a co_await takes functions as this and
// not as std::function: then they may hold references and text by value.
template <class Signature>
class Function : public std::function<Signature> {
    using Base = std::function<Signature>;

  public:
    Function() = default;
    Function(std::nullptr_t) {}
    template <class F>
    requires(!std::derived_from<std::remove_cvref_t<F>, Function> && std::constructible_from<Base, F>)
        Function(F&& function)
        : Base(detail::WithItsOwn(std::forward<F>(function))) {}
};
