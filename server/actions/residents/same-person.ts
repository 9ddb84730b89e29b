import { fullName, isSameName } from '../../../src/core/helpers/person-names.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { formatDateTime } from '../../../src/core/time/formats.ts';
import type { Resident } from '../../../src/data/entities/records.ts';
import { dayOf } from '../../../src/ui/pipes/formatters.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { isChanged } from '../../records/relations.ts';

const pronouns = { female: 'her', male: 'him' } as const;

type Other = Resident & { room: { identifier: string } | null };

/** Asks about all who live there and may be the same person. Where name or birthday may be wrong, one of both is enough. */
function askAbout(call: Call, there: Call, resident: Resident, advice: (other: Other) => string, mayBeWrong = false) {
  const ft = new FacilityTime(there.now().zoneName!);
  const born = ({ birthDate }: Resident) => (birthDate ? formatDateTime(dayOf(birthDate, ft), 'DATE') : '');
  const { name, displayName } = there.get('facilities', there.session.facilityId);
  const others = there.list('residents', { id: { $ne: resident.id }, statusId: 'active', $eager: { room: true } });
  for (const other of others) {
    const isBornThen = !!born(resident) && born(other) === born(resident);
    const isSame = isSameName(other, resident);
    const isOther = !!born(resident) && !!born(other) && !isBornThen;
    if (mayBeWrong ? !isSame && !isBornThen : !isSame || isOther) continue;
    const who = fullName(other) + (born(other) && `, born ${born(other)},`);
    const here = other.room ? `in room ${other.room.identifier}` : 'here';
    const where = call === there ? here : `at ${displayName || name}`;
    askFirst(call, `${who} lives ${where}. Is this somebody else?`, advice(other));
  }
}

/**
 * Two residents can have one name, and pharmacies misspell it. Whoever takes one for the other would change her birthday, or
 * enter her a second time, and both would be given her medications.
 */
export function askIfSamePerson(call: Call, before: Resident | null, after: Resident) {
  if (call.session.isCopying) return; // asked about with the move
  if (before && before.statusId !== 'active' && after.statusId === 'active')
    return askAbout(
      call,
      call,
      after,
      () => 'If not, go back: this record is the older one, and medications would be due twice.',
    );
  if (before && !isChanged(before, after, 'birthDate')) return;
  const whomOf = ({ genderId }: Resident) => (genderId ? pronouns[genderId] : 'them');
  const advice = (other: Resident) =>
    `If a pharmacy's message is for ${whomOf(other)}, go back, and tap "Change Resident".`;
  askAbout(call, call, after, advice, true);
}

/** Colleagues may have entered somebody in the next facility before the move. */
export const askIfExpected = (call: Call, there: Call, resident: Resident) =>
  askAbout(
    call,
    there,
    resident,
    ({ firstName }) => `If not, go back, and discharge ${firstName} there first: medications would be due twice.`,
  );
