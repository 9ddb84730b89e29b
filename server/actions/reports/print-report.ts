/*
 * Turns a report name and the parameters of a request into the bytes of a PDF. The name picks a
 * setup, which points to one of the default report configs; that config is copied with the choices
 * of the request filled in, and the resident's sheet is built from it and printed. Records for the
 * sheet are read through a source that checks the user's rights first. Bad names, filters and
 * dates end in a BadRequest before the sheet is built.
 */
import { readFile } from 'node:fs/promises';
import { PDFDocument } from '@cantoo/pdf-lib';
import { BadRequest } from '@feathersjs/errors';
import { stateConfigOf } from '../../../src/core/states/state-configs.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { print, useFonts } from '../../../src/features/reports/print/paper.ts';
import { ReportContext, type ReportFilters, type Source } from '../../../src/features/reports/print/report-context.ts';
import { residentSheet } from '../../../src/features/reports/print/resident-sheet.ts';
import {
  defaultResidentReportConfigs,
  type ResidentReportConfig,
} from '../../../src/features/reports/template/report-configs.ts';
import { ResidentReportConfigVM } from '../../../src/features/reports/template/resident-report-vm.ts';
import type { Call } from '../../records/call.ts';
import { relation, type Fields } from '../../records/relations.ts';
import type { Key } from '../../records/record-types.ts';
import { typeface } from '../../records/typeface.ts';
import { checkRight } from '../../session/rights.ts';

// Runs once as the module loads, so the typeface is registered before a report can be printed.
useFonts(typeface);
/**
 * Top-level await: the first import of this module waits for the logo, and later reports reuse the
 * same bytes.
 */
const logo = await readFile(new URL('../../../src/assets/images/report-logo.png', import.meta.url));

/** How a template's report is set up for one of the ten PDF buttons. */
interface Setup {
  /**
   * Must match the id of a default report config. Two buttons can share one: both MAR reports use
   * mar and differ in showSimplified.
   */
  id: string;
  /**
   * Checkbox states by option id. A checkbox that isn't named here keeps the template's own state.
   */
  options?: Fields;
  /** Sections to print, by default all. */
  sections?: (id: string, params: Fields) => boolean;
  filters?: (params: Fields) => ReportFilters;
}

/**
 * From the id of a section in the events template to the type name that the page's filter uses.
 */
const eventKinds: Record<string, string> = {
  appointments: 'appointment',
  medicalEvents: 'medical-event',
  incidentReports: 'incident-report',
};
/** The filters of the events page, sent as JSON. */
function eventsFiltersOf({ eventsFilters }: Fields): { types?: string[]; medicalEventTypes?: string[] } {
  // No filter, an empty one and the JSON text null all end as an empty object, which means no
  // restriction.
  try {
    return (eventsFilters && JSON.parse(eventsFilters)) || {};
  } catch {
    throw new BadRequest('Invalid filters');
  }
}

const setups: Record<string, Setup> = {
  'resident-facesheet': { id: 'facesheet' },
  'manual-med-sheet': { id: 'manualMedSheet', options: { showSimplified: false } },
  'simplified-medication-list': { id: 'medicationList' },
  'mar-report': { id: 'mar', options: { showSimplified: false } },
  'simplified-mar-report': { id: 'mar', options: { showSimplified: true } },
  'centrally-stored-report': { id: 'centrallyStored' },
  'prn-report': { id: 'prn' },
  'care-task-report': {
    id: 'car',
    // The flag may arrive as a boolean or as text, so both are compared as text. A missing one
    // becomes 'undefined' and counts as false.
    filters: ({ carePlanItemId, missedCareTasksOnly }) => ({
      carePlanItemId,
      missedCareTasksOnly: String(missedCareTasksOnly) === 'true',
    }),
  },
  'resident-logs': {
    id: 'logs',
    sections: (id, { logTypeId }) => id === logTypeId,
    // One id or a list of them becomes a flat list; without the parameter it is empty.
    filters: ({ activeBehaviorIds = [] }) => ({ behaviorIds: [activeBehaviorIds].flat() }),
  },
  'resident-events': {
    id: 'events',
    // Without types each section is printed, but an empty list of types prints none.
    sections: (id, params) => eventsFiltersOf(params).types?.includes(eventKinds[id]!) ?? true,
  },
};

