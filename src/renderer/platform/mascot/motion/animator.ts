import type { DesignClip } from '../design/clips/clip.ts';
import type { Expression } from '../design/expressions.ts';
import { emphasisFace, type MascotState, stateNamed } from '../design/states.ts';
import { createRandom, type Random } from '../geometry/random.ts';
import type { CompiledClip } from '../model.ts';
import { compileClip } from './compileClip.ts';

/** What the animator plays its clips on. */
export interface ClipStage {
  /** Grows each time the loaded clip has played to its end. */
  readonly loopCount: number;
  load(clip: CompiledClip, phase: number): void;
  holdFace(face: Expression | null): void;
  setMorph(morph: string | null): void;
  rest(): void;
}

export interface AnimatorOptions {
  seed?: number;
  isCompact?: boolean;
  isResting?: boolean;
  firstPhase?: number | undefined;
}

/** Chooses what a mascot plays in its state, and moves it on to the next one. */
export class MascotAnimator {
  readonly #stage: ClipStage;
  readonly #random: Random;
  readonly #firstPhase: number | undefined;
  readonly #queues = new Map<readonly DesignClip[], DesignClip[]>();
  #name: string;
  #state: MascotState;
  #clip: DesignClip | null = null;
  #isCompact: boolean;
  #isResting: boolean;
  /** The very first clip may begin anywhere, so that Bots beside each other don't move as one. */
  #startsAnywhere: boolean;
  #isEmphasized = false;
  #secondsInState = 0;
  #step = 0;
  #loopMark = 0;

  constructor(
    stage: ClipStage,
    initialState: string,
    { seed = 1, isCompact = false, isResting = false, firstPhase }: AnimatorOptions = {},
  ) {
    this.#stage = stage;
    this.#random = createRandom(seed);
    this.#firstPhase = firstPhase;
    this.#isCompact = isCompact;
    this.#isResting = isResting;
    this.#startsAnywhere = !isResting;
    if (isResting) stage.rest();
    this.#name = initialState;
    this.#state = stateNamed(initialState);
    this.#enter(initialState);
  }

  get state(): string {
    return this.#name;
  }

  get clip(): DesignClip | null {
    return this.#clip;
  }

  setState(name: string): void {
    if (name !== this.#name) this.#enter(name);
  }

  setCompact(isCompact: boolean): void {
    this.#isCompact = isCompact;
  }

  setEmphasis(isEmphasized: boolean): void {
    if (isEmphasized === this.#isEmphasized) return;
    this.#isEmphasized = isEmphasized;
    this.#holdFace();
  }

  setResting(isResting: boolean): void {
    if (isResting === this.#isResting) return;
    this.#isResting = isResting;
    if (!isResting) return this.#choose();
    this.#stage.rest();
    this.#clip = null;
  }

  advance(seconds: number): void {
    if (this.#isResting) return;
    this.#secondsInState += seconds;
    const { next, holdSeconds } = this.#state;
    if (next !== undefined && holdSeconds !== undefined && this.#secondsInState >= holdSeconds) {
      return this.#enter(next);
    }
    if (this.#stage.loopCount === this.#loopMark) return;
    if (next !== undefined && this.#isSequence()) {
      this.#step += 1;
      if (this.#step >= this.#clips().length) return this.#enter(next);
    }
    this.#choose();
  }

  #enter(name: string): void {
    this.#name = name;
    this.#state = stateNamed(name);
    this.#secondsInState = 0;
    this.#step = 0;
    this.#stage.setMorph(this.#state.morph ?? null);
    this.#holdFace();
    if (!this.#isResting) this.#choose();
  }

  #holdFace(): void {
    this.#stage.holdFace(this.#state.face ?? (this.#isEmphasized ? emphasisFace : null));
  }

  #isSequence(): boolean {
    return this.#state.next !== undefined && this.#state.holdSeconds === undefined;
  }

  #clips(): readonly DesignClip[] {
    return (this.#isCompact && this.#state.compactClips) || this.#state.clips;
  }

  #choose(): void {
    this.#loopMark = this.#stage.loopCount;
    const clip = this.#isSequence() ? this.#clips()[this.#step] : this.#pick(this.#clips());
    if (!clip || clip === this.#clip) return;
    const phase = this.#startsAnywhere && !this.#isSequence() ? (this.#firstPhase ?? this.#random()) : 0;
    this.#startsAnywhere = false;
    this.#clip = clip;
    this.#stage.load(compileClip(clip), phase);
  }

  #pick(clips: readonly DesignClip[]): DesignClip | undefined {
    const waiting = this.#queues.get(clips) ?? [];
    const queue = waiting.length > 0 ? waiting : shuffled(clips, this.#random, this.#clip);
    const clip = queue.shift();
    this.#queues.set(clips, queue);
    return clip;
  }
}

/** The clips in random order, but not beginning with what was played last. */
function shuffled(clips: readonly DesignClip[], random: Random, last: DesignClip | null): DesignClip[] {
  const order = [...clips];
  for (let k = order.length - 1; k > 0; k--) {
    const other = Math.floor(random() * (k + 1));
    const [a, b] = [order[k], order[other]];
    if (a && b) [order[k], order[other]] = [b, a];
  }
  const fresh = order.findIndex((clip) => clip !== last);
  return fresh > 0 ? [...order.slice(fresh), ...order.slice(0, fresh)] : order;
}
