import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { McpAppHostContext } from './hostContext.ts';

export type RequestId = string | number;

export interface AppRequest {
  id: RequestId;
  method: string;
  params: Readonly<Record<string, unknown>>;
}

export interface FrameContext {
  getHostContext(): McpAppHostContext;
  /** Whether the user has just touched the app. Asking uses that up. */
  isFrameActivated(): boolean;
}

export type RequestAnswer =
  | { kind: 'respond'; id: RequestId; result: object }
  | { kind: 'reject'; id: RequestId; code: number; message: string };

/** What the page does before it answers. */
export type RequestErrand =
  | { kind: 'open-link'; id: RequestId; url: string }
  | { kind: 'call-tool'; id: RequestId; toolName: string; argumentsJson: string };

const PROTOCOL_VERSION = '2026-01-26';
const HOST_VERSION = '1.0.0';
const METHOD_NOT_FOUND = -32601;
const INVALID_PARAMS = -32602;
/** A code from the range that the protocol leaves to its users. */
export const REFUSED = -32000;

export function answerMcpAppRequest(
  { id, method, params }: AppRequest,
  { getHostContext, isFrameActivated }: FrameContext,
): RequestAnswer | RequestErrand {
  const respond = (result: object): RequestAnswer => ({ kind: 'respond', id, result });
  const reject = (code: number, message: string): RequestAnswer => ({ kind: 'reject', id, code, message });
  switch (method) {
    case 'ui/initialize':
      return respond({
        protocolVersion: PROTOCOL_VERSION,
        hostCapabilities: { openLinks: {}, serverTools: {} },
        hostInfo: { name: 'Orvo Bot', version: HOST_VERSION },
        hostContext: getHostContext(),
      });
    case 'ping':
      return respond({});
    case 'ui/request-display-mode':
      return respond({ displayMode: 'inline' });
    case 'ui/open-link':
      if (typeof params.url !== 'string') return reject(INVALID_PARAMS, 'The request has no url.');
      return isFrameActivated()
        ? { kind: 'open-link', id, url: params.url }
        : reject(REFUSED, 'Links open only when the user presses something.');
    case 'tools/call': {
      const { name, arguments: given = {} } = params;
      return typeof name === 'string' && isUnknownRecord(given)
        ? { kind: 'call-tool', id, toolName: name, argumentsJson: JSON.stringify(given) }
        : reject(INVALID_PARAMS, 'The request has no tool name, or its arguments aren’t an object.');
    }
    default:
      return reject(METHOD_NOT_FOUND, `Unsupported method: ${method}`);
  }
}
