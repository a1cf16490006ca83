import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { TracedPages } from '../../../main-core/windows/tracedPages.ts';
import { appDocumentUrl } from '../../../main-core/windows/appAddresses.ts';
import { pageArgsOf } from '../../../main-core/windows/createMainWindow.ts';
import { TAMB_MIN_WINDOW_SIZE } from '../../../main-core/windows/windowSize.ts';
import { windowChromeOptions } from '../../../main-core/windows/windowChrome.ts';
import { POPOUT_SIZE, placePopout } from './popoutPlacement.ts';
import type { PopoutOpening } from './popoutWindows.ts';

export interface PopoutWindowParts {
  runtime: Pick<DesktopRuntime, 'facts' | 'windows' | 'system'>;
  bridge: string;
  drawScript: TracedPages['drawScript'];
  getBackground(): string;
  getMainWindow(): AppWindow | null;
  getPopouts(): AppWindow[];
  /** Everything that has to be in place before the document loads. */
  prepare(window: AppWindow, agentId: string): void;
}

/** Tells the page whose chat it shows. */
const popoutAgentArg = (agentId: string): string => `--tamb-popout-agent=${encodeURIComponent(agentId)}`;

const popoutTaskArg = (taskId: string) => `--tamb-popout-task=${encodeURIComponent(taskId)}`;

export const createPopoutWindow =
  ({ runtime, bridge, drawScript, getBackground, getMainWindow, getPopouts, prepare }: PopoutWindowParts) =>
  (agentId: string, { at, taskId }: PopoutOpening): AppWindow => {
    const { facts, windows, system } = runtime;
    const place = placePopout({
      at,
      main: getMainWindow()?.state.outer ?? null,
      popouts: getPopouts().map(({ state }) => state.content),
      displays: system.displays.all(),
    });
    const window = windows.open({
      title: facts.appName,
      ...windowChromeOptions(facts.platform, getBackground()),
      content: { ...POPOUT_SIZE, ...place },
      minimum: TAMB_MIN_WINDOW_SIZE,
      page: {
        bridge,
        ...drawScript(),
        args: [popoutAgentArg(agentId), ...(taskId ? [popoutTaskArg(taskId)] : []), ...pageArgsOf(facts)],
        mayEmbedGuests: true,
      },
    });
    prepare(window, agentId);
    window.page.load(appDocumentUrl('main')).catch(() => {});
    return window;
  };
