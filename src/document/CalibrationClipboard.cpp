#include "document/CalibrationClipboard.h"

#include "common/ExponentText.h"
#include "platform/Text.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

static const QString FORMAT = QStringLiteral("SpraxCalibration");

// The energy scale, then the peak widths.
using TCoefficients = std::array<double, 6>;
static constexpr std::array NAMES{"En0", "En1", "En2", "W0", "W1", "W2"};

void CopyCalibrationToClipboard(const TSpectrumCalibration& calibration) {
    static constexpr int DECIMALS = 7;
    const auto coefficients = std::bit_cast<TCoefficients>(calibration);
    std::string text;
    for (size_t i = 0; i < coefficients.size(); ++i)
        text += SafeFormat("%s=%s\r\n", NAMES[i], FormatWithLongExponent(coefficients[i], DECIMALS));

    auto data = std::make_unique<QMimeData>();
    data->setText(QString::fromStdString(text));
    data->setData(FORMAT, QByteArray(reinterpret_cast<const char*>(coefficients.data()), sizeof coefficients));
    QGuiApplication::clipboard()->setMimeData(data.release());
}

std::optional<TSpectrumCalibration> PasteCalibrationFromClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const QByteArray bytes = data ? data->data(FORMAT) : QByteArray();
    TCoefficients coefficients;
    if (static_cast<size_t>(bytes.size()) < sizeof coefficients)
        return std::nullopt;
    std::memcpy(coefficients.data(), bytes.data(), sizeof coefficients);
    if (!std::ranges::all_of(coefficients, [](double value) { return std::isfinite(value); }))
        return std::nullopt;
    return std::bit_cast<TSpectrumCalibration>(coefficients);
}

bool IsCalibrationOnClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasFormat(FORMAT);
}
