import { join } from 'node:path';
import appPageBridge from '../../bridges/appPage.ts?script';
import { ZOOM_FACTOR_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { type AppLink, appLinks } from '../../foundation/deeplink/appLinks.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../foundation/errors/edgeFailures.ts';
import { attachDeepLinkIntake } from '../deeplink/intake.ts';
import type { DesktopEnvironment } from '../environment/desktopEnvironment.ts';
import type { QuitCauseTracker } from '../quitCauses.ts';
import { runningInstallKind } from '../environment/installKind.ts';
import { type AppDocument, appDocumentUrl } from './appAddresses.ts';
import { createTracedPages } from './tracedPages.ts';
import { readArchiveIdentity } from './archiveIdentity.ts';
import { createBlankWindowWatchdog } from './blankWindowWatchdog.ts';
import { attachTambCanvasLinkGate } from './canvasLinkGate.ts';
import { createMainWindow } from './createMainWindow.ts';
import { createMainWindows } from './mainWindows.ts';
import { ABORTED_LOAD } from './netErrors.ts';
import { createOpenOutside } from './openOutside.ts';
import { createPageEvents } from './pageEvents.ts';
import { restoreWindowBounds } from './restoreBounds.ts';
import { watchStaleArchive } from './staleArchiveWatch.ts';
import { createTrustedPages } from './trustedPages.ts';
import { openWindowStateFile } from './windowStateFile.ts';

export interface WindowServicesParts {
  runtime: DesktopRuntime;
  folders: { userData: string; host: string; pages: string };
  document: AppDocument;
  environment: Pick<DesktopEnvironment, 'devAppIconPath' | 'labBuild' | 'onCloudAgentVm'>;
  quitCauses: QuitCauseTracker;
  isQuitting(): boolean;
  outlivesWindows(): boolean;
  getBackground(): string;
  traceSampleRate: number;
  reportBlankWindow(signal: { kind: 'blank_window' }): void;
}

/** Puts together what the host's windows need, and what reaches them from outside. */
export function createWindowServices(parts: WindowServicesParts) {
  const { runtime, environment, folders, document, quitCauses, isQuitting, getBackground } = parts;
  const { facts, life, windows, channels, system } = runtime;
  const windowState = openWindowStateFile(join(folders.userData, 'window-state.json'));
  const pages = createTrustedPages(channels);
  const events = createPageEvents(pages, channels);
  const tracedPages = createTracedPages({ sampleRate: parts.traceSampleRate, runtime, pages });
  const openOutside = createOpenOutside(facts, system.openUrl);
  const openExternalUrl = (url: string) =>
    void openOutside(url).catch((error: unknown) => reportDesktopEdgeFailure('links', 'open-outside', error));

  /** For one window: opens what its user follows. */
  const linksOf = ({ page }: AppWindow) => attachTambCanvasLinkGate(page, openExternalUrl);

  const archive = watchStaleArchive({
    documentUrl: appDocumentUrl(document),
    // A developer's builds replace the files all the time.
    readArchiveIdentity: () => (facts.isPackaged ? readArchiveIdentity(folders) : ''),
    relaunch: () => quitCauses.relaunchFor('stale_archive_relaunch'),
  });
  const reloaded = new WeakSet<Page>();
  const blankWindows = createBlankWindowWatchdog({
    life,
    power: system.power,
    channels,
    report(signal, page) {
      parts.reportBlankWindow(signal);
      reportDesktopEdgeFailureClass('renderer', 'first-paint', signal.kind);
      // Only a new document asks again for files that were lost on their way. If it stays blank too, nothing more can
      // be done.
      if (reloaded.has(page)) return;
      reloaded.add(page);
      archive.reload(page);
    },
  });

  /** Whether the main window's page has neither failed to load nor died. One that is still loading is well. */
  let isPageWell = true;
  const watchPage = ({ page }: AppWindow) => {
    isPageWell = true;
    page.onLoaded(() => (isPageWell = true));
    page.onLoadFailed(({ isMainFrame, code }) => {
      if (isMainFrame && code !== ABORTED_LOAD) isPageWell = false;
    });
    page.onProcessGone(() => (isPageWell = false));
  };

  let hasOpened = false;
  const bringForward = () => {
    // A link that comes with the start waits for its window, which opens by itself. A quitting app gets no new one.
    if (!hasOpened || isQuitting()) return;
    const window = mainWindows.current() ?? mainWindows.open({ isHidden: false });
    if (window.state.isMinimized) window.restore();
    window.show();
    window.focus();
  };
  /** What takes the links of each route, within the host. */
  const linkTakers = new Map<AppLink['route'], (link: AppLink) => void>();
  const links = attachDeepLinkIntake(life, facts, {
    surface: appLinks,
    isPrimaryInstance: true,
    emit(link) {
      const take = linkTakers.get(link.route);
      if (take) return take(link);
      const window = mainWindows.current();
      if (window) events.emitToPage(window.page, 'deep-link', link);
    },
    focus: bringForward,
    onOutcome: ({ outcome, reason }) => reportDesktopEdgeFailureClass('deep-link', outcome, reason),
    argv: facts.argv,
    // An installed app has a desktop entry that takes the links.
    registerProtocolClient:
      facts.isPackaged &&
      !environment.labBuild &&
      (runningInstallKind(facts)?.kind ?? 'unmanaged') === 'unmanaged',
  });

  const mainWindows = createMainWindows({
    construct: ({ isShown }) =>
      createMainWindow({
        windows,
        facts,
        icon: environment.devAppIconPath,
        bridge: appPageBridge,
        ...tracedPages.drawScript(),
        placement: restoreWindowBounds(
          windowState.load(),
          system.displays.all().map(({ workArea }) => workArea),
        ),
        workArea: system.displays.all().length > 0 ? system.displays.primary().workArea : undefined,
        background: getBackground(),
        isShown,
        watches: [
          ({ page }) => archive.watch(page),
          // The gallery has nothing to say to the host.
          ...(document === 'main' ? [blankWindows.watch] : []),
          quitCauses.watchWindow,
          watchPage,
          // People look at such a machine from afar, and see its whole screen.
          ...(environment.onCloudAgentVm ? [(window: AppWindow) => window.maximize()] : []),
        ],
      }),
    documentUrl: appDocumentUrl(document),
    pages,
    links,
    linksOf,
  });

  mainWindows.onChanged(() => (hasOpened = true));
  channels.serveNow(ZOOM_FACTOR_CHANNEL, ({ page }) => page.zoom);
  pages.onLastWindowClosed(() => {
    // On a Mac, an application outlives its windows.
    if (facts.platform === 'darwin') return;
    // The app needs its page, so it ends when the page has gone, as at the end of the desktop's session.
    if (isPageWell && !isQuitting() && parts.outlivesWindows()) mainWindows.open({ isHidden: true });
    else quitCauses.quitFor('last_window_closed');
  });
  /** For links that carry a key or a code: no page ever sees them. */
  const keepLinksOf = <Route extends AppLink['route']>(
    route: Route,
    take: (link: Extract<AppLink, { route: Route }>) => void,
  ) => void linkTakers.set(route, take as (link: AppLink) => void);
  return {
    ...events,
    keepLinksOf,
    windowState,
    pages,
    tracedPages,
    openOutside,
    linksOf,
    archive,
    links,
    mainWindows,
  };
}

export type WindowServices = ReturnType<typeof createWindowServices>;
