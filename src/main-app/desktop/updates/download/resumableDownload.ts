import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { type FileHandle, open, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { type Clock, elapsedMs, realClock } from '../../../../foundation/clock.ts';
import { findSystemErrno } from '../../../../foundation/errors/errorCause.ts';
import { createRetryPolicy } from '../../../../foundation/timing/retry.ts';
import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import { UpdateHttpStatusError } from './updateFeed.ts';

export interface UpdateDownload {
  url: string;
  /** SHA-256 in hexadecimal digits. */
  sha256?: string | undefined;
  destination: string;
  /** What has been downloaded so far. It stays after an interruption, and the next attempt goes on from there. */
  partial: string;
  signal: AbortSignal;
  clock?: Clock;
  /** The total is null until it is known. */
  onProgress?(receivedBytes: number, totalBytes: number | null): void;
  fetch?: typeof globalThis.fetch;
  platform?: string;
  largestBytes?: number;
}

/** The downloaded file isn't the one that was announced. */
export class UpdateIntegrityError extends TambDomainError {
  override name = 'UpdateIntegrityError';
}

/** How often in a row it may fail without a single new byte. */
const ATTEMPTS_WITHOUT_PROGRESS = 5;
const PLACE_WINDOW_MS = 10_000;
/** Several times the app's size. A server that never ends would fill the disk. */
const LARGEST_UPDATE_BYTES = 1024 ** 3;
/** What Windows says while a virus scanner still reads the file. */
const FILE_IN_USE = ['EACCES', 'EBUSY', 'EPERM'];

/** Where an earlier attempt stopped, and the mark by which the server knows that the file is still the same. */
interface ResumePoint {
  offset: number;
  validator: string;
}

type Attempt =
  | { ended: 'complete'; expectedBytes: number | null }
  | { ended: 'interrupted'; hadResponse: boolean; error: unknown };

/** Answers the digest of the file, which appears at its destination whole and checked or not at all. */
export async function downloadUpdateFile(download: UpdateDownload): Promise<string> {
  const { url, partial, signal, clock = realClock } = download;
  const retry = createRetryPolicy({
    name: 'tamb-update-download',
    maxAttempts: ATTEMPTS_WITHOUT_PROGRESS,
    initialDelayMs: 1000,
    maxDelayMs: 60_000,
    clock,
  });
  const record = await readRecord(partial);
  if (record && record.url !== url) await forgetPartial(partial);
  let resume = await findResumePoint(download);
  let attemptsWithoutProgress = 0;
  let hadResponse = false;
  for (;;) {
    const attempt = await runAttempt(download, resume);
    if (attempt.ended === 'complete') {
      const digest = await verifyDownloadedUpdate(download, attempt.expectedBytes);
      await placeDownloadedUpdate(download);
      return digest;
    }
    hadResponse ||= attempt.hadResponse;
    const next = await findResumePoint(download);
    attemptsWithoutProgress = (next?.offset ?? 0) > (resume?.offset ?? 0) ? 0 : attemptsWithoutProgress + 1;
    if (!hadResponse || attemptsWithoutProgress > ATTEMPTS_WITHOUT_PROGRESS) throw attempt.error;
    await retry.schedule(Math.max(attemptsWithoutProgress, 1), signal).elapsed;
    resume = next;
  }
}

async function runAttempt(download: UpdateDownload, resume: ResumePoint | null): Promise<Attempt> {
  const { url, partial, signal, fetch = globalThis.fetch } = download;
  let response: Response;
  try {
    response = await fetch(url, {
      signal,
      headers: {
        // If the server compressed the file, its bytes couldn't be counted.
        'accept-encoding': 'identity',
        ...(resume && { range: `bytes=${resume.offset}-`, 'if-range': resume.validator }),
      },
    });
  } catch (error) {
    if (signal.aborted) throw error;
    return { ended: 'interrupted', hadResponse: false, error };
  }
  const { status, headers, body } = response;
  const refuse = async (why: string): Promise<never> => {
    await body?.cancel().catch(() => {});
    const message = `Update download failed: ${why} for ${url}`;
    throw response.ok ? new UpdateIntegrityError(message) : new UpdateHttpStatusError(status, message);
  };
  if (url.startsWith('https:') && response.url && !response.url.startsWith('https:'))
    return refuse('unprotected redirect');

  if (status === 206) {
    const [, start, total] = /^bytes (\d+)-\d+\/(\d+)$/.exec(headers.get('content-range') ?? '') ?? [];
    if (!resume || Number(start) !== resume.offset) {
      await forgetPartial(partial);
      return refuse('unexpected Content-Range');
    }
    if (!body) return refuse('empty response');
    return receive(download, { body, offset: resume.offset, total: Number(total) });
  }
  if (!response.ok) {
    if (status === 416) await forgetPartial(partial);
    return refuse(`HTTP ${status}`);
  }
  if (!body) return refuse('empty response');
  const length = headers.get('content-length') ?? '';
  // The old bytes go first: under the new validator, they would pass for the beginning of the new file.
  await forgetPartial(partial);
  const validator = validatorOf(headers);
  if (validator) await writeFile(recordOf(partial), `${url}\n${validator}`);
  return receive(download, { body, offset: 0, total: /^\d+$/.test(length) ? Number(length) : null });
}

async function receive(
  { url, partial, signal, onProgress, largestBytes = LARGEST_UPDATE_BYTES }: UpdateDownload,
  { body, offset, total }: { body: ReadableStream<Uint8Array>; offset: number; total: number | null },
): Promise<Attempt> {
  const reader = body.getReader();
  let file: FileHandle | null = null;
  try {
    file = await open(partial, offset > 0 ? 'a' : 'w');
    let received = offset;
    for (;;) {
      let chunk: ReadableStreamReadResult<Uint8Array>;
      try {
        chunk = await reader.read();
      } catch (error) {
        if (signal.aborted) throw error;
        return { ended: 'interrupted', hadResponse: true, error };
      }
      if (chunk.done) break;
      if (received + chunk.value.byteLength > largestBytes) {
        await forgetPartial(partial);
        throw new UpdateIntegrityError(`Update download failed: more than ${largestBytes} bytes for ${url}`);
      }
      await file.appendFile(chunk.value);
      received += chunk.value.byteLength;
      onProgress?.(received, total);
    }
    await file.sync();
    return { ended: 'complete', expectedBytes: offset > 0 ? total : null };
  } catch (error) {
    // What could only be kept in part must not go on filling the disk.
    if (isOneOf(['ENOSPC', 'EDQUOT'], findSystemErrno(error))) await forgetPartial(partial).catch(() => {});
    throw error;
  } finally {
    await file?.close().catch(() => {});
    void reader.cancel().catch(() => {});
  }
}

async function verifyDownloadedUpdate(
  { partial, sha256 }: UpdateDownload,
  expectedBytes: number | null,
): Promise<string> {
  const { digest, bytes } = await digestOfFile(partial);
  const refuse = async (why: string) => {
    await forgetPartial(partial);
    throw new UpdateIntegrityError(`Update download failed integrity check: expected ${why}`);
  };
  if (expectedBytes !== null && bytes !== expectedBytes) await refuse(`${expectedBytes} bytes, got ${bytes}`);
  if (sha256 !== undefined && digest !== sha256.toLowerCase())
    await refuse(`sha256 ${sha256}, got ${digest}`);
  return digest;
}

async function placeDownloadedUpdate({
  partial,
  destination,
  signal,
  clock = realClock,
  platform = process.platform,
}: UpdateDownload): Promise<void> {
  const startedAt = clock.monotonicNow();
  const isWorthAnotherTry = (error: unknown) =>
    platform === 'win32' &&
    isOneOf(FILE_IN_USE, findSystemErrno(error)) &&
    elapsedMs(startedAt, clock.monotonicNow()) < PLACE_WINDOW_MS;
  await createRetryPolicy({
    name: 'tamb-update-place',
    mode: 'until-signal',
    initialDelayMs: 10,
    maxDelayMs: 100,
    shouldRetry: isWorthAnotherTry,
    clock,
  }).runWithRetry(() => rename(partial, destination), signal);
  await rm(recordOf(partial), { force: true });
}

export async function digestOfFile(path: string): Promise<{ digest: string; bytes: number }> {
  const hash = createHash('sha256');
  let bytes = 0;
  for await (const chunk of createReadStream(path) as AsyncIterable<Buffer>) {
    hash.update(chunk);
    bytes += chunk.length;
  }
  return { digest: hash.digest('hex'), bytes };
}

/** A weak tag names files that mean the same, though their bytes may differ. */
function validatorOf(headers: Headers): string | null {
  const tag = headers.get('etag');
  return tag && !tag.startsWith('W/') ? tag : headers.get('last-modified');
}

const recordOf = (partial: string) => `${partial}.validator`;

async function readRecord(partial: string): Promise<{ url: string; validator: string } | null> {
  const text = await readFile(recordOf(partial), 'utf8').catch(() => '');
  const [url, validator] = text.split('\n');
  return url && validator ? { url, validator } : null;
}

async function findResumePoint({ partial }: UpdateDownload): Promise<ResumePoint | null> {
  const [record, file] = await Promise.all([readRecord(partial), stat(partial).catch(() => null)]);
  return record && file?.size ? { offset: file.size, validator: record.validator } : null;
}

async function forgetPartial(partial: string): Promise<void> {
  await rm(partial, { force: true });
  await rm(recordOf(partial), { force: true });
}
