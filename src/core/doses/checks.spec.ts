/*
 * Runs tables of prescribed doses and taken amounts through the checks in checks.ts. Small
 * builders turn short arguments into a context and amount rows, and the cases look at the error
 * that comes back, where undefined means accepted. The constants are only read, so the order of
 * the cases doesn't matter. Expected texts are plain literals, which is why formatted texts are
 * normalized before they are compared.
 */
import type { ConcreteDose } from '../schemas/dose.schema';
import { Amount, AmountContext, totalOf } from './amounts';
import {
  checkAmount,
  checkMaxDose,
  checkTaken,
  isAmount,
  isDoseAtLeast,
  isDoseAtMost,
  maxDoseForPeriod,
  satisfyDose,
} from './checks';
import { Measurement } from './reading';

/**
 * Formatted texts may hold no-break and zero-width spaces. The first become ordinary spaces and
 * the second vanish. A missing text stays undefined, so the absence of an error can still be
 * asserted.
 */
const seen = (text?: string) => text?.replaceAll('\u00a0', ' ').replaceAll('\u200b', '');
/**
 * The dose is measured in the unit of the strength unless a third argument is given: of('500',
 * 'mg', 'g') is a strength of 500 mg, dosed in grams. The bottle always has the prescribed
 * strength, but a row that names it can carry another one.
 */
const of = (strength: string, measurementId: Measurement, doseMeasurementId = measurementId): AmountContext => ({
  medication: { strength, measurementId: measurementId ?? null, formId: 'liquid' },
  doseMeasurementId,
  inventoryItemsById: { bottle: { id: 'bottle', strength, amountMeasurementId: 'ml' } },
});
/**
 * Curried by amount type: qty('2', '5') is two of strength 5, total('10', '5') is 10 altogether,
 * taken from strength 5. Without an item the row points to no package.
 */
const row =
  (amountTypeId: 'qty' | 'total') =>
  (amount: string, strength: string, item?: string): Amount => ({
    amountTypeId,
    amount,
    strength,
    medicationInventoryItemId: item,
  });
const qty = row('qty');
const total = row('total');
/** As an imported record has it. */
const unitless = { medication: { strength: '5', measurementId: 'mg', formId: 'tablet' } } as AmountContext;
/**
 * The dose is a number of tablets while the strength is in milligrams, so a dose of 2 stands for
 * 10 mg, and one tablet of 10 mg meets it too.
 */
const tablets: AmountContext = {
  medication: { strength: '5', measurementId: 'mg', formId: 'tablet' },
  doseMeasurementId: 'unit',
};

// 0.1 and 0.2 must make exactly .3, which floating-point addition would miss. 2.5 mL of 200 mg/5
// mL hold 100 mg, as 5 mL of the prescribed 100 mg/5 mL would. The last case passes because a row
// without an amount ends the check before anything is compared.
it.each<[string, ConcreteDose, Amount[], AmountContext]>([
  ['the dose', { value: '10' }, [qty('2', '5')], of('5', 'mg')],
  ['"10.0" with 10', { value: '10.0' }, [total('10', '5')], of('5', 'mg')],
  ['0.3 with 0.1 and 0.2', { value: '.3' }, [total('0.1', '1'), total('0.2', '1')], of('1', 'mg')],
  ['each component', { value: '10/650' }, [qty('2', '5/325')], of('5/325', 'mg')],
  ['"5-325" with 5/325', { value: '5-325' }, [qty('1', '5/325')], of('5/325', 'mg')],
  ['grams with milligrams', { value: '1' }, [qty('2', '500')], of('500', 'mg', 'g')],
  ['a strength in its own unit', { value: '1' }, [qty('2', '500 mcg')], of('0.5', 'mg')],
  ['a volume', { value: '10' }, [qty('2', '100/5')], of('100/5', 'mgml', 'ml')],
  ['a spoon', { value: '1' }, [total('5', '100/5', 'bottle')], of('100/5', 'mgml', 'tsp')],
  ['the drug in a volume', { value: '200' }, [total('10', '100/5', 'bottle')], of('100/5', 'mgml', 'mg')],
  [
    'the drug in less of a stronger one',
    { value: '100' },
    [total('2.5', '200/5', 'bottle')],
    of('100/5', 'mgml', 'mg'),
  ],
  ['tablets that are counted', { value: '2' }, [qty('2', '5')], tablets],
  ['half as many of twice the strength', { value: '2' }, [qty('1', '10')], tablets],
  ['tablets without a unit', { value: '1' }, [qty('2', '2.5')], unitless],
  ['milligrams without a unit', { value: '10' }, [qty('2', '5')], unitless],
  ['an option', ['5', '10'], [qty('2', '5')], of('5', 'mg')],
  ['the ends of a range', { min: '5', max: '10' }, [qty('1', '5')], of('5', 'mg')],
  ['the ends of a range', { min: '5/325', max: '10/650' }, [qty('2', '5/325')], of('5/325', 'mg')],
  ['nothing before a row is complete', { value: '10' }, [qty('', '5')], of('5', 'mg')],
])('meets %s', (_, dose, amounts, context) => expect(satisfyDose(amounts, dose, context)).toBeUndefined());

