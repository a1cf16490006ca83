import { mkdirSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { Clock, Handle } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { type Blobs, openBlobs } from './blobs.ts';

/** Plain data that the parts of the cloud change in place, and that a later start finds again. */
export interface SavedState {
  /** The data kept under a name; made on first use. */
  keep<T extends object>(name: string, initial: () => T): T;
  blobs: Blobs;
  /** Call after a change. Many changes make one write. */
  saveSoon(): void;
  save(): void;
}

const SAVE_DELAY_MS = 1000;

/** Without a folder, the state ends with the process. */
export function openSavedState(options: { folder?: string | undefined; clock: Clock }): SavedState {
  const file = options.folder === undefined ? undefined : join(options.folder, 'world.json');
  let savedText = file === undefined ? '{}' : readOrStartAfresh(file);
  const shelves = JSON.parse(savedText) as Record<string, object>;
  let pending: Handle | undefined;

  const save = () => {
    pending?.dispose();
    pending = undefined;
    if (file === undefined || options.folder === undefined) return;
    const text = JSON.stringify(shelves);
    // A cloud that nobody used must not save its older world over another cloud's.
    if (text === savedText) return;
    mkdirSync(options.folder, { recursive: true, mode: 0o700 });
    writeFileAtomicSync(file, text, { mode: 0o600 });
    savedText = text;
  };

  return {
    keep: <T extends object>(name: string, initial: () => T) => (shelves[name] ??= initial()) as T,
    blobs: openBlobs(options.folder),
    saveSoon() {
      pending ??= options.clock.schedule(SAVE_DELAY_MS, save);
    },
    save,
  };
}

function readOrStartAfresh(file: string): string {
  try {
    const text = readFileSync(file, 'utf8');
    JSON.parse(text);
    return text;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return '{}';
    if (!(error instanceof SyntaxError)) throw error;
    renameSync(file, `${file}.unreadable`);
    return '{}';
  }
}
