import { FeatureSlice } from '@ngrx/store';
import { behaviorSlice } from './logs/behaviors';
import { orderSlice } from './ordering/orders';
import { metricsFeature } from './overview/metrics';
import { portalVisitorFeature } from './session/portal-visitor';
import { minuteSlice } from './shared/minute';
import { pageFilterFeatures } from './shared/page-filters';

/** Slices with more state than their records. */
export const entitySlices = [orderSlice, behaviorSlice];

/** State without records: counts, chosen filters and the time. */
export const stateSlices: readonly FeatureSlice<any>[] = [
  metricsFeature,
  minuteSlice,
  portalVisitorFeature,
  ...pageFilterFeatures,
];
