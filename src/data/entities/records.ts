import { CarePlanRecords } from './records/care-plan';
import { DocumentRecords } from './records/documents';
import { InventoryRecords } from './records/inventory';
import { LogRecords } from './records/logs';
import { MedicationRecords } from './records/medications';
import { OrganizationRecords } from './records/organization';
import { ResidentRecords } from './records/residents';

export type * from './records/care-plan';
export type * from './records/contact-details';
export type * from './records/documents';
export type * from './records/inventory';
export type * from './records/logs';
export type * from './records/medications';
export type * from './records/organization';
export type * from './records/residents';
export type * from './records/table-entity';

/**
 * The type of record for each key in `entities.ts`. Related records are not nested in it, because each type has its own
 * slice.
 */
export interface RecordTypes
  extends
    OrganizationRecords,
    ResidentRecords,
    LogRecords,
    CarePlanRecords,
    MedicationRecords,
    InventoryRecords,
    DocumentRecords {}

export type RecordOf<Key extends keyof RecordTypes> = RecordTypes[Key];
