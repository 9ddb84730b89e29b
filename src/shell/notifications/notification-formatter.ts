import { counted } from '../../core/helpers/plural';
import { lookupValue } from '../../core/lookups/lookups';
import { NOTIFICATION_TEMPLATES, NotificationCode } from '../../core/notifications/notifications';
import { FacilityTime } from '../../core/time/facility-time';
import { formatDateTime } from '../../core/time/formats';
import type { AppNotification, Resident } from '../../data/entities/records';
import type { IconName } from '../../ui/components/icon-names';
import { MedNamePipe } from '../../ui/pipes/medication-pipes';
import { escapeHtml } from '../../ui/components/html';

export interface FormattedNotification extends AppNotification {
  title: string;
  /** HTML: values of the event are bold. */
  message: string;
  /** The page of the app that it opens. */
  url: string;
  icon: IconName;
  type: 'alert' | 'reminder';
}
type Data = Record<string, any>;
/** Writes the resident that an event names. */
type NameOf = (resident: Resident) => string;

const names = new MedNamePipe();

/** Adds the values for the texts to the event's data: names, and times in the facility's time zone. */
function prepareNotificationData({ eventName, data }: AppNotification, ft: FacilityTime, nameOf: NameOf): Data {
  const { medication, resident, medicationTask, careTask, prn, foodLog, waterLog } = data;
  const at = [medicationTask, careTask, data].find((one) => one?.scheduledFor)?.scheduledFor;
  const moment = at ?? prn?.givenAt ?? foodLog?.recordAt ?? waterLog?.recordAt;
  const here = moment && ft.convertDateTime(moment);
  const date = here && formatDateTime(here, 'DATE_SHORT');
  // the URLs of these events need a plain time and a separate date
  const isPlain = eventName === NotificationCode.MULTIPLE_OMITTED_MEDICATIONS_ALERT;
  const isToday = here?.hasSame(ft.createDateTime(), 'day');
  const time = here && formatDateTime(here, isToday || isPlain ? 'TIME_12' : 'TIME_DATE_MONTH');
  return {
    ...data,
    medicationName: medication && names.transform(medication),
    residentName: resident && nameOf(resident),
    residentId: resident?.id,
    careTaskId: careTask?.id,
    days: data.days && counted(Number(data.days), 'day'),
    mealType: lookupValue('mealTypes', foodLog?.mealTypeId),
    scheduledFor: time,
    time,
    date,
    startDate: date,
    endDate: date,
  };
}

/** Replaces placeholders such as `{{ resident.id }}`. Missing values become empty. */
const filled = (template: string, data: Data, write: (value: string, name: string) => string) =>
  template.replace(/\{\{([^]*?)\}\}/g, (_, path: string) => {
    const name = path.trim();
    const value = name.split('.').reduce<any>((part, key) => part?.[key], data);
    return value === null || value === undefined ? '' : write(String(value), name);
  });

/**
 * The title, message and URL for an event. `undefined` for events of a newer server that this version has no texts for.
 */
export function formatNotification(
  notification: AppNotification,
  facilityTime: FacilityTime,
  nameOf: NameOf,
): FormattedNotification | undefined {
  const template = NOTIFICATION_TEMPLATES[notification.eventName as NotificationCode];
  if (!template) return undefined;
  const { title, icon, type, messageTemplate, urlTemplate } = template;
  const data = prepareNotificationData(notification, facilityTime, nameOf);
  return {
    ...notification,
    title,
    icon,
    type,
    // names are escaped
    message: filled(messageTemplate, data, (value, name) => (name === 'medicationName' ? value : escapeHtml(value))),
    url: filled(urlTemplate, data, encodeURIComponent),
  };
}
