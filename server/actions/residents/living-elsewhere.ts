import { fullName } from '../../../src/core/helpers/person-names.ts';
import type { Resident } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { nextOnes } from '../medications/as-needed.ts';

/** Where the medications of somebody who has moved away are due now. They may have moved on, or come back. */
function livingElsewhere(call: Call, residentId: string): { resident: Resident; there: Call }[] {
  const moved = call.list('medications', { residentId }).flatMap((medication) => nextOnes(call, medication));
  return [...Map.groupBy(moved, ({ next }) => next.residentId)].flatMap(([id, [first]]) => {
    const { there } = first!;
    const [resident] = there.list('residents', { id });
    return resident?.statusId === 'active' ? [{ resident, there }] : livingElsewhere(there, id);
  });
}

/** Whoever is active in two facilities gets each dose twice, and the older prescriptions here may have changed since. */
export function askIfLivingElsewhere(call: Call, residentId: string) {
  for (const { resident, there } of livingElsewhere(call, residentId)) {
    if (resident.facilityId === call.session.facilityId) continue; // asked about as the same person
    const { name, displayName } = there.get('facilities', resident.facilityId!);
    askFirst(
      call,
      `${fullName(resident)} still lives at ${displayName || name}, and is due for medications there.`,
      'If they are back, move them from there instead: their prescriptions and packages come along. If the move was a ' +
        'mistake, record this and discharge them there. Then mark their packages as empty there, and as not empty here.',
    );
  }
}
