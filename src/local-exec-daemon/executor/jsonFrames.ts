import { CONSENT_MISSING } from '../../foundation/local-tools/decideUse.ts';
import { isJsonValue } from '../../foundation/validate/json.ts';
import { choice, flag, nonEmptyText, text } from '../../foundation/validate/namedValidators.ts';
import { payloadMatching, payloadRead } from '../../foundation/validate/payload.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { AI_TOOL_SOURCES, type ExecutorRequest, type MessagesOpRecord } from './executorRequest.ts';
import type { ExecutorResponse } from './executorResponse.ts';

const consented = { requestId: nonEmptyText, approvalId: rpcOptional(text) };

/** Node's own decoder skips what isn't base64, and would write a damaged file without a word. */
const base64Bytes = payloadRead('base64', (value) => {
  const decoded = attemptSync(() => (typeof value === 'string' ? Uint8Array.fromBase64(value) : undefined));
  return decoded.ok ? decoded.value : undefined;
});

const messagesOp = payloadMatching(
  'Messages op',
  (value): value is MessagesOpRecord => isUnknownRecord(value) && typeof value.kind === 'string',
);

const requestFrame = rpcVariants('kind', {
  exec: { ...consented, serverMessage: payloadMatching('JSON', isJsonValue) },
  upload: { ...consented, path: text, bytesBase64: base64Bytes },
  download: { ...consented, path: text },
  'discover-ai-tool': { ...consented, source: choice(...AI_TOOL_SOURCES) },
  'messages-op': { ...consented, op: messagesOp, sendKey: rpcOptional(text), draftCard: rpcOptional(flag) },
  cancel: { requestId: nonEmptyText },
  'retire-approval': { approvalId: nonEmptyText },
});

/** Undefined for "welcome" and for a damaged frame. On this transport nobody can claim an authorization. */
export function fromJsonTransportRequest(value: unknown): ExecutorRequest | undefined {
  const checked = attemptSync(() => requestFrame.check(value, []));
  if (!checked.ok || !checked.value.ok) return undefined;
  const frame = checked.value.value;
  if (frame.kind === 'cancel' || frame.kind === 'retire-approval') return frame;
  const common = { requestId: frame.requestId, approvalId: frame.approvalId, authorization: 'none' } as const;
  switch (frame.kind) {
    case 'exec':
      return { ...common, kind: 'exec', serverMessageJson: JSON.stringify(frame.serverMessage) };
    case 'upload':
      return { ...common, kind: 'upload', path: frame.path, bytes: frame.bytesBase64 };
    case 'messages-op':
      return { ...frame, ...common, draftCard: frame.draftCard || undefined };
    case 'download':
    case 'discover-ai-tool':
      return { ...frame, ...common };
  }
}

/** Undefined for the responses that this transport doesn't carry. A file must come in one piece. */
export function toJsonTransportResponse(response: ExecutorResponse): object | undefined {
  switch (response.kind) {
    case 'file': {
      const { kind, requestId, bytes } = response;
      return { kind, requestId, ...(bytes && { bytesBase64: bytes.toBase64() }) };
    }
    case 'client':
    case 'control':
    case 'file-error':
    case 'messages-result':
    case 'messages-error':
      return response;
    case 'messages-consent-result': {
      // A send without approval ends with the verdict, and this transport has no other word for a refusal.
      const { requestId, verdict } = response;
      const error = verdict.kind === 'refused' ? verdict.reason : CONSENT_MISSING;
      return { kind: 'messages-error', requestId, error };
    }
    case 'messages-accepted':
    case 'local-tool-accepted':
    case 'local-tool-permission-pending':
    case 'local-tool-result':
      return undefined;
  }
}
