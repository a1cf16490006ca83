import { readFileSync, renameSync, rmSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { keepDamagedCopy, listDamagedCopies } from '../../foundation/durable/damagedCopies.ts';
import { reportDesktopDurableFileLine } from '../../foundation/durable/fileWarnings.ts';
import type { TambDurableFileOwner } from '../../foundation/durable/fileOwner.ts';
import { isMissingPathError } from '../../foundation/errors/errorCause.ts';
import { TambSettingsUnreadableError } from './unreadableSettings.ts';
import { defaultSettings, formatSettings, parseSettings, type SettingsRecord } from './settingsRecord.ts';

export interface SettingsFile {
  /**
   * Reads the file anew. While it is missing or can't be read, returns the defaults with the changes held in memory.
   */
  read(): SettingsRecord;
  isUnreadable(): boolean;
  /** Null from `change` means that there is nothing to write. */
  update(change: (settings: SettingsRecord) => SettingsRecord | null, options?: UpdateOptions): void;
  /** Replaces these members. One without a value is removed. */
  set(members: Partial<SettingsRecord>, options?: UpdateOptions): void;
  /** Logs once for each label, until the file has been readable again. */
  logRefusal(label: string): void;
}

export interface UpdateOptions {
  /**
   * For changes that only take a freedom away. They must take effect at once, so they may put a new file in the
   * place of an unreadable one, whose bytes are kept beside it.
   */
  mayReplaceUnreadable?: boolean;
  /**
   * For changes that the account makes again at each start, and that aren't worth losing the user's settings. While the
   * file can't be read, they are refused but hold in memory. Once it can be, `owed` changes are applied to it, and
   * `meanwhile` ones are dropped.
   */
  held?: 'meanwhile' | 'owed';
}

export interface SettingsFileOptions {
  owner?: TambDurableFileOwner;
  log?: (line: string) => void;
  clock?: Pick<Clock, 'now'>;
  /** Told of each change that went through, also of one that changed nothing. */
  onUpdated?: (before: SettingsRecord, after: SettingsRecord) => void;
}

type Reading =
  | { kind: 'absent'; settings: SettingsRecord }
  | { kind: 'readable'; settings: SettingsRecord; text: string }
  /** `bytes` is null when the file couldn't even be read. */
  | { kind: 'unreadable'; settings: SettingsRecord; bytes: Uint8Array | null };

const PRIVATE = 0o600;

/** While the file can be read, nothing is kept in memory: the file alone counts, whoever writes it. */
export function openSettingsFile(path: string, options: SettingsFileOptions = {}): SettingsFile {
  const { owner, log = reportDesktopDurableFileLine, clock = realClock, onUpdated } = options;
  const loggedRefusals = new Set<string>();
  /** What holds while the file can't be read. */
  let interim = defaultSettings;
  let owed: ((settings: SettingsRecord) => SettingsRecord | null)[] = [];

  const unreadable = (bytes: Uint8Array | null): Reading => ({
    kind: 'unreadable',
    settings: interim,
    bytes,
  });
  const readBytes = (): Uint8Array | null | undefined => {
    try {
      return readFileSync(path);
    } catch (cause) {
      if (isMissingPathError(cause)) return undefined;
      owner?.onDamage({ path, cause, copyPath: null });
      return null;
    }
  };
  /** A copy of the file's last good content. */
  const spare = `${path}.last-good`;
  const write = (text: string) => {
    writeFileAtomicSync(path, text, { mode: PRIVATE });
    // An outdated copy could allow what the user has forbidden since.
    if (!attemptSync(() => writeFileAtomicSync(spare, text, { mode: PRIVATE })).ok)
      attemptSync(() => rmSync(spare, { force: true }));
  };
  const replaceUnreadable = (bytes: Uint8Array | null, text: string) => {
    const madeAt = clock.now();
    if (bytes && keepDamagedCopy(path, bytes, { madeAt, mode: PRIVATE })) return write(text);
    const copies = listDamagedCopies(path);
    let number = madeAt;
    while (copies.includes(`${path}.corrupt-${number}`)) number += 1;
    const aside = `${path}.corrupt-${number}`;
    // A file that can't be copied can still be moved.
    renameSync(path, aside);
    try {
      write(text);
    } catch (failure) {
      renameSync(aside, path);
      throw failure;
    }
  };
  /** Replaces a file that a disk or an editor has damaged with its last good copy. Null when there is none. */
  const restore = (damaged: Uint8Array): Reading | null => {
    const restored = attemptSync((): Reading | null => {
      const text = readFileSync(spare, 'utf8');
      const parsed = parseSettings(text);
      if (parsed.kind !== 'ok') return null;
      replaceUnreadable(damaged, text);
      return { kind: 'readable', settings: parsed.value, text };
    });
    return restored.ok ? restored.value : null;
  };

  const readFile = (): Reading => {
    const bytes = readBytes();
    if (!bytes) return bytes === null ? unreadable(null) : { kind: 'absent', settings: defaultSettings };
    try {
      const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
      const parsed = parseSettings(text);
      if (parsed.kind === 'ok') return { kind: 'readable', settings: parsed.value, text };
      owner?.onUnsupportedVersion({ path, version: parsed.version });
    } catch (cause) {
      owner?.onDamage({ path, cause, copyPath: null });
      const restored = restore(bytes);
      if (restored) return restored;
    }
    return unreadable(bytes);
  };
  const read = (): Reading => {
    const reading = readFile();
    if (reading.kind === 'unreadable') return reading;
    loggedRefusals.clear();
    interim = defaultSettings;
    // The next write saves the owed changes.
    const settings = owed.reduce((before, change) => change(before) ?? before, reading.settings);
    return { ...reading, settings };
  };
  const logRefusal = (label: string) => {
    if (loggedRefusals.has(label)) return;
    loggedRefusals.add(label);
    log(`settings write refused: ${label} (TambSettingsUnreadableError)`);
  };

  const hold = (change: (typeof owed)[number], held: UpdateOptions['held']) => {
    const before = interim;
    interim = change(before) ?? before;
    if (held === 'owed') owed.push(change);
    if (interim !== before) onUpdated?.(before, interim);
  };

  const update: SettingsFile['update'] = (change, { mayReplaceUnreadable = false, held } = {}) => {
    const reading = read();
    if (reading.kind === 'unreadable' && !mayReplaceUnreadable) {
      if (held) hold(change, held);
      throw new TambSettingsUnreadableError(logRefusal);
    }
    const settings = change(reading.settings);
    if (!settings) return;
    const text = formatSettings(settings);
    try {
      if (reading.kind === 'unreadable') replaceUnreadable(reading.bytes, text);
      else if (reading.kind === 'absent' || reading.text !== text) write(text);
    } catch (failure) {
      owner?.onWriteFailed(path, failure);
      throw failure;
    }
    owed = [];
    onUpdated?.(reading.settings, settings);
  };

  return {
    read: () => read().settings,
    isUnreadable: () => read().kind === 'unreadable',
    update,
    set: (members, how) => update((settings) => ({ ...settings, ...members }), how),
    logRefusal,
  };
}
