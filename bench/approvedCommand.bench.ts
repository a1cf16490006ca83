import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { create } from '@bufbuild/protobuf';
import { buildLocalExecManager } from '../src/local-exec-daemon/exec/buildLocalExecManager.ts';
import { createRequestContext } from '../src/local-exec-daemon/exec/context.ts';
import { ExecServerMessageSchema } from '../src/proto/duzaziru/v1/exec_protocol_pb.js';
import { checkRatio } from './ratio.ts';

/** An approved `true` through the exec manager, against a bare shell; and the memory that endless output takes. */
const ROUNDS = 100;
const FLOOD_MIB = 512;
const SHELL = '/bin/bash';

const root = mkdtempSync(join(tmpdir(), 'approved-command-'));
Object.assign(process.env, { HOME: root, SHELL });
const manager = buildLocalExecManager(root, 1);
const context = createRequestContext('bench').withConsent('bench', async () => undefined);

async function run(command: string): Promise<void> {
  const message = create(ExecServerMessageSchema, {
    message: { case: 'shellStreamArgs', value: { command } },
  });
  for await (const { message: answer } of manager.handle(context, message))
    if (answer.case === 'throw') throw new Error(answer.value.error);
}

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.app.push(await timeOf(() => run('true')));
  times.bare.push(await timeOf(() => once(spawn(SHELL, ['--norc', '-c', 'true']), 'close')));
}

const peakAfter = async (mib: number) => {
  await run(`yes | head -c ${mib}M`);
  return process.resourceUsage().maxRSS / 1024;
};
const [short, long] = [await peakAfter(FLOOD_MIB / 8), await peakAfter(FLOOD_MIB)];
rmSync(root, { recursive: true });
checkRatio('peak memory after eight times the output', 'MiB', [long], [short], 1.25);
checkRatio('approved command', 'ms', times.app, times.bare, 3);
