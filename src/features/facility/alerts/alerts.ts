/*
 * Describes the alerts as plain data, from which the list, the forms and the lookups by code are
 * derived. `ALERT_GROUPS` gives the grouping and order of the list, and `ALERTS` holds the same
 * row objects in one flat array for code that needs them regardless of group. The `kind` of a row
 * decides which questions its page asks, and its `clock` supplies the wording for times.
 */
import type { IconName } from '../../../ui/components/icon-names';

/** What an alert asks for, besides being on or off. */
export type AlertKind =
  /** Steps, each with its own recipients and time. */
  | 'steps'
  | 'recipients'
  /** Recipients, and days without a bowel movement. */
  | 'days'
  /** Recipients, and minutes before or after. */
  | 'reminder';

/**
 * The type doesn't tie `clock` to `kind`, so the rule has to be kept by hand: rows of kind 'steps'
 * and 'reminder' have a clock, those of kind 'recipients' and 'days' have none.
 */
export interface AlertRow {
  /**
   * Key of the stored setting, of the switch in the list's form and of its warning. It must be
   * unique: in the objects built from these rows, the later of two equal codes would overwrite the
   * earlier. The type enforces just the prefix, so a typo after the dot compiles and simply finds
   * no setting.
   */
  code: `notification.${string}`;
  /** Last part of its URL. */
  path: string;
  /**
   * Also labels the switch in the form of the list. The omitted medication alert is the one row
   * that appears in the list under another name, "Omitted Medication Task Alert".
   */
  title: string;
  /** In the list, if it differs from the title. */
  listTitle?: string;
  /**
   * Shown below the title in the list.
   */
  description: string;
  /**
   * Doesn't tell alerts and reminders apart, as both use 'pill-check' for medication tasks. The
   * list colours the icon by `kind` instead.
   */
  icon: IconName;
  /**
   * Chooses the entry of `ASKED` on the alert's page, and the value 'reminder' also changes the
   * icon's colour in the list.
   */
  kind: AlertKind;
  /** Steps and reminders: from when the minutes count, with an example. */
  clock?: AlertClock;
}

/**
 * Split in two because `from` has to fit into a running sentence while `explanation` stands by
 * itself.
 */
interface AlertClock {
  /** "30 minutes after the scheduled time" */
  from: string;
  /**
   * Calculates with sample times, so the wording must agree with how the minutes count: from a
   * fixed moment for the first step or a reminder, and from the previous alert for later steps.
   */
  explanation: string;
}

/**
 * Shared by the missed medication and the missed care task alert, so a change of wording reaches
 * both. Minutes of steps add up: with 30 and 15, the second alert goes out 45 minutes after the
 * scheduled time, not 15.
 */
const afterTask: AlertClock = {
  from: 'after the scheduled time',
  explanation:
    'For example, let’s assume a task is scheduled for 10:00 AM, the first rule has a time of 30 minutes, and the second ' +
    'rule has a time of 15 minutes. Under this scenario, the first alert will be sent at 10:30 AM if the task has not been ' +
    'completed. It will be followed by a second alert at 10:45 AM (15 minutes after the first alert) if the task still has ' +
    'not been completed.',
};
/**
 * Shared by the reminders for medication and care tasks, where the minutes count backwards: 10:00
 * less 30 minutes is 9:30. The PRN reminder has a clock of its own, since its minutes count
 * forward from when the PRN was given.
 */
const beforeTask: AlertClock = {
  from: 'before the scheduled time',
  explanation:
    'Time specifies the duration (in minutes) before a task is scheduled to be completed, that the reminder will be sent. ' +
    'e.g. if a task is scheduled for 10:00 AM, and the time is set to 30 minutes, the reminder will be sent at 9:30 AM.',
};

