#pragma once

// Lets low folders use functions of higher ones. S is a small interface whose own methods return neutral values, so
// that it can be used in tests and before its owner exists. The owner derives from S and has a member
//   Service<AccountService> service_{this};
// As long as that member exists, Get() returns the owner, otherwise a neutral S.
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
