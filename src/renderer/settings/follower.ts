import type { WindowFollower } from '../client/windowFollower.ts';

/** Reads early which settings there are. Else some would come late, and move others away from the pointer. */
export const follower: WindowFollower = {
  area: 'settings',
  isMainWindowOnly: true,
  load:
    async () =>
    ({ accountSlot, dataSharing, teamBotLinkPreview, userProfile }) => {
      const read = () => {
        if (accountSlot.get() === null) return;
        dataSharing.refreshTrainingSetting();
        void teamBotLinkPreview.load();
        void userProfile.load();
      };
      read();
      accountSlot.subscribe(read);
    },
};
