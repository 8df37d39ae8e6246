#pragma once

#include "reports/Ids.h"
#include "support/Controls.h"
#include "support/TestReports.h"
