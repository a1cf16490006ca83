import type { ReportFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { type FencedAccount, fenceAccount, type FencingSettings } from '../../accounts/accountFence.ts';
import type { OnboardingSeen } from '../../accounts/box-settings/onboardingSeenField.ts';
import type { RuntimeSettingsClient } from '../clients/runtimeSettings.ts';

export interface OnboardingReconciler {
  /** `settled` is the work that brings the other side to the same answer. It never fails. */
  read(): Promise<{ seen: boolean; settled: Promise<void> }>;
  write(seen: boolean): Promise<void>;
}

export interface OnboardingReconcilerDeps {
  device: Pick<OnboardingSeen['onboardingSeen'], 'reconcile' | 'apply'>;
  server: Pick<RuntimeSettingsClient, 'readHasSeenOnboarding' | 'writeHasSeenOnboarding'>;
  settings: FencingSettings;
  /** Whether it was this account that was shown around on this computer. */
  deviceSeenBelongsTo(scope: AccountScope): boolean;
  reportFailure: ReportFailure;
}

/** A user who has been shown around on one of their devices isn't shown around again. */
export function reconcileOnboardingSeen(deps: OnboardingReconcilerDeps): OnboardingReconciler {
  const { device, server, settings } = deps;
  const report = (leg: string, error: unknown) => deps.reportFailure('host-settings', leg, error);

  const readServer = async (accountScope: AccountScope) => {
    try {
      return await server.readHasSeenOnboarding({ accountScope });
    } catch (error) {
      report('server-onboarding-read', error);
      return null;
    }
  };
  const writeServer = async ({ scope: accountScope, hasLeft }: FencedAccount, seen: boolean) => {
    if (accountScope === undefined || hasLeft()) return;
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
  const promote = async (account: FencedAccount, onServer: Promise<boolean | null>) => {
    if ((await onServer) === false && account.scope && deps.deviceSeenBelongsTo(account.scope))
      await writeServer(account, true);
  };

  return {
    async read() {
      const account = fenceAccount(settings);
      const onServer = account.scope === undefined ? Promise.resolve(null) : readServer(account.scope);
      if ((await device.reconcile()) === true) return { seen: true, settled: promote(account, onServer) };
      const seen = (await onServer) === true && !account.hasLeft();
      return { seen, settled: seen ? writeDevice(true) : Promise.resolve() };
    },
    async write(seen) {
      await Promise.all([writeDevice(seen), writeServer(fenceAccount(settings), seen)]);
    },
  };
}
