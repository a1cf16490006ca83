import { ADA, type ExecutorBench } from './executorBench.ts';

/** A local tool's outcome, with its output parsed. The request's id is the tool's. */
export async function callTool(
  { ask }: ExecutorBench,
  toolId: string,
  input: unknown,
  { approvalId, origin = ADA }: { approvalId?: string; origin?: typeof ADA } = {},
): Promise<Record<string, unknown>> {
  const call = { toolId, inputJson: JSON.stringify(input), conversationId: 'c', approvalId };
  const answer = (await ask({ kind: 'local-tool', requestId: toolId, call }, origin)).at(-1);
  if (answer?.kind !== 'local-tool-result') throw new Error('The call has no result.');
  const { outcome } = answer;
  return outcome.status === 'failed'
    ? { error: outcome.error }
    : { [outcome.status]: JSON.parse(outcome.outputJson) };
}
