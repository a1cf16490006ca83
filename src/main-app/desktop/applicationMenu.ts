import type { PendingRestart, UpdateState } from '../../contracts/host/updateStatus.ts';
import type { MenuItem, System } from '../../desktop-runtime/contract/system.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { messages } from './updates/messages.ts';

export type AppMenuUpdateItem =
  { kind: 'hidden' } | { kind: 'check'; isEnabled: boolean } | { kind: 'restart'; version: string };

/** Null until there is something that could update the app. */
function updateItemOf(state: UpdateState | null): AppMenuUpdateItem {
  if (!state) return { kind: 'hidden' };
  switch (state.type) {
    case 'disabled':
    case 'move-required':
      return { kind: 'hidden' };
    case 'ready':
      return { kind: 'restart', version: state.version };
    default:
      return { kind: 'check', isEnabled: state.type === 'idle' };
  }
}

export interface ApplicationMenu {
  /** Draws it anew, such as for another language. */
  reinstall(): void;
  reinstallIfUpdateItemChanged(): void;
  getPendingRestartToUpdate(): PendingRestart | null;
  confirmRestartToUpdate(version: string): void;
}

/** The menu beside the apple. A restart chosen there is first confirmed in the window. */
export function installApplicationMenu(deps: {
  menu: NonNullable<System['menu']>;
  appName: string;
  texts: Texts;
  readUpdateState(): UpdateState | null;
  checkForUpdates(): void;
  focusMainWindow(): void;
  emitRestartToUpdate(wish: PendingRestart): void;
  quit(): void;
}): ApplicationMenu {
  const { menu, appName, texts } = deps;
  let installed: AppMenuUpdateItem = { kind: 'hidden' };
  let pending: PendingRestart | null = null;

  const askToRestart = (version: string) => {
    pending = { version };
    deps.focusMainWindow();
    deps.emitRestartToUpdate(pending);
  };
  const itemsOf = (item: AppMenuUpdateItem): MenuItem[] => {
    if (item.kind === 'hidden') return [];
    if (item.kind === 'restart')
      return [
        { label: texts.say(messages.restartToUpdate), onChosen: () => askToRestart(item.version) },
        'line',
      ];
    const { isEnabled } = item;
    return [
      { label: texts.say(messages.checkForUpdates), isEnabled, onChosen: deps.checkForUpdates },
      'line',
    ];
  };
  const install = (item: AppMenuUpdateItem) => {
    installed = item;
    const quit = { label: texts.say(messages.quitApp, { appName }), keys: 'Cmd+Q', onChosen: deps.quit };
    menu.set([{ label: appName, items: [...itemsOf(item), quit] }]);
  };
  const current = () => updateItemOf(deps.readUpdateState());
  install(current());

  return {
    reinstall: () => install(current()),
    reinstallIfUpdateItemChanged() {
      const item = current();
      if (JSON.stringify(item) !== JSON.stringify(installed)) install(item);
    },
    getPendingRestartToUpdate: () => pending,
    confirmRestartToUpdate(version) {
      // A later click may have asked for a newer one.
      if (pending?.version === version) pending = null;
    },
  };
}
