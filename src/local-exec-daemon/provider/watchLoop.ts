import { randomUUID } from 'node:crypto';
import { attemptSync } from '../../foundation/attemptSync.ts';
import type { Handle } from '../../foundation/clock.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import type { RetryPolicy } from '../../foundation/timing/retry.ts';
import { areJsonValuesEqual } from '../../foundation/validate/json.ts';
import type { BackendLine, Channel, LineAccess, UserComputerClient } from './backendLine.ts';
import type { Hello } from './hello.ts';
import { createOutageLedger, type WatchOutage } from './outageLedger.ts';
import type { ProviderTiming } from './providerTiming.ts';
import { createEarlyWake } from './earlyWake.ts';
import { openWatch, type Watch, type WatchEndReason } from './watch.ts';

export type LoopEvent =
  | { kind: 'channel-missing' }
  | { kind: 'disconnected'; reason: WatchEndReason }
  | { kind: 'credential-refused'; channel: Channel }
  | { kind: 'outage'; outage: WatchOutage }
  | { kind: 'presence-withdraw-failed'; error: unknown };

export interface WatchLoopDeps {
  resolveChannel(): Channel | null;
  createClient(baseUrl: string): UserComputerClient;
  hello(channel: Channel): Promise<Hello>;
  onAnswer(answer: { hasRequests: boolean }): void;
  abandonWork(): void;
  onLoopEvent(event: LoopEvent): void;
  timing: ProviderTiming;
  log(line: string): void;
}

/**
 * Keeps one watch open, and owns the line to the backend. A channel is held once it is resolved, and proven by the
 * first answer on its watch. It stays proven while the watch is opened again, until it changes, goes missing or is
 * refused. Nothing is polled or submitted on a line that isn't proven.
 */
export function createWatchLoop(deps: WatchLoopDeps) {
  const { timing, onLoopEvent } = deps;
  const presenceToken = randomUUID();
  const backendReturn = createEarlyWake(timing.clock);
  const outages = createOutageLedger(timing.clock, (outage) => onLoopEvent({ kind: 'outage', outage }));
  let line: BackendLine | null = null;
  let isProven = false;
  let isStopped = false;
  let watch: Watch | undefined;
  let nap: AbortController | undefined;
  let renewalHold: Handle | undefined;
  let isNetworkChangeDeferred = false;

  const renewConnection = (channel: Channel) => {
    const { machineId, credential, backendUrl } = channel;
    return (line = { channel, client: deps.createClient(backendUrl), identity: { machineId, credential } });
  };
  const dropChannel = () => {
    line = null;
    isProven = false;
  };
  /** Holds the channel that is current now. */
  const followChannel = () => {
    const resolved = attemptSync(deps.resolveChannel);
    if (!resolved.ok) deps.log(`channel resolve failed: ${errorLogTag(resolved.error)}`);
    const channel = resolved.ok ? resolved.value : null;
    if (line && areJsonValuesEqual(channel, line.channel)) return line;
    dropChannel();
    if (channel) return renewConnection(channel);
    deps.abandonWork();
    return null;
  };
  const rejectCredential = ({ channel }: BackendLine) => {
    if (line?.channel !== channel) return;
    dropChannel();
    watch?.end('unauthorized');
    onLoopEvent({ kind: 'credential-refused', channel });
  };
  const rehello = () => {
    watch?.end('lifetime');
    nap?.abort();
  };
  const sleep = async (policy: RetryPolicy, attempt: number) => {
    const wake = backendReturn.arm();
    nap = new AbortController();
    await policy.schedule(attempt, AbortSignal.any([wake.signal, nap.signal])).elapsed.catch(() => {});
    wake.dispose();
  };

  const runLoop = async () => {
    let [reconnectAttempt, silentStreak] = [1, 0];
    while (!isStopped) {
      const used = followChannel();
      if (!used) {
        onLoopEvent({ kind: 'channel-missing' });
        outages.noteChannelMissing();
        await sleep(timing.channelRetry, 1);
        continue;
      }
      outages.noteDial();
      watch = openWatch(used, {
        hello: () => deps.hello(used.channel),
        presenceToken,
        timing,
        patience: 1 + silentStreak,
        onAnswer(answer) {
          reconnectAttempt = 1;
          isProven = true;
          backendReturn.noteAnswered();
          outages.noteAnswered();
          deps.onAnswer(answer);
        },
      });
      const end = await watch.ended;
      const { reason, error, wasHeard } = end;
      watch = undefined;
      if (error !== undefined) backendReturn.noteFailure(error);
      if (reason === 'stall' || reason === 'silent') backendReturn.noteSilence();
      onLoopEvent({ kind: 'disconnected', reason });
      if (isStopped) return;
      outages.noteEnd(end);

      silentStreak = reason !== 'silent' ? 0 : wasHeard ? 1 : silentStreak + 1;
      if (line && (reason === 'network-change' || reason === 'silent')) renewConnection(line.channel);
      if (reason === 'silent') await sleep(timing.silentRenewal, silentStreak);
      if (reason === 'error' || reason === 'stall') await sleep(timing.reconnect, reconnectAttempt++);
      if (reason === 'unauthorized') {
        rejectCredential(used);
        reconnectAttempt = 1;
        await sleep(timing.channelRetry, 1);
      }
    }
  };

  const noteNetworkChange = () => {
    isNetworkChangeDeferred = renewalHold !== undefined;
    if (renewalHold || isStopped) return;
    renewalHold = timing.networkCooldown.arm(() => {
      renewalHold = undefined;
      if (isNetworkChangeDeferred) noteNetworkChange();
    });
    if (watch) return watch.end('network-change');
    if (line) renewConnection(line.channel);
    backendReturn.noteBackendReturn();
  };
  const stop = () => {
    isStopped = true;
    renewalHold?.dispose();
    outages.stop();
    rehello();
  };

  const access: LineAccess = { proven: () => (isProven ? line : null), rejectCredential };
  return {
    access,
    runLoop,
    rehello,
    stop,
    noteNetworkChange,
    noteBackendReturn: backendReturn.noteBackendReturn,
    heldChannel: () => line?.channel,
    /** Whether the channel that was held has changed or gone. */
    hasChannelChanged: () => line !== null && line !== followChannel(),
    async stopWatchingAndWithdraw() {
      stop();
      if (!line) return;
      const { client, identity } = line;
      await timing.withdraw
        .run((signal) =>
          client.withdrawOrvoBotUserComputerPresence({ ...identity, presenceToken }, { signal }),
        )
        .catch((error: unknown) => onLoopEvent({ kind: 'presence-withdraw-failed', error }));
    },
  };
}
