import { writeSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomic } from '../atomicWrite.ts';
import { openDurableFileSync } from '../durableFile.ts';

/** Writes ever higher counts to two files, and tells each count once it is written, until it is killed. */
const folder = process.argv[2] ?? '';
const ignore = () => {};
const file = openDurableFileSync<number>(join(folder, 'durable.json'), {
  parse: (text) => ({ kind: 'ok', value: JSON.parse(text).count }),
  owner: { onDamage: ignore, onUnsupportedVersion: ignore, onDiscard: ignore },
});
const before = file.read();
const filler = 'x'.repeat(200_000);
for (let count = before.kind === 'ok' ? before.value + 1 : 1; ; count++) {
  const text = JSON.stringify({ count, filler });
  file.write(text);
  await writeFileAtomic(join(folder, 'plain.json'), text);
  writeSync(1, `${count}\n`);
}
