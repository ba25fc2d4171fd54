#pragma once

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <list>
#include <memory>
#include <type_traits>
#include <utility>

// A table has its rows in the files that they are about, and each registers itself. The table's
// header says what a row is:
//
//     struct Planet {
//       int number;
//       std::function<std::unique_ptr<Orbit>(Star&)> make;
//     };
//     using PlanetRow = TableRow<Planet, &Planet::number>;
//
// Any source file adds one, and any function finds it:
//
//     const PlanetRow kSaturn({.number = 6, .make = Make<RingedOrbit>});
//
//     if (const Planet* planet = PlanetRow::Find(6)) ...
//
// The rows are in the order of their keys, or of another member or function if one is named, and
// stay where they are.

template <class Row, auto kKey = nullptr, auto kOrder = kKey>
class TableRow {
 public:
  explicit TableRow(Row row) { Add(std::move(row)); }
  TableRow(std::initializer_list<Row> rows) {
    for (const Row& row : rows) Add(row);
  }

  static const std::list<Row>& GetAll() { return GetTable(); }
  /// The first with that key; null without one.
  template <class Key>
  static const Row* Find(const Key& key) {
    const auto found = std::ranges::find(GetTable(), key, kKey);
    return found == GetTable().end() ? nullptr : &*found;
  }

 private:
  /// Made on first use, since the rows come before main() in any order.
  static std::list<Row>& GetTable() {
    static std::list<Row> rows;
    return rows;
  }

  static void Add(Row row) {
    auto place = GetTable().end();
    if constexpr (!std::is_null_pointer_v<decltype(kOrder)>)
      place = std::ranges::upper_bound(GetTable(), std::invoke(kOrder, row), {}, kOrder);
    GetTable().insert(place, std::move(row));
  }
};

/// For a row's function that makes an object: one of the class, made of the function's arguments.
template <class Class>
inline constexpr auto Make =
    [](auto&... arguments) { return std::make_unique<Class>(arguments...); };
