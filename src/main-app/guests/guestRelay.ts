import { VNC_ASSET_FAIL_CHANNEL, type VncAsset, vncAsset } from '../../contracts/bridges/guestChannels.ts';
import {
  type AttachedGuest,
  guestRequest,
  LOCKED_DOWN_PARTITION,
} from '../../contracts/bridges/guestLine.ts';
import { GUEST_EVENT_CHANNEL, GUEST_REQUEST_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import type { Sender } from '../../desktop-runtime/contract/channels.ts';
import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { Guest, GuestOptions } from '../../desktop-runtime/contract/guests.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { shareClipboard } from './boxClipboard.ts';
import { followGuest } from './guestEvents.ts';

export interface GuestRelayDeps {
  runtime: Pick<DesktopRuntime, 'channels' | 'guests' | 'system'>;
  assertTrustedRequester(from: Sender): void;
  /** A file of the remote desktop's page didn't load. */
  noteAssetFailed(asset: VncAsset): void;
  /** No guest may come while those of the account before are being cleared away. */
  whenCleared(): Promise<void>;
}

interface Relayed {
  guest: Guest;
  owner: Page;
  overhear?(channel: string, value: Value): void;
}

/** A page and its guests have no line of their own: all that they say passes here. */
export function serveGuestRelay({
  runtime,
  assertTrustedRequester,
  noteAssetFailed,
  whenCleared,
}: GuestRelayDeps): void {
  const { channels, guests, system } = runtime;
  const relayed = new Map<number, Relayed>();
  let lastId = 0;

  const attach = async (owner: Page, wish: GuestOptions): Promise<AttachedGuest | null> => {
    await whenCleared();
    const guest = guests.attach(owner, wish);
    if (!guest) return null;
    const id = ++lastId;
    const isOfBox = guest.options.partition === LOCKED_DOWN_PARTITION;
    relayed.set(id, { guest, owner, ...(isOfBox && { overhear: shareClipboard(guest, system.clipboard) }) });
    guest.onEnded(() => void relayed.delete(id));
    if (isOfBox)
      guest.onNote((channel, value) => {
        const read = channel === VNC_ASSET_FAIL_CHANNEL && vncAsset.check(value, []);
        if (read && read.ok) noteAssetFailed(read.value);
      });
    followGuest(guest, id, (event) => channels.tell(owner, GUEST_EVENT_CHANNEL, event));
    return { id, ...guest.frame };
  };

  channels.serve(GUEST_REQUEST_CHANNEL, async (from, value) => {
    assertTrustedRequester(from);
    const read = guestRequest.check(value, []);
    if (!read.ok) throw new TypeError('this is not a valid request about a guest');
    const request = read.value;
    if (request.kind === 'attach')
      return attach(from.page, { url: request.url, partition: request.partition });

    const held = relayed.get(request.id);
    if (held?.owner !== from.page) throw new Error('the guest is gone');
    switch (request.kind) {
      case 'run':
        return held.guest.page.run(request.script, 'page');
      case 'send':
        held.overhear?.(request.channel, request.value);
        held.guest.tell(request.channel, request.value);
        return null;
      case 'end':
        held.guest.end();
        return null;
    }
  });
}
