#pragma once

#include "options/Ids.h"

// Two pages have the same controls once for each condition. The tables of the dialogs and the pages share these lists.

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
    IDC_XRAY_MAIN,       IDC_XRAY_VOLTAGE,   IDC_XRAY_CURRENT, IDC_XRAY_FILTER,
    IDC_XRAY_COLLIMATOR, IDC_XRAY_STABILISE, IDC_XRAY_RATE,    IDC_XRAY_TOLERANCE,
};
constexpr TXRayControls LIGHT_XRAY_CONTROLS = {
    IDC_XRAY_LIGHT,        IDC_XRAY_LIGHT_VOLTAGE,    IDC_XRAY_LIGHT_CURRENT,
    IDC_XRAY_LIGHT_FILTER, IDC_XRAY_LIGHT_COLLIMATOR, IDC_XRAY_LIGHT_STABILISE,
    IDC_XRAY_LIGHT_RATE,   IDC_XRAY_LIGHT_TOLERANCE,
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
    IDC_PROCESSING_MAIN,        IDC_PROCESSING_METHOD,     IDC_PROCESSING_PANES,  IDC_PROCESSING_DETECTION,
    IDC_PROCESSING_ALT_SUMMARY, IDC_PROCESSING_ALT,        IDC_PROCESSING_NAME,   IDC_PROCESSING_LOAD,
    IDC_PROCESSING_REMOVE,      IDC_PROCESSING_NORM,       IDC_PROCESSING_ESCAPE, IDC_PROCESSING_ESCAPE_OFFSET,
    IDC_PROCESSING_SUM,         IDC_PROCESSING_SUM_OFFSET,
};
constexpr TProcessingControls LIGHT_PROCESSING_CONTROLS = {
    IDC_PROCESSING_LIGHT,           IDC_PROCESSING_LIGHT_METHOD,      IDC_PROCESSING_LIGHT_PANES,
    IDC_PROCESSING_LIGHT_DETECTION, IDC_PROCESSING_LIGHT_ALT_SUMMARY, IDC_PROCESSING_LIGHT_ALT,
    IDC_PROCESSING_LIGHT_NAME,      IDC_PROCESSING_LIGHT_LOAD,        IDC_PROCESSING_LIGHT_REMOVE,
    IDC_PROCESSING_LIGHT_NORM,      IDC_PROCESSING_LIGHT_ESCAPE,      IDC_PROCESSING_LIGHT_ESCAPE_OFFSET,
    IDC_PROCESSING_LIGHT_SUM,       IDC_PROCESSING_LIGHT_SUM_OFFSET,
};
