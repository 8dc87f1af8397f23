#include "storage/currency.h"

#include <algorithm>
#include <bit>

#include "engine/data/numbers.h"
#include "engine/data/random.h"
#include "storage/new_root.h"

int32_t StorageSafeCount::GetValue() const {
  return engine::ToInteger<int32_t>(engine::RoundHalfEven(double(_vc0.value) * 8 + _vc1.value));
}

void StorageSafeCount::SetValue(int32_t count) {
  if (count == GetValue()) return;
  count = std::max(count, 0);
  auto open = std::min(int32_t(double(engine::Chance().Range(0.f, 1.f)) * count), count);
  // A float holds only 24 bits. If the rest has more, its lowest bits stay in the other field, so that large counts
  // don't change by rounding.
  auto rest = uint32_t(count - open);
  rest &= ~0u << std::max(0, int(std::bit_width(rest)) - 24);
  _vc1.value = count - int32_t(rest);
  _vc0.value = float(rest) * 0.125f;
  storageChanges.Count(Save::NextFrame);
}

template RootRecord NewRoot<StorageCurrency>();
