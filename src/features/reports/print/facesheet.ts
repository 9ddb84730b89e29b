/*
 * Prints who a resident is and then the sections chosen in the configuration. Each chosen section
 * starts drawing at once, side by side with the head, which looks up the facility and the latest
 * weight and then fetches the logo. The results keep the order of the configuration, however long
 * each takes. At the end, neighboring narrow sections are merged into rows and placed below the
 * head.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import type { FacilityRecord, WeightLog } from '../../../data/entities/records';
import { calculateAge } from '../../../store/residents/resident-facts';
import { lengthInFeet, textFormatters } from '../../../ui/pipes/formatters';
import { Block, fact, facts, line, portrait, together } from './blocks';
import { FACESHEET_SECTIONS, FacesheetSection } from './facesheet-sections';
import { ifPermitted, NOT_PERMITTED, permitted, Report, ReportContext } from './report-context';

/** Who the resident is, then the sections that the template turns on. */
export const facesheet: Report = async (context, config) => {
  // An id without an entry in FACESHEET_SECTIONS drops out here. The section's own fields are
  // spread into the result because paired needs isHalf next to the blocks.
  const sections = config.activeSubReports.flatMap(({ id, name }) => {
    const section = FACESHEET_SECTIONS[id];
    return section ? permitted(name, section.draw(context)).then((blocks) => ({ ...section, blocks })) : [];
  });
  const [head, drawn] = await Promise.all([basics(context), Promise.all(sections)]);
  return [head, ...paired(drawn)];
};

/** Two narrow sections in succession stand side by side. */
function paired(sections: readonly (FacesheetSection & { blocks: Block[] })[]): Block[] {
  const rows: Block[] = [];
  for (let index = 0; index < sections.length; index++) {
    const [one, next] = [sections[index]!, sections[index + 1]];
    // The last section has no next one, so it takes the full width even if it is narrow. Three
    // narrow sections in succession give one row of two and then a single one.
    if (!one.isHalf || !next?.isHalf) {
      rows.push(...one.blocks);
      continue;
    }
    rows.push({ columns: [{ stack: one.blocks }, { stack: next.blocks }], columnGap: 12 });
    // The partner is already in this row; without this second step it would be printed again.
    index++;
  }
  return rows;
}

/**
 * Only a missing log or weight gives null; a weight of 0 is still printed, with its unit.
 */
const weightText = (log?: WeightLog) => (log?.weight == null ? null : `${log.weight} ${log.weightUnitId}`);

async function basics(context: ReportContext): Promise<Block> {
  const { day, at, ft, picture, resident, source } = context;
  // Without permission weights is undefined, while a resident who was never weighed has an empty
  // list. The Weight fact below relies on that difference to tell "not permitted" from "no value".
  const [[facility], weights] = await Promise.all([
    context.find<FacilityRecord>('facilities', { id: resident.facilityId }),
    // the latest measurement, whenever it was entered
    ifPermitted(context.own<WeightLog>('weightLogs', { $sort: { recordAt: -1 }, $limit: 1 })),
  ]);
  // This has to wait for the facility, whose record names the logo file.
  const logo = await source.picture(facility?.logoFileId);
  const age = calculateAge(resident, ft);
  const status = lookupValue('residentStatuses', resident.statusId);
  const left = [
    {
      columns: [
        ...(picture ? [portrait(picture, 64)] : []),
        {
          stack: [
            { text: textFormatters.fullName(resident, 'full'), bold: true, fontSize: 14 },
            { text: status, bold: true, color: resident.statusId === 'active' ? '#1b6e3c' : '#b3261e' },
            `DOB: ${resident.birthDate ? `${day(resident.birthDate)} (${age} years old)` : '-'}`,
            // the server sends the number only to users who may see it
            `SSN: ${'ssn' in resident ? resident.ssn || 'N/A' : '***-**-****'}`,
            `Gender: ${lookupValue('genders', resident.genderId) ?? ''}`,
          ],
        },
      ],
      columnGap: 8,
    },
    facts(3, [
      fact('Height', lengthInFeet(resident.height, resident.heightUnitId ?? 'in')),
      fact('Weight', weights ? weightText(weights[0]) : NOT_PERMITTED),
      fact('Primary Language', resident.primaryLanguage),
    ]),
  ];
  // The facility may not have been found, so its name and license number have fallbacks. Discharge
  // and death dates appear only where they apply, and a deceased resident without a date is marked
  // MISSING.
  const right = [
    {
      columns: [
        {
          stack: [
            { text: facility?.name ?? '', bold: true, fontSize: 14 },
            textFormatters.fullAddress(facility ?? {}),
            `Lic #: ${facility?.facilityNumber || 'N/A'}`,
          ],
        },
        ...(logo
          ? [{ ...(logo.includes('svg') ? portrait(logo) : { image: logo }), fit: [90, 50], width: 'auto' }]
          : []),
      ],
      columnGap: 8,
      margin: [0, 0, 0, 8],
    },
    facts(3, [
      fact('Room', resident.room?.identifier),
      fact('Admission Date', day(resident.admissionDate) || 'N/A'),
      ...(resident.dischargedAt ? [fact('Discharge Date', at(resident.dischargedAt, 'DATE_MED'))] : []),
      ...(resident.statusId === 'deceased'
        ? [fact('Death Date', at(resident.deceasedAt, 'DATE_MED') || 'MISSING')]
        : []),
    ]),
  ];
  return together({ columns: [{ stack: left }, { stack: right }], columnGap: 16, margin: [0, 0, 0, 4] }, line(1.5));
}
