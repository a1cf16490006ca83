/**
 * All that the app relies on in the remote-desktop client that the box serves. The local cloud's client keeps to it,
 * too.
 */

export const isVncPagePath = (pathname: string): boolean => pathname.endsWith('/vnc.html');

export const VNC_ELEMENT_IDS = {
  canvas: 'vnc-screen',
  clipboard: 'vnc-clipboard',
  controlBar: 'vnc-bar',
  controlBarHandle: 'vnc-bar-handle',
  controlBarAnchor: 'vnc-bar-anchor',
  status: 'vnc-status',
  logo: 'vnc-logo',
  transition: 'vnc-transition',
} as const;

/** Class of the control bar while it is unfolded. */
export const VNC_OPEN_CLASS = 'vnc-open';

export const VNC_STATES = ['loading', 'connecting', 'connected', 'disconnecting', 'reconnecting'] as const;
export type VncState = (typeof VNC_STATES)[number] | 'disconnected';

/** On the root element. A client that is disconnected carries none of them. */
export const vncStateClass = (state: (typeof VNC_STATES)[number]): string => `vnc-${state}`;

/** Relative to the page. The first exports a `VncClientUi` as `ui`, the second the class `Session`. */
export const VNC_MODULES = { ui: './client/ui.js', session: './client/session.js' } as const;

export interface VncClientUi {
  isConnected: boolean;
  /** The session, from the start of an attempt to the end of its connection. */
  session: VncSession | null;
  /** Off until there has been a connection. */
  mayReconnect: boolean;
  connect(): void;
  /** Such as `path` and `reconnect`. */
  readSetting(name: string): unknown;
  forceSetting(name: string, value: string | boolean): void;
}

/** One connection to the desktop. The server sends a frame only when it was asked for one. */
export interface VncSession {
  /** From 0 to 9. */
  setQuality(level: number): void;
  sendKey(key: string, isDown: boolean): void;
  sendPointer(x: number, y: number, buttons: number): void;
  /** Puts the text into the desktop's clipboard. */
  paste(text: string): void;
  requestFrame(): void;
  /** Each message from the socket. */
  receive(data: string | ArrayBuffer): void;
  /** Each drawing operation. */
  draw(update: unknown): void;
}
