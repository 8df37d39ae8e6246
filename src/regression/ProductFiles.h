#pragma once

#include "products/ProductSession.h"

// Products together with their files and reference databases. After a failure the products and all files are as they
// were, and the error is the whole message for the user. A reference database is open afterwards in any case.

// The highest number of the files "BASE_NUMBER" of products and databases, at least 1; 0 when there is no file "BASE".
int32_t EnumerateProductFiles(CProductSession& session, const std::string& base);

// Makes a product with the settings of the default product, the method "Default" and its own copy of the default
// database, saves it and makes it the active one. Its name is `base`, made fit for a file, with a number where needed.
TResult<CProduct*> CopyProductFiles(CProductSession& session, std::string_view base);

// The same for a copy of the active product, with copies of the databases of its methods.
TResult<CProduct*> CopyActiveProduct(CProductSession& session);

// The database of the current method gets the new name too, unless it is the default one. Products that share it
// follow, and are saved at once.
TStatus RenameActiveProduct(CProductSession& session, const std::string& name);

// Deletes its file, and those of its databases in the database folder that nothing else uses; the user is told of one
// that stays. The default product is active afterwards.
TStatus DeleteActiveProduct(CProductSession& session, CQuestions& questions);
