import { noteClockLead } from '../../platform/timing/serviceClock.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createDismissedAgentsStore } from '../persistence/dismissedAgents.ts';
import { refreshIfRead } from '../reads/hostReads.ts';
import type { RootPorts } from '../rootPorts.ts';
import { createShortcutsPanelState } from '../shortcutsPanel.ts';
import { createBotColorInChatStore, createLanguageStore, createThemeStore } from './appearance.ts';
import { createAutoReviewInstructionsStore } from './autoReviewInstructions.ts';
import { createDesktopWindowStore } from './desktopWindow.ts';
import { createEgressTunnelStore } from './egressTunnel.ts';
import { createHardwareAccelerationStore } from './hardwareAcceleration.ts';
import { createLazyUpdateStores } from './lazyUpdateStores.ts';
import { createNotificationPermissionStore, createNotificationPreferencesStore } from './notifications.ts';
import { createNotificationsEnableCardLatch } from './notificationsCardLatch.ts';
import { createPrReviewStore } from './prReview.ts';
import { createSpellCheckStore } from './spellCheck.ts';
import { createTimeZoneStore } from './timeZone.ts';
import { createWebauthnProxyStore } from './webauthnProxy.ts';

export type PreferencesMembers = ReturnType<typeof createPreferenceStores>;

function createPreferenceStores(deps: ModuleDeps) {
  const desktopWindow = createDesktopWindowStore(deps.desktop);
  return {
    theme: createThemeStore(deps),
    botColorInChat: createBotColorInChatStore(deps),
    language: createLanguageStore(deps),
    egressTunnel: createEgressTunnelStore(deps),
    webauthnProxy: createWebauthnProxyStore(deps),
    desktopWindow,
    keyboardShortcuts: createShortcutsPanelState(),
    timeZone: createTimeZoneStore(deps),
    hardwareAcceleration: createHardwareAccelerationStore(deps),
    spellCheck: createSpellCheckStore(deps),
    notificationPreferences: createNotificationPreferencesStore(deps),
    notificationPermission: createNotificationPermissionStore(deps, desktopWindow),
    notificationsCardLatch: createNotificationsEnableCardLatch(deps.registry),
    autoReviewInstructions: createAutoReviewInstructionsStore(deps),
    prReview: createPrReviewStore(deps),
    dismissedAgents: createDismissedAgentsStore(deps.registry),
    updates: createLazyUpdateStores(deps),
  };
}

export function createPreferencesModule(deps: ModuleDeps): ClientModule<PreferencesMembers, RootPorts> {
  const members = createPreferenceStores(deps);
  const {
    theme,
    language,
    botColorInChat,
    egressTunnel,
    webauthnProxy,
    timeZone,
    autoReviewInstructions,
    prReview,
  } = members;
  const stopListening = deps.desktop.subscribe({
    'theme-changed': theme.ingestChanged,
    'language-changed': language.ingestChanged,
    'bot-color-changed': botColorInChat.ingestChanged,
    'time-zone-changed': timeZone.ingestChanged,
    'clock-lead-changed': noteClockLead,
    'egress-tunnel-enabled-changed': egressTunnel.ingestChanged,
    'egress-tunnel-forced-by-admin-changed': egressTunnel.ingestForcedByAdminChanged,
    'egress-tunnel-status-changed': egressTunnel.ingestStatusChanged,
    'webauthn-proxy-changed': webauthnProxy.ingestChanged,
  });
  // It may have changed before the page listened. Until it is known, this computer's own clock has to do.
  const askClockLead = () => void deps.desktop.getClockLead().then(noteClockLead, () => {});
  return {
    members,
    ports: {
      healFailedReads: () => void timeZone.noteWindowFocus(),
      noteServerField: { autoReview: autoReviewInstructions.noteChanged },
      noteTeamChanged: () => refreshIfRead(prReview),
    },
    lifecycle: combineLifecycles(...Object.values(members), { ask: askClockLead }, stopListening),
  };
}
