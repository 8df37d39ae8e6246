#pragma once

#include <QComboBox>

#include <string_view>

// A combo box with plain and bold entries.
class CCustomComboBox : public QComboBox {
    Q_OBJECT

  public:
    explicit CCustomComboBox(QWidget* parent = nullptr);

    void AddItem(std::string_view text, bool bold);
    void SetItemBold(std::string_view text, bool bold);

  protected:
    void paintEvent(QPaintEvent* event) override;
};
