import type { AccountScope } from '../foundation/model/accounts/accountScope.ts';
import { createListeners } from '../foundation/ports/listeners.ts';
import { skipRefusedSettingsWrite } from '../main-core/settings/refusedWrites.ts';
import type { HostCore } from '../main-core/hostCore.ts';
import { createAccountsArea } from './accounts/area.ts';
import { listTambMachines } from './accounts/machines.ts';
import { type Accounts, startAccounts } from './accounts/startAccounts.ts';
import { createBotServicesArea } from './bot-services/area.ts';
import { createServerRequestPerformer } from './bot-services/server-bots/serverRequests.ts';
import { createTranscriptTailResolver } from './bot-services/server-bots/transcriptTail.ts';
import { type BoxArea, createBoxArea } from './box/area.ts';
import type { MachineRoster } from '../contracts/host/machines.ts';
import { createDesktopArea } from './desktop/area.ts';
import { createAppUpdates } from './desktop/updates/updateStatus.ts';
import { createUserSecretsServices } from './desktop/user-secrets/userSecretsServices.ts';
import type { HostArea } from './hostArea.ts';
import { createLibraryAndMediaArea } from './library-and-media/area.ts';
import { createTelemetryArea } from './telemetry/area.ts';
import type { Telemetry } from './telemetry/telemetry.ts';

export interface HostAreas {
  areas: readonly HostArea[];
  admission: Accounts['admission'];
  box: BoxArea;
}

/** Starts what the host does for the signed-in user. A new area is one line more in the list. */
export function startHostAreas(core: HostCore, telemetry: Telemetry): HostAreas {
  const { crashReports, settings, startupHold } = core;
  const updates = createAppUpdates(core);
  const accountScoped = createListeners<[AccountScope]>();
  const permissionAdopted = createListeners<[]>();

  startupHold.begin('auth_service');
  const accounts = startAccounts(core, {
    telemetry,
    box: {
      readHostSettings: () => box.hostSettings.read('background'),
      syncHostSettingsToBox: (change, fence) => box.hostSettings.push(change, fence),
      applyLocalEgressMode: (mode) =>
        void skipRefusedSettingsWrite(() => settings.setLocalEgressMode(mode), 'local-egress-mode'),
      resyncLocalToolPermissions: () => box.hostSettings.resyncLocalToolPermissions(),
      noteTeamChanged: () => box.noteTeamChanged(),
    },
    onAccountScoped: accountScoped.tell,
    onAccountDeparted: () => media.noteAccountDeparted(),
  });
  const { access, admission, auth, experiments, onboarding } = accounts;
  const media = createLibraryAndMediaArea({ core, accounts });

  startupHold.begin('connector');
  const box = createBoxArea({
    core,
    access,
    admission,
    telemetry,
    gates: experiments,
    gatewayBearer: auth.getValidQuavIdentityAccessTokenForBox,
    noteBackendUpdateRequirement: updates.noteBackendUpdateRequirement,
    // LATER(voice): a call that is under way keeps the box awake.
    isAwayParkHeld: () => false,
    readMachines: () => readMachines(accounts),
    // LATER(local-tools): act on a permission that was changed from another computer.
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
  createUserSecretsServices({ core, box, telemetry });

  const areas: readonly HostArea[] = [
    // LATER(computer): the box hears what the account may do.
    createAccountsArea({ core, accounts, noteAccess() {} }),
    createBotServicesArea({
      core,
      accounts,
      onAccountScoped: accountScoped.add,
      onCurrentMachinePermissionAdopted: permissionAdopted.add,
      box,
      // LATER(remote-images): a reference under which pages load the photo.
      photoOf: () => null,
    }),
    box,
    media,
    createDesktopArea({ core, access, boxPresence: box.presence, updates }),
    createTelemetryArea({ telemetry, crashReports }),
  ];
  return { areas, admission, box };
}

async function readMachines({ access, admission, machines }: Accounts): Promise<MachineRoster | null> {
  const status = await admission.getStatus();
  if (status.kind !== 'logged-in' || status.authId === undefined) return null;
  return (await machines.ensure(status)) ? listTambMachines(access, { accountSlot: status.authId }) : null;
}
