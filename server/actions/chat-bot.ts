/*
 * Answers a find on the chat-bot service with one fixed sentence.
 */
import type { Area } from '../records/areas.ts';

export default {
  services: {
    'chat-bot': { find: () => 'Summaries are not available on this demo server.' },
  },
} satisfies Area;
