#pragma once

#include "common/Elements.h"

#include <array>
#include <cassert>
#include <compare>
#include <cstdint>
#include <optional>

// The place of an element in an array that has one place for each: the atomic number minus one, always below
// ELEMENT_COUNT. It is a type of its own so that it cannot be mixed up with an atomic number, which is a plain integer.
class TElementIndex {
  public:
    constexpr TElementIndex() = default; // hydrogen

    // These give none for a number that has no place in the arrays.
    static constexpr std::optional<TElementIndex> FromAtomicNumber(int32_t number) {
        return 1 <= number && number <= ELEMENT_COUNT ? std::optional(TElementIndex(number - 1)) : std::nullopt;
    }
    static constexpr std::optional<TElementIndex> FromPlace(int32_t place) {
        return 0 <= place && place < ELEMENT_COUNT ? std::optional(TElementIndex(place)) : std::nullopt;
    }
    // For an atomic number that is known to lie within 1 to ELEMENT_COUNT.
    static constexpr TElementIndex Of(int32_t atomicNumber) {
        assert(1 <= atomicNumber && atomicNumber <= ELEMENT_COUNT);
        return TElementIndex(atomicNumber - 1);
    }

    constexpr int32_t AtomicNumber() const { return m_place + 1; }
    // The index as a number from 0, as files store it.
    constexpr int32_t Place() const { return m_place; }

    constexpr auto operator<=>(const TElementIndex&) const = default;

  private:
    constexpr explicit TElementIndex(int32_t place) : m_place(place) {}

    int32_t m_place = 0;
};

// For loops over all elements, in ascending order.
inline constexpr std::array<TElementIndex, ELEMENT_COUNT> ALL_ELEMENTS = [] {
    std::array<TElementIndex, ELEMENT_COUNT> elements;
    for (int32_t place = 0; place < ELEMENT_COUNT; place++)
        elements[place] = TElementIndex::Of(place + 1);
    return elements;
}();

// One value for each element; all are zero, false or empty at first. In memory it is a plain array.
template<class T>
class TPerElement {
  public:
    constexpr T& operator[](TElementIndex element) { return m_values[element.Place()]; }
    constexpr const T& operator[](TElementIndex element) const { return m_values[element.Place()]; }
    constexpr void fill(const T& value) { m_values.fill(value); }

    static constexpr size_t size() { return ELEMENT_COUNT; }
    constexpr T* data() { return m_values.data(); }
    constexpr const T* data() const { return m_values.data(); }
    constexpr T* begin() { return data(); }
    constexpr T* end() { return data() + size(); }
    constexpr const T* begin() const { return data(); }
    constexpr const T* end() const { return data() + size(); }

    bool operator==(const TPerElement&) const = default;

  private:
    std::array<T, ELEMENT_COUNT> m_values{};
};

using TElementValues = TPerElement<double>;
using TElementNumbers = TPerElement<int32_t>;
using TElementFlags = TPerElement<bool>;
