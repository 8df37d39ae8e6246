#pragma once

#include "xraydata/Symbols.h"

#include <QObject>

#include <optional>

class CQuestions;
class CWyvDoc;

enum class EMouseMode { Pointer, IdentifyK, IdentifyL, Pan, ZoomBand, FirstPeak, SecondPeak };
enum class EMouseTool { Pointer, Pan, ZoomBand, PeakPicker };

// What the mouse does in all spectrum windows, and which lines their cursors look for. The status line tells the user.
class CMouseModes : public QObject {
    Q_OBJECT

  public:
    CMouseModes(CQuestions& questions, QObject* parent) : QObject(parent), m_questions(questions) {}

    EMouseMode Mode() const;
    EMouseTool Tool() const { return m_isSpacePan ? EMouseTool::Pan : m_tool; }
    // SERIES_NONE when no element is identified. It stays as it is while another tool is in use.
    ESeries IdentifiedSeries() const { return m_series; }
    void ShowStatus() const;

    void ChooseTool(EMouseTool tool);
    // Also takes up the pointer.
    void Identify(ESeries series);

    // While the space bar is held the hand stands in for the chosen tool.
    void SetSpacePan(bool held);

    // The user picks two peaks of one document for its energy calibration, and may change the tool in between to find
    // them. Picking in another document ends it. Afterwards the former tool comes back.
    void BeginPicking(const CWyvDoc& document);
    bool IsPicking(const CWyvDoc& document) const { return m_picking == &document; }
    std::optional<int> FirstPick() const { return m_firstPick; }
    void SetFirstPick(int channel);
    void EndPicking();

    // Ends the picking, or else goes back to the plain pointer.
    void Escape();

  Q_SIGNALS:
    void Changed();

  private:
    void Announce();

    CQuestions& m_questions;
    EMouseTool m_tool = EMouseTool::Pointer;
    ESeries m_series = SERIES_NONE;
    bool m_isSpacePan = false;
    const CWyvDoc* m_picking = nullptr;
    std::optional<int> m_firstPick;
    EMouseTool m_toolBeforePicking = EMouseTool::Pointer;
};
