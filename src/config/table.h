#pragma once
#include <string>
#include <vector>
#include "engine/data/fields.h"
#include "engine/data/type_name.h"
#include "engine/object/missing_reference.h"

// A row of a table, or none. Reaching through none throws, which ends that one call chain; rows live as long as the
// game.
template <class Row>
class RowRef {
 public:
  RowRef(const Row* row = nullptr) : row_(row) {}
  explicit operator bool() const { return row_; }
  const Row* get() const { return row_; }
  const Row& operator*() const {
    if (!row_) throw engine::MissingReference("no such row of " + std::string(engine::detail::TypeName<Row>()));
    return *row_;
  }
  const Row* operator->() const { return &**this; }
  bool operator==(const RowRef&) const = default;

 private:
  const Row* row_;
};

// What all tables share, whatever their rows are.
class TableBase {
 public:
  const std::string& Address() const { return address_; }

 protected:
  explicit TableBase(std::string address) : address_(std::move(address)) {}

  // Adds an empty row and answers where it stands.
  using AddRow = void* (*)(void* rows);
  // Reads what can be read and logs the rest with table, row and column. True: the table counts as read.
  bool Read(const engine::Fields&, void* rows, AddRow);

  struct Rows {
    const char* first;
    size_t count, size;
  };
  // The first row in whose column, so many bytes into a row, the key stands.
  const void* FindRow(const Rows&, ptrdiff_t column, int32_t key);
  void ForgetIndexes() { indexes_.clear(); }

  std::string address_;
  bool read_ = false;

 private:
  struct Index {
    ptrdiff_t column;
    std::vector<std::pair<int32_t, uint32_t>> places;  // by key, then by row
  };
  std::vector<Index> indexes_;
  bool missed_ = false;
};

// A table that the game brings along, "Configs/Game/shop". Its text is read when somebody first asks for a row and
// kept for the run. While there is none it has no rows, and every access looks again.
template <class Row>
class Table : TableBase {
 public:
  explicit Table(std::string address) : TableBase(std::move(address)) {}
  using TableBase::Address;

  // In the order of the file.
  const std::vector<Row>& Rows() {
    if (!read_)
      read_ = Read(engine::FieldsOf<Row>(), &rows_,
                   [](void* rows) -> void* { return &static_cast<std::vector<Row>*>(rows)->emplace_back(); });
    return rows_;
  }
  // For tables of one row. All columns are 0 or empty when there is none.
  const Row& First() {
    static const Row nothing;
    return Rows().empty() ? nothing : rows_.front();
  }
  RowRef<Row> At(size_t place) { return place < Rows().size() ? &rows_[place] : nullptr; }
  RowRef<Row> AtOrLast(int place) {  // counted from 0
    if (Rows().empty() || place < 0) return nullptr;
    return &rows_[std::min(size_t(place), rows_.size() - 1)];
  }
  // The first row that has the key in this column.
  RowRef<Row> Find(int32_t Row::* column, int32_t key) {
    if (Rows().empty()) return nullptr;
    auto first = reinterpret_cast<const char*>(rows_.data());
    auto offset = reinterpret_cast<const char*>(&(rows_.front().*column)) - first;
    return static_cast<const Row*>(FindRow({first, rows_.size(), sizeof(Row)}, offset, key));
  }
  RowRef<Row> Find(std::string Row::* column, std::string_view key) {
    return FindIf([&](const Row& row) { return row.*column == key; });
  }
  template <class Fits>
  RowRef<Row> FindIf(Fits fits) {
    for (const Row& row : Rows())
      if (fits(row)) return &row;
    return nullptr;
  }
  template <class Fits>
  std::vector<RowRef<Row>> AllIf(Fits fits) {
    std::vector<RowRef<Row>> found;
    for (const Row& row : Rows())
      if (fits(row)) found.push_back(&row);
    return found;
  }
  std::vector<RowRef<Row>> All(int32_t Row::* column, int32_t key) {
    return AllIf([&](const Row& row) { return row.*column == key; });
  }

  // Reads from another place from now on. Rows that were handed out stay as they are.
  void MoveTo(std::string address) {
    address_ = std::move(address);
    if (!rows_.empty()) earlier_.push_back(std::move(rows_));
    rows_.clear();
    read_ = false;
    ForgetIndexes();
  }

 private:
  std::vector<Row> rows_;
  std::vector<std::vector<Row>> earlier_;
};
