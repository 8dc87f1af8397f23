#pragma once
#include <new>
#include <string_view>
#include "engine/object/object.h"

namespace engine {

// A method or lambda that is called later on behalf of an owner. Once the owner is gone, calling it does nothing and
// returns a default value. Two callbacks to the same method of the same owner are equal.
template <class F>
class Callback;

namespace detail {
struct Closure {
  int uses = 1;
  void (*drop)(Closure*);
};
template <class T>
constexpr std::string_view Described() {
  std::string_view text = __PRETTY_FUNCTION__;  // "... [T = Shop]", "... [T = (lambda at src/ui/shop.cpp:33:5)]"
  text.remove_prefix(text.find("T = ") + 4);
  text.remove_suffix(1);
  return text;
}
template <class F>
struct ClosureOf : Closure {
  F f;
  explicit ClosureOf(F&& g)
      : Closure{1, [](Closure* c) { delete static_cast<ClosureOf*>(c); }}, f(static_cast<F&&>(g)) {}
};
}  // namespace detail

template <class R, class... A>
class Callback<R(A...)> {
 public:
  Callback() = default;
  Callback(std::nullptr_t) {}

  // The arguments must convert to the method's parameters. The method may be a task, which then runs detached.
  template <class O, class Q, class C, class... B>
    requires std::is_base_of_v<C, O> && std::is_invocable_r_v<R, Q (C::*)(B...), C*, A...>
  Callback(O* owner, Q (C::*method)(B...)) : life_(owner->Life()), kind_(&kMethod<C, Q (C::*)(B...)>) {
    target_.object = static_cast<C*>(owner);
    new (target_.method) decltype(method)(method);
    static_assert(sizeof(method) == sizeof(target_.method));
  }
  template <class O, class F>
    requires std::is_invocable_r_v<R, F&, A...>
  Callback(O* owner, F f) : life_(owner->Life()), kind_(&kClosure<F>) {
    target_.closure = new detail::ClosureOf<F>(static_cast<F&&>(f));
  }
  Callback(const Callback& o) : life_(o.life_), kind_(o.kind_), target_(o.target_) {
    if (HasClosure()) ++target_.closure->uses;
  }
  Callback& operator=(Callback o) noexcept {
    Swap(life_, o.life_), Swap(kind_, o.kind_), Swap(target_, o.target_);
    return *this;
  }
  ~Callback() {
    if (HasClosure() && --target_.closure->uses == 0) target_.closure->drop(target_.closure);
  }

  explicit operator bool() const { return kind_ && detail::Lives(life_); }
  R operator()(A... a) const {
    if (!*this) return R();
    Callback kept = *this;  // the call may remove or replace this very callback
    return kept.kind_->call(kept.target_, static_cast<A&&>(a)...);
  }
  bool operator==(const Callback& o) const {
    return kind_ == o.kind_ && life_.slot == o.life_.slot && life_.serial == o.life_.serial &&
           target_.closure == o.target_.closure && target_.method[0] == o.target_.method[0] &&
           target_.method[1] == o.target_.method[1];
  }
  // For the log: the class of the method, or the source location of the lambda.
  std::string_view Where() const { return kind_ ? kind_->where : "an empty callback"; }

 private:
  struct Target {
    union {
      void* object;
      detail::Closure* closure = nullptr;
    };
    uintptr_t method[2] = {};
  };
  struct Kind {
    R (*call)(const Target&, A...);
    std::string_view where;
    bool closure;
  };
  bool HasClosure() const { return kind_ && kind_->closure; }
  template <class C, class M>
  static R CallMethod(const Target& t, A... a) {
    auto method = *reinterpret_cast<const M*>(t.method);
    return R((static_cast<C*>(t.object)->*method)(static_cast<A&&>(a)...));
  }
  template <class F>
  static R CallClosure(const Target& t, A... a) {
    return R(static_cast<detail::ClosureOf<F>*>(t.closure)->f(static_cast<A&&>(a)...));
  }
  template <class C, class M>
  static constexpr Kind kMethod{&CallMethod<C, M>, detail::Described<C>(), false};
  template <class F>
  static constexpr Kind kClosure{&CallClosure<F>, detail::Described<F>(), true};
  template <class T>
  static void Swap(T& a, T& b) {
    T c = a;
    a = b;
    b = c;
  }

  LifeId life_;
  const Kind* kind_ = nullptr;
  Target target_;
};

}  // namespace engine
