import { LookupId } from '../../../core/lookups/lookups';
import { FacilityEntity, Id, Moment } from './table-entity';

/** An observation about a resident, recorded alone or along with a task or an as-needed dose. */
export interface ResidentLog extends FacilityEntity {
  residentId: Id;
  recordAt: Moment;
  recordedBy: Id;
  notes: string | null;
  careTaskId: Id | null;
  medicationTaskId: Id | null;
  prnId: Id | null;
  /** Who changed last what somebody else has recorded. */
  editedBy: Id | null;
}

/** One activity with several residents. Each `ActivityResident` adds one of them. */
export interface ActivityLog extends Omit<ResidentLog, 'residentId'> {
  activityId: Id | null;
  /** Shared by logs that were recorded together, one for each activity. */
  batchId: Id;
  otherValue: string | null;
  startAt: Moment;
  endAt: Moment | null;
}

export interface ActivityResident extends FacilityEntity {
  activityLogId: Id;
  residentId: Id;
}

/** A behavior that is tracked for one resident, and the fields that its logs require. */
export interface Behavior extends FacilityEntity {
  residentId: Id;
  name: string;
  description: string | null;
  requireDuration: boolean;
  requireAntecedent: boolean;
  requireConsequence: boolean;
  requireNotes: boolean;
  /** The highest rating. `null` if logs have no rating. */
  requiredSeverityRatingScale: number | null;
  archivedAt: Moment | null;
}

export interface BehaviorLog extends ResidentLog {
  behaviorId: Id;
  occurrences: number;
  /** In minutes. */
  duration: number | null;
  antecedent: string | null;
  consequence: string | null;
  severityRating: number | null;
}

export interface BloodPressureLog extends ResidentLog {
  systolic: number;
  diastolic: number;
  pulse: number | null;
}

export interface BloodSugarLog extends ResidentLog {
  level: number;
}

export interface BmLog extends ResidentLog {
  bmSizeId: LookupId<'bmSizes'>;
  bmTextureId: LookupId<'bmTextures'> | null;
}

export type BodyCheckLog = ResidentLog;

export interface BodyCheckObservation extends FacilityEntity {
  bodyCheckLogId: Id;
  bodyPlaneId: LookupId<'bodyPlanes'>;
  bodyPartId: LookupId<'bodyParts'>;
  bodyAbnormalityId: LookupId<'bodyAbnormalities'>;
  severityLevelId: LookupId<'severityLevels'>;
  size: string | null;
  isNew: boolean;
  notes: string | null;
}

export interface FoodLog extends ResidentLog {
  refused: boolean;
  mealTypeId: LookupId<'mealTypes'>;
  /** Percentage of the meal. */
  amount: number | null;
}

export interface MoodLog extends ResidentLog {
  mood: LookupId<'moods'>;
}

export interface OxygenLog extends ResidentLog {
  level: number;
  pulse: number | null;
}

export interface PositionLog extends ResidentLog {
  fromPositionId: LookupId<'positions'> | null;
  toPositionId: LookupId<'positions'> | null;
  fromSideId: LookupId<'positionSides'> | null;
  toSideId: LookupId<'positionSides'> | null;
}

export interface SeizureLog extends ResidentLog {
  /** "MM:SS" */
  duration: string | null;
}

export interface SeizureLogSymptom extends FacilityEntity {
  seizureLogId: Id;
  symptomId: Id;
}

/** A note about one resident or, without `residentId`, about the facility's day. */
export interface ShiftNote extends Omit<ResidentLog, 'residentId'> {
  residentId: Id | null;
}

export interface ShowerLog extends ResidentLog {
  wasGiven: boolean;
}

export interface SleepLog extends ResidentLog {
  sleepCheck: LookupId<'sleepChecks'> | null;
  hoursAsleep: number | null;
  hoursAwake: number | null;
  timesUp: number | null;
}

export interface TemperatureLog extends ResidentLog {
  temperature: number;
  temperatureUnit: LookupId<'temperatureUnits'>;
}

export interface UrineLog extends ResidentLog {
  typeId: LookupId<'urineLogTypes'>;
  amount: number | null;
  measurementId: LookupId<'urineMeasurements'> | null;
  color: LookupId<'urineColors'> | null;
}

export interface WaterLog extends ResidentLog {
  refused: boolean;
  /** Fluid ounces. */
  amount: number | null;
}

export interface WeightLog extends ResidentLog {
  weight: number;
  weightUnitId: LookupId<'weightUnits'>;
}

export interface LogRecords {
  activityLogs: ActivityLog;
  activityResidents: ActivityResident;
  behaviorLogs: BehaviorLog;
  behaviors: Behavior;
  bloodPressureLogs: BloodPressureLog;
  bloodSugarLogs: BloodSugarLog;
  bmLogs: BmLog;
  bodyCheckLogs: BodyCheckLog;
  bodyCheckObservations: BodyCheckObservation;
  foodLogs: FoodLog;
  moodLogs: MoodLog;
  oxygenLogs: OxygenLog;
  positionLogs: PositionLog;
  seizureLogSymptoms: SeizureLogSymptom;
  seizureLogs: SeizureLog;
  shiftNotes: ShiftNote;
  showerLogs: ShowerLog;
  sleepLogs: SleepLog;
  temperatureLogs: TemperatureLog;
  urineLogs: UrineLog;
  waterLogs: WaterLog;
  weightLogs: WeightLog;
}
