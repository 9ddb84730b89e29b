/*
 * Checks the arithmetic between doses, packages and recorded amounts: how much of an item makes a
 * dose, how that is told to the user, and whether the record still satisfies the dose when it is
 * read back. An amount is either a quantity, which counts portions of a strength, or a total, and
 * many cases take the same dose through both. The medication, the unit of its dose and the items
 * at hand come from one context, built by `of`. What can't be converted has to come out empty or
 * `undefined`, never as a plausible number.
 */
import { amountOf, asDosed, asRecorded, moveToItem, takenFrom } from './amount-rows';
import {
  Amount,
  AmountContext,
  getQuantity,
  quantityFromTotal,
  Supply,
  toldLike,
  toQuantifiableDoseString,
  toQuantityString,
  totalOf,
  toTotalString,
} from './amounts';
import { satisfyDose } from './checks';
import type { LookupId } from '../lookups/lookups';
import { Measurement } from './reading';

/**
 * Told texts contain no-break and zero-width spaces. Without this, an expected text typed with
 * plain spaces would differ from one that looks the same.
 */
const seen = (text: string) => text.replaceAll('\u00a0', ' ').replaceAll('\u200b', '');

/** A medication with its dose and its items by id, all as texts: "5 mg tablet". */
function of(strength: string, measurementId: Measurement, doseMeasurementId = measurementId, items: Supply[] = []) {
  // Whatever is not measured in mg or units becomes a liquid here, so cases about eye drops,
  // inhalers, patches or injections have to replace the medication.
  const formId = measurementId === 'mg' || measurementId === 'unit' ? ('tablet' as const) : ('liquid' as const);
  // Items are keyed by id because amounts name theirs by `medicationInventoryItemId`. `satisfies`
  // checks the shape but keeps the narrower type for the cases that spread a context and change a
  // part of it.
  return {
    medication: { strength, measurementId: measurementId ?? null, formId },
    doseMeasurementId,
    inventoryItemsById: Object.fromEntries(items.map((item) => [item.id, item])),
  } satisfies AmountContext;
}
const qty = (amount: string, strength: string, item?: string): Amount => ({
  amountTypeId: 'qty',
  amount,
  strength,
  medicationInventoryItemId: item,
});
/**
 * The type has to follow the spread, or `qty` would win.
 */
const total = (amount: string, strength: string, item?: string): Amount => ({
  ...qty(amount, strength, item),
  amountTypeId: 'total',
});
/**
 * The last argument is the unit that the item itself is counted in. It may differ from that of the
 * dose: a bottle in mL for a dose in mg.
 */
const item = (id: string, strength: string, amountMeasurementId: Measurement): Supply => ({
  id,
  strength,
  amountMeasurementId,
});

