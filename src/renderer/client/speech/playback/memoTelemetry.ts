import type { VoiceMemoEvent } from '../../../../contracts/host/telemetry/reports/voiceMemo.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { Reports } from '../../telemetry/reports.ts';

type Phase<Name extends VoiceMemoEvent['phase']> = Extract<VoiceMemoEvent, { phase: Name }>;
export type MemoOutcome = Phase<'ended'>['outcome'];

/** Reports how reading aloud went: times and counts, and never a text. */
export interface MemoTelemetry {
  started(memoKey: string, warmth: Phase<'started'>['warmth']): MemoAttempt;
  fault(memoKey: string, fault: Phase<'fault'>['fault_kind']): void;
  transcript(memoKey: string, action: Phase<'transcript'>['action']): void;
}

export interface MemoAttempt {
  heard(): void;
  sought(): void;
  ended(outcome: MemoOutcome, heard: { listenedMs: number; audioMs: number }): void;
}

export function createMemoTelemetry(deps: {
  reports: Pick<Reports, 'reportClientFailure'>;
  clock: Clock;
  readAccountSlot(): string | null;
}): MemoTelemetry {
  /** Random, since the memo's own key would name its message. */
  const ids = new Map<string, string>();
  const attempts = new Map<string, number>();
  const memoOf = (memoKey: string) => {
    const id = ids.get(memoKey) ?? crypto.randomUUID().replaceAll('-', '');
    ids.set(memoKey, id);
    return { memo_id: id, telemetry_version: '1' } as const;
  };
  const send = (event: VoiceMemoEvent) =>
    deps.reports.reportClientFailure({ kind: 'voice_memo', accountSlot: deps.readAccountSlot(), event });

  return {
    started(memoKey, warmth) {
      const memo = memoOf(memoKey);
      const attempt = (attempts.get(memoKey) ?? 0) + 1;
      attempts.set(memoKey, attempt);
      if (attempt === 1) send({ ...memo, phase: 'offered' });
      send({ ...memo, phase: 'started', attempt, warmth });
      const startedAt = deps.clock.monotonicNow();
      const sinceStart = () => Math.round(deps.clock.monotonicNow() - startedAt);
      let [wasHeard, seeks] = [false, 0];
      return {
        heard() {
          if (wasHeard) return;
          wasHeard = true;
          send({ ...memo, phase: 'first_audio', ttfa_ms: sinceStart() });
        },
        sought: () => send({ ...memo, phase: 'seek', sequence: ++seeks }),
        ended: (outcome, { listenedMs, audioMs }) =>
          send({
            ...memo,
            phase: 'ended',
            outcome,
            heard_audio: wasHeard,
            listened_ms: Math.round(Math.min(listenedMs, audioMs)),
            audio_ms: Math.round(audioMs),
            elapsed_ms: sinceStart(),
          }),
      };
    },
    fault: (memoKey, fault_kind) => send({ ...memoOf(memoKey), phase: 'fault', fault_kind }),
    transcript: (memoKey, action) => send({ ...memoOf(memoKey), phase: 'transcript', action }),
  };
}
