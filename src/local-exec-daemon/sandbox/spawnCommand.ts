import type { ChildProcess } from 'node:child_process';
import { onAbort } from '../../foundation/timing/abort.ts';
import { commandEnvironment } from '../exec/commandEnvironment.ts';
import { killProcessGroup } from '../exec/processTree.ts';
import { startProcess } from '../exec/startProcess.ts';
import type { SandboxPolicy } from './sandboxPolicy.ts';
import { type CommandOptions, type Sandbox, spawnSandboxed } from './spawnSandboxed.ts';
import { daemonSandboxHelper } from './support.ts';

/**
 * Refuses a command that should be confined but can't be, instead of running it unconfined. The first check takes its
 * time.
 */
export async function requireEnforceable(policy: SandboxPolicy, sandbox: Sandbox): Promise<void> {
  if (policy.type !== 'insecure_none') await sandbox.helper.isSandboxHelperSupported();
  refuseUnenforceable(policy, sandbox);
}

function refuseUnenforceable(policy: SandboxPolicy, { helper }: Sandbox): void {
  const reason = policy.type === 'insecure_none' ? undefined : helper.unsupportedReason();
  if (reason === undefined) return;
  throw new Error(`The command was not run, since it can't be confined on this computer: ${reason}`);
}

/** The signal kills the child, or the whole process group of a detached one. */
export function spawnCommand(
  command: string,
  args: readonly string[],
  options: CommandOptions,
  policy: SandboxPolicy,
  signal?: AbortSignal,
  sandbox: Sandbox = { helper: daemonSandboxHelper(), root: '/', privateFolders: [] },
): ChildProcess {
  signal?.throwIfAborted();
  refuseUnenforceable(policy, sandbox);
  const child =
    policy.type === 'insecure_none'
      ? startProcess(command, args, { ...options, env: options.env ?? commandEnvironment() })
      : spawnSandboxed(command, args, options, policy, sandbox);
  const listener = onAbort(signal, () => killProcessGroup(child));
  return child.once('exit', () => listener.dispose());
}
