#pragma once

#include "xraydata/ElementSelection.h"

class CAccessRights;
class CChanges;
class CNotices;
class CProductSession;
class CProgramWorkplace;
class CQuestions;
class CSettings;

// What all modules of the main program share. The application owns the objects, and they outlive every user.
struct TServices {
    CSettings& settings;
    CQuestions& questions;
    CNotices& notices;
    CProductSession& products;
    CProgramWorkplace& workplace;
    CAccessRights& rights;
    TElementSelection& elementSelection; // what the active spectrum has marked
    TElementList& userMarks;             // what the user has marked last, for new spectra
    CChanges& changes;
};
