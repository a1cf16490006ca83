import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { writeFileAtomic, writeFileAtomicSync } from './atomicWrite.ts';
import { withBoundedDurableFileCopies } from './damagedCopies.ts';
import { type DurableFileOptions, openDurableFileSync } from './durableFile.ts';
import { withFileNamedFailures } from './fileNamedFailures.ts';
import { createTambDurableFileOwner } from './fileOwner.ts';
import { removeLeftoversIn } from './leftovers.ts';
import { getDurableMachineId } from './machineId.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'durable-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const NOW = 1_700_000_000_000;

function openCount(name = 'count.json', options: Partial<DurableFileOptions<number>> = {}) {
  const log = vi.fn();
  const path = join(folder, name);
  const file = openDurableFileSync<number>(path, {
    parse(text) {
      const { version, count } = JSON.parse(text);
      return version === 1 ? { kind: 'ok', value: count } : { kind: 'unsupported-version', version };
    },
    owner: createTambDurableFileOwner({ log }),
    clock: { now: () => NOW },
    ...options,
  });
  return { path, file, log };
}

const countText = (count: number) => JSON.stringify({ version: 1, count });

test('a file must be read before it is written, and only its owner can open it', () => {
  const { path, file } = openCount();
  expect(() => file.write(countText(1))).toThrow(`Refused to write ${path} while it is unread`);
  expect(file.read()).toEqual({ kind: 'absent' });
  file.write(countText(1));
  expect(file.read()).toEqual({ kind: 'ok', value: 1 });
  expect(statSync(path).mode & 0o777).toBe(0o600);
  file.remove();
  file.remove();
  expect(readdirSync(folder)).toEqual([]);
});

test.each([
  ['half a record', Buffer.from('{"version":1,"cou')],
  ['bytes that are no text', Buffer.from([...Buffer.from('{"version":1,"count":"'), 0xff, 0x22, 0x7d])],
])('a file with %s can’t be overwritten until it is discarded, and a copy is kept', (_, bytes) => {
  const { path, file, log } = openCount();
  writeFileSync(path, bytes);
  const copyPath = `${path}.corrupt-${NOW}`;
  for (let time = 0; time < 2; time++) {
    expect(file.read()).toMatchObject({ kind: 'damaged', damage: { path, copyPath } });
    expect(() => file.write(countText(1))).toThrow('while it is damaged');
    expect(() => file.remove()).toThrow('while it is damaged');
  }
  expect(log).toHaveBeenCalledOnce();
  expect(readFileSync(path)).toEqual(bytes);

  file.discard();
  file.write(countText(1));
  expect(file.read()).toEqual({ kind: 'ok', value: 1 });
  expect(readFileSync(copyPath)).toEqual(bytes);
  expect(log.mock.calls[1]).toEqual([
    `durable file discarded path=count.json copy=count.json.corrupt-${NOW}`,
  ]);
});

test('discarding a damaged file covers only the damage that was read before', () => {
  const { path, file } = openCount();
  writeFileSync(path, 'damaged');
  file.read();
  file.discard();
  writeFileSync(path, 'damaged in another way');
  file.read();
  expect(() => file.write(countText(1))).toThrow('while it is damaged');
});

test('a file of a newer version, or one that cannot be read, is never overwritten', () => {
  const newer = openCount();
  writeFileSync(newer.path, '{"version":2}');
  expect(newer.file.read()).toEqual({ kind: 'unsupported-version', version: 2 });

  const unreadable = openCount('folder');
  mkdirSync(unreadable.path);
  expect(unreadable.file.read()).toMatchObject({ kind: 'damaged', damage: { copyPath: null } });

  for (const { file } of [newer, unreadable]) {
    expect(() => file.discard()).toThrow('Refused to discard');
    expect(() => file.write(countText(1))).toThrow('Refused to write');
    expect(() => withFileNamedFailures(file, 'counts').remove()).toThrow('counts: Refused to remove');
  }
  expect(readFileSync(newer.path, 'utf8')).toBe('{"version":2}');
});