/** All alerts and reminders, in the groups of their list. Each row makes its entry there, its page and its URL. */
export const ALERT_GROUPS: Readonly<Record<string, readonly AlertRow[]>> = {
  'Medication Notifications': [
    {
      code: 'notification.medication.missedMedicationAlert',
      path: 'missed-medication-alert',
      title: 'Missed Medication Alert',
      description: 'This alert is sent when a routine medication is not marked given or omitted',
      icon: 'pill-check',
      kind: 'steps',
      clock: afterTask,
    },
    {
      code: 'notification.medication.missedPrnResponseAlert',
      path: 'missed-prn-response-alert',
      title: 'Missed PRN Response Alert',
      description: 'This alert is sent when a PRN medication has been given, but a response has not been recorded',
      icon: 'pill',
      kind: 'steps',
      clock: {
        from: 'after the PRN was given',
        explanation:
          'For example, let’s assume a PRN is given at 10:00 AM, the first rule has a time of 30 minutes, and the second ' +
          'rule has a time of 15 minutes. Under this scenario, the first alert will be sent at 10:30 AM if no response has ' +
          'been recorded. It will be followed by a second alert at 10:45 AM (15 minutes after the first alert) if there ' +
          'still is none.',
      },
    },
    {
      code: 'notification.medication.omittedMedicationAlert',
      path: 'omitted-medication-alert',
      title: 'Omitted Medication Alert',
      listTitle: 'Omitted Medication Task Alert',
      description: 'This alert is sent when a medication task has been omitted.',
      icon: 'pill-x',
      kind: 'recipients',
    },
    {
      code: 'notification.medication.reminder',
      path: 'medication-task-reminder',
      title: 'Medication Task Reminder',
      description: 'This reminder is sent before a medication task is due to be completed',
      icon: 'pill-check',
      kind: 'reminder',
      clock: beforeTask,
    },
    {
      code: 'notification.medication.prnReminder',
      path: 'prn-response-reminder',
      title: 'PRN Response Reminder',
      description: 'This reminder is sent before a PRN is due for a response.',
      icon: 'pill',
      kind: 'reminder',
      clock: {
        from: 'after the PRN was given',
        explanation:
          'Time specifies the duration (in minutes) after a PRN is given, that the reminder to give a response will be ' +
          'sent. e.g. if a PRN is given at 10:00 AM, and the time is set to 30 minutes, the reminder will be sent at ' +
          '10:30 AM.',
      },
    },
  ],
  'Care Notifications': [
    {
      code: 'notification.care.missedCareTaskAlert',
      path: 'missed-care-task-alert',
      title: 'Missed Care Task Alert',
      description: 'This alert is sent when a care task has not been completed',
      icon: 'healing-check',
      kind: 'steps',
      clock: afterTask,
    },
    {
      code: 'notification.care.omittedCareTaskAlert',
      path: 'omitted-care-task-alert',
      title: 'Omitted Care Task Alert',
      description: 'This alert is sent when a care task has been omitted.',
      icon: 'healing-x',
      kind: 'recipients',
    },
    {
      code: 'notification.care.careTaskReminder',
      path: 'care-task-reminder',
      title: 'Care Task Reminder',
      description: 'This reminder is sent before a care task is due to be completed.',
      icon: 'healing-check',
      kind: 'reminder',
      clock: beforeTask,
    },
  ],
  'Notebook Notifications': [
    {
      code: 'notification.notebook.noBowelMovementAlert',
      path: 'no-bm-alert',
      title: 'No Bowel Movement Alert',
      description: "This alert is sent if a resident hasn't had a bowel movement in a certain number of days",
      icon: 'emoticon-poop',
      kind: 'days',
    },
    {
      code: 'notification.notebook.refusedFoodAlert',
      path: 'refused-food-alert',
      title: 'Refused Food Alert',
      description: 'This alert is sent if a resident refuses to eat.',
      icon: 'silverware-fork-knife',
      kind: 'recipients',
    },
    {
      code: 'notification.notebook.refusedWaterAlert',
      path: 'refused-water-alert',
      title: 'Refused Water Alert',
      description: 'This alert is sent if a resident refuses to drink water.',
      icon: 'water',
      kind: 'recipients',
    },
  ],
};

/**
 * Flattened once when the module loads, in the order of the groups and of the rows within them. A
 * row added to a group is included without further steps.
 */
export const ALERTS = Object.values(ALERT_GROUPS).flat();
