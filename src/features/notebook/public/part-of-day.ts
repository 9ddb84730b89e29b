/*
 * Sorts a time into one of three shifts of eight hours and returns that shift's constant with
 * label and icon.
 */
import type { FacilityTime } from '../../../core/time/facility-time';
import type { IconName } from '../../../ui/components/icon-names';

export interface PartOfDay {
  label: 'Morning' | 'Afternoon' | 'Night';
  icon: IconName;
}
const MORNING: PartOfDay = { label: 'Morning', icon: 'weather-sunset-up' };
const AFTERNOON: PartOfDay = { label: 'Afternoon', icon: 'weather-sunny' };
const NIGHT: PartOfDay = { label: 'Night', icon: 'weather-night' };

/** In which shift something happened, by the facility's clock. */
export function partOfDay(at: string, ft: FacilityTime) {
  // The hour alone decides, so each shift starts on the full hour.
  const { hour } = ft.createDateTime(at);
  if (hour >= 6 && hour < 14) return MORNING;
  // Night is what remains, because it runs across midnight: hours 22 and 23, and 0 to 5.
  return hour >= 14 && hour < 22 ? AFTERNOON : NIGHT;
}
