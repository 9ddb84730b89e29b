/** The events that the server reports, with the names used in notifications. */
export const NotificationCode = {
  SINGLE_MISSED_MEDICATION_TASK_ALERT: 'medicationTask.alert.missed',
  MULTIPLE_MISSED_MEDICATION_TASKS_ALERT: 'medicationTask.alert.missedMultiple',
  MULTIPLE_RESIDENT_MISSED_MEDICATION_TASKS_ALERT: 'medicationTask.alert.missedMultipleResidents',
  MISSED_PRN_RESPONSE_ALERT: 'prn.alert.missedResponse',
  OMITTED_MEDICATION_ALERT: 'medicationTask.alert.omitted',
  MULTIPLE_OMITTED_MEDICATIONS_ALERT: 'medicationTask.alert.omittedMultiple',
  SINGLE_MISSED_CARE_TASK_ALERT: 'careTask.alert.missed',
  MULTIPLE_MISSED_CARE_TASKS_ALERT: 'careTask.alert.missedMultiple',
  MULTIPLE_RESIDENT_MISSED_CARE_TASKS_ALERT: 'careTask.alert.missedMultipleResidents',
  OMITTED_CARE_TASK_ALERT: 'careTask.alert.omitted',
  NO_BOWEL_MOVEMENT_ALERT: 'notebooks.alert.noBowelMovement',
  REFUSED_FOOD_ALERT: 'notebooks.alert.refusedFood',
  REFUSED_WATER_ALERT: 'notebooks.alert.refusedWater',
  SINGLE_MEDICATION_TASK_REMINDER: 'medicationTask.reminder.single',
  MULTIPLE_MEDICATION_TASKS_REMINDER: 'medicationTask.reminder.multiple',
  MULTIPLE_RESIDENT_MEDICATION_TASKS_REMINDER: 'medicationTask.reminder.multipleResidents',
  PRN_RESPONSE_REMINDER: 'prn.reminder.response',
  SINGLE_CARE_TASK_REMINDER: 'careTask.reminder.single',
  MULTIPLE_CARE_TASKS_REMINDER: 'careTask.reminder.multiple',
  MULTIPLE_RESIDENT_CARE_TASKS_REMINDER: 'careTask.reminder.multipleResidents',
} as const;
/**
 * The union of the values above, not of their keys: 'prn.reminder.response' is a NotificationCode,
 * 'PRN_RESPONSE_REMINDER' is not. It can share its name with the object because types and values
 * have separate namespaces.
 */
export type NotificationCode = (typeof NotificationCode)[keyof typeof NotificationCode];

/**
 * The shape that each row of NOTIFICATION_TEMPLATES is checked against. As that table is a record
 * over all codes, a new code without a template doesn't compile, and neither does a template that
 * lacks one of these fields.
 */
export interface NotificationTemplate {
  /**
   * Agrees with the middle part of the code, as in 'careTask.alert.missed', but is not derived
   * from it, so a new row has to state it correctly.
   */
  type: 'alert' | 'reminder';
  /**
   * Rows about the same subject share an icon: pill-check serves both missed medications and their
   * reminders, while pill-x marks omitted ones.
   */
  icon: string;
  /**
   * Plain text without placeholders. Several codes have the same title, such as "Missed Medication
   * Tasks" for one resident and for many, so it can't identify an event.
   */
  title: string;
  /**
   * HTML with placeholders in double braces, which are still unfilled in this table. The wording
   * around them is fixed, so singular and plural need templates of their own.
   */
  messageTemplate: string;
  /**
   * Uses the same placeholders as the message, in the path as well as in the query, but without
   * any tags.
   */
  urlTemplate: string;
}

/* Parts of a message that come from the event are bold. */
const resident = '<b translate="no">{{ residentName }}</b>';
/**
 * Only the number is bold; the noun follows in the message. With a count of 3 it begins "<b>3</b>
 * residents have". Unlike the names of residents and medications, it leaves out translate="no",
 * since a number needs no such protection.
 */
const residents = '<b>{{ residentCount }}</b>';
/**
 * What is counted depends on the message around it: medications in some templates, care tasks in
 * others.
 */
const tasks = '<b>{{ taskCount }}</b>';
/**
 * The translate attribute tells translation tools in a browser to leave the name of a medication
 * as it is, because a translated name could point to another product.
 */
