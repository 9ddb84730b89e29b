import type { Area } from '../records/areas.ts';

/** Common drugs to choose from while trying the app: name, brand, form, route, unit and strengths. */
const list = `
  Acetaminophen | Tylenol | tablet | oral | mg | 325 500
  Albuterol | Ventolin | inhaler | inhalation | mcgact | 90
  Allopurinol | Zyloprim | tablet | oral | mg | 100 300
  Amlodipine | Norvasc | tablet | oral | mg | 2.5 5 10
  Atorvastatin | Lipitor | tablet | oral | mg | 10 20 40 80
  Docusate | Colace | capsule | oral | mg | 100 250
  Donepezil | Aricept | tablet | oral | mg | 5 10 23
  Furosemide | Lasix | tablet | oral | mg | 20 40 80
  Gabapentin | Neurontin | capsule | oral | mg | 100 300 400
  Hydrocortisone | Cortizone | cream | topical | pct | 1 2.5
  Ibuprofen | Advil | tablet | oral | mg | 200 400 600
  Latanoprost | Xalatan | eyedrops | ophthalmic | pct | 0.005
  Levothyroxine | Synthroid | tablet | oral | mcg | 25 50 75 100
  Lisinopril | Zestril | tablet | oral | mg | 2.5 5 10 20
  Lorazepam | Ativan | tablet | oral | mg | 0.5 1 2
  Metformin | Glucophage | tablet | oral | mg | 500 850 1000
  Metoprolol | Lopressor | tablet | oral | mg | 25 50 100
  Omeprazole | Prilosec | capsule | oral | mg | 10 20 40
  Oxycodone | Roxicodone | tablet | oral | mg | 5 10 15
  Sertraline | Zoloft | tablet | oral | mg | 25 50 100
  Warfarin | Coumadin | tablet | oral | mg | 1 2 2.5 5`;

const short: Record<string, string> = { pct: '%', mcgact: 'mcg/act' };
const groups = list
  .trim()
  .split('\n')
  .map((line, row) => {
    const [genericName = '', brandName = '', form = '', route = '', measurement = '', strengths = ''] = line
      .split('|')
      .map((text) => text.trim());
    const drugs = strengths.split(' ').map((strength, index) => {
      // made up: the real registers of drugs are not here
      const [rxcui, ndc11] = [String(990_000 + 10 * row + index), String(99_999_000_000 + 10 * row + index)];
      const rxNormName = `${genericName} ${strength} ${measurement} ${form}`;
      const names = { rxcui, ndc11, rxNormName, genericName, brandName };
      return { ...names, measurement, strength, form: { id: form }, route: { id: route } };
    });
    return { displayName: `${genericName} (${brandName}) ${form}`, drugs };
  });
const drugs = groups.flatMap((group) => group.drugs);

export default {
  services: {
    drugs: {
      get: (_, { id, query: { idType } }) =>
        drugs.find((drug) => drug[idType === 'ndc' ? 'ndc11' : 'rxcui'] === id) ?? null,
      /** Every word has to occur: "metf tab" finds the tablets of metformin. */
      find(_, { query: { search, group } }) {
        const words = String(search).toLowerCase().split(/\s+/);
        const found = groups.filter(({ displayName }) =>
          words.every((word) => displayName.toLowerCase().includes(word)),
        );
        if (!group) return found.flatMap((one) => one.drugs);
        return found.map(({ displayName, drugs }) => ({
          displayName,
          strengths: drugs.map(({ strength, measurement, rxcui }) => ({
            strength: `${strength} ${short[measurement] ?? measurement}`,
            rxcui,
          })),
        }));
      },
    },
  },
} satisfies Area;
