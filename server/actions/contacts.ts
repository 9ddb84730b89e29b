/*
 * Merges duplicate pharmacies or professionals into one record and handles a few actions on
 * contacts. A description of the kind tells the shared merge which fields refer to such a record
 * and where its phones are. The merge first collects missing values, then thins out phones and
 * resident links, then redirects all references, and removes the duplicates last. This order
 * matters, since the early steps find the duplicates' records by their old ids.
 */
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { fieldsOf, unstamped, type Entry, type Fields } from '../records/relations.ts';
import { keys } from '../records/table.ts';
import { correctSigner } from './documents/signers.ts';

interface Kind {
  key: 'pharmacies' | 'medicalProfessionals';
  /** Fields of other records that refer to it. */
  links: string[];
  /**
   * Phones are found through the first entry of `links`, so that entry has to be the field by
   * which a phone names its owner.
   */
  phones: 'pharmacyPhones' | 'medicalProfessionalPhones';
}
const pharmacies: Kind = { key: 'pharmacies', links: ['pharmacyId', 'preferredPharmacyId'], phones: 'pharmacyPhones' };
const professionals: Kind = {
  key: 'medicalProfessionals',
  links: ['medicalProfessionalId'],
  phones: 'medicalProfessionalPhones',
};

/**
 * False counts as empty, so a duplicate's true wins over it. Zero does not.
 */
const isEmpty = (value: unknown) => value === null || value === '' || value === false;

/** Merges duplicates into one record. Empty fields are filled from the others in their order. */
function merge(call: Call, { key, links, phones }: Kind, target: Entry, others: string[]) {
  const filled: Fields = {};
  // The target may be among the ids that were sent. It has to be left out, or it would be removed
  // along with the duplicates.
  const sourceIds = others.filter((id) => id !== target.id);
  const sources = sourceIds.map((id) => call.get(key, id));
  for (const source of sources)
    for (const [name, value] of Object.entries(unstamped(source)))
      if (name !== 'archivedAt' && isEmpty(target[name]) && isEmpty(filled[name] ?? null)) filled[name] = value;

  const own = links[0]!;
  // Grows as phones are kept. If the target has A and the duplicates have A, B and B, then A and
  // the second B are removed.
  const numbers = new Set(call.list(phones, { [own]: target.id }).map(({ number }) => number));
  for (const phone of call.list(phones, { [own]: { $in: sourceIds } }))
    if (numbers.has(phone.number)) call.remove(phones, phone.id);
    else numbers.add(phone.number);
  // residents who had several of them keep one link
  const byId = (medicalProfessionalId: string | { $in: string[] }) =>
    call.list('residentMedicalProfessionals', { medicalProfessionalId });
  const linked = new Map(byId(target.id).map(({ id, residentId }) => [residentId, id]));
  // The first link of a resident is kept, and one to the target comes before any other. Later ones
  // are removed but pass on that they were primary. A kept link may still name a duplicate until
  // the references are redirected below.
  for (const { id, residentId, isPrimary } of byId({ $in: sourceIds })) {
    const kept = linked.get(residentId);
    linked.set(residentId, kept ?? id);
    if (!kept) continue;
    call.remove('residentMedicalProfessionals', id);
    if (isPrimary) call.patch('residentMedicalProfessionals', kept, { isPrimary });
  }

  // Looks through the record types that have such a field, which includes the phones and links
  // that were kept. For pharmacies this runs twice, once for each of their two fields.
  for (const link of links)
    for (const other of keys.filter((one) => fieldsOf(one).has(link)))
      call.patchAll(other, { [link]: { $in: sourceIds } }, { [link]: target.id });
  // Comes after the references have moved, since a pharmacy that is still named elsewhere can't be
  // removed.
  for (const { id } of sources) call.remove(key, id);
  const merged = call.patch(key, target.id, filled);
  // Pharmacies have no first name and are passed over, and so is a professional who has no email
  // even after the merge.
  if (merged.email)
    for (const source of sources)
      if ('firstName' in source && 'firstName' in merged) correctSigner(call, source, merged);
}

export default {
  records: {
    pharmacies: {
      actions: {
        mergePharmacies: (call, target, { sourcePharmacyIds }: { sourcePharmacyIds: string[] }) =>
          merge(call, pharmacies, target, sourcePharmacyIds),
      },
    },
    medicalProfessionals: {
      permissions: { archive: 'facility.contacts.delete', archivedAt: 'facility.contacts.delete' },
      /** Links a new professional to the resident for whom they were entered. */
      body: {
        residentId(call, { id: medicalProfessionalId }, residentId) {
          // Without a resident, the professional is created unlinked.
          if (residentId) call.create('residentMedicalProfessionals', { residentId, medicalProfessionalId });
        },
      },
      actions: {
        mergeMedicalProfessionals: (call, target, payload: { sourceMedicalProfessionalIds: string[] }) =>
          merge(call, professionals, target, payload.sourceMedicalProfessionalIds),
        // Archiving again keeps the earlier time.
        archive: (call, { id, archivedAt }) =>
          void call.patch('medicalProfessionals', id, { archivedAt: archivedAt ?? new Date().toISOString() }),
      },
    },
  },
} satisfies Area;
