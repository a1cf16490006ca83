import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const EDGE_MARGIN_PX = 12;
const COLUMN_BOTTOM_MARGIN_PX = 64;
const FLASH_MS = 1200;

const scrollFor = (overStart: number, overEnd: number) => (overStart > 0 ? -overStart : Math.max(0, overEnd));

/** Scrolls the item's track alone: `scrollIntoView` would move the conversation too. */
export function keepInView(item: HTMLElement, behavior: ScrollBehavior): void {
  const track = item.parentElement;
  if (!track) return;
  const [outer, inner] = [track.getBoundingClientRect(), item.getBoundingClientRect()];
  if (track.dataset.placesTrack === 'column') {
    const top = scrollFor(
      outer.top + EDGE_MARGIN_PX - inner.top,
      inner.bottom - (outer.bottom - COLUMN_BOTTOM_MARGIN_PX),
    );
    track.scrollBy({ top, behavior });
  } else {
    const left = scrollFor(
      outer.left + EDGE_MARGIN_PX - inner.left,
      inner.right - (outer.right - EDGE_MARGIN_PX),
    );
    track.scrollBy({ left, behavior });
  }
}

/** The item that lists the place, beside the map that holds `within`. */
export function listingItemOf(within: Element, placeId: string): HTMLElement | undefined {
  const items = within.closest('[data-places-map]')?.querySelectorAll<HTMLElement>('[data-place-id]') ?? [];
  return [...items].find(({ dataset }) => dataset.placeId === placeId);
}

/** Leads from a pin to its item in the listing. */
export function activatePin(event: { currentTarget: Element }, placeId: string): void {
  const item = listingItemOf(event.currentTarget, placeId);
  if (!item) return;
  keepInView(item, prefersReducedMotion() ? 'auto' : 'smooth');
  (item.querySelector('button') ?? item).focus({ preventScroll: true });
  const colour = getComputedStyle(item).getPropertyValue('--mivren-text-secondary');
  item.animate(
    { outlineColor: ['transparent', colour, colour, 'transparent'], offset: [0, 0.15, 0.7, 1] },
    { duration: FLASH_MS, easing: 'ease-out' },
  );
}
