import { clamp } from '../../../../foundation/clamp.ts';
import { type Expression, expressions, isExpression } from '../design/expressions.ts';
import { blendPoses } from '../eyes/blendPoses.ts';
import { morphPoses } from '../eyes/morphPoses.ts';
import { isOval } from '../eyes/pose.ts';
import { smoothStep } from '../geometry/vectors.ts';
import type { EyePair, EyePose } from '../model.ts';

const closingSeconds = 0.08;
const openingSeconds = 0.14;
const blendSeconds = 0.2;
/** What a closed lid leaves open. */
const leastOpenness = 0.14;

const faceNamed = (name: string): Expression => (isExpression(name) ? name : 'neutral');

type Change = { seconds: number } & ({ kind: 'blink' } | { kind: 'blend'; from: EyePair });

/** Takes the eyes from one face to the next. */
export class FacePlayer {
  #face: Expression;
  #eyes: EyePair;
  #change: Change | null = null;

  constructor(name: string) {
    this.#face = faceNamed(name);
    this.#eyes = expressions[this.#face];
  }

  get isChanging(): boolean {
    return this.#change !== null;
  }

  show(name: string, isThroughBlink: boolean): void {
    const face = faceNamed(name);
    if (face === this.#face) return;
    this.#face = face;
    this.#change = isThroughBlink
      ? { kind: 'blink', seconds: 0 }
      : { kind: 'blend', seconds: 0, from: this.#shown() };
    if (!isThroughBlink) this.#eyes = expressions[face];
  }

  advance(seconds: number): void {
    const change = this.#change;
    if (!change) return;
    change.seconds += seconds;
    if (change.kind === 'blink' && change.seconds >= closingSeconds) this.#eyes = expressions[this.#face];
    const length = change.kind === 'blink' ? closingSeconds + openingSeconds : blendSeconds;
    if (change.seconds >= length) this.#change = null;
  }

  settle(): void {
    this.#eyes = expressions[this.#face];
    this.#change = null;
  }

  /** The eyes as they are now; `lids` is how far something else closes them. */
  eyes(lids: number): EyePair {
    const closed = clamp(Math.max(lids, this.#closing()), -0.2, 1);
    const shown = this.#shown();
    if (closed === 0) return shown;
    const lidY = 1 - closed * (1 - leastOpenness);
    return [
      { ...shown[0], lidY },
      { ...shown[1], lidY },
    ];
  }

  #closing(): number {
    if (this.#change?.kind !== 'blink') return -1;
    const { seconds } = this.#change;
    if (seconds < closingSeconds) return smoothStep(seconds, 0, closingSeconds);
    return 1 - smoothStep(seconds, closingSeconds, closingSeconds + openingSeconds);
  }

  #shown(): EyePair {
    if (this.#change?.kind !== 'blend') return this.#eyes;
    const { from, seconds } = this.#change;
    const share = smoothStep(seconds, 0, blendSeconds);
    return [between(from[0], this.#eyes[0], share), between(from[1], this.#eyes[1], share)];
  }
}

const between = (a: EyePose, b: EyePose, share: number) =>
  isOval(a) === isOval(b) ? blendPoses(a, b, share) : morphPoses(a, b, share);
