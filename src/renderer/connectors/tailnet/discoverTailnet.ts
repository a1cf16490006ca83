import type { TailnetDiscovery } from '../../../contracts/host/tailnets.ts';

export interface DiscoverySteps {
  discover(): Promise<TailnetDiscovery>;
  /** Opens a page in the browser. */
  open(url: string): Promise<unknown>;
  isCurrent(): boolean;
  /** Waits between two questions. */
  wait(): Promise<void>;
}

export type DiscoveryResult =
  Extract<TailnetDiscovery, { kind: 'found' }> | { kind: 'failed'; reason?: string } | { kind: 'cancelled' };

/** Signing in there takes a person a few minutes at most. */
const MOST_QUESTIONS = 200;

/** Asks until the team's tailnet is known, and opens the page on which somebody has to sign in for that. */
export async function discoverTailnet({
  discover,
  open,
  isCurrent,
  wait,
}: DiscoverySteps): Promise<DiscoveryResult> {
  let opened = '';
  for (let question = 0; question < MOST_QUESTIONS; question++) {
    const step = await discover();
    if (!isCurrent()) return { kind: 'cancelled' };
    if (step.kind === 'found' || step.kind === 'failed') return step;
    if (step.kind === 'sign_in' && step.signInUrl !== opened) {
      opened = step.signInUrl;
      await open(opened);
    }
    await wait();
    if (!isCurrent()) return { kind: 'cancelled' };
  }
  return { kind: 'failed' };
}
