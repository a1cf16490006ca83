import type { SandboxPolicy } from '../sandbox/sandboxPolicy.ts';
import type { RequestContext } from './context.ts';

export interface ShellCommandRequest {
  command: string;
  workingDirectory: string;
  requestedPolicy?: SandboxPolicy | undefined;
}

export type ShellDecision = { kind: 'allow'; policy: SandboxPolicy } | { kind: 'block'; reason: string };

/** The last question before a command starts. */
export type ShouldBlockShellCommand = (
  context: RequestContext,
  request: ShellCommandRequest,
) => Promise<ShellDecision>;
