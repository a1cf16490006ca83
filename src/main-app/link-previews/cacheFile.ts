import { createHash } from 'node:crypto';
import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { linkMetadata } from '../../contracts/host/linkMetadata.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { number } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcLiteral,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../foundation/validate/rpcValidator.ts';
import { cardImage } from './cardImage.ts';

// A file has two lines: the entry without its full picture, and that picture. A card needs only the first.

export const CACHE_VERSION = 8;

const cacheEntry = rpcObject({
  cacheVersion: rpcLiteral(CACHE_VERSION),
  settledAt: number,
  /** Null when the link has nothing to show. */
  metadata: rpcNullable(linkMetadata),
  cardImage: rpcOptional(cardImage),
});

export type CacheEntry = Checked<typeof cacheEntry>;

export const cacheRootOf = (cacheDir: string): string => join(cacheDir, 'link-previews');

/** Titles from an account's connectors are private, so each account has a folder of its own. */
export const cacheFileOf = (cacheDir: string, scope: AccountScope | undefined, url: URL): string =>
  join(cacheRootOf(cacheDir), scope ?? 'signed-out', createHash('sha256').update(url.href).digest('hex'));

export const isCacheFileName = (name: string): boolean => /^[0-9a-f]{64}$/.test(name);

export async function writeCacheFile(path: string, { metadata, ...entry }: CacheEntry): Promise<void> {
  const head = JSON.stringify({ ...entry, metadata: metadata && { ...metadata, imageDataUrl: null } });
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  // Two spellings of one link may write at once.
  await writeFileAtomic(path, `${head}\n${metadata?.imageDataUrl ?? ''}`, { mode: 0o600 });
}

/** Null for a file of another version, or a damaged one. */
export async function readCacheFile(
  path: string,
  isHeadEnough: (head: CacheEntry) => boolean,
): Promise<CacheEntry | null> {
  await using file = await open(path);
  const { line, rest } = await readFirstLine(file);
  const parsed = attemptSync((): unknown => JSON.parse(line));
  const head = cacheEntry.check(parsed.ok ? parsed.value : null, []);
  if (!head.ok) return null;
  const { metadata } = head.value;
  if (!metadata || isHeadEnough(head.value)) return head.value;
  const imageDataUrl = rest + (await file.readFile('utf8'));
  return { ...head.value, metadata: { ...metadata, imageDataUrl: imageDataUrl || null } };
}

async function readFirstLine(file: FileHandle): Promise<{ line: string; rest: string }> {
  const chunks: Buffer[] = [];
  for (;;) {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(64 * 1024));
    const chunk = buffer.subarray(0, bytesRead);
    chunks.push(chunk);
    if (bytesRead > 0 && !chunk.includes('\n')) continue;
    const [line = '', rest = ''] = Buffer.concat(chunks).toString('utf8').split('\n');
    return { line, rest };
  }
}
