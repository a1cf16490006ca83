import { createHash, createHmac, randomBytes } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson, readBytes, type Request, type Response } from '../serving/loopback.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import type { CloudFile } from '../world/files.ts';

const SIGNED_FOR_MS = 15 * 60_000;

export interface SignedAddress {
  url: string;
  expiresAtMs: bigint;
}

export interface Upload {
  account: CloudAccount;
  agentId: string;
  name: string;
  sizeBytes: number;
  partSizeBytes: number;
  expiresAtMs: number;
  /** What has arrived, by part number. A file that comes in one piece is part 1. */
  parts: Map<number, Buffer>;
  /** Set once the upload is complete. */
  alias?: string;
}

/** Takes and gives files at signed addresses, on a listener of its own. It knows nothing of sign-ins. */
export interface ObjectStore {
  /** By token. They end with the process. */
  uploads: Map<string, Upload>;
  signRead(account: CloudAccount, path: string): SignedAddress;
  /** The address has the path `/parts/NUMBER`, which is the name for a fault that breaks this part. */
  signPart(token: string, partNumber: number, checksum?: Uint8Array): SignedAddress;
  serve: CallHandler;
}

export const partCountOf = ({ sizeBytes, partSizeBytes }: Upload): number =>
  Math.ceil(sizeBytes / partSizeBytes);

export const partSizeOf = ({ sizeBytes, partSizeBytes }: Upload, partNumber: number): number =>
  Math.min(partSizeBytes, sizeBytes - (partNumber - 1) * partSizeBytes);

export function createObjectStore(deps: {
  accounts: Accounts;
  clock: Clock;
  url: () => string;
}): ObjectStore {
  const { accounts, clock } = deps;
  const uploads = new Map<string, Upload>();
  const key = randomBytes(32);
  const signatureOf = (url: URL) =>
    createHmac('sha256', key).update(`${url.pathname}?${url.searchParams}`).digest('base64url');

  const sign = (path: string, query: Record<string, string>): SignedAddress => {
    const expiresAtMs = clock.now() + SIGNED_FOR_MS;
    const url = new URL(
      `${path}?${new URLSearchParams({ ...query, expires: `${expiresAtMs}` })}`,
      deps.url(),
    );
    url.searchParams.set('signature', signatureOf(url));
    return { url: url.href, expiresAtMs: BigInt(Math.floor(expiresAtMs)) };
  };
  const isSigned = (url: URL) => {
    const signature = url.searchParams.get('signature');
    url.searchParams.delete('signature');
    return signature === signatureOf(url) && clock.now() < Number(url.searchParams.get('expires'));
  };

  const takePart = (partNumber: number, query: URLSearchParams, bytes: Buffer, response: Response) => {
    const upload = uploads.get(query.get('upload') ?? '');
    if (!upload) return refuse(response, 404, 'There is no such upload.');
    if (bytes.length !== partSizeOf(upload, partNumber)) return refuse(response, 400, 'The size is wrong.');
    const checksum = query.get('checksum');
    if (checksum && checksum !== createHash('sha256').update(bytes).digest('hex'))
      return refuse(response, 400, 'The checksum is wrong.');
    upload.parts.set(partNumber, bytes);
    response.end();
  };

  return {
    uploads,
    signRead: ({ identity }, path) => sign('/object', { account: identity.authId, path }),
    signPart: (upload, partNumber, checksum = new Uint8Array()) =>
      sign(`/parts/${partNumber}`, { upload, checksum: Buffer.from(checksum).toString('hex') }),
    async serve(request, response, note) {
      const bytes = await readBytes(request);
      note();
      const url = new URL(request.url ?? '/', deps.url());
      const query = url.searchParams;
      if (request.headers.authorization)
        return refuse(response, 400, 'Signed addresses take no authorization header.');
      if (!isSigned(url)) return refuse(response, 403, 'The signature is wrong or has expired.');
      const partNumber = /^\/parts\/(\d+)$/.exec(url.pathname)?.[1];
      if (request.method !== (partNumber ? 'PUT' : 'GET')) return refuse(response, 405, 'Wrong method.');
      if (partNumber && request.headers['content-length'] === undefined)
        return refuse(response, 411, 'The content-length header is missing.');
      if (partNumber) return takePart(Number(partNumber), query, bytes, response);
      const file = accounts
        .ofAuthId(query.get('account') ?? '')
        ?.files.find(query.get('path') ?? '', 'store');
      return file ? giveFile(file, request, response) : refuse(response, 404, 'There is no such object.');
    },
  };
}

const refuse = (response: Response, status: number, error: string) => answerJson(response, status, { error });

function giveFile({ sizeBytes, digest, read }: CloudFile, request: Request, response: Response): void {
  const [range, first, last] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? [];
  const start = first ? Number(first) : last ? Math.max(0, sizeBytes - Number(last)) : 0;
  if (range && start >= sizeBytes) return void response.writeHead(416).end();
  const bytes = read(start, first && last ? Number(last) - start + 1 : sizeBytes);
  response.writeHead(range ? 206 : 200, {
    etag: digest,
    'content-type': 'application/octet-stream',
    'content-length': bytes.length,
    ...(range && { 'content-range': `bytes ${start}-${start + bytes.length - 1}/${sizeBytes}` }),
  });
  response.end(bytes);
}
