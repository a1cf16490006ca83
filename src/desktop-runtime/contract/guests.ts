import type { Page } from './pages.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';

/** The rules for one kind of guests. None of them can download, whatever its partition. */
export interface Partition {
  /** Gets the browser's own name, and gives the one that sites are told. */
  nameBrowser(fn: (own: string) => string): void;
  /** Asked once for each kind, when a guest is attached. Without a judge it gets none. */
  judgePermission(fn: (kind: string, url: string) => boolean): void;
  judgeRequest(patterns: readonly string[], fn: (url: string) => boolean): Stop;
}

export interface Partitions {
  named(name: string): Partition;
  onCreated(fn: (partition: Partition) => void): Stop;
}

export interface GuestOptions {
  url: string;
  partition: string;
  /** Whether the host of its address may be this computer, or one of its network. */
  mayBeLocal?: boolean;
  /** Whether it reaches public hosts besides that of its address. */
  reachesPublicHosts?: boolean;
  /** Two classic scripts that run before any of the guest's: one in a world of its own, one in the guest's. */
  bridge?: { own: string; inPage: string };
  args?: readonly string[];
}

/** The guest's page. Its main frame is the guest's own document. */
export type GuestPage = Pick<
  Page,
  | 'url'
  | 'isGone'
  | 'onLoaded'
  | 'onLoadFailed'
  | 'onProcessGone'
  | 'onNavigation'
  | 'judgeNavigation'
  | 'judgeNewWindow'
  | 'onInput'
  | 'run'
>;

/** A page of another site within a page of the app. It lives until it is ended, or its owner's document is gone. */
export interface Guest {
  readonly page: GuestPage;
  readonly options: GuestOptions;
  /** The guest loads once its owner has a frame with these attributes. */
  readonly frame: { src: string; sandbox: string; allow: string };
  /** Sends a value to the bridge of the guest's present document. */
  tell(channel: string, value: Value): void;
  onNote(fn: (channel: string, value: Value) => void): Stop;
  /** A guest's bridge reaches these handlers and none of the app's own channels. */
  serve(channel: string, fn: (value: Value) => Promise<Value>): void;
  end(): void;
  onEnded(fn: () => void): Stop;
}

export interface GuestHost {
  /** Null keeps the guest out; the returned options are the ones that count. A page without a judge gets no guests. */
  judgeAttach(owner: Page, fn: (guest: GuestOptions) => GuestOptions | null): Stop;
  attach(owner: Page, wish: GuestOptions): Guest | null;
  /** Called before anything of the guest loads. */
  onAttached(fn: (guest: Guest) => void): Stop;
  /** Ends all guests, and removes what they and those before them have stored. */
  clear(): Promise<void>;
}

/** What a guest's bridge script finds in its world, as `bridge`. */
export interface GuestChannels {
  readonly args: readonly string[];
  note(channel: string, value: Value): void;
  call(channel: string, value: Value): Promise<Value>;
  onTold(channel: string, fn: (value: Value) => void): Stop;
  /** Calls what the script in the guest's world has offered. The guest can tamper with arguments and answer. */
  inPage(name: string, args: readonly unknown[]): unknown;
}

/** What the script in the guest's own world finds there, as `offer`. */
export type OfferToBridge = (operations: Record<string, (...args: never[]) => unknown>) => void;
