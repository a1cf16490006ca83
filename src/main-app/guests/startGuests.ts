import { BROWSING_PARTITION, LOCKED_DOWN_PARTITION } from '../../contracts/bridges/guestLine.ts';
import type { BoxGatewayDescriptor } from '../../contracts/host/gatewayDescriptor.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { VNC_ASSET_FAIL_EVENT } from '../../contracts/host/telemetry/events/box.ts';
import { brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { HostArea } from '../hostArea.ts';
import { boxOriginsOf } from './boxOrigins.ts';
import { hardenWebviewSession, webviewPartitionPolicy } from './guestPartitions.ts';
import { type GuestRelayDeps, serveGuestRelay } from './guestRelay.ts';
import { hardenWebviewAttach } from './hardenWebviewAttach.ts';

export interface GuestsDeps extends Pick<GuestRelayDeps, 'assertTrustedRequester'> {
  runtime: DesktopRuntime;
  openOutside(url: string): Promise<void>;
  telemetry: Pick<Telemetry, 'record'>;
  localSitesOrigin: string | null;
}

export interface Guests extends HostArea {
  /** Lets the pages of this box in, for as long as its account stays. */
  configureBoxVncSession(box: Pick<BoxGatewayDescriptor, 'baseUrl' | 'vncProxy'>): void;
  /** Which token lets the user into the box's remote desktop, for reports. */
  readVncToken(): VncToken;
  noteAccountDeparted(): void;
}

export interface VncToken {
  tokenSeeded: boolean;
  tokenSource: 'port' | 'network' | 'none';
}

const NO_TOKEN: VncToken = { tokenSeeded: false, tokenSource: 'none' };

function vncTokenOf({ vncProxy }: Pick<BoxGatewayDescriptor, 'vncProxy'>): VncToken {
  if (vncProxy?.forkPortToken) return { tokenSeeded: true, tokenSource: 'port' };
  return vncProxy?.networkToken ? { tokenSeeded: true, tokenSource: 'network' } : NO_TOKEN;
}

/** The pages of others in the app's windows: the box's desktop, and published apps. */
export function startGuests(deps: GuestsDeps): Guests {
  const { runtime, localSitesOrigin } = deps;
  const { guests, partitions, windows } = runtime;
  const boxOrigins = new Set<string>();
  const isBoxOrigin = (origin: string) => boxOrigins.has(origin);
  let cleared = Promise.resolve();
  let token = NO_TOKEN;

  const guardLockedDown = hardenWebviewSession(partitions.named(LOCKED_DOWN_PARTITION));
  const guardBrowsing = webviewPartitionPolicy(partitions.named(BROWSING_PARTITION), {
    openExternalUrl: (url) =>
      void deps.openOutside(url).catch((error: unknown) => reportDesktopEdgeFailure('guests', 'open', error)),
  });
  guests.onAttached(({ page, options }) => {
    if (options.partition === LOCKED_DOWN_PARTITION) return guardLockedDown(page);
    guardBrowsing(page);
    // There the box's page would load with the cookies that it has as a guest.
    page.judgeNavigation(({ url }) => !isBoxOrigin(URL.parse(url)?.origin ?? ''));
  });

  const harden = ({ page }: AppWindow) =>
    hardenWebviewAttach(page, { runtime, isBoxOrigin, localSitesOrigin });
  windows.all().forEach(harden);
  windows.onOpened(harden);
  serveGuestRelay({
    ...deps,
    noteAssetFailed: (asset) =>
      deps.telemetry.record(VNC_ASSET_FAIL_EVENT, 'warn', { asset: brandLiteralEnum(asset) }),
    whenCleared: () => cleared,
  });

  return {
    name: 'guests',
    handlers: [],
    configureBoxVncSession(box) {
      for (const origin of boxOriginsOf(box)) boxOrigins.add(origin);
      token = vncTokenOf(box);
    },
    readVncToken: () => token,
    noteAccountDeparted() {
      boxOrigins.clear();
      token = NO_TOKEN;
      cleared = guests.clear().catch((error: unknown) => reportDesktopEdgeFailure('guests', 'clear', error));
    },
    noteTeamChanged: null,
  };
}
