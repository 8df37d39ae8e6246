#include "document/ui/ComentDlg.h"

#include "common/Images.h"
#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "document/CalibrationClipboard.h"
#include "document/FilterText.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "document/SpectrumDetails.h"
#include "document/TimeTexts.h"
#include "document/WyvDoc.h"
#include "document/ui/SnapshotExport.h"
#include "document/ui/UserFieldsTabStop.h"
#include "services/AccessRights.h"
#include "services/CommandIds.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QPlainTextEdit>

static constexpr std::string_view NAME_SEPARATOR = ":";

static constexpr struct {
    int id;
    TDoubleTriple TSpectrumCalibration::*triple;
    double TDoubleTriple::*coefficient;
} COEFFICIENTS[] = {{IDC_COMMENT_ENERGY_0, &TSpectrumCalibration::energy, &TDoubleTriple::c0},
                    {IDC_COMMENT_ENERGY_1, &TSpectrumCalibration::energy, &TDoubleTriple::c1},
                    {IDC_COMMENT_ENERGY_2, &TSpectrumCalibration::energy, &TDoubleTriple::c2},
                    {IDC_COMMENT_WIDTH_0, &TSpectrumCalibration::width, &TDoubleTriple::c0},
                    {IDC_COMMENT_WIDTH_1, &TSpectrumCalibration::width, &TDoubleTriple::c1},
                    {IDC_COMMENT_WIDTH_2, &TSpectrumCalibration::width, &TDoubleTriple::c2}};

static std::string FormatLines(const TUserFieldValues& values) {
    return FormatUserFieldsText(values, true, ":\t", "\n", false);
}

CComentDlg::CComentDlg(const CWyvDoc& document, QWidget* parent)
    : CDialog(IDD_SPECTRUM_COMMENT, parent),
      m_services(document.Services()), m_before{document.GetProperties().sampleName, document.GetProperties().comment,
                                                document.GetProperties().userFields,
                                                document.GetSpectrum().calibration},
      m_values(m_before),
      m_furtherProperties(CollectFurtherProperties(document.GetPropertyStore(), document.GetSpectrum())),
      m_snapshot(document.GetProperties().snapshot),
      m_snapshotPath(ProposeSnapshotPath(document, document.Services().settings)) {
    ShowText(IDC_COMMENT_SAMPLE_NAME, m_values.sampleName);
    ShowText(IDC_COMMENT_TEXT, m_values.comment);
    ShowText(IDC_COMMENT_USER_FIELDS, FormatLines(m_values.userFields));
    ShowCalibration();
    ShowMeasurement(document);
    ShowSnapshot();

    OnCommand(IDC_COMMENT_SAVE_PICTURE,
              [this] { ExportSnapshot(m_services.questions, m_snapshot, this, m_snapshotPath); });
    OnCommand(ID_COPY_ENERGY_SCALE, [this] {
        if (ReadCalibration())
            CopyCalibrationToClipboard(m_values.calibration);
    });
    OnCommand(ID_PASTE_ENERGY_SCALE, [this] {
        if (const std::optional<TSpectrumCalibration> pasted = PasteCalibrationFromClipboard()) {
            m_values.calibration = *pasted;
            ShowCalibration();
        }
    });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CComentDlg::UpdatePasteButton);
}

void CComentDlg::ShowMeasurement(const CWyvDoc& document) {
    const TSpectrum& spectrum = document.GetSpectrum();
    const TDocumentProperties& properties = document.GetProperties();
    const auto number = [](double value) { return value >= 0 ? FormatDoubleTrimmed(value, 3) : ""; };
    const TLocalTime time = document.GetSpectrumTime();
    SetText(IDC_COMMENT_DATE, FormatSpectrumDate(time) + "  " + FormatSpectrumTime(time));
    SetText(IDC_COMMENT_DEVICE, FormatDeviceText(properties));
    SetText(IDC_COMMENT_VERSION, properties.appVersion);
    SetText(IDC_COMMENT_VOLTAGE, number(spectrum.voltage));
    SetText(IDC_COMMENT_CURRENT, number(spectrum.current));
    SetText(IDC_COMMENT_FILTER, FormatPosition(spectrum.filter, properties.filterDescription));
    SetText(IDC_COMMENT_COLLIMATOR, FormatPosition(spectrum.collimator, properties.collimatorDescription));
    SetText(IDC_COMMENT_LIVE_TIME, number(spectrum.liveTime));
    SetText(IDC_COMMENT_REAL_TIME, number(spectrum.realTime));
    SetText(IDC_COMMENT_FURTHER, FormatLines(m_furtherProperties));
}

