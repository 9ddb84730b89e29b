import { BadRequest } from '@feathersjs/errors';
import { aboveZero, emailAddress, strengthAboveZero, tenDigits, type Rule } from '../../src/ui/forms/rules.ts';
import type { Area, Special } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { labelOf } from '../records/names.ts';
import type { Entry } from '../records/relations.ts';
import type { Key, Records } from '../records/record-types.ts';
import { mayKeepAll } from '../session/session.ts';

type Rules<Type extends Key> = { readonly [Field in keyof Records[Type]]?: Rule<string> };
const email = { email: emailAddress };
const phone = { number: tenDigits };

/** Texts that have a form of their own. The rules are those of the app's fields. */
const written: { readonly [Type in Key]?: Rules<Type> } = {
  facilities: { licenseePhone: tenDigits },
  facilityPhones: phone,
  facilityUserPhones: phone,
  facilityUsers: email,
  medicalProfessionalPhones: phone,
  medicalProfessionals: email,
  // pharmacies write it in many ways: what can't be read counts as missing
  medicationInventoryItems: { strength: aboveZero },
  medications: { strength: strengthAboveZero },
  pharmacies: email,
  pharmacyPhones: phone,
  residentContactPhones: phone,
  residentContacts: email,
  residentInsurances: { phoneNumber: tenDigits },
  residents: { phone: tenDigits, mortuaryPhone: tenDigits },
};

/** What was stored under earlier rules stays, also in the next version of a prescription. */
const wellWritten = (key: Key, rules: Readonly<Record<string, Rule<string>>>): Special => ({
  rule(call: Call, before: Entry | null, after: Entry) {
    if (mayKeepAll(call.session)) return;
    const earlier = before ?? (after['parentId'] ? call.list(key, { id: after['parentId'] } as object)[0] : undefined);
    for (const [field, rule] of Object.entries(rules)) {
      const value = after[field];
      const isKept = value === (earlier as Entry | undefined)?.[field];
      const error = value && !isKept && rule(String(value), after);
      if (error) throw new BadRequest(`${labelOf(field)}: ${error}`, { key: field });
    }
  },
});

export default {
  records: Object.fromEntries(
    Object.entries(written).map(([key, rules]) => [
      key,
      wellWritten(key as Key, rules as Record<string, Rule<string>>),
    ]),
  ),
} satisfies Area;
