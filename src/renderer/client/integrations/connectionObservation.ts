import type { ListenerIntegrations } from '../../../contracts/coordinator/methods/channels.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { NO_ATTEMPTS, type SignInAttempts, type SignInEvent, stepSignInAttempts } from './signInAttempts.ts';

/** A revision for each platform. Whoever waits for a connection notes it, and stops waiting once it differs. */
export function createConnectionObservation() {
  const snapshots = createCell<ReadonlyMap<string, number>>(new Map(), { name: 'connection-revisions' });
  const signIns = new Map<string, SignInAttempts>();
  let connected = new Set<string>();

  function raise(platforms: readonly string[]) {
    if (platforms.length === 0) return;
    const revisions = new Map(snapshots.get());
    for (const platform of platforms) revisions.set(platform, (revisions.get(platform) ?? 0) + 1);
    snapshots.set(revisions);
  }
  return {
    snapshots,
    /** Returns the platforms whose connection has changed. */
    observe({ integrations }: ListenerIntegrations): string[] {
      const now = new Set(
        integrations.filter(({ isConnected }) => isConnected).map(({ platform }) => platform),
      );
      const changed = [...now.symmetricDifference(connected)];
      connected = now;
      raise(changed);
      return changed;
    },
    isConnectObservable: (platform: string) => !connected.has(platform),
    noteDisconnected(platform: string) {
      connected.delete(platform);
      raise([platform]);
    },
    stepSignIn(platform: string, event: SignInEvent) {
      const { endsWait, ...attempts } = stepSignInAttempts(signIns.get(platform) ?? NO_ATTEMPTS, event);
      signIns.set(platform, attempts);
      if (endsWait) raise([platform]);
    },
    reset() {
      signIns.clear();
      connected.clear();
      snapshots.set(new Map());
    },
  };
}
