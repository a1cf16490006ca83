import { MascotStateTrack } from '../activity/stateTrack.ts';
import { defaultZoom, drawingScale } from '../design/space.ts';
import { stateNamed } from '../design/states.ts';
import { poseQuaternion } from '../geometry/rotation.ts';
import { smoothStep } from '../geometry/vectors.ts';
import type { ActivitySnapshot, CompiledClip, MascotFrame, MascotOptions } from '../model.ts';
import { composeMark } from '../morph/composite.ts';
import { MascotAnimator } from '../motion/animator.ts';
import { compileClip } from '../motion/compileClip.ts';
import { ClipPlayer } from '../motion/clipPlayer.ts';
import { type Poke, type PokeKind, pokeOffsets, pokeSeconds } from '../motion/pokes.ts';
import { type Gaze, GazeMotion } from './gazeMotion.ts';
import { framePicture, type MascotPicture } from './picture.ts';
import { ShapeMix } from './shapeMix.ts';

/** Marks up to this wide play the calmer motions: breathing would move them by less than a pixel. */
const compactSize = 40;

/** Everything that a mascot is doing. Knows nothing of pages: time comes in, pictures go out. */
export class MascotScene {
  #options: MascotOptions;
  readonly #seed: number;
  readonly #player = new ClipPlayer();
  readonly #animator: MascotAnimator;
  readonly #shape: ShapeMix;
  readonly #gaze = new GazeMotion();
  #activity: MascotStateTrack;
  #pokes: Poke[] = [];
  #isStill: boolean;
  #isActive = false;
  /** The caller's own clip, which takes the place of the state's. */
  #clip: CompiledClip | null = null;
  #drawn: { frame: MascotFrame; options: MascotOptions; picture: MascotPicture } | null = null;

  /** A still mascot shows every change at once and never moves. */
  constructor(options: MascotOptions, { seed = 1, isStill = false } = {}) {
    this.#options = options;
    this.#seed = seed;
    this.#isStill = isStill;
    this.#shape = new ShapeMix(options.body);
    this.#animator = new MascotAnimator(this.#player, options.state, {
      seed,
      isCompact: options.size <= compactSize,
      isResting: isStill || !options.isPlaying,
    });
    this.#activity = this.#startActivity();
    this.update(options, isStill);
  }

  update(options: MascotOptions, isStill: boolean): void {
    const isActive = !isStill && options.isPlaying;
    this.#options = options;
    if (isStill !== this.#isStill) {
      this.#isStill = isStill;
      this.#activity = this.#startActivity();
    }
    this.#shape.setBody(options.body);
    this.#animator.setCompact(options.size <= compactSize);
    this.#animator.setState(options.state);
    this.#animator.setEmphasis(options.isEmphasized);
    this.#animator.setResting(!isActive || options.clip !== null);
    if (options.clip && (options.clip !== this.#clip || isActive !== this.#isActive)) {
      this.#player.load(options.clip, 0);
      if (!isActive) this.#player.rest();
    }
    this.#clip = options.clip;
    this.#isActive = isActive;
    this.#activity.set(this.#player.morph);
    if (isStill) this.#settle();
  }

  poke(poke: PokeKind, turns = 1): void {
    if (this.#isStill || !this.#options.isPlaying) return;
    // No time passes for a mascot that nobody sees. A new poke replaces a waiting one of its kind, so that they don't
    // all play at once.
    const others = this.#pokes.filter((waiting) => waiting.poke !== poke || waiting.t > 0);
    this.#pokes = [...others, { poke, turns, t: 0 }];
  }

  gaze(gaze: Gaze | null): void {
    this.#gaze.lookAt(gaze);
    if (this.#isStill) this.#gaze.settle();
  }

  /** Whether the next frame can differ from this one. */
  get isMoving(): boolean {
    if (this.#isStill) return false;
    return (
      this.#options.isPlaying ||
      this.#player.isMoving ||
      this.#shape.isChanging ||
      this.#gaze.isMoving ||
      !this.#activity.snapshot().isSettled
    );
  }

  advance(seconds: number): void {
    this.#animator.advance(seconds);
    this.#player.advance(seconds);
    this.#activity.set(this.#player.morph);
    this.#activity.advance(seconds);
    this.#shape.advance(seconds);
    this.#gaze.advance(seconds);
    for (const poke of this.#pokes) poke.t += seconds;
    this.#pokes = this.#pokes.filter((poke) => poke.t < pokeSeconds(poke));
  }

  /** The same object as before when nothing has moved: a small Bot at rest moves in few of its frames. */
  picture(): MascotPicture {
    const options = this.#options;
    const { appearance, size, isProof, resolution: detail } = options;
    const drawingSize = size * drawingScale;
    const morph = options.morph ?? this.#activity.snapshot();
    const frame = this.#frame(morph);
    if (morph.amount > 0.001 || this.#shape.isChanging) {
      const bodies = this.#shape.bodies();
      return { kind: 'mark', mark: composeMark({ frame, bodies, morph, appearance }, drawingSize, size) };
    }
    const last = this.#drawn;
    if (last?.options === options && isSameFrame(last.frame, frame)) return last.picture;
    const picture = framePicture(frame, appearance, drawingSize, { isProof, detail });
    this.#drawn = { frame, options, picture };
    return picture;
  }

  #frame(morph: ActivitySnapshot): MascotFrame {
    const { pose } = this.#player;
    const poked = pokeOffsets(this.#pokes);
    const [pitch, yaw, roll] = this.#gaze.turn(pose.rot);
    return {
      body: this.#options.body,
      zoom: (this.#options.fill * pose.zoom) / defaultZoom,
      squash: [pose.scl[0] * poked.squash[0], pose.scl[1] * poked.squash[1]],
      squashAnchor: pose.squashAnchor,
      offset: [pose.pos[0], pose.pos[1] + poked.lift],
      quat: poseQuaternion({ pitch: pitch + poked.pitch, yaw: yaw + poked.yaw + 360 * morph.spin, roll }),
      eyes: morph.amount > 0.9 ? null : this.#player.eyes(smoothStep(morph.amount, 0.2, 0.9)),
      glow: null,
    };
  }

  #startActivity(): MascotStateTrack {
    const activity = new MascotStateTrack({ isReducedMotion: this.#isStill, seed: this.#seed });
    activity.set(this.#player.morph);
    activity.settle();
    return activity;
  }

  #settle(): void {
    const [first] = stateNamed(this.#options.state).clips;
    if (!this.#clip && first) this.#player.load(compileClip(first), 0);
    this.#player.rest();
    this.#player.settle();
    this.#activity.settle();
    this.#shape.settle();
    this.#gaze.settle();
    this.#pokes = [];
  }
}

/** Faces are shared: unless they are changing, their eyes are the same objects. */
function isSameFrame(a: MascotFrame, b: MascotFrame): boolean {
  const isSame = (one: readonly number[], other: readonly number[]) =>
    one.every((value, index) => value === other[index]);
  return (
    a.eyes === b.eyes &&
    a.zoom === b.zoom &&
    a.squashAnchor === b.squashAnchor &&
    isSame(a.quat, b.quat) &&
    isSame(a.squash, b.squash) &&
    isSame(a.offset, b.offset)
  );
}
