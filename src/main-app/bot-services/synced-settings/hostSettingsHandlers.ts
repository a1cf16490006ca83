import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import type { DesktopSettingsStore } from '../../../main-core/settings/settingsStore.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { OnboardingReconciler } from './reconcileOnboardingSeen.ts';
import type { TimeZoneChoice } from './timeZoneChoice.ts';

export interface HostSettingsHandlerDeps {
  onboarding: OnboardingReconciler;
  timeZone: TimeZoneChoice;
  settings: Pick<DesktopSettingsStore, 'getActiveAccountScope'>;
}

export const hostSettingsHandlers = ({ onboarding, timeZone, settings }: HostSettingsHandlerDeps) =>
  ({
    getOnboardingSeen: async () => (await onboarding.read()).seen,
    async setOnboardingSeen({ seen, accountSlot }) {
      const isMoved =
        accountSlot !== null &&
        accountScopeOfPrincipal({ principal: accountSlot }) !== settings.getActiveAccountScope();
      if (isMoved) return 'moved';
      await onboarding.write(seen);
      return 'noted';
    },
    getTimeZone: async () => timeZone.read(),
    setTimeZoneOverride: (choice) => timeZone.choose(choice.timeZone),
  }) satisfies Partial<MainEdgeHandlers>;
