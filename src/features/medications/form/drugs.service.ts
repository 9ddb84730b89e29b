import { inject, Injectable } from '@angular/core';
import { LookupId } from '../../../core/lookups/lookups';
import { ServiceClient } from '../../../data/server/service';

/** A drug from the drug database. Any field may be missing. */
export interface Drug {
  rxcui?: string | null;
  ndc11?: string | null;
  rxNormName?: string | null;
  genericName?: string | null;
  brandName?: string | null;
  measurement?: LookupId<'measurements'> | null;
  strength?: string | null;
  form?: { id: LookupId<'medicationForms'> } | null;
  route?: { id: LookupId<'medicationRoutes'> } | null;
}

/** One drug name with all its strengths. */
export interface DrugGroup {
  displayName: string;
  strengths: { strength: string; rxcui: string }[];
}

/** The drug database of the server. */
@Injectable({ providedIn: 'root' })
export class DrugsService {
  private readonly drugs = inject(ServiceClient).service('drugs');

  /** `undefined` if there is no such drug. */
  getDrug(rxcui: string) {
    return this.drugs.get(rxcui, { query: { idType: 'rxcui' } }) as Promise<Drug | null>;
  }

  getDrugWithNdc(ndc: string) {
    return this.drugs.get(ndc, { query: { idType: 'ndc' } }) as Promise<Drug | null>;
  }

  findGrouped(search: string) {
    return this.drugs.find({ query: { search, group: true } }) as Promise<DrugGroup[]>;
  }
}

/**
 * Moves the most likely drug to the top: the shortest name that begins with the search text, or else contains it, or
 * else the shortest of all. For a search by digits the server's order stays.
 */
export function moveBestDrugMatchFirst(groups: readonly DrugGroup[], search: string): DrugGroup[] {
  const typed = search.toLowerCase();
  const found = groups.map((group) => {
    const at = group.displayName.toLowerCase().replace(/^\W+/, '').indexOf(typed);
    return { group, rank: at === 0 ? 0 : at > 0 ? 1 : 2 };
  });
  const isCode = /^\d+$/.test(typed) && found.some(({ rank }) => rank === 0);
  if (isCode || !found.length) return [...groups];
  const { group: best } = found.reduce((best, one) => {
    const shorter = one.group.displayName.length - best.group.displayName.length;
    return one.rank - best.rank < 0 || (one.rank === best.rank && shorter < 0) ? one : best;
  });
  return [best, ...groups.filter((group) => group !== best)];
}
