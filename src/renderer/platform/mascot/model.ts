import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import type { Loop } from './geometry/polygons.ts';
import type { Quaternion } from './geometry/rotation.ts';
import type { Vec2, Vec3 } from './geometry/vectors.ts';

export type BodyKey = AvatarShape;

// What a caller asks for

export interface MascotAppearance {
  /** The Bot's colour, in any form that a page understands. */
  ink: string;
  /** True: a flat body with the eyes as holes. False: a softly lit body with painted eyes. */
  cutout: boolean;
}

export interface MascotOptions {
  /** Begins every id inside the drawing. */
  id: string;
  body: BodyKey;
  appearance: MascotAppearance;
  /** Name of the behaviour that the mascot plays. */
  state: string;
  clip: CompiledClip | null;
  morph: ActivitySnapshot | null;
  /** Side of the mark's box, in pixels. The drawing around it is larger. */
  size: number;
  /** Share of the drawing that the body fills; by default that is nearly the whole box. */
  fill: number;
  /** Screen pixels to each pixel of `size`, for how fine the outlines are. */
  resolution: number;
  maxFrameRate: number;
  isPlaying: boolean;
  isEmphasized: boolean;
  isFollowingPointer: boolean;
  isStatic: boolean;
  /** Draws the body as a shaded solid that shows how it turns. */
  isProof: boolean;
}

// One frame

/** One eye at one instant, in eye-plane units: radians on the ball, scaled to pixels on flat marks. */
export interface EyePose {
  /** From the eye's place at rest. */
  off: Vec2;
  /** Radians from the y axis, clockwise as seen. */
  tilt: number;
  /** Half width of the stroke; an eye without width is no stroke. */
  wid: number;
  /** How far the lid is open: 1 is open. */
  lidY: number;
  /** The stroke's centre line. */
  pts: readonly Vec2[];
  /** Control values of two joined cubic curves that `pts` was sampled from. */
  path: readonly number[] | null;
  oval: Vec2;
  /** How far the stroke has turned into the oval. */
  ovalMix: number;
  /** The eye's outline during a morph, in 48 points. */
  fillRing: readonly Vec2[] | null;
}

export type EyePair = readonly [left: EyePose, right: EyePose];

/** A body that shines from within. */
export interface Glow {
  /** Moves the middle colour outward, from 0 to 1. */
  midT: number;
  /** Strength of the light around the body; none at 0. */
  halo: number;
  /** Colour of the light around the body. */
  rim: string;
  /** The body's colours from its centre to its edge. */
  ramp: readonly [core: string, middle: string, edge: string];
}

export interface MascotFrame {
  body: BodyKey;
  /** The body's radius as a share of half the drawing. */
  zoom: number;
  squash: Vec2;
  /** Where squashing is pinned: 0 the centre, 1 the top edge, -1 the bottom edge. */
  squashAnchor: number;
  /** Shift of the centre in radii, y up. */
  offset: Vec2;
  /** How the body is turned. */
  quat: Quaternion;
  eyes: EyePair | null;
  glow: Glow | null;
}

// Solids

export interface MeshFace {
  /** Indices of vertices, ordered so that the face looks outward. */
  corners: readonly number[];
  /** Belongs to the outer hull or a cap: drawn merged with its like, over the others. */
  isBounding: boolean;
}

export interface Mesh {
  kind: 'mesh';
  vertices: readonly Vec3[];
  faces: readonly MeshFace[];
}

export interface Ball {
  center: Vec3;
  radius: number;
}

export interface Balls {
  kind: 'balls';
  balls: readonly Ball[];
}

// Outlines on the ball

/**
 * A piece of a closed outline in ball units, y up. It starts where the piece before it ends. An arc runs around the
 * centre by `sweep` radians, counter-clockwise when positive.
 */
export type Segment = { kind: 'line'; to: Vec2 } | { kind: 'arc'; to: Vec2; radii: Vec2; sweep: number };

// What the renderers give

export interface Stop {
  offset: number;
  color: string;
}

export interface RadialFill {
  cx: number;
  cy: number;
  r: number;
  stops: readonly Stop[];
}

