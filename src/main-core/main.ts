import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { faultClassOf } from '../contracts/bridges/faultReport.ts';
import { createChromiumRuntime } from '../desktop-runtime/chromium/chromiumRuntime.ts';
import { realClock } from '../foundation/clock.ts';
import { createConsoleLogSink } from '../foundation/log/consoleLogSink.ts';
import { reportDesktopEdgeFailure } from '../foundation/errors/edgeFailures.ts';
import { setUpNetwork, type Network } from '../foundation/network/network.ts';
import { createLanguageController } from './appearance/languageController.ts';
import { createThemeController } from './appearance/themeController.ts';
import { answerBootSnapshot } from './bootSnapshot.ts';
import { begunStart } from './browserStart.ts';
import { createCrashReporter, reportUncaught } from './crashReporter.ts';
import { createDesktopReportBuffer } from './desktopReports.ts';
import { readDesktopEnvironment } from './environment/desktopEnvironment.ts';
import { refuseIsolatedRequests } from './environment/isolatedRequests.ts';
import { createGpuFacts } from './gpuFacts.ts';
import { handOverCore } from './hostCore.ts';
import { createLateSources } from './lateSources.ts';
import { createMainEdgeState } from './mainEdgeState.ts';
import { registerAppSchemes } from './windows/appSchemes.ts';
import { hearPageFaults } from './pageFaults.ts';
import { classifyQuitCause } from './quitCauses.ts';
import { getOrCreateMachineId } from './secrets/machineId.ts';
import { createReliabilityReports, watchReliability } from './reliability/reliabilityReports.ts';
import { startupSignalOf } from './reliability/startupSignal.ts';
import { traceSampleRateOf } from './windows/tracedPages.ts';
import { createSecretStorage } from './secrets/secretStorage.ts';
import { createTrackedDesktopSettingsStore } from './settings/trackedSettingsStore.ts';
import { startCoreStage, watchForQuit } from './startup/coreStage.ts';
import { DATA_ROOT_VARIABLE, runDataRootSettlement } from './startup/dataRoot.ts';
import { openFirstWindow } from './startup/firstWindow.ts';
import { findLegacyDaemon } from './startup/legacyDaemon.ts';
import { readFacts } from './startup/readFacts.ts';
import { readStartupAssets } from './startup/startupAssets.ts';
import { argumentsOfNextStart, programOfNextStart } from './startup/nextStart.ts';
import { createStartupFailure } from './startup/startupFailure.ts';
import { runStartupGates } from './startup/startupGates.ts';
import { createStartupTimeline } from './startup/startupTimeline.ts';
import { createTimelineReport } from './startup/timelineReport.ts';
import { runUserDataSettlement } from './startup/userDataFolder.ts';
import { createHostTexts } from './texts/hostTexts.ts';
import { appContentPolicy, localPicturesOriginOf } from './windows/contentPolicy.ts';
import { mayHaveQuickChat } from './windows/quickChatFile.ts';
import { createWindowServices } from './windows/windowServices.ts';

const log = createConsoleLogSink({ useColors: process.stderr.isTTY });
const crashReports = createCrashReporter(log);
reportUncaught(crashReports);
const desktopReports = createDesktopReportBuffer();
const reliability = createReliabilityReports(realClock.now);
const reportTimeline = createTimelineReport(desktopReports.reportDesktopStartup, log);
const timeline = createStartupTimeline({
  nativeBootMs: performance.nodeTiming.bootstrapComplete,
  onSettled(fields) {
    reportTimeline(fields);
    reliability.report(startupSignalOf(fields));
  },
});

const runtime = createChromiumRuntime(readFacts(import.meta.dirname), {
  begun: begunStart,
  contentPolicy: (socketOrigin) =>
    appContentPolicy({ socketOrigin, localPicturesOrigin, isPackaged: facts.isPackaged }),
  connect: (url, options) => network.connect(url, options),
});
const { facts, life, channels, system } = runtime;
const environment = readDesktopEnvironment(process.env, runtime);
const localPicturesOrigin: string | null = localPicturesOriginOf(
  environment.websiteUrl.tamb,
  facts.isPackaged,
);
if (localPicturesOrigin) runtime.gate.lease(localPicturesOrigin);
const isQuitting = watchForQuit(life);

const { hasIsolatedUserData } = runUserDataSettlement({ runtime, environment });
const dataRoot = runDataRootSettlement({
  runtime,
  environment,
  hasIsolatedUserData,
});
registerAppSchemes(runtime.schemes);
const isolation = environment.isolatedDeployment
  ? refuseIsolatedRequests({
      deployment: environment.isolatedDeployment,
      log: (message) => log.log(null, { timestamp: Date.now(), level: 'warn', message }),
      onSessionCreated: runtime.partitions.onCreated,
    })
  : null;
const network: Network = setUpNetwork({
  env: process.env,
  proxyFor: life.proxyFor,
  refuses: isolation?.refuses,
});

