import type { GuestPage, Partition } from '../../desktop-runtime/contract/guests.ts';
import type { Clock } from '../../foundation/clock.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { stampActivation } from '../../main-core/windows/activationGate.ts';

const GUEST_ACTIVATION_MS = 2000;
const browsingPermissions = ['fullscreen', 'clipboard-write'];
const outsideProtocols = ['http:', 'https:', 'mailto:'];

/** Sites treat a browser that they don't know in their own ways, so a guest looks like an ordinary one. */
const plainBrowserName = (name: string): string =>
  name
    .replaceAll('HeadlessChrome/', 'Chrome/')
    .split(' ')
    .filter((part) => !/^(orvo|tamb)[\w-]*\//i.test(part))
    .join(' ');

/**
 * Returns the guard for each guest of the partition. It holds the guest to its origin, since the bridge goes wherever
 * it goes. New windows are denied already, as nobody listens for them, and no guest can download.
 */
export function hardenWebviewSession(partition: Partition): (guest: GuestPage) => void {
  partition.nameBrowser(plainBrowserName);
  partition.judgePermission(() => false);
  return (guest) => holdToHome(guest, () => {});
}

/** Its home is the origin of the first document that it asks for. */
function holdToHome(guest: GuestPage, onRefused: (url: string) => void): void {
  let home: string | null = null;
  guest.judgeNavigation(({ url, isMainFrame }) => {
    if (!isMainFrame) return true;
    const origin = URL.parse(url)?.origin;
    home ??= origin ?? null;
    if (origin !== undefined && origin === home) return true;
    onRefused(url);
    return false;
  });
}

export interface BrowsingPolicyOptions {
  openExternalUrl(url: string): void;
  clock?: Clock;
}

/** Returns the guard for each guest of the partition. It holds the guest to the site that it was opened for. */
export function webviewPartitionPolicy(
  partition: Partition,
  { openExternalUrl, clock }: BrowsingPolicyOptions,
): (guest: GuestPage) => void {
  partition.judgePermission((kind) => browsingPermissions.includes(kind));

  return (guest) => {
    const stamp = stampActivation(guest, clock);
    const openOutside = (url: string) => {
      const isFresh = stamp.take(GUEST_ACTIVATION_MS);
      if (isFresh && isOneOf(outsideProtocols, URL.parse(url)?.protocol)) openExternalUrl(url);
    };
    guest.judgeNewWindow(openOutside);
    holdToHome(guest, openOutside);
  };
}
