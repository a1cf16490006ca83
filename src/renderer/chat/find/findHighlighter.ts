import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import './findHighlights.css';
import {
  type FindHit,
  findMatchesInRows,
  type FoundInRows,
  type IndexedRow,
  indexRowText,
} from './rowText.ts';

export interface FindRequest {
  query: string;
  current: FindHit | null;
  /** Another number brings the current hit into view again, even if it is the same one. */
  step: number;
}

export interface FindHighlighter {
  /** Reads the rows ahead of the first query. */
  warm(root: Element): void;
  paint(root: Element, request: FindRequest): void;
  dispose(): void;
}

const ALL_HITS = 'tamb-find';
const CURRENT_HIT = 'tamb-find-current';
/**
 * Hits are counted in the entries, so no other text in a row may be painted: mark it `data-find-skip`. A whole card,
 * which can be copied all the same, gets the value "card".
 */
const SKIPPED =
  'time, style, .tamb-formula, [hidden], [aria-hidden="true"], [data-find-skip], [data-find-field]';
/** In a file, what is shown is also what is counted. */
export const SKIPPED_IN_FILES = 'time, style, [hidden], [aria-hidden="true"], [data-find-skip=""]';
/** Text fields and drawings whose text is counted. They can be marked only as a whole. */
const FIELD = '[data-find-field]';
const FIELD_MARK = 'data-find-mark';

/** Paints through the highlight registry: wrapping text in elements would wake its own observer. */
export function createFindHighlighter(): FindHighlighter {
  let root: Element | null = null;
  let indexed: { locale: string; rows: IndexedRow[] } | null = null;
  let painted: (FindRequest & { locale: string }) | null = null;
  let revealed: { step: number; node: Node } | null = null;
  let isDirty = false;

  const observer = new MutationObserver(() => {
    noteChange();
    if (root && painted) paint(root, painted);
  });

  function noteChange() {
    isDirty = true;
    indexed = null;
  }

  function forget() {
    observer.disconnect();
    root = indexed = painted = revealed = null;
  }

  function attach(element: Element) {
    if (element !== root) {
      forget();
      root = element;
      observer.observe(element, {
        subtree: true,
        childList: true,
        characterData: true,
        attributeFilter: ['data-row-key'],
      });
    }
    if (observer.takeRecords().length > 0) noteChange();
  }

  function rowsOf(element: Element, locale: string): IndexedRow[] {
    if (indexed?.locale !== locale) indexed = { locale, rows: indexRows(element, locale) };
    return indexed.rows;
  }

  function paint(element: Element, { query, current, step }: FindRequest) {
    attach(element);
    const { locale } = texts.get();
    if (!isDirty && areJsonValuesEqual(painted, { query, current, step, locale })) return;
    const found = findMatchesInRows(query, locale, () => rowsOf(element, locale), current);
    paintHighlights(found.ranges, found.currentRange);
    markFields(element, found);
    painted = { query, current, step, locale };
    isDirty = false;
    const node = found.currentRange?.startContainer ?? found.currentField;
    if (!node || (revealed?.node === node && revealed.step === step)) return;
    revealed = { step, node };
    const shown = node instanceof Element ? node : node.parentElement;
    if (shown) reveal(element, shown);
  }

  /** A row at the end of a growing answer can be scrolled to only once it has been measured, some frames later. */
  function reveal(log: Element, shown: Element, framesLeft = 30) {
    shown.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const turn = revealed;
    if (framesLeft === 0 || !isOutOfView(log, shown)) return;
    requestAnimationFrame(() => {
      if (revealed === turn) reveal(log, shown, framesLeft - 1);
    });
  }

  return {
    paint,
    warm(element) {
      attach(element);
      rowsOf(element, texts.get().locale);
    },
    dispose() {
      if (root) markFields(root, { fields: [], currentField: null });
      forget();
      clearHighlights();
    },
  };
}

function isOutOfView(log: Element, shown: Element): boolean {
  const [view, place] = [log.getBoundingClientRect(), shown.getBoundingClientRect()];
  return place.bottom < view.top || place.top > view.bottom;
}

export function paintHighlights(ranges: readonly Range[], current: Range | null): void {
  CSS.highlights.set(ALL_HITS, highlightOf(ranges, 0));
  CSS.highlights.set(CURRENT_HIT, highlightOf(current ? [current] : [], 1));
}

function markFields(
  root: Element,
  { fields, currentField }: Pick<FoundInRows, 'fields' | 'currentField'>,
): void {
  for (const field of root.querySelectorAll(`[${FIELD_MARK}]`))
    if (!fields.some((found) => found === field)) field.removeAttribute(FIELD_MARK);
  for (const field of fields) field.setAttribute(FIELD_MARK, field === currentField ? 'current' : 'hit');
}

export function clearHighlights(): void {
  CSS.highlights.delete(ALL_HITS);
  CSS.highlights.delete(CURRENT_HIT);
}

const indexRows = (root: Element, locale: string): IndexedRow[] =>
  Array.from(root.querySelectorAll('[data-row-key]'), (element) => ({
    element,
    index: indexRowText(element.matches(SKIPPED) ? [] : [...textNodesOf(element)], locale),
    fields: [...element.querySelectorAll<HTMLElement>(FIELD)],
  }));

export function* textNodesOf(element: Element, skipped = SKIPPED): Generator<Text> {
  for (const child of element.childNodes) {
    if (child instanceof Text) yield child;
    else if (child instanceof Element && !child.matches(skipped)) yield* textNodesOf(child, skipped);
  }
}

function highlightOf(ranges: readonly Range[], priority: number): Highlight {
  const highlight = new Highlight();
  for (const range of ranges) highlight.add(range);
  highlight.priority = priority;
  return highlight;
}
