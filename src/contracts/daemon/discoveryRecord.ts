import { textMatching, wholeNumber } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcString,
} from '../../foundation/validate/rpcValidator.ts';

const wholeFrom = (least: number) => wholeNumber(`whole number from ${least}`, least);
export const accountScope = textMatching('account scope', (value) => value !== '' && value.length <= 128);

const discoveryRecord = rpcObject({
  pid: wholeFrom(1),
  /** Milliseconds since the epoch, as is the next. */
  startedAt: rpcNumber(),
  servingAt: rpcOptional(rpcNumber()),
  /** Requests that are being served. */
  inflightCount: rpcOptional(wholeFrom(0)),
  filesKeyId: rpcOptional(rpcString()),
  generation: rpcOptional(wholeFrom(0)),
  rejectedAccountScopes: rpcOptional(rpcArray(accountScope)),
  proxyFingerprint: rpcOptional(rpcString()),
  appVersion: rpcOptional(rpcString()),
});

/** How a running daemon makes itself known, in a file of the data root. */
export type LocalExecDaemonDiscovery = Checked<typeof discoveryRecord>;

export const DISCOVERY_FILE = 'local-exec-daemon.json';

export function parseLocalExecDaemonDiscovery(value: unknown): LocalExecDaemonDiscovery | null {
  const checked = discoveryRecord.check(value, []);
  return checked.ok ? checked.value : null;
}
