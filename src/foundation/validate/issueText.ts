import type { StandardIssue } from './rpcValidator.ts';

/** One line for a refusal, such as "args.accountId: must be string, got number". */
export const issueText = (issues: readonly StandardIssue[]): string =>
  issues
    .map(({ path = [], message }) => `${['args', ...path.map(segmentText)].join('.')}: ${message}`)
    .join('; ');

const segmentText = (segment: PropertyKey | { key: PropertyKey }): string =>
  String(typeof segment === 'object' ? segment.key : segment);
