#pragma once

// What low folders need of higher ones. S is a small interface whose own methods answer neutrally, so that it may be
// used before its owner exists and in tests. The owner derives from S and holds a member
//   Service<AccountService> service_{this};
// While that lives, everybody reaches the owner; afterwards the neutral form again.
template <class S>
class Service {
 public:
  explicit Service(S* owner) : owner_(owner) { Current() = owner; }
  Service(const Service&) = delete;
  Service& operator=(const Service&) = delete;
  ~Service() {
    if (Current() == owner_) Current() = nullptr;
  }

  static S& Get() {
    static S neutral;
    return Current() ? *Current() : neutral;
  }

 private:
  static S*& Current() {
    static S* current = nullptr;
    return current;
  }
  S* owner_;
};
