#pragma once

// The numbers of the controls that two pages have once for each condition.

struct TXRayControls {
    int group;
    int voltage;
    int current;
    int filter;
    int collimator;
    int stabilise;
    int rate;
    int tolerance;
};

constexpr TXRayControls MAIN_XRAY_CONTROLS = {
    .group = 1325,
    .voltage = 35503,
    .current = 35502,
    .filter = 1323,
    .collimator = 1372,
    .stabilise = 35504,
    .rate = 35531,
    .tolerance = 35534,
};
constexpr TXRayControls LIGHT_XRAY_CONTROLS = {
    .group = 1326,
    .voltage = 35514,
    .current = 35528,
    .filter = 1324,
    .collimator = 1373,
    .stabilise = 35529,
    .rate = 35536,
    .tolerance = 35539,
};

struct TProcessingControls {
    int group;
    int method;
    int panes; // one for each method
    int detection;
    int altSummary;
    int alt;
    int name;
    int load;
    int remove;
    int norm;
    int escape;
    int escapeOffset;
    int sum;
    int sumOffset;
};

constexpr TProcessingControls MAIN_PROCESSING_CONTROLS = {
    .group = 41105,
    .method = 41100,
    .panes = 41106,
    .detection = 35501,
    .altSummary = 35579,
    .alt = 35581,
    .name = 41101,
    .load = 41102,
    .remove = 41103,
    .norm = 41104,
    .escape = 35522,
    .escapeOffset = 35575,
    .sum = 35524,
    .sumOffset = 35577,
};
constexpr TProcessingControls LIGHT_PROCESSING_CONTROLS = {
    .group = 41115,
    .method = 41110,
    .panes = 41116,
    .detection = 35521,
    .altSummary = 35580,
    .alt = 35582,
    .name = 41111,
    .load = 41112,
    .remove = 41113,
    .norm = 41114,
    .escape = 35523,
    .escapeOffset = 35576,
    .sum = 35525,
    .sumOffset = 35578,
};
