/*
 * Opens the status form with a frozen clock and checks how the start of a hold reacts to typed
 * dates and times. The first two cases take one form through several entries, so later
 * expectations depend on the entries before them. The last one checks the message for a start that
 * isn't before the end. Expected times are facility times, seven hours behind the UTC moments:
 * 22:45Z reads as 15:45.
 */
import { Medication } from '../../../data/entities/records';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmMedicationStatusFormComponent from './status.form';

const medication = {
  id: 'm1',
  batchId: 'b1',
  residentId: 'r1',
  statusId: 'active',
  genericName: 'Warfarin',
} as Medication;

describe('a hold', () => {
  beforeEach(() => {
    // Just `Date` is faked, so real timers still run while the form is awaited.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2024-03-12T22:45:00Z') });
    startForms().facility.set({ state: 'US-FL' });
  });
  afterEach(() => vi.useRealTimers());

  it('of a later day includes its first dose, unless somebody enters a time', async () => {
    const screen = await FormScreen.open(VrmMedicationStatusFormComponent, { medication, status: 'hold' });
    const begins = () => `${screen.field('Hold Date').value} ${screen.field('Hold Time').value}`;
    expect(begins()).toBe('2024-03-12 15:45');
    await screen.type('Hold Date', ''); // half typed
    await screen.type('Hold Date', '2024-03-14');
    expect(begins()).toBe('2024-03-14 00:00');
    await screen.type('Hold Date', '2024-03-12');
    expect(begins()).toBe('2024-03-12 15:45');
    await screen.type('Hold Time', '18:00');
    await screen.type('Hold Date', '2024-03-14');
    expect(begins()).toBe('2024-03-14 18:00');
    // 15:45 is also the time of opening, but the day stays the same here, so the typed time is
    // kept instead of becoming midnight.
    await screen.type('Hold Time', '15:45');
    expect(begins()).toBe('2024-03-14 15:45');
  });

  it('that began by mistake includes the whole day that it is moved to', async () => {
    const held = {
      ...medication,
      statusId: 'hold',
      heldAt: '2024-03-12T16:20:00.000Z',
      changeReason: 'Surgery',
    } as const;
    const screen = await FormScreen.open(VrmMedicationStatusFormComponent, { medication: held, status: 'hold' });
    const begins = () => `${screen.field('Hold Date').value} ${screen.field('Hold Time').value}`;
    expect(begins()).toBe('2024-03-12 09:20');
    await screen.type('Hold Date', '2024-03-14');
    expect(begins()).toBe('2024-03-14 00:00');
    // Going back restores 09:20, the start of the hold, and not 15:45, when the form was opened.
    await screen.type('Hold Date', '2024-03-12');
    expect(begins()).toBe('2024-03-12 09:20');
  });

  it('has to begin before its end, which another form changes', async () => {
    const planned = {
      ...medication,
      heldAt: '2024-03-14T07:00:00.000Z',
      holdTill: '2024-03-15T07:00:00.000Z',
    } as const;
    const screen = await FormScreen.open(VrmMedicationStatusFormComponent, { medication: planned, status: 'hold' });
    // Midnight of Mar 15 is exactly the stored end, 07:00Z, so an equal start is refused too.
    await screen.type('Hold Date', '2024-03-15');
    expect(screen.text('form')).toContain('The hold has to end after it starts');
    expect(screen.text('form')).toContain('The hold ends on Mar 15, 2024');
  });
});
