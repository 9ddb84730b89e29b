import { createSelector } from '@ngrx/store';
import { stateConfigOf } from '../../core/states/state-configs';
import { FacilitiesSelectors } from './facilities';

const selectStateConfig = createSelector(FacilitiesSelectors.selectFacilityState, stateConfigOf);

/** The terms and rules of the state that licenses the current facility. */
export const StateConfigSelectors = {
  selectStateConfig,
  selectStateMarConfig: createSelector(selectStateConfig, ({ mar }) => mar),
};
