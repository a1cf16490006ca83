import { type Clock, elapsedMs, realClock } from '../../foundation/clock.ts';
import { hasSchemeOf, type ParseReason } from '../../foundation/deeplink/readUrl.ts';
import type { DeepLinkRoutes, DeepLinkSurface, ParsedDeepLink } from '../../foundation/deeplink/surface.ts';

export type LinkSource = 'open-url' | 'second-instance' | 'initial-argv';
export type DropReason = 'duplicate' | 'queue-full' | 'rate-limited';

const PENDING_LIMIT = 16;
const RECENT_LIMIT = 16;
const RECENT_MS = 2000;

/** Parse failures that a later version's link can cause. A user who follows one should at least see the app. */
const UNKNOWN_HERE: readonly ParseReason[] = ['path', 'query-key'];

export interface ActivationQueueOptions<Routes extends DeepLinkRoutes> {
  dispatch(parsed: ParsedDeepLink<Routes>): void;
  /** Brings the app forward. */
  focus(): void;
  onRejected(reason: ParseReason, source: LinkSource): void;
  onDropped(reason: DropReason, source: LinkSource): void;
  clock?: Clock;
}

export type DeepLinkActivationQueue = ReturnType<typeof createDeepLinkActivationQueue>;

/** The links among a command line's arguments. */
export const deepLinkCandidates = (
  { schemes }: { schemes: readonly string[] },
  argv: readonly string[],
): string[] => argv.filter((argument) => hasSchemeOf(schemes, argument));

/** Holds links until the page can take them, and protects it from a flood of them. */
export function createDeepLinkActivationQueue<Routes extends DeepLinkRoutes>(
  surface: Pick<DeepLinkSurface<Routes>, 'schemes' | 'parse'>,
  { dispatch, focus, onRejected, onDropped, clock = realClock }: ActivationQueueOptions<Routes>,
) {
  let isReady = false;
  const pending: ParsedDeepLink<Routes>[] = [];
  /** When each link was accepted, by its canonical address. */
  const recent = new Map<string, number>();
  let lastRaise: number | null = null;
  const isPending = (url: string) => pending.some(({ canonicalUrl }) => canonicalUrl === url);

  const dropReasonOf = (url: string): DropReason | null => {
    if (recent.has(url) || isPending(url)) return 'duplicate';
    if (!isReady) return pending.length >= PENDING_LIMIT ? 'queue-full' : null;
    return recent.size >= RECENT_LIMIT ? 'rate-limited' : null;
  };

  /** A flood of links must not keep the app in front of all others. */
  const raise = (now: number) => {
    if (recent.size > 0 || (lastRaise !== null && elapsedMs(lastRaise, now) <= RECENT_MS)) return;
    lastRaise = now;
    focus();
  };

  const handleCandidate = (url: string, source: LinkSource): boolean => {
    const now = clock.monotonicNow();
    for (const [known, acceptedAt] of recent)
      if (elapsedMs(acceptedAt, now) > RECENT_MS) recent.delete(known);

    const result = surface.parse(url);
    if (!result.ok) {
      if (UNKNOWN_HERE.includes(result.reason)) raise(now);
      onRejected(result.reason, source);
      return false;
    }
    const { parsed } = result;
    const dropReason = dropReasonOf(parsed.canonicalUrl);
    if (dropReason) {
      // A user who follows a link again because nothing has happened yet wants to see the app.
      if (dropReason === 'duplicate') raise(now);
      onDropped(dropReason, source);
      return false;
    }
    raise(now);
    recent.set(parsed.canonicalUrl, now);
    if (isReady) dispatch(parsed);
    else pending.push(parsed);
    return true;
  };

  return {
    handleCandidate,
    handleArgv: (argv: readonly string[], source: LinkSource): boolean =>
      deepLinkCandidates(surface, argv).filter((url) => handleCandidate(url, source)).length > 0,
    markRendererReady() {
      isReady = true;
      for (let next = pending.shift(); next; next = pending.shift()) dispatch(next);
    },
    /** A link that went to a page that is now gone may be followed again at once. */
    markRendererNotReady() {
      isReady = false;
      for (const url of recent.keys()) if (!isPending(url)) recent.delete(url);
    },
    hasPendingActivation: () => pending.length > 0,
  };
}
