import { type EdgeDeclaration, rpcMethod } from '../../foundation/edge/declaration.ts';
import { flag, nonEmptyText, number } from '../../foundation/validate/namedValidators.ts';

/** What the settings show of the window that a global shortcut brings up. */
export interface QuickChatSnapshot {
  isAvailable: boolean;
  /** The desktop lets no application hold keys for itself. */
  isUnsupported: boolean;
  settings: { isEnabled: boolean; shortcut: string };
  /** Whether another app holds the shortcut. */
  isShortcutTaken: boolean;
}

/** Each showing of the window has its number. What is said about an earlier one changes nothing. */
export interface QuickChatEvents {
  'settings-changed': QuickChatSnapshot;
  presented: { presentationId: number };
  'dismiss-requested': { presentationId: number };
}

const methods = {
  readSettings: rpcMethod<QuickChatSnapshot>().noArgs,
  setEnabled: rpcMethod<QuickChatSnapshot>().args({ enabled: flag }),
  setShortcut: rpcMethod<QuickChatSnapshot>().args({ shortcut: nonEmptyText }),
  /** While the user presses a new shortcut, the old one must not act. */
  setRecording: rpcMethod().args({ isRecording: flag }),
  setReady: rpcMethod().args({ isReady: flag }),
  /** The window is as high as what it shows. */
  setHeight: rpcMethod().args({ height: number }),
  requestDismiss: rpcMethod().noArgs,
  dismiss: rpcMethod().args({ presentationId: number }),
  /** The window stays until the user comes back: a file is being picked. */
  holdOpen: rpcMethod().noArgs,
  /** The dialog for files is closed, and some window managers turn to another application then. */
  takeFocusBack: rpcMethod().noArgs,
  /** The prompt is stored, and the main window has to send it. */
  noteWritten: rpcMethod().noArgs,
  openChat: rpcMethod().args({ agentId: nonEmptyText }),
};

/** Between the host and the pages that show Quick Chat or its settings. */
export const quickChatEdge: EdgeDeclaration<typeof methods, QuickChatEvents> = {
  edge: 'quick-chat',
  methods,
  hasEvents: true,
};
