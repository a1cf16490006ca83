import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { onTestFinished, vi } from 'vitest';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { ShellArgsSchema } from '../../../proto/duzaziru/v1/agent_tools_pb.js';
import { ExecServerMessageSchema, type ShellExit } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';
import { buildLocalExecManager, type LocalExecOptions } from '../buildLocalExecManager.ts';
import { createRequestContext, type RequestContext } from '../context.ts';

type Request = MessageInitShape<typeof ExecServerMessageSchema>['message'];
type ShellRequest = Omit<MessageInitShape<typeof ShellArgsSchema>, '$typeName' | '$unknown'>;

export const allowed = createRequestContext('test').withConsent('ada', async () => undefined);

/** The real exec manager and a real shell, in a home folder of their own, which is also the root. */
export function openComputer({
  shell = '/bin/bash',
  files = {},
  maxFileBytes = 100 * 1024 * 1024,
  ...options
}: { shell?: string; files?: Record<string, string>; maxFileBytes?: number } & LocalExecOptions = {}) {
  // Not in /tmp, which the sandbox replaces: a write there would fail for the wrong reason.
  const home = realpathSync(mkdtempSync('/var/tmp/exec-test-'));
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(home, path)), { recursive: true });
    writeFileSync(join(home, path), content);
  }
  vi.stubEnv('HOME', home);
  vi.stubEnv('SHELL', shell);
  const manager = buildLocalExecManager(home, maxFileBytes, {
    privateFolders: [join(home, 'app-data')],
    ...options,
  });
  onTestFinished(async () => {
    await manager.close();
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true, force: true });
  });

  const answersTo = (message: Request, context = allowed) =>
    manager.handle(context, create(ExecServerMessageSchema, { id: 7, message }));
  const ask = async (message: Request, context = allowed) =>
    (await Array.fromAsync(answersTo(message, context))).map((answer) => answer.message);

  async function run(command: string, args: ShellRequest = {}, context: RequestContext = allowed) {
    const result: { stdout: string; stderr: string; exit?: ShellExit; rejected?: string; thrown?: string } = {
      stdout: '',
      stderr: '',
    };
    for (const answer of await ask({ case: 'shellStreamArgs', value: { ...args, command } }, context)) {
      if (answer.case === 'throw') result.thrown = answer.value.error;
      const event = answer.case === 'shellStream' ? answer.value.event : undefined;
      if (event?.case === 'stdout' || event?.case === 'stderr') result[event.case] += event.value.data;
      if (event?.case === 'exit') result.exit = event.value;
      if (event?.case === 'rejected') result.rejected = event.value.reason;
    }
    return result;
  }
  return { home, manager, answersTo, ask, run };
}

/** How many processes run `sleep` with this argument, in any namespace. */
export const sleepersOf = (seconds: string): number =>
  readdirSync('/proc').filter((pid) => {
    const line = attemptSync(() => readFileSync(`/proc/${pid}/cmdline`, 'utf8'));
    return line.ok && line.value === `sleep\0${seconds}\0`;
  }).length;

export const uniqueSeconds = (): string => String(300 + Math.random());
