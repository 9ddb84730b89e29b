import { Conflict } from '@feathersjs/errors';
import { fullAddress } from '../../../src/core/helpers/full-address.ts';
import { counted } from '../../../src/core/helpers/plural.ts';
import { isSame } from '../../../src/core/helpers/merged.ts';
import { withoutFacts } from '../../../src/features/state-forms/answers.ts';
import { isField } from '../../../src/ui/forms/fields.ts';
import { evaluate, isEmpty, isVisible } from '../../../src/ui/forms/values.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import type { Fields } from '../../records/relations.ts';
import { aboutFacility, aboutResident } from './facts.ts';
import { formItems } from './state-forms.ts';

type Document = Records['documents'];

/** What the records say about the questions of a form. */
function currentFacts(call: Call, document: Document): Fields {
  const keys = (formItems(call, document) ?? []).flatMap((item) => (isField(item) ? item.key : []));
  const { facilityId, residentId } = document;
  const facts: Fields = { ...aboutFacility(call, facilityId), ...(residentId && aboutResident(call, residentId)) };
  // such a form has a line for each part of the address
  if (keys.includes('facility_city'))
    facts.facility_address = fullAddress(call.get('facilities', facilityId), ['address1', 'address2']);
  return Object.fromEntries(keys.filter((key) => key in facts).map((key) => [key, facts[key] ?? null]));
}

const factsOf = (call: Call, document: Document) => document.formFacts ?? currentFacts(call.asServer(), document);

/** What is known already: a form starts from it. After the first signature that is what was known then. */
export const initialData = (call: Call, document: Document): Fields =>
  Object.fromEntries(Object.entries(factsOf(call, document)).filter(([, value]) => value != null && value !== ''));

/** The answers to store: those that only repeat the records are left out, and so follow them until somebody signs. */
export function ownAnswers(call: Call, document: Document, answers: Fields): Fields {
  const facts = factsOf(call, document);
  return Object.fromEntries(
    Object.entries(answers).filter(([key, value]) => !(key in facts && isSame(value, facts[key]))),
  );
}

/** Refuses what can't be done with a half-filled form. One that was filled in on paper has no answers, or a scan. */
export function checkAnswered(caller: Call, document: Document) {
  const call = caller.asServer();
  const { fileId, formData, printedFileId } = document;
  if (!formData || fileId !== printedFileId) return;
  const answers = { ...initialData(call, document), ...formData };
  const missing = (formItems(call, document) ?? [])
    .filter(isField)
    .filter((field) => isVisible(field, answers) && evaluate(field.required, answers) && isEmpty(answers[field.key]));
  if (missing.length)
    throw new Conflict(`This form still needs ${counted(missing.length, 'answer')}. Fill it in first, then try again.`);
}

/** Somebody relies on the form from now on: it keeps what the records say today. */
export function settled(call: Call, document: Document): Partial<Document> {
  const items = formItems(call.asServer(), document);
  if (!items || document.formFacts) return {};
  const { formData } = document;
  return {
    formFacts: currentFacts(call.asServer(), document),
    formData: formData && withoutFacts(items, formData),
  };
}