const medication = '<b translate="no">{{ medicationName }}</b>';
/**
 * A dotted path reads a value inside an object of the event, here the name of its carePlanItem.
 * Names such as residentName are read from the event itself.
 */
const careItem = '<b>{{ carePlanItem.name }}</b>';
/**
 * This and the time below come from different values of the event. The alert for a missed care
 * task uses scheduledFor, but the reminder for the same kind of task uses time, so check which one
 * an event carries before swapping them.
 */
const due = '<b>{{ scheduledFor }}</b>';
/**
 * A count of its own, apart from taskCount, used in the message for several omitted medications.
 */
const omitted = '<b>{{ omittedMedicationCount }}</b>';
/**
 * For messages only. The URL for omitted medications writes its own time placeholder, because this
 * constant would put the bold tags into the address.
 */
const time = '<b>{{ time }}</b>';

/**
 * Shared by the three alerts for missed medications. The range comes from the event, so the link
 * can open the period in which the doses were missed. The placeholders have no inner spaces here
 * but do in other templates, so whatever fills them has to accept both spellings.
 */
const missedMedications =
  '/dashboard/overview/missed-medications?type=custom&startDate={{startDate}}&endDate={{endDate}}';
/**
 * Shared by the alerts for missed care tasks and by all reminders for care tasks, whether for one
 * resident or many. An omitted care task links to the task itself instead.
 */
const careOfDay = '/dashboard/care?date={{ date }}';
/**
 * Used by the three medication reminders. Without placeholders it is the same address for every
 * event.
 */
const medicationTasks = '/dashboard/medications/tasks';
/**
 * Serves both the reminder that a response is awaited and the alert that none was given, so the
 * two lead to the same page.
 */
const prns = '/dashboard/medications/prn';

