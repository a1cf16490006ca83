import type { Partition } from '../../../desktop-runtime/contract/guests.ts';
import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { stampActivation } from '../../../main-core/windows/activationGate.ts';

/** For pages that only show something. */
export const LOCKED_DOWN_PARTITION = 'locked-down';
/** For sites that the user works in. */
export const BROWSING_PARTITION = 'browsing';

const GUEST_ACTIVATION_MS = 2000;
const browsingPermissions = ['fullscreen', 'clipboard-write', 'pointer-lock'];
const outsideProtocols = ['http:', 'https:', 'mailto:'];

/** Sites treat a browser that they don't know in their own ways, so a guest looks like an ordinary one. */
export const plainBrowserName = (name: string): string =>
  name
    .replaceAll('HeadlessChrome/', 'Chrome/')
    .split(' ')
    .filter((part) => !/^(orvo|tamb)[\w-]*\//i.test(part))
    .join(' ');

/** New windows of its guests are denied already, since nobody listens for them. */
export function hardenWebviewSession(partition: Partition): void {
  partition.browserName = plainBrowserName(partition.browserName);
  partition.judgePermission(() => false);
  partition.judgeDownload(() => false);
}

export interface BrowsingPolicyOptions {
  openExternalUrl(url: string): void;
  clock?: Clock;
}

/** Returns the guard for each guest of the partition. It holds the guest to the site that it was opened for. */
export function webviewPartitionPolicy(
  partition: Partition,
  { openExternalUrl, clock }: BrowsingPolicyOptions,
): (guest: Page) => void {
  partition.judgePermission((kind) => browsingPermissions.includes(kind));

  return (guest) => {
    const stamp = stampActivation(guest, clock);
    let home: string | null = null;
    const openOutside = (url: string) => {
      const isFresh = stamp.take(GUEST_ACTIVATION_MS);
      if (isFresh && isOneOf(outsideProtocols, URL.parse(url)?.protocol)) openExternalUrl(url);
    };
    guest.judgeNewWindow(openOutside);
    guest.judgeNavigation(({ url, isMainFrame }) => {
      if (!isMainFrame) return true;
      const origin = URL.parse(url)?.origin;
      home ??= origin ?? null;
      if (origin !== undefined && origin === home) return true;
      openOutside(url);
      return false;
    });
  };
}
