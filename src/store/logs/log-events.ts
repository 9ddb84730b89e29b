import { logDetails, LogTypeId } from '../../core/logs/log-types';
import { singular } from '../../data/entities/names';
import { RecordOf, ShiftNote } from '../../data/entities/records';
import { ask, paramsProps, pageEvents, pageEvent } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { ShiftNoteLogFormPageActions, ShiftNotesListPageActions } from '../notebook/shift-notes';
import { ChangeSome, withQuery } from '../shared/payloads';

/** Shift notes have pages of another kind. */
export type LogId = Exclude<LogTypeId, 'note'>;
export const logIds = (Object.keys(logDetails) as LogTypeId[]).filter((type) => type !== 'note');
export type TableOf<Type extends LogTypeId> = (typeof logDetails)[Type]['table'];

/** One thing for every type of log. */
export const forEveryLog = <Things extends Record<LogId, unknown>>(make: (type: LogId) => unknown) =>
  Object.fromEntries(logIds.map((type) => [type, make(type)])) as Things;

/** Where the texts of a page or a form leave the rule. */
const spellings: { readonly [Type in LogId]?: { page?: string; form?: string; calledByPage?: string } } = {
  activity: { page: 'Resident Activity Log Page', form: 'Activity Log Modal' },
  behavior: { page: 'Resident Behavior Log Page', form: 'Behavior Log Modal' },
  bp: { page: 'Resident Blood Pressure Log Page' },
  bs: { page: 'Blood Pressure Log Page' },
  bodyCheck: { page: 'Resident Body Check Log Page' },
  bm: { calledByPage: 'Bm', form: 'BM Log Form Page' },
  temp: { page: 'Resident Temperature Log Page' },
};

function actionsOf<Type extends LogId>(type: Type) {
  const { name, table } = logDetails[type];
  const { page = `${name} Log Page`, form = `${name} Log Form Page`, calledByPage = name } = spellings[type] ?? {};
  type Log = Partial<RecordOf<TableOf<Type>>>;
  return {
    load: pageEvent(`[${page}] Load ${calledByPage} Logs`, ask.load(table)),
    get: pageEvent(`[${page}] Get ${calledByPage} Logs`, ask.search(table)),
    delete: pageEvent(`[${page}] Delete ${calledByPage} Log`, ask.delete(table)),
    /** The log travels under its own name, `bloodPressureLog`. Activities are written several at a time. */
    create: pageEvent(
      `[${form}] Create ${name} Log`,
      ask.create(table, {
        payload: (log: Log | readonly Log[], params?: RequestParams) => {
          const payload = { [singular(table)]: log, params: withQuery({}, params) };
          return payload as { params: RequestParams };
        },
      }),
    ),
    update: pageEvent(
      `[${form}] Update ${name} Log`,
      ask.update(table, { payload: paramsProps<ChangeSome<TableOf<Type>>>() }),
    ),
  };
}
type LogActions<Type extends LogId> = ReturnType<typeof actionsOf<Type>>;

/** What history pages and forms do with their logs: `logActions.bp.delete({ id })`. */
export const logActions = {
  ...forEveryLog<{ [Type in LogId]: LogActions<Type> }>(actionsOf),
  note: {
    delete: ShiftNotesListPageActions.deleteShiftNote,
    create: (shiftNote: Partial<ShiftNote>, params?: RequestParams) =>
      ShiftNoteLogFormPageActions.createShiftNote({ shiftNote, params }),
    update: ShiftNoteLogFormPageActions.updateShiftNote,
  },
};

/** Screens that show a log beside the dose or the task that it was written for, and can remove it there. */
const screens = [
  'Resident Medication Tasks Page',
  'Missed Medication Tasks Page',
  'Routine Mar List Page',
  'Routine Mar Detail Page',
  'Medication Mars Action Modal',
  'Give PRN Form',
  'Complete Care Task Form Page',
] as const;
type Deletions = Record<LogTypeId, LogActions<LogId>['delete']>;
const deletion = (screen: string, type: LogTypeId) =>
  pageEvent(`[${screen}] Delete ${logDetails[type].name} Log`, ask.delete(logDetails[type].table));

/** `logDeletions['Give PRN Form'].bp({ id })` */
export const logDeletions = Object.fromEntries(
  screens.map((screen) => [
    screen,
    { ...forEveryLog((type) => deletion(screen, type)), note: deletion(screen, 'note') },
  ]),
) as Record<(typeof screens)[number], Deletions>;

const prnLogAction = (type: LogId) =>
  pageEvent(
    `[Give PRN Form] Get ${logDetails[type].name} Logs`,
    ask.search(logDetails[type].table, {
      payload: ({ prnId, params }: { prnId: string; params?: RequestParams }) => ({
        params: withQuery({ prnId, $limit: 1 }, params),
      }),
    }),
  );
/** The log that an as-needed dose followed from: `getLogOfPrn.bp({ prnId })`. */
export const getLogOfPrn = forEveryLog<Record<LogId, ReturnType<typeof prnLogAction>>>(prnLogAction);

/** Who has had none for too long: the query asks for the last one of each resident. */
export const MissedBowelMovementsPageActions = pageEvents('Missed Bowel Movements Page', {
  'Load Missed Bowel Movements': ask.load('bmLogs'),
});
