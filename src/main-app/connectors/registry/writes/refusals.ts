import type { McpConfigFailure } from '../../../../contracts/coordinator/mcpConfigFailure.ts';
import { EdgeCallFailure } from '../../../../foundation/edge/edgeCallFailure.ts';

/** A server that can't be added. The text is for the user. */
export const addRefused = (detail: string) => new EdgeCallFailure({ code: 'mcp-add/refused', detail });

/** Carries the record of the failure beside the code by which pages recognize it. */
export class McpConfigRefusal extends EdgeCallFailure {
  readonly failure: McpConfigFailure;
  constructor(failure: McpConfigFailure, detail: string) {
    super({ code: `mcp-config/${failure.kind.replaceAll('_', '-')}`, detail });
    this.failure = failure;
  }
}
