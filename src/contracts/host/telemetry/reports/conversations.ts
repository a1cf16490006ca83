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

/** Tells crash reports whose conversation is open. */
export const conversationNote = report({ agentId: nullable(agentId) });
