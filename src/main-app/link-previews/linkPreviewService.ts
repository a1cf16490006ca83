import type { LinkMetadata } from '../../contracts/host/linkMetadata.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createKeyedTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { FetchResource } from '../link-fetch/followRedirects.ts';
import type { ImageWork } from './cardImage.ts';
import { createPreviewCache } from './previewCache.ts';
import { pruneLinkPreviewCache } from './pruneCache.ts';
import { type LinkRequest, readLink } from './readLink.ts';
import { createTitleResolver, type TitleSources } from './titleResolver.ts';

export interface LinkPreviewDeps extends TitleSources {
  fetchResource: FetchResource;
  log?: (line: string) => void;
  imageWork?: ImageWork;
  scrub?: typeof pruneLinkPreviewCache;
  clock?: Clock;
}

const SCRUB_EVERY_MS = DAY_MS;

/** Equal requests share a read. Others for the same link take turns, so the later finds what the earlier cached. */
export function createLinkPreviewService(deps: LinkPreviewDeps) {
  const { fetchResource, log, imageWork, scrub = pruneLinkPreviewCache, clock = realClock } = deps;
  const cache = createPreviewCache(clock, imageWork);
  const reader = { fetchResource, resolveTitle: createTitleResolver(deps, clock), cache, clock, log };
  const pending = new Map<string, Promise<LinkMetadata | null>>();
  const turns = createKeyedTaskQueue();
  const scrubbedAtMs = new Map<string, number>();

  const scrubWhenDue = async (cacheDir: string) => {
    if (clock.now() - (scrubbedAtMs.get(cacheDir) ?? -Infinity) < SCRUB_EVERY_MS) return;
    scrubbedAtMs.set(cacheDir, clock.now());
    const [error] = (await scrub(cacheDir, clock.now())).errors;
    if (error) reportDesktopEdgeFailure('link-preview', 'prune', error);
  };

  function fetchLinkMetadata(request: LinkRequest): Promise<LinkMetadata | null> {
    const { cacheDir, accountScope, url, image = 'source', beforeHover = false } = request;
    const linkKey = [cacheDir, accountScope, url].join('\n');
    const keyOf = (mode: string, isEarly: boolean) => [linkKey, mode, isEarly].join('\n');
    const requestKey = keyOf(image, beforeHover);
    const shared = pending.get(requestKey);
    if (shared) return shared;

    void scrubWhenDue(cacheDir);
    const isStillBeforeHover = () =>
      !pending.has(keyOf('card', false)) && !pending.has(keyOf('source', false));
    const read = turns
      .run(linkKey, () => readLink(reader, request, isStillBeforeHover))
      .finally(() => pending.delete(requestKey));
    pending.set(requestKey, read);
    return read;
  }

  return { fetchLinkMetadata };
}
