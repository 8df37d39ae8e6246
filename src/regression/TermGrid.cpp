#include "regression/TermGrid.h"

#include "platform/Text.h"

#include <algorithm>
#include <cmath>

std::vector<int> OrderGridInputs(std::span<const TElementIndex> elements, const TAnalyteFit* fit) {
    std::vector<int> inputs{0};
    for (const TElementIndex element : elements)
        inputs.push_back(element.AtomicNumber());
    if (!fit)
        return inputs;

    static constexpr double UNUSED = -1;
    std::vector<std::pair<double, int>> ranked;
    for (const int input : inputs) {
        double largest = UNUSED;
        for (const TEceCell& term : fit->terms)
            if (term.InputA == input || term.InputB == input)
                largest = std::max(largest, std::abs(term.Coeff));
        ranked.emplace_back(-largest, input);
    }
    std::ranges::sort(ranked);
    std::ranges::transform(ranked, inputs.begin(), &std::pair<double, int>::second);
    return inputs;
}

std::vector<TTermCell> BuildTermCells(std::span<const int> inputs, const CTermMatrix* allowed, const TAnalyteFit* fit) {
    const size_t size = inputs.size();
    std::vector<TTermCell> cells(size * size);
    if (fit) {
        const auto positionOf = [&](int input) { return size_t(std::ranges::find(inputs, input) - inputs.begin()); };
        for (const TEceCell& term : fit->terms)
            if (const size_t p = positionOf(term.InputA), q = positionOf(term.InputB); p < size && q < size)
                cells[p * size + q] = cells[q * size + p] = {true, SafeFormat("%.3e", term.Coeff / (p == q ? 1 : 2))};
    } else if (allowed) {
        for (size_t row = 0; row < size; row++)
            for (size_t column = 0; column < size; column++)
                cells[row * size + column].ticked = allowed->Allows(inputs[row], inputs[column]);
    }
    return cells;
}
