import { fileURLToPath } from 'node:url';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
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

/** Null for a path of which the store can know nothing. */
export function parseAgentAttachmentPath(text: string): ReadTarget | null {
  const key = parseRemotePath(text);
  if (!key?.startsWith(`${AGENT_FILES_ROOT}/`)) return null;
  const [agentDir, below] = key.slice(AGENT_FILES_ROOT.length + 1).split('/');
  return agentDir && below ? { key, agentDir } : null;
}