const folders = {
  userData: life.folder('userData'),
  dataRoot: dataRoot.folder,
  host: import.meta.dirname,
  pages: join(facts.resourcesFolder, 'pages'),
};
const late = createLateSources();
const settings = createTrackedDesktopSettingsStore(join(folders.userData, 'settings.json'), {
  reactions: late.settingsReactions.get,
});
late.outlivesWindows.set(() => mayHaveQuickChat(folders.userData) || settings.getMountedAgentId() !== null);
// The rest is set up while the browser starts. A failed start is handled where it is awaited.
life.whenReady().catch(() => {});
const secrets = createSecretStorage({
  dataFolder: folders.userData,
  secrets: runtime.secrets,
  simulateUnavailable: environment.simulateSecureStorageUnavailable,
});
// Nobody is signed in before the keyring has answered, which takes a while too.
void secrets.waitForEncryptedStorage();

const quitCauses = classifyQuitCause({
  nowMs: realClock.now,
  quit: life.quit,
  relaunch: () => life.startAgain({ ...programOfNextStart(facts), args: argumentsOfNextStart(facts) }),
  report: desktopReports.reportDesktopQuit,
  persist: () => windowSide.windowState.flush(),
});
life.onSystemShutdown(quitCauses.noteOsShutdown);

const windowSide = createWindowServices({
  runtime,
  folders,
  document: !facts.isPackaged && process.env.TAMB_DEV_PAGE === 'gallery' ? 'gallery' : 'main',
  environment,
  quitCauses,
  isQuitting,
  outlivesWindows: () => late.outlivesWindows.get()(),
  traceSampleRate: traceSampleRateOf({ runtime, environment }),
  reportBlankWindow: reliability.report,
  getBackground: () => theme.getWindowBackgroundColor(),
});
const { emitToPages, links, mainWindows } = windowSide;
hearPageFaults(channels, windowSide.pages, reliability);
const gpu = createGpuFacts(life.graphics.wasAcceleratedAtLaunch, life.graphics);
const runRecord = environment.telemetryDisabled ? Promise.resolve(null) : keepRunRecord();
const theme = createThemeController({
  settings,
  theme: system.theme,
  broadcast: (state) => emitToPages('theme-changed', state),
});
const texts = createHostTexts();
const language = createLanguageController({ settings, system, texts });
language.onChanged((state) => emitToPages('language-changed', state));
const mainEdge = createMainEdgeState(() => emitToPages('main-edge-served', {}));
answerBootSnapshot({
  channels,
  theme,
  language,
  settings,
  usesAssistiveTech: life.usesAssistiveTech,
  mainEdge,
  late,
  computerUseHelperName: 'Orvo Bot Helper',
  environment,
});

export const noteStartupFailed = createStartupFailure({
  runtime,
  texts,
  crashReports,
  noteFault: (error) =>
    reliability.report({
      kind: 'main_fault',
      origin: 'unhandledRejection',
      errorClass: faultClassOf(error),
    }),
  async sendReport() {
    if (environment.telemetryDisabled) return;
    const { sendStartupFailure } = await import('./crash-reports/initCrashReporting.ts');
    sendStartupFailure({
      clock: realClock,
      crashReports,
      environment,
      fetch: network.fetch,
      folders,
      runtime,
    });
  },
  isQuitting,
});
export const remainderDue = startCoreStage({
  life,
  isQuitting,
  timeline,
  runGates: () =>
    runStartupGates({
      runtime,
      texts,
      isLabBuild: environment.labBuild,
      dataRootSettlement: dataRoot.settlement,
      dataRootVariable: DATA_ROOT_VARIABLE,
      daemon: findLegacyDaemon(folders.dataRoot),
      hasPendingActivation: links.hasPendingActivation,
      async beforeExit() {
        windowSide.windowState.flush();
        // The next start would take this one for a crash.
        (await runRecord)?.end();
      },
    }),
  openMainWindow() {
    const first = openFirstWindow({
      runtime,
      mainWindows,
      timeline,
      startupAssets: readStartupAssets(folders.pages, 'main/index.html'),
    });
    handOverCore({
      runtime,
      environment,
      isQuitting,
      noteStartupFailed,
      clock: realClock,
      folders,
      settings,
      theme,
      language,
      texts,
      secrets,
      getMachineId: () => getOrCreateMachineId(join(folders.userData, 'machine-id.json')),
      fetch: network.fetch,
      connect: network.connect,
      crashReports,
      desktopReports,
      reliability,
      runRecord,
      quitCauses,
      startupHold: first.startupHold,
      gpu,
      mainEdge,
      late,
      ...windowSide,
    });
    return first.remainderDue;
  },
});

async function keepRunRecord() {
  watchReliability({ ...reliability, clock: realClock, life, mainWindows });
  try {
    const { beginRunRecord } = await import('./reliability/runRecord.ts');
    return await beginRunRecord({ runtime, userData: folders.userData, gpu, reliability, clock: realClock });
  } catch (error) {
    reportDesktopEdgeFailure('reliability', 'start', error);
    return null;
  }
}