test('only the latest copies of a damaged file are kept', () => {
  let now = NOW;
  const { path, file } = openCount('count.json', { clock: { now: () => now } });
  const bounded = withBoundedDurableFileCopies(path, file, { log: vi.fn() });
  writeFileSync(`${path}.corrupt-note`, 'not a copy');
  for (const [damage, madeAt] of [0, 0, 1, 1, 2, 2].entries()) {
    now = NOW + madeAt;
    writeFileSync(path, `damage ${damage}`);
    bounded.read();
  }
  const copies = [2, 3, 4, 5].map((later) => `count.json.corrupt-${NOW + later}`);
  expect(readdirSync(folder).sort()).toEqual(['count.json', ...copies, 'count.json.corrupt-note']);
});

test('symlinks in a guarded folder aren’t followed', () => {
  const guarded = join(folder, 'guarded');
  const elsewhere = join(folder, 'elsewhere');
  mkdirSync(guarded);
  mkdirSync(elsewhere);
  symlinkSync(elsewhere, join(guarded, 'link'));
  writeFileSync(join(elsewhere, 'count.json'), countText(1));
  symlinkSync(join(elsewhere, 'count.json'), join(guarded, 'count.json'));

  for (const name of ['guarded/link/count.json', 'guarded/count.json'])
    expect(openCount(name, { noFollow: guarded }).file.read()).toMatchObject({ damage: { copyPath: null } });
  expect(() => writeFileAtomicSync(join(guarded, 'link/new'), '', { noFollow: guarded })).toThrow('ELOOP');
  expect(() => writeFileAtomicSync(join(guarded, '../new'), '', { noFollow: guarded })).toThrow(
    new RangeError(`${join(folder, 'new')} is not below the no-follow root ${guarded}`),
  );
  expect(readdirSync(elsewhere)).toEqual(['count.json']);
});

test('a write that fails leaves the target as it was, and nothing beside it', async () => {
  const target = join(folder, 'target');
  mkdirSync(join(target, 'full'), { recursive: true });
  await expect(writeFileAtomic(target, 'text')).rejects.toThrow();
  expect(() => writeFileAtomicSync(target, 'text')).toThrow();
  expect(readdirSync(folder)).toEqual(['target']);
});

test('a computer keeps its id, and gets a second one only when the first is lost for good', () => {
  const path = join(folder, 'machine.json');
  const machineId = getDurableMachineId(path);
  expect(getDurableMachineId(path)).toBe(machineId);
  vi.spyOn(console, 'warn').mockReturnValue();
  writeFileSync(path, '{"version":2}');
  expect(() => getDurableMachineId(path)).toThrow('Refused to write');
  writeFileSync(path, '{"vers');
  expect(getDurableMachineId(path)).toBe(getDurableMachineId(path));
});

test('killing the writer at any moment loses no confirmed write, and leaves no partial file', async () => {
  const readCount = (name: string) => JSON.parse(readFileSync(join(folder, name), 'utf8')).count;
  for (let kill = 0; kill < 8; kill++) {
    const writer = spawn(process.execPath, [join(import.meta.dirname, 'testing/endlessWriter.ts'), folder], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    let told = 0;
    const lines = createInterface({ input: writer.stdout });
    lines.on('line', (line) => {
      told = Number(line);
      // The writer goes on meanwhile, so it dies at another point of its work each time.
      writer.kill('SIGKILL');
    });
    await once(writer, 'close');
    expect(told).toBeGreaterThan(kill);
    for (const name of ['durable.json', 'plain.json']) expect(readCount(name)).toBeGreaterThanOrEqual(told);
  }

  // Temporary files that the kills left are removed when a later start reads the files.
  openCount('durable.json', { clock: { now: () => Date.now() + 24 * 3_600_000 } }).file.read();
  expect(readdirSync(folder).filter((entry) => entry.startsWith('durable'))).toEqual(['durable.json']);
  await removeLeftoversIn(folder, Date.now() + 24 * 3_600_000);
  expect(readdirSync(folder)).toEqual(['durable.json', 'plain.json']);
});
