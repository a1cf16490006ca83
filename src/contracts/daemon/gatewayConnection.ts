import { nonEmptyText, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional, rpcRecord } from '../../foundation/validate/rpcValidator.ts';
import { accountScope } from './discoveryRecord.ts';

export const localExecPaths = {
  /** Path of the backend that gives a gateway connection for the daemon's credential. */
  exchange: '/local-exec/exchange',
  /** Path of the gateway's WebSocket. It carries one JSON frame a message, "welcome" first. */
  socket: '/v1/local-exec',
} as const;

/** Header of the socket's request: the machine id, by which prompts name the computer that is meant. */
export const COMPUTER_ID_HEADER = 'x-tamb-computer-id';

const gatewayConnection = rpcObject({
  baseUrl: nonEmptyText,
  token: rpcOptional(text),
  headers: rpcOptional(rpcRecord(text)),
  /** Account that owns the box. Its consent is what the requests need. */
  accountScope: rpcOptional(accountScope),
});

/** How the daemon reaches the user's box. */
export type DaemonGatewayConnection = Checked<typeof gatewayConnection>;

export function parseDaemonGatewayConnection(value: unknown): DaemonGatewayConnection | null {
  const checked = gatewayConnection.check(value, []);
  return checked.ok ? checked.value : null;
}
