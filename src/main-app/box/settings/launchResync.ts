/** A new coordinator brings the settings to the box once, as soon as the box is reached. */
export function createLaunchResync(resync: () => Promise<void>) {
  let isDue = false;
  return {
    noteLaunched() {
      isDue = true;
    },
    noteStream(isLive: boolean) {
      if (!isLive) return;
      if (isDue) void resync();
      isDue = false;
    },
  };
}
