import { activities, faceLength } from '../design/activities.ts';
import { createRandom } from '../geometry/random.ts';
import { advanceSpring, createSpring, settleSpring } from '../geometry/springs.ts';
import type { ActivitySnapshot, GlyphKind } from '../model.ts';

/** If the page stalled for longer, the animation goes on where it was. */
const longestStep = 0.1;
/** In turns: the face goes round the back while the glyph shows. */
const spinStep = 0.5;
const melting = [14, 1] as const;
const swapping = [11, 1] as const;
const defaultSeed = 1;

interface Shown {
  kind: GlyphKind;
  /** On the track's clock, in seconds. */
  since: number;
  shotSince: number;
}

/** Turns "now show this activity" into the smooth way there. */
export class MascotStateTrack {
  readonly #isReducedMotion: boolean;
  readonly #random: () => number;
  readonly #amount = createSpring(0);
  readonly #swap = createSpring(1);
  readonly #spin = createSpring(0);
  #target: string | null = null;
  #lastTarget: string | null = null;
  #current: Shown | null = null;
  #outgoing: Shown | null = null;
  #clock = 0;
  #shotSince = 0;
  /** When the face began to look out; null while it doesn't. */
  #faceSince: number | null = null;
  #direction: 1 | -1 = 1;
  #wasShowing = false;

  constructor({ isReducedMotion = false, seed = defaultSeed } = {}) {
    this.#isReducedMotion = isReducedMotion;
    this.#random = createRandom(seed);
  }

  get target(): string | null {
    return this.#target;
  }

  set(target: string | null): void {
    this.#target = target;
  }

  advance(seconds: number): void {
    const step = seconds > 0 ? Math.min(seconds, longestStep) : 0;
    this.#clock += step;
    this.#update();
    advanceSpring(this.#amount, ...melting, step);
    advanceSpring(this.#spin, ...melting, step);
    advanceSpring(this.#swap, ...swapping, step);
    if (this.#isReducedMotion) this.#arrive();
  }

  /** Jumps to where everything is heading. */
  settle(): void {
    this.#update();
    this.#arrive();
    this.#update();
  }

  snapshot(): ActivitySnapshot {
    const [amount, swap, spin] = [this.#amount, this.#swap, this.#spin];
    return {
      amount: amount.x,
      spin: spin.x,
      kind: this.#current?.kind ?? null,
      outgoing: this.#outgoing?.kind ?? null,
      swap: swap.x,
      clock: this.#clockOf(this.#current),
      outgoingClock: this.#clockOf(this.#outgoing),
      isReducedMotion: this.#isReducedMotion,
      isSettled:
        Math.abs(amount.x - amount.target) < 0.001 && Math.abs(spin.target - spin.x) < 0.01 && swap.x > 0.996,
    };
  }

  #arrive(): void {
    for (const spring of [this.#amount, this.#swap, this.#spin]) settleSpring(spring);
  }

  #clockOf(shown: Shown | null) {
    return {
      stateTime: this.#clock - (shown?.since ?? this.#clock),
      shotTime: this.#clock - (shown?.shotSince ?? this.#clock),
    };
  }

  #update(): void {
    const activity = this.#target === null ? undefined : activities[this.#target];
    if (this.#target !== this.#lastTarget) {
      this.#lastTarget = this.#target;
      if (this.#target !== null) {
        this.#shotSince = this.#clock;
        this.#faceSince = null;
      }
    }
    const isShowing = activity !== undefined && !this.#isFaceOut(activity.faceEvery);
    this.#amount.target = isShowing ? 1 : 0;

    if (activity && activity.kind !== this.#current?.kind) this.#show(activity.kind);
    if (this.#current) this.#current.shotSince = this.#shotSince;
    if (!activity && this.#amount.x < 0.004) this.#current = this.#outgoing = null;
    if (this.#swap.x > 0.996) this.#outgoing = null;

    if (isShowing !== this.#wasShowing) {
      this.#wasShowing = isShowing;
      if (this.#isReducedMotion) return;
      if (isShowing) this.#direction = this.#random() < 0.5 ? 1 : -1;
      this.#spin.target += spinStep * this.#direction;
    }
  }

  #isFaceOut(every: number | undefined): boolean {
    if (every === undefined) return false;
    if (this.#faceSince === null) {
      if (this.#clock - this.#shotSince > every) this.#faceSince = this.#clock;
    } else if (this.#clock - this.#faceSince > faceLength) {
      this.#faceSince = null;
      this.#shotSince = this.#clock;
    }
    return this.#faceSince !== null;
  }

  #show(kind: GlyphKind): void {
    this.#outgoing = this.#current && this.#amount.x > 0.02 ? this.#current : null;
    this.#swap.x = this.#outgoing && !this.#isReducedMotion ? 0 : 1;
    this.#swap.velocity = 0;
    this.#swap.target = 1;
    this.#current = { kind, since: this.#clock, shotSince: this.#shotSince };
  }
}
