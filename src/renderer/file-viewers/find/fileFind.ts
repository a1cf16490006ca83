import { createFramePolicy } from '../../../foundation/page/frame.ts';
import type { TurnRun } from '../../../foundation/page/turnRun.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { clamp } from '../../../foundation/clamp.ts';
import { viewportAround } from '../../chat/code/lineWindow.ts';
import {
  clearHighlights,
  paintHighlights,
  SKIPPED_IN_FILES,
  textNodesOf,
} from '../../chat/find/findHighlighter.ts';
import { indexRowText, lowerForFind, occurrencesOf, rangesOf } from '../../chat/find/rowText.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { closedFind, type FileSearch, findControls } from './fileSearch.ts';

/** The search of a file's text, as it is drawn. */
export interface FileFind extends FileSearch {
  /** Makes this the element that is searched, until the returned function is called. */
  attach(element: Element | null): (() => void) | undefined;
}

/** The browser keeps every painted range up to date, so of very many matches only the nearest are painted. */
const MOST_PAINTED = 1000;

const nextFrame = createFramePolicy({ name: 'file-find' });

export function createFileFind(): FileFind {
  const state = createCell(closedFind, { name: 'file-find' });
  const isReady = createCell(false);
  let root: Element | null = null;
  let revealed: { query: string; current: number; node: Node } | null = null;
  let pending: TurnRun | null = null;

  const observer = new MutationObserver(() => {
    const { isOpen, query } = state.get();
    if (!isOpen || query === '') return;
    pending ??= nextFrame.arm(() => {
      pending = null;
      search();
      return 'done';
    });
  });

  function cancelPending() {
    pending?.dispose();
    pending = null;
  }

  function search() {
    cancelPending();
    const before = state.get();
    if (!root || !before.isOpen) {
      clearHighlights();
      revealed = null;
      return;
    }
    const { locale } = texts.get();
    const { query } = before;
    const lowered = lowerForFind(query, locale);
    const lines = query.trim() === '' ? [] : linesOf(root).map((nodes) => indexRowText(nodes, locale));
    const found = lines.flatMap((line) => {
      const starts = occurrencesOf(lowered, line.loweredText);
      return starts.map((start) => ({ line, start }));
    });
    const total = found.length;
    const current = clamp(before.current, 0, Math.max(0, total - 1));
    if (total !== before.total || current !== before.current) state.set({ ...before, total, current });

    const firstPainted = Math.max(0, current - MOST_PAINTED / 2);
    const painted = Map.groupBy(found.slice(firstPainted, firstPainted + MOST_PAINTED), ({ line }) => line);
    const ranges = Array.from(painted, ([line, matches]) =>
      rangesOf(
        line,
        matches.map(({ start }) => start),
        lowered.length,
      ),
    ).flat();
    const currentRange = ranges[current - firstPainted] ?? null;
    paintHighlights(ranges, currentRange);
    const node = currentRange?.startContainer;
    if (!currentRange || !node) revealed = null;
    else if (revealed?.query !== query || revealed.current !== current || revealed.node !== node) {
      revealed = { query, current, node };
      reveal(currentRange);
    }
  }

  return {
    state,
    isReady,
    attach(element) {
      if (!element) return undefined;
      root = element;
      isReady.set(true);
      element.setAttribute('data-file-find-root', '');
      observer.observe(element, { subtree: true, childList: true, characterData: true });
      search();
      return () => {
        observer.disconnect();
        cancelPending();
        element.removeAttribute('data-file-find-root');
        if (root === element) {
          root = null;
          isReady.set(false);
        }
        clearHighlights();
        revealed = null;
      };
    },
    ...findControls(state, search),
  };
}

const BLOCK = /^(?:P|H[1-6]|LI|TD|TH|PRE|BLOCKQUOTE|SECTION)$/;

/** The texts of a file's blocks, so that no match begins in one and ends in the next. */
function linesOf(root: Element): Text[][] {
  const lines: Text[][] = [];
  let last: Element | null | undefined;
  for (const node of textNodesOf(root, SKIPPED_IN_FILES)) {
    let block = node.parentElement;
    while (block && block !== root && !BLOCK.test(block.tagName)) block = block.parentElement;
    if (block === last) lines.at(-1)?.push(node);
    else lines.push([node]);
    last = block;
  }
  return lines;
}

/** Scrolls to the range itself, since the element around it may be as long as the file. */
function reveal(range: Range): void {
  const element = range.startContainer.parentElement;
  const viewport = element && viewportAround(element);
  if (!viewport) return;
  const match = range.getBoundingClientRect();
  const view = viewport.getBoundingClientRect();
  const isSeen = match.top >= view.top && match.bottom <= view.bottom;
  const isWithin = match.left >= view.left && match.right <= view.right;
  viewport.scrollBy({
    top: isSeen ? 0 : match.top - view.top - view.height / 3,
    left: isWithin ? 0 : match.left - view.left - view.width / 3,
    behavior: 'instant',
  });
}
