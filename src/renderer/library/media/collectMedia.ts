import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { type Visualization, visualizationOf } from '../../../card-formats/visualization.ts';
import type { PageReference } from '../../../contracts/host/pages.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { plainFileName } from '../../../foundation/model/files/plainFileName.ts';
import { parseCanvasWebLink } from '../../../foundation/model/links/canvasLinks.ts';
import { parseDocumentLink } from '../../../foundation/model/links/documentLinks.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { launchIn } from '../../chat/cloud-agents/launches.ts';
import { entryTimestampOf, roleClassOf } from '../../chat/rows/entryTraits.ts';
import type { CloudAgentLaunch } from '../../client/cloud-agents/codingAgentRows.ts';
import { isOnTheWeb } from '../../media/attachment.ts';
import { collectGalleryMedia } from '../../media/gallery.ts';

export type LibraryMediaItem = { id: string; timestampMs: number | null } & (
  | {
      kind: 'image' | 'video' | 'file';
      source: string;
      name: string;
      /** Set for a picture that only stands for canvases and links to them. */
      pageCanvasIds?: readonly string[];
    }
  | { kind: 'link'; url: string }
);

export interface LibraryVisual {
  key: string;
  entryId: string;
  title: string;
  timestampMs: number | null;
  visualization: Visualization;
}

/** What a conversation brings to the library, newest first. */
export interface LibraryContents {
  items: readonly LibraryMediaItem[];
  pageRefs: readonly PageReference[];
  /** The coding runs whose apps may be published. */
  launches: readonly CloudAgentLaunch[];
  visuals: readonly LibraryVisual[];
}

export interface EntryAttachment {
  source: string;
  name: string;
  /** Where the file lies in the box. */
  sourcePath?: string;
}

const nameAt = (source: string): string => {
  const name = source.split(/[?#]/, 1)[0]!.split('/').findLast(Boolean) ?? source;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
};
const nameOf = (given: unknown, source: string): string =>
  plainFileName((typeof given === 'string' && given.trim()) || nameAt(source));

const imagesOf = (images: unknown): EntryAttachment[] =>
  (Array.isArray(images) ? images.filter(isUnknownRecord) : []).flatMap(({ url, alt }) =>
    typeof url === 'string' && url !== '' ? [{ source: url, name: nameOf(alt, url) }] : [],
  );

function entryFileAttachments(entry: TranscriptEntry): EntryAttachment[] {
  switch (entry.kind) {
    case 'user-attachment':
      return [{ source: entry.file_path, name: nameOf(entry.file_name, entry.file_path) }];
    case 'message':
      return imagesOf('images' in entry ? entry.images : undefined);
    case 'send-message': {
      const { type, url, file_name: name, source_path: sourcePath, images } = entry.message;
      if (type === 'text') return imagesOf(images);
      const isFile = type === 'attachment' && typeof url === 'string' && /^(?!data:|blob:)./i.test(url);
      if (!isFile || isOnTheWeb(url)) return [];
      return [
        { source: url, name: nameOf(name, url), ...(typeof sourcePath === 'string' && { sourcePath }) },
      ];
    }
    default:
      return [];
  }
}

const pageRefAt = (url: string): PageReference | null => {
  const canvas = parseCanvasWebLink(url)?.locator;
  if (canvas) return { kind: 'canvas', storeId: canvas.storeId, canvasId: canvas.canvasId };
  const document = parseDocumentLink(url);
  return document && { kind: 'document', ...document };
};

/** The page that a link leads to, if it is one of the user's. */
export const pageRefOf = (item: LibraryMediaItem): PageReference | null =>
  item.kind === 'link' ? pageRefAt(item.url) : null;

const LINKED_PICTURE =
  /\[!\[[^\]\n]{0,500}\]\(([^)\s[]{1,2000})(?:\s[^)\n]{0,500})?\)\]\(([^)\s[]{1,2000})(?:\s[^)\n]{0,500})?\)/g;

/** The canvases to which the pictures in a message lead, by picture. */
function pagePicturesIn(entry: TranscriptEntry): ReadonlyMap<string, readonly string[]> {
  const said = entry.kind === 'send-message' ? entry.message.content : 'content' in entry && entry.content;
  const pictures = new Map<string, readonly string[]>();
  for (const [, source = '', href = ''] of typeof said === 'string' ? said.matchAll(LINKED_PICTURE) : []) {
    const canvas = parseCanvasWebLink(href)?.locator;
    if (canvas) pictures.set(source, [...(pictures.get(source) ?? []), canvas.canvasId]);
  }
  return pictures;
}

