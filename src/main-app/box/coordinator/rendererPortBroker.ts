import type { Channels, Sender } from '../../../desktop-runtime/contract/channels.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import {
  COORDINATOR_PORT_CHANNEL,
  COORDINATOR_PORT_REQUEST_CHANNEL,
} from '../../../contracts/bridges/pageChannels.ts';
import type { TrustedPages } from '../../../main-core/windows/trustedPages.ts';
import type { CoordinatorHandoffTelemetry } from './handoffTelemetry.ts';

/** Brings a port to one page. Throws when the page can't take it. */
export type PortSink = (port: Port, accountSlot: string) => void;

/** Makes ports for pages: one for each request, and a new one whenever a new coordinator takes over. */
export interface RendererPortSource {
  /** Without a window, the port is for the main one. A later request takes the place of the window's earlier one. */
  requestRendererPort(sink: PortSink, window?: AppWindow): void;
  revokeRendererPortRequest(window: AppWindow): void;
}

export interface RendererPortBroker {
  /** Gives ports from this source. Until then, requests wait. */
  serveFrom(source: RendererPortSource): void;
}

type State =
  | { kind: 'waiting'; mainWindow: PortSink | null; others: Map<AppWindow, PortSink> }
  | { kind: 'serving'; source: RendererPortSource };

/** Answers the pages that ask for a way to the coordinator. */
export function createRendererPortBroker({
  channels,
  pages,
  telemetry,
}: {
  channels: Pick<Channels, 'serve' | 'tell'>;
  pages: Pick<TrustedPages, 'assertTrustedRequester' | 'isMainWindowRequester'>;
  telemetry: CoordinatorHandoffTelemetry;
}): RendererPortBroker {
  let state: State = { kind: 'waiting', mainWindow: null, others: new Map() };
  const watched = new WeakSet<AppWindow>();

  const sinkOf =
    ({ page }: Sender): PortSink =>
    (port, accountSlot) => {
      // If the port stayed open, the coordinator would go on sending everything to a page that is gone.
      if (page.isGone) return port.close();
      try {
        channels.tell(page, COORDINATOR_PORT_CHANNEL, { accountSlot }, [port]);
      } catch (error) {
        telemetry.invokeFailed('renderer_port');
        throw error;
      }
      telemetry.adopted('renderer_port');
    };
  const watch = (window: AppWindow) => {
    if (watched.has(window)) return;
    watched.add(window);
    window.on('closed', () => {
      if (state.kind === 'serving') state.source.revokeRendererPortRequest(window);
      else state.others.delete(window);
    });
  };

  channels.serve(COORDINATOR_PORT_REQUEST_CHANNEL, async (from) => {
    pages.assertTrustedRequester(from);
    telemetry.requested();
    const sink = sinkOf(from);
    if (pages.isMainWindowRequester(from)) {
      if (state.kind === 'serving') state.source.requestRendererPort(sink);
      else state.mainWindow = sink;
    } else if (from.window) {
      watch(from.window);
      if (state.kind === 'serving') state.source.requestRendererPort(sink, from.window);
      else state.others.set(from.window, sink);
    }
    return null;
  });

  return {
    serveFrom(source) {
      if (state.kind === 'serving') return;
      const { mainWindow, others } = state;
      state = { kind: 'serving', source };
      if (mainWindow) source.requestRendererPort(mainWindow);
      for (const [window, sink] of others) source.requestRendererPort(sink, window);
    },
  };
}
