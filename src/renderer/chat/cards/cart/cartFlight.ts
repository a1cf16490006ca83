import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { centreOf, findProductImageNear, type Point } from '../products/findProductImageNear.ts';
import './cart.css';

const SQUARE_PX = 56;
const DURATION_MS = 620;
const ARC_PX = 80;
const FORWARD_SPIN_DEG = 360;
const RISE = 'cubic-bezier(0.33, 0.67, 0.67, 1)';
const FALL = 'cubic-bezier(0.33, 0, 0.67, 0.33)';
/** Faint copies that follow, and then the picture itself. */
const COPIES = [
  { lagMs: 60, opacity: 0.12 },
  { lagMs: 30, opacity: 0.25 },
  { lagMs: 0, opacity: 1 },
];

/** Four tracks that run together, each on an element of its own, outermost first. */
function cartFlightKeyframes(
  start: Point,
  end: Point,
): Record<'line' | 'lift' | 'spin' | 'shrink', Keyframe[]> {
  const at = ({ x, y }: Point) => ({
    translate: `${x - SQUARE_PX / 2}px ${y - SQUARE_PX / 2}px`,
    opacity: 1,
  });
  const controlY = Math.max(0, Math.min(start.y, end.y) - ARC_PX);
  // How far the middle of the curve with that control point lies from the middle of the straight line.
  const liftPx = (2 * controlY - start.y - end.y) / 4;
  return {
    line: [at(start), at(end)],
    lift: [
      { translate: '0 0', easing: RISE },
      { translate: `0 ${liftPx}px`, easing: FALL },
      { translate: '0 0' },
    ],
    spin: [{ rotate: '0deg' }, { rotate: `${end.x < start.x ? -360 : FORWARD_SPIN_DEG}deg` }],
    shrink: [{ scale: 1, easing: FALL }, { scale: 0.45 }],
  };
}

function squareOf(picture: HTMLImageElement): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  const px = Math.round(SQUARE_PX * devicePixelRatio);
  Object.assign(canvas, { width: px, height: px });
  canvas.style.width = `${SQUARE_PX}px`;
  const { naturalWidth: width, naturalHeight: height } = picture;
  const scale = px / Math.min(width, height);
  canvas
    .getContext('2d')
    ?.drawImage(picture, (px - width * scale) / 2, (px - height * scale) / 2, width * scale, height * scale);
  return canvas;
}

/** Throws the product's picture from beside the anchor into the Bot's cart. The layer removes itself. */
export function launchCartFlight(agentId: string, anchor: Element, imageUrl: string): void {
  const picture = findProductImageNear(anchor, imageUrl);
  // A stage has a cart button of its own, above that of the chat.
  const target = [...document.querySelectorAll(`[data-cart-target="${CSS.escape(agentId)}"]`)].at(-1);
  if (!picture || !target || prefersReducedMotion()) return;
  const tracks = Object.values(cartFlightKeyframes(centreOf(picture), centreOf(target)));

  // A popover, to stand above everything else.
  const layer = Object.assign(document.createElement('div'), {
    className: 'tamb-cart-flight',
    popover: 'manual',
    ariaHidden: 'true',
    dir: 'ltr',
  });
  document.body.append(layer);
  layer.showPopover();
  const animations = COPIES.flatMap(({ lagMs, opacity }) => {
    let parent: HTMLElement = layer;
    const running = tracks.map((keyframes) => {
      parent = parent.appendChild(document.createElement('div'));
      return parent.animate(keyframes, { duration: DURATION_MS, delay: lagMs, fill: 'both' });
    });
    layer.lastElementChild?.setAttribute('data-cart-flight-lag', String(lagMs));
    parent.appendChild(squareOf(picture)).style.opacity = String(opacity);
    return running;
  });
  void Promise.allSettled(animations.map(({ finished }) => finished)).then(() => layer.remove());
}
