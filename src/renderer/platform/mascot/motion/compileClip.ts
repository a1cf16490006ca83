import { isAvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import type { DesignClip, DesignKey } from '../design/clips/clip.ts';
import { isExpression } from '../design/expressions.ts';
import type { BodyKey, CompiledClip, ExpressionKey, Keyframe } from '../model.ts';
import { easings } from './easings.ts';

const compiled = new WeakMap<DesignClip, CompiledClip>();

/** Each clip is compiled once, however many mascots play it. */
export function compileClip(clip: DesignClip): CompiledClip {
  const known = compiled.get(clip) ?? compile(clip);
  compiled.set(clip, known);
  return known;
}

function compile({ tracks, duration, body, squashAnchor = 0, workArea }: DesignClip): CompiledClip {
  const track = (name: string) => (tracks[name] ?? []).map(readKeyframe);
  const lids = track('lids');
  const expression: ExpressionKey[] = [];
  let hasBlinks = false;
  for (const { t, v, cut } of tracks.expression ?? []) {
    if (v === 'blink') {
      lids.push(...blinkAt(t));
      hasBlinks = true;
    } else {
      expression.push({ t, name: isExpression(v) ? v : 'neutral', isThroughBlink: cut === false });
    }
  }
  if (hasBlinks) lids.sort((a, b) => a.t - b.t);
  return {
    duration,
    body: bodyNamed(body),
    squashAnchor,
    restTime: workArea?.start ?? 0,
    inspect: `${duration} s: ${Object.keys(tracks).join(', ')}`,
    position: track('position'),
    rotation: track('rotation'),
    squash: track('squash'),
    zoom: track('zoom'),
    lids,
    expression,
  };
}

const readKeyframe = ({ t, v, ease = 'inOut' }: DesignKey): Keyframe => ({
  t,
  v: typeof v === 'string' ? [] : v,
  ease: easings[ease],
});

/** Eyes close faster than they open, and open a little too far. */
const blinkAt = (t: number): Keyframe[] => [
  { t, v: [0], ease: easings.in },
  { t: t + 0.07, v: [1], ease: easings.linear },
  { t: t + 0.095, v: [1], ease: easings.out },
  { t: t + 0.21, v: [-0.05], ease: easings.swell },
  { t: t + 0.32, v: [0], ease: easings.linear },
];

/** Design clips call the ball "sphere". */
const bodyNamed = (name = 'sphere'): BodyKey => (isAvatarShape(name) ? name : 'blob');
