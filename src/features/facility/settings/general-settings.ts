/*
 * Describes the general settings as data: panels, their rows, and for each row a form field with
 * the way its answer is read from and written to the stored setting. `row` builds all of this from
 * a code, texts and limits. Several rows can share one stored setting, each owning one property of
 * it, and can show or lock each other through their answers. Units on the screen may differ from
 * the stored ones, and the conversion stays inside `read` and `write`.
 */
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { settingLimits } from '../../../core/lookups/setting-limits';
import { checkbox, email, Field, number } from '../../../ui/forms/fields';
import type { SettingPart } from './setting-saver';

/** The answers of all rows, by the name of the row. */
export type Answers = Record<string, any>;

/** One line of the general settings. */
export interface SettingRow extends SettingPart {
  /**
   * Setting and property joined by a colon, such as 'general.medication.daysNew:value'. It is the
   * key in `Answers`, and the conditions in `row` build the same form to find another answer.
   */
  name: string;
  label: string;
  help: string;
  /**
   * Typed with the answers of all rows, because its conditions look at other rows than its own.
   */
  field: Field<any, Answers>;
  /** Belongs to the switch above it, and shows while that is on. */
  isPart: boolean;
}

/**
 * `within` and `unless` name a property of the same setting, not a full code. They have an effect
 * on switches and numbers, since the email field below is built without options.
 */
interface Limits {
  /**
   * In units of the screen, unlike the maximum: 0.1 with a factor of 60 means 6 stored minutes.
   */
  min?: number;
  unit?: string;
  /** How many of the stored units one unit on the screen has: 60 for hours of stored minutes. */
  factor?: number;
  /** The switch of the same setting without which this has no meaning. */
  within?: string;
  /** Locks the field while another answer of the same setting makes it meaningless. */
  unless?: string;
}

/** Hours such as 1.67, and never 66.00000000000001 minutes. */
const rounded = (value: number) => Math.round(value * 100) / 100;

/**
 * Turns one line of the table below into a field and its conversion. A code without a colon means
 * the property `value`, so 'general.medication.daysNew' reads and writes `value` of that setting.
 */
function row(code: string, label: string, help: string, kind: 'switch' | 'number' | 'email', limits: Limits = {}) {
  // "general.medication.inventoryCount:timeBetween" is one answer of that setting
  const [setting = '', property = 'value'] = code.split(':');
  const { factor = 1, min, unit, within, unless } = limits;
  // Spreading an undefined condition adds nothing, so a row without `within` or `unless` is always
  // visible and never locked by these options.
  const options = {
    ...(within && { visibleWhen: (answers: Answers) => answers[`${setting}:${within}`] }),
    ...(unless && { disabledWhen: (answers: Answers) => answers[`${setting}:${unless}`] }),
  };
  // The limit is looked up by the name of the property alone, so equal names in different settings
  // share it. It is in stored units and therefore divided: 1440 minutes at a factor of 60 would
  // allow 24 hours. A property without a limit stays at Infinity.
  const max =
    (property in settingLimits ? settingLimits[property as keyof typeof settingLimits].max : Infinity) / factor;
  // Functions, so that only the field of the wanted kind is built. Numbers are required, while an
  // email may be left empty.
  const fields = {
    switch: () => checkbox<Answers>(label, options),
    number: () => number<Answers>(label, { ...options, required: true, min, max, unit }),
    email: () => email<Answers>(label),
  };
  const isNumber = kind === 'number';
  return {
    name: `${setting}:${property}`,
    code: setting,
    label,
    help,
    field: fields[kind](),
    isPart: !!within,
    // A stored 100 at a factor of 60 is shown as 1.67. A setting that was not stored yet gives
    // undefined, and a stored null stays null instead of turning into 0.
    read: (value) => (isNumber && value?.[property] != null ? rounded(value[property] / factor) : value?.[property]),
    // Copies the other properties of the setting, which belong to other rows: 1.5 hours written to
    // { enabled: true, minutesBefore: 60 } gives { enabled: true, minutesBefore: 90 }. Without the
    // copy, saving one row would wipe its neighbours. An email is stored in lower case, and a
    // missing one as an empty string.
    write: (answer, value) => ({
      ...value,
      [property]: isNumber ? rounded(answer * factor) : kind === 'email' ? (answer ?? '').toLowerCase() : answer,
    }),
  } satisfies SettingRow;
}

export interface SettingPanel {
  title: string;
  rows: readonly SettingRow[];
  /**
   * The panel is shown only to a facility with this flag. Without one it needs none.
   */
  featureFlag?: FeatureFlagId;
  /** Also shows the area in which the app works, and the time zone. */
  hasLocation?: true;
}

/**
 * These codes are used by several rows each. The rows must agree on them exactly, or a part would
 * look for its switch in another setting.
 */
const prep = 'general.medication.prepTimeRestrictions';
const given = 'general.medication.givenTimeRestrictions';
/**
 * Used bare for the switch itself, which makes its property `value`. That is why its two parts say
 * `within: 'value'` and not 'enabled'.
 */
const count = 'general.medication.inventoryCount';
/**
 * For parts whose switch is the property `enabled` of the same setting. It is passed whole or
 * spread beside other limits.
 */
const enabled = { within: 'enabled' };