/** Renders one report with the records that the user of the call may see. */
export async function printReport(call: Call, reportName: string, params: Fields): Promise<Uint8Array> {
  // Looks at own keys only, or a name such as constructor would find an inherited member and pass
  // as a setup.
  const setup = Object.hasOwn(setups, reportName) ? setups[reportName]! : undefined;
  if (!setup) throw new BadRequest(`Unknown report "${reportName}"`);
  const source = sourceOf(call);
  // Goes through the source, so the rights to residents and to their rooms are checked before
  // anything is read.
  const [resident] = await source.find<any>('residents', { id: String(params.residentId), $eager: { room: true } });
  if (!resident) throw new BadRequest('This resident does not exist in this facility');
  const [facility] = call.list('facilities', { id: resident.facilityId });
  const ft = new FacilityTime(call.now().zoneName!);
  const stateConfig = stateConfigOf(facility?.state);
  const staff = call.list('facilityUsers');
  const context = new ReportContext({ source, ft, stateConfig, staff, resident });

  // An id in setups without a default config for this state would slip past the exclamation mark
  // and fail inside configured.
  const usual = defaultResidentReportConfigs(stateConfig).find(({ id }) => id === setup.id)!;
  const config = new ResidentReportConfigVM({ residentReportConfig: configured(usual, setup, params), ft });
  const sheet = await residentSheet(context, [config], setup.filters?.(params));
  return print([sheet], { time: context.at(context.now), logo });
}

/**
 * Works on copies, so the default config keeps its values. It calls itself for the sections.
 */
function configured(usual: ResidentReportConfig, setup: Setup, params: Fields): ResidentReportConfig {
  const { medicalEventTypes } = setup.id === 'events' ? eventsFiltersOf(params) : {};
  const options = usual.options?.map((option) => {
    // A template with a value option needs valid dates in the request; one without such an option
    // never looks at them.
    if (option.type === 'value') return { ...option, value: rangeOf(params) };
    if (option.type === 'checkbox') return { ...option, isChecked: setup.options?.[option.id] ?? option.isChecked };
    const isWanted = (id: string) => medicalEventTypes?.includes(id) ?? true;
    return { ...option, options: option.options.map((box) => ({ ...box, isChecked: isWanted(box.id) })) };
  });
  // The section test holds for the first level only. It is taken out of the setup for deeper ones,
  // whose ids it would otherwise compare as well.
  const subReports = usual.subReports
    ?.filter(({ id }) => setup.sections?.(id, params) ?? true)
    .map((section) => configured(section, { ...setup, sections: undefined }, params));
  return { ...usual, isActive: true, ...(options && { options }), ...(subReports && { subReports }) };
}

/**
 * The pattern alone would let 2024-13-01 through; parsing refuses it.
 */
const isDay = (text: unknown) => /^\d{4}-\d\d-\d\d$/.test(String(text)) && !Number.isNaN(Date.parse(String(text)));
function rangeOf({ startDate, endDate }: Fields) {
  // Both texts have the form year-month-day by now, so comparing them as text orders them by date.
  // Equal days make a range of one day.
  if (!isDay(startDate) || !isDay(endDate) || startDate > endDate) throw new BadRequest('Enter a valid date range');
  return { type: 'custom', startDate, endDate };
}

/** Records as the user of the call would get them from the services, each type with its permission. */
function sourceOf(call: Call): Source {
  // Follows the tree of relations: for { room: true } it checks residents, then the type that room
  // leads to, where true ends the walk.
  const check = (key: Key, tree: unknown) => {
    checkRight(call.session, 'find', key);
    for (const [name, inner] of Object.entries(tree && typeof tree === 'object' ? tree : {})) {
      const found = relation(key, name);
      if (typeof found !== 'string') check(found.to, inner);
    }
  };
  return {
    async find(key: Key, query: Fields) {
      check(key, query.$eager);
      return call.list(key, query) as any[];
    },
    async picture(id) {
      const [file] = id ? call.list('files', { id }) : [];
      const bytes = file && call.database.contents(file.id);
      const type = bytes && (await typeOf(bytes));
      return type && `data:${type};base64,${Buffer.from(bytes).toString('base64')}`;
    },
  };
}

/** By the content of the file, not by its name. `undefined` if it can't be printed: a report does without it. */
async function typeOf(bytes: Uint8Array) {
  // Latin1 keeps one character per byte, so the first byte of a PNG, 0x89, can be compared below.
  // As UTF-8 it would be replaced.
  const start = Buffer.from(bytes.subarray(0, 1000)).toString('latin1');
  if (/^\s*<(\?xml|svg)/.test(start)) return 'image/svg+xml';
  // A throwaway document: embedding the picture shows whether it can be read at all. What isn't a
  // PNG is tried as a JPEG, and a failure gives undefined.
  const paper = await PDFDocument.create();
  const isPng = start.startsWith('\x89PNG');
  const read = isPng ? paper.embedPng(bytes) : paper.embedJpg(bytes);
  return read.then(
    () => (isPng ? 'image/png' : 'image/jpeg'),
    () => undefined,
  );
}
