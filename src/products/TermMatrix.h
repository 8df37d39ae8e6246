#pragma once

#include "common/Elements.h"

#include <bitset>
#include <cstdint>
#include <utility>

// Regression terms: products of two inputs. An input is an element's atomic number, or 0 for the constant 1.
constexpr int TERM_INPUTS = ELEMENT_COUNT + 1;

// Files name a term by one number.
constexpr int32_t TermId(int a, int b) {
    return a * TERM_INPUTS + b;
}
constexpr std::pair<int, int> TermInputs(int32_t id) {
    return {id / TERM_INPUTS, id % TERM_INPUTS};
}
constexpr bool IsTermId(int32_t id) {
    return id >= 0 && id < TERM_INPUTS * TERM_INPUTS;
}

// The terms that the regression of an analyte may use.
class CTermMatrix {
  public:
    bool Allows(int a, int b) const { return m_terms[Index(a, b)]; }
    void Allow(int a, int b, bool allowed = true) { m_terms[Index(a, b)] = allowed; }
    int Count() const { return static_cast<int>(m_terms.count()); }
    void Clear() { m_terms.reset(); }

  private:
    // The two inputs of a term have no order.
    static constexpr size_t Index(size_t a, size_t b) { return a < b ? Index(b, a) : a * (a + 1) / 2 + b; }

    std::bitset<TERM_INPUTS*(TERM_INPUTS + 1) / 2> m_terms;
};
