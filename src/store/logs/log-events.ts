import { logDetails, LogTypeId } from '../../core/logs/log-types';
import { singular } from '../../data/entities/names';
import { RecordOf, ShiftNote } from '../../data/entities/records';
import { ask, paramsProps, pageEvents, pageEvent } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { ShiftNoteLogFormPageActions, ShiftNotesListPageActions } from '../notebook/shift-notes';
import { ChangeSome, withQuery } from '../shared/payloads';

/** Shift notes have other pages, and their own events. */
export type LogId = Exclude<LogTypeId, 'note'>;
export const logIds = (Object.keys(logDetails) as LogTypeId[]).filter((type) => type !== 'note');
export type TableOf<Type extends LogTypeId> = (typeof logDetails)[Type]['table'];

/** Makes an object with one value for each type of log. */
export const forEveryLog = <Things extends Record<LogId, unknown>>(make: (type: LogId) => unknown) =>
  Object.fromEntries(logIds.map((type) => [type, make(type)])) as Things;

/** The names of pages and forms whose action types don't follow the rule. */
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
    /** The log is sent under the name of its type, `bloodPressureLog`. Several activities are created at once. */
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

/** The events of history pages and forms: `logActions.bp.delete({ id })`. */
export const logActions = {
  ...forEveryLog<{ [Type in LogId]: LogActions<Type> }>(actionsOf),
  note: {
    delete: ShiftNotesListPageActions.deleteShiftNote,
    create: (shiftNote: Partial<ShiftNote>, params?: RequestParams) =>
      ShiftNoteLogFormPageActions.createShiftNote({ shiftNote, params }),
    update: ShiftNoteLogFormPageActions.updateShiftNote,
  },
};

/** Screens that show a log along with its dose or task, and can delete it. */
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
/** Loads the log that an as-needed dose depended on: `getLogOfPrn.bp({ prnId })`. */
export const getLogOfPrn = forEveryLog<Record<LogId, ReturnType<typeof prnLogAction>>>(prnLogAction);

/** The query asks for each resident's last bowel movement, if that was too long ago. */
export const MissedBowelMovementsPageActions = pageEvents('Missed Bowel Movements Page', {
  'Load Missed Bowel Movements': ask.load('bmLogs'),
  'Get Residents Without Log': ask.search('residents'),
});
