import type { WindowFollower } from '../../client/windowFollower.ts';

export const follower: WindowFollower = {
  area: 'desktop-mount',
  isMainWindowOnly: true,
  load: async () => (await import('./followDesktopMount.ts')).followDesktopMount,
};
