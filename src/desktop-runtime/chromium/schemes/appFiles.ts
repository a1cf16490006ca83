import { createReadStream } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { Readable } from 'node:stream';

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** Null for a file that isn't there, so that a missing document counts as a failed load. */
export type AnswerFile = (path: string) => Promise<Response | null>;

/** Serves the built pages. */
export function createAppFiles(folder: string): AnswerFile {
  return async (urlPath) => {
    const [path = ''] = urlPath.split(/[?#]/);
    const file = join(folder, normalize(decodePath(path)));
    try {
      const { size } = await stat(file);
      const headers = {
        'content-type': types[extname(file)] ?? 'application/octet-stream',
        'content-length': String(size),
      };
      const isSmall = size <= LARGEST_AT_ONCE;
      const body = isSmall ? await readFile(file) : (Readable.toWeb(createReadStream(file)) as never);
      return new Response(body, { headers });
    } catch {
      return null;
    }
  };
}

/** Fetches the pages from a development server, which builds each file when it is asked for. */
export function createServerFiles(server: URL): AnswerFile {
  return async (urlPath) => {
    // Two slashes would name another host.
    const response = await fetch(new URL(urlPath.replace(/^\/+/, '/'), server)).catch(() => null);
    if (!response?.ok) return null;
    const headers = { 'content-type': response.headers.get('content-type') ?? 'application/octet-stream' };
    return new Response(await response.arrayBuffer(), { headers });
  };
}

const LARGEST_AT_ONCE = 4 * 1024 * 1024;

/** An address that can't be decoded names no file. */
function decodePath(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return '';
  }
}
