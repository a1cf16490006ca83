import { fileKindOf } from '../model/files/fileKinds.ts';

const STORED_NAME = /^[\da-f]{32,}\.\w+$/i;

const lastPartOf = (path: string) => path.split(/[\\/]/).at(-1) ?? '';

function kindWordOf(name: string): string {
  const kind = /\.svg$/i.test(name) ? 'image' : fileKindOf(name);
  return kind === 'image' || kind === 'video' || kind === 'audio' ? kind : 'file';
}

function sizeText(bytes: number | undefined): string | null {
  if (bytes === undefined || !(bytes >= 0)) return null;
  const [unit, size] = bytes < 1e6 ? ['kB', bytes / 1e3] : ['MB', bytes / 1e6];
  return `${size < 10 ? Math.max(0.1, Math.round(size * 10) / 10) : Math.round(size)} ${unit}`;
}

/** How the speech model, which reads no files, learns of one. */
export const VoiceCallAttachmentMention = {
  of(pathOrName: string, fileName?: string, byteSize?: number): string {
    const stored = lastPartOf(pathOrName);
    const kind = kindWordOf(fileName || stored);
    // A file that is stored under the digest of its content has no name to be said aloud.
    const name = fileName?.trim() || (STORED_NAME.test(stored) ? `an unnamed ${kind}` : stored);
    const size = sizeText(byteSize);
    return `[${kind}: ${name}${size === null ? '' : `, ${size}`}]`;
  },
};
