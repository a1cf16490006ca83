import type { Page } from './pages.ts';
import type { Port } from '../../foundation/ports/port.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { AppWindow } from './windows.ts';

/** Read off the calling script's own context, never off its message. */
export interface Sender {
  page: Page;
  frame: { url: string; isTop: boolean };
  window: AppWindow | null;
}

/** The host's side of the page bridge. */
export interface Channels {
  /** One handler per channel. A call that nobody serves is rejected at once. */
  serve(channel: string, fn: (from: Sender, value: Value) => Promise<Value>): void;
  /** Running calls still get their answer. */
  stop(channel: string): void;
  /** The page is blocked meanwhile, so the answer must not wait for anything. */
  serveNow(channel: string, fn: (from: Sender) => Value): void;
  onNote(channel: string, fn: (from: Sender, value: Value) => void): Stop;
  /** A page that is gone gets nothing. */
  tell(page: Page, channel: string, value: Value, ports?: Port[]): void;
  tellAll(channel: string, value: Value): void;
}

/** What a bridge script finds in its world, and hands on to the page as it sees fit. */
export interface BridgeChannels {
  readonly args: readonly string[];
  call(channel: string, value: Value): Promise<Value>;
  callNow(channel: string): Value;
  note(channel: string, value: Value): void;
  onTold(channel: string, fn: (value: Value, ports: readonly MessagePort[]) => void): Stop;
  /** The path behind a file that the user picked or dropped; null for one that a script made. */
  pathOf(file: File): Promise<string | null>;
  /** Puts a frozen object into the page's own world, before its first script. */
  expose(name: string, api: Record<string, unknown>): void;
}
