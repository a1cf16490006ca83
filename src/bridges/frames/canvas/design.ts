import {
  type DesignSelection,
  DESIGN_RECTS_MESSAGE,
  type FollowedPlace,
  type FramePoint,
  type FrameRect,
  MOST_PICKED_CHARACTERS,
  MOST_STACK_ENTRIES,
} from '../../../foundation/frames/canvasFrame.ts';
import { hear, tell } from './talk.ts';
import { indexText, offsetOf, rangeOf } from './textIndex.ts';

let isActive = false;
let places: readonly FollowedPlace[] = [];

const rectOf = (target: Element | Range): FrameRect => {
  const { x, y, width, height } = target.getBoundingClientRect();
  return { x, y, width, height };
};

/** The end of a text, where a mark leaves it readable. */
function endOf(range: Range): FramePoint {
  const { right, bottom } = [...range.getClientRects()].at(-1) ?? range.getBoundingClientRect();
  return { x: right, y: bottom };
}

const textOf = (element: Element) => element.textContent.replace(/\s+/g, ' ').trim();

const NAMED_BY_TEXT = 'h1, h2, h3, h4, h5, h6, button, a, th, td, li, label, summary, figcaption, p';
const LONGEST_LABEL = 80;
const labelOf = (element: Element) => {
  const given = element.getAttribute('aria-label') ?? element.getAttribute('alt');
  const name = given ?? (element.matches(NAMED_BY_TEXT) ? textOf(element) : '');
  return name.slice(0, LONGEST_LABEL);
};
/** Joins all cells, since many rows may have the same text in one of them. */
const labelOfRow = ({ cells }: HTMLTableRowElement) =>
  [...cells].map(textOf).filter(Boolean).join(', ').slice(0, LONGEST_LABEL);

function pathOf(element: Element): number[] {
  const path: number[] = [];
  for (let node = element; node !== document.body && node.parentElement; node = node.parentElement)
    path.unshift([...node.parentElement.children].indexOf(node));
  return path;
}

function stackOf(element: Element): DesignSelection['stack'] {
  const stack: DesignSelection['stack'] = [];
  let isNamed = false;
  for (let node: Element | null = element; node && node !== document.body; node = node.parentElement) {
    let label = node instanceof HTMLTableRowElement ? labelOfRow(node) : labelOf(node);
    // Most of what a Bot builds is plain boxes. The nearest text then tells which of them it is, if that text is short.
    if (!isNamed && label === '' && textOf(node).length <= LONGEST_LABEL) label = textOf(node);
    isNamed ||= label !== '';
    stack.push({ label });
  }
  return stack.length > 0 ? stack.slice(0, MOST_STACK_ENTRIES) : [{ label: '' }];
}

function pick(element: Element): DesignSelection {
  const selected = getSelection();
  const facts = { stack: stackOf(element), tag: element.localName.slice(0, 32) };
  const text = selected?.toString().trim() ?? '';
  if (!selected || selected.rangeCount === 0 || text === '')
    return {
      ...facts,
      kind: 'element',
      text: textOf(element).slice(0, MOST_PICKED_CHARACTERS),
      rect: rectOf(element),
      path: pathOf(element),
    };
  const range = selected.getRangeAt(0);
  const textOffset = offsetOf(indexText(), range.startContainer, range.startOffset);
  return {
    ...facts,
    kind: 'text',
    text: text.slice(0, MOST_PICKED_CHARACTERS),
    rect: rectOf(range),
    point: endOf(range),
    ...(textOffset !== undefined && { textOffset }),
  };
}

/** Shows what a click would pick. */
const outline = document.createElement('div');
outline.style.cssText =
  'position:fixed;z-index:2147483647;pointer-events:none;border:2px solid var(--tamb-accent);border-radius:6px';

function pointAt(target: EventTarget | null): void {
  if (!(target instanceof Element) || target === document.documentElement) return outline.remove();
  const { x, y, width, height } = rectOf(target);
  Object.assign(outline.style, {
    left: `${x - 3}px`,
    top: `${y - 3}px`,
    width: `${width + 6}px`,
    height: `${height + 6}px`,
  });
  document.documentElement.append(outline);
}

const elementAt = (path: readonly number[]) =>
  path.reduce<Element | undefined>((element, index) => element?.children[index], document.body);

let isPending = false;
function followSoon(): void {
  if (isPending || places.length === 0) return;
  isPending = true;
  requestAnimationFrame(() => {
    isPending = false;
    const index = places.some(({ text }) => text) ? indexText() : null;
    const rects = places.map(({ id, path, text }) => {
      const element = path && elementAt(path);
      const range = text && index && rangeOf(index, text.offset, text.length);
      const target = element ?? range;
      return { id, rect: target ? rectOf(target) : null, ...(range && { point: endOf(range) }) };
    });
    tell('design-rects', { rects }, DESIGN_RECTS_MESSAGE);
  });
}

/** Lets the user pick what a comment is about. Meanwhile nothing of the canvas reacts. */
export function serveDesign(): void {
  hear('design', (message) => {
    isActive = message.isActive === true;
    places = (message.places as FollowedPlace[] | undefined) ?? [];
    document.documentElement.toggleAttribute('data-tamb-design', isActive);
    if (!isActive) outline.remove();
    // What was picked has its mark by now.
    getSelection()?.removeAllRanges();
    followSoon();
  });
  addEventListener('pointermove', ({ target }) => isActive && pointAt(target), true);
  for (const name of ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'dblclick', 'submit'])
    addEventListener(name, (event) => isActive && event.stopImmediatePropagation(), true);
  addEventListener(
    'click',
    (event) => {
      if (!isActive || !(event.target instanceof Element)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      tell('design-selection', { selection: pick(event.target) });
      outline.remove();
    },
    true,
  );
  for (const name of ['scroll', 'resize'])
    addEventListener(name, followSoon, { capture: true, passive: true });
  new MutationObserver(followSoon).observe(document, { childList: true, subtree: true, characterData: true });
}
