import { issueText } from '../validate/issueText.ts';
import { isUnknownRecord } from '../validate/records.ts';
import type { StandardIssue } from '../validate/rpcValidator.ts';
import type { EdgeFailure } from './declaration.ts';
import { edgeCodes } from './edgeCallFailure.ts';

export type EdgeArgsResult = { ok: true; value: unknown } | { ok: false; failure: EdgeFailure };

/**
 * Checks a call's arguments with a validator of any maker. One that throws or answers nonsense refuses the call:
 * unchecked arguments never reach a handler.
 */
export async function validateEdgeArgs(
  method: string,
  validate: (value: unknown) => unknown,
  args: unknown,
): Promise<EdgeArgsResult> {
  let result: unknown;
  try {
    result = await validate(args);
  } catch {
    return refusal(`${method}: argument check threw`);
  }
  try {
    return readResult(result) ?? refusal(`${method}: argument check malformed`);
  } catch {
    return refusal(`${method}: argument check malformed`);
  }
}

function readResult(result: unknown): EdgeArgsResult | null {
  if (!isUnknownRecord(result)) return null;
  const { issues } = result;
  if (issues == null) return 'value' in result ? { ok: true, value: result.value } : null;
  if (!Array.isArray(issues) || issues.length === 0) return null;
  return refusal(issueText(issues as StandardIssue[]));
}

const refusal = (detail: string): EdgeArgsResult => ({
  ok: false,
  failure: { code: edgeCodes.invalidArguments, detail },
});
