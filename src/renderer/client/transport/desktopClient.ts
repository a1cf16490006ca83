import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import type { EdgeSubscribe } from '../../../foundation/edge/edgeBridge.ts';
import type { HostEvents } from '../../../contracts/host/mainEdgeEvents.ts';
import { type AttachmentAdapter, createAttachmentAdapter, type MakeRendition } from './attachments.ts';
import { type BootFacts, readBootFacts } from './bootFacts.ts';
import { createHostCalls, createHostSubscription, type HostCalls } from './hostCalls.ts';

/** The host as stores see it. It holds no state but what the page began with. */
export interface DesktopClient
  extends BootFacts,
    Omit<HostCalls, keyof AttachmentAdapter>,
    AttachmentAdapter,
    EdgeSubscribe<HostEvents> {}

export function assembleDesktopClient(
  bridge: Pick<DesktopBridge, 'boot' | 'args' | 'local' | 'edge'>,
  { makeRendition }: { makeRendition?: MakeRendition } = {},
): DesktopClient {
  const calls = createHostCalls(bridge.edge);
  const own: BootFacts & AttachmentAdapter & EdgeSubscribe<HostEvents> = {
    ...readBootFacts(bridge),
    ...createAttachmentAdapter({ calls, local: bridge.local, ...(makeRendition && { makeRendition }) }),
    subscribe: createHostSubscription(bridge.edge),
  };
  // The calls make themselves when they are first asked for, so they can't be copied over.
  return Object.assign(Object.create(calls), own) as DesktopClient;
}
