import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type {
  OrvoBotMeetingRequestLogChatReview,
  OrvoBotMeetingRequestLogEvent,
} from '../../../proto/duzaziru/v1/meeting_log_pb.js';

/** How a request to a Bot in a meeting was handled. */
export type MeetingObservabilityEvent = { atMs: number } & (
  | { kind: 'listener'; enabled: boolean; off?: string }
  | {
      kind: 'vazCall';
      lines: string[];
      earlierLineCount: number;
      start: number | null;
      startThreshold: number;
      model?: string;
      durationMs: number;
      error?: string;
      decision: string;
      saved: boolean;
      handoffIndex: number | null;
    }
  | {
      kind: 'handoff';
      index: number;
      messageId?: string;
      requestLineCount: number;
      reaction: string;
      wake: string;
      wakeError?: string;
      started: boolean;
      text: string;
    }
  | { kind: 'agentPost'; text: string }
  | { kind: 'parentAsk'; text: string; route: string; error?: string; sent: boolean }
  | { kind: 'closed'; timedOut: boolean }
  | {
      kind: 'stage';
      handoffIndex: number;
      stage: string;
      durationMs: number;
      detail?: string;
      turn?: string;
      post?: string;
    }
  | { kind: 'queuedPost'; key: string; text: string; outcome: string; review: ChatReview | null }
);

export interface ChatReview {
  verdict: string;
  decidedBy: string;
  durationMs: number;
  reasons: string[];
  vaz: {
    outcome: string;
    route: string;
    failed: string[];
    skipReason?: string;
    answers: Record<string, number>;
    thresholds: Record<string, number>;
    durationMs: number;
  } | null;
}

/** Older backends only say how the Bot was woken, and not whether it has begun. */
const STARTING_WAKES = ['started', 'woken', 'steered'];

/** Empty for what only the Bot itself has to know, and for kinds that this app doesn't know. */
export function meetingObservabilityEvent({
  atMs: wireAtMs,
  event,
}: OrvoBotMeetingRequestLogEvent): MeetingObservabilityEvent[] {
  const atMs = Number(wireAtMs);
  switch (event.case) {
    case 'listener': {
      const { enabled, off } = event.value;
      return [{ kind: event.case, atMs, enabled, ...texts({ off }) }];
    }
    case 'vazCall': {
      const { lines, earlierLineCount, start, startThreshold, durationMs, decision, saved, handoffIndex } =
        event.value;
      const { model, error } = event.value;
      return [
        {
          kind: event.case,
          atMs,
          lines,
          earlierLineCount,
          start: start ?? null,
          startThreshold,
          durationMs: Number(durationMs),
          decision,
          saved,
          handoffIndex: handoffIndex ?? null,
          ...texts({ model, error }),
        },
      ];
    }
    case 'handoff': {
      const { index, requestLineCount, reaction, wake, started, text, messageId, wakeError } = event.value;
      return [
        {
          kind: event.case,
          atMs,
          index,
          requestLineCount,
          reaction,
          wake,
          started: started ?? STARTING_WAKES.includes(wake),
          text,
          ...texts({ messageId, wakeError }),
        },
      ];
    }
    case 'agentPost':
      return [{ kind: event.case, atMs, text: event.value.text }];
    case 'parentAsk': {
      const { text, route, sent, error } = event.value;
      return [{ kind: event.case, atMs, text, route, sent, ...texts({ error }) }];
    }
    case 'closed':
      return [{ kind: event.case, atMs, timedOut: event.value.timedOut }];
    case 'stage': {
      const { handoffIndex, stage, durationMs, detail, turn, post } = event.value;
      const took = Number(durationMs);
      return [
        { kind: event.case, atMs, handoffIndex, stage, durationMs: took, ...texts({ detail, turn, post }) },
      ];
    }
    case 'queuedPost': {
      const { key, text, outcome, review } = event.value;
      return [{ kind: event.case, atMs, key, text, outcome, review: review ? reviewOf(review) : null }];
    }
    default:
      return [];
  }
}

/** On the wire, an empty text stands for none. */
const texts = <Name extends string>(wire: Record<Name, string>) =>
  withoutAbsent(
    Object.fromEntries(Object.entries(wire).map(([name, text]) => [name, text || undefined])) as {
      [Key in Name]: string | undefined;
    },
  );

const reviewOf = ({
  verdict,
  decidedBy,
  durationMs,
  reasons,
  vaz,
}: OrvoBotMeetingRequestLogChatReview): ChatReview => ({
  verdict,
  decidedBy,
  durationMs: Number(durationMs),
  reasons,
  vaz: vaz
    ? {
        outcome: vaz.outcome,
        route: vaz.route,
        failed: vaz.failed,
        answers: vaz.answers,
        thresholds: vaz.thresholds,
        durationMs: Number(vaz.durationMs),
        ...texts({ skipReason: vaz.skipReason }),
      }
    : null,
});
