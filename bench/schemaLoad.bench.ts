import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

// A process that names one family must not pay for all: at most half the time.
const folder = join(import.meta.dirname, '../src/proto/duzaziru/v1');
const all = readdirSync(folder).filter((name) => name.endsWith('.js'));

function loadMs(names: string[]): number {
  const imports = names.map((name) => `await import(${JSON.stringify(join(folder, name))});`).join('');
  const script = `await import('@bufbuild/protobuf'); const t = performance.now(); ${imports} console.log(performance.now() - t)`;
  const runs = Array.from({ length: 7 }, () =>
    Number(execFileSync(process.execPath, ['--input-type=module', '-e', script], { encoding: 'utf8' })),
  );
  return runs.sort((a, b) => a - b)[3]!;
}

const daemon = loadMs(['user_computer_pb.js']);
const whole = loadMs(all);
console.log(`daemon's family ${daemon.toFixed(0)} ms, whole schema ${whole.toFixed(0)} ms`);
console.log(`ratio ${(daemon / whole).toFixed(2)} (at most 0.5)`);
