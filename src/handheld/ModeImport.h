#pragma once

#include "handheld/ModeList.h"
#include "platform/Questions.h"

class CDatabase;
class CProduct;

// Where an imported mode gets its product. Errors are texts for the user.
class CImportedProducts {
  public:
    struct TNewProduct {
        CProduct& product;
        CDatabase& database; // its own reference database, open
    };

    virtual ~CImportedProducts() = default;

    // Makes a product with this name, or with a number behind it when the name is taken.
    virtual TResult<TNewProduct> Create(const std::string& name) = 0;
    // Removes it again, with its files.
    virtual void Discard(CProduct& product) = 0;
    // The product and its database have been written: it is saved, and the new data are used.
    virtual TStatus Stored(CProduct& product) = 0;
};

// Makes a product of a mode of the connected handheld, and gives the message that says so: a warning when the mode has
// something that the desktop does not take over. After a failure there is no new product, and the error is the whole
// message.
TResult<TMessageText> ImportHandheldMode(const TModeImportSelection& selection, CImportedProducts& products);
