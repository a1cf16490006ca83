import { wrapBridgeCall } from './bridgeFailures.ts';

// LATER(quick-chat): the floating panel's page reaches the host through this.

type Call<Args extends unknown[] = [], Result = void> = (...args: Args) => Promise<Result>;

export interface QuickWindowSettings {
  isEnabled: boolean;
  shortcut: string | null;
}

/** What the floating panel's page can ask of the host. */
export interface QuickWindowBridge {
  readSettings: Call<[], QuickWindowSettings>;
  setEnabled: Call<[isEnabled: boolean], QuickWindowSettings>;
  setShortcut: Call<[shortcut: string | null], QuickWindowSettings>;
  /** While the user presses a new shortcut, the old one must not act. */
  setRecording: Call<[isRecording: boolean]>;
  setReady: Call;
  requestDismiss: Call;
  dismiss: Call;
  holdOpen: Call<[isHeld: boolean]>;
  openChat: Call<[agentId: string]>;
  subscribe(listener: (event: unknown) => void): () => void;
}

const methods = [
  'readSettings',
  'setEnabled',
  'setShortcut',
  'setRecording',
  'setReady',
  'requestDismiss',
  'dismiss',
  'holdOpen',
  'openChat',
] as const satisfies readonly (keyof QuickWindowBridge)[];

/** The same functions, with refusals as stores and screens know them. */
export function createQuickWindowAdapter(bridge: QuickWindowBridge): QuickWindowBridge {
  const calls = methods.map((method) => {
    const call = bridge[method] as Call<unknown[], unknown>;
    return [method, (...args: unknown[]) => wrapBridgeCall(method, {}, () => call(...args))];
  });
  return {
    ...Object.fromEntries(calls),
    subscribe: (listener) => bridge.subscribe(listener),
  } as QuickWindowBridge;
}
