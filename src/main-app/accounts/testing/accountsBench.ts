import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AccountHostSettings } from '../../../contracts/coordinator/hostSettings.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import type { CloudTeam } from '../../../local-cloud/world/teams.ts';
import { readDesktopEnvironment } from '../../../main-core/environment/desktopEnvironment.ts';
import { createLateSources } from '../../../main-core/lateSources.ts';
import { createSecretStorage } from '../../../main-core/secrets/secretStorage.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { createTelemetry } from '../../telemetry/telemetry.ts';
import { createSlowKeyring } from '../auth/testing/slowKeyring.ts';
import { createClockLead } from '../backend/clockLead.ts';
import type { HostSettingsFence } from '../box-settings/boxHostSettings.ts';
import { type Accounts, startAccounts } from '../startAccounts.ts';

/** A computer on which the accounts' part of the host can be started again and again, beside a box. */
export async function openAccountsBench({
  env = {},
  teams = [],
}: {
  env?: Record<string, string>;
  teams?: readonly CloudTeam[];
} = {}) {
  const cloud = await startLocalCloud({ newAccounts: { teams } });
  const folder = mkdtempSync(join(tmpdir(), 'accounts-'));
  const { runtime } = createRuntimeDouble({ world: { secretService: 'available' } });
  /** Null leaves the login page open. */
  const user: { email: string | null } = { email: 'ada@example.test' };
  const window = runtime.windows.open({ title: '', content: { width: 800, height: 600 }, page: {} });
  const box = {
    settings: {} as AccountHostSettings,
    pushes: [] as [AccountHostSettings, HostSettingsFence?][],
  };
  /** What pages and telemetry were told, by the event's name. */
  const told: [event: string, payload: unknown][] = [];
  const running: Accounts[] = [];
  const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });

  return {
    cloud,
    folder,
    user,
    window,
    box,
    told,
    settings,
    start() {
      const environment = readDesktopEnvironment(
        {
          TAMB_BACKEND_URL: cloud.addresses.backend,
          TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
          ...env,
        },
        runtime,
      );
      const accounts = startAccounts(
        {
          environment,
          clock: realClock,
          folders: { userData: folder, dataRoot: folder, pages: folder },
          settings,
          texts: englishTexts,
          secrets: createSecretStorage({ dataFolder: folder, secrets: createSlowKeyring(runtime.secrets) }),
          getMachineId: async () => 'this-machine',
          fetch,
          emitToPages: (event, payload) => void told.push([event, payload]),
          async openOutside(url) {
            if (user.email !== null) await cloud.control.approveLogin({ url, email: user.email });
          },
          mainWindows: { current: () => window, onChanged: () => () => {} },
          late: createLateSources(),
        },
        {
          telemetry: createTelemetry({
            senders: {
              record() {},
              track() {},
              recordSession() {},
              recordSignIn: (_, fields) => void told.push(['sign-in', fields]),
            },
          }),
          box: {
            readHostSettings: async () => box.settings,
            async syncHostSettingsToBox(change, fence) {
              if (fence?.isCurrent?.() === false) return null;
              box.pushes.push([change, fence]);
              box.settings = { ...box.settings, ...change };
              return box.settings;
            },
            applyLocalEgressMode() {},
            async resyncLocalToolPermissions() {},
          },
          clockLead: createClockLead({ ...environment, clock: realClock, onChanged() {} }),
          onCurrentMachinePermissionAdopted() {},
        },
      );
      accounts.tracker.addKeeper({
        noteAccountDeparted: () => void told.push(['departed', null]),
        noteTeamChanged: () => void told.push(['box-team-changed', null]),
      });
      running.push(accounts);
      return accounts;
    },
    async close() {
      await Promise.all(running.map((accounts) => accounts.dispose()));
      await cloud.stop();
      rmSync(folder, { recursive: true });
    },
  };
}
