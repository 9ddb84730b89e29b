/*
 * Holds the sections of a facesheet by id, each with a function that turns the report context into
 * blocks. Some sections only read the resident's record; the others request their rows when they
 * are drawn, most of them through `listed`, which takes the key, the columns and the query. Small
 * helpers build the cells that several sections share. Missing values are left out or replaced by
 * a dash, so a section keeps its shape when little is known.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import type {
  Address,
  Allergy,
  Diagnosis,
  Diet,
  MedicalHistory,
  MedicalProfessional,
  Pharmacy,
  PhoneDetails,
  ResidentContact,
  ResidentDiet,
  ResidentGroup,
  ResidentGroupMember,
  ResidentInsurance,
  ResidentMedicalProfessional,
} from '../../../data/entities/records';
import { getAmbulatoryStatus } from '../../../store/residents/resident-facts';
import { byUrgency } from '../../../core/helpers/contact-order';
import { fullName } from '../../../core/helpers/person-names';
import { textFormatters } from '../../../ui/pipes/formatters';
import { Block, Column, fact, facts, heading, table } from './blocks';
import { ifPermitted, NOT_PERMITTED, ReportContext } from './report-context';

const { fullAddress, phoneNumber, yesOrNo } = textFormatters;
/**
 * Only a real true or false is answered. Null becomes an empty text, which `fact` prints as "-",
 * so that a question nobody answered doesn't read as a no.
 */
const answer = (value: unknown) => (typeof value === 'boolean' ? yesOrNo(value) : '');

/**
 * Drawing is put off until `draw` is called, so a section that isn't wanted costs no request.
 */
export interface FacesheetSection {
  draw: (context: ReportContext) => Promise<Block[]>;
  /** Shares its row with the next one. */
  isHalf?: boolean;
}

/**
 * Takes `false` as well, so that callers can write `condition && 'Text'` for a line.
 */
const byLines = (...lines: (string | null | undefined | false)[]) => lines.filter(Boolean).join('\n');

/**
 * A number that the formatter returns nothing for is printed as it was entered. The type follows
 * in brackets if it has a name. The default covers records without `phones`, but not null.
 */
function contactInfo({ phones = [], email }: { phones?: readonly PhoneDetails[]; email: string | null }) {
  const numbers = phones.map(({ number, type }) => {
    const name = lookupValue('phoneTypes', type);
    return `${phoneNumber(number) || number}${name ? ` (${name})` : ''}`;
  });
  return byLines(...numbers, email) || 'No contact information available';
}
const addressOf = (one: Address) =>
  byLines(one.address1, one.address2, fullAddress(one, ['city', 'state', 'postalCode']));

/**
 * Lines without a text vanish together with their line break, so the name never has a gap below
 * it.
 */
const person = (who: string, ...more: (string | null | undefined)[]): Block => ({
  text: [{ text: who || '-', bold: true }, ...more.flatMap((line) => (line ? `\n${line}` : []))],
});

/**
 * One contact can have several roles, each on a line of its own; without any, the cell stays
 * empty.
 */
const rolesOf = (one: ResidentContact) =>
  byLines(
    one.isPrimary && 'Primary',
    one.isPowerOfAttorney && 'POA',
    one.isConservator && 'Conservator',
    one.isEmergency && 'Emergency',
  );

/**
 * A function, because the title differs and the type of the row is taken from the table that the
 * column stands in.
 */
const name = <Row extends { name: string }>(title: string): Column<Row> => [
  title,
  (one) => ({ text: one.name, bold: true }),
];
/**
 * Asks of a row only that it has `notes`, and so fits the tables of allergies, diagnoses, medical
 * history and diets alike.
 */
const notes: Column<{ notes: string | null }> = ['Notes', (one) => one.notes];

/** Records of the resident, in a table. */
const listed =
  <Row extends object>(
    key: Parameters<ReportContext['own']>[0],
    caption: string,
    columns: Column<Row>[],
    query: object,
    order: (a: Row, b: Row) => number = () => 0,
  ) =>
  async (context: ReportContext) => [table(caption, columns, (await context.own<Row>(key, query)).toSorted(order))];

/**
 * Must stand above the sections: `listed` is called with it while the module loads, not when a
 * section is drawn.
 */
const byName = { $sort: { name: 1 } };

