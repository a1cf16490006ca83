import { join } from 'node:path';
import appPageBridge from '../../bridges/appPage.ts?script';
import type { Rect } from '../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { TAMB_OPEN_DEEP_LINK_URL } from '../../foundation/deeplink/appLinks.ts';
import { removeLeftoversIn } from '../../foundation/durable/leftovers.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { guardTambMainWindowNavigation } from '../../main-core/windows/navigationGuard.ts';
import { attachPopoutStateEvents } from './windows/windowStateEvents.ts';
import type { AccountAdmission } from '../accounts/accountAdmission.ts';
import type { AccountTracker } from '../accounts/accountTracker.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { BoxArea } from '../box/area.ts';
import type { BoxPresence } from '../box/presence/boxPresence.ts';
import type { ConnectivityEdges } from '../box/presence/connectivityEdges.ts';
import type { HostArea } from '../hostArea.ts';
import { whenPageLeaves } from '../main-edge/whenPageLeaves.ts';
import { createClientPersistenceStore } from './clientPersistence.ts';
import { cloudAgentHandlers } from './cloudAgentHandlers.ts';
import { contactCardHandlers } from './contactCard.ts';
import { createLastWrites } from './lastWrites.ts';
import { persistenceHandlers } from './persistenceHandlers.ts';
import { createClientPresence } from './presence/clientPresence.ts';
import { createComputerViews } from './presence/computerViews.ts';
import { createForegroundReports } from './presence/foregroundReports.ts';
import { createDesktopIdleMonitor, type DesktopIdleMonitor } from './presence/idleMonitor.ts';
import { createViewedAgents } from './presence/viewedAgents.ts';
import type { RosterPhotos } from './rosterPhotos.ts';
import { settingsHandlers } from './settingsHandlers.ts';
import { watchPrompts } from './updates/restart/promptWatch.ts';
import { viewStateHandlers } from './viewStateHandlers.ts';
import { windowHandlers } from './windowHandlers.ts';
import { attachWindowInput } from './windows/attachWindowInput.ts';
import { type ChatWindows, createChatWindows } from './windows/chatWindows.ts';
import { forwardFocus } from './windows/focusForwarding.ts';
import { createPopoutWindow } from './windows/createPopoutWindow.ts';
import { createPopoutWindows } from './windows/popoutWindows.ts';
import { recoverPage } from './windows/recoverPage.ts';
import { createAppWindowControls } from './windows/windowControls.ts';
import { feedWindowState } from './windows/windowStateFeed.ts';

export interface DesktopAreaDeps {
  core: HostCore;
  access: BackendAccess;
  admission: Pick<AccountAdmission, 'getStatus'>;
  tracker: Pick<AccountTracker, 'follow'>;
  boxPresence: BoxPresence;
  connectivity: Pick<ConnectivityEdges, 'onReturn'>;
  syncWindowFocused: BoxArea['syncWindowFocused'];
  rosterPhotos: RosterPhotos;
  onOpenedOutside(url: string): void;
}

export interface DesktopArea extends HostArea {
  idle: DesktopIdleMonitor;
  chats: ChatWindows;
  /** The Bot whose chat the main window shows, whether or not anybody looks at it. */
  viewingAgentId(): string | null;
  closeAfterWrites(window: AppWindow): void;
}

