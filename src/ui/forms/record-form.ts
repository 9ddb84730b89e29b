import { Action } from '@ngrx/store';
import type { PermissionId } from '../../core/permissions/permissions';
import { RequestParams } from '../../data/requests/requests';
import { Dynamic, Items } from './fields';

/** A text that differs between a new record and a stored one. */
export type Both = string | readonly [forNew: string, forStored: string];
export const oneOf = (text: Both, isNew: boolean) => (typeof text === 'string' ? text : text[isNew ? 0 : 1]);

type AreaOf<Id> = Id extends `${infer Area}.create` ? Area : never;
/** `resident.medical` stands for `resident.medical.create` and `resident.medical.update`. */
export type PermissionArea = AreaOf<PermissionId>;

/** What is about to be saved. */
export interface Save<T> {
  record: T;
  /** The fields that say something else than the stored record. */
  changes: Partial<T>;
  isNew: boolean;
}

/** A part of a long form. */
export interface FormStep<T> {
  name: Dynamic<string, T>;
  fields: readonly (keyof T & string)[];
}

/** All that sets the form of one record type apart. */
export interface RecordForm<T> {
  title: Both | ((record: T) => string);
  subtitle?: string;
  fields: Items<T>;
  /** Shows the fields in parts, one at a time and in any order. They are checked and saved together. */
  steps?: readonly FormStep<T>[];
  submit?: Both;
  /** Whose holders may save. */
  permissionArea?: PermissionArea;
  /** Stands above the form while the server saves, after success, and after a failure. */
  saving?: Both;
  saved?: Both;
  failed?: Both;
  /** Told when answers are missing or wrong: the text of a toast, or an alert. */
  invalid?: string | { title?: string; message?: string };
  /** What else goes with the request: an indicator, actions of the server in its query. */
  request?: RequestParams;
  /** Asked when all answers are right. Gives more for the request, or false to go on with the form. */
  beforeSave?(save: Save<T>): RequestParams | boolean | void | Promise<RequestParams | boolean | void>;
  /** What else has to be settled when the user leaves without saving. False to go on with the form. */
  beforeLeave?(): boolean | void | Promise<boolean | void>;
  /**
   * The page events that ask for saving. An update gets only what changed. Without them the form saves nothing: it
   * closes with the answers, for whoever asked.
   */
  create?(record: T, params: RequestParams): Action;
  update?(event: { id: string; changes: Partial<T>; params: RequestParams }): Action;
}

export const recordForm = <T>(form: RecordForm<T>) => form;
