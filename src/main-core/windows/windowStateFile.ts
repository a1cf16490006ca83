import { readFileSync } from 'node:fs';
import type { Rect } from '../../desktop-runtime/contract/values.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { createDebouncePolicy } from '../../foundation/timing/debounce.ts';
import { rpcBoolean, rpcLiteral, rpcNumber, rpcObject } from '../../foundation/validate/rpcValidator.ts';

export interface SavedWindowState {
  version: 1;
  /** The page's bounds when the window was last neither maximized nor full screen. */
  normalBounds: Rect;
  isMaximized: boolean;
}

const savedState = rpcObject({
  version: rpcLiteral(1),
  normalBounds: rpcObject({ x: rpcNumber(), y: rpcNumber(), width: rpcNumber(), height: rpcNumber() }),
  isMaximized: rpcBoolean(),
});

export interface WindowStateFileParts {
  /** Null when there is no file. */
  readTextFile(): string | null;
  writeTextFile(text: string): void;
  reportFailure(leg: 'parse' | 'write', error: unknown): void;
  clock?: Clock;
}

/** One for all windows: the next start opens where the user last arranged one. */
export interface WindowStateFile {
  load(): SavedWindowState | null;
  note(state: SavedWindowState): void;
  flush(): void;
}

export function createWindowStateFile(parts: WindowStateFileParts): WindowStateFile {
  const { readTextFile, writeTextFile, reportFailure, clock = realClock } = parts;
  let unwritten: string | null = null;

  const flush = () => {
    const text = unwritten;
    unwritten = null;
    if (text === null) return;
    try {
      writeTextFile(text);
    } catch (error) {
      reportFailure('write', error);
    }
  };
  const flushLater = createDebouncePolicy({ name: 'tamb-window-state-write', delayMs: 300, clock }).wrap(
    flush,
  );

  return {
    load() {
      try {
        const text = readTextFile();
        if (text === null) return null;
        const checked = savedState.check(JSON.parse(text), []);
        if (checked.ok) return checked.value;
        throw new Error('schema validation failed');
      } catch (error) {
        reportFailure('parse', error);
        return null;
      }
    },
    note({ version, normalBounds: { x, y, width, height }, isMaximized }) {
      unwritten = JSON.stringify({ version, normalBounds: { x, y, width, height }, isMaximized }, null, 2);
      flushLater();
    },
    flush,
  };
}

export const openWindowStateFile = (path: string): WindowStateFile =>
  createWindowStateFile({
    readTextFile() {
      try {
        return readFileSync(path, 'utf8');
      } catch (error) {
        if (isMissingPathError(error)) return null;
        throw error;
      }
    },
    writeTextFile: (text) => writeFileAtomicSync(path, text),
    reportFailure: (leg, error) => reportDesktopEdgeFailure('window-state', leg, error),
  });
