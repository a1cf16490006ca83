import type { LifecycleFrame, PortOutcome, SessionFrame } from '../../foundation/edge/portSession.ts';
import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { parseSourceFailure, type SourceFailure } from './sourceFailure.ts';

export type CoordinatorFrame = SessionFrame<SourceFailure>;
export type ReplyOutcome = PortOutcome<SourceFailure>;

/** Every port of the coordinator checks each message with this, on both sides. A string is the reason for a refusal. */
export function parseCoordinatorFrame(value: unknown): CoordinatorFrame | string {
  if (!isUnknownRecord(value)) return 'frame must be an object';
  switch (value.kind) {
    case 'lifecycle':
      return parseLifecycleFrame(value);
    case 'request': {
      const { requestId, method, args, demand } = value;
      if (!isNonEmptyText(requestId)) return 'request.requestId must be a non-empty string';
      if (!isNonEmptyText(method)) return 'request.method must be a non-empty string';
      if (!('args' in value)) return 'request.args is missing';
      if (!('demand' in value)) return { kind: 'request', requestId, method, args };
      if (demand !== 'person' && demand !== 'background')
        return 'request.demand must be person or background when present';
      return { kind: 'request', requestId, method, args, demand };
    }
    case 'cancel': {
      const { requestId } = value;
      if (!isNonEmptyText(requestId)) return 'cancel.requestId must be a non-empty string';
      return { kind: 'cancel', requestId };
    }
    case 'reply': {
      const { requestId } = value;
      if (!isNonEmptyText(requestId)) return 'reply.requestId must be a non-empty string';
      const outcome = parseReplyOutcome(value.outcome);
      if (!outcome) return 'reply.outcome is not a valid outcome';
      return { kind: 'reply', requestId, outcome };
    }
    case 'event': {
      const { family, payload } = value;
      if (!isNonEmptyText(family)) return 'event.family must be a non-empty string';
      if (!('payload' in value)) return 'event.payload is missing';
      return { kind: 'event', family, payload };
    }
    default:
      return 'frame.kind must be lifecycle, request, cancel, reply, or event';
  }
}

function parseLifecycleFrame(value: unknown): LifecycleFrame | string {
  if (!isUnknownRecord(value)) return 'frame must be an object';
  const { phase, protocolVersion, reason, detail } = value;
  switch (phase) {
    case 'hello':
    case 'ready':
      if (typeof protocolVersion !== 'number') return `lifecycle.${phase}.protocolVersion must be a number`;
      return { kind: 'lifecycle', phase, protocolVersion };
    case 'shutdown':
      if (reason === 'protocol-error')
        return isNonEmptyText(detail)
          ? { kind: 'lifecycle', phase, reason, detail }
          : 'lifecycle.shutdown.detail must name the breach for a protocol-error shutdown';
      if (reason !== 'requested') return 'lifecycle.shutdown.reason must be requested or protocol-error';
      return detail === null
        ? { kind: 'lifecycle', phase, reason, detail }
        : 'lifecycle.shutdown.detail must be null for a requested shutdown';
    default:
      return 'lifecycle.phase must be hello, ready, or shutdown';
  }
}

function parseReplyOutcome(value: unknown): ReplyOutcome | undefined {
  if (!isUnknownRecord(value)) return undefined;
  if (value.status === 'ok') return 'value' in value ? { status: 'ok', value: value.value } : undefined;
  const failure = value.status === 'failed' ? parseSourceFailure(value.failure) : undefined;
  return failure && { status: 'failed', failure };
}
