import { once } from 'node:events';
import { isIP } from 'node:net';
import { connect as connectSecurely, getCACertificates } from 'node:tls';
import { boxAsleepStatus, gatewayPaths } from '../../../contracts/coordinator/gatewayWire.ts';
import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import type {
  NetworkDiagnostics,
  NetworkProblem,
  NetworkStep,
  NetworkTarget,
  PeerCertificate,
} from '../../../contracts/host/networkDiagnostics.ts';
import { type Clock, elapsedMs } from '../../../foundation/clock.ts';
import { findErrorCodeToken } from '../../../foundation/errors/errorCause.ts';
import { bareHostOf } from '../../../foundation/network/hosts.ts';
import type { Network } from '../../../foundation/network/network.ts';
import { createConnectAgent } from '../../../foundation/network/socketAgent.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { classifyReachability } from './reachability.ts';
import {
  awaitFirstEventFrame,
  ConnectivityProbeError,
  probeFailures,
  probeWebSocketUpgrade,
  readPeerIssuer,
  remoteDesktopSocketUrl,
} from './probes.ts';

export interface NetworkDiagnosticsDeps extends Network {
  backendUrl(): string;
  /** The way to the user's box, which is left asleep. */
  findBox(): Promise<BoxGatewayDescriptor>;
  /** Hears of each step. */
  onProgress(found: NetworkDiagnostics): void;
  clock: Clock;
}

const STEP_MS = 10_000;
/** The gateway says something when a stream opens, so silence after the first byte is a proxy's doing. */
const STALL_MS = 4_000;

/** Any call will do: without a token the backend refuses it, in words that only a backend has. */
const BACKEND_CALL = '/duzaziru.v1.DashboardService/GetMe';

/** What a step ends with when it doesn't reach its target. */
class NotReached extends Error {
  readonly problem: NetworkProblem;
  readonly outcome: 'failed' | 'skipped';

  constructor(problem: NetworkProblem, outcome: 'failed' | 'skipped' = 'failed') {
    super(problem);
    this.problem = problem;
    this.outcome = outcome;
  }
}

