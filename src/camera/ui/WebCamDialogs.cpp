#include "camera/ui/WebCamDialogs.h"

#include "camera/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/QtText.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QListWidget>
#include <QSlider>

CWebCamModeDialog::CWebCamModeDialog(QWidget* parent, std::vector<TCameraMode> modes, int mode)
    : CDialog(IDD_CAMERA_MODE, parent), m_modes(std::move(modes)) {
    auto* list = Control<QListWidget>(IDC_CAMERA_MODES);
    for (const TCameraMode& offered : m_modes) {
        list->addItem(QtText(
            SafeFormat(LoadText(IDS_CAMERA_MODE), offered.size.width(), offered.size.height(), offered.frameRate)));
        if (offered.index == mode)
            list->setCurrentRow(list->count() - 1);
    }
    connect(list, &QListWidget::itemDoubleClicked, this, [this] { EndDialog(IDOK); });
}

int CWebCamModeDialog::GetMode() const {
    const int row = GetIndex(IDC_CAMERA_MODES);
    return row >= 0 ? m_modes[row].index : -1;
}

CWebCamPropertiesDialog::CWebCamPropertiesDialog(QWidget* parent, CLiveCamera& camera)
    : CDialog(IDD_CAMERA_PROPERTIES, parent), m_camera(camera) {
    auto* pane = new QWidget;
    auto* form = new QFormLayout(pane);
    form->setContentsMargins({});
    for (const TCameraControl& control : camera.Controls()) {
        QWidget* widget = m_widgets[control.id] = MakeWidget(control);
        widget->setAccessibleName(QtText(control.name));
        form->addRow(QtText(control.name + ":").replace(u'&', QStringLiteral("&&")), widget);
    }
    if (m_widgets.empty())
        form->addRow(new QLabel(QtText(LoadText(IDS_CAMERA_NO_CONTROLS))));
    Place(IDC_CAMERA_DRIVER_CONTROLS, pane);
    ShowValues();
}

QWidget* CWebCamPropertiesDialog::MakeWidget(const TCameraControl& control) {
    const auto set = [this, id = control.id](int value) { Set(id, value); };
    if (control.kind == TCameraControl::EKind::Switch) {
        auto* box = new QCheckBox;
        connect(box, &QCheckBox::toggled, this, set);
        return box;
    }
    if (control.kind == TCameraControl::EKind::Choice) {
        auto* box = new QComboBox;
        for (const TCameraControl::TChoice& choice : control.choices)
            box->addItem(QtText(choice.name), choice.value);
        connect(box, &QComboBox::activated, this, [=] { set(box->currentData().toInt()); });
        return box;
    }
    constexpr int SLIDER_CHARACTERS = 30;
    auto* slider = new QSlider(Qt::Horizontal);
    slider->setRange(control.lowest, control.highest);
    slider->setSingleStep(control.step);
    slider->setMinimumWidth(SLIDER_CHARACTERS * fontMetrics().averageCharWidth());
    connect(slider, &QSlider::valueChanged, this, set);
    return slider;
}

void CWebCamPropertiesDialog::Set(uint32_t id, int value) {
    if (!m_camera.SetControl(id, value))
        ShowBalloonAtWindow(m_widgets[id], {IDS_CAMERA_CONTROL_REFUSED});
    // A slider that is being dragged changes no other control, and asking the camera for all of them is slow.
    if (const auto* slider = qobject_cast<QSlider*>(m_widgets[id]); !slider || !slider->isSliderDown())
        ShowValues();
}

// An automatism takes other controls over, and the driver may round a value.
void CWebCamPropertiesDialog::ShowValues() {
    for (const TCameraControl& control : m_camera.Controls()) {
        const auto found = m_widgets.find(control.id);
        if (found == m_widgets.end())
            continue;
        QWidget* widget = found->second;
        const QSignalBlocker blocker(widget);
        widget->setEnabled(control.isActive);
        if (auto* slider = qobject_cast<QSlider*>(widget))
            slider->setValue(control.value);
        else if (auto* choice = qobject_cast<QComboBox*>(widget))
            choice->setCurrentIndex(choice->findData(control.value));
        else if (auto* box = qobject_cast<QCheckBox*>(widget))
            box->setChecked(control.value != 0);
    }
}
