#pragma once

#include "platform/Commands.h"
#include "series/SampleRun.h"

#include <QObject>

class CAcquisition;
class CDiaBar;
class CFrameWindow;
class CMeasurement;
struct TReportSources;

// The commands of the menu "Measure", and the report.
class CMeasurementCommands : public QObject, public CCommandTarget {
  public:
    CMeasurementCommands(CFrameWindow& frame, const TReportSources& sources, const CAcquisition& acquisition,
                         CDiaBar& bar, CMeasurement& measurement);

    // Declares the command that asks for a run of this kind and starts it, or ends such a run while it lasts.
    void OnSeriesCommand(int id, std::function<std::optional<TSampleRun>()> ask);

  private:
    void AddModeCommands();
    void AddAveragingCommands();
    void SetAveragingCount(int32_t count);
    int CurrentAveragingCommand() const;
    bool IsFreeToChange() const;

    CFrameWindow& m_frame;
    const TReportSources& m_sources;
    CDiaBar& m_bar;
    CMeasurement& m_measurement;
};
