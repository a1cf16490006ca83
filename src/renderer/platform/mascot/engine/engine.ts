import { prefersReducedMotion, subscribeToReducedMotion } from '../../motion/reducedMotion.ts';
import { drawingScale } from '../design/space.ts';
import type { BodyKey, MascotOptions } from '../model.ts';
import type { PokeKind } from '../motion/pokes.ts';
import { completeOptions, type MascotOptionsInput } from '../options.ts';
import { patchSvg } from '../svg/patch.ts';
import { joinFrames } from './frameLoop.ts';
import type { Gaze } from './gazeMotion.ts';
import { watchInView } from './inView.ts';
import { offerSource, type SourceSeat } from './markSources.ts';
import { type MascotPicture, pictureDocument } from './picture.ts';
import { followPointer } from './pointer.ts';
import { MascotScene } from './scene.ts';

export interface MascotElements {
  host: Element;
  canvas: Element;
}

/** One drawn mascot. */
export interface MascotEngine {
  /** Draws into the canvas until the returned function is called. */
  attach(elements: MascotElements): () => void;
  update(options: MascotOptionsInput): void;
  poke(kind: PokeKind, options?: { turns?: number }): void;
  gaze(gaze: Gaze | null): void;
}

/** Bodies that have been drawn before. To find the form of another one takes many milliseconds. */
const knownBodies = new Set<BodyKey>();

export function createMascotEngine(given: MascotOptionsInput, seed = seedOf(given.id)): MascotEngine {
  let options = completeOptions(given);
  const isStill = () => options.isStatic || prefersReducedMotion();
  const scene = new MascotScene(options, { isStill: isStill(), seed });
  let elements: MascotElements | null = null;
  let seat: SourceSeat | null = null;
  let shown: MascotPicture | null = null;
  let isInView = false;
  let leaveFrames: (() => void) | null = null;
  let stopFollowing: (() => void) | null = null;

  const draw = (picture = scene.picture()) => {
    if (!elements) return;
    const { appearance, size, id, body } = options;
    shown = picture;
    knownBodies.add(body);
    patchSvg(elements.canvas, pictureDocument(picture, appearance, id, size * drawingScale));
    seat?.publish({ picture, appearance, size });
  };

  const drawChange = () => {
    const picture = scene.picture();
    if (picture !== shown) draw(picture);
  };

  const createFrameTaker = () => {
    let [last, due] = [0, 0];
    return (seconds: number) => {
      // Frames come a little early or late; a strict bound would drop every other one.
      if (seconds < due - 0.002) return;
      due = Math.max(due + 1 / options.maxFrameRate, seconds);
      scene.advance(seconds - last);
      last = seconds;
      drawChange();
      if (!scene.isMoving) rest();
    };
  };
  const rest = () => {
    leaveFrames?.();
    leaveFrames = null;
  };
  const wake = () => {
    const isSeen = isInView || (seat?.isViewed() ?? false);
    if (isSeen && !shown) draw();
    if (!elements || !isSeen || !scene.isMoving) rest();
    else leaveFrames ??= joinFrames(createFrameTaker());
  };

  const refresh = () => {
    scene.update(options, isStill());
    // A new body waits until it is seen, and lets the texts around it be painted first.
    if (!leaveFrames && (shown || knownBodies.has(options.body))) draw();
    wake();
  };
  const follow = () => {
    const wants = elements !== null && options.isFollowingPointer && !isStill();
    if (wants && elements) stopFollowing ??= followPointer(elements.host, (gaze) => engine.gaze(gaze));
    if (wants || !stopFollowing) return;
    stopFollowing();
    stopFollowing = null;
  };

  const engine: MascotEngine = {
    attach(given) {
      elements = given;
      seat = offerSource(options.id, wake);
      refresh();
      follow();
      const stopWatching = watchInView(given.host, (isVisible) => {
        isInView = isVisible;
        wake();
      });
      const stopHearing = subscribeToReducedMotion(() => {
        refresh();
        follow();
      });
      return () => {
        if (elements !== given) return;
        elements = null;
        isInView = false;
        stopWatching();
        stopHearing();
        follow();
        rest();
        seat?.leave();
        seat = null;
      };
    },
    update(next) {
      const completed = completeOptions(next);
      if (isSame(options, completed)) return;
      if (seat && completed.id !== options.id) {
        seat.leave();
        seat = offerSource(completed.id, wake);
      }
      options = completed;
      refresh();
      follow();
    },
    poke(kind, { turns } = {}) {
      scene.poke(kind, turns);
      wake();
    },
    gaze(gaze) {
      scene.gaze(gaze);
      if (!leaveFrames) drawChange();
      wake();
    },
  };
  return engine;
}

/** Bots beside each other must not blink as one. */
function seedOf(id: string): number {
  let seed = 1;
  for (const character of id) seed = (Math.imul(seed, 31) + character.charCodeAt(0)) | 0;
  return seed;
}

/** A view passes its options after every render. Usually only `appearance` is a new object, with equal values. */
function isSame(a: MascotOptions, b: MascotOptions): boolean {
  const { appearance: paintA, ...restA } = a;
  const { appearance: paintB, ...restB } = b;
  return (
    paintA.ink === paintB.ink &&
    paintA.cutout === paintB.cutout &&
    Object.entries(restA).every(([name, value]) => value === restB[name as keyof typeof restB])
  );
}
