#pragma once

enum {
    IDS_COLLIMATOR_SPOT = 51531,
};
