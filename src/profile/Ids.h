#pragma once

enum {
    IDS_COLLIMATOR_SPOT = 51531,
};

// The connected instrument: for users, and with all that its maker knows.
enum {
    IDD_INSTRUMENT_SUMMARY = 1262,
    IDD_INSTRUMENT_DESCRIPTION = 1238,
    IDC_INSTRUMENT_PICTURE = 1303,
    IDC_INSTRUMENT_TEXT = 1304,
};
