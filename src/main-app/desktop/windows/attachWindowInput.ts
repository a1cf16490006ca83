import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createHostInputRouter, type HostInputRouter } from './hostInput.ts';
import { attachMouseHistoryNavigation, historyKeys } from './mouseHistoryNavigation.ts';

export type WindowInputCore = Pick<
  HostCore,
  | 'runtime'
  | 'environment'
  | 'mainWindows'
  | 'archive'
  | 'quitCauses'
  | 'emitToPages'
  | 'emitToPage'
  | 'clock'
>;

/** The keys, buttons and gestures that the host handles, in every main window that comes. Others forward their keys. */
export function attachWindowInput(core: WindowInputCore): HostInputRouter {
  const { runtime, environment, mainWindows, archive, quitCauses, emitToPages, emitToPage, clock } = core;
  const mayUseTools = () => !runtime.facts.isPackaged || environment.devCapability;
  const router = createHostInputRouter({
    platform: runtime.facts.platform,
    getMainWindow: mainWindows.current,
    emitZoomFactorChanged: (factor, { page }) => emitToPage(page, 'zoom-factor-changed', factor),
    reloadDocument: ({ page }) => archive.reload(page),
    canUseDevTools: mayUseTools,
    shouldCloseOpenDevTools: () => !mayUseTools(),
    quitApp: () => quitCauses.quitFor('quit_command'),
  });
  const attach = (window: AppWindow | null) => {
    if (!window) return;
    router.attachChordForwarding(window);
    window.page.onInput((input) => {
      if (input.kind === 'scroll') emitToPages('scroll-gesture', { phase: input.phase });
    });
  };
  attach(mainWindows.current());
  mainWindows.onChanged(attach);
  attachMouseHistoryNavigation({
    runtime,
    system: historyKeys(runtime.facts.platform === 'linux'),
    mainWindows,
    emit: (direction, { page }) => emitToPage(page, 'mouse-history-navigation', { direction }),
    clock,
  });
  return router;
}
