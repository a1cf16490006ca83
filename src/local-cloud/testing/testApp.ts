import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { DescService } from '@bufbuild/protobuf';
import { type Client, createClient } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-node';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { authPaths, loginPagePath, type SessionTokens } from '../../contracts/host/backendWire.ts';
import { gatewayHeaders, gatewayPaths, type OrderedStamp } from '../../contracts/coordinator/gatewayWire.ts';
import { BoxMethods } from '../../proto/duzaziru/v1/box_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { botRow } from '../gateway/events.ts';
import type { LocalCloud } from '../startLocalCloud.ts';
import type { Entry } from '../world/transcript.ts';

export interface SeenEntry extends Entry {
  content?: string;
  streaming?: boolean;
  message?: {
    type: string;
    content?: string;
    approval?: { requestId: string; status: string };
    ask?: { requestId: string; status: string };
  };
}

export interface SeenEvent {
  channel: string;
  payload: {
    type?: string;
    entry?: SeenEntry;
    agent?: ReturnType<typeof botRow>;
    ordered: OrderedStamp;
  };
}

export interface TailReply {
  entries: SeenEntry[];
  nextBeforeSeq?: number;
  precedingTimestampMs?: number;
  ordered: OrderedStamp;
}

/** Lets the scripted Bots type a hundred times faster. */
export const hastyClock: Clock = {
  ...realClock,
  schedule: (delayMs, run, options) => realClock.schedule(delayMs / 100, run, options),
};

export const postJson = (url: string, body: unknown, headers: Record<string, string> = {}) =>
  fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });

/** A login as an app begins it: the address for the browser, and what the app asks the backend with. */
export function beginLogin({ website }: LocalCloud['addresses']) {
  const verifier = randomBytes(32).toString('base64url');
  const uuid = randomUUID();
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const query = new URLSearchParams({ challenge, uuid, mode: 'login', redirectTarget: 'orvo-bot-desktop' });
  return { url: `${website}${loginPagePath}?${query}`, poll: { uuid, verifier } };
}

/** An app that has signed in and found its box. */
export async function openTestApp(
  cloud: LocalCloud,
  options: { httpVersion?: '1.1' | '2'; email?: string } = {},
) {
  const { addresses, control } = cloud;
  const login = beginLogin(addresses);
  await control.approveLogin({ url: login.url, ...(options.email && { email: options.email }) });
  const polled = await postJson(`${addresses.backend}${authPaths.poll}`, login.poll);
  const tokens = (await polled.json()) as SessionTokens;

  const client = <Family extends DescService>(
    service: string,
    family: Family,
    accessToken = tokens.accessToken,
  ): Client<Family> =>
    createClient(
      serviceOf(`duzaziru.v1.${service}`, family) as unknown as Family,
      createConnectTransport({
        baseUrl: addresses.backend,
        httpVersion: options.httpVersion ?? '1.1',
        interceptors: [
          (next) => (request) => {
            request.header.set('authorization', `Bearer ${accessToken}`);
            return next(request);
          },
        ],
      }),
    );
  const ensureBox = (request: { wake?: boolean; supportsAsleepBox?: boolean } = {}) =>
    client('OrvoBotService', BoxMethods).ensureTambBox(request);

  const box = await ensureBox();
  const headers = {
    authorization: `Bearer ${box.gatewayToken}`,
    [gatewayHeaders.portToken]: box.gatewayPortToken,
  };
  const post = (name: string, args: object = {}) =>
    postJson(`${box.gatewayUrl}${gatewayPaths.commands}/${name}`, args, headers);

  return {
    tokens,
    client,
    ensureBox,
    post,
    async command<Result>(name: string, args: object = {}): Promise<Result> {
      const answer = await post(name, args);
      const body: unknown = await answer.json();
      if (!answer.ok) throw new Error(`${answer.status} ${JSON.stringify(body)}`);
      return body as Result;
    },
    openEvents: () => openEvents(`${box.gatewayUrl}${gatewayPaths.events}`, headers),
  };
}

export type TestApp = Awaited<ReturnType<typeof openTestApp>>;

/** The event stream as an app reads it: by blocks, however they were cut on the way. */
export async function openEvents(url: string, headers: Record<string, string>) {
  const closing = new AbortController();
  const answer = await fetch(url, { headers, signal: closing.signal });
  if (!answer.ok || !answer.body) throw new Error(`The event stream answered ${answer.status}.`);
  const chunks: Uint8Array[] = [];
  const seen: SeenEvent[] = [];
  async function* read(body: AsyncIterable<Uint8Array>) {
    const decoder = new TextDecoder();
    let text = '';
    for await (const chunk of body) {
      chunks.push(chunk);
      text += decoder.decode(chunk, { stream: true });
      const blocks = text.split('\n\n');
      text = blocks.pop() ?? '';
      for (const block of blocks) if (block.startsWith('data:')) yield block.slice(5);
    }
  }
  // `values` takes the body at once. A body that nobody has taken ends when the response is garbage-collected.
  const blocks = read(answer.body.values());
  return {
    /** Everything read so far. */
    seen,
    chunks,
    malformed: [] as string[],
    /** Reads on until an event fits. */
    async until(fits: (event: SeenEvent) => unknown): Promise<SeenEvent> {
      for (;;) {
        const { value, done } = await blocks.next();
        if (done) throw new Error('The event stream ended.');
        try {
          const event = JSON.parse(value) as SeenEvent;
          seen.push(event);
          if (fits(event)) return event;
        } catch (error) {
          if (!(error instanceof SyntaxError)) throw error;
          this.malformed.push(value);
        }
      }
    },
    async toEnd(): Promise<void> {
      while (!(await blocks.next()).done);
    },
    close: () => closing.abort(),
  };
}
