import { join } from 'node:path';
import appPageBridge from '../../bridges/appPage.ts?script';
import type { Rect } from '../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { guardTambMainWindowNavigation } from '../../main-core/windows/navigationGuard.ts';
import { attachWindowStateEvents } from '../../main-core/windows/windowStateEvents.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { BoxPresence } from '../box/presence/boxPresence.ts';
import type { HostArea } from '../hostArea.ts';
import { createClientPersistenceStore } from './clientPersistence.ts';
import { notificationHandlers } from './notificationHandlers.ts';
import { persistenceHandlers } from './persistenceHandlers.ts';
import { createClientPresence } from './presence/clientPresence.ts';
import { createViewedAgents } from './presence/viewedAgents.ts';
import { settingsHandlers } from './settingsHandlers.ts';
import { updateHandlers } from './updateHandlers.ts';
import type { AppUpdates } from './updates/updateStatus.ts';
import { viewStateHandlers } from './viewStateHandlers.ts';
import { windowHandlers } from './windowHandlers.ts';
import { createPopoutWindow } from './windows/createPopoutWindow.ts';
import { createPopoutWindows } from './windows/popoutWindows.ts';
import { createAppWindowControls } from './windows/windowControls.ts';
import { feedWindowState } from './windows/windowStateFeed.ts';

export interface DesktopAreaDeps {
  core: HostCore;
  access: BackendAccess;
  boxPresence: BoxPresence;
  updates: AppUpdates;
}

/** The app's windows and settings, and what it keeps and tells of its user's doings. */
export function createDesktopArea({ core, access, boxPresence, updates }: DesktopAreaDeps): HostArea {
  const { runtime, mainWindows, pages, quitCauses, theme, windowState } = core;
  const getMainWindow = mainWindows.current;

  /** Where the displays can't be known, the window manager keeps the window in sight. */
  const workAreaAround = (window: Rect): Rect => {
    const { displays } = runtime.system;
    return displays.all().length > 0
      ? displays.near(window).workArea
      : { ...window, width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY };
  };

  const popouts = createPopoutWindows({
    createPopoutWindow: createPopoutWindow({
      runtime,
      bridge: appPageBridge,
      getBackground: theme.getWindowBackgroundColor,
      getMainWindow,
      getPopouts: () => popouts.windows(),
      prepare(window, agentId) {
        pages.admit(window, { role: 'popout', agentId });
        quitCauses.watchWindow(window);
        attachWindowStateEvents(window, windowState);
        feedWindowState(window, core);
        guardTambMainWindowNavigation(window.page, core.linksOf(window));
        noteFocus(window);
      },
    }),
    getMainWindow,
  });
  const noteFocus = (window: AppWindow | null) => window?.on('focused', () => popouts.noteFocused(window));
  noteFocus(getMainWindow());
  mainWindows.onChanged(noteFocus);

  const controls = createAppWindowControls({
    appWindowOf: pages.appWindowOf,
    isWindowShown: () => getMainWindow()?.state.isShown ?? false,
    focusMainWindow: () => getMainWindow()?.focus(),
    noteCloseWindow: quitCauses.noteRendererCloseWindow,
    getMainWindow,
    setTitleBarOverlayTone: (window, isOverlayTone) =>
      window.setTone({ titleBar: isOverlayTone ? '#00000000' : theme.getWindowBackgroundColor() }),
    workAreaFor: ({ state }) => workAreaAround(state.outer),
  });
  const presence = createClientPresence({ access });
  const viewedAgents = createViewedAgents({ presence, clock: core.clock });
  return {
    name: 'desktop',
    handlers: [
      windowHandlers({ core, controls, popouts }),
      viewStateHandlers({ presence, viewedAgents, boxPresence }),
      settingsHandlers(core),
      notificationHandlers(core),
      updateHandlers({ updates }),
      persistenceHandlers({
        store: createClientPersistenceStore(join(core.folders.userData, 'client-persistence')),
      }),
    ],
    dispose: viewedAgents.dispose,
  };
}
