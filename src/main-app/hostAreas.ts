import { isDevSessionBackend } from '../foundation/model/addresses/backendAddress.ts';
import { createListeners } from '../foundation/ports/listeners.ts';
import type { HostCore } from '../main-core/hostCore.ts';
import { localPicturesOriginOf } from '../main-core/windows/contentPolicy.ts';
import { createAccountsArea } from './accounts/area.ts';
import { websiteUrlOf } from './accounts/auth/authService.ts';
import { type Accounts, type AccountsOptions, startAccounts } from './accounts/startAccounts.ts';
import { createBotServicesArea } from './bot-services/area.ts';
import { createServerRequestPerformer } from './bot-services/server-bots/serverRequests.ts';
import { createTranscriptTailResolver } from './bot-services/server-bots/transcriptTail.ts';
import { type BoxArea, createBoxArea } from './box/area.ts';
import { createAccountEgressMode } from './box/egress/accountEgressMode.ts';
import { createEgressArea } from './box/egress/area.ts';
import { createCommerceArea } from './commerce/area.ts';
import { createOnePasswordArea } from './commerce/one-password/area.ts';
import { createConnectorsArea } from './connectors/area.ts';
import { createDesktopArea, type DesktopArea } from './desktop/area.ts';
import { createDeveloperArea } from './desktop/developer/area.ts';
import { createDesktopMountArea } from './desktop/panel/area.ts';
import { createDevConnector } from './desktop/developer/devConnector.ts';
import type { DesktopIdleMonitor } from './desktop/presence/idleMonitor.ts';
import { serveRosterPhotos } from './desktop/rosterPhotos.ts';
import { createUpdatesArea, type UpdatesArea } from './desktop/updates/area.ts';
import { createUserSecretsArea } from './desktop/user-secrets/area.ts';
import { createWaysBack, type WaysBack } from './desktop/waysBack.ts';
import { createFramesArea } from './frames/area.ts';
import { startGuests } from './guests/startGuests.ts';
import type { HostArea } from './hostArea.ts';
import { createLibraryAndMediaArea } from './library-and-media/area.ts';
import { createAttachmentsArea } from './library-and-media/attachments/area.ts';
import { createPagesArea } from './library-and-media/pagesArea.ts';
import { createLinkPreviewsArea } from './link-previews/area.ts';
import { createLocalToolsArea } from './local-tools/area.ts';
import { createNotificationsArea } from './notifications/area.ts';
import { createTelemetryArea } from './telemetry/area.ts';
import type { Telemetry } from './telemetry/telemetry.ts';
import { createSpeechArea } from './speech/area.ts';
import { createVoiceArea } from './voice/area.ts';
import { createCallLines } from './voice/callLines.ts';

export interface HostAreas {
  areas: readonly HostArea[];
  access: Accounts['access'];
  admission: Accounts['admission'];
  tracker: Accounts['tracker'];
  box: BoxArea;
  idle: DesktopIdleMonitor;
  closeAfterWrites: DesktopArea['closeAfterWrites'];
  updates: UpdatesArea;
  waysBack: WaysBack;
}

