import { errorMessage } from '../../../foundation/errors/errorText.ts';
import type { BackgroundShellSpawnArgs } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { RequestContext } from '../context.ts';
import type { Answer } from '../execManager.ts';
import { EXECUTOR_NAMES } from '../names.ts';
import type { BackgroundShells } from './backgroundShells.ts';

type Result = Extract<Answer, { case: 'backgroundShellSpawnResult' }>['value']['result'];

export class BackgroundShellExecutor {
  readonly #shells: BackgroundShells;

  constructor(shells: BackgroundShells) {
    this.#shells = shells;
  }

  getManager(): BackgroundShells {
    return this.#shells;
  }

  async execute(
    context: RequestContext,
    { command, workingDirectory, sandboxPolicy }: BackgroundShellSpawnArgs,
  ): Promise<Answer> {
    const result = await this.#shells
      .start(context.withName(EXECUTOR_NAMES.backgroundShellExecutor), {
        command,
        workingDirectory,
        policy: sandboxPolicy,
      })
      .then(
        (start): Result =>
          start.kind === 'started'
            ? { case: 'success', value: start.shell }
            : { case: 'rejected', value: { reason: start.reason } },
        (error: unknown): Result => ({ case: 'error', value: { error: errorMessage(error) } }),
      );
    return { case: 'backgroundShellSpawnResult', value: { result } };
  }
}
