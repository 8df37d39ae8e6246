#include "quantification/AmplitudeSystem.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

// Overlapping peaks at these places; the right side is what they give with amplitudes 1, 2, 3 and so on.
static void FillWithPeaks(CAmplitudeSystem& system, const std::vector<double>& places) {
    const int size = static_cast<int>(places.size());
    system.Reset(size);
    for (int i = 0; i < size; ++i) {
        for (int j = 0; j < size; ++j) {
            system.At(i, j) = 0.05 * std::exp(-std::pow(places[i] - places[j], 2) / 4);
            system.RightSide(i) += system.At(i, j) * (j + 1);
        }
    }
}

TEST(AmplitudeSystem, GivesTheSameWithUnknownsRemovedBeforeAndAfterSolving) {
    std::mt19937 random(1);
    std::vector<double> places;
    for (int i = 0; i < 60; ++i)
        places.push_back(std::uniform_real_distribution<>(0, 80)(random));
    places[30] = places[10]; // two that cannot be told apart: singular until one of them is gone

    CAmplitudeSystem solved;
    FillWithPeaks(solved, places);
    for (const int removed : {30, 59, 0, 17, 18, 42}) {
        solved.Solve();
        solved.Remove(removed);
    }
    CAmplitudeSystem fresh;
    FillWithPeaks(fresh, places);
    for (const int removed : {42, 0, 18, 30, 17, 59})
        fresh.Remove(removed);

    const std::span<const double> first = solved.Solve();
    const std::span<const double> second = fresh.Solve();
    for (int i = 0; i < 60; ++i)
        EXPECT_NEAR(first[i], second[i], 1e-5) << i;
    EXPECT_EQ(first[42], 0);

    // And it is a solution.
    for (const int row : fresh.Active()) {
        double sum = 0;
        for (const int column : fresh.Active())
            sum += fresh.At(row, column) * second[column];
        EXPECT_NEAR(sum, fresh.RightSide(row), 1e-7);
    }
}

TEST(AmplitudeSystem, SolvesSingularSystemsByRotations) {
    CAmplitudeSystem system;
    system.Reset(3);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            system.At(i, j) = i < 2 && j < 2 ? 1 : i == j;
    system.RightSide(0) = system.RightSide(1) = 4;
    system.RightSide(2) = 5;
    const std::span<const double> solution = system.Solve();
    EXPECT_NEAR(solution[0] + solution[1], 4, 1e-12);
    EXPECT_NEAR(solution[2], 5, 1e-12);
}
