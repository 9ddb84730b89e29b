import { Action } from '@ngrx/store';
import type { PermissionId } from '../../core/permissions/permissions';
import { RequestParams } from '../../data/requests/requests';
import { Dynamic, Items } from './fields';

/** One text, or one for a new record and one for a stored record. */
export type Both = string | readonly [forNew: string, forStored: string];
export const oneOf = (text: Both, isNew: boolean) => (typeof text === 'string' ? text : text[isNew ? 0 : 1]);

type AreaOf<Id> = Id extends `${infer Area}.create` ? Area : never;
/** `resident.medical` stands for `resident.medical.create` and `resident.medical.update`. */
export type PermissionArea = AreaOf<PermissionId>;

/** The record that is about to be saved. */
export interface Save<T> {
  record: T;
  /** The fields that differ from the stored record. */
  changes: Partial<T>;
  isNew: boolean;
}

/** A part of a long form. */
export interface FormStep<T> {
  name: Dynamic<string, T>;
  fields: readonly (keyof T & string)[];
}

/** The definition of a record type's form. `Stored` is what an update stores, if that differs from what the form asks. */
export interface RecordForm<T, Stored = Partial<T>> {
  title: Both | ((record: T) => string);
  subtitle?: string;
  /**
   * The form shows the resident's picture, name and room instead of a subtitle. Only needed if neither the record nor the
   * initial values have a `residentId`.
   */
  residentId?: string | null;
  fields: Items<T>;
  /** Shows the fields in parts, one at a time and in any order. They are checked and saved together. */
  steps?: readonly FormStep<T>[];
  submit?: Both | ((record: T) => string);
  /** A button in place of "Cancel", for one form of several: only closing it ends them all. */
  skip?: { label: string; result: T };
  /** The permissions that are needed to save. */
  permissionArea?: PermissionArea;
  /** One permission for all of it, in place of these: for parts of a record that may be updated. */
  permission?: PermissionId;
  /** Who may save a stored record without the permission to update. */
  mayUpdate?(record: Partial<T>): boolean;
  /** Texts while saving, after success and after a failure. */
  saving?: Both;
  saved?: Both;
  failed?: Both;
  /** Shown if fields are missing or invalid: the text of a toast, or an alert. */
  invalid?: string | { title?: string; message?: string };
  /** Additional parameters of the request, such as a loading indicator or server actions. */
  request?: RequestParams;
  /**
   * Where a colleague has saved another value than the user's, the form shows both and asks before it replaces one: for
   * doses and instructions. The server refuses such a change, too.
   */
  showsRivals?: true;
  /** The form decides itself what it takes over from the store: an answer with several parts must not mix with another. */
  followsItself?: true;
  /**
   * Called when all fields are valid. Returns additional request parameters, or `false` to keep the form open. What it sets
   * in the draft is saved.
   */
  beforeSave?(save: Save<T>): RequestParams | boolean | void | Promise<RequestParams | boolean | void>;
  /** Called when the user leaves without saving. `false` keeps the form open. */
  beforeLeave?(): boolean | void | Promise<boolean | void>;
  /**
   * The page events that save the record. An update gets only the changed fields. Without these events the form saves
   * nothing and closes with its values.
   */
  create?(record: T, params: RequestParams): Action;
  update?(event: { id: string; changes: Stored; params: RequestParams }): Action;
  /**
   * Translates changes for `update`, and also what these fields were before, so that the server can merge. So it takes all
   * answers from its arguments, never from the form. `record` has those that did not change, too.
   */
  toStored?(changes: Partial<T>, record: T): Stored;
}

export const recordForm = <T, Stored = Partial<T>>(form: RecordForm<T, Stored>) => form;
