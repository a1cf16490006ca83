import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Secrets } from '../../../desktop-runtime/contract/secrets.ts';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { englishTexts } from '../../../foundation/messages/testing/englishTexts.ts';
import { startLocalCloud } from '../../../local-cloud/startLocalCloud.ts';
import { readDesktopEnvironment } from '../../../main-core/environment/desktopEnvironment.ts';
import { createLateSources } from '../../../main-core/lateSources.ts';
import { createSecretStorage } from '../../../main-core/secrets/secretStorage.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { createTelemetry } from '../../telemetry/telemetry.ts';
import type { AccountHostSettings, HostSettingsFence } from '../host-settings/boxHostSettings.ts';
import { type Accounts, startAccounts } from '../startAccounts.ts';

/** A computer on which the accounts' part of the host can be started again and again, beside a box. */
export async function openAccountsBench({ env = {} }: { env?: Record<string, string> } = {}) {
  const cloud = await startLocalCloud();
  const folder = mkdtempSync(join(tmpdir(), 'accounts-'));
  const { runtime } = createRuntimeDouble({ world: { secretService: 'available' } });
  const user = { email: 'ada@example.test' };
  const box = {
    settings: {} as AccountHostSettings,
    pushes: [] as [AccountHostSettings, HostSettingsFence?][],
  };
  /** What the pages were told, by the event's name. */
  const told: [event: string, payload: unknown][] = [];
  const running: Accounts[] = [];
  const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });

  /** At every start, the keyring takes its time to answer. */
  const keyring = (): Secrets => {
    let isSettled = false;
    return {
      ...runtime.secrets,
      isAvailable: () => isSettled && runtime.secrets.isAvailable(),
      async whenSettled() {
        const isAvailable = await runtime.secrets.whenSettled();
        isSettled = true;
        return isAvailable;
      },
    };
  };

  return {
    cloud,
    folder,
    user,
    box,
    told,
    settings,
    start() {
      const accounts = startAccounts(
        {
          environment: readDesktopEnvironment(
            {
              TAMB_BACKEND_URL: cloud.addresses.backend,
              TAMB_MIVREN_WEBSITE_URL: cloud.addresses.website,
              ...env,
            },
            runtime,
          ),
          clock: realClock,
          folders: { userData: folder, dataRoot: folder },
          settings,
          texts: englishTexts,
          secrets: createSecretStorage({ dataFolder: folder, secrets: keyring() }),
          getMachineId: async () => 'this-machine',
          fetch,
          emitToPages: (event, payload) => void told.push([event, payload]),
          openOutside: (url) => cloud.control.approveLogin({ url, email: user.email }),
          late: createLateSources(),
        },
        {
          telemetry: createTelemetry({ senders: null }),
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
          onAccountScoped() {},
          onAccountDeparted: () => void told.push(['departed', null]),
        },
      );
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
