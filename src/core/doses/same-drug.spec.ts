/*
 * Checks pairs of prescriptions that isSameDrug must match or tell apart, by code, by name or by
 * the parts of a combination.
 */
import { isSameDrug } from './same-drug';

// Names match by whole words: "vitamin d3" doesn't begin with "vitamin d" and a space. Two empty
// names or two null codes are no match, as nothing is known of either.
it.each([
  [true, { brandName: 'Lanoxin' }, { brandName: 'Lanoxin', genericName: 'Digoxin' }],
  [true, { genericName: 'METOPROLOL  TARTRATE 25 MG' }, { genericName: 'Metoprolol Tartrate' }],
  [true, { brandName: 'Lanoxin', rxcui: '197604' }, { genericName: 'Digoxin', rxcui: '197604' }],
  [true, { genericName: 'Hydrocodone and Acetaminophen' }, { genericName: 'Acetaminophen / Hydrocodone' }],
  [true, { genericName: 'HYDROCODONE-ACETAMINOPHEN 5-325 MG TABLET' }, { genericName: 'Acetaminophen, Hydrocodone' }],
  [false, { genericName: 'Hydrocodone and Acetaminophen' }, { genericName: 'Oxycodone-Acetaminophen' }],
  [false, { genericName: 'Hydroxyzine' }, { genericName: 'Hydralazine' }],
  [false, { genericName: 'Vitamin D3' }, { genericName: 'Vitamin D' }],
  [false, { genericName: '', rxcui: null }, { genericName: '', rxcui: null }],
])('%s: whether a pharmacy’s words mean a drug that is already prescribed', (isSame, one, other) => {
  // Asked both ways, because the answer must not depend on which one comes first.
  expect([isSameDrug(one, other), isSameDrug(other, one)]).toEqual([isSame, isSame]);
});
