import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../foundation/clock.ts';
import type { ParseReason } from '../../foundation/deeplink/readUrl.ts';
import type { DeepLink, DeepLinkRoutes, DeepLinkSurface } from '../../foundation/deeplink/surface.ts';
import {
  createDeepLinkActivationQueue,
  type DropReason,
  deepLinkCandidates,
  type LinkSource,
} from './activationQueue.ts';
import { type LinkEvents, moveLinkTokenToQuery, normalizeDeepLinkArgv } from './linkToken.ts';
import { type RendererReadiness, watchRendererReadiness } from './rendererReadiness.ts';

export type LinkOutcome =
  | { outcome: 'rejected'; reason: ParseReason; source: LinkSource }
  | { outcome: 'dropped'; reason: DropReason; source: LinkSource };

export interface DeepLinkIntakeOptions<Routes extends DeepLinkRoutes> {
  surface: DeepLinkSurface<Routes>;
  isPrimaryInstance: boolean;
  /** Brings an accepted link to the page. */
  emit(link: DeepLink<Routes>): void;
  focus(): void;
  /** Called for every link that didn't get through. */
  onOutcome(outcome: LinkOutcome): void;
  /** The arguments that the app was started with. */
  argv: readonly string[];
  /** Whether the system should open such links with this program. */
  registerProtocolClient: boolean;
  clock?: Clock;
}

export interface DeepLinkIntake {
  watchRenderer(page: Page): void;
  rendererAnnounced(isReady?: boolean): void;
  markRendererNotReady(): void;
  hasPendingActivation(): boolean;
  dispose(): void;
}

/** Takes links from the system, from this start's arguments and from later starts, and passes each to the page once. */
export function attachDeepLinkIntake<Routes extends DeepLinkRoutes>(
  life: LinkEvents,
  { program, entryArgs }: Pick<Facts, 'program' | 'entryArgs'>,
  options: DeepLinkIntakeOptions<Routes>,
): DeepLinkIntake {
  const { surface, isPrimaryInstance, emit, focus, onOutcome, argv, registerProtocolClient, clock } = options;
  const events = normalizeDeepLinkArgv(life);
  const queue = createDeepLinkActivationQueue(surface, {
    dispatch: ({ link }) => emit(link),
    focus,
    onRejected: (reason, source) => onOutcome({ outcome: 'rejected', reason, source }),
    onDropped: (reason, source) => onOutcome({ outcome: 'dropped', reason, source }),
    ...(clock && { clock }),
  });
  let readiness: RendererReadiness | null = null;

  const stops = [
    events.onLink(({ url, takeOver }) => {
      takeOver();
      if (isPrimaryInstance) queue.handleCandidate(url, 'open-url');
    }),
    events.onSecondStart((args) => {
      if (deepLinkCandidates(surface, args).length > 0) queue.handleArgv(args, 'second-instance');
      else focus();
    }),
  ];
  if (isPrimaryInstance) {
    queue.handleArgv(argv.map(moveLinkTokenToQuery), 'initial-argv');
    if (registerProtocolClient) {
      // The last argument keeps the system's link from being read as a switch.
      const register = () => {
        for (const scheme of surface.schemes) events.handleScheme(scheme, program, [...entryArgs, '--']);
      };
      // If the runtime never gets ready, the start fails and reports it.
      events.whenReady().then(register, () => {});
    }
  }

  return {
    watchRenderer(page) {
      readiness?.dispose();
      readiness = watchRendererReadiness(page, queue);
    },
    rendererAnnounced(isReady = true) {
      if (readiness) readiness.rendererAnnounced(isReady);
      else if (isReady) queue.markRendererReady();
      else queue.markRendererNotReady();
    },
    markRendererNotReady: () => queue.markRendererNotReady(),
    hasPendingActivation: () => queue.hasPendingActivation(),
    dispose() {
      for (const stop of stops) stop();
      readiness?.dispose();
      readiness = null;
    },
  };
}
