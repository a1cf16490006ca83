import { join } from 'node:path';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../../../foundation/clock.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { readDesktopEnvironment } from '../../../main-core/environment/desktopEnvironment.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { createTrustedPages } from '../../../main-core/windows/trustedPages.ts';
import { createAccountAdmission } from '../../accounts/accountAdmission.ts';
import { createAccountScoping } from '../../accounts/accountScoping.ts';
import { createAccountTracker } from '../../accounts/accountTracker.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createServerRequestPerformer } from '../../bot-services/server-bots/serverRequests.ts';
import { createTranscriptTailResolver } from '../../bot-services/server-bots/transcriptTail.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { MachineRoster } from '../../../contracts/host/machines.ts';
import { coordinatorScript } from '../../../foundation/ports/testing/coordinatorScript.ts';
import { createTelemetry } from '../../telemetry/telemetry.ts';
import { createBoxArea } from '../area.ts';
import { createRealPorts } from './realServices.ts';
import { openTestPage } from './testPage.ts';

// The real coordinator inherits it. A daemon would outlive the test, with the home folder as its root.
process.env.TAMB_NO_DAEMON = '1';

const source = join(import.meta.dirname, '../../..');

/** The host's part of the box, with a real coordinator, a real sign-in and the local cloud. */
export async function openBoxBench({
  secretService = 'available' as 'available' | 'missing',
  readMachines = async (): Promise<MachineRoster | null> => null,
} = {}) {
  const bench = await openBackendBench();
  const { auth, cloud, folder } = bench;
  const gates: Record<string, boolean> = {};
  const gateChanges = createListeners();
  const featureGates = {
    checkFeatureGate: (name: string) => gates[name] ?? false,
    subscribe: gateChanges.add,
  };
  const reports: { event: string; level: string; fields: object }[] = [];
  const areas: ReturnType<typeof createBoxArea>[] = [];
  /** The same keyring at every start. */
  const { secrets } = createRuntimeDouble({ world: { secretService } }).runtime;
  await secrets.whenSettled();

  /** Each call is a start of the app. */
  const start = async () => {
    const desktop = createRuntimeDouble({ facts: { program: process.execPath } });
    const { ports, processes } = createRealPorts();
    const runtime = { ...desktop.runtime, ports, secrets };
    const pages = createTrustedPages(runtime.channels);
    const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });
    const told: { event: string; payload: unknown }[] = [];
    const core = {
      runtime,
      clock: realClock,
      environment: readDesktopEnvironment({ TAMB_BACKEND_URL: cloud.addresses.backend }, runtime),
      folders: { userData: folder, dataRoot: folder },
      settings,
      secrets: { ...auth.secrets, isEncryptedStorageAvailable: secrets.isAvailable },
      getMachineId: bench.facts.getMachineId,
      crashReports: { captureException() {}, captureMessage() {} },
      reliability: { report() {} },
      mainWindows: { current: () => runtime.windows.all()[0] ?? null },
      pages,
      emitToPages: (event: string, payload: unknown) => void told.push({ event, payload }),
    } as unknown as HostCore;
    /** What the box hears of the sign-in can be held back. */
    const admission = createAccountAdmission({
      auth,
      scoping: createAccountScoping({
        environment: null,
        settings,
        abandonForeignOnboardingMirror() {},
      }),
    });
    const late: { held: AuthStatus[] | null } = { held: null };
    const statuses = createListeners<[AuthStatus]>();
    admission.subscribe((status) => (late.held ? late.held.push(status) : statuses.tell(status)));
    const tracker = createAccountTracker();
    statuses.add(tracker.observe);
    void admission.getStatus();
    const area = createBoxArea({
      core,
      tracker,
      access: bench.access,
      gatewayBearer: async () => undefined,
      clockLead: { localTimeOf: (ms) => ms },
      gates: featureGates,
      telemetry: createTelemetry({
        senders: {
          record: (event, level, fields) => void reports.push({ event, level, fields }),
          recordSignIn() {},
          recordSession() {},
          track() {},
        },
        onRefused(what) {
          throw new Error(`not a field of telemetry: ${what}`);
        },
      }),
      noteBackendUpdateRequirement() {},
      isAwayParkHeld: () => false,
      readMachines,
      onCurrentMachinePermissionAdopted() {},
      serverBots: {
        perform: createServerRequestPerformer({ access: bench.access, getRequests: () => [] }),
        resolveTranscriptTail: createTranscriptTailResolver({ access: bench.access, gates: featureGates }),
      },
      scripts: {
        coordinator: coordinatorScript,
        daemon: join(source, 'local-exec-daemon/main.ts'),
      },
    });
    areas.push(area);
    tracker.addKeeper(area);
    area.startCoordinator();
    return {
      ...area,
      admission,
      tracker,
      noteTeamChanged: tracker.noteTeamChanged,
      desktop,
      settings,
      processes,
      told,
      openPage: () => openTestPage(desktop, pages),
      /** From now on, the box doesn't hear who signs in, until the returned function is called. */
      holdAccounts() {
        late.held = [];
        return () => {
          const held = late.held ?? [];
          late.held = null;
          held.forEach(statuses.tell);
        };
      },
      quit: () =>
        new Promise<void>((resolve) => {
          runtime.life.onQuitSettled(resolve);
          runtime.life.quit();
        }),
    };
  };
  return {
    ...bench,
    start,
    reports,
    setGates(changes: Record<string, boolean>) {
      Object.assign(gates, changes);
      gateChanges.tell();
    },
    async close() {
      for (const area of areas) area.dispose?.();
      await bench.close();
    },
  };
}
