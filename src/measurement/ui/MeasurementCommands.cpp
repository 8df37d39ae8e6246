#include "measurement/ui/MeasurementCommands.h"

#include "acquisition/ui/DiaBar.h"
#include "alloys/AlloyDbList.h"
#include "measurement/Measurement.h"
#include "platform/ui/FrameWindow.h"
#include "reports/ReportData.h"
#include "reports/ui/AveragingDialog.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

#include <QApplication>

struct TAveragingCommand {
    int id;
    int32_t count;
};

constexpr TAveragingCommand AVERAGING_COMMANDS[] = {{ID_AVERAGE_NONE, 1}, {ID_AVERAGE_3, 3}, {ID_AVERAGE_5, 5}};

CMeasurementCommands::CMeasurementCommands(CFrameWindow& frame, const TReportSources& sources,
                                           const CAcquisition& acquisition, CDiaBar& bar, CMeasurement& measurement)
    : m_frame(frame), m_sources(sources), m_bar(bar), m_measurement(measurement) {
    OnCommand(
        ID_MEASURE_START, [&] { measurement.OnStartMeasurement(); }, [&] { return measurement.IsIdle(); });
    OnCommand(
        ID_MEASURE_CONTINUE, [&] { measurement.OnContinueMeasurement(); }, [&] { return measurement.CanContinue(); });
    OnCommand(
        ID_MEASURE_STOP, [&] { measurement.OnStopMeasurement(); }, [&] { return acquisition.Document() != nullptr; });
    OnCommand(
        ID_MEASURE_FINISH, [&] { measurement.OnMeasurementFinished(); },
        [&] { return acquisition.Phase() == CAcquisition::EPhase::Measuring; });
    OnCommand(
        ID_REPORT, [&] { measurement.OnReport(); }, [&] { return measurement.CanOpenReport(); });
    AddModeCommands();
    AddAveragingCommands();

    // The rules are asked as soon as the last dialog has closed.
    connect(&frame.Commands(), &CCommandRouter::Updated, this, [&] {
        if (measurement.IsWaitingForDialog() && !QApplication::activeModalWidget())
            QMetaObject::invokeMethod(&measurement, &CMeasurement::Proceed, Qt::QueuedConnection);
    });
    connect(&measurement, &CMeasurement::SecondPassBegins, this,
            [&] { frame.setWindowState(frame.windowState() & ~Qt::WindowMinimized); });
}

bool CMeasurementCommands::IsFreeToChange() const {
    return m_measurement.IsIdle() && !m_measurement.IsSeriesRunning();
}

void CMeasurementCommands::AddModeCommands() {
    const THardwareProfile& profile = m_sources.services.workplace.GetCurrentProfile();
    OnCommand(
        ID_SAMPLE_CHANGER_MODE, [this] { m_measurement.SetSampleChangerMode(!m_measurement.IsSampleChangerMode()); },
        [this, &profile] {
            return TCommandState{profile.changer && IsFreeToChange(), m_measurement.IsSampleChangerMode()};
        });
    OnCommand(
        ID_SPINNER_MODE, [this] { m_measurement.SetSpinnerMode(!m_measurement.IsSpinnerMode()); },
        [this, &profile] {
            return TCommandState{profile.spinner && m_measurement.IsIdle(), m_measurement.IsSpinnerMode()};
        });
}

void CMeasurementCommands::AddAveragingCommands() {
    const auto rule = [this](int id) {
        return TCommandState{.enabled = IsFreeToChange(), .checked = id == CurrentAveragingCommand(), .radio = true};
    };
    for (const TAveragingCommand& command : AVERAGING_COMMANDS)
        OnCommand(
            command.id, [this, command] { SetAveragingCount(command.count); }, rule);
    OnCommand(
        ID_AVERAGE_OTHER,
        [this] {
            if (int32_t count = m_measurement.GetAveragingCount(); RunAveragingCountDialog(&m_frame, count))
                SetAveragingCount(count);
        },
        rule);
    OnCommand(
        ID_AVERAGE_RESTART,
        [this] {
            if (m_measurement.ClearResults())
                m_measurement.OnStartMeasurement();
        },
        [this] { return IsFreeToChange() && m_measurement.IsAveraging(); });
}

void CMeasurementCommands::SetAveragingCount(int32_t count) {
    m_measurement.SetAveragingCount(count);
    m_bar.ShowAveragingRow(m_measurement.IsAveraging());
}

// The samples of a series are not averaged.
int CMeasurementCommands::CurrentAveragingCommand() const {
    if (!m_measurement.IsAveraging() || m_measurement.IsSeriesRunning())
        return ID_AVERAGE_NONE;
    const auto command =
        std::ranges::find(AVERAGING_COMMANDS, m_measurement.GetAveragingCount(), &TAveragingCommand::count);
    return command != std::end(AVERAGING_COMMANDS) ? command->id : ID_AVERAGE_OTHER;
}

void CMeasurementCommands::OnSeriesCommand(int id, std::function<std::optional<TSampleRun>()> ask) {
    OnCommand(
        id,
        [this, ask = std::move(ask)] {
            if (m_measurement.IsSeriesRunning())
                return m_measurement.EndSeriesEarly();
            if (std::optional<TSampleRun> run = ask(); run && m_measurement.BeginSeries(std::move(*run)))
                m_measurement.OnStartMeasurement();
        },
        [this, id] {
            const TSampleRun* running = m_measurement.RunningSeries();
            const bool isOwn = running && running->job.has_value() == (id == ID_HALLMARKING_SERIES);
            return TCommandState{m_measurement.IsIdle() && (isOwn || !running), isOwn};
        });
}
