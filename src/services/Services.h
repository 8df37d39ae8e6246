#pragma once

class CAccessRights;
class CChanges;
class CNotices;
class CProductSession;
class CQuestions;
class CSettings;
class CWorkplace;
struct TElementSelection;

// What all modules of the main program share. The application owns the objects, and they outlive every user.
struct TServices {
    CSettings& settings;
    CQuestions& questions;
    CNotices& notices;
    CProductSession& products;
    CWorkplace& workplace;
    CAccessRights& rights;
    TElementSelection& elementSelection;
    CChanges& changes;
};