// The last three columns are the quantity, the amount told by quantity, and the total. 10 mL of
// 100 mg/5 mL are 2 portions of 5 mL, and 200 mg where the drug is dosed. 10 mg/325 mg have no
// quantity in tablets of 5 mg/325 mg: the first part needs 2 tablets, the second 1. One tablet of
// 10 mg is told as "10 mg" and not as "1 Tablet", since the tablets prescribed have 5 mg.
it.each<[string, Amount, AmountContext, number | undefined, string, string]>([
  ['tablets', qty('2', '5'), of('5', 'mg'), 2, '2 x 5 mg', '10 mg'],
  ['a total of tablets', total('10', '5'), of('5', 'mg'), 2, '2 x 5 mg', '10 mg'],
  ['a combination drug', qty('2', '5/325'), of('5/325', 'mg'), 2, '2 x 5 mg/325 mg', '10 mg/650 mg'],
  ['tablets that are counted', qty('2', '5'), of('5', 'mg', 'unit'), 2, '2 x 5 mg', '2 Tablets'],
  ['a total of them', total('2', '5'), of('5', 'mg', 'unit'), 2, '2 x 5 mg', '2 Tablets'],
  ['those of another strength', qty('1', '10'), of('5', 'mg', 'unit'), 1, '1 x 10 mg', '10 mg'],
  ['half of one', qty('0.5', '5/325'), of('5/325', 'mg'), 0.5, '0.5 x 5 mg/325 mg', '2.5 mg/162.5 mg'],
  ['more of one drug only', total('10/325', '5/325'), of('5/325', 'mg'), undefined, '10 mg/325 mg', '10 mg/325 mg'],
  ['a sum of components', total('660', '5/325'), of('5/325', 'mg'), undefined, '660 mg', '660 mg'],
  ['a syrup', total('10', '100/5'), of('100/5', 'mgml', 'ml'), 2, '10 mL of 100 mg/5 mL', '10 mL'],
  [
    'a syrup dosed by the drug',
    total('10', '100/5', 'a'),
    of('100/5', 'mgml', 'mg', [item('a', '100/5', 'ml')]),
    2,
    '10 mL of 100 mg/5 mL',
    '200 mg',
  ],
  ['drops per mL', total('0.25', '20'), of('20', 'mgml'), 0.25, '0.25 mL of 20 mg/mL', '0.25 mL'],
  [
    'insulin',
    total('10', '100', 'a'),
    of('100', 'unitml', 'unit', [item('a', '100', 'unit')]),
    0.1,
    '0.1 mL of 100 units/mL',
    '10 units',
  ],
  ['a spoon of syrup', total('1', '100/5'), of('100/5', 'mgml', 'tsp'), 1, '5 mL of 100 mg/5 mL', '1 tsp'],
  ['a strength in its own unit', qty('2', '500 mcg'), of('0.5', 'mg'), 2, '2 x 500 mcg', '1 mg'],
  ['a ratio', qty('0.3', '1:1000'), of('1:1000', 'mgml'), 0.3, '0.3 x 1:1000', '0.3 x 1:1000'],
  ['a total of a ratio', total('0.3', '1:1000'), of('1:1000', 'mgml'), undefined, '0.3 mL', '0.3 mL'],
  ['no strength', qty('2', ''), of('', 'mg'), 2, '2 Tablets', '2 Tablets'],
])('tells %s', (_, amount, context, quantity, units, made) => {
  // `toBe` allows no rounding error: 10 units of 100 units/mL have to be exactly 0.1.
  expect(getQuantity(amount, context)).toBe(quantity);
  expect(seen(toQuantityString(amount, context))).toBe(units);
  expect(seen(toTotalString([amount], context))).toBe(made);
});

it('adds up part by part, across units, or not at all', () => {
  const norco = of('5/325', 'mg');
  // Each part is added on its own: 5 + 7.5 and 325 + 325.
  expect(seen(toTotalString([qty('1', '5/325'), qty('1', '7.5/325')], norco))).toBe('12.5 mg/650 mg');
  // One part can't be added to two, and a sum of the first parts alone would hide the 325 mg.
  expect(toTotalString([qty('1', '5/325'), qty('1', '5')], norco)).toBe('');
  expect(seen(toTotalString([qty('1', '1 g'), qty('1', '500')], of('500', 'mg')))).toBe('1,500 mg');
  expect(toTotalString([], norco)).toBe('');
});

// Units are converted before dividing: 500 mcg of 1 mg are 0.5. For a liquid the portion is the
// whole strength, so 200 mg of 100 mg/5 mL are 2, and so are 10 mL. A strength of 0 has to give
// `undefined` and not infinity.
it.each<[string, string, Measurement, Measurement, number | undefined]>([
  ['10', '5', 'mg', 'mg', 2],
  ['500', '1', 'mcg', 'mg', 0.5],
  ['1', '500', 'mg', 'mcg', 2],
  ['10', '100/5', 'mgml', 'mgml', 2],
  ['200', '100/5', 'mg', 'mgml', 2],
  ['10', '100/5', 'mgml', 'ml', undefined],
  ['20', '10/15', 'meq', 'meqml', 2],
  ['0.5', '20/1', 'l', 'meql', 0.5],
  ['2', '5', 'unit', 'mg', undefined],
  ['10', '0', 'mg', 'mg', undefined],
  ['10', '', 'mg', 'mg', undefined],
  ['', '5', 'mg', 'mg', undefined],
])('%s of %s (%s, %s)', (dose, strength, measurement, strengthMeasurement, expected) =>
  expect(quantityFromTotal(dose, strength, measurement, strengthMeasurement)).toBe(expected),
);

it('tells a dose in units of what is there', () => {
  const tablets = of('5', 'mg');
  // An empty strength that is passed on purpose stays empty, because a default stands in for
  // `undefined` only.
  const text = (dose: Parameters<typeof toQuantifiableDoseString>[0], strength = '5') =>
    seen(toQuantifiableDoseString(dose, strength, tablets));
  // Both ends of a range and each alternative are divided by the strength: 5 and 10 of 5 mg become
  // "1 to 2" or "1 or 2".
  expect([text({ value: '2.5' }), text({ min: '5', max: '10' }), text(['5', '10'])]).toEqual([
    '0.5 x 5 mg',
    '1 to 2 x 5 mg',
    '1 or 2 x 5 mg',
  ]);
  // "0 x 5 mg" would tell the user to give nothing
  expect([text({ value: '10 mL' }), text({ value: '5' }, ''), text(undefined)]).toEqual(['', '', '']);
});

