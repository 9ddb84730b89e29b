import { dosedIn, stockedIn } from './pieces';

// measurement of the strength, dosage form, unit of the dose, unit of the package
it.each([
  ['mg', 'tablet', 'mg', 'mg'],
  ['mgml', 'liquid', 'ml', 'ml'],
  ['unitml', 'injection', 'unit', 'ml'],
  ['unitml', 'suspension', undefined, 'ml'],
  ['mcgact', 'inhaler', 'unit', 'mcgact'],
  ['pct', 'eyedrops', 'unit', 'ml'],
  ['pct', 'cream', 'unit', 'g'],
  ['unitgram', 'ointment', 'unit', 'g'],
  ['pct', 'shampoo', 'unit', 'ml'],
  ['pct', 'nebulizer', 'ml', 'ml'],
  ['unitgram', 'powder', 'g', 'g'],
  // a unit of a liquid or an injection could be mistaken for a unit of the drug
  ['pct', 'solution', 'ml', 'ml'],
  ['unit', 'patch', 'unit', 'unit'],
] as const)('a drug in %s, as %s, is given in %s and kept in %s', (measurement, form, dose, stock) =>
  expect([dosedIn(measurement, form), stockedIn(measurement, form)]).toEqual([dose, stock]),
);
