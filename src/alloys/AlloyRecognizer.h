#pragma once

#include "alloys/AlloysDB.h"
#include "common/Elements.h"

#include <string>
#include <vector>

// Finds the grades whose limits come nearest to a measured composition. Concentrations are mass fractions.

enum class EDeviation { Plain = 0, Weighted = 1 }; // weighted: traces count up to three times as much as the base

struct TRecognizerParams {
    int32_t lightestAtomicNumber = 22; // lighter elements of a grade cannot be judged when they were not measured
    double maxUnmeasuredShare = 0.25;  // a grade with more of them is no candidate; 1: all are
    bool normaliseLimits = false;      // scale a grade's limits up by its unmeasured share
    EDeviation algorithm = EDeviation::Weighted;
    double dominantDeviationLimit = 0.5; // also the worst score
    double goodMatchScore = 0.1;
    int32_t maxMatches = 200;
    bool omitStandards = false;
};

enum class EElementMatchStatus { NotConsidered, Missing, BelowMinimum, WithinLimits, AboveMaximum, NotInGrade };

struct TAlloyElementMatch {
    int32_t atomicNumber = 0;
    std::string symbol;
    double minimum = 0; // of the grade
    double maximum = 0;
    double adjustedMinimum = 0; // as compared
    double adjustedMaximum = 0;
    double measured = 0;
    double uncertainty = 0;
    EElementMatchStatus status = EElementMatchStatus::NotConsidered;
};

struct TAlloyStandardRef {
    std::string name;
    std::string country;
};

// One grade, free of its database.
struct TAlloyMatch {
    std::string name;
    std::vector<TAlloyStandardRef> standards;
    // The grade's own elements in their order, then the measured ones that it lacks.
    std::vector<TAlloyElementMatch> elements;
    double score = 0; // 0 is perfect
    double unmeasuredMinimum = 0;
    double unmeasuredMaximum = 0;
};

// The best grades of one database, the best first. Of equal ones, those come first that need the fewest elements which
// may have stayed unseen, then the later in the database. A measured 0 comes with its detection limit.
std::vector<TAlloyMatch> MatchAlloyGrades(AlloysDBSpace::AlloysDB& db, const TRecognizerParams& params,
                                          const std::vector<TElementValuePair>& measured);

// 1 for a perfect score, 0 for 1 and above.
double MatchPercent(double score);

struct TAlloyRecognitionResult {
    std::vector<TAlloyMatch> matches; // the best first
    bool valid = false;               // recognition was switched on and ran
    std::string missingDatabases;     // those that it should have searched and could not
    std::string obstacle;             // why it was not to search any
    TRecognizerParams params;
};

// What a report says in one line. Without a good match there are no names and no percentage. Sentence and names also
// tell which databases could not be searched.
struct TRecognitionSummary {
    std::string sentence;
    std::string percentage;
    std::string names;
};

TRecognitionSummary GetRecognitionSummary(const TAlloyRecognitionResult& result);

// "16.00 - 18.00", "< 0.08", "> 60.00", "8.00": percent of two fractions.
std::string FormatLimitsText(double minimum, double maximum, int decimals);
