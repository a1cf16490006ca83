import renderTraceHook from '../../bridges/renderTraceHook.ts?script';
import {
  RENDER_TRACE_PORT_CHANNEL,
  RENDER_TRACE_PORT_REQUEST_CHANNEL,
} from '../../contracts/bridges/pageChannels.ts';
import type { UpdateTrack } from '../../contracts/host/updateStatus.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { PageOptions } from '../../desktop-runtime/contract/pages.ts';
import { createBufferedReporter } from '../../foundation/log/bufferedReporter.ts';
import type { Port } from '../../foundation/ports/port.ts';
import type { DesktopEnvironment } from '../environment/desktopEnvironment.ts';
import { readAppReleaseMetadata } from '../environment/releaseMetadata.ts';
import type { TrustedPages } from './trustedPages.ts';

/** Which share of the windows is traced. */
const SAMPLE_RATES: Readonly<Record<UpdateTrack, number>> = { stable: 0.01, nightly: 0.1, dogfood: 1 };

export function traceSampleRateOf({
  runtime: { facts },
  environment,
}: {
  runtime: Pick<DesktopRuntime, 'facts'>;
  environment: Pick<DesktopEnvironment, 'telemetryDisabled' | 'devTracesPages'>;
}): number {
  if (environment.telemetryDisabled) return 0;
  if (!facts.isPackaged) return environment.devTracesPages ? 1 : 0;
  return SAMPLE_RATES[readAppReleaseMetadata(facts).buildDefaultTrack ?? 'stable'];
}

/** Chooses at random which windows are traced. The others get no trace script. */
export interface TracedPages {
  /** For the options of a new window's page. */
  drawScript(): Pick<PageOptions, 'script'>;
  /** `take` gets the port to each traced page, including pages that connected earlier. */
  onPort(take: (port: Port) => void): void;
  /** For developers: the latest traces, and what became of them. Null while no page is traced. */
  probe(): unknown;
  offerProbe(read: () => unknown): void;
}

export function createTracedPages({
  sampleRate,
  runtime: { channels, ports },
  pages,
  random = Math.random,
}: {
  sampleRate: number;
  runtime: Pick<DesktopRuntime, 'channels' | 'ports'>;
  pages: Pick<TrustedPages, 'getTrustedContents'>;
  random?: () => number;
}): TracedPages {
  let readProbe: () => unknown = () => null;
  const lines = createBufferedReporter<[Port]>({ capacity: 20, overflow: 'drop-newest' });
  if (sampleRate > 0)
    channels.onNote(RENDER_TRACE_PORT_REQUEST_CHANNEL, (from) => {
      if (!pages.getTrustedContents(from)) return;
      const [ours, theirs] = ports.pair();
      channels.tell(from.page, RENDER_TRACE_PORT_CHANNEL, null, [theirs]);
      lines.report(ours);
    });
  return {
    drawScript: () =>
      random() < sampleRate
        ? { script: `globalThis.__skevRenderTraceSampleRate = ${sampleRate};\n${renderTraceHook}` }
        : {},
    onPort: lines.install,
    probe: () => readProbe(),
    offerProbe: (read) => void (readProbe = read),
  };
}