// Components are compared one by one and never added up, so 5/325 is not 330. One of 5/700 fails
// the range up to 10/650 although its 5 is within, because 700 is above 650.
it.each<[string, ConcreteDose, Amount[], AmountContext, string, string]>([
  ['more', { value: '10' }, [qty('3', '5')], of('5', 'mg'), '10 mg', '15 mg'],
  ['the sum of components', { value: '330' }, [qty('1', '5/325')], of('5/325', 'mg'), '330 mg', '5 mg/325 mg'],
  ['micrograms for milligrams', { value: '500' }, [qty('1', '500')], of('500', 'mg', 'mcg'), '500 mcg', '500,000 mcg'],
  ['tablets for milligrams', { value: '5' }, [qty('5', '1')], of('1', 'unit', 'mg'), '5 mg', '5 units'],
  ['as many tablets of twice the strength', { value: '2' }, [qty('2', '10')], tablets, '2 Tablets', '20 mg'],
  ['less than the range', { min: '5', max: '10' }, [qty('1', '2.5')], of('5', 'mg'), '5 mg to 10 mg', '2.5 mg'],
  [
    'one component too much',
    { min: '5/325', max: '10/650' },
    [qty('1', '5/700')],
    of('5/325', 'mg'),
    '5 mg/325 mg to 10 mg/650 mg',
    '5 mg/700 mg',
  ],
  ['no option', ['5', '10'], [qty('3', '5')], of('5', 'mg'), '5 mg or 10 mg', '15 mg'],
  ['a ratio', { value: '1:1000' }, [qty('1', '1:1000')], of('1:1000', 'mg'), '1:1000', '1 x 1:1000'],
])('does not take %s', (_, dose, amounts, context, expected, actual) => {
  const error = satisfyDose(amounts, dose, context);
  // If the dose were met by mistake, both texts would be undefined and the comparison would fail,
  // rather than the access throwing.
  expect([seen(error?.expected), seen(error?.actual)]).toEqual([expected, actual]);
});

// 5 mL is the prescribed volume, so the expected and actual texts are equal and the usual message
// would explain nothing. The strength is named instead.
it('tells a stronger bottle from the prescribed one', () => {
  const error = satisfyDose([total('5', '200/5', 'bottle')], { value: '5' }, of('100/5', 'mgml', 'ml'));
  expect(seen(error?.message)).toBe('The strength must be 100 mg/5 mL');
});

