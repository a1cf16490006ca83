import type { ScrollerHost } from '../scroller/scrollerHost.ts';

export type RowPlace = 'above' | 'in-view' | 'below';

/** What the screen, find and the entry views may ask of the plane. The same object for the plane's life; it reaches
 * the `ref` just after the plane has mounted, before the first paint. */
export interface PlaneHandle {
  /**
   * Centres the entry's row. An answer with tables has several rows, of which `rowKey` picks one. Returns the row's
   * key, or null when no loaded row shows the entry.
   */
  scrollToEntry(entryId: string, how?: 'auto' | 'instant', rowKey?: string): string | null;
  /** Brings the first row after this moment, or the unread line above it, to the top. */
  revealBoundary(boundaryAt: number): void;
  /** Keeps the entry's row where it stands while it changes size. */
  holdEntry(entryId: string, mode: 'always' | 'unless-pinned'): void;
  scrollToBottom(): void;
  /** Its `subscribe` also tells when a row's place may have changed. */
  bottom: ScrollerHost['bottom'];
  /** Null while no line is among the rows. */
  unreadLinePlace(): RowPlace | null;
  /** Null for a key that no row has. */
  placeOfRow(rowKey: string): RowPlace | null;
  /** The messages below the unread line; null when that can't be told. Walks the rows, so don't ask at each scroll. */
  newMessageCount(): number | null;
  /** The element with the role `log`. */
  log(): HTMLElement | null;
}
