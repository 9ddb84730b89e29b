import type { DateTime } from 'luxon';
import type { StateConfig } from '../../../core/states/state-configs';
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { DateInput, FacilityTime } from '../../../core/time/facility-time';
import { DateFormat, formatDateTime } from '../../../core/time/formats';
import type { FacilityUser, Id, RecordTypes, Resident, Room } from '../../../data/entities/records';
import { fullName } from '../../../core/helpers/person-names';
import { dayOf } from '../../../ui/pipes/formatters';
import type { ResidentReportConfigVM } from '../template/resident-report-vm';
import { Block, headline, line, note, portrait, together } from './blocks';

export type Key = keyof RecordTypes;

/** Where a report gets its records: the app asks the server, the server its database. Both check permissions. */
export interface Source {
  /** All records that the query selects, not just a page of them. */
  find<Type>(key: Key, query: object): Promise<Type[]>;
  /** A stored picture as a data URL. */
  picture(fileId: Id | null | undefined): Promise<string | undefined>;
}

export type ResidentInRoom = Resident & { room?: Room | null };

interface Parts {
  source: Source;
  ft: FacilityTime;
  stateConfig: StateConfig;
  staff: readonly FacilityUser[];
  resident: ResidentInRoom;
  /** Whether the files behind the records follow the pages. */
  isWithFiles?: boolean;
}

/** Limits a report to some of its records, for the pages that print just what they show. */
export interface ReportFilters {
  carePlanItemId?: Id;
  missedCareTasksOnly?: boolean;
  behaviorIds?: readonly Id[];
}

/** What every report needs: whom it is about, where the records come from, and how dates and names read. */
export class ReportContext {
  readonly source: Source;
  readonly ft: FacilityTime;
  readonly stateConfig: StateConfig;
  readonly resident: ResidentInRoom;
  readonly isWithFiles: boolean;
  /** One moment for all reports, or a dose could be due in one of them and missed in the next. */
  readonly now: DateTime;
  readonly staff: ReadonlyMap<Id, FacilityUser>;
  /** The resident's, as a data URL, once it is loaded. */
  picture?: string;

  constructor({ source, ft, stateConfig, staff, resident, isWithFiles = false }: Parts) {
    this.source = source;
    this.ft = ft;
    this.stateConfig = stateConfig;
    this.resident = resident;
    this.isWithFiles = isWithFiles;
    this.now = ft.createDateTime();
    this.staff = new Map(staff.map((person) => [person.id, person]));
  }

  find<Type>(key: Key, query: object) {
    return this.source.find<Type>(key, query);
  }

  /** The resident's records. */
  own<Type>(key: Key, query: object = {}) {
    return this.find<Type>(key, { residentId: this.resident.id, ...query });
  }

  /** A calendar day, the same in every time zone: "Jun 3, 1941". */
  day = (day: DateInput | null | undefined) => (day ? formatDateTime(dayOf(day, this.ft), 'DATE_MED') : '');

  /** A moment, on the facility's clock: "Jan 5, 2026 at 9:30 PM". */
  at = (moment: DateInput | null | undefined, format: DateFormat = 'TIMESTAMP') =>
    moment ? formatDateTime(this.ft.convertDateTime(moment), format).replace(/ (?=[AP]M\b)/g, '\u00a0') : '';

  staffName = (staffId: Id | null | undefined) => fullName(this.staff.get(staffId ?? ''));

  /** Who did something, with the time and whoever has edited it below. */
  signed = (staffId: Id | null | undefined, moment?: string | null, editedBy?: Id | null) =>
    [this.staffName(staffId), this.at(moment), editedBy && `edited by ${this.staffName(editedBy)}`]
      .filter(Boolean)
      .join('\n');
}

/** A report requests its records and returns what to print. */
export type Report = (
  context: ReportContext,
  config: ResidentReportConfigVM,
  filters: ReportFilters,
) => Promise<Block[]>;

/** "Room 104, DOB: Aug 3, 1941": two residents can have one name. */
export const whoIs = ({ room, birthDate }: Pick<ResidentInRoom, 'room' | 'birthDate'>, ft: FacilityTime) =>
  [room && `Room ${room.identifier}`, birthDate && `DOB: ${formatDateTime(dayOf(birthDate, ft), 'DATE_MED')}`]
    .filter(Boolean)
    .join(', ');

/** Whose page it is, for the bottom of each: sheets of paper come apart. */
export const ownerOf = (resident: ResidentInRoom, ft: FacilityTime) =>
  [fullName(resident), whoIs(resident, ft)].filter(Boolean).join(', ');

/** Every report begins with whom it is about. */
export function reportHead(context: ReportContext, name: string, { dateRange }: ResidentReportConfigVM): Block[] {
  const { resident, picture, day } = context;
  const about = `DOB: ${day(resident.birthDate) || '-'} · Room: ${resident.room?.identifier ?? '-'}`;
  const lines = (first: string, second: string, alignment = 'left') => ({
    stack: [{ text: first, bold: true, fontSize: 13 }, second],
    alignment,
    margin: [0, 3, 0, 0],
  });
  const columns = [
    ...(picture ? [portrait(picture, 32)] : []),
    lines(fullName(resident), about),
    lines(name, dateRange ? rangeText(dateRange) : '', 'right'),
  ];
  const head = together({ columns, columnGap: 8, margin: [0, 8, 0, 4] }, line(0.75), {
    text: '',
    margin: [0, 0, 0, 4],
  });
  return [headline(head)];
}

/** Always with the year: paper is read years later. */
export const rangeText = ({ startDate, endDate }: DateRangeFilterValue) =>
  [startDate, endDate].map((date) => formatDateTime(date, 'EEE, MMM d, y')).join(' - ');

const isForbidden = (error: unknown) => (error as { className?: string } | null)?.className === 'forbidden';

/** For records that a report can do without: `undefined` if the user may not see them. */
export async function ifPermitted<Type>(records: Promise<Type>): Promise<Type | undefined> {
  try {
    return await records;
  } catch (error) {
    if (isForbidden(error)) return undefined;
    throw error;
  }
}

/** Printed in place of a value that exists but is withheld: a blank would say that there is none. */
export const NOT_PERMITTED = 'not permitted';

/** A part of a report for which the user may lack the permission. It is never left out without a word. */
export const permitted = async (name: string, blocks: Promise<Block[]>): Promise<Block[]> =>
  (await ifPermitted(blocks)) ?? [note(`${name}: you don't have permission to view these records`)];