/**
 * The order here is the order of the list the page gets, and a part has to follow its switch. The
 * prep times are typed in hours and stored in minutes, hence the factor of 60, while the given
 * times are minutes in both places. `startOfDay` locks only the time before, so the time after can
 * still be changed. The location panel has no rows because the page draws a component of its own
 * for it.
 */
export const SETTING_PANELS: readonly SettingPanel[] = [
  {
    title: 'Medication Settings',
    rows: [
      row(
        'general.medication.daysNew',
        'Days Considered New',
        'Number of days that a medication should be considered new. This controls how long the NEW tag is displayed on the dashboard medication tasks page',
        'number',
        { min: 1, unit: 'Days' },
      ),
      row(
        `${prep}:enabled`,
        'Enable time restrictions for medication prep tasks',
        'If this setting is enabled, users will only be able to prep medications within the time period specified in the medication prep settings.',
        'switch',
      ),
      row(
        `${prep}:minutesBefore`,
        'Time before a medication can be prepped',
        'How many hours before the scheduled time a medication can be prepped.',
        'number',
        { min: 0.1, unit: 'Hours', factor: 60, unless: 'startOfDay', ...enabled },
      ),
      row(
        `${prep}:minutesAfter`,
        'Time after a medication can be prepped',
        'How many hours after the scheduled time a medication can be prepped.',
        'number',
        { min: 0.1, unit: 'Hours', factor: 60, ...enabled },
      ),
      row(
        `${prep}:startOfDay`,
        'Allow prep of medications on the day of the scheduled task',
        'Allow meds to be prepped on the day of the scheduled task. Will override the time before setting.',
        'switch',
        enabled,
      ),
      row(
        `${given}:enabled`,
        'Enable time restrictions for medication given and omitted tasks',
        'If this setting is enabled, users will only be able to give medications within the time period specified in the medication given settings.',
        'switch',
      ),
      row(
        `${given}:minutesBefore`,
        'Time before a medication can be given and omitted',
        'Time period before the scheduled time that a medication can be given and omitted. This controls the time range in minutes that a medication can be given before the scheduled time.',
        'number',
        { min: 1, unit: 'Minutes', ...enabled },
      ),
      row(
        `${given}:minutesAfter`,
        'Time after a medication can be given and omitted',
        'Time period after the scheduled time that a medication can be given and omitted. This controls the time range in minutes that a medication can be given after the scheduled time.',
        'number',
        { min: 1, unit: 'Minutes', ...enabled },
      ),
      row(
        'general.medication.showBulkButtons',
        'Show Bulk Buttons (Prep All, Give All, Omit All)',
        'If this setting is disabled, users will be required to mark each individual medication.',
        'switch',
      ),
      row(
        count,
        'Narcotic Count',
        'If this setting is enabled, the Narcotics sub tab on the dashboard will be visible, medications marked as narcotics will require inventory items in order to be counted, and users will be prompted for an amount when giving the medication.',
        'switch',
      ),
      row(
        `${count}:timeBetween`,
        'Time to wait between narcotic counts.',
        'Time period between when a narcotic can be counted again. This controls the time range in minutes that a narcotic can be counted again.',
        'number',
        { min: 0, unit: 'Minutes', within: 'value' },
      ),
      row(
        `${count}:timeComplete`,
        'Time a narcotic count is considered complete.',
        'Time period that a narcotic count is considered complete. This controls the time range in minutes that a narcotic count is displayed complete.',
        'number',
        { min: 0, unit: 'Minutes', within: 'value' },
      ),
    ],
  },
  {
    title: 'Dashboard Settings',
    rows: [
      row(
        'general.medication.timeConsideredMissed:hours',
        'When To Display Missed Medications on Dashboard',
        'The number of hours after the scheduled time that the medication will be considered missed and displayed on the dashboard.',
        'number',
        { min: 0, unit: 'Hours' },
      ),
      row(
        'general.careTask.timeConsideredMissed:hours',
        'When To Display Missed Care Tasks on Dashboard',
        'The number of hours after the scheduled time that the care task will be considered missed and displayed on the dashboard.',
        'number',
        { min: 0, unit: 'Hours' },
      ),
    ],
  },
  {
    title: 'Log Settings',
    rows: [
      row(
        'general.log.daysSinceLastBowelMovement',
        'Days Since Last Bowel Movement',
        'The number of days without a bowel movement after which point the resident will be displayed on the missed bowel movement issues card on the dashboard.',
        'number',
        { min: 1, unit: 'Days' },
      ),
    ],
  },
  {
    title: 'Document Settings',
    rows: [
      row(
        'general.document.weeksUntilToDisplayUpcomingDocuments:weeks',
        'Weeks To Display Upcoming Documents',
        'The number of weeks in advance that documents will be displayed in the upcoming documents section on the dashboard.',
        'number',
        { min: 1, unit: 'Weeks' },
      ),
    ],
  },
  {
    title: 'Communication Settings',
    featureFlag: 'incident-reports',
    rows: [
      row(
        'general.communication.incidentReportSubmissionEmail',
        'Send Incident Reports To',
        'Email address to send incident reports to',
        'email',
      ),
      row(
        'general.communication.deathReportSubmissionEmail',
        'Send Death Reports To',
        'Email address to send death reports to',
        'email',
      ),
    ],
  },
  { title: 'Location Settings', rows: [], hasLocation: true },
];
