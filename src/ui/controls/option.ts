import { IconName } from '../components/icon-names';

/** An option to choose: an entry of a lookup table, or any record with a name. */
export interface Option<Id = unknown> {
  readonly id: Id;
  readonly name: string;
  /** It names a person, a pharmacy or a medication, and is not translated. */
  readonly isName?: boolean;
  /** A second line, if the control shows it. */
  readonly description?: string;
  /** Not shown, but found by the search box: a middle name. */
  readonly keywords?: string;
  /** Shown beside the name in the list only: "(2/3)" */
  readonly aside?: string;
  readonly icon?: IconName;
  /** Options with the same group are listed together under its name. */
  readonly group?: string;
  readonly disabled?: boolean;
  /** No longer offered, but still shown where it was chosen. */
  readonly unlisted?: boolean;
}

/** Options whose stored value is the text on screen. */
export const words = <Word extends string>(...all: Word[]): Option<Word>[] => all.map((name) => ({ id: name, name }));
