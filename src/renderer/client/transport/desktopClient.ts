import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import type { EdgeSubscribe } from '../../../foundation/edge/edgeBridge.ts';
import { SHOWN_ACCOUNT } from '../../../contracts/host/shownAccount.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { HostEvents } from '../../../contracts/host/mainEdgeEvents.ts';
import type { TimingMeasures } from '../../platform/navigation/timingMeasures.ts';
import type { SessionControl } from '../root/session.ts';
import { type AttachmentAdapter, createAttachmentAdapter, type MakeRendition } from './attachments.ts';
import { type BootFacts, readBootFacts } from './bootFacts.ts';
import { createHostCalls, createHostSubscription, type HostCalls } from './hostCalls.ts';

/** The host as stores see it. It holds no state but what the page began with, and whom the page shows. */
export interface DesktopClient
  extends BootFacts,
    Omit<HostCalls, keyof AttachmentAdapter>,
    AttachmentAdapter,
    EdgeSubscribe<HostEvents> {
  /** From now on, a call is for the account that the page shows when it is made. */
  followSession(control: FollowedSession): void;
  /** Takes how long each call lasts, while the page's rendering is being traced. */
  measureCalls(measures: TimingMeasures): void;
}

type FollowedSession = Pick<SessionControl, 'session' | 'leaving'>;

export function assembleDesktopClient(
  bridge: Pick<DesktopBridge, 'boot' | 'args' | 'local' | 'edge'>,
  { makeRendition }: { makeRendition?: MakeRendition } = {},
): DesktopClient {
  let control: FollowedSession | null = null;
  let measures: TimingMeasures | null = null;
  const shownAccount = () => control?.session.accountSlot.get() ?? null;
  const calls = createHostCalls(
    {
      on: bridge.edge.on,
      invoke(channel, args) {
        const account = shownAccount();
        return bridge.edge.invoke(
          channel,
          account !== null && isUnknownRecord(args) ? { ...args, [SHOWN_ACCOUNT]: account } : args,
        );
      },
    },
    () => (control && shownAccount() !== null ? control.session.accountScope() : null),
    { now: () => performance.now(), record: (call) => measures?.active && measures.record(call) },
  );
  const own: Omit<DesktopClient, keyof HostCalls> & AttachmentAdapter = {
    ...readBootFacts(bridge),
    ...createAttachmentAdapter({ calls, local: bridge.local, ...(makeRendition && { makeRendition }) }),
    subscribe: createHostSubscription({
      ...bridge.edge,
      on: (channel, listener) =>
        bridge.edge.on(channel, (payload) => {
          const leaving = control?.leaving();
          if (leaving) void leaving.then(() => listener(payload));
          else listener(payload);
        }),
    }),
    followSession(its) {
      control = its;
    },
    measureCalls(its) {
      measures = its;
    },
  };
  // The functions in `calls` are created on first use, so they can't be copied over.
  return Object.assign(Object.create(calls), own) as DesktopClient;
}
