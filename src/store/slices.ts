import { FeatureSlice } from '@ngrx/store';
import { behaviorSlice } from './logs/behaviors';
import { prnSlice } from './medication-administration/prns';
import { orderSlice } from './ordering/orders';
import { metricsFeature } from './overview/metrics';
import { portalVisitorFeature } from './session/portal-visitor';
import { pageFilterFeatures } from './shared/page-filters';

/** Slices with more state than their records. */
export const entitySlices = [prnSlice, orderSlice, behaviorSlice];

/** State without records: counts and chosen filters. */
export const stateSlices: readonly FeatureSlice<any>[] = [metricsFeature, portalVisitorFeature, ...pageFilterFeatures];
