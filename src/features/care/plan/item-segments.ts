import type { Segment } from '../../medications/public/medications-frame';

/** The tabs of a care plan item: what it is, and its care administration record. */
export const itemSegments: readonly Segment[] = [
  { label: 'Info', link: '../info' },
  { label: 'CAR', link: '../car' },
];
