/*
 * Checks how the server merges changes of people who edit the same record at once. A patch has the
 * new values and, in `$was`, what its sender saw before: the difference between them is what the
 * sender meant, and it's applied to the record as it is by then. Where that would create something
 * nobody meant, such as a mixed dose, the answer has to be 409. The tests share one server and its
 * people, so they run on the data that earlier ones leave behind.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { after, before, test } from 'node:test';
import { threePeople } from './three-people.ts';

let all: Awaited<ReturnType<typeof threePeople>>;
before(async () => void (all = await threePeople()));
after(() => all.server.stop());

/**
 * Cuts rows down to the named fields, so that `$was` has what a form knows and nothing that the
 * server adds.
 */
const only = (rows: any[], ...names: string[]) => rows.map((row) => Object.fromEntries(names.map((n) => [n, row[n]])));

test('two people change the phones of a contact: the record has what both meant, however often one sends it', async () => {
  const { admin, residentId } = all;
  const $eager = { phones: true };
  const phone = (number: string, more = {}) => ({ number, type: 'mobile', label: null, isPrimary: false, ...more });
  const [home, office, old] = ['2135550101', '2135550102', '2135550103'].map((number) => phone(number));
  const contact = await admin.create(
    'resident-contacts',
    { residentId, firstName: 'Ada', lastName: 'Ross', relationshipId: 'daughter', phones: [home, office, old] },
    { $eager },
  );
  const seen = only(contact.phones, 'id', 'number', 'type', 'label', 'isPrimary');
  // `$was` stays the first version in all of these saves, so each later one comes from somebody
  // who hasn't seen the earlier ones.
  const save = (phones: object[]) =>
    admin.patch('resident-contacts', contact.id, { phones }, { $was: { phones: seen }, $eager });

  // The client chooses the id, so a repeated request names the same row and doesn't add a second
  // one.
  const added = { id: randomUUID(), ...phone('2135550104') };
  const [first, second] = [{ ...seen[0]!, label: 'Home' }, seen[1]!];
  // The colleague's save: it labels the first number and adds 0105.
  await save([first, second, seen[2]!, { id: randomUUID(), ...phone('2135550105') }]);
  // Based on the same old version, this makes the first number primary, adds 0104 and leaves out
  // 0103. The first row has to end up with both the label and the flag. 0105 stays, although it
  // isn't in this list: it isn't in `$was` either, so nobody removed it.
  const mine = [{ ...seen[0]!, isPrimary: true }, second, added];
  const expected = [
    ['2135550101', 'Home', true],
    ['2135550102', null, false],
    ['2135550104', null, false],
    ['2135550105', null, false],
  ];
  // the second time after a lost reply
  for (let attempt = 0; attempt < 2; attempt++) {
    const { phones } = await save(mine);
    const told = phones.map(({ number, label, isPrimary }: any) => [number, label, isPrimary]).sort();
    assert.deepEqual(told, expected);
  }

  // they take the new row back after two lost replies, while a colleague has changed another one
  const again = { $was: { phones: seen }, $eager, $extras: { requestId: 'lost' } };
  const fax = { id: randomUUID(), ...phone('2135550107') };
  // The second request differs from the first, as if somebody had gone on typing after a lost
  // reply.
  for (const label of ['Fax', 'Fax at night'])
    await admin.patch('resident-contacts', contact.id, { phones: [...seen, { ...fax, label }] }, again);
  await save([seen[0]!, { ...second, label: 'Office' }]);
  // Here the phones equal `$was`, which by itself would mean no change. The fax has to go
  // nevertheless: the `requestId` ties this request to the two that added it.
  const { phones } = await admin.patch('resident-contacts', contact.id, { phones: seen }, again);
  const labels = phones.map(({ number, label }: any) => [number, label]);
  // Four are left: 0101, 0102, 0104 and 0105. 0103 is in both `phones` and `$was`, so its earlier
  // removal stands.
  assert.deepEqual([labels.some(([number]: string[]) => number === fax.number), labels.length], [false, 4]);
  assert.ok(labels.some(([, label]: string[]) => label === 'Office'));

  const other = await admin.create('resident-contacts', { ...contact, phones: [home] }, { $eager });
  // A new row with the id of another contact's phone must not take that phone away from its
  // contact.
  const taken = { ...phone('2135550106'), id: other.phones[0].id };
  await assert.rejects(save([...mine, taken]), { code: 409, message: 'This id belongs to another record' });
});

