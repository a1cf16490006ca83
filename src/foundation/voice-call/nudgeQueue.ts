import { type NudgeKind, type Seed, VoiceCallItemSeeding } from './itemSeeding.ts';

export interface QueuedNudge {
  /** The id of this news in the call's own record. */
  nudgeId: string;
  /** The id by which the model knows it. */
  callId: string;
  request: string;
  kind: NudgeKind;
  text: string;
}

const { earnsASpokenTurn, seededTool } = VoiceCallItemSeeding;

/** News that waits to be told, one seed for each tool under which it stands. */
export class SeededNudgeQueue {
  #pending: QueuedNudge[] = [];

  get size(): number {
    return this.#pending.length;
  }

  push(nudge: QueuedNudge): void {
    this.#pending.push(nudge);
  }

  /** Empties the queue. `nudgeId` is that of the news which leads the seed: the last that is worth a spoken turn. */
  drainBatches(atMs: number): { nudgeId: string; seed: Seed }[] {
    const groups = Map.groupBy(this.#pending, ({ kind }) => seededTool(kind));
    this.#pending = [];
    return Array.from(groups.values(), (group) => {
      const lead = group.findLast(({ kind }) => earnsASpokenTurn(kind)) ?? group.at(-1)!;
      const { nudgeId, callId, request, kind } = lead;
      return { nudgeId, seed: { callId, request, kind, texts: group.map(({ text }) => text), atMs } };
    });
  }
}
