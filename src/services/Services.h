#pragma once

class CAccessRights;
class CChanges;
class CNotices;
class CProductSession;
class CProgramWorkplace;
class CQuestions;
class CSettings;
struct TElementSelection;

// What all modules of the main program share. The application owns the objects, and they outlive every user.
struct TServices {
    CSettings& settings;
    CQuestions& questions;
    CNotices& notices;
    CProductSession& products;
    CProgramWorkplace& workplace;
    CAccessRights& rights;
    TElementSelection& elementSelection;
    CChanges& changes;
};
