import { extname } from 'node:path';
import { plainFileName } from '../../../foundation/model/files/plainFileName.ts';

function lastSegmentOf(path: string): string | null {
  const name = plainFileName(path.split(/[/\\]/).at(-1) ?? '');
  return ['', '.', '..'].includes(name) || name.includes('\0') ? null : name;
}

/** The name offered when saving. A suggestion can neither lead elsewhere nor pass a file off as another kind. */
export function downloadFileName(sourcePath: string, suggestedName = ''): string {
  const base = lastSegmentOf(sourcePath) ?? 'download';
  const suggested = lastSegmentOf(suggestedName.trim());
  if (!suggested) return base;
  const [own, other] = [extname(base).toLowerCase(), extname(suggested).toLowerCase()];
  return own === other || (own === '.bin' && other === '') ? suggested : base;
}
