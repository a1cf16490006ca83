import type { Page, PageOptions } from './pages.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';

export interface Partition {
  browserName: string;
  judgePermission(fn: (kind: string, url: string) => boolean): void;
  judgeDownload(fn: () => boolean): void;
  judgeRequest(patterns: readonly string[], fn: (url: string) => boolean): Stop;
}

export interface Partitions {
  named(name: string): Partition;
  onCreated(fn: (partition: Partition) => void): Stop;
}

export interface GuestOptions extends PageOptions {
  url: string;
}

export interface GuestHost {
  /** Null keeps the guest out; the returned options are the ones that count. */
  judgeAttach(page: Page, fn: (guest: GuestOptions) => GuestOptions | null): Stop;
  onAttached(fn: (guest: Page, owner: Page) => void): Stop;
}

/** The embedding page's hold on its guest. */
export interface GuestView {
  load(url: string): void;
  send(channel: string, value: Value): void;
  onNote(channel: string, fn: (value: Value) => void): Stop;
  run<T extends Value>(script: string): Promise<T>;
  on(what: 'navigated' | 'document-ready' | 'load-failed', fn: (url: string) => void): Stop;
}
