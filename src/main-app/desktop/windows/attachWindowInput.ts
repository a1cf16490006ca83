import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { createHostInputRouter, type HostInputRouter } from './hostInput.ts';
import { attachMouseHistoryNavigation } from './mouseHistoryNavigation.ts';

export type WindowInputCore = Pick<
  HostCore,
  'runtime' | 'environment' | 'mainWindows' | 'archive' | 'quitCauses' | 'emitToPages' | 'clock'
>;

/** The keys, buttons and gestures that the host handles, in every main window that comes. */
export function attachWindowInput(core: WindowInputCore): HostInputRouter {
  const { runtime, environment, mainWindows, archive, quitCauses, emitToPages, clock } = core;
  const mayUseTools = () => !runtime.facts.isPackaged || environment.devCapability;
  const router = createHostInputRouter({
    platform: runtime.facts.platform,
    getMainWindow: mainWindows.current,
    emitZoomFactorChanged: (factor) => emitToPages('zoom-factor-changed', factor),
    reloadMainWindowDocument() {
      const window = mainWindows.current();
      if (window) archive.reload(window.page);
    },
    canUseDevTools: mayUseTools,
    shouldCloseOpenDevTools: () => !mayUseTools(),
    quitApp: () => quitCauses.quitFor('quit_command'),
  });
  const attach = (window: AppWindow | null) => {
    if (!window) return;
    router.attachChordForwarding(window.page);
    window.page.onInput((input) => {
      if (input.kind === 'scroll') emitToPages('scroll-gesture', { phase: input.phase });
    });
  };
  attach(mainWindows.current());
  mainWindows.onChanged(attach);
  attachMouseHistoryNavigation({
    runtime,
    mainWindows,
    emit: (direction) => emitToPages('mouse-history-navigation', { direction }),
    clock,
  });
  return router;
}
