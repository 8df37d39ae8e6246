#pragma once

#include <QPlainTextEdit>

// A field of several lines. Tab leaves it.
class CLinesEdit : public QPlainTextEdit {
    Q_OBJECT

  public:
    explicit CLinesEdit(const QString& text = {}, QWidget* parent = nullptr);

  protected:
    void insertFromMimeData(const QMimeData* source) override;
};
