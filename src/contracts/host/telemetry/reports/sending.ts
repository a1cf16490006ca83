import { isNonEmptyText } from '../../../../foundation/validate/bounded.ts';
import { report } from '../reportShape.ts';
import { atLeast0, flag, member, optional, plainToken, text, textOfAtMost } from '../rules.ts';

const trace = { traceId: optional(text), spanId: optional(text) };

export const sendLatencyReport = report({
  durationMs: atLeast0,
  commitMs: optional(atLeast0),
  attachmentCount: atLeast0,
  isFork: flag,
  ...trace,
  conversationId: optional(text),
});

export const sendAckReport = report({
  ackMs: atLeast0,
  outcome: member(['ok', 'failed', 'timeout']),
  enterEpochMs: atLeast0,
  traceparent: optional(text),
  ...trace,
  clientNonce: optional(text),
  conversationId: optional(text),
  isFork: flag,
  attachmentCount: atLeast0,
  commitOffsetMs: optional(atLeast0),
  commitMs: optional(atLeast0),
  clientOnlineAtTimeout: optional(flag),
  didReachDeadline: optional(flag),
});

export const turnClientStartReport = report({
  clientNonce: isNonEmptyText,
  conversationId: text,
  enterEpochMs: atLeast0,
  isFork: flag,
  attachmentCount: atLeast0,
  hasMessageText: flag,
  ...trace,
});

export const turnClientOutcomeReport = report({
  outcome: member(['success', 'error', 'stopped', 'superseded', 'abandoned']),
  errorType: optional(member(['send', 'turn', 'transport', 'site_block', 'other'])),
  errorCode: optional(plainToken),
  registryCode: optional(plainToken),
  errorDomain: optional(plainToken),
  errorRetryable: optional(flag),
  siteBlockFamily: optional(plainToken),
  siteBlockConfidence: optional(member(['high', 'low'])),
  userAction: member(['none', 'stopped', 'retried', 'sent_again', 'left']),
  settleBasis: member(['host', 'client']),
  reconnected: flag,
  durationMs: atLeast0,
  clientNonce: isNonEmptyText,
  conversationId: text,
  isFork: flag,
  ...trace,
});

export const reactionAckReport = report({
  ackMs: atLeast0,
  outcome: member(['accepted', 'rejected', 'timeout']),
  conversationId: textOfAtMost(256),
  emoji: textOfAtMost(64),
});

export const renderTtfrReport = report({
  ttfrMs: atLeast0,
  outcome: member(['rendered', 'timeout', 'cancelled', 'failed']),
  chunkType: optional(member(['text', 'tool', 'card', 'status'])),
  enterEpochMs: atLeast0,
  traceparent: optional(text),
  ...trace,
  clientNonce: optional(text),
  conversationId: optional(text),
  isFork: flag,
});

export const renderStreamReport = report({
  outcome: member(['completed', 'timeout', 'cancelled', 'failed']),
  chunkCount: atLeast0,
  maxGapMs: atLeast0,
  stalledMs: atLeast0,
  stallCount: atLeast0,
  streamMs: atLeast0,
  ...trace,
  clientNonce: optional(text),
  conversationId: optional(text),
  isFork: flag,
});