// The box says "5%" and the prescription 5 in percent, which count as the same strength, so one
// patch is one. Against a prescribed 4 the same box is refused.
it('counts patches whose strength is in percent, if it is the prescribed one', () => {
  const box = { ...qty('1', '5%'), medicationInventoryItemId: 'box' };
  const patch = (strength: string): AmountContext => ({
    medication: { strength, measurementId: 'pct', formId: 'patch' },
    doseMeasurementId: 'unit',
    inventoryItemsById: { box: { id: 'box', strength: '5%', amountMeasurementId: 'g' } },
  });
  expect([satisfyDose([box], { value: '1' }, patch('5')), !!satisfyDose([box], { value: '1' }, patch('4'))]).toEqual([
    undefined,
    true,
  ]);
});

it('asks for an amount, unless none may be given', () => {
  // Hides the outer constant of the same name: this dose is measured in milligrams, not counted.
  const tablets = of('5', 'mg');
  expect(satisfyDose([], { value: '5' }, tablets)?.message).toBe('At least one amount is required');
  expect(satisfyDose([], { value: '5' }, tablets, { allowEmpty: true })).toBeUndefined();
});

describe('the highest dose in a period', () => {
  // Earlier doses are passed as totals, but replaced amounts as rows, because maxDoseForPeriod
  // totals those itself.
  const exceeds = (context: AmountContext, maxDose: string, now: Amount[], before: Amount[][], replaced?: Amount[]) => {
    const earlier = before.map((amounts) => totalOf(amounts, context));
    const limits = { maxDose, maxDosePeriodHours: 24 };
    return seen(maxDoseForPeriod(now, limits, { earlier, replaced }, context)?.message);
  };
  const message = (limit: string) =>
    `The maximum dose allowed in 24 hours is ${limit}. By giving this medication you will exceed that limit.`;

  // Earlier doses are 20 mg, 10 mg and an empty one that adds nothing, 30 mg in all. Two more
  // tablets reach 40 mg, which is still allowed, and three make 45 mg. Four make 50 mg, but the
  // replaced 10 mg are added to the limit, which becomes 50 mg.
  it('counts what was given before, less what is replaced', () => {
    const tablets = of('5', 'mg');
    const before = [[qty('4', '5')], [total('10', '5')], []];
    expect(exceeds(tablets, '40', [qty('2', '5')], before)).toBeUndefined();
    expect(exceeds(tablets, '40', [qty('3', '5')], before)).toBe(message('40 mg'));
    expect(exceeds(tablets, '40', [qty('4', '5')], before, [total('10', '5')])).toBeUndefined();
  });

  // Three of 5/325 make 15/975: 15 is below 20, but 975 exceeds 650. A dose of 1:1000 can't be
  // compared with the limit, and that counts as exceeding it.
  it('holds for every component, and for what can not be told', () => {
    const norco = of('5/325', 'mg');
    expect(exceeds(norco, '10/650', [qty('1', '5/325')], [[qty('1', '5/325')]])).toBeUndefined();
    expect(exceeds(norco, '20/650', [qty('1', '5/325')], [[qty('2', '5/325')]])).toBe(message('20 mg/650 mg'));
    expect(exceeds(norco, '10/650', [qty('1', '5/325')], [[qty('1', '1:1000')]])).toBe(message('10 mg/650 mg'));
  });

  // Without a third entry the text is accepted. One number is enough for 5/325 when tablets are
  // counted, but not in milligrams. A zero in one component is reported before the components are
  // counted, as for "10/0".
  it.each<[string, AmountContext, string?]>([
    ['', of('5', 'mg')],
    ['40', of('5', 'mg')],
    ['20', of('100/5', 'mgml', 'ml')],
    ['10/650', of('5/325', 'mg')],
    ['8', of('5/325', 'mg', 'unit')],
    ['0.0', of('5', 'mg'), 'Enter an amount above 0'],
    ['10/0', of('5/325', 'mg'), 'Enter an amount above 0'],
    ['5-10', of('5', 'mg'), 'Enter one amount, such as 10'],
    ['10/650', of('5', 'mg'), 'Enter one amount, such as 10'],
    ['1:2', of('5', 'mg'), 'Enter one amount, such as 10'],
    ['650', of('5/325', 'mg'), 'Enter one amount for each component, such as 10/650'],
    ['10-650', of('5/325', 'mg'), 'Enter one amount for each component, such as 10/650'],
  ])('is written as one amount: %o', (text, context, error) =>
    expect(checkMaxDose(text, context)?.message).toBe(error),
  );
});

