import { easingOf } from '../motion.ts';

export const TRANSITION_MS = 320;

export interface Frame {
  box: DOMRectReadOnly;
  radiusPx: number;
}

type Path<Value> = readonly [from: Value, to: Value];

export interface TransitionRequest {
  stage: HTMLElement;
  layer: HTMLElement;
  frame: Path<Frame>;
  /** Transforms of the layer. */
  placement: Path<string>;
  /** Elements that move along, with their values of `translate`. */
  riders: readonly { element: HTMLElement; path: Path<string> }[];
  /** Holds the card's copy, which the stage's content fades from or to. */
  mirrorLayer: HTMLElement;
  isOpening: boolean;
}

export interface RunningTransition {
  /** Puts everything at rest, and takes away what was added for the motion. */
  stop(): void;
}

const keyframeOf = ({ box, radiusPx }: Frame): Keyframe => ({
  left: `${box.left}px`,
  top: `${box.top}px`,
  width: `${box.width}px`,
  height: `${box.height}px`,
  borderRadius: `${radiusPx}px`,
});

/** The last frame stays until it is stopped. */
export function runTransition(request: TransitionRequest, onFinished: () => void): RunningTransition {
  const { stage, layer, frame, placement, riders, mirrorLayer, isOpening } = request;
  const timing = { duration: TRANSITION_MS, easing: easingOf(stage, 'enter'), fill: 'both' } as const;
  const growth = stage.animate(frame.map(keyframeOf), timing);
  const animations = [
    growth,
    layer.animate({ transform: [...placement] }, timing),
    ...riders.map(({ element, path }) => element.animate({ translate: [...path] }, timing)),
    mirrorLayer.animate({ opacity: isOpening ? [1, 0, 0] : [0, 0, 1] }, timing),
  ];
  growth.onfinish = onFinished;
  return {
    stop() {
      for (const animation of animations) animation.cancel();
      mirrorLayer.remove();
    },
  };
}
