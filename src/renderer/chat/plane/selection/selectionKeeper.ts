import { createListeners, type Stop } from '../../../../foundation/ports/listeners.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import {
  type Bookmark,
  bookmarkOf,
  captureSelection,
  isMovedByCommit,
  lengthOf,
  restoreSelectionEndpoint,
  rowOf,
  type SelectionEndpoints,
} from './bookmark.ts';

/** Puts the reader's selection back when drawing a row again has taken it away. */
export class SelectionKeeper {
  readonly #listeners = createListeners();
  #root: HTMLElement | null = null;
  #endpoints: SelectionEndpoints | null = null;
  #bookmark: Bookmark | null = null;

  attachRoot(root: HTMLElement | null): void {
    this.#root?.removeEventListener('pointerdown', this.#onPointerDown);
    this.#root = root;
    root?.addEventListener('pointerdown', this.#onPointerDown, { passive: true });
    if (this.#endpoints || this.#bookmark) this.#capture();
  }

  readonly subscribe = (listener: () => void): Stop => {
    const stop = this.#listeners.add(listener);
    document.addEventListener('selectionchange', this.#capture);
    return () => {
      stop();
      if (this.#listeners.count === 0) document.removeEventListener('selectionchange', this.#capture);
    };
  };

  readonly getSnapshot = (): SelectionEndpoints | null => this.#endpoints;

  restoreSelectionAfterCommit(): void {
    const [root, bookmark] = [this.#root, this.#bookmark];
    if (!root || !bookmark) return;
    const anchor = restoreSelectionEndpoint(root, bookmark.anchor);
    const focus = restoreSelectionEndpoint(root, bookmark.focus);
    const selection = document.getSelection();
    if (!anchor || !focus || !selection) return void (this.#bookmark = null);

    const hasChanged =
      anchor.recovered ||
      focus.recovered ||
      lengthOf(anchor.node) !== bookmark.anchor.boundaryLength ||
      lengthOf(focus.node) !== bookmark.focus.boundaryLength;
    const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
    if (!anchorNode || !focusNode || !root.contains(anchorNode) || !root.contains(focusNode))
      return void (this.#bookmark = null);
    const ends = [
      { point: bookmark.anchor, kept: anchor, now: { node: anchorNode, offset: anchorOffset } },
      { point: bookmark.focus, kept: focus, now: { node: focusNode, offset: focusOffset } },
    ];
    const moved = ends.filter(({ kept, now }) => now.node !== kept.node || now.offset !== kept.offset);
    if (moved.length > 0) {
      const isDamaged =
        selection.isCollapsed ||
        (hasChanged && moved.every(({ point, now }) => isMovedByCommit(root, point, now)));
      // Otherwise the user has selected something else.
      if (!isDamaged) return void (this.#bookmark = null);
      if (hasChanged) selection.setBaseAndExtent(anchor.node, anchor.offset, focus.node, focus.offset);
    }
    if (hasChanged) this.#bookmark = bookmarkOf(root, anchor, focus);
  }

  readonly #capture = (): void => {
    const captured = this.#root && captureSelection(this.#root);
    const endpoints = captured?.endpoints ?? null;
    this.#bookmark = captured?.bookmark ?? null;
    if (structuralEquals(endpoints, this.#endpoints)) return;
    this.#endpoints = endpoints;
    this.#listeners.tell();
  };

  readonly #onPointerDown = ({ target }: Event): void => {
    if (this.#root && target instanceof Node && rowOf(this.#root, target)) this.#bookmark = null;
  };
}

/** The ids of the rows from one end of the selection to the other. */
export function selectedRowSpan(
  endpoints: SelectionEndpoints | null,
  models: readonly { rowId: string }[],
): string[] {
  if (!endpoints) return [];
  // Searches from the end, where text is mostly selected while rows change.
  const found = [endpoints.anchorRowKey, endpoints.focusRowKey]
    .map((key) => (key === null ? -1 : models.findLastIndex(({ rowId }) => rowId === key)))
    .filter((index) => index !== -1);
  return found.length === 0
    ? []
    : models.slice(Math.min(...found), Math.max(...found) + 1).map(({ rowId }) => rowId);
}
