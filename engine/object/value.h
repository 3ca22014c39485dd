// Variant type: a value whose type is known only at run time, for content files, calls by name and network messages.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/math/colour.h"
#include "engine/math/quaternion.h"
#include "engine/math/vector.h"
#include "engine/object/ref.h"

class Value;

// Thrown when a value is read as another type than it holds, or when a table lacks an entry.
class ValueError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Map from bytes or texts to values. Entries keep the order in which they were added; equality ignores it.
class Table {
 public:
  struct Key {
    int number = -1;  // 0 to 255, or -1: the key is the text
    std::string text;

    Key(const char* name) : text(name) {}
    Key(std::string name) : text(std::move(name)) {}
    Key(std::string_view name) : text(name) {}
    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) Key(T byte) : number(ByteOf(static_cast<int64_t>(byte))) {}
    bool operator==(const Key&) const = default;

   private:
    static int ByteOf(int64_t number);  // throws if it is not a byte
  };
  struct Entry;

  Table();
  Table(std::initializer_list<Entry> entries);
  explicit Table(std::vector<Entry> entries);  // whose keys all differ
  Table(const Table&);
  Table(Table&&) noexcept;
  Table& operator=(const Table&);
  Table& operator=(Table&&) noexcept;
  ~Table();

  const Value* Find(const Key& key) const;  // null if the key is missing
  bool Has(const Key& key) const { return Find(key) != nullptr; }
  const Value& At(const Key& key) const;  // throws when the key is missing
  template <class T>
  T Get(const Key& key) const;  // throws if the key is missing or has another type
  void Set(const Key& key, Value value);
  void Remove(const Key& key);
  void Merge(const Table& changes);  // key by key

  int Count() const;
  const Entry* begin() const;
  const Entry* end() const;
  bool operator==(const Table&) const;

 private:
  std::vector<Entry> _entries;
};

class Value {
 public:
  using Array = std::vector<Value>;
  using Data = std::variant<std::monostate, bool, uint8_t, int16_t, int32_t, int64_t, float, double, std::string,
                            Vector2, Vector3, Quaternion, Colour, Array, Table, Ref<Referable>>;

  Value() = default;
  // Defined in the .cpp file, as the code that copies and destroys so many types takes long to compile.
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();
  Value(const char* text) : _data(std::string(text)) {}
  Value(std::string_view text) : _data(std::string(text)) {}
  template <class T>
  requires(std::is_enum_v<T>) Value(T number) : Value(static_cast<std::underlying_type_t<T>>(number)) {}
  template <class T>
  requires(std::is_base_of_v<Referable, T>) Value(T* target) : _data(Ref<Referable>(target)) {}
  template <class T>
  Value(const Ref<T>& target) : _data(Ref<Referable>(ReferableOf(target.Get()))) {}
  template <class T>
  requires(!std::is_enum_v<T> && !std::is_pointer_v<T> && std::is_constructible_v<Data, T>) Value(T data)
      : _data(std::move(data)) {}

  bool IsNothing() const { return _data.index() == 0; }
  template <class T>
  bool Is() const;
  // Throws a ValueError if the value holds another type. Nothing is converted, with two exceptions: enumerations are
  // held as their underlying type, and a reference can be read as a Ref or a pointer to its target's type.
  template <class T>
  T As() const;
  template <class T>
  const T* Peek() const {  // without a copy; null if it holds another type
    return std::get_if<T>(&_data);
  }

  const char* KindName() const;
  const Data& Held() const { return _data; }
  bool operator==(const Value&) const;

 private:
  [[noreturn]] void Refuse(const char* wanted) const;
  Data _data;
};

struct Table::Entry {
  Key key;
  Value value;
  bool operator==(const Entry&) const = default;
};

const char* KindNameOf(size_t index);  // of the kinds of Value::Data

template <class T>
struct IsRef : std::false_type {};
template <class T>
struct IsRef<Ref<T>> : std::true_type {
  using Target = T;
};

template <class T>
bool Value::Is() const {
  if constexpr (std::is_same_v<T, Value>) {
    return true;
  } else if constexpr (std::is_enum_v<T>) {
    return std::holds_alternative<std::underlying_type_t<T>>(_data);
  } else if constexpr (std::is_pointer_v<T>) {
    return Is<Ref<std::remove_pointer_t<T>>>();
  } else if constexpr (IsRef<T>::value) {
    auto* held = Peek<Ref<Referable>>();
    return held && (!*held || dynamic_cast<typename IsRef<T>::Target*>(held->Get()));
  } else {
    return std::holds_alternative<T>(_data);
  }
}

template <class T>
T Value::As() const {
  if constexpr (std::is_same_v<T, Value>) {
    return *this;
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<T>(As<std::underlying_type_t<T>>());
  } else if constexpr (std::is_pointer_v<T>) {
    return As<Ref<std::remove_pointer_t<T>>>().Get();
  } else if constexpr (IsRef<T>::value) {
    if (!Is<T>()) Refuse("reference");
    return T(dynamic_cast<typename IsRef<T>::Target*>(Peek<Ref<Referable>>()->Get()));
  } else {
    if (const T* held = Peek<T>()) return *held;
    Refuse(KindNameOf(Data(T()).index()));
  }
}

template <class T>
T Table::Get(const Key& key) const {
  return At(key).As<T>();
}
