import { type Checked, type RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import type { ToolDescriptor } from '../../../foundation/voice-call/callTools.ts';
import { callTools } from '../../../foundation/voice-call/callTools.ts';
import type { VoiceCallToolOutcome } from '../../../foundation/voice-call/sessionPlan.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';

export interface CallContext {
  agentId: string;
  callId: string;
}

/** A tool that the host itself serves to the speech model. */
export interface CallTool {
  name: string;
  descriptor: ToolDescriptor;
  serve(input: unknown, context: CallContext): Promise<VoiceCallToolOutcome>;
}

/** `readInput` answers what the model is told about wrong arguments. */
export function callTool<Input, Output extends RpcValidator<unknown>>(of: {
  name: string;
  readInput(input: unknown): { ok: true; input: Input } | { ok: false; error: string };
  output: Output;
  execute(input: Input, context: CallContext): Promise<Checked<Output>>;
}): CallTool {
  const descriptor = callTools.find(({ name }) => name === of.name);
  invariant(descriptor, () => `no descriptor names ${of.name}`);
  return {
    name: of.name,
    descriptor,
    async serve(given, context) {
      const read = of.readInput(given);
      if (!read.ok) return { kind: 'invalid_input', output: { error: read.error } };
      const output = of.output.check(await of.execute(read.input, context), [of.name]);
      if (!output.ok) throw new Error(`${output.path.join('.')} must be ${output.expected}.`);
      return { kind: 'served', output: output.value };
    },
  };
}
