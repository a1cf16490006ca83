import type { McpAppToolReply } from '../../../contracts/coordinator/mcpApps.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { McpAppToolCall } from '../../client/integrations/mcpApps.ts';
import type { McpAppActivationGate } from './activationGate.ts';
import { REFUSED, type RequestAnswer, type RequestErrand } from './answerRequest.ts';

/** Calls a tool for an app, and says that the user stands behind it only where the gate grants that. */
export async function callAppTool(
  { id, toolName, argumentsJson }: Extract<RequestErrand, { kind: 'call-tool' }>,
  gate: Pick<McpAppActivationGate, 'claim' | 'settle'>,
  callTool: (call: McpAppToolCall) => Promise<McpAppToolReply>,
): Promise<RequestAnswer> {
  const call = async (userActivated: boolean) => {
    const reply = await callTool({ toolName, argumentsJson, userActivated }).catch((error: unknown) => {
      gate.settle(toolName, userActivated, null);
      throw error;
    });
    gate.settle(toolName, userActivated, reply);
    return reply;
  };
  const wasGranted = gate.claim(toolName);
  let reply = await call(wasGranted);
  const needsUser = 'error' in reply && reply.code === 'needs_activation';
  // The tool didn't need the user's touch before, so that was held back.
  if (needsUser && !wasGranted && gate.claim(toolName)) reply = await call(true);
  if ('error' in reply) return { kind: 'reject', id, code: REFUSED, message: reply.error };
  const result = parseJsonOrUndefined(reply.resultJson);
  return isUnknownRecord(result)
    ? { kind: 'respond', id, result }
    : { kind: 'reject', id, code: REFUSED, message: 'The tool gave no readable answer.' };
}
