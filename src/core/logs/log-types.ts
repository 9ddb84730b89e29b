/** Fields of a log that a dose's rules can check: a number, or an entry of a lookup table. */
const number = (field: string, label: string) =>
  ({ field, label, valueType: 'number', operators: ['<', '<=', '=', '!=', '>=', '>'] }) as const;
const choice = (field: string, label: string, options: 'bmSizes' | 'bmTextures' | 'mealTypes' | 'moods') =>
  ({ field, label, valueType: 'select', operators: ['=', '!='], options }) as const;

export type LogComparisonField = ReturnType<typeof number | typeof choice>;

interface Traits {
  /** Short label below the icon, if it differs from the name. */
  label?: string;
  plural?: string;
  /** Last part of the URLs of its pages. Some dashboard pages have their own. */
  page: string;
  dashboardPage?: string;
  /** Relations that are loaded together with a log. */
  relations?: object | true;
  /** Whether a dose can depend on this type of log. */
  decidesDoses?: boolean;
  comparisonFields?: readonly LogComparisonField[];
}

function logType<const Table extends string, const Icon extends string>(
  name: string,
  table: Table,
  icon: Icon,
  { label = name, plural = `${name} Logs`, page, dashboardPage = page, ...traits }: Traits,
) {
  return {
    name,
    /** Key of these logs in the store, and path on the server. */
    table,
    service: table.replace(/[A-Z]/g, (letter) => '-' + letter.toLowerCase()),
    /** Loads the log together with the record that it belongs to: a dose or a task. */
    eager: { [table.slice(0, -1)]: traits.relations ?? true },
    icon,
    baseDisplayLabel: label,
    displayLabel: plural,
    getResidentUrl: (residentId: string) => `/residents/${residentId}/notebook/${page}`,
    getDashboardUrl: (residentId: string) => `/dashboard/notebook/${dashboardPage}/${residentId}`,
    isMedicationTaskDependency: traits.decidesDoses ?? false,
    comparisonFields: traits.comparisonFields,
  };
}

/**
 * The types of resident logs, with everything that forms, history pages, cards and dose rules need to treat them alike.
 */
export const logDetails = {
  activity: logType('Activity', 'activityLogs', 'cards-playing', {
    label: 'Activity / Outing',
    page: 'activity-outings',
    relations: { activity: true, activityResidents: true },
  }),
  behavior: logType('Behavior', 'behaviorLogs', 'drama-masks', {
    page: 'behaviors',
    dashboardPage: 'behavior',
    relations: { behavior: true },
  }),
  bp: logType('Blood Pressure', 'bloodPressureLogs', 'pulse', {
    page: 'blood-pressure',
    decidesDoses: true,
    comparisonFields: [number('systolic', 'Systolic'), number('diastolic', 'Diastolic'), number('pulse', 'Pulse')],
  }),
  bs: logType('Blood Sugar', 'bloodSugarLogs', 'diabetes', {
    page: 'blood-sugar',
    decidesDoses: true,
    comparisonFields: [number('level', 'Level')],
  }),
  bodyCheck: logType('Body Check', 'bodyCheckLogs', 'human-handsdown', {
    page: 'body-checks',
    dashboardPage: 'body-check',
    relations: { observations: true },
  }),
  bm: logType('Bowel Movement', 'bmLogs', 'emoticon-poop', {
    page: 'bowel-movements',
    decidesDoses: true,
    comparisonFields: [choice('bmSizeId', 'Size', 'bmSizes'), choice('bmTextureId', 'Texture', 'bmTextures')],
  }),
  food: logType('Food', 'foodLogs', 'silverware-fork-knife', {
    page: 'food',
    decidesDoses: true,
    comparisonFields: [choice('mealTypeId', 'Meal Type', 'mealTypes'), number('amount', 'Amount')],
  }),
  mood: logType('Mood', 'moodLogs', 'emoticon', {
    page: 'mood',
    decidesDoses: true,
    comparisonFields: [choice('mood', 'Mood', 'moods')],
  }),
  oxygen: logType('Oxygen', 'oxygenLogs', 'lungs', { page: 'oxygen' }),
  position: logType('Position', 'positionLogs', 'seat-flat', { page: 'position' }),
  seizure: logType('Seizure', 'seizureLogs', 'head-flash', {
    page: 'seizure',
    relations: { symptoms: { symptom: true } },
  }),
  shower: logType('Shower', 'showerLogs', 'shower', { page: 'shower' }),
  sleep: logType('Sleep', 'sleepLogs', 'sleep', { page: 'sleep' }),
  note: logType('Shift Note', 'shiftNotes', 'note-text', { plural: 'Shift Notes', page: 'notes' }),
  temp: logType('Temperature', 'temperatureLogs', 'thermometer', {
    page: 'temperature',
    decidesDoses: true,
    comparisonFields: [number('temperature', 'Temperature')],
  }),
  urine: logType('Urine', 'urineLogs', 'toilet', { page: 'urine' }),
  // Has comparable fields, but no dose can depend on it.
  water: logType('Water', 'waterLogs', 'cup-water', { page: 'water', comparisonFields: [number('amount', 'Amount')] }),
  weight: logType('Weight', 'weightLogs', 'scale-bathroom', {
    page: 'weight',
    decidesDoses: true,
    comparisonFields: [number('weight', 'Weight')],
  }),
};

export type LogTypeId = keyof typeof logDetails;

const { activity, ...others } = logDetails;
/** Relations of a care task: whatever was recorded for it. Activities that were recorded together have a log each. */
export const logsOfCareTask: object = {
  ...Object.assign({}, ...Object.values(others).map(({ eager }) => eager)),
  activityLogs: activity.eager.activityLog,
};
