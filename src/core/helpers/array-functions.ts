import { addMissing } from './add-missing';

/**
 * Adds the functions of arrays that Chrome 109 lacks, the last one for Windows 7. Import it first: other files use them
 * while they load.
 */
addMissing(Array.prototype, {
  toReversed(this: unknown[]) {
    return [...this].reverse();
  },
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare);
  },
  toSpliced(this: unknown[], ...change: [number, number, ...unknown[]]) {
    const copy = [...this];
    copy.splice(...change);
    return copy;
  },
});
