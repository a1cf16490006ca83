import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { LocalToolCall } from '../executor/executorRequest.ts';

export const LIST_APPS = 'computer_list_apps';

/** How a tool names its application: not at all, by `app_index`, or by `pid`, `app_name` or `bundle_id`. */
export const TARGET_KINDS: ReadonlyMap<string, 'free' | 'app' | 'resolve'> = new Map([
  [LIST_APPS, 'free'],
  ['computer_check_permissions', 'free'],
  ['computer_open_app', 'resolve'],
  ['computer_get_app_state', 'resolve'],
  ['computer_screenshot', 'app'],
  ['computer_click', 'app'],
  ['computer_drag', 'app'],
  ['computer_scroll', 'app'],
  ['computer_type_text', 'app'],
  ['computer_press_key', 'app'],
]);

export type Arguments = Record<string, unknown>;

type CheckedCall =
  | { kind: 'valid'; toolId: string; arguments: Arguments; conversationId: string }
  | { kind: 'invalid'; error: string };

export function checkCall({ toolId, inputJson, conversationId }: LocalToolCall): CheckedCall {
  if (!TARGET_KINDS.has(toolId)) return { kind: 'invalid', error: `${toolId} is not a computer-use tool.` };
  if (conversationId === '')
    return { kind: 'invalid', error: 'The call names no conversation to run it for.' };
  const parsed = parseJsonOrUndefined(inputJson);
  // Tools that need arguments refuse such a call themselves.
  const input = parsed === undefined ? {} : parsed;
  return isUnknownRecord(input)
    ? { kind: 'valid', toolId, arguments: input, conversationId }
    : { kind: 'invalid', error: `The ${toolId} arguments are not a JSON object.` };
}