/** The title, the HTML message and the URL for each event. `{{ resident.id }}` stands for a value of the event. */
export const NOTIFICATION_TEMPLATES = {
  [NotificationCode.SINGLE_MISSED_MEDICATION_TASK_ALERT]: {
    type: 'alert',
    icon: 'pill-check',
    title: 'Missed Medication Task',
    messageTemplate: `${resident} did not receive ${medication} scheduled for ${due}`,
    urlTemplate: missedMedications,
  },
  [NotificationCode.MULTIPLE_MISSED_MEDICATION_TASKS_ALERT]: {
    type: 'alert',
    icon: 'pill-check',
    title: 'Missed Medication Tasks',
    messageTemplate: `${resident} has ${tasks} missed routine medications scheduled for ${due}`,
    urlTemplate: missedMedications,
  },
  [NotificationCode.MULTIPLE_RESIDENT_MISSED_MEDICATION_TASKS_ALERT]: {
    type: 'alert',
    icon: 'pill-check',
    title: 'Missed Medication Tasks',
    messageTemplate: `${residents} residents have ${tasks} missed routine medications scheduled for ${due}`,
    urlTemplate: missedMedications,
  },
  [NotificationCode.MISSED_PRN_RESPONSE_ALERT]: {
    type: 'alert',
    icon: 'pill',
    title: 'Missed PRN Response',
    messageTemplate: `${medication} given to ${resident} at ${time} did not receive a response`,
    urlTemplate: prns,
  },
  [NotificationCode.OMITTED_MEDICATION_ALERT]: {
    type: 'alert',
    icon: 'pill-x',
    title: 'Omitted Medication',
    messageTemplate: `${medication} scheduled for ${resident} at ${time} was omitted`,
    urlTemplate: '/residents/{{ resident.id }}/medications/mar/{{ medication.batchId }}/tasks/{{ medicationTask.id }}',
  },
  [NotificationCode.MULTIPLE_OMITTED_MEDICATIONS_ALERT]: {
    type: 'alert',
    icon: 'pill-x',
    title: 'Omitted Medications',
    messageTemplate: `${omitted} medications scheduled for ${resident} at ${time} were omitted`,
    urlTemplate: 'dashboard/medications/resident-tasks?residentId={{ resident.id }}&time={{time}}&date={{date}}',
  },
  [NotificationCode.SINGLE_MISSED_CARE_TASK_ALERT]: {
    type: 'alert',
    icon: 'healing-check',
    title: 'Missed Care Task',
    messageTemplate: `${careItem} for ${resident} scheduled for ${due} has not been completed`,
    urlTemplate: careOfDay,
  },
  [NotificationCode.MULTIPLE_MISSED_CARE_TASKS_ALERT]: {
    type: 'alert',
    icon: 'healing-check',
    title: 'Missed Care Tasks',
    messageTemplate: `${resident} has ${tasks} care tasks scheduled for ${due} that were not completed`,
    urlTemplate: careOfDay,
  },
  [NotificationCode.MULTIPLE_RESIDENT_MISSED_CARE_TASKS_ALERT]: {
    type: 'alert',
    icon: 'healing-check',
    title: 'Missed Care Tasks',
    messageTemplate: `${residents} residents have ${tasks} care tasks scheduled for ${due} that were not completed`,
    urlTemplate: careOfDay,
  },
  [NotificationCode.OMITTED_CARE_TASK_ALERT]: {
    type: 'alert',
    icon: 'healing-x',
    title: 'Omitted Care Task',
    messageTemplate: `The care task ${careItem} scheduled for ${resident} at ${time} was omitted`,
    urlTemplate: '/residents/{{ residentId }}/careplan/caretask/{{ careTaskId }}',
  },
  [NotificationCode.NO_BOWEL_MOVEMENT_ALERT]: {
    type: 'alert',
    icon: 'emoticon-poop',
    title: 'No Bowel Movement',
    messageTemplate: `${resident} has not had a bowel movement in <b>{{ days }}</b>`,
    urlTemplate: '/residents/{{ resident.id }}/notebook/bowel-movements',
  },
  [NotificationCode.REFUSED_FOOD_ALERT]: {
    type: 'alert',
    icon: 'silverware-fork-knife',
    title: 'Refused Food',
    messageTemplate: `${resident} refused to eat their <b>{{ mealType }}</b> at ${time}`,
    urlTemplate: '/residents/{{ resident.id }}/notebook/food',
  },
  [NotificationCode.REFUSED_WATER_ALERT]: {
    type: 'alert',
    icon: 'cup-water',
    title: 'Refused Water',
    messageTemplate: `${resident} refused to drink <b>water</b> at ${time}`,
    urlTemplate: '/residents/{{ resident.id }}/notebook/water',
  },
  [NotificationCode.SINGLE_MEDICATION_TASK_REMINDER]: {
    type: 'reminder',
    icon: 'pill-check',
    title: 'Medication Task Reminder',
    messageTemplate: `${resident} is scheduled to receive ${medication} at ${due}`,
    urlTemplate: medicationTasks,
  },
  [NotificationCode.MULTIPLE_MEDICATION_TASKS_REMINDER]: {
    type: 'reminder',
    icon: 'pill-check',
    title: 'Medication Task Reminder',
    messageTemplate: `${resident} is scheduled to receive ${tasks} routine medications at ${due}`,
    urlTemplate: medicationTasks,
  },
  [NotificationCode.MULTIPLE_RESIDENT_MEDICATION_TASKS_REMINDER]: {
    type: 'reminder',
    icon: 'pill-check',
    title: 'Medication Task Reminder',
    messageTemplate: `${residents} residents are scheduled to receive ${tasks} routine medications at ${due}`,
    urlTemplate: medicationTasks,
  },
  [NotificationCode.PRN_RESPONSE_REMINDER]: {
    type: 'reminder',
    icon: 'pill',
    title: 'PRN Response Reminder',
    messageTemplate: `${medication} given to ${resident} at ${time} is awaiting a response`,
    urlTemplate: prns,
  },
  [NotificationCode.SINGLE_CARE_TASK_REMINDER]: {
    type: 'reminder',
    icon: 'healing-check',
    title: 'Care Task Reminder',
    messageTemplate: `The care task ${careItem} for ${resident} is scheduled for ${time}`,
    urlTemplate: careOfDay,
  },
  [NotificationCode.MULTIPLE_CARE_TASKS_REMINDER]: {
    type: 'reminder',
    icon: 'healing-check',
    title: 'Care Task Reminder',
    messageTemplate: `${tasks} care tasks for ${resident} are scheduled for ${time}`,
    urlTemplate: careOfDay,
  },
  [NotificationCode.MULTIPLE_RESIDENT_CARE_TASKS_REMINDER]: {
    type: 'reminder',
    icon: 'healing-check',
    title: 'Care Task Reminder',
    messageTemplate: `${tasks} care tasks for ${residents} residents are scheduled for ${time}`,
    urlTemplate: careOfDay,
  },
} as const satisfies Record<NotificationCode, NotificationTemplate>;
