import type { Blobs } from './blobs.ts';

/** The backend's object store, or the user's box. */
export type FilePlace = 'store' | 'box';

export interface FileRecord {
  name: string;
  digest: string;
  sizeBytes: number;
  places: FilePlace[];
}

export interface CloudFile extends FileRecord {
  /** Stops at the end of the file. */
  read(offset: number, length: number): Buffer;
}

/** Files that the user and their Bots have sent each other. */
export interface Files {
  /** Gives the path by which a message names the file. */
  put(file: { agentId: string; name: string; bytes: Uint8Array; place?: FilePlace }): string;
  /** Puts a file where a program of the box would. */
  putInBox(path: string, bytes: Uint8Array): void;
  find(path: string, place?: FilePlace): CloudFile | undefined;
  /** The object store exists once a first file goes there. */
  hasStore(): boolean;
}

export const openFiles = (records: Record<string, FileRecord>, blobs: Blobs): Files => ({
  put({ agentId, name, bytes, place = 'store' }) {
    const digest = blobs.put(bytes);
    const extension = /\.([a-z0-9]{1,16})$/.exec(name.toLowerCase())?.[1] ?? 'bin';
    const path = `/agents/${agentId}/attachments/${digest}.${extension}`;
    const places = [...new Set([...(records[path]?.places ?? []), place])];
    records[path] = { name, digest, sizeBytes: bytes.length, places };
    return path;
  },
  putInBox(path, bytes) {
    const name = path.slice(path.lastIndexOf('/') + 1);
    records[path] = { name, digest: blobs.put(bytes), sizeBytes: bytes.length, places: ['box'] };
  },
  hasStore: () => Object.values(records).some(({ places }) => places.includes('store')),
  find(path, place) {
    const record = Object.hasOwn(records, path) ? records[path] : undefined;
    if (!record || (place && !record.places.includes(place))) return undefined;
    const { digest, sizeBytes } = record;
    return {
      ...record,
      read: (offset, length) => blobs.read(digest, offset, Math.max(0, Math.min(length, sizeBytes - offset))),
    };
  },
});
