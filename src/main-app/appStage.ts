import type { AppWindow } from '../desktop-runtime/contract/windows.ts';
import { createConsoleLogSink, type LogSink } from '../foundation/log/consoleLogSink.ts';
import type { HostCore } from '../main-core/hostCore.ts';
import { programOfNextStart } from '../main-core/startup/nextStart.ts';
import { desktopStatusMarker } from './statusMarker.ts';
import { removeLeftoverAuthFiles } from './accounts/auth/credentials/leftoverAuthFiles.ts';
import { openQuavIdentity } from './accounts/auth/quav/openQuavIdentity.ts';
import { createClockLead } from './accounts/backend/clockLead.ts';
import { serveMainRpcEdge } from './main-edge/serveMainRpcEdge.ts';
import { connectReports } from './connectReports.ts';
import { createQuitState } from './desktop/quitState.ts';
import type { UpdatesArea } from './desktop/updates/area.ts';
import { attachMainWindow } from './desktop/windows/attachMainWindow.ts';
import { startHostAreas } from './hostAreas.ts';
import type { HostArea } from './hostArea.ts';
import { createMainTasks } from './mainTasks.ts';
import { createReliabilityArea } from './telemetry/reliabilityArea.ts';
import { createReporting } from './telemetry/reporting.ts';
import { createTelemetry } from './telemetry/telemetry.ts';

/** Brings up everything behind the first window. */
export async function startAppStage(core: HostCore): Promise<void> {
  const { clock, runtime, folders, startupHold, mainWindows, quitCauses, desktopReports } = core;
  const { facts, life } = runtime;
  if (core.isQuitting()) return;

  const quitState = createQuitState((args) =>
    life.startAgain({ ...programOfNextStart(facts), args: [...args] }),
  );
  let areas: readonly HostArea[] = [];
  let updates: UpdatesArea | undefined;
  life.onSecondStart(quitState.noteSecondInstance);
  life.onQuitSettled(() => {
    quitState.settleQuit();
    updates?.installOnQuit();
  });
  life.onQuitBegan((hold) => {
    const { installsUpdate = false, isRestart = false } = updates?.noteQuitBegan() ?? {};
    quitState.noteQuitStarted({ installsUpdate });
    quitCauses.reportQuit({ restartingForUpdate: isRestart });
    for (const area of areas) {
      if (area.finishBeforeQuit) hold(area.finishBeforeQuit());
      area.dispose?.();
    }
  });

  await startupHold.enter('telemetry');
  const log: LogSink | null = facts.isPackaged
    ? null
    : createConsoleLogSink({ useColors: process.stderr.isTTY });
  const warn = (message: string) => log?.log(null, { timestamp: clock.now(), level: 'warn', message });
  const reporting = createReporting(core);
  const telemetry = createTelemetry({
    senders: reporting.senders,
    onRefused: (what) => warn(`left out of telemetry, whose catalog doesn’t allow it: ${what}`),
  });
  connectReports({ telemetry, desktopReports, log });

  const clockLead = createClockLead({
    backend: core.environment.backend,
    clock,
    onChanged: (leadMs) => core.emitToPages('clock-lead-changed', leadMs),
  });
  const quavIdentity = await openQuavIdentity(core, clockLead);
  if (core.isQuitting()) return;
  const host = startHostAreas(core, telemetry, { clockLead, quavIdentity });
  updates = host.updates;
  const reports = reporting.areaFor(host);
  const reliability = createReliabilityArea({ ...host, core, telemetry });
  areas = [...host.areas, reports, reliability];
  areas.forEach(host.tracker.addKeeper);
  const markStatus = desktopStatusMarker({
    userDataDir: folders.userData,
    pid: process.pid,
    appVersion: facts.appVersion,
    startedAtMs: Math.round(performance.timeOrigin),
  });
  host.tracker.follow((account) => void markStatus(account !== null));
  await startupHold.enter('services');
  if (core.isQuitting()) return;
  const attach = (window: AppWindow | null) => {
    const { box, idle, closeAfterWrites, waysBack } = host;
    const { isQuitting } = quitState;
    if (window)
      attachMainWindow(window, { core, box, idle, closeAfterWrites, isQuitting, closing: waysBack.closing });
  };
  attach(mainWindows.current());
  mainWindows.onChanged(attach);
  serveMainRpcEdge({
    core,
    areas,
    mainTasks: createMainTasks(life, clock),
    getAuthStatus: host.admission.getStatus,
    runMeasured: reporting.overlap.run,
  });
  core.mainEdge.markServed();
  startupHold.begin('coordinator');
  // Before the coordinator writes files of its own.
  void removeLeftoverAuthFiles(folders.dataRoot);
  host.box.startCoordinator();
  await startupHold.ready();
  reports.begin();
  reliability.begin();
  host.updates.begin();
  void host.waysBack.begin();
  void import('./desktop/install/settleInstall.ts').then(({ settleInstall }) => settleInstall(core));
  // Gathering this takes the browser a while, in which it draws no page.
  void core.gpu.reportInfoShape(desktopReports.reportDesktopGpuInfo);
}
