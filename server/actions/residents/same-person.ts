import { fullName, isSameName } from '../../../src/core/helpers/person-names.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { formatDateTime } from '../../../src/core/time/formats.ts';
import type { Resident } from '../../../src/data/entities/records.ts';
import { dayOf } from '../../../src/ui/pipes/formatters.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { isChanged } from '../../records/relations.ts';

const pronouns = { female: 'her', male: 'him' } as const;

/**
 * Two residents can have one name, and pharmacies misspell it. Whoever takes one for the other would change her birthday, or
 * enter her a second time, and both would be given her medications.
 */
export function askIfSamePerson(call: Call, before: Resident | null, after: Resident) {
  // whoever moves a resident knows who that is
  // somebody who came back may have got a second record
  const returns = before && before.statusId !== 'active' && after.statusId === 'active';
  if (call.session.isCopying || (before && !returns && !isChanged(before, after, 'birthDate'))) return;
  const ft = new FacilityTime(call.now().zoneName!);
  const born = ({ birthDate }: Resident) => (birthDate ? formatDateTime(dayOf(birthDate, ft), 'DATE') : '');
  const others = call.list('residents', { id: { $ne: after.id }, statusId: 'active', $eager: { room: true } });
  for (const other of others) {
    const isBornThen = !!born(after) && born(other) === born(after);
    if (!isSameName(other, after) && (returns || !isBornThen)) continue;
    const who = fullName(other) + (born(other) && `, born ${born(other)},`);
    const where = other.room ? `in room ${other.room.identifier}` : 'here';
    const whom = other.genderId ? pronouns[other.genderId] : 'them';
    askFirst(
      call,
      `${who} lives ${where}. Is this somebody else?`,
      returns
        ? 'If not, go back: this record is the older one, and medications would be due twice.'
        : `If a pharmacy's message is for ${whom}, go back, and tap "Change Resident".`,
    );
  }
}
