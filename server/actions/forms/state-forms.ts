import { stateForms } from '../../../src/features/state-forms/forms/index.ts';
import type { Surroundings } from '../../../src/features/state-forms/forms/shared-fields.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import { formOf } from '../documents/versions.ts';

const forms = Object.fromEntries(
  await Promise.all(Object.entries(stateForms).map(async ([useFor, load]) => [useFor, await load()] as const)),
);
/** On paper, nobody fills in or sends anything. */
const reader: Surroundings = {
  me: null,
  mayRecordForOthers: false,
  mayShareWithAgencies: false,
  maySeeNumbers: false,
  facilityType: null,
  facilityState: null,
  deathReportAddress: null,
};

/** The fields and texts of a document's form; `undefined` if it has none. */
export function formItems(call: Call, document: Records['documents']) {
  const form = forms[formOf(call, document)?.useFor ?? ''];
  if (!form) return undefined;
  const { type, state } = call.get('facilities', document.facilityId);
  return form({ ...reader, facilityType: type, facilityState: state });
}