// Units are converted first, so 1 g is more than 5 mg. Text that can't be read is never within a
// bound.
it('compares single doses, and knows what is none', () => {
  expect([isDoseAtMost('5.0', '5', 'mg'), isDoseAtMost('1 g', '5', 'mg'), isDoseAtMost('abc', '5', 'mg')]).toEqual([
    true,
    false,
    false,
  ]);
  expect([isDoseAtLeast('10', '9', 'mg'), isDoseAtLeast('5/325', '330', 'mg')]).toEqual([true, false]);
  // One component of zero is enough to refuse the whole amount, as in "5/0".
  expect(['0.5', '5/325', '0', '5/0', '-5', 'x', ''].filter(isAmount)).toEqual(['0.5', '5/325']);
});

// The hint is in the unit of the dose: a third of 0.1 mg is 33.3333 mcg, and half of 5/325 mg is
// 2.5/162.5. "2/4" of strength 1/2 gets no hint, since it is two whole tablets.
it.each([
  ['1/2', 'unit', 'tablet', '5', 'mg', 'For 1/2, enter 0.5'],
  ['1/2', 'mg', 'tablet', '25', 'mg', 'For 1/2, enter 12.5'],
  ['1/3', 'mcg', 'tablet', '0.1', 'mg', 'For 1/3, enter 33.3333'],
  ['1/2', 'unit', 'tablet', '5/325', 'mg', 'For 1/2, enter 0.5'],
  ['1/2', 'mg', 'tablet', '5/325', 'mg', 'For 1/2, enter 2.5/162.5'],
  ['1/2', 'ml', 'liquid', '100/5', 'mgml', 'For 1/2, enter 0.5'],
  // half a milliliter or half a spoon?
  ['1/2', 'mg', 'liquid', '100/5', 'mgml', 'Enter one amount, such as 10'],
  ['1-2', 'unit', 'tablet', '5', 'mg', 'For 1-2, choose the dose type "Range"'],
  ['10/650', 'mg', 'tablet', '5/325', 'mg', undefined],
  ['2/4', 'mg', 'tablet', '1/2', 'mg', undefined],
  ['0.5', 'unit', 'tablet', '5', 'mg', undefined],
  ['14', 'unit', 'injection', '100/1', 'unitml', undefined],
  ['2', 'unit', 'tablet', '5/325', 'mg', undefined],
  ['2', 'unit', 'inhaler', '160/4.5', 'mcgact', undefined],
  ['1', 'g', 'cream', '1/0.05', 'pct', undefined],
  ['5', 'mg', 'tablet', '5/325', 'mg', 'Enter one amount for each component, such as 10/650'],
  ['5/325', 'mg', 'tablet', '25', 'mg', 'Enter one amount, such as 10'],
] as const)('%s in %s of a %s of %s %s: %s', (text, doseMeasurementId, formId, strength, measurementId, message) =>
  expect(checkAmount(text, { medication: { strength, measurementId, formId }, doseMeasurementId })).toBe(message),
);

// "1/2" reads as two amounts, so it is refused even for a combination when the row is a quantity.
// Only a total may have one amount per component.
it.each([
  ['0.5', 'qty', '5', undefined],
  ['0.25 mL', 'total', '5', undefined],
  ['10/650', 'total', '5/325', undefined],
  ['1/2', 'qty', '5', 'Enter one number, such as 0.5'],
  ['1/2', 'total', '5', 'Enter one number, such as 0.5'],
  ['1/2', 'qty', '5/325', 'Enter one number, such as 0.5'],
  ['0', 'qty', '5', 'Enter an amount above 0'],
] as const)('%s as a %s of tablets of %s mg: %s', (amount, amountTypeId, strength, message) =>
  expect(checkTaken({ amountTypeId, amount }, of(strength, 'mg'))).toBe(message),
);
