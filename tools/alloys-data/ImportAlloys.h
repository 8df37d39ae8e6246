#pragma once

#include "alloys/AlloysDB.h"

#include <string_view>

// Adds the grades of a table to a new database and stores them; data/README.md tells what the table holds.
TStatus ImportAlloys(AlloysDBSpace::AlloysDB& db, std::string_view table);
