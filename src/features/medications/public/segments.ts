import { stateConfigOf, stateLabel } from '../../../core/states/state-configs';
import type { Segment } from '../../../ui/components/segments';

/** Some states have another name for the medication administration record. */
export const marName = (state: string | null | undefined) => stateLabel(stateConfigOf(state), 'mar', 'abbreviation');

export const medicationsSegments = (residentId: string, state: string | null | undefined): readonly Segment[] => [
  { label: 'List', link: ['/residents', residentId, 'medications'] },
  { label: marName(state), link: ['/residents', residentId, 'medications', 'mar', 'summary'] },
];

/** The tabs of one medication, in every area. */
export const medicationSegments: readonly Segment[] = [
  { label: 'Info', link: '../info' },
  { label: 'Inventory', link: '../inventory' },
];
