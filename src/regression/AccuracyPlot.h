#pragma once

#include "products/Product.h"

#include <QPoint>

#include <optional>
#include <string>
#include <vector>

// How well the fit of one analyte gives back the certified concentrations of the standard samples. Concentrations are
// in the product's unit.

struct TAccuracyPoint {
    std::string sample;
    double certified = 0;
    double calculated = 0; // by the fitted terms alone: neither kept above 0 nor normalised to a total
    double error = 0;      // of the certified value; 0 when it has none
    bool included = true;  // in the fit

    bool IsOutlier() const; // lies further off than the certificate's error, if it states one
};

struct TAccuracyData {
    std::vector<TAccuracyPoint> points; // none: there is nothing to plot
    double errorRms = 0;                // of the certified values
    double combinedError = 0;           // of these and the fit
    std::string unitSuffix;
};

// The method is one of the product's, or a working copy of one.
TAccuracyData CollectAccuracyData(const CProduct& product, const CProductMethod& method, const TAnalyteFit& fit);

// Where the data lie in a square of so many pixels: certified values to the right, calculated ones upwards, both on the
// same scale. It refers to the data, which must have points.
class CAccuracyLayout {
  public:
    CAccuracyLayout(const TAccuracyData& data, int side);

    // The ends of both axes.
    double Minimum() const { return m_minimum; }
    double Maximum() const { return m_maximum; }

    double Pixels(double span) const;
    double X(double concentration) const;
    double Y(double concentration) const;

    // What the mouse is at, within a few pixels. The marks at the ends of the axes have no sample.
    struct TSpot {
        QPoint anchor;
        const TAccuracyPoint* point = nullptr;
        double mark = 0;
    };
    std::vector<TSpot> SpotsAt(QPoint mouse) const;
    // Tells of the nearest of them; empty when there is none.
    std::string TipAt(QPoint mouse) const;

  private:
    const TAccuracyData& m_data;
    int m_side;
    double m_minimum;
    double m_maximum;
};

// The side of the large plot in a work area, when its window is so much wider and higher than the plot.
int LargePlotSide(int areaWidth, int areaHeight, int extraWidth, int extraHeight);
