#include "app/ui/ProductBox.h"

#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "products/MethodDatabases.h"
#include "products/ProductSession.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "services/Services.h"

#include <QAbstractItemView>
#include <QScrollBar>
#include <QShortcut>

CProductBox::CProductBox(const TServices& services) : m_services(services) {
    static constexpr int CHARACTERS = 22;
    static constexpr int ROWS = 25;
    const QString texts = QtText(LoadText(ID_PRODUCT_BOX));
    setObjectName(QString::number(ID_PRODUCT_BOX));
    setStatusTip(texts.section(u'\n', 0, 0));
    setWhatsThis(statusTip());
    setToolTip(texts.section(u'\n', 1, 1));
    setAccessibleName(toolTip());
    setFocusPolicy(Qt::TabFocus); // after a choice with the mouse, the arrow keys still move the plot's cursor
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(CHARACTERS);
    setMaxVisibleItems(ROWS);

    // Tab never leaves a spectrum's window.
    new QShortcut(Qt::Key_F2, this, this, [this] { showPopup(); });
    connect(this, &QComboBox::activated, this, &CProductBox::SelectProductFromCombo);
    for (const auto signal : {&CChanges::Products, &CChanges::Calibration, &CChanges::Processing})
        connect(&services.changes, signal, this, &CProductBox::FillProductCombo);
    FillProductCombo();
}

void CProductBox::FillProductCombo() {
    const CProductRegistry& registry = m_services.products.Registry();
    clear();
    for (const CProduct& product : registry.Products())
        if (const CProductMethod* method = product.CurrentMethod(); method && !GetDatabasePath(*method).empty())
            AddItem(product.GetName(), method->IsCalibrated());
    setCurrentIndex(registry.ActiveProduct() ? findText(QtText(registry.ActiveProduct()->GetName())) : -1);
}

void CProductBox::SelectProductFromCombo() {
    // After a refusal the former product shows again. Its database may have been replaced all the same.
    m_services.products.ActivateProduct(currentText().toStdString());
    Q_EMIT m_services.changes.Products();
}

// The list is wide enough for every name.
void CProductBox::showPopup() {
    view()->setMinimumWidth(view()->sizeHintForColumn(0) + view()->verticalScrollBar()->sizeHint().width());
    CCustomComboBox::showPopup();
}
