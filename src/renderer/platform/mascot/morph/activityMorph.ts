import { clamp } from '../../../../foundation/clamp.ts';
import { designHalf } from '../design/space.ts';
import { easeAmount, type GlyphCore } from '../activity/glyphs/glyph.ts';
import { glyphParts, glyphs } from '../activity/glyphs/glyphParts.ts';
import { mix, smoothStep } from '../geometry/vectors.ts';
import type { ActivitySnapshot, GlyphPart, MarkComposite } from '../model.ts';

export interface ActivityMorph {
  /** How far the body's outline has turned into a ball. */
  round: number;
  parts: GlyphPart[];
  zoom: number;
  /** Where the ball goes; `bodyRadius` is the body's own, in design units. */
  head(bodyRadius: number, markScale: number): NonNullable<MarkComposite['head']>;
}

/** Marks up to this wide get a larger glyph, since thin parts vanish there. */
const smallMark = 34;
const smallZoom = 1.14;

/** The moment at which each glyph is easiest to make out. */
const stillClock = { stateTime: 0.95, shotTime: 0.95 };

export function activityMorph(morph: ActivitySnapshot, displaySize: number): ActivityMorph {
  const { kind, outgoing, amount, swap } = morph;
  const clock = morph.isReducedMotion ? stillClock : morph.clock;
  const e = easeAmount(amount);
  const share = outgoing ? clamp(swap, 0, 1) : 1;
  const core = coreOf({ ...morph, clock }, share);
  const parts = [
    ...(outgoing ? glyphParts(outgoing, amount * (1 - share), morph.outgoingClock) : []),
    ...(kind ? glyphParts(kind, amount * share, clock) : []),
  ];
  return {
    // The outline is round before the ball is small, or corners would flicker past.
    round: smoothStep(amount, 0, 0.7),
    parts: amount > 0.001 ? parts : [],
    zoom: mix(1, (displaySize <= smallMark ? smallZoom : 1) * zoomOf(morph, share), e),
    head: (bodyRadius, markScale) => ({
      translate: [core.x * e * markScale, core.y * e * markScale],
      rotation: 0,
      scale: mix(1, core.radius / bodyRadius, e),
      opacity: mix(1, core.opacity ?? 1, smoothStep(amount, 0.8, 0.98)),
    }),
  };
}

function zoomOf({ kind, outgoing }: ActivitySnapshot, share: number): number {
  const next = (kind && glyphs[kind].zoom) ?? 1;
  return mix((outgoing && glyphs[outgoing].zoom) ?? next, next, share);
}

const body: GlyphCore = { x: 0, y: 0, radius: designHalf };

function coreOf({ kind, outgoing, clock, outgoingClock }: ActivitySnapshot, share: number): GlyphCore {
  const next = kind ? glyphs[kind].core(clock) : body;
  if (!outgoing) return next;
  const last = glyphs[outgoing].core(outgoingClock);
  return {
    x: mix(last.x, next.x, share),
    y: mix(last.y, next.y, share),
    radius: mix(last.radius, next.radius, share),
    opacity: mix(last.opacity ?? 1, next.opacity ?? 1, share),
  };
}
