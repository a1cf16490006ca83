import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { createSignedInAccount } from '../accounts/signedInAccount.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import { agentHandlers } from './clients/agentHandlers.ts';
import type { PhotoReference } from './clients/agentFacts.ts';
import { createOrvoBotClientSet } from './clients/orvoBot.ts';
import type { BoxPreferencesPort } from './host-settings/boxPreferences.ts';
import { hostSettingsHandlers } from './host-settings/hostSettingsHandlers.ts';
import { reconcileOnboardingSeen } from './host-settings/reconcileOnboardingSeen.ts';
import { sidebarHandlers } from './host-settings/sidebarHandlers.ts';
import { createTimeZoneChoice } from './host-settings/timeZoneChoice.ts';
import { agentActions } from './server-bots/actions/agentActions.ts';
import { createRuntimeCapabilitiesCache } from './server-bots/runtimeCapabilities.ts';
import { createServerAgentRoster } from './server-bots/serverAgentRoster.ts';

export interface BotServicesDeps {
  core: Pick<HostCore, 'clock' | 'settings' | 'texts'>;
  accounts: Pick<Accounts, 'access' | 'admission' | 'onboarding'>;
  onAccountScoped(fn: () => void): void;
  box: BoxPreferencesPort;
  photoOf: PhotoReference;
}

/** What the host does for Bots through the backend. */
export function createBotServicesArea(deps: BotServicesDeps): HostArea {
  const { core, accounts, onAccountScoped, box, photoOf } = deps;
  const { clock, settings, texts } = core;
  const { access } = accounts;
  const orvoBot = createOrvoBotClientSet({ access, photoOf });
  const roster = createServerAgentRoster({ capabilities: createRuntimeCapabilitiesCache(), photoOf });
  const account = createSignedInAccount({ getStatus: accounts.admission.getStatus, access, texts });
  const timeZone = createTimeZoneChoice({ ...orvoBot, settings, box });
  const onboarding = reconcileOnboardingSeen({
    device: accounts.onboarding.onboardingSeen,
    server: orvoBot.runtimeSettings,
    activeAccountScope: settings.getActiveAccountScope,
    deviceSeenBelongsTo: (scope) => settings.getHasSeenOnboardingAccountScope() === scope,
    reportFailure: reportDesktopEdgeFailure,
  });
  onAccountScoped(() => void timeZone.reconcile());

  return {
    name: 'bot-services',
    handlers: [
      agentHandlers({ ...orvoBot, account, roster }),
      sidebarHandlers({ ...orvoBot, box, settings, clock }),
      hostSettingsHandlers({ onboarding, timeZone, settings }),
    ],
    serverRequests: [agentActions({ clock, onDeleted: roster.applyAgentRemoval })],
  };
}
