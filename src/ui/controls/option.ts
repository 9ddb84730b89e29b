import { IconName } from '../components/icon-names';

/** An answer to choose: a row of a lookup table, or any record that has a name. */
export interface Option<Id = unknown> {
  readonly id: Id;
  readonly name: string;
  /** A second line, where the control shows it. */
  readonly description?: string;
  /** Stands beside the name in the list, and not where it was chosen: "(2/3)" */
  readonly aside?: string;
  readonly icon?: IconName;
  /** Options of the same group stand together under its name. */
  readonly group?: string;
  readonly disabled?: boolean;
  /** Still shown where it was chosen, but not offered any more. */
  readonly unlisted?: boolean;
}

/** For answers that are kept in the words shown. */
export const words = <Word extends string>(...all: Word[]): Option<Word>[] => all.map((name) => ({ id: name, name }));
