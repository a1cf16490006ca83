import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';

const OPENING_MS = 260;
const CLOSING_MS = 200;
const FADE_MS = 150;
const CURVE = 'cubic-bezier(0.2, 0, 0, 1)';
const MOST_ANCESTORS = 8;
/** Edges that lie closer together than this are taken for one. */
const SAME_EDGE_PX = 1;

/** The two edges that meet at each corner, from the top left on, clockwise. */
const CORNERS = [
  ['borderTopLeftRadius', 'top', 'left'],
  ['borderTopRightRadius', 'top', 'right'],
  ['borderBottomRightRadius', 'bottom', 'right'],
  ['borderBottomLeftRadius', 'bottom', 'left'],
] as const;

export interface ImageFlight {
  /** Flies a copy of the picture to the target, which is hidden meanwhile. */
  land(target: Element | null, options: FlightOptions): void;
}

interface FlightOptions {
  isClosing: boolean;
  /** For a picture that flies along with another transition. */
  durationMs?: number | undefined;
  onLanded?: () => void;
}

interface End {
  box: DOMRect;
  radii: string;
  element: HTMLElement;
}

const endOf = (element: HTMLElement): End => ({
  element,
  box: element.getBoundingClientRect(),
  radii: effectiveCornerRadii(element),
});

const isEmpty = ({ width, height }: DOMRect) => width === 0 || height === 0;

const frameOf = ({ box: { left, top, width, height }, radii }: End): Keyframe => ({
  left: `${left}px`,
  top: `${top}px`,
  width: `${width}px`,
  height: `${height}px`,
  borderRadius: radii,
});

/**
 * The corner radii as they appear. Where a frame clips the element at a corner that both share, the frame's radius
 * counts.
 */
function effectiveCornerRadii(element: HTMLElement): string {
  const view = element.ownerDocument.defaultView;
  if (!view) return '0px';
  const box = element.getBoundingClientRect();
  const own = view.getComputedStyle(element);
  const radii: string[] = CORNERS.map(([radius]) => own[radius]);
  let ancestor = element.parentElement;
  for (let level = 0; ancestor && level < MOST_ANCESTORS; level++, ancestor = ancestor.parentElement) {
    const style = view.getComputedStyle(ancestor);
    if (style.overflowX === 'visible' && style.overflowY === 'visible') continue;
    const frame = ancestor.getBoundingClientRect();
    CORNERS.forEach(([radius, ...edges], corner) => {
      if (edges.every((edge) => Math.abs(box[edge] - frame[edge]) <= SAME_EDGE_PX))
        radii[corner] = style[radius];
    });
  }
  return radii.map((radius) => radius.split(' ', 1)[0]).join(' ');
}

/** Null where nothing should fly. To be called before the view changes. */
export function captureImageFlight(image: Element | null): ImageFlight | null {
  if (!(image instanceof HTMLImageElement) || !image.checkVisibility() || prefersReducedMotion()) return null;
  const source = endOf(image);
  if (isEmpty(source.box)) return null;
  const src = image.currentSrc || image.src;
  const { objectFit, backgroundColor } = getComputedStyle(image);

  return {
    land(target, { isClosing, durationMs = isClosing ? CLOSING_MS : OPENING_MS, onLanded }) {
      const end = target instanceof HTMLImageElement ? endOf(target) : null;
      if (!end || isEmpty(end.box)) return onLanded?.();
      const page = end.element.ownerDocument;
      const picture = Object.assign(page.createElement('img'), { alt: '', draggable: false, src });
      Object.assign(picture.style, {
        display: 'block',
        width: '100%',
        height: '100%',
        objectFit,
        backgroundColor,
      });
      const copy = Object.assign(page.createElement('div'), { ariaHidden: 'true', popover: 'manual' });
      Object.assign(copy.style, {
        ...frameOf(end),
        position: 'fixed',
        right: 'auto',
        bottom: 'auto',
        margin: '0',
        padding: '0',
        border: '0',
        overflow: 'hidden',
        background: 'transparent',
        pointerEvents: 'none',
      });
      copy.append(picture);
      page.body.append(copy);
      // In the top layer, above dialogs and stages.
      copy.showPopover();

      const hidden = [source.element, end.element];
      for (const element of hidden) element.style.visibility = 'hidden';
      const landed = () => {
        for (const element of hidden) element.style.visibility = '';
        copy.remove();
        onLanded?.();
      };
      copy
        .animate([frameOf(source), frameOf(end)], {
          duration: durationMs,
          easing: CURVE,
        })
        .finished.then(landed, landed);
    },
  };
}

/** For an element that leaves without a flight. */
export function fadeOut(element: Element | null, onFaded: () => void): void {
  if (!(element instanceof HTMLElement) || !element.checkVisibility()) return onFaded();
  const { opacity } = getComputedStyle(element);
  for (const running of element.getAnimations()) running.cancel();
  element.style.pointerEvents = 'none';
  element
    .animate({ opacity: [opacity, '0'] }, { duration: FADE_MS, easing: 'ease-out', fill: 'forwards' })
    .finished.then(onFaded, onFaded);
}
