import { fileURLToPath } from 'node:url';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { agentStoreNames } from '../../../../foundation/model/bots/agentStores.ts';
import { AGENT_FILES_ROOT } from '../attachmentPath.ts';

export interface ReadTarget {
  /** The path in its plain form. */
  key: string;
  agentDir: string;
}

/** The plain form of a path in the store or the box. Null for one that climbs, or is none. */
export function parseRemotePath(text: string): string | null {
  const converted = attemptSync(() => (/^file:/i.test(text) ? fileURLToPath(text) : text));
  if (!converted.ok || !converted.value.startsWith('/') || converted.value.includes('\0')) return null;
  const segments = converted.value.slice(1).split('/');
  return segments.some((segment) => ['', '.', '..'].includes(segment)) ? null : converted.value;
}

/** A file where the store itself keeps it, named by its content. */
export interface StoreObjectPath {
  agentDir: string;
  bucket: string;
  hex: string;
  ext: string;
  /** The same for all ways to write it. */
  canonical: string;
}

const STORE_ROOTS = ['user', 'automation'].map((owner) => `${agentStoreNames.root}/${owner}/`);
const OBJECT = /^agents\/([\w-][\w.-]{0,127})\/([\da-z][\da-z-]{0,62})\/([\da-f]{32,128})\.([\da-z]{1,16})$/i;

export function parseStoreObjectPath(text: string): StoreObjectPath | null {
  const path = parseRemotePath(text);
  const root = STORE_ROOTS.find((candidate) => path?.startsWith(candidate));
  const [, agentDir, bucket, hex, ext] =
    OBJECT.exec(root === undefined ? '' : path!.slice(root.length)) ?? [];
  if (!agentDir || !bucket || !hex || !ext) return null;
  const file = { agentDir, bucket: bucket.toLowerCase(), hex: hex.toLowerCase(), ext: ext.toLowerCase() };
  return { ...file, canonical: `${root}agents/${agentDir}/${file.bucket}/${file.hex}.${file.ext}` };
}

/** Null for a path that the store can't know. */
export function parseAgentAttachmentPath(text: string): ReadTarget | null {
  const key = parseRemotePath(text);
  if (!key?.startsWith(`${AGENT_FILES_ROOT}/`)) return null;
  const [agentDir, below] = key.slice(AGENT_FILES_ROOT.length + 1).split('/');
  return agentDir && below ? { key, agentDir } : null;
}
