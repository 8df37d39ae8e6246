#pragma once

#include "products/ProductSession.h"
#include "services/AccessRights.h"
#include "services/Changes.h"
#include "services/Notices.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"
#include "xraydata/ElementSelection.h"

// The objects behind a TServices, for those who own them: the application, and tests. Neither rights nor products are
// loaded yet.
struct TServiceObjects {
    TServiceObjects(CSettings& settings, CQuestions& questions, CNotices& notices, ELaunchMode mode,
                    TPasswordPrompt askPassword, CProgramWorkplace::TDatabaseChoice chooseDatabase)
        : rights(settings, questions, std::move(askPassword)), workplace(mode, rights, std::move(chooseDatabase)),
          products(workplace, questions, settings), services{settings, questions,        notices,   products, workplace,
                                                             rights,   elementSelection, userMarks, changes} {
        QObject::connect(&changes, &CChanges::Products, &changes, [this] { products.StoreActiveProduct(); });
    }

    CAccessRights rights;
    CProgramWorkplace workplace;
    CProductSession products;
    TElementSelection elementSelection;
    TElementList userMarks;
    CChanges changes;
    TServices services;
};
