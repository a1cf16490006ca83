import { APP_NAME } from '../../../../contracts/boot/app.ts';
import type { UpdateTrack } from '../../../../contracts/host/updateStatus.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { findNetworkErrorCode } from '../../../../foundation/errors/errorCause.ts';
import { reportedErrnoName } from '../../../../foundation/errors/errnoNames.ts';
import { TambError, type TambErrorRecord } from '../../../../foundation/errors/tambError.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../../foundation/timing/deadline.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { textMatching } from '../../../../foundation/validate/namedValidators.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import {
  type Checked,
  rpcNullable,
  rpcObject,
  rpcOptional,
  type RpcValidator,
} from '../../../../foundation/validate/rpcValidator.ts';
import { isHttpExternalUrl, isLoopbackHostname } from '../../../../foundation/validate/webUrl.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import { isReleaseVersion } from '../versions.ts';

const DEFAULT_UPDATE_BASE_URL = 'https://updates.mivren.invalid';
const CHECK_DEADLINE_MS = 30_000;
/** These codes speak of the network, and not of the feed. */
const OFFLINE_CODES = ['ENOTFOUND', 'EAI_AGAIN', 'ENETDOWN', 'ENETUNREACH', 'EHOSTUNREACH', 'EHOSTDOWN'];

/** `squirrel` is the form that the Mac's own updater reads too; `iupdate` offers a file that the app itself handles. */
export type UpdateAnswerKind = 'squirrel' | 'iupdate';

export interface OfferedUpdate {
  version: string;
  url: string;
  sha256?: string;
  releaseName?: string;
  pubDate?: string;
}

export class UpdateHttpStatusError extends TambDomainError {
  override name = 'UpdateHttpStatusError';
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export class MalformedFeedError extends TambDomainError {
  override name = 'MalformedFeedError';
}

const version = textMatching('version such as 1.2.3', isReleaseVersion);
const url = textMatching('web address', isHttpExternalUrl);
const digest = textMatching('SHA-256 digest', (text) => /^[0-9a-f]{64}$/i.test(text));
const squirrelAnswer = rpcObject({ name: version, url });
const installerAnswer = rpcObject({ version, url, sha256hash: rpcOptional(rpcNullable(digest)) });

export function parseUpdateResponse(body: string, kind: UpdateAnswerKind = 'squirrel'): OfferedUpdate {
  const answer = parseJsonOrUndefined(body);
  if (answer === undefined) throw new MalformedFeedError('the body is not JSON');
  if (kind === 'squirrel') {
    const offered = requireForm(squirrelAnswer, answer);
    return { version: offered.name, url: offered.url, releaseName: `${APP_NAME} ${offered.name}` };
  }
  const { sha256hash, ...offered } = requireForm(installerAnswer, answer);
  return { ...offered, ...withoutAbsent({ sha256: sha256hash?.toLowerCase() }) };
}

function requireForm<Rule extends RpcValidator<unknown>>(rule: Rule, answer: unknown): Checked<Rule> {
  const result = rule.check(answer, []);
  if (result.ok) return result.value as Checked<Rule>;
  const { path, expected, received } = result;
  throw new MalformedFeedError(`${path.join('.') || 'the answer'} must be ${expected}, got ${received}`);
}

export interface UpdateFeedOptions {
  fetch: typeof globalThis.fetch;
  /** In place of the maker's feed. */
  feedBaseUrl?: string | undefined;
  platform: string;
  arch: string;
  currentVersion: string;
  getMachineId(): Promise<string>;
  checkDeadlineMs?: number;
  clock?: Clock;
}

export interface UpdateFeed {
  readonly answerKind: UpdateAnswerKind;
  /** Null when there is nothing to offer. */
  fetchUpdate(track: UpdateTrack, signal: AbortSignal): Promise<OfferedUpdate | null>;
}

const resolveUpdatePlatform = (platform: string, arch: string): string => `${platform}-${arch}`;

const updateResponseKind = (updatePlatform: string): UpdateAnswerKind =>
  updatePlatform.startsWith('darwin-') ? 'squirrel' : 'iupdate';

export function createUpdateFeed(options: UpdateFeedOptions): UpdateFeed {
  const { fetch, currentVersion, getMachineId, clock } = options;
  const updatePlatform = resolveUpdatePlatform(options.platform, options.arch);
  const answerKind = updateResponseKind(updatePlatform);
  const deadline = createDeadlinePolicy({
    name: 'tamb-update-check',
    timeoutMs: options.checkDeadlineMs ?? CHECK_DEADLINE_MS,
    ...(clock && { clock }),
  });

  return {
    answerKind,
    fetchUpdate: (track, callerSignal) =>
      deadline.run(async (signal) => {
        const address = buildUpdateRequestUrl(options.feedBaseUrl ?? DEFAULT_UPDATE_BASE_URL, {
          track,
          currentVersion,
          machineId: await getMachineId(),
          updatePlatform,
        });
        const response = await fetch(address, { headers: { 'cache-control': 'no-cache' }, signal });
        if (response.status === 204) return null;
        const { ok, status } = response;
        if (!ok)
          throw new UpdateHttpStatusError(status, `The update feed answered HTTP ${status} for ${address}`);
        const offered = parseUpdateResponse(await response.text(), answerKind);
        requireProtected(new URL(offered.url), address);
        return offered;
      }, callerSignal),
  };
}

function buildUpdateRequestUrl(
  base: string,
  about: { track: UpdateTrack; currentVersion: string; machineId: string; updatePlatform: string },
): URL {
  const address = new URL(base);
  requireProtected(address, address);
  address.pathname = `${address.pathname.replace(/\/+$/, '')}/latest`;
  address.search = new URLSearchParams({
    track: about.track,
    platform: about.updatePlatform,
    version: about.currentVersion,
    machine: about.machineId,
  }).toString();
  return address;
}

/**
 * On an unencrypted connection, anybody in between could offer a build of their own. A feed on this computer serves
 * development.
 */
function requireProtected(address: URL, feed: URL): void {
  const isLocal = [address, feed].every(({ hostname }) => isLoopbackHostname(hostname));
  if (address.protocol !== 'https:' && !isLocal)
    throw new MalformedFeedError(`${address.origin} is not reached by https`);
}

/** The failed check as its report names it. */
export function classifyUpdateCheckFailure(error: unknown, isOnline: boolean): TambErrorRecord {
  if (error instanceof UpdateHttpStatusError)
    return TambError.updateFeedHttpStatus({ httpStatus: error.status });
  if (error instanceof MalformedFeedError) return TambError.updateFeedMalformed();
  if (error instanceof DeadlineExceededError) return TambError.updateCheckTimedOut();
  const code = findNetworkErrorCode(error);
  const errno = code && reportedErrnoName(code);
  return !isOnline || isOneOf(OFFLINE_CODES, code)
    ? TambError.updateCheckOffline({ errno })
    : TambError.updateFeedFetchFailed({ errno });
}
