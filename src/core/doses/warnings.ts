import { type LookupId, lookupValue } from '../lookups/lookups';

interface Warned {
  hasBlackBoxWarning?: boolean | null;
  isNarcotic?: boolean | null;
  isCrush?: boolean | null;
  foodRequirementId?: LookupId<'foodRequirements'> | null;
}

/** What applies whenever a medication is given, on screens and paper: "Black Box", "Narcotic", "Crush", "With Meal". */
export function warningsOf({ hasBlackBoxWarning, isNarcotic, isCrush, foodRequirementId }: Warned): string[] {
  const food = foodRequirementId === 'none' ? undefined : lookupValue('foodRequirements', foodRequirementId);
  return [hasBlackBoxWarning && 'Black Box', isNarcotic && 'Narcotic', isCrush && 'Crush', food].filter(
    (warning) => !!warning,
  ) as string[];
}
