import { readFileSync, rmSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { familyOf, makeDataFolder } from '../e2e/harness/processes.ts';
import { openBareProgram } from './browser/bareParts.ts';
import { openBareWindow } from './browser/bareWindow.ts';
import { timeWhen } from './browser/timeWhen.ts';
import { warmInstallation } from './browser/warmInstallation.ts';
import { checkRatio } from './ratio.ts';

/**
 * What all processes of the app take while it idles, signed in, with fifty Bots; its memory against the parts that any
 * app of browser and Node has: a plain window, and a process that has loaded one large library.
 */
const SETTLING_MS = 15_000;
/** Long enough to hold one of the spells in which an idle mascot stirs. */
const WATCHED_MS = 40_000;
const TICKS_PER_SECOND = 100;

const installation = await warmInstallation({ world: { bots: 50 }, signedIn: true });
const app = await installation.launch();
await app.ask(timeWhen(`document.querySelector('nav [data-agent-id]') !== null`));

// Each process collects the garbage of its start.
await sleep(SETTLING_MS);
const inFront = await percentOfCore({ hasFocus: true });
const behind = await percentOfCore({ hasFocus: false });

// All run side by side, so that each bears its share of the pages that they have in common.
const bareFolder = makeDataFolder();
const bare = await openBareWindow('paint.html', bareFolder);
const program = await openBareProgram();
await bare.told;
await sleep(SETTLING_MS);
const ours = memoryMb(processesOf(installation.dataFolder));
const bareWindow = memoryMb(processesOf(bareFolder));
const bareProgram = memoryMb([program.pid!]);
program.kill();
await Promise.all([app.quit(), bare.end()]);
await installation.remove();
rmSync(bareFolder, { recursive: true, force: true });

console.log(
  `in front: ${inFront.toFixed(1)}% of a core (at most 5); unfocused: ${behind.toFixed(1)}% (at most 1)`,
);
console.log(`the app takes ${(ours - bareWindow).toFixed(0)} MB more than a plain window`);
checkRatio('memory', 'MB', [ours], [bareWindow + bareProgram], 1.5);
if (inFront > 5 || behind > 1) throw new Error('idling costs too much');

/** The test display has no window manager to move the focus, so the page is told. */
async function percentOfCore({ hasFocus }: { hasFocus: boolean }): Promise<number> {
  await app.ask(
    `document.hasFocus = () => ${hasFocus}; dispatchEvent(new Event('${hasFocus ? 'focus' : 'blur'}'))`,
  );
  // No caret blinks in a window without the focus.
  if (!hasFocus) await app.ask('document.activeElement.blur()');
  await sleep(SETTLING_MS);
  const family = familyOf(installation.dataFolder);
  const before = family.map(({ id }) => ticksOf(id));
  await sleep(WATCHED_MS);
  const ticks = sum(family.map(({ id }, index) => Math.max(0, ticksOf(id) - before[index]!)));
  return (100 * ticks) / TICKS_PER_SECOND / (WATCHED_MS / 1000);
}

function ticksOf(processId: number): number {
  const fields = readOfProcess(processId, 'stat').split(') ').at(-1)!.split(' ');
  const [user = 0, system = 0] = fields.slice(11, 13).map(Number);
  return user + system;
}

/** Pages that processes share count once. */
function memoryMb(processIds: readonly number[]): number {
  const sizeOf = (id: number) => Number(/^Pss:\s+(\d+)/m.exec(readOfProcess(id, 'smaps_rollup'))?.[1] ?? 0);
  return sum(processIds.map(sizeOf)) / 1024;
}

function processesOf(dataFolder: string): number[] {
  return familyOf(dataFolder).map(({ id }) => id);
}

function readOfProcess(processId: number, file: string): string {
  try {
    return readFileSync(`/proc/${processId}/${file}`, 'utf8');
  } catch {
    // It has ended meanwhile.
    return '';
  }
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
