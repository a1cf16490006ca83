import type { AttachmentMedia } from '../../../contracts/host/attachments.ts';
import type { ImageRendition } from '../../../contracts/host/imageRendition.ts';
import { isSvgDataUrl } from '../../../foundation/images/imageType.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import { type MediaAccess, noteMediaFailure, perAccess } from '../mediaAccess.ts';
import { probeImageSize } from './probeSize.ts';
import { createResolutionCache, type ResolutionCache } from './resolutionCache.ts';

export interface ReadyMedia {
  status: 'ready';
  kind: AttachmentMedia['kind'];
  src: string;
  /** Size of the original, turned upright. */
  width: number | null;
  height: number | null;
  scale?: number;
}

/** `unavailable`: the host couldn't be asked, or refused. */
export type ResolvedMedia = ReadyMedia | { status: 'missing' } | { status: 'unavailable' };

/** Never an address on the web: loading it unasked would tell a stranger whatever a Bot wrote into it. */
const isLoadable = (source: string) =>
  /^(?:data:image\/|blob:|tamb-media:)/i.test(source) && !isSvgDataUrl(source);

function mediaAt(src: string): AttachmentMedia {
  const kind = fileKindOf(src.split(/[?#]/, 1)[0] ?? '');
  return { kind: kind === 'video' || kind === 'audio' ? kind : 'image', src };
}

export async function resolveMediaSource(
  source: string,
  askHost: (source: string) => Promise<AttachmentMedia | null>,
): Promise<ResolvedMedia> {
  if (source === '') return { status: 'missing' };
  let media: AttachmentMedia | null;
  try {
    media = isLoadable(source) ? mediaAt(source) : await askHost(source);
  } catch (error) {
    noteMediaFailure(error);
    return { status: 'unavailable' };
  }
  if (!media) return { status: 'missing' };
  const { kind, src, width = null, height = null, scale } = media;
  const unsized = { status: 'ready', kind, src, width: null, height: null } as const;
  if (kind === 'audio') return unsized;
  if (kind === 'video') return { ...unsized, width, height };
  if (width === null || height === null) return { ...unsized, ...(await probeImageSize(src)) };
  return { ...unsized, width, height, ...(scale !== undefined && { scale }) };
}

const INACTIVE_BYTE_BUDGET = 24 * 1024 * 1024;

export interface MediaResolver extends ResolutionCache<ResolvedMedia> {
  retryCounts: Cell<ReadonlyMap<string, number>>;
  /** Addresses that failed to load, and have had their second chance. */
  retried: Set<string>;
}

/** The tile that was resolved last for each source. */
export const readyTilesOf = perAccess(() => createCell<ReadonlyMap<string, ImageRendition>>(new Map()));

const resolversOf = perAccess(() => new Map<ImageRendition, MediaResolver>());

export function mediaResolverFor(access: MediaAccess, rendition: ImageRendition = 'preview'): MediaResolver {
  const resolvers = resolversOf(access);
  const resolver = resolvers.get(rendition) ?? createResolver(access, rendition);
  resolvers.set(rendition, resolver);
  return resolver;
}

const createResolver = (access: MediaAccess, rendition: ImageRendition): MediaResolver => ({
  ...createResolutionCache(
    (key) => resolveMediaSource(key, (source) => access.resolveMedia({ source, rendition })),
    {
      shouldCache: ({ status }) => status === 'ready',
      retention: {
        inactiveByteBudget: INACTIVE_BYTE_BUDGET,
        sizeOf: (media) => (media.status === 'ready' ? media.src.length : 0),
      },
      onSettled(source, media) {
        if (isReadyImage(media) && rendition.startsWith('tile-'))
          readyTilesOf(access).update((tiles) => new Map(tiles).set(source, rendition));
      },
    },
  ),
  retryCounts: createCell<ReadonlyMap<string, number>>(new Map()),
  retried: new Set(),
});

export const isReadyImage = (
  media: ResolvedMedia | null | undefined,
): media is ReadyMedia & { kind: 'image' } => media?.status === 'ready' && media.kind === 'image';

/** Has every view of the source ask the host anew. */
export function resolveAgain(
  access: MediaAccess,
  source: string,
  rendition: ImageRendition,
  staleSrc?: string,
): void {
  const resolver = mediaResolverFor(access, rendition);
  const cached = resolver.peek(source);
  if (cached?.status === 'ready' && cached.src === staleSrc) {
    resolver.forget(source, cached);
    readyTilesOf(access).update((tiles) => {
      const rest = new Map(tiles);
      return rest.get(source) === rendition && rest.delete(source) ? rest : tiles;
    });
  }
  resolver.retryCounts.update((counts) => new Map(counts).set(source, (counts.get(source) ?? 0) + 1));
}

export interface MediaRetry {
  source: string;
  failedSrc: string;
  rendition?: ImageRendition;
}

/** An address from the host may have gone stale, and gets one retry. Data would only fail again. */
export function retryMedia(
  access: MediaAccess,
  { source, failedSrc, rendition = 'preview' }: MediaRetry,
): boolean {
  const { retried } = mediaResolverFor(access, rendition);
  if (/^(data|blob):/.test(failedSrc) || retried.has(failedSrc)) return false;
  retried.add(failedSrc);
  resolveAgain(access, source, rendition, failedSrc);
  return true;
}
