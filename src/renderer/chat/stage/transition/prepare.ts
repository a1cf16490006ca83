import { stageMarkers } from '../markers.ts';
import { mayAnimate } from '../motion.ts';
import { fixedCover } from './fixedCover.ts';
import { buildMirrorLayer } from './mirrors.ts';
import { type Frame, type RunningTransition, runTransition } from './runTransition.ts';

/** Further apart than this, the two maps have little in common, and the content only fades. */
const GREATEST_SCALE = 6;
const AT_REST = { placement: 'none', shift: '0px 0px' };

export interface TransitionContext {
  stage: HTMLElement;
  layer: HTMLElement;
  card: HTMLElement;
}

function frameOf(element: HTMLElement): Frame | undefined {
  const box = element.getBoundingClientRect();
  if (!element.isConnected || box.width === 0 || box.height === 0) return undefined;
  return { box, radiusPx: Number.parseFloat(getComputedStyle(element).borderTopLeftRadius) || 0 };
}

function twinsOf({ layer, card }: TransitionContext, marker: string) {
  const [inStage, inCard] = [layer, card].map((each) => each.querySelector<HTMLElement>(`[${marker}]`));
  return inStage && inCard ? { inStage, inCard } : undefined;
}

const ridersOf = (context: TransitionContext) =>
  [stageMarkers.strip, stageMarkers.rider].flatMap((marker) => twinsOf(context, marker) ?? []);

/** How the stage's content must lie to look like the card. All is measured at rest. */
function poseInCard(context: TransitionContext, stageBox: DOMRectReadOnly, cardBox: DOMRectReadOnly) {
  const measure = ({ inStage, inCard }: { inStage: Element; inCard: Element }) => {
    const [from, to] = [inStage.getBoundingClientRect(), inCard.getBoundingClientRect()];
    const offsetAt = (scale: number) => ({
      x: to.left - cardBox.left - scale * (from.left - stageBox.left),
      y: to.top - cardBox.top - scale * (from.top - stageBox.top),
    });
    return { scale: to.width / from.width, offsetAt };
  };
  const anchors = twinsOf(context, stageMarkers.anchor);
  const anchor = anchors && measure(anchors);
  const isAnchored = anchor && anchor.scale < GREATEST_SCALE && anchor.scale > 1 / GREATEST_SCALE;
  const { scale, x, y } = isAnchored
    ? { scale: anchor.scale, ...anchor.offsetAt(anchor.scale) }
    : { scale: 1, x: 0, y: 0 };
  return {
    placement: `translate(${x}px, ${y}px) scale(${scale})`,
    riders: ridersOf(context).map((twins) => {
      const offset = measure(twins).offsetAt(scale);
      return { element: twins.inStage, shift: `${(offset.x - x) / scale}px ${(offset.y - y) / scale}px` };
    }),
  };
}

/** Nothing runs when the card has left the page, or motion is reduced. */
export function openTransition(context: TransitionContext): RunningTransition | undefined {
  const { stage, layer, card } = context;
  const [rest, cardFrame] = [frameOf(stage), frameOf(card)];
  if (!rest || !cardFrame) return undefined;
  const strips = twinsOf(context, stageMarkers.strip);
  if (strips) strips.inStage.scrollLeft = strips.inCard.scrollLeft;
  if (!mayAnimate(stage)) return undefined;

  const pose = poseInCard(context, rest.box, cardFrame.box);
  const running = runTransition(
    {
      stage,
      layer,
      frame: [cardFrame, rest],
      placement: [pose.placement, AT_REST.placement],
      riders: pose.riders.map(({ element, shift }) => ({ element, path: [shift, AT_REST.shift] })),
      mirrorLayer: buildMirrorLayer(stage, cardFrame.box, [card]),
      isOpening: true,
    },
    () => running.stop(),
  );
  return running;
}

/** Starts from what is on screen, even in the middle of the opening. */
export function closeTransition(
  context: TransitionContext,
  opening: RunningTransition | undefined,
  onFinished: () => void,
): RunningTransition | undefined {
  const { stage, layer, card } = context;
  const now = {
    frame: frameOf(stage),
    placement: getComputedStyle(layer).transform,
    shifts: ridersOf(context).map(({ inStage }) => getComputedStyle(inStage).translate),
  };
  opening?.stop();
  const [rest, cardFrame] = [frameOf(stage), frameOf(card)];
  if (!now.frame || !rest || !cardFrame) return undefined;
  const strips = twinsOf(context, stageMarkers.strip);
  if (strips) strips.inCard.scrollLeft = strips.inStage.scrollLeft;
  if (!mayAnimate(stage)) return undefined;

  const pose = poseInCard(context, rest.box, cardFrame.box);
  // A stage that is on its way out must not react to input.
  const cover = fixedCover(stage, rest.box);
  for (const part of layer.children)
    if (part instanceof HTMLElement && !part.querySelector(`[${stageMarkers.lent}]`)) part.inert = true;
  const running = runTransition(
    {
      stage,
      layer,
      frame: [now.frame, cardFrame],
      placement: [now.placement, pose.placement],
      riders: pose.riders.map(({ element, shift }, index) => ({
        element,
        path: [now.shifts[index] ?? AT_REST.shift, shift],
      })),
      mirrorLayer: buildMirrorLayer(stage, cardFrame.box, [card]),
      isOpening: false,
    },
    onFinished,
  );
  return {
    stop() {
      running.stop();
      cover.remove();
    },
  };
}
