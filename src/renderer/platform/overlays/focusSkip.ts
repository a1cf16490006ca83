import { tabbableElements } from '../input/tabbable.ts';
import { coveredRegionSelector, isInCoveredRegion } from './coveredRegions.ts';

const sentinelAttribute = 'data-focus-skip';

let users = 0;
let takeAway: (() => void) | null = null;

/**
 * Lets Tab pass over covered regions from either side, while a focus that is already inside can still leave.
 * Each installation looks again for what is covered.
 */
export function installFocusSkipSentinels(): () => void {
  users++;
  takeAway?.();
  takeAway = placeSentinels();
  parkFocus();
  let isInstalled = true;
  return () => {
    if (!isInstalled) return;
    isInstalled = false;
    takeAway?.();
    takeAway = --users > 0 ? placeSentinels() : null;
  };
}

function placeSentinels(): () => void {
  const sentinels: HTMLElement[] = [];
  const regions = [...document.querySelectorAll(coveredRegionSelector)];
  for (const region of regions) {
    const start = createSentinel(0);
    const end = createSentinel(0);
    region.before(start);
    region.after(end);
    sentinels.push(start, end);
    const cameFromInside = ({ relatedTarget }: FocusEvent) =>
      relatedTarget instanceof Node && region.contains(relatedTarget);
    start.addEventListener('focus', (event) => {
      if (cameFromInside(event)) focusBefore(start);
      else focusAfter(end);
    });
    end.addEventListener('focus', (event) => {
      if (cameFromInside(event)) focusAfter(end);
      else focusBefore(start);
    });
  }
  const park = createSentinel(-1);
  sentinels.at(-1)?.after(park);
  park.dataset.focusSkip = 'park';
  return () => {
    for (const sentinel of [...sentinels, park]) sentinel.remove();
  };
}

/** While nothing has the focus, Tab goes on from where it was last, which may lie in a covered region. */
function parkFocus(): void {
  if (document.activeElement !== document.body) return;
  const park = document.querySelector<HTMLElement>(`[${sentinelAttribute}="park"]`);
  park?.focus({ preventScroll: true });
  park?.blur();
}

function createSentinel(tabIndex: number): HTMLElement {
  const sentinel = document.createElement('span');
  sentinel.tabIndex = tabIndex;
  sentinel.setAttribute(sentinelAttribute, '');
  sentinel.setAttribute('aria-hidden', 'true');
  // Out of the flow, so that the layout around it stays as it is.
  sentinel.style.cssText = 'position: fixed; width: 1px; height: 0; outline: none';
  return sentinel;
}

const isBefore = (a: Node, b: Node) =>
  (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

const reachable = () =>
  tabbableElements(document).filter(
    (element) => !element.hasAttribute(sentinelAttribute) && !isInCoveredRegion(element),
  );

/** Past the last element, Tab begins at the first one again. */
function focusAfter(sentinel: HTMLElement): void {
  const elements = reachable();
  const next = elements.find((element) => isBefore(sentinel, element)) ?? elements[0];
  if (next) next.focus();
  else sentinel.blur();
}

function focusBefore(sentinel: HTMLElement): void {
  const elements = reachable();
  const previous = elements.findLast((element) => isBefore(element, sentinel)) ?? elements.at(-1);
  if (previous) previous.focus();
  else sentinel.blur();
}
