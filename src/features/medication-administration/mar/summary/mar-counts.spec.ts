/*
 * Checks which counts are listed for a medication and whether it has a record of a kind. The
 * helpers build a medication from fixed figures and turn the resulting lines into short texts.
 */
import { CountedMedication, countsOf, isRecorded } from './mar-counts';

/**
 * Partly texts, because the server may send either. 3 PRNs given less 1 response leaves 2 missed
 * responses.
 */
const counted = { passedCount: '2', omittedCount: 0, missedCount: 1, givenPrnsCount: 3, prnResponsesCount: 1 };
const medication = (isPrn: boolean, more: object = {}) => ({ ...counted, isPrn, ...more }) as CountedMedication;
const texts = (...given: Parameters<typeof countsOf>) =>
  countsOf(...given).map(({ label, count }) => `${count} ${label}`);

it('a prescription that was taken as needed before keeps both of its records', () => {
  expect(texts(medication(false), 'tasks')).toEqual(['2 Given', '0 Omitted', '1 Missed']);
  expect(texts(medication(false), 'prns')).toEqual([
    '3 PRNs Given',
    '1 PRNs with response',
    '2 PRNs with missed response',
  ]);
  // the server has counted PRNs here
  expect(texts(medication(true), 'tasks')).toEqual(['2 Given', '0 Omitted']);
  expect(isRecorded(medication(false), 'prns')).toBe(true);
  // The text '0' is truthy, so this fails unless figures are parsed before they are compared.
  expect(isRecorded(medication(false, { givenPrnsCount: '0' }), 'prns')).toBe(false);
});

it('what the user may not view is not 0', () =>
  expect(countsOf({ isPrn: false } as CountedMedication, 'tasks')).toEqual([]));
