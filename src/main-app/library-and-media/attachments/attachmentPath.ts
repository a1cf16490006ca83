import { fileURLToPath } from 'node:url';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';

/** Where the Bots keep the files of their conversations. */
export const AGENT_FILES_ROOT = '/agents';

const LONGEST_PATH = 4096;

/** The path of an attachment in its plain form; null for one that leads anywhere else. */
export function checkAttachmentPath(
  text: string,
  roots: readonly string[] = [AGENT_FILES_ROOT],
): string | null {
  const trimmed = text.trim();
  if (trimmed === '' || trimmed.length > LONGEST_PATH || /[\0\n\r]/.test(trimmed)) return null;
  const path = /^file:/i.test(trimmed) ? pathOfFileUrl(trimmed) : trimmed;
  if (!path?.startsWith('/') || path.includes('\\')) return null;
  const segments = path.slice(1).split('/');
  if (segments.length < 2 || segments.some((segment) => ['', '.', '..'].includes(segment))) return null;

  const rebuilt = `/${segments.join('/')}`;
  const root = roots.find((candidate) => rebuilt.startsWith(`${candidate}/`));
  if (root === undefined) return null;
  // Hidden files hold settings and keys, never what somebody has attached.
  const isHidden = rebuilt.slice(root.length).includes('/.');
  return isHidden || fileKindOf(rebuilt) === 'unknown' ? null : rebuilt;
}

function pathOfFileUrl(url: string): string | null {
  const path = attemptSync(() => fileURLToPath(url));
  return path.ok ? path.value : null;
}
