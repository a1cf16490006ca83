import type { TLSSocket } from 'node:tls';
import { WebSocket } from 'ws';
import type { PeerCertificate } from '../../../contracts/host/networkDiagnostics.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { ConnectAgent } from '../../../foundation/network/socketAgent.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';

/** Together with the stall after it, this ends before the deadline of the whole step, which can't name a cause. */
const FIRST_FRAME_MS = 4_000;
const LONGEST_ISSUER = 120;
const UNKNOWN_ISSUER = 'unknown';

export const probeFailures = {
  stalled: 'event-stream-stalled-after-open',
  closed: 'event-stream-closed-after-open',
  noFrame: 'Event stream returned no frame',
  upgradeFailed: 'WebSocket upgrade failed',
  canceled: 'WebSocket probe canceled',
} as const;

/** The event stream opened badly; the message is one of `probeFailures`. */
export class ConnectivityProbeError extends Error {
  override name = 'ConnectivityProbeError';
}

export function readPeerIssuer(
  socket: Partial<Pick<TLSSocket, 'getPeerCertificate' | 'authorizationError'>>,
): PeerCertificate {
  if (!socket.getPeerCertificate)
    return { authorizationError: 'peer-certificate-unavailable', issuer: UNKNOWN_ISSUER };
  const { authorizationError } = socket;
  // Without a certificate, Node gives an empty object.
  const { O, CN } = socket.getPeerCertificate().issuer ?? {};
  const names = [O, CN].map(cleanText).filter((name) => name !== '');
  return {
    issuer: cleanText(names.join(' / ')) || UNKNOWN_ISSUER,
    authorizationError: authorizationError ? String(authorizationError) : undefined,
  };
}

/** Whoever made the certificate chose its names, and may have given one several times. */
const cleanText = (name: string | string[] | undefined): string =>
  [name ?? '']
    .flat()
    .join(' ')
    .replace(/[\p{C}\s]+/gu, ' ')
    .trim()
    .slice(0, LONGEST_ISSUER);

/** Address of the socket that the page of a remote desktop opens. */
export function remoteDesktopSocketUrl(pageAddress: string): string {
  const page = new URL(pageAddress);
  const path = page.searchParams.get('path') || 'websockify';
  // Joined as texts, or a path with two slashes would name another host.
  const socket = new URL(`${page.origin}/${path.replace(/^\/+/, '')}`);
  socket.protocol = page.protocol === 'https:' ? 'wss:' : 'ws:';
  for (const name of ['network_token', 'port_token']) {
    const token = page.searchParams.get(name);
    if (token && !socket.searchParams.has(name)) socket.searchParams.set(name, token);
  }
  return socket.href;
}

/** Settles once a whole frame has arrived. Proxies that hold streams back often let their first bytes through. */
export async function awaitFirstEventFrame(
  reader: Pick<ReadableStreamDefaultReader<Uint8Array>, 'read'>,
  { signal, stallMs, clock }: { signal: AbortSignal; stallMs: number; clock: Clock },
): Promise<void> {
  const decoder = new TextDecoder();
  let text = '';
  let isOpen = false;
  let endsAtMs = clock.monotonicNow() + FIRST_FRAME_MS;
  const failure = (whenOpen: string) => new ConnectivityProbeError(isOpen ? whenOpen : probeFailures.noFrame);

  while (!/\n\n|\r\n\r\n|\r\r/.test(text)) {
    const leftMs = endsAtMs - clock.monotonicNow();
    if (leftMs <= 0) throw failure(probeFailures.stalled);
    const chunk = await createDeadlinePolicy({ name: 'event-stream-probe', timeoutMs: leftMs, clock })
      .run(() => reader.read(), signal)
      .catch((error: unknown) => {
        throw error instanceof DeadlineExceededError ? failure(probeFailures.stalled) : error;
      });
    if (chunk.done) throw failure(probeFailures.closed);
    if (chunk.value.length === 0) continue;
    if (!isOpen) endsAtMs = clock.monotonicNow() + stallMs;
    isOpen = true;
    text += decoder.decode(chunk.value, { stream: true });
  }
}

export function probeWebSocketUpgrade(
  url: string,
  { signal, connectAgent }: { signal: AbortSignal; connectAgent?: ConnectAgent },
): Promise<void> {
  if (signal.aborted) return Promise.reject(new Error(probeFailures.canceled));
  const settled = Promise.withResolvers<void>();
  const socket = new WebSocket(url, { agent: connectAgent?.(url) });
  const cancel = () => settled.reject(new Error(probeFailures.canceled));
  signal.addEventListener('abort', cancel);
  socket.on('open', settled.resolve);
  // Also catches the error that `terminate` causes on a socket that never opened.
  socket.on('error', () => settled.reject(new Error(probeFailures.upgradeFailed)));
  return settled.promise.finally(() => {
    signal.removeEventListener('abort', cancel);
    socket.terminate();
  });
}