test('an ulcer that one records in a body check stays when another corrects a note', async () => {
  const { amara, dana, residentId } = all;
  const part = { bodyPlaneId: 'front-left', bodyPartId: 'chest', bodyAbnormalityId: 'bruise', severityLevelId: 1 };
  const $eager = { observations: true };
  const check = await dana.create(
    'body-check-logs',
    { residentId, observations: [{ ...part, isNew: true, notes: 'blue' }] },
    { $eager },
  );
  // What both have on their screens when they begin, before the ulcer is there.
  const observations = only(check.observations, 'id', 'notes', 'isNew', ...Object.keys(part));
  const save = (client: typeof dana, changed: object[]) =>
    client.patch('body-check-logs', check.id, { observations: changed }, { $was: { observations }, $eager });
  await save(amara, [...observations, { id: randomUUID(), ...part, isNew: true, notes: 'an ulcer' }]);
  // This list lacks the ulcer, but so does its `$was`: a row that the sender never saw doesn't
  // count as deleted.
  const saved = await save(dana, [{ ...observations[0]!, notes: 'green' }]);
  assert.deepEqual(saved.observations.map(({ notes }: any) => notes).sort(), ['an ulcer', 'green']);

  // lists of ids, too
  const symptoms: string[] = (await dana.find('symptoms', { seizure: true })).data.map(({ id }: any) => id);
  const [first, second, third] = symptoms;
  const seizure = await dana.create('seizure-logs', { residentId, duration: '00:30', symptoms: [first, second] });
  const change = (client: typeof dana, changed: (string | undefined)[]) =>
    client.patch('seizure-logs', seizure.id, { symptoms: changed }, { $was: { symptoms: [first, second] } });
  // One adds the third symptom and the other removes the second, both starting from the first two.
  // That leaves the first and the third.
  await change(amara, [first, second, third]);
  await change(dana, [first]);
  const { data } = await dana.find('seizure-log-symptoms', { seizureLogId: seizure.id });
  assert.deepEqual(data.map(({ symptomId }: any) => symptomId).sort(), [first, third].sort());
});

test('two people who add recipients to an alert both reach theirs, also after its rules were reordered', async () => {
  const { admin, people } = all;
  const code = 'notification.medication.missedMedicationAlert';
  // Without an id, the `code` in the query selects the setting, and the answer is a list.
  const save = async (rules: object[], was: object[]) => {
    const $was = { jsonValue: { rules: was } };
    const [setting] = await admin.patch('facility-settings', null, { jsonValue: { rules } }, { code, $was });
    return setting.jsonValue;
  };
  const [dana, amara] = [people['dana'], people['amara']].map((id) => ({ id, type: 'user' }));
  const [soon, late] = [30, 60].map((minutes) => ({ id: randomUUID(), minutes, recipients: [] as object[] }));
  const before = (await admin.find('facility-settings', { code })).data[0].jsonValue;
  // Replaces whatever rules were there, for a known start: 30 minutes, then 60.
  await save([soon!, late!], before.rules);
  // Puts the later rule first and adds one recipient to the other rule.
  await save([late!, { ...soon!, recipients: [dana!] }], [soon!, late!]);
  // Still in the old order, which isn't a change compared with its own `$was`. So the new order
  // stays, and the rules are matched by id, not by position.
  const { rules, ...rest } = await save([{ ...soon!, recipients: [amara!] }, late!], [soon!, late!]);
  assert.deepEqual(rules, [late, { ...soon, recipients: [dana, amara] }]);
  assert.deepEqual(
    Object.keys(rest),
    Object.keys(before).filter((name) => name !== 'rules'),
    'the rest stays',
  );
});

/** A rule for a dose that depends on the blood pressure. */
const rule = (id: string | undefined, operator: string, limit: number, value?: string) => ({
  ...(id && { id }),
  conditions: [{ field: 'systolic', operator, value: limit }],
  action: value ? { type: 'give', doseTypeId: 'value', dose: { value } } : { type: 'hold' },
});

