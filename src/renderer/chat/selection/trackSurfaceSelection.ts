import {
  isSameRange,
  readSelection,
  type SelectionSnapshot,
  TOOLBAR_ATTRIBUTE,
} from './selectionSnapshot.ts';
import { wholeParagraphOf } from './wholeParagraph.ts';

/**
 * Says when a toolbar belongs beside the selection: not while the pointer is still drawing it, and not for a
 * range that the user has dismissed, until the selection becomes another or the user presses elsewhere.
 */
export function trackSurfaceSelection(
  document: Document,
  onChange: (shown: SelectionSnapshot | null) => void,
  accepts: (surface: Element) => boolean,
): { dismiss(): void; stop(): void } {
  let shown: SelectionSnapshot | null = null;
  let press: { pointerId: number; rangeBefore: Range | undefined } | null = null;
  let dismissed: Range | null = null;
  const read = () => readSelection(document, accepts);

  // A selection whose text leaves the page collapses without an event.
  const removals = new MutationObserver(() => {
    if (!read()) show(null);
  });
  function show(next: SelectionSnapshot | null) {
    if (next === shown || isSameRange(next?.range, shown?.range)) return;
    if (!next) removals.disconnect();
    else if (!shown) removals.observe(document, { childList: true, subtree: true, characterData: true });
    shown = next;
    onChange(next);
  }

  const onPointerDown = ({ target, button, isPrimary, pointerId }: PointerEvent) => {
    if (target instanceof Element && target.closest(`[${TOOLBAR_ATTRIBUTE}]`)) return;
    press = button === 0 && isPrimary ? { pointerId, rangeBefore: read()?.range } : null;
    dismissed = null;
    show(null);
  };
  const onPointerUp = ({ pointerId }: PointerEvent) => {
    if (press?.pointerId !== pointerId) return;
    const snapshot = read();
    if (snapshot && isSameRange(snapshot.range, press.rangeBefore)) dismissed = snapshot.range;
    else show(snapshot);
    press = null;
  };
  const onClick = ({ detail }: MouseEvent) => {
    const range = detail === 3 ? read()?.range : null;
    if (!range) return;
    // The browser selects up to the next words, and the middle mouse button would paste what is between, too.
    const { startContainer, startOffset, endContainer, endOffset } = wholeParagraphOf(range) ?? range;
    document.getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
  };
  const onPointerCancel = ({ pointerId }: PointerEvent) => {
    if (press?.pointerId !== pointerId) return;
    press = null;
    show(null);
  };
  const onSelectionChange = () => {
    if (press) return;
    const snapshot = read();
    if (isSameRange(snapshot?.range, dismissed)) return;
    dismissed = null;
    show(snapshot);
  };
  const onWindowBlur = () => {
    if (!press) return;
    press = null;
    show(read());
  };

  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('pointerdown', onPointerDown, { signal, capture: true });
  document.addEventListener('pointerup', onPointerUp, { signal, capture: true });
  document.addEventListener('click', onClick, { signal });
  document.addEventListener('pointercancel', onPointerCancel, { signal, capture: true });
  document.addEventListener('selectionchange', onSelectionChange, { signal });
  document.defaultView?.addEventListener('blur', onWindowBlur, { signal });
  show(read());

  return {
    dismiss() {
      dismissed = shown?.range ?? null;
      show(null);
    },
    stop() {
      listening.abort();
      show(null);
    },
  };
}