/** By the ids of `template/report-configs.ts`. */
export const FACESHEET_SECTIONS: Readonly<Record<string, FacesheetSection>> = {
  bio: {
    draw: async ({ resident }) => [
      heading('Biography'),
      fact('Religion', resident.religion),
      fact(`About ${resident.firstName}`, resident.biography),
    ],
    isHalf: true,
  },
  capabilities: {
    // Four facts, two in a row, make two rows. The long question stands outside of them and gets
    // the whole width of the section.
    draw: async ({ resident }) => [
      heading('Capabilities'),
      facts(2, [
        fact('Continence Status', lookupValue('continenceStatuses', resident.continenceStatus)),
        fact('Ambulatory Status', getAmbulatoryStatus(resident).ambulatoryStatus),
        fact('Mobility', lookupValue('mobilityStatuses', resident.mobilityStatus)),
        fact('Is Verbal', answer(resident.isVerbal)),
      ]),
      fact(
        'Can respond to a sensory signal or oral instruction during a fire?',
        answer(resident.canFollowInstructions),
      ),
    ],
    isHalf: true,
  },
  medicalServices: { draw: medicalServices },
  insuranceInfo: {
    draw: listed<ResidentInsurance>(
      'residentInsurances',
      'Insurance Information',
      [
        name('Insurance'),
        ['Member Id', ({ memberId }) => memberId],
        ['Group #', ({ groupNumber }) => groupNumber],
        ['Phone Number', (one) => phoneNumber(one.phoneNumber) || one.phoneNumber],
      ],
      byName,
    ),
    isHalf: true,
  },
  groups: {
    // `listed` doesn't fit here, because the rows to print are the groups inside the memberships,
    // not the memberships themselves.
    draw: async (context) => {
      const members = await context.own<ResidentGroupMember & { residentGroup: ResidentGroup | null }>(
        'residentGroupMembers',
        { $eager: { residentGroup: true } },
      );
      // A membership whose group is null is dropped, since `flatMap` adds nothing for an empty
      // list.
      const groups = members.flatMap(({ residentGroup }) => residentGroup ?? []);
      const description: Column<ResidentGroup> = ['Description', (one) => one.description];
      return [table('Groups', [name('Group'), description], groups)];
    },
    isHalf: true,
  },
  allergies: {
    draw: listed<Allergy>(
      'allergies',
      'Allergies',
      [name('Allergy'), ['Severity', ({ levelId }) => lookupValue('allergyLevels', levelId)], notes],
      byName,
    ),
    isHalf: true,
  },
  diagnoses: {
    draw: listed<Diagnosis>(
      'diagnoses',
      'Diagnoses',
      [name('Diagnosis'), ['Severity', ({ levelId }) => lookupValue('diagnosisLevels', levelId)], notes],
      byName,
    ),
    isHalf: true,
  },
  medicalHistory: {
    draw: listed<MedicalHistory>(
      'medicalHistories',
      'Medical History',
      [
        ['Symptom', ({ symptom }) => ({ text: symptom, bold: true })],
        ['Category', ({ categoryId }) => lookupValue('medicalHistoryCategories', categoryId)],
        notes,
      ],
      { $sort: { symptom: 1 } },
    ),
    isHalf: true,
  },
  familyAndFriends: {
    draw: listed<ResidentContact & { phones: PhoneDetails[] }>(
      'residentContacts',
      'Family and Friends',
      [
        ['Name', (one) => person(fullName(one), lookupValue('residentContactRelationships', one.relationshipId))],
        ['Contact Info', contactInfo],
        ['Address', addressOf],
        ['', rolesOf],
      ],
      { $eager: { phones: true }, $sort: { firstName: 1 } },
      byUrgency,
    ),
  },
  medicalProfessionals: { draw: medicalProfessionals },
  diets: {
    draw: listed<ResidentDiet & { diet: Diet | null }>(
      'residentDiets',
      'Diets',
      [['Diet', ({ diet }) => ({ text: diet?.name ?? '-', bold: true })], notes],
      { $eager: { diet: true } },
    ),
  },
};

/**
 * Apart from the pharmacy, everything here is already in the resident's record. Only the pharmacy
 * is stored as an id and needs a request.
 */
async function medicalServices({ resident, source }: ReportContext): Promise<Block[]> {
  const id = resident.preferredPharmacyId;
  // Three outcomes must stay apart. Without an id there is no request, and the empty list prints
  // as "-"; so does an id that finds nothing. A result that isn't a list means that reading
  // pharmacies isn't permitted, and the cell says so instead of looking empty.
  const pharmacies = id ? await ifPermitted(source.find<Pharmacy>('pharmacies', { id })) : [];
  // Nine facts at four in a row give rows of 4, 4 and 1; `facts` fills up the last one, so the
  // columns stay aligned.
  return [
    heading('Medical Services'),
    facts(4, [
      fact('DNR/POLST', lookupValue('dnrStatuses', resident.dnrStatus)),
      fact('Preferred Hospital', resident.preferredHospital),
      fact('Preferred Pharmacy', pharmacies ? pharmacies[0]?.name : NOT_PERMITTED),
      fact('On Hospice', answer(resident.onHospice)),
      fact('Hospice Agency', resident.hospiceAgency),
      fact('On Home Health', answer(resident.onHomeHealth)),
      fact('Home Health Agency', resident.homeHealthAgency),
      fact('Mortuary', resident.mortuary),
      fact('Mortuary Phone', phoneNumber(resident.mortuaryPhone)),
    ]),
  ];
}

/**
 * The link between a resident and a professional. `isPrimary` belongs to the link, name and phones
 * to the professional, who can be null.
 */
type Professional = ResidentMedicalProfessional & {
  medicalProfessional: (MedicalProfessional & { phones: PhoneDetails[] }) | null;
};

/**
 * Turns each link into its professional with the `isPrimary` of the link, and drops links without
 * one. The flag is cleared for archived professionals, so they are sorted by name among those who
 * aren't primary. Sorting happens here because it needs both the flag and the full name, which
 * come from different records.
 */
async function medicalProfessionals(context: ReportContext): Promise<Block[]> {
  const links = await context.own<Professional>('residentMedicalProfessionals', {
    $eager: { medicalProfessional: { phones: true } },
  });
  // the primary one first, as on the screen, unless archived
  const known = links
    .flatMap(({ medicalProfessional: one, isPrimary }) =>
      one ? { ...one, isPrimary: isPrimary && !one.archivedAt } : [],
    )
    .sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary) || fullName(a).localeCompare(fullName(b)));
  // The last column shows one word at most: "Archived" goes before "Primary", and other
  // professionals get an empty cell.
  const columns: Column<(typeof known)[number]>[] = [
    ['Name', (one) => person(fullName(one), lookupValue('medicalProfessionalTypes', one.typeId), one.specialty)],
    ['Contact Info', contactInfo],
    ['Address', addressOf],
    ['', ({ isPrimary, archivedAt }) => (archivedAt ? 'Archived' : isPrimary ? 'Primary' : '')],
  ];
  return [table('Resident Medical Professionals', columns, known)];
}