/** The app's windows and settings, and what it stores and reports of what the user does. */
export function createDesktopArea({
  core,
  access,
  admission,
  tracker,
  boxPresence,
  connectivity,
  syncWindowFocused,
  rosterPhotos,
  onOpenedOutside,
}: DesktopAreaDeps): DesktopArea {
  const { runtime, mainWindows, pages, quitCauses, theme, windowState } = core;
  const { websiteUrl } = core.environment;
  const getMainWindow = mainWindows.current;

  /** Where the displays can't be known, the window manager keeps the window in sight. */
  const workAreaAround = (window: Rect): Rect => {
    const { displays } = runtime.system;
    return displays.all().length > 0
      ? displays.near(window).workArea
      : { ...window, width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY };
  };

  const input = attachWindowInput(core);
  const lastWrites = createLastWrites<AppWindow>({
    clock: core.clock,
    tellPage: ({ page }) => core.emitToPage(page, 'close-began', {}),
    whenPageEnds({ page }, fn) {
      if (page.isGone || page.hasCrashed) fn();
      return whenPageLeaves(pages, page, fn);
    },
  });
  const popouts = createPopoutWindows({
    createPopoutWindow: createPopoutWindow({
      runtime,
      bridge: appPageBridge,
      drawScript: core.tracedPages.drawScript,
      getBackground: theme.getWindowBackgroundColor,
      getMainWindow,
      getPopouts: () => popouts.windows(),
      prepare(window, agentId) {
        pages.admit(window, { role: 'popout', agentId });
        quitCauses.watchWindow(window);
        attachPopoutStateEvents(window, windowState, core.isQuitting);
        feedWindowState(window, core);
        guardTambMainWindowNavigation(window.page, core.linksOf(window));
        chats.watch(window);
        forwardFocus(window, {
          core,
          idle,
          syncWindowFocused,
          // The main window's focus is told to all pages.
          emitWindowFocus: () => core.emitToPage(window.page, 'window-focus', {}),
        });
        input.attachChordForwarding(window);
        recoverPage(window, core, core.isQuitting);
        window.onCloseAsked((ask) => {
          ask.refuse();
          lastWrites.closeAfterWrites(window);
        });
      },
    }),
    getMainWindow,
  });

  const controls = createAppWindowControls({
    appWindowOf: pages.appWindowOf,
    isWindowShown: () => getMainWindow()?.state.isShown ?? false,
    // Wherever it is: behind others, put away, or closed.
    focusMainWindow: () => runtime.life.raiseLink(TAMB_OPEN_DEEP_LINK_URL),
    noteCloseWindow: quitCauses.noteRendererCloseWindow,
    getMainWindow,
    setTitleBarOverlayTone: (window, isOverlayTone) =>
      window.setTone({ titleBar: isOverlayTone ? '#00000000' : theme.getWindowBackgroundColor() }),
    workAreaFor: ({ state }) => workAreaAround(state.outer),
    clock: core.clock,
  });
  const kept = join(core.folders.userData, 'client-persistence');
  const prompts = watchPrompts(createClientPersistenceStore(kept), core.clock);
  void removeLeftoversIn(kept, core.clock.now());
  const presence = createClientPresence({ access });
  const idle = createDesktopIdleMonitor(runtime.system.power);
  const viewedAgents = createViewedAgents({
    presence,
    isWatched: (page) =>
      pages.appWindowOf(page)?.state.isFocused === true && !idle.isLocked() && !idle.isIdle(),
    clock: core.clock,
  });
  connectivity.onReturn(viewedAgents.noteReturn);
  const foreground = createForegroundReports({
    presence,
    viewedAgents,
    isInFront: () =>
      [getMainWindow(), ...popouts.windows()].some((window) => window?.state.isFocused) && !idle.isLocked(),
    isSignedIn: async () => (await admission.getStatus()).kind === 'logged-in',
    clock: core.clock,
  });
  connectivity.onReturn(foreground.noteAttentionMoved);
  // A user who signs in or switches accounts within the app is in front of it already.
  tracker.follow(() => foreground.noteAttentionMoved());
  const noteAttentionMoved = () => {
    viewedAgents.noteAttentionMoved();
    foreground.noteAttentionMoved();
  };
  const chats = createChatWindows({
    core,
    popouts,
    viewedAgents: { shownIn: viewedAgents.shownIn, noteAttentionMoved },
    idle,
  });
  chats.watch(getMainWindow());
  mainWindows.onChanged(chats.watch);

  return {
    name: 'desktop',
    idle,
    chats,
    viewingAgentId() {
      const window = getMainWindow();
      return (window && viewedAgents.shownIn(window.page)?.agentId) ?? null;
    },
    closeAfterWrites: lastWrites.closeAfterWrites,
    isTransferring: prompts.isSending,
    handlers: [
      windowHandlers({ core, controls, popouts, onOpenedOutside }),
      viewStateHandlers({
        presence,
        viewedAgents,
        computerViews: createComputerViews({ pages, boxPresence }),
      }),
      settingsHandlers(core),
      contactCardHandlers({
        name: runtime.facts.appName,
        folder: core.folders.userData,
        pictures: runtime.pictures,
        rosterPhotos,
        openFile: runtime.system.openFile,
      }),
      cloudAgentHandlers({ system: runtime.system, websiteUrl: websiteUrl.tamb ?? websiteUrl.mivren }),
      persistenceHandlers({
        store: prompts.store,
        getStatus: admission.getStatus,
        onReadyToClose: (page) => lastWrites.noteDone(pages.appWindowOf(page)),
      }),
    ],
    async finishBeforeQuit() {
      const windows = [getMainWindow(), ...popouts.windows()].filter((window) => window !== null);
      await Promise.all([viewedAgents.leaveAll(), ...windows.map(lastWrites.collect)]);
    },
    noteAccountDeparted() {
      viewedAgents.noteAccountDeparted();
      presence.noteAccountDeparted();
      foreground.noteAccountDeparted();
    },
    noteTeamChanged: null,
    dispose: viewedAgents.noteAccountDeparted,
  };
}
