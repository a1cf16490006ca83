import type { ThemePreference } from '../../../contracts/host/desktopSettings.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createHostSetting, type HostReadDeps } from '../reads/hostReads.ts';

/** The theme that the user chose, and what that comes to at the moment. */
export function createThemeStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, connect, ingest, write, dispose } = createHostSetting(deps, {
    domain: 'theme',
    operation: 'getThemeState',
    seed: desktop.initialThemeState,
    read: () => desktop.getThemeState(),
  });
  const choose = async (preference: ThemePreference): Promise<void> => {
    await write(() => desktop.setThemePreference({ preference }));
  };
  return { snapshots, connect, ingestChanged: ingest, choose, dispose };
}

/** Null until the user has chosen. */
export function createBotColorInChatStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, connect, ingest, write, dispose } = createHostSetting(deps, {
    domain: 'theme',
    operation: 'getBotColorInChatEnabled',
    seed: desktop.initialBotColorInChatEnabled,
    read: () => desktop.getBotColorInChatEnabled(),
  });
  const setEnabled = (enabled: boolean) => write(() => desktop.setBotColorInChatEnabled({ enabled }));
  return { snapshots, connect, ingestChanged: ingest, setEnabled, dispose };
}

export function createLanguageStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const { snapshots, connect, ingest, write, dispose } = createHostSetting(deps, {
    domain: 'language',
    operation: 'getLanguageState',
    seed: desktop.initialLanguageState,
    read: () => desktop.getLanguageState(),
  });
  const setPreference = (preference: ArgsOf<'setLanguagePreference'>['preference']) =>
    write(() => desktop.setLanguagePreference({ preference }));
  return { snapshots, connect, ingestChanged: ingest, setPreference, dispose };
}
