import type { Area } from '../records/areas.ts';

export default {
  services: {
    'chat-bot': { find: () => 'This server has no language model, so nobody has read and summed up these notes.' },
  },
} satisfies Area;
