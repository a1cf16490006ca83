import { createListeners } from '../../../foundation/ports/listeners.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import type { SettingsPlace } from '../../../foundation/deeplink/settingsAnchors.ts';
import type { WindowState } from '../../../contracts/host/methods/windowsAndSettings.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

/** A Bot to turn to, perhaps with the beginning of a prompt. */
export interface FocusRequest {
  id: string;
  prompt?: string;
  /** Whether the prompt came by a link from outside, and so may be a stranger's. */
  isFromOutside?: boolean;
  /** Id of the thread to open. */
  taskId?: string;
  /** The entry to show, however far back it lies. */
  entryId?: string;
  /** A file of that entry, to be opened there. */
  fileName?: string | undefined;
}

/** The window that the page stands in. */
export interface DesktopWindowStore {
  /** Null until the host has told. */
  snapshots: CellView<WindowState | null>;
  minimize(): Promise<void>;
  toggleMaximize(): Promise<void>;
  close(): Promise<void>;
  /** Answers how much of the change the screen had room for. */
  resizeWidthBy(deltaWidth: number): Promise<number>;
  setTitleBarOverlayTone(isOverlayTone: boolean): Promise<void>;
  openChatPopout(chat: { agentId: string; at?: { x: number; y: number } }): Promise<void>;
  subscribeWindowFocus(fn: () => void): () => void;
  /** Requests from all over the page, for the views that draw the chats and the settings. */
  ingestFocusAgent(request: FocusRequest): void;
  subscribeFocusAgent(fn: (request: FocusRequest) => void): () => void;
  ingestOpenSettings(place: SettingsPlace | null): void;
  subscribeOpenSettings(fn: (place: SettingsPlace | null) => void): () => void;
  ingestDeepLink(link: AppLink): void;
  subscribeDeepLink(fn: (link: AppLink) => void): () => void;
  restore(): Promise<void>;
  dispose(): void;
}

export function createDesktopWindowStore(
  desktop: Pick<
    DesktopClient,
    | 'subscribe'
    | 'getWindowState'
    | 'minimizeWindow'
    | 'toggleMaximizeWindow'
    | 'closeWindow'
    | 'resizeWindowWidth'
    | 'setTitleBarOverlayTone'
    | 'openChatPopout'
  >,
): DesktopWindowStore {
  const state = createCell<WindowState | null>(null, { name: 'desktop-window' });
  const focus = createListeners();
  const focusRequests = createListeners<[FocusRequest]>();
  const settingsRequests = createListeners<[SettingsPlace | null]>();
  const links = createListeners<[AppLink]>();
  const stopListening = desktop.subscribe({
    'window-state-changed': (next) => state.set(next),
    'window-focus': () => focus.tell(),
    'focus-agent': focusRequests.tell,
    'notification-chime': () =>
      void import('./chime.ts')
        .then(({ playChime }) => playChime())
        .catch((error: unknown) => captureError(error, { area: 'desktop-window', level: 'warning' })),
  });

  return {
    snapshots: state,
    minimize: () => desktop.minimizeWindow(),
    toggleMaximize: () => desktop.toggleMaximizeWindow(),
    close: () => desktop.closeWindow(),
    resizeWidthBy: (deltaWidth) => desktop.resizeWindowWidth({ deltaWidth }),
    setTitleBarOverlayTone: (isOverlayTone) => desktop.setTitleBarOverlayTone({ isOverlayTone }),
    openChatPopout: ({ agentId, at = null }) => desktop.openChatPopout({ agentId, at }),
    subscribeWindowFocus: focus.add,
    ingestFocusAgent: focusRequests.tell,
    subscribeFocusAgent: focusRequests.add,
    ingestOpenSettings: settingsRequests.tell,
    subscribeOpenSettings: settingsRequests.add,
    ingestDeepLink: links.tell,
    subscribeDeepLink: links.add,
    async restore() {
      desktop.getWindowState().then(
        (known) => state.update((told) => told ?? known),
        (error: unknown) => captureError(error, { area: 'desktop-window', level: 'warning' }),
      );
    },
    dispose: stopListening,
  };
}
