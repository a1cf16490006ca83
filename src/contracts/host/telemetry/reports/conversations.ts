import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { AGENT_LOAD_OUTCOMES, HARNESSES, SESSION_LABELS } from '../../reportValues.ts';
import { report } from '../reportShape.ts';
import {
  agentId,
  atLeast0,
  flag,
  member,
  nullable,
  optional,
  positive,
  text,
  textLike,
  textOfAtMost,
  whole,
} from '../rules.ts';

export const agentLoadReport = report({
  durationMs: atLeast0,
  openRpcMs: optional(atLeast0),
  queueMs: optional(atLeast0),
  renderMs: optional(atLeast0),
  cold: flag,
  stale: optional(flag),
  session: member(SESSION_LABELS),
  boxState: text,
  outcome: member(AGENT_LOAD_OUTCOMES),
});

export const transcriptHistoryDepthReport = report({
  agentId,
  harness: member(HARNESSES),
  scrollPages: whole,
  libraryPages: whole,
  revealPages: whole,
  olderRows: whole,
  failedReads: whole,
  reachedStart: flag,
  oldestAgeMinutes: nullable(whole),
  visitSeconds: whole,
});

export const agentsUnreachableReport = report({
  phase: member(['entered', 'recovered', 'retry']),
  isManual: flag,
  errorClass: optional(text),
  msSinceLastReachedMs: optional(atLeast0),
});

export const recoveryActionReport = report({
  action: member(['retry']),
  failureClass: textLike(/^\w{1,64}$/),
  consecutiveIdentical: positive,
});

const shortText = textOfAtMost(128);

/** A failure of a page, for crash reports: what it was and where, and nothing of its message. */
export const pageFailureReport = report({
  area: shortText,
  level: member(['error', 'warning']),
  origin: member(['handled', 'error', 'unhandled_rejection']),
  errorName: shortText,
  stackLines: (value): value is string[] =>
    Array.isArray(value) && value.length <= 50 && value.every(textOfAtMost(1000)),
  /** As crash reports have them: a value in a user's words doesn't leave. */
  tags: optional(
    (value): value is Readonly<Record<string, string>> =>
      isUnknownRecord(value) && Object.values(value).every(text),
  ),
  /** Not a failure itself, but how many were dropped before crash reports had begun, for lack of room. */
  droppedCaptures: optional(positive),
});

/** Tells crash reports whose conversation is open. */
export const conversationNote = report({ agentId: nullable(agentId) });
