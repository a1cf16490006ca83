import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export function useMessagingPrompt() {
  const { snapshots, askOnLaunch, noteLaunchTaken, noteShown, noteAtIntro, finish } =
    useClient().orvoBotMessagingPrompt;
  return { offer: useStore(snapshots), askOnLaunch, noteLaunchTaken, noteShown, noteAtIntro, finish };
}
