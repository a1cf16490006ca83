import type { Viewport } from '../layout/types.ts';
import { isWithinPixel } from '../layout/viewport.ts';

/** The scroll element as the engine reads and writes it. While it can't be read, the last viewport stands in. */
export interface Surface {
  readonly element: HTMLElement | null;
  readonly isHidden: boolean;
  /** The element while it is bound and shown. One that has lost its box is noted as hidden here. */
  readable(): HTMLElement | null;
  readScrollTopPx(): number;
  readHeightPx(): number;
  /** Gives the position that the element took. */
  writeScrollTopPx(px: number): number;
  bind(element: HTMLElement): void;
  unbind(): void;
  hide(): void;
  show(): void;
}

const boundElements = new WeakSet<HTMLElement>();

export function assertUnbound(element: HTMLElement): void {
  if (boundElements.has(element)) throw new RangeError('the scroll element is bound to another scroller');
}

export function createSurface(deps: { lastViewport(): Viewport; onHide(): void }): Surface {
  let element: HTMLElement | null = null;
  let isHidden = false;
  /** The browser snaps a write to device pixels. As long as the view stays there, it counts as exactly placed. */
  let lastWrite: { askedPx: number; snappedPx: number } | undefined;

  function hide() {
    if (isHidden) return;
    isHidden = true;
    deps.onHide();
  }
  function readable() {
    if (element && !isHidden && element.clientHeight <= 0) hide();
    return isHidden ? null : element;
  }
  function readScrollTopPx() {
    const livePx = readable()?.scrollTop;
    if (livePx === undefined) return deps.lastViewport().scrollTopPx;
    if (livePx === lastWrite?.snappedPx) return lastWrite.askedPx;
    lastWrite = undefined;
    return livePx;
  }
  return {
    get element() {
      return element;
    },
    get isHidden() {
      return isHidden;
    },
    readable,
    readScrollTopPx,
    readHeightPx: () => readable()?.clientHeight ?? deps.lastViewport().viewportHeightPx,
    writeScrollTopPx(askedPx) {
      if (!element) return readScrollTopPx();
      element.scrollTop = askedPx;
      const snappedPx = element.scrollTop;
      lastWrite = isWithinPixel(askedPx, snappedPx) ? { askedPx, snappedPx } : undefined;
      return lastWrite ? askedPx : snappedPx;
    },
    bind(next) {
      assertUnbound(next);
      boundElements.add(next);
      element = next;
    },
    unbind() {
      if (element) boundElements.delete(element);
      element = null;
      isHidden = false;
      lastWrite = undefined;
    },
    hide,
    show() {
      isHidden = false;
    },
  };
}
