#pragma once

#include <cstdio>
#include <iterator>
#include <random>
#include <string>
#include <string_view>

// The random choices of a run, and the record of what they led to.
class CDice {
  public:
    explicit CDice(unsigned seed) : m_seed(seed), m_engine(seed) {}

    // From 0; 0 when there is nothing to choose from.
    int Below(size_t count) { return count ? static_cast<int>(m_engine() % count) : 0; }
    bool OneIn(size_t count) { return Below(count) == 0; }
    template<class TRange>
    auto Pick(const TRange& range) {
        return *std::next(std::begin(range), Below(std::size(range)));
    }
    template<class T>
    T Pick(std::initializer_list<T> choices) {
        return Pick<std::initializer_list<T>>(choices);
    }

    // Each is printed before it is taken, so the output ends with the seed and the last steps after a crash or a hang
    // too. What the program does in answer is noted between them.
    void Step(const std::string& what) {
        m_steps++;
        Note(what);
    }
    void Note(std::string what) const {
        // Two runs with one seed differ only in the names of their temporary folders, which messages break.
        static constexpr std::string_view BREAK = "\u200B", FOLDER = "wyv-test-", OWN = "XXXXXX";
        for (size_t at = 0; (at = what.find(BREAK, at)) != what.npos;)
            what.erase(at, BREAK.size());
        for (size_t at = 0; (at = what.find(FOLDER, at)) != what.npos; at += FOLDER.size())
            what.replace(at + FOLDER.size(), OWN.size(), OWN);
        std::printf("seed %u step %d: %s\n", m_seed, m_steps, what.c_str());
        std::fflush(stdout);
    }
    int Steps() const { return m_steps; }
    unsigned Seed() const { return m_seed; }

  private:
    unsigned m_seed;
    std::mt19937 m_engine;
    int m_steps = 0;
};
