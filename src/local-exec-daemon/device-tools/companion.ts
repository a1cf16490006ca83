import { DeviceCallError, type DeviceToolsClient } from '../../foundation/mac-helper/deviceClients.ts';
import { readReply } from '../../foundation/mac-helper/helperErrors.ts';
import type { RpcValidator } from '../../foundation/validate/rpcValidator.ts';
import { ToolError } from './toolError.ts';

export type CompanionClient = Pick<DeviceToolsClient, 'call'>;

/** The companion's operations for one request, with their answers checked. */
export function companionFor(client: CompanionClient, signal: AbortSignal | undefined) {
  return {
    read: async <T>(operation: string, parameters: object, shape: RpcValidator<T>): Promise<T> =>
      readReply(shape, await client.call(operation, parameters, { signal, retryAcrossIdleExit: true })),

    /** Never sent twice. When the answer is lost, the Bot is kept from simply trying again. */
    async write<T>(operation: string, parameters: object, shape: RpcValidator<T>): Promise<T> {
      const reply = await client.call(operation, parameters, { signal }).catch((error: unknown) => {
        if (!(error instanceof DeviceCallError && error.mayBeDone)) throw error;
      });
      const checked = shape.check(reply, []);
      if (checked.ok) return checked.value;
      throw new ToolError(
        'unconfirmed',
        "this Mac didn't confirm the change, which may have been made. Read again before you repeat it.",
      );
    },
  };
}
export type Companion = ReturnType<typeof companionFor>;
