import { createContext, use } from 'react';
import { useAction } from '../actions/useAction.ts';
import type { SpotlightSettings } from './quickChatSettings.ts';

export const SpotlightSettingsContext = createContext<SpotlightSettings | null>(null);

const standBy = async (): Promise<unknown> => null;
const ignore = () => {};

/** In a page without Quick Chat, the commands do nothing. */
export function useSpotlightSettingsCommands() {
  const store = use(SpotlightSettingsContext);
  const enabled = useAction<[boolean], unknown>(store?.setEnabled ?? standBy);
  const shortcut = useAction<[string], unknown>(store?.setShortcut ?? standBy);
  return {
    setEnabled: enabled.dispatch,
    setShortcut: shortcut.dispatch,
    setRecording: store?.setRecording ?? ignore,
    isPending: enabled.isPending || shortcut.isPending,
    failure: enabled.failure ?? shortcut.failure,
  };
}
