/*
 * Serves a built-in list of drugs from a text table. The table is parsed once, when the module
 * loads: each line becomes a group with a display name, one drug for each strength, and a short
 * list of strengths with their codes. Searches go through the groups, while a lookup by code goes
 * through the flat list made from them, so both return the same objects. Nothing is written after
 * loading.
 */
import type { Measurement } from '../../src/core/doses/reading.ts';
import { formatStrength } from '../../src/core/doses/texts.ts';
import { medicationForms } from '../../src/core/lookups/medications.ts';
import type { Area } from '../records/areas.ts';

/**
 * Common drugs for the demo: name, brand, form, route, measurement and strengths. `5/325` is a drug with two components.
 * With a measurement such as `mgml`, `160/5` means 160 mg in 5 mL.
 */
const list = `
  Acetaminophen | Tylenol | tablet | oral | mg | 325 500
  Acetaminophen | Tylenol | liquid | oral | mgml | 160/5
  Albuterol | Ventolin | inhaler | inhalation | mcgact | 90
  Albuterol | | nebulizer | inhalation | mgml | 2.5/3
  Alendronate | Fosamax | tablet | oral | mg | 10 35 70
  Allopurinol | Zyloprim | tablet | oral | mg | 100 300
  Alprazolam | Xanax | tablet | oral | mg | 0.25 0.5 1 2
  Amlodipine | Norvasc | tablet | oral | mg | 2.5 5 10
  Amoxicillin | Amoxil | capsule | oral | mg | 250 500
  Amoxicillin | Amoxil | suspension | oral | mgml | 250/5 400/5
  Apixaban | Eliquis | tablet | oral | mg | 2.5 5
  Aspirin | Bayer | tablet | oral | mg | 81 325
  Atenolol | Tenormin | tablet | oral | mg | 25 50 100
  Atorvastatin | Lipitor | tablet | oral | mg | 10 20 40 80
  Baclofen | Lioresal | tablet | oral | mg | 5 10 20
  Bisacodyl | Dulcolax | suppository | rectal | mg | 10
  Bisacodyl | Dulcolax | tablet | oral | mg | 5
  Carbidopa and Levodopa | Sinemet | tablet | oral | mg | 10/100 25/100 25/250
  Carvedilol | Coreg | tablet | oral | mg | 3.125 6.25 12.5 25
  Cephalexin | Keflex | capsule | oral | mg | 250 500
  Cetirizine | Zyrtec | tablet | oral | mg | 5 10
  Cholecalciferol | | softgel | oral | iu | 1000 2000 5000
  Ciprofloxacin | Cipro | tablet | oral | mg | 250 500 750
  Citalopram | Celexa | tablet | oral | mg | 10 20 40
  Clonazepam | Klonopin | tablet | oral | mg | 0.5 1 2
  Clopidogrel | Plavix | tablet | oral | mg | 75
  Digoxin | Lanoxin | tablet | oral | mcg | 125 250
  Docusate | Colace | capsule | oral | mg | 100 250
  Donepezil | Aricept | tablet | oral | mg | 5 10 23
  Duloxetine | Cymbalta | capsule | oral | mg | 20 30 60
  Escitalopram | Lexapro | tablet | oral | mg | 5 10 20
  Famotidine | Pepcid | tablet | oral | mg | 20 40
  Finasteride | Proscar | tablet | oral | mg | 5
  Fluticasone | Flonase | spray | nasal | mcgact | 50
  Furosemide | Lasix | tablet | oral | mg | 20 40 80
  Gabapentin | Neurontin | capsule | oral | mg | 100 300 400
  Gabapentin | Neurontin | tablet | oral | mg | 600 800
  Glipizide | Glucotrol | tablet | oral | mg | 5 10
  Guaifenesin | Robitussin | liquid | oral | mgml | 100/5
  Hydrochlorothiazide | | tablet | oral | mg | 12.5 25 50
  Hydrocodone and Acetaminophen | Norco | tablet | oral | mg | 5/325 7.5/325 10/325
  Hydrocortisone | Cortizone | cream | topical | pct | 0.5 1 2.5
  Ibuprofen | Advil | tablet | oral | mg | 200 400 600 800
  Insulin Glargine | Lantus | injection | subcutaneous | unitml | 100/1
  Insulin Lispro | Humalog | injection | subcutaneous | unitml | 100/1
  Lactulose | Enulose | solution | oral | gml | 10/15
  Latanoprost | Xalatan | eyedrops | ophthalmic | pct | 0.005
  Levothyroxine | Synthroid | tablet | oral | mcg | 25 50 75 88 100 112 125
  Lisinopril | Zestril | tablet | oral | mg | 2.5 5 10 20 40
  Loperamide | Imodium | capsule | oral | mg | 2
  Loratadine | Claritin | tablet | oral | mg | 10
  Lorazepam | Ativan | tablet | oral | mg | 0.5 1 2
  Losartan | Cozaar | tablet | oral | mg | 25 50 100
  Melatonin | | tablet | oral | mg | 3 5 10
  Memantine | Namenda | tablet | oral | mg | 5 10
  Metformin | Glucophage | tablet | oral | mg | 500 850 1000
  Metoprolol | Lopressor | tablet | oral | mg | 25 50 100
  Mirtazapine | Remeron | tablet | oral | mg | 7.5 15 30 45
  Montelukast | Singulair | tablet | oral | mg | 10
  Morphine | | solution | oral | mgml | 10/5 20/5 20/1
  Nystatin | | cream | topical | unitgram | 100000
  Omeprazole | Prilosec | capsule | oral | mg | 10 20 40
  Ondansetron | Zofran | tablet | oral | mg | 4 8
  Oxycodone | Roxicodone | tablet | oral | mg | 5 10 15
  Pantoprazole | Protonix | tablet | oral | mg | 20 40
  Polyethylene Glycol | Miralax | packet | oral | g | 17
  Potassium Chloride | Klor-Con | tablet | oral | meq | 10 20
  Prednisone | Deltasone | tablet | oral | mg | 5 10 20
  Quetiapine | Seroquel | tablet | oral | mg | 25 50 100
  Risperidone | Risperdal | tablet | oral | mg | 0.25 0.5 1 2
  Sennosides | Senokot | tablet | oral | mg | 8.6
  Sertraline | Zoloft | tablet | oral | mg | 25 50 100
  Simvastatin | Zocor | tablet | oral | mg | 10 20 40
  Tamsulosin | Flomax | capsule | oral | mg | 0.4
  Tramadol | Ultram | tablet | oral | mg | 50 100
  Trazodone | Desyrel | tablet | oral | mg | 50 100 150
  Warfarin | Coumadin | tablet | oral | mg | 1 2 2.5 3 4 5
  Zolpidem | Ambien | tablet | oral | mg | 5 10`;

