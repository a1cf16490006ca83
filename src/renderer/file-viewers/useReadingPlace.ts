import { type RefObject, useEffect } from 'react';
import { createFramePolicy } from '../../foundation/page/frame.ts';
import type { TurnRun } from '../../foundation/page/turnRun.ts';
import { createRecentlyUsed } from '../../foundation/recentlyUsed.ts';
import { viewportAround } from '../chat/code/lineWindow.ts';
import type { FileSearch } from './find/fileSearch.ts';

/** The element at the top of the view. Heights don't tell: much of a text is measured only once it is near. */
interface ReadingPlace {
  /** The path to the element: the index of each ancestor among its siblings, and then the element's own. */
  way: readonly number[];
  /** How much of the element lies above the view. */
  share: number;
}

/** Whatever comes near the view is measured only then, which moves the rest. */
const settling = createFramePolicy({ name: 'reading-place' });
const CALM_FRAMES = 4;

const placeOf = createRecentlyUsed<{ last: ReadingPlace | null }>(50);

function placeIn(root: Element, viewport: Element): ReadingPlace | null {
  if (viewport.scrollTop === 0) return null;
  const { top, height } = viewport.getBoundingClientRect();
  // Sticky elements are always at the top of the view.
  const isThere = (child: Element) =>
    child.contains(viewport) ||
    (viewport.contains(child) &&
      child.getBoundingClientRect().bottom > top &&
      getComputedStyle(child).position !== 'sticky');
  const way: number[] = [];
  let element = root;
  while (element.contains(viewport) || element.getBoundingClientRect().height > height) {
    const index = [...element.children].findIndex(isThere);
    const child = element.children[index];
    // The rows of a tree, and absolutely positioned children, are drawn only near the view, so their indexes change.
    if (!child || element.role === 'tree' || getComputedStyle(child).position === 'absolute') break;
    way.push(index);
    element = child;
  }
  const box = element.getBoundingClientRect();
  return { way, share: (top - box.top) / box.height };
}

/** Returns how far it had to scroll, or null when part of the path isn't there. */
function leadTo(root: Element, { way, share }: ReadingPlace): number | null {
  let element = root;
  for (const index of way) {
    const child = element.children[index];
    if (!child) return null;
    element = child;
  }
  const viewport = viewportAround(element);
  if (!viewport || !root.contains(viewport)) return null;
  const box = element.getBoundingClientRect();
  const top = box.top + share * box.height - viewport.getBoundingClientRect().top;
  const before = viewport.scrollTop;
  viewport.scrollBy({ top, behavior: 'instant' });
  return Math.abs(viewport.scrollTop - before);
}

/**
 * Opens a text again where the user stopped reading: it covers the window, so looking at anything else closes it. A
 * search leads to its matches instead.
 */
export function useReadingPlace(
  ref: RefObject<HTMLElement | null>,
  key: string,
  find?: Pick<FileSearch, 'state'>,
): void {
  useEffect(() => {
    const root = ref.current;
    if (!root) return undefined;
    const place = placeOf(key, () => ({ last: null }));
    const wanted = find?.state.get().isOpen ? null : place.last;
    let isReturning = wanted !== null;
    let run: TurnRun | null = null;
    const goBack = () => {
      if (!wanted || run || leadTo(root, wanted) === null) return;
      let calmFrames = 0;
      run = settling.arm(() => {
        calmFrames = (leadTo(root, wanted) ?? 0) < 1 ? calmFrames + 1 : 0;
        if (calmFrames < CALM_FRAMES) return 'again';
        stay();
        return 'done';
      });
    };
    // The text appears after its frame, and a long one in parts.
    const content = new MutationObserver(goBack);
    const stay = () => {
      isReturning = false;
      content.disconnect();
      run?.dispose();
    };
    if (wanted) content.observe(root, { childList: true, subtree: true });
    goBack();

    const ended = new AbortController();
    const listening = { capture: true, passive: true, signal: ended.signal };
    for (const input of ['wheel', 'pointerdown', 'keydown']) root.addEventListener(input, stay, listening);
    const note = ({ target }: Event) => {
      // Code and tables within the text scroll only sideways.
      if (isReturning || !(target instanceof Element) || target.scrollHeight <= target.clientHeight) return;
      place.last = placeIn(root, target);
    };
    root.addEventListener('scrollend', note, listening);
    return () => {
      stay();
      ended.abort();
    };
  }, [ref, key, find]);
}
