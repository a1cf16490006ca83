import { relative, resolve } from 'node:path';
import type { SandboxPolicy as PolicyMessage } from '../../../proto/duzaziru/v1/agent_tools_pb.js';
import { realLocationOf, terminalsFolderOf } from '../../files/confine.ts';
import { fromSandboxPolicyMessage } from '../../sandbox/policyOfRequest.ts';
import { resolveSandboxPolicy } from '../../sandbox/policyForWorkspace.ts';
import type { Sandbox } from '../../sandbox/spawnSandboxed.ts';
import { requireEnforceable } from '../../sandbox/spawnCommand.ts';
import type { TerminalEvent, TerminalExecutor } from '../../shell/terminal.ts';
import type { RequestContext } from '../context.ts';
import type { DefaultIgnoreService } from '../ignoreService.ts';
import { EXECUTOR_NAMES } from '../names.ts';
import type { DefaultPermissionService } from '../permissionService.ts';

export interface ShellCommand {
  command: string;
  workingDirectory: string;
  policy: PolicyMessage | undefined;
  signal: AbortSignal;
  timeoutMs?: number | undefined;
  /** The shell state of a background command is dropped, since it may end at any moment among the other commands. */
  isBackground: boolean;
}

export interface ShellExecutorDeps {
  terminal: TerminalExecutor;
  permissions: Pick<DefaultPermissionService, 'shouldBlockShellCommand'>;
  ignore: Pick<DefaultIgnoreService, 'getMivrenIgnoreMapping'>;
  sandbox: Sandbox;
  keepBackgroundJobs: boolean;
}

/** The only way for a requested command to reach a shell. */
export class ShellExecutor {
  readonly #deps: ShellExecutorDeps;
  readonly #terminalsByOwner = new Map<string, TerminalExecutor>();

  constructor(deps: ShellExecutorDeps) {
    this.#deps = deps;
  }

  async *execute(parent: RequestContext, request: ShellCommand): AsyncGenerator<TerminalEvent> {
    const { permissions, sandbox, keepBackgroundJobs } = this.#deps;
    const { command, workingDirectory, signal, timeoutMs } = request;
    const context = parent.withName(EXECUTOR_NAMES.shellExecutor);
    const requestedPolicy = await this.#policyOf(request);
    if (requestedPolicy) await requireEnforceable(requestedPolicy, sandbox);

    const terminal = this.#terminalOf(context.owner);
    try {
      yield* (request.isBackground ? terminal.clone() : terminal).execute(context, command, {
        cwd: workingDirectory,
        signal,
        timeoutMs,
        keepBackgroundJobs,
        sandbox,
        admit: () =>
          permissions.shouldBlockShellCommand(context, { command, workingDirectory, requestedPolicy }),
      });
    } catch (error) {
      if (!signal.aborted) throw error;
      yield { kind: 'blocked', reason: 'The command was cancelled before it started.' };
    }
  }

  async #policyOf({ policy, workingDirectory }: ShellCommand) {
    if (!policy) return undefined;
    const { ignore, sandbox } = this.#deps;
    const { root } = sandbox;
    // Doesn't resolve the folder's own links, which another command may be changing.
    const workspace = resolve(await realLocationOf(root), relative(root, workingDirectory));
    const resolved = await resolveSandboxPolicy(workspace, {
      perUser: fromSandboxPolicyMessage(policy),
      // The daemon writes output files there, unconfined.
      perRepo: {
        additionalReadonlyPaths: [terminalsFolderOf(root)],
        ignoreMapping: await ignore.getMivrenIgnoreMapping(),
      },
    });
    return resolved.policy;
  }

  #terminalOf(owner: string): TerminalExecutor {
    const terminal = this.#terminalsByOwner.get(owner) ?? this.#deps.terminal.clone();
    this.#terminalsByOwner.set(owner, terminal);
    return terminal;
  }
}
