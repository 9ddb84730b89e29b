import { provideEntityStore } from '../data/entities/provide';

/**
 * The records, and everything that page events ask the server for. All rows stand here together, because a form may
 * open over the page of another area: an event whose row is not registered would ask for nothing, and say nothing.
 */
export const provideRecords = () => provideEntityStore({ slices: [], requests: [] });
