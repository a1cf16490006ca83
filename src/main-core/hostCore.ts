import type { DesktopRuntime } from '../desktop-runtime/contract/desktopRuntime.ts';
import type { AppWindow } from '../desktop-runtime/contract/windows.ts';
import type { Clock } from '../foundation/clock.ts';
import { invariant } from '../foundation/errors/invariant.ts';
import type { Network } from '../foundation/network/network.ts';
import type { LanguageController } from './appearance/languageController.ts';
import type { ThemeController } from './appearance/themeController.ts';
import type { HostCrashReporter } from './crashReporter.ts';
import type { DeepLinkIntake } from './deeplink/intake.ts';
import type { DesktopReportBuffer } from './desktopReports.ts';
import type { DesktopEnvironment } from './environment/desktopEnvironment.ts';
import type { GpuFacts } from './gpuFacts.ts';
import type { LateSources } from './lateSources.ts';
import type { MainEdge } from './mainEdgeState.ts';
import type { QuitCauseTracker } from './quitCauses.ts';
import type { ReliabilityReports } from './reliability/reliabilityReports.ts';
import type { SkevReliability } from './reliability/skevReliability.ts';
import type { TracedPages } from './windows/tracedPages.ts';
import type { SecretStorage } from './secrets/secretStorage.ts';
import type { TrackedDesktopSettingsStore } from './settings/trackedSettingsStore.ts';
import type { StartupHold } from './startup/startupHold.ts';
import type { MainWindows } from './windows/mainWindows.ts';
import type { PageEvents } from './windows/pageEvents.ts';
import type { StaleArchiveWatch } from './windows/staleArchiveWatch.ts';
import type { HostTexts } from './texts/hostTexts.ts';
import type { TrustedPages } from './windows/trustedPages.ts';
import type { WindowServices } from './windows/windowServices.ts';
import type { WindowStateFile } from './windows/windowStateFile.ts';

/** The live objects that the first stage has made and the second goes on with. */
export interface HostCore extends PageEvents {
  runtime: DesktopRuntime;
  environment: DesktopEnvironment;
  isQuitting(): boolean;
  noteStartupFailed(error: unknown): void;
  clock: Clock;
  folders: { userData: string; dataRoot: string; pages: string };
  settings: TrackedDesktopSettingsStore;
  theme: ThemeController;
  language: LanguageController;
  texts: Omit<HostTexts, 'showLanguage'>;
  secrets: SecretStorage;
  getMachineId(): Promise<string>;
  /** Follows the proxy, certificates and deployment that apply to the host. */
  fetch: typeof globalThis.fetch;
  connect: Network['connect'];
  crashReports: HostCrashReporter;
  desktopReports: DesktopReportBuffer;
  reliability: ReliabilityReports;
  /** Null without telemetry, or where the record can't be kept. */
  runRecord: Promise<Pick<SkevReliability, 'sendTo'> | null>;
  quitCauses: QuitCauseTracker;
  startupHold: StartupHold;
  gpu: GpuFacts;
  mainWindows: MainWindows;
  windowState: WindowStateFile;
  archive: StaleArchiveWatch;
  pages: TrustedPages;
  tracedPages: TracedPages;
  links: DeepLinkIntake;
  /** For links that carry a key or a code: they stay in the host, and no page ever sees them. */
  keepLinksOf: WindowServices['keepLinksOf'];
  /** Refuses anything but web, mail and telephone addresses. */
  openOutside(url: string): Promise<void>;
  /** Opens the links that the user follows in this window, and nothing that its page opens by itself. */
  linksOf(window: AppWindow): (url: string) => void;
  mainEdge: MainEdge;
  late: LateSources;
}

let handedOver: HostCore | null = null;

export function handOverCore(core: HostCore): void {
  invariant(!handedOver, 'the first stage may hand over only once');
  handedOver = core;
}

export function takeCore(): HostCore {
  invariant(handedOver, 'the second stage can start only after the first has handed over');
  return handedOver;
}
