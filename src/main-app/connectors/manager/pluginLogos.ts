import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Clock } from '../../../foundation/clock.ts';
import { writeFileAtomic, writeTempTargetOf } from '../../../foundation/durable/atomicWrite.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import { DAY_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { FetchResource } from '../../link-fetch/followRedirects.ts';
import { fetchPreviewImageDataUrl, MOST_ICON_BYTES } from '../../link-previews/previewImage.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';

const MOST_LOGOS = 400;
const FRESH_MS = 7 * DAY_MS;
/** How long a site that gave no logo is left alone. Each page would ask it again. */
const MISS_MS = 10 * MINUTE_MS;
/** The same for one that wasn't reached, perhaps because this computer was offline. */
const UNREACHED_MS = MINUTE_MS / 2;

/** Logos as data addresses, so that the page never tells a site which connectors the user looks at. */
export function createPluginLogos(deps: {
  folder: string;
  fetchResource: FetchResource;
  clock: Clock;
}): (url: string) => Promise<string | null> {
  const { folder, clock } = deps;
  const loading = new Map<string, Promise<string | null>>();
  /** By the logo's file. */
  const leftAloneUntilMs = new Map<string, number>();

  const load = async (url: string, file: string) => {
    const kept = await readKept(file);
    if (kept && clock.now() - kept.atMs < FRESH_MS) return kept.dataUrl;
    if (clock.monotonicNow() < (leftAloneUntilMs.get(file) ?? -Infinity)) return kept?.dataUrl ?? null;
    const image = await fetchPreviewImageDataUrl(url, deps.fetchResource, MOST_ICON_BYTES);
    // An old logo is better than none.
    if (image.kind === 'miss') {
      const waitMs = image.reason === 'network' ? UNREACHED_MS : MISS_MS;
      leftAloneUntilMs.set(file, clock.monotonicNow() + waitMs);
      return kept?.dataUrl ?? null;
    }
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await writeFileAtomic(file, image.dataUrl, { mode: 0o600 });
      await pruneLogoCache(folder);
    } catch (error) {
      reportMcpFailure('plugin-logo', error);
    }
    return image.dataUrl;
  };

  return (url) => {
    const file = join(folder, createHash('sha256').update(url).digest('hex'));
    const shared = loading.get(file) ?? load(url, file).finally(() => loading.delete(file));
    loading.set(file, shared);
    return shared;
  };
}

async function readKept(file: string): Promise<{ dataUrl: string; atMs: number } | null> {
  try {
    const [dataUrl, { mtimeMs }] = await Promise.all([readFile(file, 'utf8'), stat(file)]);
    return dataUrl.startsWith('data:image/') ? { dataUrl, atMs: mtimeMs } : null;
  } catch (error) {
    if (!isMissingPathError(error)) reportMcpFailure('plugin-logo', error);
    return null;
  }
}

/** Drops the oldest logos, and with them what unfinished writes have left. */
async function pruneLogoCache(folder: string): Promise<void> {
  const names = await readdir(folder);
  if (new Set(names.map((name) => writeTempTargetOf(name) ?? name)).size <= MOST_LOGOS) return;
  const dated = await Promise.all(
    names.map(async (name) => {
      const path = join(folder, name);
      return { path, atMs: (await stat(path).catch(() => null))?.mtimeMs ?? 0 };
    }),
  );
  const oldest = dated.sort((a, b) => a.atMs - b.atMs).slice(0, names.length - MOST_LOGOS);
  await Promise.all(oldest.map(({ path }) => rm(path, { force: true })));
}
