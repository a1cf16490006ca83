import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { number, text } from '../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { CANCELLED } from '../executor/inFlight.ts';
import type { Arguments } from './checkCall.ts';
import { HELPER_LIMIT_MINUTES, type HelperConnection } from './helperConnection.ts';
import type { ListedApp } from './resolveTarget.ts';

export type ToolResult = Record<string, unknown>;
export type CallOutcome =
  { kind: 'result'; result: ToolResult; apps: ListedApp[] } | { kind: 'failed'; error: string };

const listing = rpcObject({
  apps: rpcArray(rpcObject({ index: number, pid: number, name: text, bundle_id: rpcOptional(text) })),
});

function appsListedIn({ structuredContent }: ToolResult): ListedApp[] {
  const listed = listing.check(structuredContent, []);
  if (!listed.ok) return [];
  return listed.value.apps.map(({ index, pid, name, bundle_id: bundleId = '' }) => ({
    index,
    pid,
    appName: name,
    bundleId,
  }));
}

const failed = (error: string): CallOutcome => ({ kind: 'failed', error });

export async function callHelper(
  connection: HelperConnection,
  name: string,
  args: Arguments,
  signal: AbortSignal,
): Promise<CallOutcome> {
  if (signal.aborted) return failed(CANCELLED);
  const reply = await connection.request('tools/call', { name, arguments: args }, signal);
  switch (reply.kind) {
    case 'result':
      return isUnknownRecord(reply.value)
        ? { kind: 'result', result: reply.value, apps: appsListedIn(reply.value) }
        : failed('The computer-use helper answered with a malformed result.');
    case 'error':
      return failed(`The computer-use helper rejected the call: ${reply.message}`);
    case 'exited':
      return failed(reply.message);
    case 'timed-out':
      return failed(
        `The computer-use helper did not answer within ${HELPER_LIMIT_MINUTES} minutes and was stopped.`,
      );
    case 'cancelled':
      return failed(
        'The call was cancelled while the computer-use helper worked on it, and may have had its effect.',
      );
  }
}

const saysPermissionRequired = (value: unknown) =>
  isUnknownRecord(value) && value.code === 'permission_required';

export function asksForPermission({ isError, structuredContent, content }: ToolResult): boolean {
  if (isError !== true) return false;
  if (structuredContent !== undefined) return saysPermissionRequired(structuredContent);
  const item: unknown = Array.isArray(content) && content.length === 1 ? content[0] : undefined;
  if (!isUnknownRecord(item) || typeof item.text !== 'string') return false;
  return (
    item.text.includes('recovery=request_permission') ||
    saysPermissionRequired(parseJsonOrUndefined(item.text))
  );
}