/** Tries each part of the way to the user's Bots in turn. Calls during a run share it. */
export function createNetworkDiagnostics(deps: NetworkDiagnosticsDeps): () => Promise<NetworkDiagnostics> {
  const { clock, connect, fetch } = deps;
  const deadline = createDeadlinePolicy({ name: 'network-diagnostics-step', timeoutMs: STEP_MS, clock });

  const readCertificate = async (address: string, signal: AbortSignal): Promise<PeerCertificate | null> => {
    const url = new URL(address);
    if (url.protocol !== 'https:') return null;
    const host = bareHostOf(url);
    const socket = connectSecurely({
      socket: await connect(url, { signal }),
      host,
      servername: isIP(host) ? '' : host,
      // The app also trusts certificate authorities that this computer's owner has added. Here only the bundled ones
      // count, and nothing is sent to whoever answers.
      ca: getCACertificates('bundled'),
      rejectUnauthorized: false,
    });
    try {
      await once(socket, 'secureConnect', { signal });
      return readPeerIssuer(socket);
    } finally {
      socket.destroy();
    }
  };

  const requireAnswer = async (response: Response) => {
    const { status, headers } = response;
    const body = await response.text();
    const finding = classifyReachability({
      kind: 'response',
      status,
      body,
      headers: Object.fromEntries(headers),
    });
    if (finding) throw new NotReached(finding.signal);
    if (status === 407) throw new NotReached('proxy');
    if (status >= 500) throw new NotReached('server_error');
  };

  const attempt = async (
    target: NetworkTarget,
    address: string | undefined,
    task: (signal: AbortSignal) => Promise<unknown>,
  ): Promise<NetworkStep> => {
    const reading = address && deadline.run((signal) => readCertificate(address, signal)).catch(() => null);
    const startedAt = clock.monotonicNow();
    let problem: NetworkProblem | null = null;
    let outcome: NetworkStep['outcome'] = 'reached';
    try {
      await deadline.run(task);
    } catch (error) {
      problem = problemOf(error);
      outcome = error instanceof NotReached ? error.outcome : 'failed';
    }
    const durationMs = Math.round(elapsedMs(startedAt, clock.monotonicNow()));
    return { target, outcome, durationMs, problem, certificate: (await reading) || null };
  };

  const run = async (): Promise<NetworkDiagnostics> => {
    const steps: NetworkStep[] = [];
    const add = (step: NetworkStep) => {
      steps.push(step);
      deps.onProgress({ steps: [...steps] });
      return step.outcome === 'reached';
    };

    const backendUrl = deps.backendUrl();
    const isBackendReached = add(
      await attempt('backend', backendUrl, async (signal) =>
        requireAnswer(
          await fetch(new URL(BACKEND_CALL, backendUrl), {
            method: 'POST',
            headers: { 'content-type': 'application/json' },
            body: '{}',
            redirect: 'manual',
            signal,
          }),
        ),
      ),
    );

    let box: BoxGatewayDescriptor | null = null;
    const boxHeaders = () => {
      const bearer = box?.bearer ?? box?.token;
      return { ...box?.headers, ...(bearer && { authorization: `Bearer ${bearer}` }) };
    };
    const isGatewayReached = add(
      await attempt('gateway', undefined, async (signal) => {
        box = await deps.findBox().catch(() => {
          throw new NotReached('no_address', isBackendReached ? 'failed' : 'skipped');
        });
        const answer = await fetch(box.baseUrl + gatewayPaths.health, {
          headers: boxHeaders(),
          redirect: 'manual',
          signal,
        });
        if (answer.status === boxAsleepStatus) throw new NotReached('asleep', 'skipped');
        await requireAnswer(answer);
      }),
    );
    const requireBox = (): BoxGatewayDescriptor => {
      if (!box || !isGatewayReached) throw new NotReached(steps[1]?.problem ?? 'no_address', 'skipped');
      return box;
    };

    add(
      await attempt('event-stream', undefined, async (signal) => {
        const ended = new AbortController();
        try {
          const stream = await fetch(requireBox().baseUrl + gatewayPaths.events, {
            headers: boxHeaders(),
            redirect: 'manual',
            signal: AbortSignal.any([signal, ended.signal]),
          });
          if (!stream.ok || !stream.body) await requireAnswer(stream);
          if (!stream.ok || !stream.body) throw new NotReached('server_error');
          await awaitFirstEventFrame(stream.body.getReader(), { signal, stallMs: STALL_MS, clock });
        } finally {
          ended.abort();
        }
      }),
    );
    add(
      await attempt('remote-desktop', undefined, async (signal) => {
        const page = requireBox().vncProxy?.primaryUrl;
        if (!page) throw new NotReached('no_address', 'skipped');
        await probeWebSocketUpgrade(remoteDesktopSocketUrl(page), {
          signal,
          connectAgent: createConnectAgent(connect),
        });
      }),
    );
    return { steps };
  };

  let running: Promise<NetworkDiagnostics> | null = null;
  return () =>
    (running ??= run().finally(() => {
      running = null;
    }));
}

function problemOf(error: unknown): NetworkProblem {
  if (error instanceof NotReached) return error.problem;
  if (error instanceof DeadlineExceededError) return 'timed_out';
  if (error instanceof ConnectivityProbeError)
    return error.message === probeFailures.noFrame ? 'stream_silent' : 'stream_stalled';
  if (error instanceof Error && error.message === probeFailures.upgradeFailed) return 'upgrade_failed';
  const code = findErrorCodeToken(error);
  const finding = code && classifyReachability({ kind: 'error', error: code });
  return finding ? finding.signal : 'unreadable_error';
}