describe('an amount taken from an item', () => {
  // "five" and "mcg" have the same number as strength but differ by a factor of 1,000, which
  // catches code that compares the texts alone. The ratio of "none" gives no milligrams to divide
  // by.
  const items = [
    item('five', '5', 'mg'),
    item('ten', '10', 'mg'),
    item('mcg', '5', 'mcg'),
    item('none', '1:1000', 'mg'),
  ];
  const tablets = of('5', 'mg', 'mg', items);
  const [five, ten, mcg] = items;

  it('starts as the dose', () => {
    const amount = (...args: Parameters<typeof amountOf>) => amountOf(...args).amount;
    expect(amountOf({ value: '10' }, 'qty', five, tablets)).toEqual({
      amountTypeId: 'qty',
      amount: '2',
      strength: '5',
      medicationInventoryItemId: 'five',
    });
    // The total is told in the unit of the item: 10 mg are 10,000 mcg.
    expect(amount({ value: '10' }, 'total', mcg, tablets)).toBe('10000');
    // Of several alternatives the first is proposed. A range, below, proposes nothing, so the user
    // has to decide.
    expect(amount(['5', '10'], 'total', undefined, tablets)).toBe('5');
    expect(amount({ min: '5', max: '10' }, 'total', five, tablets)).toBe('');
    expect(amount({ value: '2 mL' }, 'qty', five, tablets)).toBe('');
  });

  it('takes tablets that are counted by their strength, and drops as they are', () => {
    const counted = of('5', 'mg', 'unit', items);
    const drops = { ...counted, medication: { strength: '0.005', measurementId: 'pct', formId: 'eyedrops' } } as const;
    const bottle = item('bottle', '0.005', 'ml');
    // A dose of 2 tablets means 2 of the prescribed 5 mg. These 10 mg are 2 tablets of "five" but
    // 1 of "ten".
    expect([five, ten].map((from) => amountOf({ value: '2' }, 'qty', from, counted).amount)).toEqual(['2', '1']);
    expect(amountOf({ value: '2' }, 'total', five, counted).amount).toBe('10');
    // Without an item the number of drops stays. The bottle is counted in mL, which drops don't
    // convert to, so its field starts empty.
    expect([undefined, bottle].map((from) => amountOf({ value: '2' }, 'total', from, drops).amount)).toEqual(['2', '']);
  });

  it('never takes as many milliliters from a stronger bottle', () => {
    const bottles = [item('same', '100/5', 'ml'), item('strong', '200/5', 'ml')] as const;
    const syrup = of('100/5', 'mgml', 'ml', [...bottles]);
    expect(amountOf({ value: '5' }, 'total', bottles[0], syrup).amount).toBe('5');
    // 5 mL from this bottle would hold 200 mg instead of 100 mg. The dose names no drug amount, so
    // nothing is proposed, and moving a recorded amount below empties it, too.
    expect(amountOf({ value: '5' }, 'total', bottles[1], syrup).amount).toBe('');
    expect(moveToItem(total('5', '100/5', 'same'), bottles[1], syrup).amount).toBe('');
    const byDrug = { ...syrup, doseMeasurementId: 'mg' } as const;
    // Here the dose is the drug itself: 100 mg of 200 mg/5 mL are 2.5 mL. An amount of 5 mL moved
    // from the weaker bottle is halved for the same reason.
    expect(amountOf({ value: '100' }, 'total', bottles[1], byDrug).amount).toBe('2.5');
    expect(moveToItem(total('5', '100/5', 'same'), bottles[1], byDrug).amount).toBe('2.5');
  });

  it('keeps its total when the item changes', () => {
    const moved = (amount: Amount, to: Supply | undefined) => {
      const { amount: text, strength, medicationInventoryItemId } = moveToItem(amount, to, tablets);
      return [text, strength, medicationInventoryItemId];
    };
    // 2 x 5 mg and 1 x 10 mg are the same total.
    expect(moved(qty('2', '5', 'five'), ten)).toEqual(['1', '10', 'ten']);
    // Without an item the strength falls back to that of the medication, 5 mg, so one tablet of 10
    // mg becomes two.
    expect(moved(qty('1', '10', 'ten'), undefined)).toEqual(['2', '5', null]);
    expect(moved(total('10', '5', 'five'), ten)).toEqual(['10', '10', 'ten']);
    // The strength still reads "5" but now means mcg, so an unchanged text would be a thousandth
    // of the dose.
    expect(moved(total('10', '5', 'five'), mcg)).toEqual(['10000', '5', 'mcg']);
    // Strength and unit stay the same, so the typed "2.50" must not be rewritten as "2.5".
    expect(moved(qty('2.50', '5', 'five'), undefined)).toEqual(['2.50', '5', null]);
    // An empty field stays empty: changing the item must not fill in an amount that nobody
    // entered.
    expect(moved(qty('', '5', 'five'), ten)).toEqual(['', '10', 'ten']);
    expect(moved(qty('2', '5', 'five'), items[3])).toEqual(['', '1:1000', 'none']);
  });
});

