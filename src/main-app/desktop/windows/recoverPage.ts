import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { askToReloadOrQuit } from './crashLoopDialog.ts';
import { attachRendererRecovery } from './crashRecovery.ts';

/** For each window of the app: brings its page back when that has died, and reports it. */
export function recoverPage(window: AppWindow, core: HostCore, isQuitting: () => boolean): void {
  const { runtime, clock, texts, quitCauses, archive } = core;
  const { page } = window;
  attachRendererRecovery(window, {
    isQuitting,
    reload: () => archive.reload(page),
    channels: runtime.channels,
    clock,
    askToReloadOrQuit: () =>
      askToReloadOrQuit(runtime.system.ask, { over: window, appName: runtime.facts.appName, texts }),
    quit: () => quitCauses.quitFor('crash_loop_dialog'),
    reportAskFailure: (error) => reportDesktopEdgeFailure('renderer-recovery', 'crash-loop-dialog', error),
    reportCrashLoop(signal) {
      core.reliability.report(signal);
      reportDesktopEdgeFailureClass('renderer', 'recovery', signal.kind);
    },
    reportLostLoad: () => reportDesktopEdgeFailureClass('renderer', 'recovery', 'lost_load'),
  });
  page.onProcessGone((reason) => {
    if (reason === 'clean-exit' || isQuitting()) return;
    core.crashReports.captureMessage('a page ended', {
      level: 'fatal',
      tags: { process: 'page', reason },
    });
  });
}
