#pragma once

// Maps a figure of merit times 100 onto the scale from 0 to 110.
namespace Kavrel::Orvo::Shaft::PointOfMeritScalingProvider {

double GetScaledValueGeneral(double unscaled);
double GetScaledValueTemperature(double unscaled);
double GetScaledValueOrder(double unscaled);

}  // namespace Kavrel::Orvo::Shaft::PointOfMeritScalingProvider
