/*
 * Checks when documents come up for renewal and which signatures they still need. The renewal
 * table passes today in as a parameter, so its results don't depend on the clock. The signing
 * cases share one form with two signature slots, and small makers of participants that carry just
 * a role and a signing time. Lookups of forms by id and by state come last.
 */
import { DateTime } from 'luxon';
import { getDigitalFormByStateAndUseFor, getDigitalFormConfig } from './digital-forms';
import { renewalsAround } from './renewal';
import { countMissingSigners, countSignatures, isFormLocked, relevantParticipants } from './signing';

/**
 * Los Angeles has daylight saving time, so the row across the clock change really crosses one,
 * whatever zone the machine is in.
 */
const day = (text: string) => DateTime.fromISO(text, { zone: 'America/Los_Angeles' });

it.each([
  // start, months, today: the renewals before and after
  ['2024-06-01', 12, '2025-03-10', '2024-06-01', '2025-06-01', '2026-06-01'],
  ['1998-06-01', 12, '2025-03-10', '2024-06-01', '2025-06-01', '2026-06-01'],
  ['2025-01-31', 1, '2025-03-01', '2025-02-28', '2025-03-31', '2025-04-30'],
  ['2025-08-31', 6, '2026-03-01', '2026-02-28', '2026-08-31', '2027-02-28'],
  ['2024-02-29', 12, '2027-12-31', '2027-02-28', '2028-02-29', '2029-02-28'],
  ['2025-03-10', 3, '2025-03-10', '2025-03-10', '2025-06-10', '2025-09-10'],
  ['2027-01-15', 12, '2025-03-10', undefined, '2027-01-15', '2028-01-15'],
  // the clocks change in between
  ['2024-11-03', 6, '2025-05-02', '2024-11-03', '2025-05-03', '2025-11-03'],
])('renewals since %s every %i months, seen on %s', (start, months, today, previous, next, afterNext) => {
  // From January 31 to March 1 two month numbers have passed, but the second renewal, March 31, is
  // still ahead, so February 28 is the previous one. Counting on from February 28 would lose the
  // 31st.
  const found = renewalsAround(day(start), months, day(today));
  expect([found.previous, found.next, found.afterNext].map((date) => date?.toISODate())).toEqual([
    previous,
    next,
    afterNext,
  ]);
});

const form = getDigitalFormByStateAndUseFor('US-CA', 'appraisal-needs-and-services-plan')!;
const [rep, resident, facility, editor] = (['residentRep', 'resident', 'facilityRep', 'editor'] as const).map(
  (role) => (signedAt: string | null) => ({ role, signedAt }),
);

it.each([
  // the form takes two signatures; the resident or their representative gives the first one
  ['nobody', [], 0, 2, false],
  ['only an editor', [editor!(null)], 0, 2, false],
  ['one of two signers', [rep!('now'), facility!(null), editor!(null)], 1, 0, false],
  ['all but the editor', [rep!('now'), facility!('now'), editor!(null)], 2, 0, true],
  ['one of two alternatives', [rep!(null), resident!('now'), facility!('now')], 2, 0, true],
  ['another person for the same signature', [facility!('now'), facility!(null)], 1, 1, true],
])('signed by %s', (_, participants, signed, missing, isLocked) => {
  // A slot that nobody was invited for counts as missing but doesn't keep the form open: with one
  // signed facility representative, 1 is signed, 1 is missing, and the form is locked.
  expect([
    countSignatures(form, participants),
    countMissingSigners(form, participants),
    isFormLocked(form, participants),
  ]).toEqual([signed, missing, isLocked]);
});

it('whoever need not sign any more is left out, editors never are', () => {
  const signed = resident!('now');
  const spared = rep!(null);
  const open = facility!(null);
  const edits = editor!(null);
  // The representative shares a slot with the resident, who has signed. The editor is in no slot,
  // so no signature settles it.
  expect(relevantParticipants(form, [signed, spared, open, edits])).toEqual([signed, open, edits]);
});

it('finds forms by the id of a template', () => {
  expect(getDigitalFormConfig('US-CA/LIC 624 - Unusual Incident Injury Report')?.useFor).toBe('incident-report');
  expect([null, '', 'US-CA/LIC 1'].map(getDigitalFormConfig)).toEqual([undefined, undefined, undefined]);
  expect(getDigitalFormByStateAndUseFor('US-TX', 'incident-report')).toBeUndefined();
});
