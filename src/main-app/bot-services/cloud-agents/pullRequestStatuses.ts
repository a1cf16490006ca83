import { type PullRequestStatus } from '../../../contracts/host/pullRequestStatus.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../foundation/timing/retry.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { postJson } from '../../accounts/backend/jsonCall.ts';

export const PR_STATUS_PATH = '/scmapi.v0.ScmService/BatchGetPullRequestStatus';

/** "unavailable", or "http-" and the status. */
class PullRequestLookupError extends TambDomainError {
  override name = 'PullRequestLookupError';
  readonly code: string;
  constructor(code: string, detail = '') {
    super(detail || `The lookup of pull requests failed with ${code}.`);
    this.code = code;
  }
}

/** Null for an entry without a title. */
export function pullRequestStatusOf(entry: unknown): PullRequestStatus | null {
  if (!isUnknownRecord(entry) || typeof entry.title !== 'string') return null;
  const title = entry.title.trim();
  if (title === '') return null;
  const { state, isMerged, isDraft } = entry;
  if (isMerged === true || state === 'SCM_PULL_REQUEST_STATE_MERGED') return { title, status: 'merged' };
  if (state === 'SCM_PULL_REQUEST_STATE_CLOSED') return { title, status: 'closed' };
  return { title, status: isDraft === true ? 'draft' : 'open' };
}

/** The answer has an entry for each address that it knows. */
export function parsePullRequestStatuses(answer: unknown): Record<string, PullRequestStatus> {
  const entries = isUnknownRecord(answer) && isUnknownRecord(answer.pullRequests) ? answer.pullRequests : {};
  return Object.fromEntries(
    Object.entries(entries).flatMap(([url, entry]) => {
      const status = pullRequestStatusOf(entry);
      return status ? [[url, status]] : [];
    }),
  );
}

const deadline = createDeadlinePolicy({ name: 'pull-request-status', timeoutMs: 15_000 });

/**
 * After a 400, 401 or 403, another attempt changes nothing: the user has to sign in again or ask for something else.
 */
const isWorthRetrying = (failure: unknown) =>
  !(failure instanceof PullRequestLookupError) || !/^http-40[013]$/.test(failure.code);

/** Asks a service that only speaks JSON. */
export async function pullRequestStatusLookup<Parsed>(
  access: BackendAccess,
  prUrls: readonly string[],
  parse: (answer: unknown) => Parsed,
  initialDelayMs = 500,
): Promise<Parsed> {
  const retry = createRetryPolicy({
    name: 'pull-request-status',
    maxAttempts: 3,
    initialDelayMs,
    maxDelayMs: 4 * initialDelayMs,
    shouldRetry: isWorthRetrying,
  });
  try {
    return await deadline.run((signal) =>
      retry.runWithRetry(async (_attempt, attemptSignal) => {
        const response = await postJson(access, PR_STATUS_PATH, { prUrls }, attemptSignal);
        if (!response.ok) throw failureOf(response.status, await response.text());
        return parse(await response.json());
      }, signal),
    );
  } catch (error) {
    throw error instanceof RetryExhaustedError ? error.cause : error;
  }
}

function failureOf(status: number, body: string): PullRequestLookupError {
  const refusal = parseJsonOrUndefined(body);
  if (isUnknownRecord(refusal) && refusal.code === 'unavailable')
    return new PullRequestLookupError(
      'unavailable',
      typeof refusal.message === 'string' ? refusal.message : '',
    );
  return new PullRequestLookupError(`http-${status}`);
}
