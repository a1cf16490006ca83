export type FileKind =
  | 'image'
  | 'video'
  | 'audio'
  | 'pdf'
  | 'markdown'
  | 'table'
  | 'json'
  | 'document'
  | 'archive'
  | 'text'
  | 'unknown';

/** By the ending of a file's name: what it holds, and its media type. */
const kinds: Readonly<Record<Exclude<FileKind, 'unknown'>, Readonly<Record<string, string>>>> = {
  image: {
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    avif: 'image/avif',
    bmp: 'image/bmp',
    ico: 'image/x-icon',
    heic: 'image/heic',
    heif: 'image/heif',
    tif: 'image/tiff',
    tiff: 'image/tiff',
  },
  video: {
    mp4: 'video/mp4',
    m4v: 'video/mp4',
    mov: 'video/quicktime',
    webm: 'video/webm',
    mkv: 'video/x-matroska',
    avi: 'video/x-msvideo',
    mpg: 'video/mpeg',
    mpeg: 'video/mpeg',
    ogv: 'video/ogg',
    '3gp': 'video/3gpp',
  },
  audio: {
    mp3: 'audio/mpeg',
    m4a: 'audio/mp4',
    aac: 'audio/aac',
    wav: 'audio/wav',
    ogg: 'audio/ogg',
    oga: 'audio/ogg',
    opus: 'audio/ogg',
    flac: 'audio/flac',
    weba: 'audio/webm',
  },
  pdf: { pdf: 'application/pdf' },
  markdown: { md: 'text/markdown', markdown: 'text/markdown' },
  table: {
    csv: 'text/csv',
    tsv: 'text/tab-separated-values',
    xls: 'application/vnd.ms-excel',
    xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    ods: 'application/vnd.oasis.opendocument.spreadsheet',
  },
  json: { json: 'application/json', geojson: 'application/geo+json', ipynb: 'application/x-ipynb+json' },
  document: {
    doc: 'application/msword',
    docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    odt: 'application/vnd.oasis.opendocument.text',
    rtf: 'application/rtf',
    ppt: 'application/vnd.ms-powerpoint',
    pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  },
  archive: {
    zip: 'application/zip',
    gz: 'application/gzip',
    tgz: 'application/gzip',
    tar: 'application/x-tar',
    bz2: 'application/x-bzip2',
    xz: 'application/x-xz',
    '7z': 'application/x-7z-compressed',
    rar: 'application/vnd.rar',
  },
  text: {
    txt: 'text/plain',
    log: 'text/plain',
    html: 'text/html',
    htm: 'text/html',
    css: 'text/css',
    js: 'text/javascript',
    mjs: 'text/javascript',
    ts: 'text/plain',
    tsx: 'text/plain',
    jsx: 'text/plain',
    py: 'text/plain',
    rb: 'text/plain',
    go: 'text/plain',
    rs: 'text/plain',
    java: 'text/plain',
    c: 'text/plain',
    h: 'text/plain',
    cpp: 'text/plain',
    sh: 'text/plain',
    sql: 'text/plain',
    xml: 'application/xml',
    // An SVG counts as code and is never drawn: even a small one can keep the page busy for good.
    svg: 'image/svg+xml',
    yaml: 'application/yaml',
    yml: 'application/yaml',
    toml: 'application/toml',
    ini: 'text/plain',
  },
};

const byEnding = new Map(
  Object.entries(kinds).flatMap(([kind, types]) =>
    Object.entries(types).map(([ending, type]) => [ending, { kind: kind as FileKind, type }] as const),
  ),
);

const entryOf = (nameOrPath: string) =>
  byEnding.get(/\.([^./\\]+)$/.exec(nameOrPath)?.[1]?.toLowerCase() ?? '');

export const fileKindOf = (nameOrPath: string): FileKind => entryOf(nameOrPath)?.kind ?? 'unknown';

/** For a file that comes with its media type. Null when that doesn't tell the kind. */
export function fileKindOfMime(mediaType: string): Exclude<FileKind, 'unknown'> | null {
  const type = mediaType.split(';', 1)[0]!.trim().toLowerCase();
  // SVGs count as code, as they do by name.
  if (type === 'image/svg+xml') return 'text';
  const [, family] = /^(image|video|audio)\//.exec(type) ?? [];
  if (family) return family as 'image' | 'video' | 'audio';
  if (type.endsWith('+json')) return 'json';
  const known = [...byEnding.values()].find((entry) => entry.type === type)?.kind;
  if (known && known !== 'text' && known !== 'unknown') return known;
  return type.startsWith('text/') ? 'text' : null;
}

/** Goes by the file's own name when the given one doesn't tell the kind. */
export function kindOfNamedFile(givenName: string, path: string): FileKind {
  const kind = fileKindOf(givenName);
  return kind === 'unknown' ? fileKindOf(path) : kind;
}

/** Null where the name doesn't tell. */
export const mediaTypeOf = (nameOrPath: string): string | null => entryOf(nameOrPath)?.type ?? null;