// Recorded amounts are rounded, and the rounding must not show when they are read back. 14 units
// of 300 units/mL are 0.046666… mL, recorded as 0.04667; times 300 that is 14.001, which has to be
// told as 14 again.
it.each<[string, string, string, Measurement, Measurement]>([
  ['14', '0.14', '100/1', 'unitml', 'unit'],
  ['14', '0.04667', '300/1', 'unitml', 'unit'],
  ['10', '3.3333', '15/5', 'mgml', 'mg'],
  ['10', '1.6667', '30/5', 'mgml', 'mg'],
  ['0.5', '0.025', '20/1', 'mgml', 'mg'],
  ['500', '0.5', '1', 'mg', 'mcg'],
])('%s as dosed are %s of %s, and no hair less', (dosed, recorded, strength, measurement, doseMeasurement) => {
  const supply = item('a', strength, measurement === 'mg' ? 'mg' : 'ml');
  const context = of(strength, measurement, doseMeasurement, [supply]);
  // The same dose is recorded once as a total and once as a quantity, as both must lead back to
  // it.
  const [taken, counted] = (['total', 'qty'] as const).map((type) =>
    amountOf({ value: dosed }, type, supply, context),
  ) as [Amount, Amount];
  // Typing the dose has to record the same text as accepting the proposed amount.
  expect([taken.amount, asRecorded(dosed, taken, supply, context)]).toEqual([recorded, recorded]);
  expect([asDosed(taken, context), asDosed(counted, context)]).toEqual([dosed, dosed]);
  // `satisfyDose` returns a value only if something is wrong, hence the negation.
  const isRight = (amount: Amount, value: string) => !satisfyDose([amount], { value }, context);
  // The tolerance for rounding has to stay below one percent: 14 units don't satisfy a dose of
  // 14.14.
  expect([isRight(taken, dosed), isRight(counted, dosed), isRight(taken, `${Number(dosed) * 1.01}`)]).toEqual([
    true,
    true,
    false,
  ]);
});

it.each<[string, string, Measurement, Measurement, string]>([
  ['0.3333', '30', 'mg', 'unit', '0.3333'],
  ['0.3333', '25', 'mg', 'unit', '0.3333'],
  ['0.6667', '5/325', 'mg', 'unit', '0.6667'],
  ['8.3333', '25', 'mg', 'mg', '0.3333'],
  ['1.6667/108.3333', '5/325', 'mg', 'mg', '0.3333'],
  ['1.4286', '35/5', 'mgml', 'ml', '0.2857'],
])('%s, a part of %s %s that is dosed in %s, is given as %s', (value, strength, measurement, dosed, units) => {
  const context = of(strength, measurement, dosed);
  for (const type of ['qty', 'total'] as const) {
    // The strength comes after the spread so that it replaces the one from `amountOf`, which may
    // be null without an item.
    const given = { ...amountOf({ value }, type, undefined, context), strength };
    expect([given.amount, satisfyDose([given], { value }, context)]).toEqual([
      type === 'qty' ? units : value,
      undefined,
    ]);
  }
  // thirds that were given in whole tablets, and recorded as such
  expect(satisfyDose([qty('1', strength)], { value }, context)).toBeDefined();
});

