import { stateConfigOf, stateLabel } from '../../../core/states/state-configs';
import { Segment } from './medications-frame';

/** The record of given medications has another name in some states. */
export const marName = (state: string | null | undefined) => stateLabel(stateConfigOf(state), 'mar', 'abbreviation');

export const medicationsSegments = (residentId: string, state: string | null | undefined): readonly Segment[] => [
  { label: 'List', link: ['/residents', residentId, 'medications'] },
  { label: marName(state), link: ['/residents', residentId, 'medications', 'mar', 'summary'] },
];

/** Of one medication, whichever area it is shown in. */
export const medicationSegments: readonly Segment[] = [
  { label: 'Info', link: '../info' },
  { label: 'Inventory', link: '../inventory' },
];