interface EntryContents {
  /** An item is listed only once for each `key`. */
  media: readonly { key: string; item: LibraryMediaItem }[];
  pageRefs: readonly PageReference[];
  launch: CloudAgentLaunch | null;
  visual: LibraryVisual | null;
}

const NOTHING: EntryContents = { media: [], pageRefs: [], launch: null, visual: null };

const isUnfinished = (entry: TranscriptEntry) =>
  (entry.kind === 'send-message' && entry.streaming === true) ||
  (entry.kind === 'message' && entry.isStreaming === true);

function readEntry(entry: TranscriptEntry): EntryContents {
  if (isUnfinished(entry)) return NOTHING;
  const timestampMs = entryTimestampOf(entry);
  const { images, links } = collectGalleryMedia([entry]);
  const pageRefs = links.flatMap(({ url }) => pageRefAt(url) ?? []);
  const launch = launchIn(entry);
  if (roleClassOf(entry) !== 'assistant')
    return pageRefs.length > 0 || launch ? { ...NOTHING, pageRefs, launch } : NOTHING;

  const media: { key: string; item: LibraryMediaItem }[] = [];
  const add = (
    key: string,
    item: Omit<Extract<LibraryMediaItem, { source: string }>, 'id' | 'timestampMs'>,
  ) => media.push({ key, item: { id: `${entry.id}:${key}`, timestampMs, ...item } });
  const attachments = entryFileAttachments(entry);
  const pagePictures = pagePicturesIn(entry);
  const shown = new Set<string>();
  const addVisual = (source: string, name: string) => {
    if (shown.has(source)) return;
    shown.add(source);
    const pageCanvasIds = pagePictures.get(source);
    add(`visual:${source}`, {
      kind: fileKindOf(nameAt(source)) === 'video' ? 'video' : 'image',
      source,
      name,
      ...(pageCanvasIds && { pageCanvasIds }),
    });
  };
  for (const { source, name } of images) addVisual(source, nameOf(name, source));
  for (const { source, name, sourcePath } of attachments) {
    const kind = fileKindOf(nameAt(source));
    if (kind === 'image' || kind === 'video') addVisual(source, name);
    else if (!shown.has(source)) add(`file:${sourcePath ?? source}`, { kind: 'file', source, name });
  }
  const url = links[0]?.url;
  if (url !== undefined)
    media.push({
      key: `link:${url}`,
      item: { id: `${entry.id}:link:${url}`, timestampMs, kind: 'link', url },
    });

  const visualization = entry.kind === 'send-message' ? visualizationOf(entry) : null;
  const visual = visualization && {
    key: `visual:${entry.id}`,
    entryId: entry.id,
    title: visualization.title,
    timestampMs,
    visualization,
  };
  if (media.length + pageRefs.length === 0 && !launch && !visual) return NOTHING;
  return { media, pageRefs, launch, visual };
}

const read = new WeakMap<TranscriptEntry, EntryContents>();

function contentsOf(entry: TranscriptEntry): EntryContents {
  const known = read.get(entry) ?? readEntry(entry);
  read.set(entry, known);
  return known;
}

/** Pictures and links are listed where they first appeared, files where they appeared last. */
function mediaOf(parts: readonly EntryContents[]): LibraryMediaItem[] {
  const byKey = new Map<string, LibraryMediaItem>();
  for (const { key, item } of parts.flatMap(({ media }) => media)) {
    const known = byKey.get(key);
    if (item.kind === 'file') byKey.delete(key);
    else if (known) {
      // The picture was also posted on its own.
      if ('pageCanvasIds' in known && !('pageCanvasIds' in item)) {
        const { pageCanvasIds: _, ...picture } = known;
        byKey.set(key, picture);
      }
      continue;
    }
    byKey.set(key, item);
  }
  return [...byKey.values()].reverse();
}

export const collectLibraryMedia = (entries: readonly TranscriptEntry[]): LibraryMediaItem[] =>
  mediaOf(entries.map(contentsOf));

/** Gives the same object for as long as a conversation brings nothing new, such as while a Bot writes. */
export function createLibraryCollector() {
  let last: { parts: readonly EntryContents[]; contents: LibraryContents } | null = null;
  return (entries: readonly TranscriptEntry[]): LibraryContents => {
    const parts = entries.map(contentsOf).filter((part) => part !== NOTHING);
    const known = last;
    if (known?.parts.length === parts.length && parts.every((part, index) => part === known.parts[index]))
      return known.contents;
    const contents = {
      items: mediaOf(parts),
      pageRefs: parts.flatMap(({ pageRefs }) => pageRefs).reverse(),
      launches: parts.flatMap(({ launch }) => launch ?? []).reverse(),
      visuals: parts.flatMap(({ visual }) => visual ?? []).reverse(),
    };
    last = { parts, contents };
    return contents;
  };
}
