import { createActionGroup, createFeature, createReducer, on, props } from '@ngrx/store';

/**
 * The position of this device, or why it is unknown. It is sent with every call: some roles work only on the premises.
 */
export interface Geolocation {
  status: 'initial state' | 'loading' | 'success' | 'error';
  message?: string;
  location: Partial<
    Record<'latitude' | 'longitude' | 'accuracy' | 'altitudeAccuracy' | 'altitude' | 'speed' | 'heading', number | null>
  >;
  timestamp?: string;
}

export const GeolocationActions = createActionGroup({
  source: 'Geolocation Service',
  events: { 'Save Geolocation': props<{ geolocation: Geolocation }>() },
});

export const geolocationFeature = createFeature({
  name: 'geolocation',
  reducer: createReducer(
    { geolocation: { status: 'initial state', location: {} } as Geolocation },
    on(GeolocationActions.saveGeolocation, (_, { geolocation }) => ({ geolocation })),
  ),
});
