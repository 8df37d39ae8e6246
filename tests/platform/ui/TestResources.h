#pragma once

#include "platform/Resources.h"

const CResourceLibrary& TestResources();
