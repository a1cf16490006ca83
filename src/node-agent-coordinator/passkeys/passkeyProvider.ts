import { hostname } from 'node:os';
import { createInterface } from 'node:readline';
import { Readable } from 'node:stream';
import { type Clock, type Handle, realClock } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import {
  boxFrame,
  type FrameBatch,
  MOST_MISSED_PINGS,
  PASSKEY_PING_MS,
  passkeyRelayPaths,
  type ProviderFrame,
} from '../../foundation/model/passkeyFrames.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { keepOpen, type OpenTurn } from '../../foundation/timing/keepOpen.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { fetchFrom, type ResolveConnection } from '../gateway/connection.ts';
import { type CeremonyDeps, relayCeremony } from './relayCeremony.ts';

export interface PasskeyProviderDeps extends CeremonyDeps {
  /** Fails while the gateway is paused. */
  resolveConnection: ResolveConnection;
  readMachineId(): Promise<string | undefined> | string | undefined;
  clock?: Clock;
}

/** Offers this computer's security keys to the browser in the box. */
export function createPasskeyProvider(deps: PasskeyProviderDeps) {
  const { clock = realClock } = deps;
  const name = 'passkey-provider';
  const deadline = createDeadlinePolicy({ name, timeoutMs: PASSKEY_PING_MS, clock });
  const pings = createPollingPolicy({ name, intervalMs: PASSKEY_PING_MS, leading: false, clock });
  const backoff = createRetryPolicy({
    name,
    initialDelayMs: 1_000,
    maxDelayMs: 60_000,
    jitter: 'equal',
    mode: 'until-signal',
    clock,
  });

  /** Serves one connection. Its ceremonies end with it. */
  const serveOnce = async (relay: OpenTurn) => {
    const connection = await deps.resolveConnection(name, relay.signal);
    const ceremonies = new Map<string, AbortController>();
    const posts = createTaskQueue();
    let providerId: string | undefined;
    let missedCount = 0;

    const post = async (path: string, frames: ProviderFrame[], signal: AbortSignal) => {
      const reply = await fetchFrom(connection, path, {
        body: { providerId, frames } satisfies FrameBatch,
        signal,
      });
      if (reply.ok && reply.body) return reply.body;
      await reply.body?.cancel();
      throw new Error(`The box answered ${reply.status}`);
    };
    const send = (frames: ProviderFrame[]) =>
      posts.run(() =>
        deadline.run(
          async (signal) => (await post(passkeyRelayPaths.frames, frames, signal)).cancel(),
          relay.signal,
        ),
      );
    pings.start(async () => {
      missedCount = await send([{ kind: 'ping' }]).then(
        () => 0,
        () => missedCount + 1,
      );
      if (missedCount >= MOST_MISSED_PINGS) relay.end();
    }, relay.signal);

    const hello = { kind: 'hello', computerId: await deps.readMachineId(), label: hostname() } as const;
    const input = Readable.from(await post(passkeyRelayPaths.connect, [hello], relay.signal));
    for await (const line of createInterface({ input })) {
      const checked = boxFrame.check(parseJsonOrUndefined(line), []);
      if (!checked.ok) continue;
      const frame = checked.value;
      if (frame.kind === 'welcome') {
        providerId = frame.providerId;
        relay.noteAnswered();
      } else if (frame.kind === 'cancel') ceremonies.get(frame.requestId)?.abort();
      else if (!ceremonies.has(frame.requestId)) {
        const own = new AbortController();
        ceremonies.set(frame.requestId, own);
        void relayCeremony(frame, {
          ...deps,
          signal: AbortSignal.any([own.signal, relay.signal]),
          // If an answer is lost, the relay ends, which tells the box.
          send: (frames) => void send(frames).catch(relay.end),
        })
          .catch((error: unknown) => deps.log(`passkey ceremony failed: ${errorLogTag(error)}`))
          .finally(() => ceremonies.delete(frame.requestId));
      }
    }
  };

  return {
    start: (): Handle => keepOpen(backoff, serveOnce),
  };
}
