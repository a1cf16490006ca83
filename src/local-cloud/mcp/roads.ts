import { randomUUID } from 'node:crypto';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import type { McpHttpHandler, Transport } from '@modelcontextprotocol/server';
import { lazy } from '../../foundation/lazy.ts';
import type { CallHandler } from '../serving/desk.ts';
import {
  answerJson,
  bearerOf,
  readText,
  readRecord,
  type Request as Call,
  type Response as Answer,
} from '../serving/loopback.ts';
import type { Accounts } from '../world/accounts.ts';
import { credentialsOf } from './credentials.ts';

/** `locked` asks for the token of a sign-in. */
export type Road = 'open' | 'locked' | 'events';

export const pathOf = (road: Road) => `/mcp/${road}`;

/** Each connector has an address of its own, though one server answers at all of them. */
export const addressOfRoad = (road: Road, { backendUrl, name }: { backendUrl: string; name: string }) =>
  `${backendUrl}${pathOf(road)}?connector=${encodeURIComponent(name)}`;

export const isLocked = (url: string): boolean => URL.parse(url)?.pathname === pathOf('locked');

/** The sample server, over HTTP and over an event stream. */
export function sampleServerPaths(accounts: Accounts): Record<string, CallHandler> {
  const sample = lazy(async () => {
    const [{ createMcpHandler }, { createSampleServer }] = await Promise.all([
      import('@modelcontextprotocol/server'),
      import('./sampleServer.ts'),
    ]);
    return { handler: createMcpHandler(createSampleServer), createSampleServer };
  });
  const sessions = new Map<string, Transport>();
  const isIssued = (token: string) =>
    token !== '' &&
    accounts.all().some((account) => credentialsOf(account).all.some((held) => held.token === token));

  const serve: CallHandler = async (request, response, note) => {
    note();
    await answerWith((await sample()).handler, request, response);
  };
  return {
    [pathOf('open')]: serve,
    [pathOf('locked')](request, response, note) {
      if (isIssued(bearerOf(request.headers.authorization))) return serve(request, response, note);
      note();
      answerJson(response, 401, { error: 'invalid_token' }, { 'www-authenticate': 'Bearer' });
    },
    async [pathOf('events')](request, response, note) {
      note();
      const session = new URL(request.url ?? '/', 'http://backend').searchParams.get('session');
      if (session !== null) return takeMessage(sessions.get(session), request, response);
      const { createSampleServer } = await sample();
      await openEventStream(sessions, response, (transport) => createSampleServer().connect(transport));
    },
  };
}

async function answerWith(handler: McpHttpHandler, call: Call, answer: Answer): Promise<void> {
  const { method = 'GET', headers, url } = call;
  const reply = await handler.fetch(
    new Request(`http://${headers.host}${url}`, {
      method,
      headers: Object.entries(headers).filter(
        (header): header is [string, string] => typeof header[1] === 'string',
      ),
      ...(method === 'POST' && { body: await readText(call) }),
    }),
  );
  answer.writeHead(reply.status, Object.fromEntries(reply.headers));
  if (reply.body) await pipeline(Readable.fromWeb(reply.body as ReadableStream), answer);
  else answer.end();
}

/** The older way: answers arrive on a stream that stays open, and questions are posted beside it. */
async function openEventStream(
  sessions: Map<string, Transport>,
  response: Answer,
  connect: (transport: Transport) => Promise<void>,
): Promise<void> {
  const id = randomUUID();
  const send = (event: string, data: string) => response.write(`event: ${event}\ndata: ${data}\n\n`);
  const transport: Transport = {
    async start() {
      response.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
      send('endpoint', `${pathOf('events')}?session=${id}`);
    },
    send: async (message) => void send('message', JSON.stringify(message)),
    close: async () => void response.end(),
  };
  sessions.set(id, transport);
  response.once('close', () => {
    sessions.delete(id);
    transport.onclose?.();
  });
  await connect(transport);
}

async function takeMessage(session: Transport | undefined, request: Call, response: Answer): Promise<void> {
  const message = await readRecord(request);
  response.writeHead(session ? 202 : 404).end();
  session?.onmessage?.(message as never);
}
