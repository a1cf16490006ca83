import { clamp } from '../../../../foundation/clamp.ts';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { horizontalWheelDelta, wheelDelta } from '../../behaviours/wheelDelta.ts';
import { type ThumbGeometry, thumbGeometry } from './thumbGeometry.ts';

export interface ScrollAreaControllerOptions {
  viewport: HTMLElement;
  /** Inside the viewport; its size is watched. */
  content: HTMLElement;
  scrollbar: HTMLElement;
  thumb: HTMLElement;
  direction: 'horizontal' | 'vertical';
  /** A wheel that only turns one way scrolls a horizontal area as well. */
  mapVerticalWheelToHorizontal?: boolean;
  /** Told which ends have more content beyond them: top and bottom, or left and right. */
  onFadeEdgesChange?: (atStart: boolean, atEnd: boolean) => void;
  onScrollableChange?: (isScrollable: boolean) => void;
}

/** Nearer to an end than this, nothing worth a fade is hidden. */
const fadeThresholdPx = 5;
const activeThumb = 'ui-scroll-area__thumb--active';

/** Draws the scrollbar of one axis, and passes on what happens to it. */
export class ScrollAreaController {
  /** A wheel that has been still for this long begins a new gesture. */
  static readonly WHEEL_GESTURE_RESET_MS = 150;
  static readonly #wheelGesture = createDelayPolicy({
    name: 'wheel-gesture',
    delayMs: ScrollAreaController.WHEEL_GESTURE_RESET_MS,
  });
  static readonly #waiting = new Set<ScrollAreaController>();
  static #frame: number | undefined;

  /** The start of a vertical track may lie under a header. */
  thumbInsetStart = 0;
  readonly #options: ScrollAreaControllerOptions;
  readonly #isHorizontal: boolean;
  readonly #listeners = new AbortController();
  readonly #sizes = new ResizeObserver(() => this.#requestUpdate());
  #geometry: ThumbGeometry;
  #fadeEdges: readonly [boolean, boolean] = [false, false];
  #reportedScrollable: boolean | undefined;
  #wheelAxis: 'horizontal' | 'vertical' | undefined;
  #wheelTimer: Handle | undefined;
  #endDrag: (() => void) | undefined;

  constructor(options: ScrollAreaControllerOptions) {
    this.#options = options;
    this.#isHorizontal = options.direction === 'horizontal';
    this.#geometry = thumbGeometry(this.readDimensions());
  }

  attach(): void {
    const { viewport, content, scrollbar, thumb } = this.#options;
    const { signal } = this.#listeners;
    viewport.addEventListener('scroll', () => this.#requestUpdate(), { signal, passive: true });
    thumb.addEventListener('pointerdown', (event) => this.handleThumbDown(event), { signal });
    scrollbar.addEventListener('pointerdown', (event) => this.handleTrackDown(event), { signal });
    this.attachWheelForwarding();
    this.#sizes.observe(viewport);
    this.#sizes.observe(content);
    this.#draw();
  }

  detach(): void {
    this.#listeners.abort();
    this.#sizes.disconnect();
    this.#endDrag?.();
    this.#releaseWheel();
    ScrollAreaController.#waiting.delete(this);
    if (ScrollAreaController.#waiting.size === 0) ScrollAreaController.#cancelFrame();
  }

  readDimensions() {
    const { viewport, scrollbar } = this.#options;
    if (this.#isHorizontal) {
      const overflowPx = viewport.scrollWidth - viewport.clientWidth;
      return {
        trackPx: scrollbar.clientWidth,
        viewportPx: viewport.clientWidth,
        contentPx: viewport.scrollWidth,
        offsetPx: this.#isRightToLeft() ? overflowPx + viewport.scrollLeft : viewport.scrollLeft,
      };
    }
    return {
      trackPx: Math.max(0, scrollbar.clientHeight - this.thumbInsetStart),
      viewportPx: viewport.clientHeight,
      contentPx: viewport.scrollHeight,
      offsetPx: viewport.scrollTop,
    };
  }

  applyFadeEdges(): void {
    const { viewportPx, contentPx, offsetPx } = this.readDimensions();
    const atStart = offsetPx > fadeThresholdPx;
    const atEnd = contentPx - viewportPx - offsetPx > fadeThresholdPx;
    if (atStart === this.#fadeEdges[0] && atEnd === this.#fadeEdges[1]) return;
    this.#fadeEdges = [atStart, atEnd];
    this.#options.onFadeEdgesChange?.(atStart, atEnd);
  }

  applyThumbStyle(): void {
    const { scrollbar, thumb, onScrollableChange } = this.#options;
    const { isScrollable, thumbPx, thumbOffsetPx } = this.#geometry;
    thumb.style.width = this.#isHorizontal ? `${thumbPx}px` : '';
    thumb.style.height = this.#isHorizontal ? '' : `${thumbPx}px`;
    thumb.style.transform = this.#isHorizontal
      ? `translateX(${thumbOffsetPx}px)`
      : `translateY(${this.thumbInsetStart + thumbOffsetPx}px)`;
    scrollbar.dataset['scrollable'] = String(isScrollable);
    if (isScrollable === this.#reportedScrollable) return;
    this.#reportedScrollable = isScrollable;
    onScrollableChange?.(isScrollable);
  }

  handleThumbDown(event: PointerEvent): void {
    if (event.button !== 0) return;
    event.preventDefault();
    const { viewport, thumb } = this.#options;
    const pointOf = (at: PointerEvent) => (this.#isHorizontal ? at.clientX : at.clientY);
    const scrollSide = this.#isHorizontal ? 'scrollLeft' : 'scrollTop';
    const from = { point: pointOf(event), scroll: viewport[scrollSide] };
    const drag = new AbortController();

    this.#endDrag = () => {
      this.#endDrag = undefined;
      drag.abort();
      thumb.classList.remove(activeThumb);
      if (thumb.hasPointerCapture(event.pointerId)) thumb.releasePointerCapture(event.pointerId);
    };
    thumb.setPointerCapture(event.pointerId);
    thumb.classList.add(activeThumb);
    const follow = (move: PointerEvent) => {
      viewport[scrollSide] = from.scroll + this.#geometry.scrollForThumbMove(pointOf(move) - from.point);
    };
    thumb.addEventListener('pointermove', follow, { signal: drag.signal });
    for (const end of ['pointerup', 'pointercancel'] as const) {
      thumb.addEventListener(end, () => this.#endDrag?.(), { signal: drag.signal });
    }
  }

  handleTrackDown(event: PointerEvent): void {
    const { viewport, scrollbar, thumb } = this.#options;
    if (event.button !== 0 || thumb.contains(event.target as Node)) return;
    const track = scrollbar.getBoundingClientRect();
    if (!this.#isHorizontal) {
      viewport.scrollTop = this.#geometry.scrollForTrackPoint(
        event.clientY - track.top - this.thumbInsetStart,
      );
    } else if (this.#isRightToLeft()) {
      viewport.scrollLeft = -this.#geometry.scrollForTrackPoint(track.right - event.clientX);
    } else {
      viewport.scrollLeft = this.#geometry.scrollForTrackPoint(event.clientX - track.left);
    }
  }

  attachWheelForwarding(): void {
    const forward = this.#isHorizontal
      ? (event: WheelEvent) => this.#forwardHorizontalWheel(event)
      : (event: WheelEvent) => {
          const { viewport } = this.#options;
          viewport.scrollTop += wheelDelta(event, viewport).yPx;
        };
    this.#options.scrollbar.addEventListener('wheel', forward, {
      signal: this.#listeners.signal,
      passive: false,
    });
  }

  #forwardHorizontalWheel(event: WheelEvent): void {
    const { viewport, mapVerticalWheelToHorizontal } = this.#options;
    const overflowPx = viewport.scrollWidth - viewport.clientWidth;
    if (overflowPx <= 0) return;
    let deltaPx: number | null;
    if (mapVerticalWheelToHorizontal) {
      deltaPx = horizontalWheelDelta(event, viewport, this.#isRightToLeft() ? 'rtl' : 'ltr');
      if (deltaPx === null) return;
    } else {
      if (this.#axisOfGesture(event) === 'vertical') return;
      deltaPx = event.ctrlKey ? null : wheelDelta(event, viewport).xPx;
    }
    event.preventDefault();
    event.stopPropagation();
    if (!deltaPx) return;
    const [least, most] = this.#isRightToLeft() ? [-overflowPx, 0] : [0, overflowPx];
    viewport.scrollLeft = clamp(viewport.scrollLeft + deltaPx, least, most);
  }

  /** A gesture keeps the axis that it began with, or a page would twitch under an unsteady finger. */
  #axisOfGesture(event: WheelEvent): 'horizontal' | 'vertical' {
    this.#wheelAxis ??= Math.abs(event.deltaX) > Math.abs(event.deltaY) ? 'horizontal' : 'vertical';
    this.#wheelTimer?.dispose();
    this.#wheelTimer = ScrollAreaController.#wheelGesture.arm(() => this.#releaseWheel());
    return this.#wheelAxis;
  }

  #releaseWheel(): void {
    this.#wheelTimer?.dispose();
    this.#wheelTimer = undefined;
    this.#wheelAxis = undefined;
  }

  #isRightToLeft(): boolean {
    return this.#isHorizontal && getComputedStyle(this.#options.viewport).direction === 'rtl';
  }

  #draw(): void {
    this.#geometry = thumbGeometry(this.readDimensions());
    this.applyFadeEdges();
    this.applyThumbStyle();
  }

  /** Draws all waiting scrollbars of the page in one frame. */
  #requestUpdate(): void {
    ScrollAreaController.#waiting.add(this);
    ScrollAreaController.#frame ??= requestAnimationFrame(() => {
      ScrollAreaController.#frame = undefined;
      const waiting = [...ScrollAreaController.#waiting];
      ScrollAreaController.#waiting.clear();
      for (const controller of waiting) controller.#draw();
    });
  }

  static #cancelFrame(): void {
    if (ScrollAreaController.#frame !== undefined) cancelAnimationFrame(ScrollAreaController.#frame);
    ScrollAreaController.#frame = undefined;
  }
}
