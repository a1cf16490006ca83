import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo, Server } from 'node:net';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

export type Request = IncomingMessage;
export type Response = ServerResponse;
export type Handler = (request: Request, response: Response) => void;

/** Listens for this computer only, on the port it had the last time if that is free. */
export async function listenOnLoopback(server: Server, ports: { port?: number }): Promise<string> {
  const listen = async (port: number) => {
    server.listen(port, '127.0.0.1');
    await once(server, 'listening');
  };
  try {
    await listen(ports.port ?? 0);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    await listen(0);
  }
  const { port } = server.address() as AddressInfo;
  ports.port ??= port;
  return `http://127.0.0.1:${port}`;
}

const LONGEST_BODY = 64 * 1024 * 1024;

export async function readBytes(request: Request): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length > LONGEST_BODY) throw new Error('The request is too long.');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

export const readText = async (request: Request): Promise<string> =>
  (await readBytes(request)).toString('utf8');

/** An absent body counts as an empty record, and so does anything else that isn't one. */
export async function readRecord(request: Request): Promise<Record<string, unknown>> {
  try {
    const value: unknown = JSON.parse((await readText(request)) || '{}');
    return isUnknownRecord(value) ? value : {};
  } catch (error) {
    if (error instanceof SyntaxError) return {};
    throw error;
  }
}

export function answerJson(
  response: Response,
  status: number,
  body: unknown,
  headers: Record<string, string> = {},
): void {
  const text = JSON.stringify(body ?? null);
  response.writeHead(status, { 'content-type': 'application/json', ...headers });
  response.end(text);
}

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

export const bearerOf = (authorization: string | null | undefined): string =>
  authorization?.match(/^Bearer (.+)$/)?.[1] ?? '';
