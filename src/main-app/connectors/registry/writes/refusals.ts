import type { McpConfigFailure } from '../../../../contracts/coordinator/mcpConfigFailure.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';

/** A server that can't be added. The text is for the user. */
export const addRefused = (detail: string) => new EdgeCallFailure({ code: 'mcp-add/refused', detail });

/** Keeps the record of the failure beside the code that pages tell it by. */
export class McpConfigRefusal extends EdgeCallFailure {
  readonly failure: McpConfigFailure;
  constructor(failure: McpConfigFailure, detail: string) {
    super({ code: `mcp-config/${failure.kind.replaceAll('_', '-')}`, detail });
    this.failure = failure;
  }
}
