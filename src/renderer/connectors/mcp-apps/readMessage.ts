import { APP_ACTIVATION_NOTICE, APP_DOCUMENT_NOTICE } from '../../../foundation/frames/mcpAppNotices.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  answerMcpAppRequest,
  type FrameContext,
  type RequestAnswer,
  type RequestErrand,
} from './answerRequest.ts';
import { type FrameWheel, readFrameWheel } from '../../platform/content-frame/frameWheel.ts';
import { MOST_APP_PX } from './appHeight.ts';

export type McpAppFrameAction =
  | { kind: 'resize'; heightPx: number }
  | ({ kind: 'wheel' } & FrameWheel)
  | { kind: 'frame-document' }
  | { kind: 'frame-activation'; key: string; activatedAtMs: number }
  /** The app listens, and gets the call whose result it shows. */
  | { kind: 'start' }
  | RequestAnswer
  | RequestErrand;

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** What a message of JSON-RPC 2.0 from the app's own frame asks of the page. */
export function readMcpAppFrameMessage(message: unknown, context: FrameContext): McpAppFrameAction[] {
  if (!isUnknownRecord(message) || typeof message.method !== 'string') return [];
  const { method, id } = message;
  const params = isUnknownRecord(message.params) ? message.params : {};
  switch (method) {
    case 'ui/notifications/size-changed': {
      const { height } = params;
      return isNumber(height) && height > 0
        ? [{ kind: 'resize', heightPx: Math.min(Math.ceil(height), MOST_APP_PX) }]
        : [];
    }
    case 'ui/notifications/sandbox-wheel':
      return [{ kind: 'wheel', ...readFrameWheel(params) }];
    case APP_DOCUMENT_NOTICE:
      return [{ kind: 'frame-document' }];
    case APP_ACTIVATION_NOTICE: {
      const { key, activatedAtMs } = params;
      return typeof key === 'string' && isNumber(activatedAtMs)
        ? [{ kind: 'frame-activation', key, activatedAtMs }]
        : [];
    }
    case 'ui/notifications/initialized':
      return [{ kind: 'start' }];
    default:
      return typeof id === 'string' || isNumber(id)
        ? [answerMcpAppRequest({ id, method, params }, context)]
        : [];
  }
}
