import { lookups } from '../../../core/lookups/lookups';
import type { FacilityRecord } from '../../../data/entities/records';
import type { Option } from '../../../ui/controls/option';

type Licence = Partial<Pick<FacilityRecord, 'state' | 'type'>>;

/** Only these have a regional office. */
export const isCalifornianArf = ({ state, type }: Licence) => state === 'US-CA' && type === 'arf';

/** Other states only license RCFEs. A type that was chosen before the state stays visible. */
export const typesIn = ({ state }: Licence): readonly Option<FacilityRecord['type']>[] =>
  lookups.facilityTypes.map(({ id, name }) => ({ id, name, unlisted: state !== 'US-CA' && id !== 'rcfe' }));
