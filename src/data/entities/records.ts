import { CarePlanRecords } from './records/care-plan';
import { DocumentRecords } from './records/documents';
import { InventoryRecords } from './records/inventory';
import { LogRecords } from './records/logs';
import { MedicationRecords } from './records/medications';
import { OrganisationRecords } from './records/organisation';
import { ResidentRecords } from './records/residents';

export type * from './records/care-plan';
export type * from './records/contact-details';
export type * from './records/documents';
export type * from './records/inventory';
export type * from './records/logs';
export type * from './records/medications';
export type * from './records/organisation';
export type * from './records/residents';
export type * from './records/table-entity';

/** The record behind every key of the table of entities. Related records are not inside it: each type has its slice. */
export interface RecordTypes
  extends
    OrganisationRecords,
    ResidentRecords,
    LogRecords,
    CarePlanRecords,
    MedicationRecords,
    InventoryRecords,
    DocumentRecords {}

export type RecordOf<Key extends keyof RecordTypes> = RecordTypes[Key];
