import type { HostCore } from '../../main-core/hostCore.ts';
import type { LateSenders } from './lateSenders.ts';
import type { ReportingAccounts } from './reporting.ts';
import { startSenders } from './startSenders.ts';

export interface ReportingDeps extends ReportingAccounts {
  core: HostCore;
  senders: LateSenders;
}

/** Starts every way out. Each stops, or keeps what it has for the next start, within two seconds of a quit. */
export async function startReporting(deps: ReportingDeps): Promise<{ finish(): Promise<void> }> {
  const senders = await startSenders(deps);
  deps.senders.attach(senders);
  return {
    async finish() {
      await senders.finish();
    },
  };
}
