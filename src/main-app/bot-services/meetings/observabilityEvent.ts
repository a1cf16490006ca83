import type {
  OrvoBotMeetingRequestLogChatReview,
  OrvoBotMeetingRequestLogEvent,
} from '../../../proto/duzaziru/v1/meeting_log_pb.js';

const STARTING_WAKES = new Set(['started', 'queued']);

// LATER(meetings): the host's controller reads a meeting's request log through this.
/** What the host shows for one entry of a meeting's request log: one record, or none. */
export function meetingObservabilityEvent({ atMs, event }: OrvoBotMeetingRequestLogEvent) {
  const details = detailsOf(event);
  return details ? [{ ...details, atMs: Number(atMs) }] : [];
}

/** The wire's empty texts become absent ones. */
function detailsOf({ case: kind, value }: OrvoBotMeetingRequestLogEvent['event']) {
  switch (kind) {
    case 'listener':
      return { kind, enabled: value.enabled, off: value.off || undefined };
    case 'vazCall': {
      const {
        lines,
        earlierLineCount,
        start = null,
        startThreshold,
        decision,
        saved,
        handoffIndex = null,
      } = value;
      return {
        kind,
        lines,
        earlierLineCount,
        start,
        startThreshold,
        decision,
        saved,
        handoffIndex,
        model: value.model || undefined,
        durationMs: Number(value.durationMs),
        error: value.error || undefined,
      };
    }
    case 'handoff': {
      const { index, requestLineCount, reaction, wake, text, started = STARTING_WAKES.has(wake) } = value;
      return {
        kind,
        index,
        requestLineCount,
        reaction,
        wake,
        text,
        started,
        messageId: value.messageId || undefined,
        wakeError: value.wakeError || undefined,
      };
    }
    case 'agentPost':
      return { kind, text: value.text };
    case 'parentAsk':
      return {
        kind,
        text: value.text,
        route: value.route,
        error: value.error || undefined,
        sent: value.sent,
      };
    case 'closed':
      return { kind, timedOut: value.timedOut };
    case 'stage':
      return {
        kind,
        handoffIndex: value.handoffIndex,
        stage: value.stage,
        durationMs: Number(value.durationMs),
        detail: value.detail || undefined,
        turn: value.turn || undefined,
        post: value.post || undefined,
      };
    case 'queuedPost': {
      const { key, text, outcome, review } = value;
      return { kind, key, text, outcome, review: review ? chatReviewOf(review) : null };
    }
    default:
      return null;
  }
}

function chatReviewOf({ verdict, decidedBy, durationMs, reasons, vaz }: OrvoBotMeetingRequestLogChatReview) {
  const review = { verdict, decidedBy, reasons, durationMs: Number(durationMs) };
  if (!vaz) return { ...review, vaz: null };
  const { outcome, route, failed, answers, thresholds, skipReason } = vaz;
  return {
    ...review,
    vaz: {
      outcome,
      route,
      failed,
      answers,
      thresholds,
      skipReason: skipReason || undefined,
      durationMs: Number(vaz.durationMs),
    },
  };
}
