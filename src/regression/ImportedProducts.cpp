#include "regression/ImportedProducts.h"

#include "handheld/Ids.h"
#include "platform/Resources.h"
#include "regression/ProductFiles.h"

TResult<CImportedProducts::TNewProduct> CHandheldProducts::Create(const std::string& name) {
    CProductSession& session = m_services.products;
    const CProduct* former = session.Registry().ActiveProduct();
    m_formerProduct = former ? former->GetName() : DEFAULT_PRODUCT;
    const TResult<CProduct*> product = CopyProductFiles(session, name);
    if (!product)
        return product.Error();
    // When its database cannot be opened, that of the default product is open instead, and must not be rewritten.
    if (session.Registry().ActiveProduct() == *product)
        if (CWyvDatabase* database = session.Database().GetToChange())
            return TNewProduct{**product, *database};
    Discard(**product);
    return MakeError(IDS_IMPORTED_PRODUCT_NOT_SAVED);
}

void CHandheldProducts::Discard(CProduct& product) {
    CProductSession& session = m_services.products;
    session.Registry().SelectProduct(product.GetName());
    if (const TStatus deleted = DeleteActiveProduct(session, m_services.questions); !deleted)
        m_services.questions.Tell(deleted.Error());
    session.ActivateProduct(m_formerProduct);
}

TStatus CHandheldProducts::Stored(CProduct& product) {
    CProductSession& session = m_services.products;
    if (!session.Folder().SaveProduct(product, session.Registry()) || !session.OpenXrayDatabase(true))
        return MakeError(IDS_IMPORTED_PRODUCT_NOT_SAVED);
    return {};
}
