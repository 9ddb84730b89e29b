import { LookupId } from '../../../core/lookups/lookups';
import { FacilityEntity, Id, Moment } from './table-entity';

export interface Weekdays {
  su: boolean;
  mo: boolean;
  tu: boolean;
  we: boolean;
  th: boolean;
  fr: boolean;
  sa: boolean;
}

/** A time of day in the facility's zone. */
export interface ScheduleTime {
  /** "HH:mm" */
  time: string;
}

export interface CarePlanItem extends FacilityEntity {
  residentId: Id;
  name: string;
  instructions: string | null;
  carePlanIssuerId: LookupId<'carePlanIssuers'> | null;
  residentContactId: Id | null;
  medicalProfessionalId: Id | null;
  /** The log that is recorded when a task of this item is completed. */
  logDependency: LookupId<'logDetails'> | null;
  isActive: boolean;
}

export interface CarePlanItemSchedule extends FacilityEntity, Weekdays {
  carePlanItemId: Id;
  isActive: boolean;
  typeId: LookupId<'careTaskTypes'>;
  frequencyTypeId: LookupId<'careTaskFrequencyTypes'>;
  interval: number;
  byMonthDay: number | null;
  dtstart: Moment;
  until: Moment | null;
  times: ScheduleTime[];
}

export interface CareTask extends FacilityEntity {
  residentId: Id;
  carePlanItemId: Id;
  carePlanItemScheduleId: Id;
  scheduledFor: Moment;
  currentState: LookupId<'careTaskStates'>;
  completedBy: Id | null;
  completedAt: Moment | null;
  careTaskOmittedReasonId: LookupId<'careTaskOmittedReasons'> | null;
  omittedNotes: string | null;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
}

export interface CarePlanRecords {
  carePlanItemSchedules: CarePlanItemSchedule;
  carePlanItems: CarePlanItem;
  careTasks: CareTask;
}
