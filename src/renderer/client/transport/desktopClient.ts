import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import type { EdgeSubscribe } from '../../../foundation/edge/edgeBridge.ts';
import { SHOWN_ACCOUNT } from '../../../contracts/host/shownAccount.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { HostEvents } from '../../../contracts/host/mainEdgeEvents.ts';
import { type AttachmentAdapter, createAttachmentAdapter, type MakeRendition } from './attachments.ts';
import { type BootFacts, readBootFacts } from './bootFacts.ts';
import { createHostCalls, createHostSubscription, type HostCalls } from './hostCalls.ts';

/** The host as stores see it. It holds no state but what the page began with, and whom the page shows. */
export interface DesktopClient
  extends BootFacts,
    Omit<HostCalls, keyof AttachmentAdapter>,
    AttachmentAdapter,
    EdgeSubscribe<HostEvents> {
  /** From now on, calls are meant for this account, and refused while another one is signed in. */
  showAccount(accountSlot: string | null): void;
}

export function assembleDesktopClient(
  bridge: Pick<DesktopBridge, 'boot' | 'args' | 'local' | 'edge'>,
  { makeRendition }: { makeRendition?: MakeRendition } = {},
): DesktopClient {
  let shownAccount: string | null = null;
  const calls = createHostCalls({
    on: bridge.edge.on,
    invoke: (channel, args) =>
      bridge.edge.invoke(
        channel,
        shownAccount !== null && isUnknownRecord(args) ? { ...args, [SHOWN_ACCOUNT]: shownAccount } : args,
      ),
  });
  const own: Omit<DesktopClient, keyof HostCalls> & AttachmentAdapter = {
    ...readBootFacts(bridge),
    ...createAttachmentAdapter({ calls, local: bridge.local, ...(makeRendition && { makeRendition }) }),
    subscribe: createHostSubscription(bridge.edge),
    showAccount(accountSlot) {
      shownAccount = accountSlot;
    },
  };
  // The calls make themselves when they are first asked for, so they can't be copied over.
  return Object.assign(Object.create(calls), own) as DesktopClient;
}