void CComentDlg::ShowSnapshot() {
    const QSize box = QSize(12, 9) * fontMetrics().height();
    QImage image = ImageFromFile(m_snapshot.bytes, box * devicePixelRatioF());
    image.setDevicePixelRatio(devicePixelRatioF());
    Control<QLabel>(IDC_COMMENT_PICTURE)->setPixmap(QPixmap::fromImage(image));
    Show({IDC_COMMENT_PICTURE, IDC_COMMENT_SAVE_PICTURE}, !image.isNull());
    Show({IDC_COMMENT_NO_PICTURE}, image.isNull());
}

void CComentDlg::ShowCalibration() {
    static constexpr int DECIMALS = 9;
    static constexpr int DIGITS_OF_SQUARE = 6;
    for (const auto& [id, triple, coefficient] : COEFFICIENTS) {
        const double value = m_values.calibration.*triple.*coefficient;
        ShowReal(id, value,
                 coefficient == &TDoubleTriple::c2 ? FormatReal(RoundToSignificantDigits(value, DIGITS_OF_SQUARE))
                                                   : FormatDoubleTrimmed(value, DECIMALS));
    }
}

bool CComentDlg::ReadCalibration() {
    CDataExchange exchange(*this, true);
    for (const auto& [id, triple, coefficient] : COEFFICIENTS)
        exchange.Real(id, m_values.calibration.*triple.*coefficient);
    return !exchange.HasFailed();
}

bool CComentDlg::ReadUserFields() {
    m_values.userFields = m_before.userFields;
    if (!IsEdited(IDC_COMMENT_USER_FIELDS))
        return true;
    const std::optional<TTextRange> wrong =
        ParseUserFieldsText(GetText(IDC_COMMENT_USER_FIELDS), NAME_SEPARATOR, "\n", true, m_values.userFields);
    if (wrong) {
        ShowControlError(*Control(IDC_COMMENT_USER_FIELDS), {IDS_USER_FIELD_WITHOUT_SEPARATOR, {NAME_SEPARATOR}});
        FocusOn(IDC_COMMENT_USER_FIELDS, static_cast<int>(wrong->start), static_cast<int>(wrong->end));
    }
    return !wrong;
}

void CComentDlg::UpdatePasteButton() {
    Enable({ID_PASTE_ENERGY_SCALE}, IsCalibrationOnClipboard());
}

bool CComentDlg::OnInitDialog() {
    UpdatePasteButton();
    FocusOn(IDC_COMMENT_SAMPLE_NAME);
    return false;
}

void CComentDlg::OnOK() {
    m_values.sampleName = ReadText(IDC_COMMENT_SAMPLE_NAME);
    m_values.comment = ReadText(IDC_COMMENT_TEXT);
    if (!ReadCalibration() || !ReadUserFields())
        return;
    if (m_values.calibration == m_before.calibration || m_services.rights.CheckCalibrationRight())
        EndDialog(IDOK);
}

// Only now do the fields have their widths.
void CComentDlg::showEvent(QShowEvent* event) {
    static constexpr int LEAST_PERCENT = 10;
    static constexpr int MOST_PERCENT = 67;
    CDialog::showEvent(event);
    for (const auto& [id, values] : {std::pair(IDC_COMMENT_USER_FIELDS, &m_values.userFields),
                                     std::pair(IDC_COMMENT_FURTHER, &m_furtherProperties)})
        SetUserFieldsTabStop(*Control<QPlainTextEdit>(id), *values, ":  ", LEAST_PERCENT, MOST_PERCENT);
}

// Not every desktop tells a program in the background that the clipboard has changed.
void CComentDlg::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isActiveWindow())
        UpdatePasteButton();
}

void CComentDlg::ApplyTo(CWyvDoc& document) const {
    document.EditProperties([this](TDocumentProperties& properties) {
        if (m_values.sampleName != m_before.sampleName)
            properties.sampleName = m_values.sampleName;
        if (m_values.comment != m_before.comment)
            properties.comment = m_values.comment;
        if (m_values.userFields != m_before.userFields)
            properties.userFields = m_values.userFields;
    });
    if (m_values.calibration != m_before.calibration)
        document.SetCalibration(m_values.calibration);
}

bool EditSpectrumProperties(QWidget* parent, CWyvDoc& document) {
    const TServices& services = document.Services();
    const CStillOpen stillOpen(document);
    CComentDlg dialog(document, parent);
    if (dialog.DoModal() != IDOK)
        return false;
    if (!stillOpen) {
        services.questions.Tell({IDS_SPECTRUM_GONE});
        return false;
    }
    dialog.ApplyTo(document);
    return true;
}
