#pragma once

// The numbers of the controls that two pages have once for each condition, in the order of their record.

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

constexpr TXRayControls MAIN_XRAY_CONTROLS = {1325, 35503, 35502, 1323, 1372, 35504, 35531, 35534};
constexpr TXRayControls LIGHT_XRAY_CONTROLS = {1326, 35514, 35528, 1324, 1373, 35529, 35536, 35539};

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

constexpr TProcessingControls MAIN_PROCESSING_CONTROLS = {41105, 41100, 41106, 35501, 35579, 35581, 41101,
                                                          41102, 41103, 41104, 35522, 35575, 35524, 35577};
constexpr TProcessingControls LIGHT_PROCESSING_CONTROLS = {41115, 41110, 41116, 35521, 35580, 35582, 41111,
                                                           41112, 41113, 41114, 35523, 35576, 35525, 35578};
