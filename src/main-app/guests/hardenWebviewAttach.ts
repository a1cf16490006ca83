import inPage from '../../bridges/guest/boxPageWorld.ts?script';
import own from '../../bridges/guest/boxPage.ts?script';
import { MAC_KEYS_ARG } from '../../contracts/bridges/guestChannels.ts';
import { BROWSING_PARTITION, LOCKED_DOWN_PARTITION } from '../../contracts/bridges/guestLine.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { GuestOptions } from '../../desktop-runtime/contract/guests.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';

export interface AttachRules {
  runtime: Pick<DesktopRuntime, 'facts' | 'guests'>;
  isBoxOrigin(origin: string): boolean;
  /** The local cloud's website, in a development build. */
  localSitesOrigin: string | null;
}

/** A page chooses a guest's address and partition. All else, its bridge above all, follows from those. */
export function hardenWebviewAttach(
  page: Page,
  { runtime, isBoxOrigin, localSitesOrigin }: AttachRules,
): void {
  const args = runtime.facts.platform === 'darwin' ? [MAC_KEYS_ARG] : [];
  runtime.guests.judgeAttach(page, ({ url, partition }): GuestOptions | null => {
    const { origin = '', protocol } = URL.parse(url) ?? {};
    if (isBoxOrigin(origin))
      return partition === LOCKED_DOWN_PARTITION
        ? { url, partition, mayBeLocal: true, bridge: { own, inPage }, args }
        : null;
    const mayBeLocal = origin === localSitesOrigin;
    return partition === BROWSING_PARTITION && (protocol === 'https:' || mayBeLocal)
      ? { url, partition, mayBeLocal, reachesPublicHosts: true }
      : null;
  });
}
