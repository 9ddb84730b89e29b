import { effect, inject, provideEnvironmentInitializer, untracked } from '@angular/core';
import { createAction, createReducer, FeatureSlice, on, props, Store } from '@ngrx/store';
import { now } from '../../core/time/clock';
import { FacilityTimeService } from '../../core/time/facility-time.service';

const MINUTE = 60_000;
const currentMinute = () => now() - (now() % MINUTE);

const minuteBegan = createAction('[Clock] Minute Began', props<{ minute: number }>());
const reducer = createReducer(
  0,
  on(minuteBegan, (_, { minute }) => minute),
);

export const minuteSlice: FeatureSlice<number> = { name: 'minute', reducer };

/** The current minute, for views of what begins or ends at a planned time. They are made again with each new one. */
export const selectMinute = (state: object) => (state as { minute?: number }).minute || currentMinute();

/** Tells the store when a minute begins. */
export const provideMinutes = () =>
  provideEnvironmentInitializer(() => {
    const [store, time] = [inject(Store), inject(FacilityTimeService)];
    effect(() => {
      const minute = time.minute();
      untracked(() => store.dispatch(minuteBegan({ minute })));
    });
  });
