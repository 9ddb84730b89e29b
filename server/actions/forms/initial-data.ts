import { fullAddress } from '../../../src/core/helpers/full-address.ts';
import { isSame } from '../../../src/core/helpers/merged.ts';
import { withoutFacts } from '../../../src/features/state-forms/answers.ts';
import { isField } from '../../../src/ui/forms/fields.ts';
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
