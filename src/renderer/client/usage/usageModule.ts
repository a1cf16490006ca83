import type { AccountUsageSummary } from '../../../contracts/host/usage.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';

export interface UsageMembers {
  /** What the account has used, what it pays for, and what it could. */
  usageSummary: Pick<Resource<AccountUsageSummary>, 'snapshots' | 'load' | 'refresh'>;
}

export function createUsageModule(deps: ModuleDeps): ClientModule<UsageMembers> {
  const usageSummary = createHostResource<AccountUsageSummary>(deps, {
    domain: 'usage',
    operation: 'getMivrenUsageSummary',
    read: () => deps.desktop.getMivrenUsageSummary(),
  });
  return {
    members: { usageSummary },
    ports: {},
    lifecycle: {
      reset: usageSummary.reset,
      dispose: usageSummary.dispose,
      noteReconnect: () => void usageSummary.heal(),
    },
  };
}
