#pragma once

#include "spectrum/EnergyScale.h"
#include "view/PlotGeometry.h"

#include <functional>
#include <vector>

// The ticks of the horizontal axis that lie in the box, at round energies in keV; their positions are channels. The
// step follows the energies of the visible channels, and is doubled until the numbers have room. There are none for
// less than 0.1 keV, and none beyond the turning point of a bent scale.
std::vector<TAxisTick> ComputeEnergyTicks(const TPlotGeometry& geometry, TChannelSpan visible,
                                          const TDoubleTriple& scale,
                                          const std::function<int(const std::string&)>& textWidth);
