import { FeatureSlice } from '@ngrx/store';
import { behaviorSlice } from './logs/behaviors';
import { prnSlice } from './medication-administration/prns';
import { orderSlice } from './ordering/orders';
import { metricsFeature } from './overview/metrics';
import { portalVisitorFeature } from './session/portal-visitor';
import { pageFilterFeatures } from './shared/page-filters';

/** Slices that hold more than their records. */
export const entitySlices = [prnSlice, orderSlice, behaviorSlice];

/** State that holds no records: counts, and what the user has chosen to see. */
export const stateSlices: readonly FeatureSlice<any>[] = [metricsFeature, portalVisitorFeature, ...pageFilterFeatures];
