/*
 * Declares two action groups that share the event name "Load Rooms" under different sources, and
 * creates one such action from each without dispatching it.
 */
import { createActionGroup, props } from '@ngrx/store';
import { paramsProps } from './data/requests/requests';
type Change = { id: string | null; changes: object };
export const A = createActionGroup({ source: 'A', events: { 'Load Rooms': paramsProps() , 'Update Room': paramsProps<Change>(),} });
A.loadRooms();
export const B = createActionGroup({ source: 'B', events: { 'Load Rooms': paramsProps() , 'Upload Plan': props<{ id: string; file: string }>()} });
B.loadRooms();
