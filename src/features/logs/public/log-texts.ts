/** For reports and lists of other areas: what a log says, and the figures of some days. */
export type { Fact } from '../definitions/facts';
export { textOf } from '../definitions/facts';
export type { Figure } from '../definitions/figures';
export { factsOf, figuresOf, momentOf, removalWarning } from '../definitions/log-definitions';
