import { dosedIn, stockedIn } from './pieces';

// the measurement of a strength, the dosage form: in what doses are counted, and in what a package
it.each([
  ['mg', 'tablet', 'mg', 'mg'],
  ['mgml', 'liquid', 'ml', 'ml'],
  ['unitml', 'injection', 'ml', 'ml'],
  ['mcgact', 'inhaler', 'unit', 'mcgact'],
  ['pct', 'eyedrops', 'unit', 'ml'],
  ['pct', 'cream', 'unit', 'g'],
  ['unitgram', 'ointment', 'unit', 'g'],
  // a unit of what is poured or injected would be read as one of the drug
  ['pct', 'solution', 'pct', 'ml'],
  ['unit', 'patch', 'unit', 'unit'],
] as const)('a drug in %s, as %s, is given in %s and kept in %s', (measurement, form, dose, stock) =>
  expect([dosedIn(measurement, form), stockedIn(measurement, form)]).toEqual([dose, stock]),
);
