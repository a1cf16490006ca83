import type { WindowFollower } from '../windowFollower.ts';

export const follower: WindowFollower = {
  area: 'telemetry',
  load: async () => (await import('./watchWindow.ts')).watchWindow,
};
