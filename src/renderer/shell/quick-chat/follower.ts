import type { WindowFollower } from '../../client/windowFollower.ts';

export const follower: WindowFollower = {
  area: 'quick-chat',
  isMainWindowOnly: true,
  load: async () => (await import('./followQuickChat.ts')).followQuickChat,
};
