/*
 * Words the last change of a dose as a sentence: a recorded response comes first, with its own
 * author and time, otherwise the latest update counts.
 */
import { prnResponses } from '../../src/core/lookups/administration.ts';
import type { Area } from '../records/areas.ts';
import { sentence } from '../records/outdated.ts';

export default {
  records: {
    prns: {
      lastChange(call, { response, responseBy, responseAt, updatedBy, updatedAt }) {
        const answer = response && prnResponses[response].name;
        return answer
          ? sentence(call, responseBy, `recorded the response "${answer}"`, responseAt)
          : sentence(call, updatedBy, 'changed this dose', updatedAt);
      },
    },
  },
} satisfies Area;
