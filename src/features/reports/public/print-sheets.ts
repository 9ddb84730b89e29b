/** Prints any content on the pages of reports. */
export { fact, facts, heading, table, together, type Block, type Column, type Sheet } from '../print/blocks';
export { printInWorker } from '../generate/print-in-worker';
