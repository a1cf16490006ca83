import { randomUUID } from 'node:crypto';
import {
  type AppSecret,
  PUBLISH_STEPS,
  type PublishDecision,
  type PublishProposal,
  type PublishRefusalReason,
} from '../../contracts/coordinator/cloudAgents.ts';
import type { CloudAccount } from '../world/accounts.ts';

/** `refused`: its folder has changed since. `blocked`: the review found something. `fails`: it can't be built. */
export type AppOutcome = 'published' | 'refused' | 'blocked' | 'fails';

interface KeptApp {
  proposal: Omit<PublishProposal, 'status' | 'publish'>;
  outcome: AppOutcome;
  confirmedAtMs?: number;
  dismissedVia?: string;
  isUnpublished?: boolean;
}

const CONFIRMING_MS = 1000;
const STEP_MS = 2500;

const refusal = (reason: PublishRefusalReason, message: string): PublishDecision => ({
  kind: 'refused',
  reason,
  message,
});

/** The apps that runs have built, as they stand by now. */
export function appsOf(account: CloudAccount, nowMs: number) {
  const kept = account.keep<KeptApp[]>('cloud agent apps', () => []);
  const open = (bcId: string, proposalId: string) =>
    kept.find(({ proposal }) => proposal.bcId === bcId && proposal.id === proposalId);

  function shown({
    proposal,
    outcome,
    confirmedAtMs,
    dismissedVia,
    isUnpublished,
  }: KeptApp): PublishProposal {
    if (dismissedVia) return { ...proposal, status: 'dismissed', decidedVia: dismissedVia };
    if (confirmedAtMs === undefined) return { ...proposal, status: 'pending' };
    const passedMs = nowMs - confirmedAtMs - CONFIRMING_MS;
    if (passedMs < 0) return { ...proposal, status: 'confirming', decidedVia: 'card' };
    const step = PUBLISH_STEPS[Math.floor(passedMs / STEP_MS)];
    const hasFailed = outcome === 'fails' && step !== 'reviewing';
    return {
      ...proposal,
      status: 'published',
      decidedVia: 'card',
      publish: {
        step: hasFailed ? 'failed' : (step ?? 'ready'),
        ...(hasFailed && { errorMessage: 'The build ran out of memory.' }),
        ...(isUnpublished && { unpublished: true }),
      },
    };
  }

  return {
    propose(proposal: Omit<KeptApp['proposal'], 'id'>, outcome: AppOutcome): void {
      const review = {
        state: 'blocked' as const,
        findings: [
          { text: 'The order page shows addresses to everyone with the link', isBlocking: true },
          { text: 'A payment key stands in `shop/config.ts`', isBlocking: true },
        ],
      };
      const id = `proposal-${randomUUID()}`;
      kept.unshift({ proposal: { ...proposal, id, ...(outcome === 'blocked' && { review }) }, outcome });
    },
    of: (bcId: string): PublishProposal[] => kept.filter(({ proposal }) => proposal.bcId === bcId).map(shown),
    confirm(
      { bcId, proposalId, slug }: { bcId: string; proposalId: string; slug: string },
      changes: Partial<PublishProposal>,
    ): PublishDecision {
      const app = open(bcId, proposalId);
      if (!app) return refusal('not_found', 'There is no such proposal.');
      if (app.outcome === 'refused') return refusal('content_changed', 'The folder has changed.');
      if (app.outcome === 'blocked')
        return refusal('blocked', 'The review found something that must be fixed.');
      if (app.dismissedVia || app.confirmedAtMs !== undefined)
        return refusal('decided_elsewhere', 'Decided.');
      if (slug && !/^[a-z][a-z\d-]{2,}$/.test(slug))
        return refusal('invalid_slug', 'Use at least three small letters, digits and hyphens.');
      const { url = '', slug: oldSlug } = app.proposal;
      const named = slug && { slug, url: url.replace(oldSlug, slug) };
      Object.assign(app.proposal, named, changes);
      app.confirmedAtMs = nowMs;
      return { kind: 'accepted' };
    },
    dismiss(bcId: string, proposalId: string): PublishDecision {
      const app = open(bcId, proposalId);
      if (!app) return refusal('not_found', 'There is no such proposal.');
      if (app.confirmedAtMs !== undefined) return refusal('decided_elsewhere', 'Decided.');
      app.dismissedVia ??= 'card';
      return { kind: 'accepted' };
    },
    unpublish(bcId: string, slug: string): PublishDecision {
      const app = kept.find(({ proposal }) => proposal.bcId === bcId && proposal.slug === slug);
      if (app?.confirmedAtMs === undefined) return refusal('app_missing', 'There is no such app.');
      app.isUnpublished = true;
      return { kind: 'accepted' };
    },
  };
}

/** What an app needs to know at run time. The values aren't kept. */
export const secretsOf = (
  account: CloudAccount,
  { bcId, projectDir }: { bcId: string; projectDir: string },
) => account.keep<AppSecret[]>(`secrets of ${bcId} ${projectDir}`, () => []);