test('two people correct one prescription: both changes count, and a dose that both have changed is refused', async () => {
  const { admin, amara, residentId } = all;
  const schedule = (time: string, value: string) => ({
    dtstart: new Date().toISOString(),
    frequencyTypeId: 'daily',
    times: [{ time }],
    doseTypeId: 'value',
    doseMeasurementId: 'mg',
    dose: { value },
  });
  // `bp(100, '25')` gives 25 mg if the systolic pressure is below 100. The rule keeps the id `0`,
  // so that versions of it can be compared.
  const bp = (limit: number, value: string) => ({ type: 'bp', rules: [rule('0', '<', limit, value)] });
  const fields = { genericName: 'Example', strength: '25', measurementId: 'mg', instructions: 'One a day' };
  const { id } = await admin.create('medications', {
    residentId,
    ...fields,
    schedules: [{ ...schedule('08:00', ''), doseTypeId: 'log', dose: bp(100, '25') }],
  });
  const $eager = { schedules: true };
  const { schedules } = await admin.get('medications', id, { $eager });
  // Takes the schedule as the server returns it, with the fields that a form sends, as the common
  // start of the edits below.
  const [morning] = only(schedules, 'id', ...Object.keys(schedule('', '')));
  const edit = (client: typeof admin, changes: object, was: object, action = 'editMedication') =>
    client.patch('medications', id, changes, { $was: was, $actions: [{ [action]: true }], $eager });

  const evening = { id: randomUUID(), ...schedule('21:00', '25') };
  const limited = { ...morning!, dose: bp(110, '25') };
  // Raises the limit from 100 to 110 and adds a dose in the evening.
  await edit(amara, { schedules: [limited, evening] }, { schedules: [morning] });
  // Made from the old version, this changes 25 to 12.5 and knows only the limit of 100. Merged
  // field by field, it would give 12.5 mg below 110.
  const lowered = { ...morning!, dose: bp(100, '12.5') };
  const unseen = edit(admin, { schedules: [lowered] }, { schedules: [morning] });
  await assert.rejects(unseen, { code: 409 }, 'nobody meant 12.5 mg below 110');
  // The same correction passes once it starts from the limit of 110. The evening dose isn't in
  // this `$was`, so it stays.
  const corrected = { instructions: 'One every morning', schedules: [{ ...morning!, dose: bp(110, '12.5') }] };
  const saved = await edit(admin, corrected, { instructions: 'One a day', schedules: [limited] });
  const dosesOf = (medication: any) => medication.schedules.map(({ dose }: any) => dose);
  assert.deepEqual([saved.instructions, ...dosesOf(saved)], ['One every morning', bp(110, '12.5'), { value: '25' }]);

  // Changes 25 to 50, where by now it says 12.5. The error has to bring the current record with
  // both schedules, so that the client can show it.
  const rival = { schedules: [{ ...morning!, dose: bp(100, '50') }] };
  await assert.rejects(edit(amara, rival, { schedules: [morning] }), ({ code, message, data }: any) => {
    assert.deepEqual([code, data.outdated[0].schedules.length], [409, 2]);
    return /changed this at/.test(message);
  });
  // The amount is as this sender saw it, and only the unit changes. An amount and its unit have to
  // be judged together, like the two fields of the strength below.
  const inDrops = { schedules: [{ ...morning!, doseMeasurementId: 'ml' }] };
  await assert.rejects(edit(amara, inDrops, { schedules: [morning] }), { code: 409 }, '12.5 mg are not 12.5 mL');

  const strong = { strength: '25', measurementId: 'mg' };
  await edit(admin, { strength: '50' }, strong);
  await assert.rejects(edit(amara, { measurementId: 'mcg' }, strong), { code: 409 }, 'nobody meant 50 mcg');
  // Back to 25, so that the strength matches `fields` again for the new version at the end.
  await edit(admin, { strength: '25' }, { ...strong, strength: '50' });
  // The same for values that were empty: one person enters a number, another a unit.
  const most = { maxDose: null, doseMeasurementId: null };
  await edit(admin, { maxDose: '40' }, most);
  await assert.rejects(edit(amara, { doseMeasurementId: 'mg' }, most), { code: 409 }, 'nobody limited it to 40 mg');

  // A function, because each call needs a new id: the two doses at noon are separate rows, and
  // merging by id would keep both, which doubles the dose.
  const midday = () => ({ schedules: [morning, { id: randomUUID(), ...schedule('12:00', '25') }] });
  await edit(admin, midday(), { schedules: [morning] });
  await assert.rejects(edit(amara, midday(), { schedules: [morning] }), { code: 409 }, 'both mean one dose at noon');

  // a new version of what was there before these corrections has them, too
  const renewed = { ...fields, schedules: [{ ...morning!, dtstart: new Date(Date.now() + 3_600_000).toISOString() }] };
  // The request changes only the start of the morning dose. The new version still needs the
  // corrected instructions and the doses at noon and in the evening, which its sender hadn't seen.
  const next = await edit(amara, renewed, { ...fields, schedules: [morning] }, 'updateMedication');
  assert.deepEqual([next.version, next.instructions, next.schedules.length], [2, 'One every morning', 3]);
});

