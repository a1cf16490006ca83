import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { checkRatio } from './ratio.ts';

// A process that names one family must not pay for all: at most half the time.
const folder = join(import.meta.dirname, '../src/proto/duzaziru/v1');
const all = readdirSync(folder).filter((name) => name.endsWith('.js'));

function loadMs(names: string[]): number[] {
  const imports = names.map((name) => `await import(${JSON.stringify(join(folder, name))});`).join('');
  const script = `await import('@bufbuild/protobuf'); const t = performance.now(); ${imports} console.log(performance.now() - t)`;
  return Array.from({ length: 7 }, () =>
    Number(execFileSync(process.execPath, ['--input-type=module', '-e', script], { encoding: 'utf8' })),
  );
}

checkRatio(
  "daemon's family of the schema, and all of it",
  'ms',
  loadMs(['user_computer_pb.js']),
  loadMs(all),
  0.5,
);
