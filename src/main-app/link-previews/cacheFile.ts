import { createHash } from 'node:crypto';
import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { type LinkMetadata, linkMetadata } from '../../contracts/host/linkMetadata.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { isSvgDataUrl } from '../../foundation/images/imageType.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { number } from '../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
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
/** The same format, but this version still let drawings in. */
const DRAWINGS_VERSION = 7;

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

const upgraded = (head: unknown) =>
  isUnknownRecord(head) && head.cacheVersion === DRAWINGS_VERSION
    ? { ...head, cacheVersion: CACHE_VERSION }
    : head;

/** Null for a file of an unknown version, or a damaged one. */
export async function readCacheFile(
  path: string,
  isHeadEnough: (head: CacheEntry) => boolean,
): Promise<CacheEntry | null> {
  await using file = await open(path);
  const { line, rest } = await readFirstLine(file);
  const parsed = attemptSync((): unknown => JSON.parse(line));
  const head = cacheEntry.check(parsed.ok ? upgraded(parsed.value) : null, []);
  if (!head.ok) return null;
  const metadata = head.value.metadata && withoutDrawings(head.value.metadata);
  const entry = { ...head.value, metadata };
  if (!metadata || isHeadEnough(entry)) return entry;
  const imageDataUrl = rest + (await file.readFile('utf8'));
  return { ...entry, metadata: withoutDrawings({ ...metadata, imageDataUrl }) };
}

function withoutDrawings({ siteIconDataUrl, ...metadata }: LinkMetadata): LinkMetadata {
  const drawable = (address: string | null | undefined) =>
    address && !isSvgDataUrl(address) ? address : null;
  const siteIcon = drawable(siteIconDataUrl);
  return {
    ...metadata,
    imageDataUrl: drawable(metadata.imageDataUrl),
    faviconDataUrl: drawable(metadata.faviconDataUrl),
    ...(siteIcon && { siteIconDataUrl: siteIcon }),
  };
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