test('of the rules for one dose, both the replaced and the corrected one count, also if they were stored without ids', async () => {
  const { admin, amara, residentId } = all;
  const dosing = (...rules: object[]) => ({ isPrn: true, doseTypeId: 'log', dose: { type: 'bp', rules } });
  // Stored without ids, while the edits below call the same rules `0` and `1`, after their
  // positions. The server has to match them nevertheless.
  const stored = dosing(rule(undefined, '<', 100), rule(undefined, '>=', 100, '25'));
  const drug = { residentId, genericName: 'Example', strength: '25', measurementId: 'mg', doseMeasurementId: 'mg' };
  const { id } = await admin.create('medications', { ...drug, ...stored, schedules: [] });
  const [hold, give, anew] = [rule('0', '<', 100), rule('1', '>=', 100, '25'), rule(randomUUID(), '<', 90, '25')];
  const edit = (client: typeof admin, ...rules: object[]) => {
    const $was = { dose: dosing(hold, give).dose };
    return client.patch(
      'medications',
      id,
      { dose: dosing(...rules).dose },
      { $was, $actions: [{ editMedication: true }] },
    );
  };
  const lowered = rule('1', '>=', 100, '12.5');
  // Lowers the dose from 100 upwards to 12.5.
  await edit(admin, hold, lowered);
  // Replaces the first rule by one with a new id and sends the second as it was before, at 25. The
  // new rule takes the first place, and the second keeps 12.5.
  assert.deepEqual((await edit(amara, anew, give)).dose.rules, [anew, lowered]);
});

test('the amounts of one dose are never mixed: who corrects them second sees what the first one has corrected', async () => {
  const { admin, residentId } = all;
  const drug = {
    genericName: 'Example',
    formId: 'tablet',
    strength: '25',
    measurementId: 'mg',
    doseMeasurementId: 'mg',
  };
  const dosing = { isPrn: true, doseTypeId: 'range', dose: { min: '25', max: '100' }, schedules: [] };
  const { id: medicationId } = await admin.create('medications', { residentId, ...drug, ...dosing });
  const tablets = (amount: string) => ({ amount, amountTypeId: 'qty', strength: '25 mg' });
  const $eager = { amounts: true };
  const dose = await admin.create(
    'prns',
    { residentId, medicationId, reason: 'Pain', amounts: [tablets('1')] },
    { $eager },
  );
  const amounts = only(dose.amounts, 'id', 'amount', 'amountTypeId', 'strength');
  // Unless told otherwise, `was` is the first version, with a single row of one tablet.
  const correct = (changed: object[], was = amounts) =>
    admin.patch('prns', dose.id, { amounts: changed }, { $was: { amounts: was }, $eager });

  const second = { id: randomUUID(), ...tablets('1') };
  // One person corrects the dose to two tablets by adding a row.
  await correct([...amounts, second]);
  // Another means the same, but raises the first row to 2. Merging the rows, as with phones, would
  // record 2 + 1 = 3 tablets.
  await assert.rejects(correct([{ ...amounts[0]!, amount: '2' }]), { code: 409 }, 'two tablets, not three');
  // Having seen both rows, the sender can leave the second one out, which now does remove it.
  const saved = await correct([{ ...amounts[0]!, amount: '2' }], [...amounts, second]);
  assert.deepEqual(
    saved.amounts.map(({ amount }: any) => amount),
    ['2'],
  );
});
