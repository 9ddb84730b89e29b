/*
 * Holds the wording of the notification help guide as constant data, which the help component
 * shows in the order written here. Two small functions build the recurring sentences about timing,
 * so entries of the same kind read alike and differ only in setting name and example. The texts
 * are plain strings: the component interpolates them, so markup in them would appear literally.
 */
import type { IconName } from '../../ui/components/icon-names';

/**
 * The values are also used as CSS class names by the help component, so renaming one affects the
 * styles too.
 */
export type NotificationType = 'alert' | 'reminder' | 'message';

/**
 * isComing can be true or absent, not false. When set, the guide adds "(coming soon!)" after the
 * name.
 */
export const TYPES: readonly { type: NotificationType; name: string; isComing?: true; text: string }[] = [
  { type: 'alert', name: 'Alerts', text: 'Red. Something needs attention.' },
  { type: 'reminder', name: 'Reminders', text: 'Blue. A task is due soon.' },
  { type: 'message', name: 'Messages', isComing: true, text: 'Purple. A team member has written something.' },
];

export const SOURCES: readonly { icon: IconName; name: string; isComing?: true }[] = [
  { icon: 'pill-check', name: 'Medication Task' },
  { icon: 'pill', name: 'PRN Medication' },
  { icon: 'healing-check', name: 'Care Task' },
  { icon: 'emoticon-poop', name: 'Bowel Movement' },
  { icon: 'bullhorn', name: 'Announcement', isComing: true },
];

/**
 * One block of the reference: a heading with its sign, followed by three paragraphs.
 */
interface Entry {
  type: NotificationType;
  icon: IconName;
  title: string;
  /**
   * Adds "(Coming Soon!)" to the heading. Leave it out for notifications that are already sent.
   */
  isComing?: true;
  summary: string;
  /**
   * When it is sent and which facility setting governs that, usually built by one of the helpers
   * below.
   */
  timing: string;
  click: string;
}

/**
 * For alerts that follow escalation rules. The example continues after "Example: ", so it starts
 * in lower case and brings its own full stop. Its times must add up: 8:00 AM plus 60 minutes is
 * 9:00 AM.
 */
const missed = (setting: string, example: string) =>
  `Configured in the facility setting “${setting}”. Its “Escalation Rules” set who is notified, and after how many ` +
  `minutes. Example: ${example}`;
/**
 * For reminders sent ahead of a task. The example's numbers are fixed, 15 minutes before 8:00 AM
 * giving 7:45 AM, so callers pass just the kind of task with its article, such as "a care task".
 */
const reminder = (setting: string, what: string) =>
  `The field “Default Reminder” of the facility setting “${setting}” sets how many minutes before the task it is ` +
  `sent. Example: ${what} is scheduled at 8:00 AM and the field says 15 minutes. The reminder is sent at 7:45 AM.`;
/**
 * Shared by both announcement entries, which no facility setting governs.
 */
const noSetting = "Sent immediately. This can't be changed.";

/**
 * Alerts come first, then reminders, then messages. The bowel movement entry writes its own
 * timing, because its setting counts days and repeats daily instead of using escalation rules in
 * minutes.
 */
export const REFERENCE: readonly Entry[] = [
  {
    type: 'alert',
    icon: 'pill-check',
    title: 'Missed Medication Task',
    summary: 'A routine medication was neither given nor omitted in time.',
    timing: missed(
      'Missed Medication Alert',
      'a medication task is scheduled at 8:00 AM and the first rule says 60 minutes. The alert is sent at 9:00 AM.',
    ),
    click: 'Opens the “Missed Medications” page with a custom range of the day of the task.',
  },
  {
    type: 'alert',
    icon: 'pill',
    title: 'Missed PRN Response',
    summary: 'A PRN medication was given, and nobody has recorded how the resident responded to it.',
    timing: missed(
      'Missed PRN Response Alert',
      'a PRN is given at 1:00 PM and the first rule says 60 minutes. The alert is sent at 2:00 PM.',
    ),
    click: 'Opens the “PRN” page of the dashboard.',
  },
  {
    type: 'alert',
    icon: 'healing-check',
    title: 'Missed Care Task',
    summary: 'A care task was neither completed nor omitted in time.',
    timing: missed(
      'Missed Care Task Alert',
      'a care task is scheduled at 10:00 AM and the first rule says 30 minutes. The alert is sent at 10:30 AM.',
    ),
    click: 'Opens the “Care Tasks” page on the day of the task.',
  },
  {
    type: 'alert',
    icon: 'emoticon-poop',
    title: 'No Bowel Movement',
    summary: 'A resident has not had a bowel movement for some days.',
    timing:
      'The field “Days Without Bowel Movement” of the facility setting “No Bowel Movement Alert” sets after how many ' +
      'days it is sent. It is sent again every day until a bowel movement is recorded.',
    click: 'Opens the “Bowel Movement Logs” of the resident.',
  },
  {
    type: 'reminder',
    icon: 'pill-check',
    title: 'Medication Task Reminder',
    isComing: true,
    summary: 'A routine medication is due soon.',
    timing: reminder('Medication Task Reminder', 'a medication task'),
    click: 'Opens the “Routine Medication Tasks”.',
  },
  {
    type: 'reminder',
    icon: 'healing-check',
    title: 'Care Task Reminder',
    isComing: true,
    summary: 'A care task is due soon.',
    timing: reminder('Care Task Reminder', 'a care task'),
    click: 'Opens the “Care Tasks”.',
  },
  {
    type: 'message',
    icon: 'bullhorn',
    title: 'New Announcement',
    isComing: true,
    summary: 'A team member has sent you an announcement.',
    timing: noSetting,
    click: 'Opens the “Announcement Detail”.',
  },
  {
    type: 'message',
    icon: 'bullhorn',
    title: 'Announcement Reply',
    isComing: true,
    summary: 'A team member has replied to an announcement.',
    timing: noSetting,
    click: 'Opens the “Announcement Detail”.',
  },
];
