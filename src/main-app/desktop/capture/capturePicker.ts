import capturePageBridge from '../../../bridges/capturePage.ts?script';
import { captureEdge, type PickOffer, type PickResult } from '../../../contracts/bridges/captureOverlay.ts';
import type { Sender } from '../../../desktop-runtime/contract/channels.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import { serveEdge } from '../../../foundation/edge/serveEdge.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { hostInvokeTransport } from '../../main-edge/hostInvokeTransport.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { capturePageFailure } from '../../telemetry/pageFailure.ts';
import { isPageOf, openFloatingWindow } from '../windows/floatingWindow.ts';

export interface CapturePicker {
  /** Covers this part of the screen until the user has picked something, or nothing. */
  open(
    offer: Pick<PickOffer, 'targets' | 'pictureUrl'> & { bounds: Rect },
    signal: AbortSignal,
  ): Promise<PickResult>;
}

const TINT = '#007aff';
const CANCELLED: PickResult = { kind: 'cancelled' };

export const createCapturePicker = ({
  runtime,
  theme,
  language,
  crashReports,
}: Pick<HostCore, 'runtime' | 'theme' | 'language' | 'crashReports'>): CapturePicker => ({
  async open({ bounds, targets, pictureUrl }, signal) {
    const picked = Promise.withResolvers<PickResult>();
    const cancel = () => picked.resolve(CANCELLED);
    const window = openFloatingWindow(runtime, {
      document: 'capture',
      bridge: capturePageBridge,
      background: theme.getWindowBackgroundColor(),
      content: bounds,
      level: 'screen-saver',
      onLoadFailed(error) {
        reportDesktopEdgeFailure('desktop-capture', 'picker-load', error);
        cancel();
      },
    });
    window.on('closed', cancel);
    signal.addEventListener('abort', cancel);
    window.page.onProcessGone(cancel);
    const byPicker = <Run>(run: Run) => ({ trust: 'picker', run }) as const;
    const edge = serveEdge<typeof captureEdge.methods, null, Sender, 'picker'>(captureEdge, {
      transport: hostInvokeTransport(
        runtime.channels,
        (from) => from,
        () => {},
      ),
      trust: {
        picker: {
          kind: 'require',
          test: (from) => isPageOf(window, from),
          denial: 'Only the picker may ask for this.',
        },
      },
      handlers: {
        readOffer: byPicker(
          (): PickOffer => ({
            targets,
            pictureUrl,
            tint: TINT,
            origin: { x: bounds.x, y: bounds.y },
            isDark: runtime.system.theme.isDark(),
            language: language.getState().resolved,
          }),
        ),
        noteDrawn: byPicker(() => window.show()),
        pick: byPicker(({ result }) => picked.resolve(result)),
        reportFailure: byPicker((failure) => capturePageFailure(crashReports, failure)),
      },
    });
    try {
      return await picked.promise;
    } finally {
      edge.dispose();
      if (!window.isGone) window.destroy();
    }
  },
});
