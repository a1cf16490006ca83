import { rmSync } from 'node:fs';
import { makeDataFolder } from '../e2e/harness/processes.ts';
import { buildProgram, startProgram } from '../e2e/harness/program.ts';
import { openBareBinding } from './browser/bareBinding.ts';
import { checkRatio } from './ratio.ts';

/** A call through the bridge and back, against one over a binding with nothing around it. */
const file = await buildProgram('e2e/runtime/plainHost.ts');
const host = startProgram(file, ['calls.html']);
await host.hear('loaded');
const bareFolder = makeDataFolder();
const bare = await openBareBinding('calls.html', bareFolder);

const callBare = `async (value) => {
  const answer = new Promise((resolve) => (globalThis.answerBare = (text) => resolve(JSON.parse(text))));
  bareCall(JSON.stringify(value));
  return answer;
}`;
const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < 20; round++) {
  times.app.push(...(await host.run<number[]>("timeCalls((value) => desktop.call('echo', value), 100)")));
  times.bare.push(...(await bare.run<number[]>(`timeCalls(${callBare}, 100)`)));
}
await Promise.all([host.clean(), bare.end()]);
rmSync(bareFolder, { recursive: true, force: true });
// The first rounds find functions that are not compiled yet.
checkRatio('call', 'ms', times.app.slice(500), times.bare.slice(500), 1.5);