it('tells how much of a liquid to pour, where the dose does not say it', () => {
  const told = (dose: string, strength: string, context: AmountContext) =>
    seen(toQuantifiableDoseString({ value: dose }, strength, context));
  const morphine = of('20', 'mgml', 'mg');
  // 5 mg divided by 20 mg/mL. The weaker solution in the next case needs ten times as much.
  expect(told('5', '20', morphine)).toBe('0.25 mL of 20 mg/mL');
  expect(told('5', '10/5', morphine)).toBe('2.5 mL of 10 mg/5 mL');
  expect(seen(toQuantifiableDoseString({ min: '5', max: '10' }, '20', morphine))).toBe('0.25 mL to 0.5 mL of 20 mg/mL');
  // The dose is in mL already, so there is nothing to add.
  expect(told('0.25', '20', of('20', 'mgml', 'ml'))).toBe('');
  const insulin = of('100', 'unitml', 'unit');
  // The same insulin as an injection is told in units alone, without milliliters.
  expect(told('14', '100', { ...insulin, medication: { ...insulin.medication, formId: 'injection' } })).toBe('');
  expect(told('500000', '100000', of('100000', 'unitml', 'unit'))).toBe('5 mL of 100,000 units/mL');
});

// A dose in mL, tablets or patches means those of the prescribed strength. If another strength is
// at hand, the prescribed one is named: 2.5 mL of 10 mg/5 mL are 5 mg, but 2.5 mL of 20 mg/mL
// would be 50 mg.
it.each<[string, string, string, Measurement, Measurement, LookupId<'medicationForms'>, string]>([
  ['2.5', '10/5', '20 mg/mL', 'mgml', 'ml', 'liquid', 'of 10 mg/5 mL'],
  ['1', '10/325', '5 mg/325 mg', 'mg', 'unit', 'tablet', 'of 10 mg/325 mg'],
  ['1', '4', '5%', 'pct', 'unit', 'patch', 'of 4%'],
  // the dose says it, or it is the same
  ['10/325', '10/325', '5 mg/325 mg', 'mg', 'mg', 'tablet', ''],
  ['2.5', '10/5', '10 mg/5 mL', 'mgml', 'ml', 'liquid', ''],
  ['1', '4', '4%', 'pct', 'unit', 'patch', ''],
])('%s of a drug of %s, with %s at hand', (value, strength, atHand, measurementId, doseMeasurementId, formId, text) => {
  const medication = { strength, measurementId, formId };
  expect(seen(toQuantifiableDoseString({ value }, atHand, { medication, doseMeasurementId }))).toBe(text);
});

it('tells a total like its limit', () => {
  const told = (limit: string, context: AmountContext, ...amounts: Amount[]) =>
    seen(toldLike(limit, totalOf(amounts, context)!, context));
  const inhaler: AmountContext = {
    medication: { strength: '90', measurementId: 'mcgact', formId: 'inhaler' },
    doseMeasurementId: 'unit',
  };
  expect(told('12', inhaler, qty('2', '90'))).toBe('2 Puffs');
  // 5 mg and 10 mg make 15 mg, which is 3 of the prescribed tablets although two were given.
  expect(told('8', of('5', 'mg', 'unit'), qty('1', '5'), qty('1', '10'))).toBe('3 Tablets');
  // The unit written in the limit wins over that of the dose: 3 x 500 mg are told in g.
  expect(told('4 g', of('500', 'mg'), qty('3', '500'))).toBe('1.5 g');
  expect(told('20', of('100/5', 'mgml', 'ml'), total('5', '100/5'))).toBe('5 mL');
});

it('takes what is destroyed out of its package in its own unit, whatever the dose is measured in now', () => {
  // With "qty" the strip is counted in pieces, so `takenFrom` has to return a number of them and
  // not milligrams.
  const strip = { ...item('strip', '50 mg', null), amountTypeId: 'qty' } as const;
  const destroyed = { ...total('100', '50 mg', 'strip'), measurementId: 'mg' } as const;
  // The amount names its own unit. Read in that of the dose, 100 would become 100 mcg, or 0.002 of
  // a piece. The prescribed 100 mg must not count either, or the result would be 1 instead of 2.
  for (const dosedIn of ['mg', 'mcg', 'unit'] as const)
    expect(takenFrom(strip, destroyed, of('100', 'mg', dosedIn, [strip]))).toBe(2);
});

it('a long number that was meant stays as it is', () => {
  // A total that was entered is not taken for a rounded third of 10 mg. A product is: 0.3333 x 30
  // mg make 9.999 mg, told as 10 mg.
  expect(seen(toTotalString([total('3.3333', '10')], of('10', 'mg')))).toBe('3.3333 mg');
  expect(seen(toTotalString([qty('0.3333', '30')], of('30', 'mg')))).toBe('10 mg');
});
