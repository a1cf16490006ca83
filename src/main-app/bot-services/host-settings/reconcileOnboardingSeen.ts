import type { ReportFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { OnboardingSeen } from '../../accounts/host-settings/onboardingSeenField.ts';
import type { RuntimeSettingsClient } from '../clients/runtimeSettings.ts';

export interface OnboardingReconciler {
  /** `settled` is the work that brings the other side to the same answer. It never fails. */
  read(): Promise<{ seen: boolean; settled: Promise<void> }>;
  write(seen: boolean): Promise<void>;
}

export interface OnboardingReconcilerDeps {
  device: Pick<OnboardingSeen['onboardingSeen'], 'reconcile' | 'apply'>;
  server: Pick<RuntimeSettingsClient, 'readHasSeenOnboarding' | 'writeHasSeenOnboarding'>;
  activeAccountScope(): AccountScope | undefined;
  /** Whether it was this account that has seen it here. */
  deviceSeenBelongsTo(scope: AccountScope): boolean;
  reportFailure: ReportFailure;
}

/** Whoever has been shown around on one of their devices isn't shown around again. */
export function reconcileOnboardingSeen(deps: OnboardingReconcilerDeps): OnboardingReconciler {
  const { device, server, activeAccountScope } = deps;
  const report = (leg: string, error: unknown) => {
    if (!(error instanceof AccountChangedFailure)) deps.reportFailure('host-settings', leg, error);
  };

  const readServer = async (accountScope: AccountScope) => {
    try {
      return await server.readHasSeenOnboarding({ accountScope });
    } catch (error) {
      report('server-onboarding-read', error);
      return null;
    }
  };
  const writeServer = async (accountScope: AccountScope, seen: boolean) => {
    if (activeAccountScope() !== accountScope) return;
    try {
      await server.writeHasSeenOnboarding({ accountScope, seen });
    } catch (error) {
      report('server-onboarding-write', error);
    }
  };
  const writeDevice = async (seen: boolean) => {
    try {
      await device.apply(seen);
    } catch (error) {
      report('write', error);
    }
  };
  const promote = async (scope: AccountScope, onServer: Promise<boolean | null>) => {
    if ((await onServer) === false && deps.deviceSeenBelongsTo(scope)) await writeServer(scope, true);
  };

  return {
    async read() {
      const scope = activeAccountScope();
      const onServer = scope === undefined ? Promise.resolve(null) : readServer(scope);
      if ((await device.reconcile()) === true)
        return { seen: true, settled: scope === undefined ? Promise.resolve() : promote(scope, onServer) };
      const seen = (await onServer) === true && activeAccountScope() === scope;
      return { seen, settled: seen ? writeDevice(true) : Promise.resolve() };
    },
    async write(seen) {
      const scope = activeAccountScope();
      await Promise.all([writeDevice(seen), scope !== undefined && writeServer(scope, seen)]);
    },
  };
}