/** Starts what the host does for the signed-in user. A new area is one line more in the list. */
export function startHostAreas(
  core: HostCore,
  telemetry: Telemetry,
  signIn: Pick<AccountsOptions, 'clockLead' | 'quavIdentity'>,
): HostAreas {
  const { crashReports, settings, startupHold } = core;
  const egressMode = createAccountEgressMode(settings);
  const permissionAdopted = createListeners<[]>();

  startupHold.begin('auth_service');
  const accounts = startAccounts(core, {
    ...signIn,
    beginLeg: startupHold.begin,
    telemetry,
    box: {
      readHostSettings: () => box.hostSettings.read('background'),
      syncHostSettingsToBox: (change, fence) => box.hostSettings.push(change, fence),
      applyLocalEgressMode: egressMode.apply,
      resyncLocalToolPermissions: () => box.hostSettings.resyncLocalToolPermissions(),
    },
    onCurrentMachinePermissionAdopted: permissionAdopted.tell,
  });
  const { access, admission, auth, experiments, onboarding, tracker } = accounts;
  const media = createLibraryAndMediaArea({ core, accounts });
  const frames = createFramesArea({ core, gates: experiments });
  const pages = createPagesArea({ core, accounts, media });
  const localTools = createLocalToolsArea({ core, accounts, telemetry });
  const guests = startGuests({
    runtime: core.runtime,
    assertTrustedRequester: core.pages.assertTrustedRequester,
    openOutside: core.openOutside,
    telemetry,
    localSitesOrigin: localPicturesOriginOf(core.environment.websiteUrl.tamb, core.runtime.facts.isPackaged),
  });

  const callLines = createCallLines({
    gate: core.runtime.gate,
    pages: core.pages,
    clock: core.clock,
    isBackendLocal: () => isDevSessionBackend(access.backend.backendUrl),
  });

  const speech = createSpeechArea({ core, access });
  const onePassword = createOnePasswordArea({ core, access, telemetry });
  tracker.follow(onePassword.noteAuthChanged);

  const updates = createUpdatesArea({
    core,
    telemetry,
    experiments,
    isLocked: () => idle.isLocked(),
    readUserWork() {
      if (callLines.isCallLive() || speech.isDictating()) return 'talking';
      return areas.some(({ isTransferring }) => isTransferring?.()) ? 'sending' : 'none';
    },
    holdsUnsaved: () => areas.some(({ holdsUnsaved }) => holdsUnsaved?.()),
  });

  startupHold.begin('connector');
  const devConnector = createDevConnector(core, async () => {
    // A coordinator that starts later finds the way as it is then.
    if (box.legs.hasLiveSession()) await box.legs.legs.reconnectGateway();
  });
  const box: BoxArea = createBoxArea({
    core,
    wrapConnector: devConnector.wrap,
    access,
    tracker,
    telemetry,
    gates: experiments,
    onRoute: guests.configureBoxVncSession,
    gatewayBearer: auth.getValidQuavIdentityAccessTokenForBox,
    clockLead: accounts.clockLead,
    noteBackendUpdateRequirement: updates.noteBackendUpdateRequirement,
    isAwayParkHeld: callLines.isCallLive,
    readMachines: accounts.readMachines,
    onCurrentMachinePermissionAdopted: permissionAdopted.tell,
    serverBots: {
      perform: createServerRequestPerformer({
        access,
        getRequests: () => areas.flatMap(({ serverRequests = [] }) => serverRequests),
      }),
      resolveTranscriptTail: createTranscriptTailResolver({ access, gates: experiments }),
    },
  });
  box.onBoxStream((isLive) => {
    onboarding.setBoxStreamLive(isLive);
    if (isLive) onboarding.onTransportConnected();
  });
  const userSecrets = createUserSecretsArea({ core, box, telemetry, access });
  const rosterPhotos = serveRosterPhotos(core, access.backend.backendUrl);
  const botServices = createBotServicesArea({
    core,
    accounts,
    onCurrentMachinePermissionAdopted: permissionAdopted.add,
    box,
    photoOf: rosterPhotos.referenceOf,
  });
  const desktop = createDesktopArea({
    core,
    access,
    admission,
    tracker,
    boxPresence: box.presence,
    connectivity: box.connectivity,
    syncWindowFocused: box.syncWindowFocused,
    rosterPhotos,
    onOpenedOutside: (url) => connectors.noteOpenedOutside(url),
  });
  const { idle, chats } = desktop;
  const { devCallbackPort } = core.environment;
  const connectors = createConnectorsArea({
    core,
    accounts,
    box,
    telemetry,
    ...(devCallbackPort && { callbackPorts: [devCallbackPort] }),
  });

  const attachments = createAttachmentsArea({ core, access, box: box.legs, media, telemetry });

  const desktopMount = createDesktopMountArea({
    core,
    admission,
    tracker,
    experiments,
    staging: attachments.staging,
    rosterPhotos,
    onUnmounted: () => waysBack.noteUnmounted(),
    onGone: () => waysBack.noteLoss(),
  });

  const waysBack = createWaysBack({
    core,
    access,
    admission,
    tracker,
    experiments,
    box,
    chats,
    readServerAgents: botServices.readServerAgents,
    rosterPhotos,
    isBotMounted: desktopMount.isMounted,
    isBotExpected: desktopMount.isExpected,
  });

  const areas: readonly HostArea[] = [
    createAccountsArea({
      core,
      accounts,
      noteAccess: box.noteAccess,
      photoOf: rosterPhotos.referenceOf,
    }),
    botServices,
    box,
    createEgressArea({
      core,
      access,
      tracker,
      experiments,
      connections: box.connections,
      onBoxStream: box.onBoxStream,
      mode: egressMode,
    }),
    media,
    guests,
    frames,
    attachments,
    localTools,
    desktop,
    updates,
    waysBack,
    desktopMount,
    createNotificationsArea({
      core,
      access,
      gates: experiments,
      tracker,
      telemetry,
      box,
      idle,
      chats,
      readServerAgents: botServices.readServerAgents,
    }),
    userSecrets,
    createCommerceArea({
      access,
      gates: experiments,
      clock: core.clock,
      platform: core.runtime.facts.platform,
      websiteUrl: websiteUrlOf(core.environment),
      openOutside: core.openOutside,
      usesBuiltInAddresses: core.environment.devBuiltInAddresses && !core.runtime.facts.isPackaged,
    }),
    onePassword,
    pages,
    connectors,
    createVoiceArea({ core, access, box, lines: callLines }),
    speech,
    createLinkPreviewsArea({ core, access, tools: connectors.tools }),
    createTelemetryArea({ core, access, telemetry, crashReports, readVncToken: guests.readVncToken }),
    createDeveloperArea({
      core,
      accounts,
      box,
      devConnector,
      capture: desktopMount.capture,
      viewingAgentId: desktop.viewingAgentId,
    }),
  ];
  return {
    areas,
    access,
    admission,
    tracker,
    idle,
    box,
    closeAfterWrites: desktop.closeAfterWrites,
    updates,
    waysBack,
  };
}
