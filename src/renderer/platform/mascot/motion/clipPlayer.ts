import type { Expression } from '../design/expressions.ts';
import type { CompiledClip, EyePair } from '../model.ts';
import type { ClipStage } from './animator.ts';
import { compileClip } from './compileClip.ts';
import { FacePlayer } from './facePlayer.ts';
import { clipPose, expressionAt, type RestPose, restPose } from './restPose.ts';
import { transitionClip } from './transition.ts';

const nothing = compileClip({ duration: 1, tracks: {} });

/** Plays one clip after the other, without a jump between them. */
export class ClipPlayer implements ClipStage {
  loopCount = 0;
  /** The activity that the state asks for. */
  morph: string | null = null;
  pose: RestPose = restPose(nothing);
  #clip = nothing;
  #time = 0;
  #isPlaying = false;
  #transition: { clip: CompiledClip; time: number } | null = null;
  #heldFace: Expression | null = null;
  /** Made with the first frame, so that the first face shows without a transition. */
  #face: FacePlayer | null = null;

  load(clip: CompiledClip, phase: number): void {
    this.#clip = clip;
    this.#time = phase * clip.duration;
    this.#isPlaying = true;
    this.#moveTo(clipPose(clip, this.#time));
  }

  holdFace(face: Expression | null): void {
    this.#heldFace = face;
  }

  setMorph(morph: string | null): void {
    this.morph = morph;
  }

  /** Stops, and moves to the clip's rest pose. */
  rest(): void {
    this.#time = this.#clip.restTime;
    this.#isPlaying = false;
    this.#moveTo(this.#restingPose());
  }

  /** Whether the next frame can differ from this one. */
  get isMoving(): boolean {
    return this.#isPlaying || this.#transition !== null || (this.#face?.isChanging ?? false);
  }

  /** `lids` closes the eyes further than the clip does. */
  eyes(lids = 0): EyePair {
    return this.#faceNow().eyes(Math.max(this.pose.lids, lids));
  }

  advance(seconds: number): void {
    this.#moveOn(seconds);
    const wanted = this.#wantedFace();
    const face = this.#faceNow();
    face.show(wanted.name, wanted.isThroughBlink);
    face.advance(seconds);
  }

  /** Jumps to the pose in which it would come to rest. */
  settle(): void {
    this.#transition = null;
    this.pose = this.#restingPose();
    const face = this.#faceNow();
    face.show(this.#wantedFace().name, true);
    face.settle();
  }

  #restingPose(): RestPose {
    return { ...restPose(this.#clip), lids: 0 };
  }

  #moveTo(pose: RestPose): void {
    if (this.#face) this.#transition = { clip: transitionClip(this.pose, pose), time: 0 };
    else this.pose = pose;
  }

  #moveOn(seconds: number): void {
    if (this.#transition) {
      const { clip } = this.#transition;
      this.#transition.time += seconds;
      this.pose = clipPose(clip, this.#transition.time);
      if (this.#transition.time >= clip.duration) this.#transition = null;
      return;
    }
    if (!this.#isPlaying) return;
    this.#time += seconds;
    if (this.#time >= this.#clip.duration) {
      this.#time %= this.#clip.duration;
      this.loopCount += 1;
    }
    this.pose = clipPose(this.#clip, this.#time);
  }

  #wantedFace(): { name: string; isThroughBlink: boolean } {
    return this.#heldFace
      ? { name: this.#heldFace, isThroughBlink: true }
      : expressionAt(this.#clip, this.#time);
  }

  #faceNow(): FacePlayer {
    this.#face ??= new FacePlayer(this.#wantedFace().name);
    return this.#face;
  }
}
