import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

// LATER(onboarding): the offer at the start is shown by this.
export function useMessagingPrompt() {
  const { snapshots, askOnLaunch, noteLaunchTaken, noteShown, noteAtIntro, finish } =
    useClient().orvoBotMessagingPrompt;
  return { offer: useStore(snapshots), askOnLaunch, noteLaunchTaken, noteShown, noteAtIntro, finish };
}
