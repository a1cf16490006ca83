import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test } from 'vitest';

const file = (name: string) => JSON.stringify(new URL(name, import.meta.url).href);

/** Logs its own faults, as the app's processes do, and exits with their number. */
const program = `
import { createConsoleLogSink } from ${file('../log/consoleLogSink.ts')};
import { ignoreOutputErrors } from ${file('./ignoreOutputErrors.ts')};
ignoreOutputErrors();
const sink = createConsoleLogSink();
const log = (message) => sink.log(null, { timestamp: 0, level: 'error', message });
let faults = 0;
process.on('uncaughtException', (error) => {
  faults++;
  if (faults < 9) log(String(error));
});
process.on('message', () => {
  for (let line = 0; line < 3; line++) setTimeout(log, line * 20, 'Nobody reads this');
  setTimeout(() => process.exit(faults), 200);
});
process.send('ready');
`;

test('a process goes on without fault when nobody reads its output any more', async () => {
  const child = spawn(process.execPath, ['--input-type=module', '--eval', program], {
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  await once(child, 'message');
  child.stdout!.destroy();
  child.stderr!.destroy();
  child.send('go');
  expect(await once(child, 'exit')).toEqual([0, null]);
});
