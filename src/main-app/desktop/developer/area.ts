import { getHostTokenPath } from '../../../foundation/durable/hostTokenPath.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { createConsoleLogSink } from '../../../foundation/log/consoleLogSink.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import { createMeetingDiagnostics } from '../../bot-services/meetings/meetingDiagnostics.ts';
import { createMeetingsController } from '../../bot-services/meetings/meetingsController.ts';
import type { BoxArea } from '../../box/area.ts';
import type { HostArea } from '../../hostArea.ts';
import type { ScreenCaptureService } from '../capture/screenCapture.ts';
import { createNetworkDiagnostics } from '../connectivity/networkDiagnostics.ts';
import type { DevConnector } from './devConnector.ts';
import { serveDevelopmentEdge } from './developmentEdge.ts';

export interface DeveloperAreaDeps {
  core: HostCore;
  accounts: Pick<Accounts, 'access' | 'tracker' | 'auth' | 'onboarding' | 'experiments'>;
  box: Pick<BoxArea, 'connector' | 'legs' | 'recovery'>;
  devConnector: DevConnector;
  capture: ScreenCaptureService['capture'];
  viewingAgentId(): string | null;
}

/** Tools that find faults on the way to the user's Bots and in the app itself. */
export function createDeveloperArea(deps: DeveloperAreaDeps): HostArea {
  const { core, accounts, box } = deps;
  const { environment, runtime } = core;
  const { backend } = accounts.access;
  const skipOnboarding = async () => {
    await accounts.onboarding.onboardingSeen.apply(true);
    core.mainWindows.current()?.page.reload();
  };
  const edge = serveDevelopmentEdge({
    core,
    auth: accounts.auth,
    legs: box.legs.legs,
    skipOnboarding,
  });
  const tools = runtime.facts.isPackaged ? null : startTools(deps, skipOnboarding);

  return {
    name: 'developer-tools',
    handlers: [
      {
        runNetworkDiagnostics: createNetworkDiagnostics({
          ...core,
          backendUrl: () => backend.backendUrl,
          findBox: () => box.connector.connect({ wake: false, supportsAsleepBox: true }),
          onProgress: (found) => core.emitToPages('network-diagnostics', found),
        }),
        attachProdBoxStatus: async () => ({
          isRequested: environment.attachProdBoxRequested,
          isAttached:
            environment.attachProdBox && environment.usesProductionBackend && !environment.hostGateway.url,
        }),
      },
    ],
    noteAccountDeparted: null,
    noteTeamChanged: null,
    dispose() {
      edge.dispose();
      tools?.stop();
    },
  };
}

/** For the programs with which a developer works beside the app. */
function startTools(
  { core, accounts, box, devConnector, capture, viewingAgentId }: DeveloperAreaDeps,
  skipOnboarding: () => Promise<void>,
) {
  const { environment, clock } = core;
  const stops: (() => void)[] = [];

  const { devControlPort } = environment;
  const serveControls = async (port: number) => {
    const [{ startControlServer }, { createDevControls }] = await Promise.all([
      import('./controlServer.ts'),
      import('./devControls.ts'),
    ]);
    const meetingDiagnostics = createMeetingDiagnostics({
      access: accounts.access,
      isEnabled: () => accounts.experiments.checkFeatureGate('tamb_pitman', { disableExposureLog: true }),
      viewingAgentId,
      now: clock.now,
    });
    stops.push(accounts.tracker.follow(meetingDiagnostics.clear));
    const controls = createDevControls({
      core,
      offline: devConnector.offline,
      recovery: box.recovery,
      skipOnboarding,
      capture,
      meetings: createMeetingsController({ access: accounts.access, isEnabled: () => true }),
      meetingDiagnostics,
    });
    const server = await startControlServer(port, controls);
    stops.push(() => server.close());
  };
  if (devControlPort !== undefined)
    serveControls(devControlPort).catch((error: unknown) =>
      createConsoleLogSink({ useColors: false }).log(null, {
        timestamp: clock.now(),
        level: 'warn',
        message: `[tamb] dev control server failed to bind :${devControlPort}: ${errorMessage(error)}`,
      }),
    );

  const lendToken = async () => {
    const { startDevTokenHandoff } = await import('./devTokenHandoff.ts');
    const handoff = startDevTokenHandoff({
      path: getHostTokenPath(core.folders.userData),
      backendUrl: accounts.access.backend.backendUrl,
      auth: accounts.auth,
      clock,
    });
    stops.push(
      handoff.stop,
      accounts.tracker.follow((account) => handoff.noteAuthorizedAccount(account?.slot)),
    );
  };
  if (environment.devCapability) void lendToken();
  return { stop: () => stops.forEach((stop) => stop()) };
}
