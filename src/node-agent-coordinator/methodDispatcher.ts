import type { Demand } from '../foundation/edge/portSession.ts';
import { reportDesktopEdgeFailureClass } from '../foundation/errors/edgeFailures.ts';
import { issueText } from '../foundation/validate/issueText.ts';
import type { StandardSchema } from '../foundation/validate/rpcValidator.ts';
import type { DispatchCommand } from './commands/commandLayer.ts';
import type { ReplyOutcome } from '../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES } from '../contracts/coordinator/sourceFailure.ts';
import { toWireFailure } from './wireFailure.ts';

export interface MethodTableEntry {
  /** The name given to the command layer. */
  method: string;
  schema: StandardSchema<unknown>;
}
export type MethodTable = ReadonlyMap<string, MethodTableEntry>;

/** Never rejects. */
export type DispatchMethod = (
  name: string,
  args: unknown,
  signal?: AbortSignal,
  demand?: Demand,
) => Promise<ReplyOutcome>;

export function createMethodDispatcher(commandLayer: DispatchCommand, table: MethodTable): DispatchMethod {
  return async (name, args, signal, demand) => {
    const entry = table.get(name);
    if (!entry) {
      reportDesktopEdgeFailureClass('coordinator', 'unserved-call', name);
      return failed(SOURCE_FAILURE_CODES.missingMethod, `no coordinator method named ${name}`);
    }
    try {
      const checked = await entry.schema['~standard'].validate(args);
      if ('issues' in checked)
        return failed(SOURCE_FAILURE_CODES.invalidArguments, `${name}: ${issueText(checked.issues)}`);
      const value = await commandLayer(entry.method, checked.value, { signal, ...(demand && { demand }) });
      return { status: 'ok', value };
    } catch (error) {
      return { status: 'failed', failure: toWireFailure(error) };
    }
  };
}

export const failed = (code: string, message: string): ReplyOutcome => ({
  status: 'failed',
  failure: { code, message },
});
