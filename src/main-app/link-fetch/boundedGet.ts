import { type IncomingHttpHeaders, type IncomingMessage, request } from 'node:http';
import type { Socket } from 'node:net';
import type { Clock } from '../../foundation/clock.ts';
import { onAbort } from '../../foundation/timing/abort.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';

export class LinkPreviewTooLarge extends Error {
  override name = 'LinkPreviewTooLarge';
  constructor() {
    super('Link preview response is too large.');
  }
}

export interface GetOptions {
  maxBytes: number;
  accept: string;
  /** Keeps the start of a longer body, in place of refusing it. */
  truncateAtByteLimit?: boolean;
  userAgent: string;
}

export interface GetResult {
  statusCode: number;
  headers: IncomingHttpHeaders;
  /** Empty for a redirect. */
  body: Buffer;
}

/** One GET. Redirects are given back, not followed. */
export type Get = (url: URL, options: GetOptions) => Promise<GetResult>;

export const isRedirect = (statusCode: number): boolean => [301, 302, 303, 307, 308].includes(statusCode);

/** For the whole exchange, so that a server gains nothing by sending a byte now and then. */
const REQUEST_TIMEOUT_MS = 8000;

/**
 * Speaks HTTP over a connection of its own, and so knows no agent, proxy, cookie or token. The body is never
 * decompressed: the limit holds for what ends up in memory.
 */
export function boundedGet(
  to: { connect(): Socket; host: string; path: string; clock?: Clock | undefined },
  options: GetOptions,
): Promise<GetResult> {
  const { connect, host, path, clock } = to;
  const deadline = createDeadlinePolicy({
    name: 'link-preview.request',
    timeoutMs: REQUEST_TIMEOUT_MS,
    clock,
  });
  return deadline.run(async (signal) => {
    const socket = connect();
    const abort = onAbort(signal, () => socket.destroy(signal.reason));
    try {
      const response = await new Promise<IncomingMessage>((resolve, reject) => {
        const headers = {
          accept: options.accept,
          'accept-encoding': 'identity',
          connection: 'close',
          host,
          'user-agent': options.userAgent,
        };
        request({ createConnection: () => socket, path, headers }, resolve)
          .on('error', reject)
          .end();
      });
      const { statusCode = 0, headers } = response;
      const body = isRedirect(statusCode) ? Buffer.alloc(0) : await readBody(response, options);
      return { statusCode, headers, body };
    } finally {
      abort.dispose();
      socket.destroy();
    }
  });
}

async function readBody(response: IncomingMessage, { maxBytes, truncateAtByteLimit }: GetOptions) {
  if (!truncateAtByteLimit && Number(response.headers['content-length']) > maxBytes)
    throw new LinkPreviewTooLarge();
  const chunks: Buffer[] = [];
  let total = 0;
  for await (const chunk of response) {
    chunks.push(chunk);
    total += chunk.length;
    if (truncateAtByteLimit && total >= maxBytes) break;
    if (total > maxBytes) throw new LinkPreviewTooLarge();
  }
  return Buffer.concat(chunks, Math.min(total, maxBytes));
}
