import { basename } from 'node:path';
import { errorLogTag } from '../errors/errorText.ts';
import type { DurableFileOwner } from './durableFile.ts';

export type DurableFileEvent = 'damaged' | 'unsupported-version' | 'write-failed' | 'discarded';

export interface TambDurableFileOwner extends DurableFileOwner {
  /** For the file's user to call: the file itself throws. */
  onWriteFailed(path: string, failure: unknown): void;
}

/** Logs and reports each distinct event of its files once. Lines name files, not the folders they lie in. */
export function createTambDurableFileOwner({
  log,
  report,
}: {
  log: (line: string) => void;
  report?: (event: DurableFileEvent, causeTag: string) => void;
}): TambDurableFileOwner {
  const told = new Set<string>();
  const tell = (path: string, event: DurableFileEvent, causeTag: string, line: string) => {
    const key = JSON.stringify([path, event, causeTag]);
    if (told.has(key)) return;
    told.add(key);
    log(`durable file ${line}`);
    report?.(event, causeTag);
  };

  return {
    onDamage({ path, cause, copyPath }) {
      const tag = errorLogTag(cause);
      const copy = copyPath === null ? 'none' : basename(copyPath);
      tell(path, 'damaged', tag, `damaged path=${basename(path)} cause=${tag} copy=${copy}`);
    },
    onUnsupportedVersion({ path, version }) {
      const line = `unsupported path=${basename(path)} version=${version}`;
      tell(path, 'unsupported-version', 'unsupported-version', line);
    },
    onWriteFailed(path, failure) {
      const tag = errorLogTag(failure);
      tell(path, 'write-failed', tag, `write failed path=${basename(path)} cause=${tag}`);
    },
    onDiscard({ path, copyPath }) {
      const line = `discarded path=${basename(path)} copy=${basename(copyPath)}`;
      tell(path, 'discarded', 'discarded', line);
    },
  };
}