/** Invented codes are marked as examples, so that nobody takes them for real ones. */
const groups = list
  .trim()
  .split('\n')
  .map((line, row) => {
    // Columns count by position, so a drug without a brand still needs its empty column, as in
    // `Albuterol | | nebulizer`. The brand is then an empty string: null in the record, and left
    // out of the display name.
    const [genericName = '', brand, formId, routeId, measurement = '', strengths = ''] = line
      .split('|')
      .map((text) => text.trim());
    // A form that `medicationForms` doesn't know fails here while the module loads, not later in a
    // search.
    const form = medicationForms[formId as keyof typeof medicationForms].name.toLowerCase();
    // a name for searching and storing has plain spaces
    const shown = strengths.split(' ').map((strength) =>
      formatStrength(strength, measurement as Measurement)
        .replaceAll('\u200b', '')
        .normalize('NFKC'),
    );
    // `shown` comes from the same split, so the same index means the same strength. Strengths need
    // exactly one space between them, as two would make an empty one. Codes follow the position:
    // the first line gives `example-101-1` for 325 and `example-101-2` for 500, the second line
    // `example-102-1`. A line inserted in the middle therefore shifts the codes of all lines below
    // it, while one added at the end changes none. `strength` keeps the notation of the table,
    // such as `5/325`, and `rxNormName` has the readable text.
    const drugs = strengths.split(' ').map((strength, index) => ({
      rxcui: `example-${101 + row}-${index + 1}`,
      ndc11: `example-ndc-${101 + row}-${index + 1}`,
      rxNormName: `${genericName} ${shown[index]} ${form}`,
      genericName,
      brandName: brand || null,
      measurement,
      strength,
      form: { id: formId },
      route: { id: routeId },
    }));
    // The only text that a search looks at: generic name, brand in parentheses and form. Strengths
    // are not part of it, so a search with a number such as "325" finds nothing by strength.
    const displayName = `${genericName}${brand && ` (${brand})`} ${form}`;
    // Each readable strength comes with the code of its drug, so a choice from this list can be
    // looked up with `get`.
    return { displayName, drugs, strengths: drugs.map(({ rxcui }, index) => ({ strength: shown[index], rxcui })) };
  });
/**
 * In the order of the table, and within a line in the order of its strengths.
 */
export const drugs = groups.flatMap((group) => group.drugs);

export default {
  services: {
    drugs: {
      // Codes are compared as `ndc11` if `idType` is `ndc`, and as `rxcui` for any other value or
      // none. An unknown code gives null and no error.
      get: (_, { id, query: { idType } }) =>
        drugs.find((drug) => drug[idType === 'ndc' ? 'ndc11' : 'rxcui'] === id) ?? null,
      /** Every word has to match: "metf tab" finds metformin tablets. */
      find(_, { query: { search, group } }) {
        // An empty search becomes one empty word, which is part of every name, so it returns the
        // whole list. Spaces at the ends add such empty words too and change nothing.
        const words = String(search).toLowerCase().split(/\s+/);
        // Words may be in any order and anywhere in the name, also in the brand: "tylenol" finds
        // both the tablet and the liquid.
        const found = groups.filter(({ displayName }) =>
          words.every((word) => displayName.toLowerCase().includes(word)),
        );
        // The same matches in two shapes. "norco" gives three full drugs without `group`, and with
        // it one entry that lists three strengths.
        if (!group) return found.flatMap((one) => one.drugs);
        return found.map(({ displayName, strengths }) => ({ displayName, strengths }));
      },
    },
  },
} satisfies Area;
