import { closeSync, constants, openSync, readFileSync, rmSync } from 'node:fs';
import { type Clock, realClock } from '../clock.ts';
import { isMissingPathError } from '../errors/errorCause.ts';
import { writeFileAtomicSync } from './atomicWrite.ts';
import { keepDamagedCopy } from './damagedCopies.ts';
import { removeLeftovers } from './leftovers.ts';
import { requireNoLinks, resolveNoFollowPath } from './noFollowPath.ts';

export interface DurableFileDamage {
  path: string;
  cause: unknown;
  /** Null when the bytes couldn't be read or kept; the file then stays protected. */
  copyPath: string | null;
}

/** `unsupported-version`: written by a build that knows a newer form. */
export type ParsedDurableFile<T> =
  { kind: 'ok'; value: T } | { kind: 'unsupported-version'; version: number };

export type DurableReadResult<T> =
  ParsedDurableFile<T> | { kind: 'absent' } | { kind: 'damaged'; damage: DurableFileDamage };

export interface DurableFileOwner {
  onDamage(damage: DurableFileDamage): void;
  onUnsupportedVersion(file: { path: string; version: number }): void;
  onDiscard(file: { path: string; copyPath: string }): void;
}

export interface DurableFileOptions<T> {
  /** Throws on whatever it can't accept. */
  parse(text: string): ParsedDurableFile<T>;
  owner: DurableFileOwner;
  mode?: number;
  /** A folder below which the file must lie, with no link on the way. */
  noFollow?: string;
  clock?: Pick<Clock, 'now'>;
}

export interface DurableFile<T> {
  read(): DurableReadResult<T>;
  write(text: string): void;
  remove(): void;
  /** Accepts the loss of a damaged file whose bytes were kept, so that it can be written again. */
  discard(): void;
}

export type DurableFileState = 'unread' | DurableReadResult<unknown>['kind'];

/** Guards a file that nobody has read, or whose content would be lost. */
export class DurableFileRefusedError extends Error {
  readonly path: string;
  readonly operation: 'write' | 'remove' | 'discard';
  readonly state: DurableFileState;

  constructor(path: string, operation: DurableFileRefusedError['operation'], state: DurableFileState) {
    super(`Refused to ${operation} ${path} while it is ${state}`);
    this.name = 'DurableFileRefusedError';
    this.path = path;
    this.operation = operation;
    this.state = state;
  }
}

export function openDurableFileSync<T>(path: string, options: DurableFileOptions<T>): DurableFile<T> {
  const { parse, owner, mode = 0o600, noFollow, clock = realClock } = options;
  let last: DurableReadResult<T> | null = null;
  let isDiscarded = false;

  const damaged = (cause: unknown, copyPath: string | null) =>
    ({ kind: 'damaged', damage: { path, cause, copyPath } }) as const;

  const readOnce = () => {
    let bytes: Buffer;
    try {
      bytes = readBytes(path, noFollow);
    } catch (cause) {
      return isMissingPathError(cause) ? ({ kind: 'absent' } as const) : damaged(cause, null);
    }
    try {
      return parse(decodeStrictly(bytes));
    } catch (cause) {
      return { kind: 'unparsed', cause, bytes } as const;
    }
  };

  const readTwiceIfNeeded = (): DurableReadResult<T> => {
    const first = readOnce();
    // Another program may have been half-way through writing, so the file is read once more.
    const settled = first.kind === 'unparsed' ? readOnce() : first;
    if (settled.kind !== 'unparsed') return settled;
    const copyPath = keepDamagedCopy(path, settled.bytes, { madeAt: clock.now(), mode, noFollow });
    return damaged(settled.cause, copyPath);
  };

  const tellOwner = (result: DurableReadResult<T>) => {
    if (result.kind === 'damaged') owner.onDamage(result.damage);
    if (result.kind === 'unsupported-version') owner.onUnsupportedVersion({ path, version: result.version });
  };

  const requireWritable = (operation: 'write' | 'remove') => {
    if (last?.kind !== 'ok' && last?.kind !== 'absent' && !isDiscarded)
      throw new DurableFileRefusedError(path, operation, last?.kind ?? 'unread');
  };

  return {
    read() {
      const result = readTwiceIfNeeded();
      // Beside a damaged file, an unfinished write may be all that is left of it.
      if (!last && result.kind !== 'damaged') removeLeftovers(path, clock.now());
      const isNews = result.kind !== last?.kind;
      last = result;
      isDiscarded = false;
      if (isNews) tellOwner(result);
      return result;
    },
    write(text) {
      requireWritable('write');
      writeFileAtomicSync(path, text, { mode, noFollow });
    },
    remove() {
      requireWritable('remove');
      if (noFollow !== undefined) requireNoLinks(resolveNoFollowPath(path, noFollow));
      rmSync(path, { force: true });
    },
    discard() {
      const copyPath = last?.kind === 'damaged' ? last.damage.copyPath : null;
      if (copyPath === null) throw new DurableFileRefusedError(path, 'discard', last?.kind ?? 'unread');
      owner.onDiscard({ path, copyPath });
      isDiscarded = true;
    },
  };
}

function readBytes(path: string, noFollow: string | undefined): Buffer {
  if (noFollow === undefined) return readFileSync(path);
  requireNoLinks(resolveNoFollowPath(path, noFollow));
  // Not every system can refuse a link at the file itself.
  const file = openSync(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    return readFileSync(file);
  } finally {
    closeSync(file);
  }
}

/** Replacing what isn't text would let the next write destroy it unnoticed. */
const decodeStrictly = (bytes: Uint8Array) => new TextDecoder('utf-8', { fatal: true }).decode(bytes);