/** A path with a colour of its own. */
export interface PaintedPath {
  d: string;
  fill: string;
}

/** Outlines with a colour of their own. */
export interface PaintedLoops {
  fill: string;
  loops: readonly Loop[];
}

export interface SolidSprite {
  size: number;
  /** Side of the square that the paths are written in. */
  sprite: number;
  /** Places that square in the drawing. */
  transform: string;
  body: readonly string[];
  bodyFill: string | RadialFill;
  eyes: readonly string[];
  /** Null when the eyes are holes. */
  eyeFill: string | null;
  proof: { baseFill: string; faces: readonly PaintedPath[] } | null;
  stem: readonly PaintedPath[];
}

export interface SolidOutline {
  center: Vec2;
  radius: number;
  /** The body's loops, then those of every painted extra. */
  body: readonly Loop[];
  eyes: readonly Loop[];
  painted?: readonly PaintedLoops[];
}

export interface Gradient {
  /** Six numbers that map the unit circle onto the drawing. */
  transform: readonly [a: number, b: number, c: number, d: number, e: number, f: number];
  /** Where the light is strongest, from the unit circle's centre towards its top. */
  focus: number;
  stops: readonly (Stop & { opacity: number })[];
}

export interface ProofLine {
  d: string;
  color: string;
  width: number;
  opacity: number;
}

export interface SphereDrawing {
  size: number;
  body: string;
  /** Empty when the eyes are holes. */
  eyes: string;
  glow: { body: Gradient; halo: { d: string; gradient: Gradient } | null } | null;
  proof: { light: Gradient; lines: readonly ProofLine[] } | null;
}

export interface MarkComposite {
  size: number;
  center: Vec2;
  body: Loop;
  eyes: readonly Loop[];
  painted: readonly PaintedLoops[];
  paintedOpacity: number;
  head: { translate: Vec2; rotation: number; scale: number; opacity: number } | null;
  parts: readonly GlyphPart[];
  /** Pixels to a design unit. */
  markScale: number;
  zoom: number;
}

// Activity

export const glyphKinds = [
  'dots',
  'orbit',
  'radar',
  'progress',
  'gather',
  'wave',
  'send',
  'receive',
  'dock',
  'ball',
  'pencil',
  'bang',
  'standby',
] as const;

export type GlyphKind = (typeof glyphKinds)[number];

export type GlyphPart = { id: string; opacity: number } & (
  | { type: 'disc'; cx: number; cy: number; r: number }
  | {
      type: 'ring';
      cx: number;
      cy: number;
      r: number;
      width: number;
      arc?: { fraction: number; startDeg: number };
    }
  | { type: 'shape'; d: string; transform: string }
  | { type: 'stroke'; d: string; width: number }
);

export interface GlyphClock {
  /** Seconds since the glyph began. */
  stateTime: number;
  /** Seconds since its last pause. */
  shotTime: number;
}

export interface ActivitySnapshot {
  /** How far the body has melted into the glyph. */
  amount: number;
  spin: number;
  kind: GlyphKind | null;
  outgoing: GlyphKind | null;
  /** How far `kind` has taken over from `outgoing`. */
  swap: number;
  clock: GlyphClock;
  outgoingClock: GlyphClock;
  isReducedMotion: boolean;
  isSettled: boolean;
}

// Motion

export type Easing = (share: number) => number;

export interface Keyframe {
  t: number;
  v: readonly number[];
  ease: Easing;
}

export interface ExpressionKey {
  t: number;
  name: string;
  isThroughBlink: boolean;
}

export interface CompiledClip {
  duration: number;
  body: BodyKey;
  squashAnchor: number;
  /** The moment of the clip that is shown when it doesn't play. */
  restTime: number;
  /** Describes the clip to design tools. */
  inspect: string;
  position: readonly Keyframe[];
  /** Pitch, yaw and roll in degrees. */
  rotation: readonly Keyframe[];
  squash: readonly Keyframe[];
  zoom: readonly Keyframe[];
  lids: readonly Keyframe[];
  expression: readonly ExpressionKey[];
}
